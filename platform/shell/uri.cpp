#include "platform/shell/uri.h"

#include <cctype>

#include "platform/base/number.h"
#include "platform/base/path.h"

namespace platform {

std::string FileUri(std::string_view path) {
    constexpr std::string_view plain = "/-._~!$&'()*+,;=:@";
    std::string uri = "file://";
    for (const char c : SystemPath(GetFullPathName(path))) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte < 128 && std::isalnum(byte)) || plain.find(c) != std::string_view::npos) {
            uri += c;
        } else {
            uri += '%';
            uri += "0123456789ABCDEF"[byte >> 4];
            uri += "0123456789ABCDEF"[byte & 15];
        }
    }
    return uri;
}

std::optional<std::string> PathOfUri(std::string_view uri) {
    for (const std::string_view start : {"file://localhost/", "file:///"}) {
        if (!uri.starts_with(start))
            continue;
        std::string path = "/";
        for (size_t i = start.size(); i < uri.size(); i++) {
            size_t digits = 0;
            const auto byte =
                uri[i] == '%' ? ReadInteger(uri.substr(i + 1, 2), 16, &digits) : std::nullopt;
            if (digits == 2) {
                path += static_cast<char>(*byte);
                i += 2;
            } else {
                path += uri[i];
            }
        }
        const std::string found = ProgramPath(path);
        return found.empty() ? std::nullopt : std::optional(found);
    }
    return std::nullopt;
}

} // namespace platform
