// What the files of an export are called, from the export's folder on. Each name is a link as well.
// The stamp is the time of the export, so that no browser shows the pictures of an earlier one.
//
// Beside each name stands the pattern by which a later export knows the file again. Since what
// matches is deleted, a pattern allows no more than the name can be.
#pragma once

#include <string>
#include <string_view>

struct EW_FilePattern {
    std::string subfolder; // Empty for the export's folder itself.
    std::string name;      // A regular expression for the whole of a name.
};

constexpr char EW_pages_folder[] = "pages/";
constexpr char EW_photos_folder[] = "photos/";
constexpr char EW_artwork_folder[] = "artwork/";

std::string EW_PageFile(int page);
constexpr char EW_page_file_pattern[] = R"(page_\d+\.html)";

std::string EW_PageImage(int page, std::string_view stamp);
constexpr char EW_page_image_pattern[] = R"(page_\d+_\d+_export\.jpg)";

std::string EW_Thumbnail(int page, std::string_view stamp);
constexpr char EW_thumbnail_pattern[] = R"(page_\d+_\d+_thumbnail\.jpg)";

// The photo's own name is part of it, without anything that means something in a link or a pattern.
std::string EW_PhotoImage(int number, std::string_view photo_path, std::string_view stamp);
constexpr char EW_photo_image_pattern[] = R"(photo_\d+_[^.]*_\d+_export\.jpg)";

std::string EW_PatternOfName(std::string_view name); // Matches nothing else.
