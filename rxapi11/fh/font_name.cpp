#include "rxapi11/fh/font_name.h"

#include "platform/base/number.h"
#include "platform/base/text.h"

static std::string_view trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(' ');
    if (first == std::string_view::npos)
        return {};
    return text.substr(first, text.find_last_not_of(' ') - first + 1);
}

static int number(std::string_view text, int otherwise) {
    return int(platform::ReadInteger(text).value_or(otherwise));
}

std::optional<platform::FontRequest> fh_font_request(std::string_view name) {
    constexpr std::string_view prefix = "[font]";
    if (!name.starts_with(prefix))
        return std::nullopt;
    name.remove_prefix(prefix.size());

    platform::FontRequest request;
    request.face = trimmed(name);
    while (!name.empty()) {
        const std::string_view part = name.substr(0, name.find(';'));
        name.remove_prefix(std::min(name.size(), part.size() + 1));
        const size_t equals = part.find('=');
        if (equals == std::string_view::npos)
            continue;
        const std::string_view key = trimmed(part.substr(0, equals));
        const std::string_view value = trimmed(part.substr(equals + 1));
        if (platform::EqualNoCase(key, "family"))
            request.face = value;
        else if (platform::EqualNoCase(key, "weight"))
            request.weight = number(value, request.weight);
        else if (platform::EqualNoCase(key, "italic"))
            request.italic = number(value, 0) != 0;
    }
    return request;
}
