// The small files of an export. They are gathered on the program's thread and written by another,
// because a disk may stop answering.
#pragma once

#include <string>
#include <vector>

struct EW_SmallFile {
    std::string path;
    std::string contents;
};

EW_SmallFile EW_MakePicture(std::string path, const char* resource); // One of the program's GIFs.
bool EW_WriteFile(const EW_SmallFile& file);
