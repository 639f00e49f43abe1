#include "albumist/export/file_names.h"

#include "albumist/foundation/files.h"
#include "platform/base/text.h"

namespace {

// Browsers read a numeric reference to one above 127 as some other character.
bool IsControl(char32_t character) {
    return character < ' ' || (character >= 0x7F && character <= 0x9F);
}

std::string SafePhotoName(std::string_view name) {
    constexpr std::u32string_view unsafe = U" #%\"'<>&?*|\uF05C\uF03A";
    constexpr size_t longest = 200; // With the number and the stamp it must still be a file's name.
    std::string safe;
    for (const char32_t character : platform::CodePoints(name.substr(0, name.find('.')))) {
        const bool is_safe = !IsControl(character) && unsafe.find(character) == unsafe.npos;
        platform::AppendCharacter(safe, is_safe ? character : U'_');
    }
    return std::string(platform::CutText(safe, longest));
}

std::string StampedPage(int page, std::string_view stamp) {
    return "page_" + std::to_string(page) + "_" + std::string(stamp);
}

} // namespace

std::string EW_PageFile(int page) {
    return "page_" + std::to_string(page) + ".html";
}

std::string EW_PageImage(int page, std::string_view stamp) {
    return StampedPage(page, stamp) + "_export.jpg";
}

std::string EW_Thumbnail(int page, std::string_view stamp) {
    return StampedPage(page, stamp) + "_thumbnail.jpg";
}

std::string EW_PhotoImage(int number, std::string_view photo_path, std::string_view stamp) {
    return "photo_" + std::to_string(number) + "_" + SafePhotoName(UT_PathFileName(photo_path)) +
           "_" + std::string(stamp) + "_export.jpg";
}

std::string EW_PatternOfName(std::string_view name) {
    std::string pattern;
    for (const char c : name) {
        if (std::string_view("^$\\.*+?()[]{}|").find(c) != std::string_view::npos)
            pattern += '\\';
        pattern += c;
    }
    return pattern;
}
