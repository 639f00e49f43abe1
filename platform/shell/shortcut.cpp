#include "platform/shell/shortcut.h"

#include <algorithm>
#include <system_error>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace platform {
namespace {

constexpr size_t largest_shortcut = 1 << 20;

// The file begins with the size of this part and the number of the shortcut's class.
constexpr size_t header_size = 0x4C;
constexpr std::string_view header_start("\x4C\0\0\0\x01\x14\x02\0\0\0\0\0\xC0\0\0\0\0\0\0\x46", 20);
constexpr size_t flags_at = 20;
enum Flags : uint32_t {
    has_id_list = 1,
    has_location = 2,
    has_description = 4,
    has_relative_path = 8,
    has_wide_texts = 128,
};
enum LocationFlags : uint32_t { is_local = 1, is_on_network = 2 };

// Reads numbers and texts anywhere; whatever lies outside is 0 or empty.
struct Block {
    std::string_view bytes;

    uint32_t Number(size_t at, size_t size = 4) const {
        uint32_t number = 0;
        for (size_t i = 0; i < size && at <= bytes.size() && i < bytes.size() - at; i++)
            number |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + i])) << (8 * i);
        return number;
    }
    Block From(size_t at) const { return {bytes.substr(std::min(at, bytes.size()))}; }

    std::string Text(size_t at) const {
        const std::string_view text = From(at).bytes;
        return SoundText(std::string(text.substr(0, text.find('\0'))));
    }
    std::string WideText(size_t at, size_t most = std::u16string::npos) const {
        std::u16string text;
        const Block from = From(at);
        for (size_t i = 0; i + 1 < from.bytes.size() && text.size() < most; i += 2) {
            const auto character = static_cast<char16_t>(from.Number(i, 2));
            if (character == 0)
                break;
            text += character;
        }
        return FromUtf16(text);
    }
};

// A place is a base, local or a server's, and what follows it. Newer files have both as wide texts
// too.
std::string ReadLocation(const Block& location) {
    const uint32_t flags = location.Number(8);
    const bool has_wide = location.Number(4) >= 0x24;
    const auto text = [&](size_t narrow, size_t wide) {
        if (const uint32_t at = has_wide ? location.Number(wide) : 0)
            return location.WideText(at);
        const uint32_t at = location.Number(narrow);
        return at ? location.Text(at) : "";
    };
    const std::string rest = text(24, 32);
    if (flags & is_local)
        return text(16, 28) + rest;
    if (!(flags & is_on_network))
        return {};
    const Block network = location.From(location.Number(20));
    const std::string share = network.Text(network.Number(8));
    return share.empty() || rest.empty() ? share : share + "\\" + rest;
}

} // namespace

std::optional<Shortcut> ReadShortcut(std::string_view bytes) {
    if (bytes.size() < header_size || !bytes.starts_with(header_start))
        return std::nullopt;
    const Block file = {bytes};
    const uint32_t flags = file.Number(flags_at);
    size_t at = header_size;
    Shortcut shortcut;
    if (flags & has_id_list)
        at += 2 + file.Number(at, 2);
    if (flags & has_location) {
        const uint32_t size = file.Number(at);
        if (size < 28 || at + size > bytes.size())
            return std::nullopt;
        shortcut.target = ReadLocation({bytes.substr(at, size)});
        at += size;
    }
    const size_t width = flags & has_wide_texts ? 2 : 1;
    if (flags & has_description)
        at += 2 + file.Number(at, 2) * width;
    if (flags & has_relative_path) {
        const size_t length = file.Number(at, 2);
        if (at + 2 + length * width > bytes.size())
            return std::nullopt;
        shortcut.relative = width == 2 ? file.WideText(at + 2, length)
                                       : SoundText(std::string(bytes.substr(at + 2, length)));
    }
    if (shortcut.target.empty() && shortcut.relative.empty())
        return std::nullopt;
    return shortcut;
}

std::optional<std::string> ResolveShortcut(std::string_view path) {
    std::error_code error;
    const auto info = GetFileInfo(path, error);
    if (!info || info->size > largest_shortcut)
        return std::nullopt;
    const auto bytes = ReadFile(path, error);
    const auto shortcut = bytes ? ReadShortcut(*bytes) : std::nullopt;
    if (!shortcut)
        return std::nullopt;
    if (!shortcut->relative.empty() && !PathFileExists(shortcut->target)) {
        const std::string folder(PathRemoveFileSpec(GetFullPathName(path)));
        const std::string moved = GetFullPathName(PathAppend(folder, shortcut->relative));
        if (PathFileExists(moved))
            return moved;
    }
    return shortcut->target.empty() ? std::nullopt : std::optional(shortcut->target);
}

} // namespace platform
