// The files of an export. They are made on other threads and written by one of the disk's
// (disk_work.h).
#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

struct EW_Traces;

struct EW_SmallFile {
    std::string path;
    std::string contents;
};

// Raised for good when an export is cancelled.
using EW_Flag = std::shared_ptr<std::atomic<bool>>;

EW_SmallFile EW_MakePicture(std::string path, const char* resource); // One of the program's GIFs.
// False when that failed. Once the export is cancelled nothing is written any more, also when the
// disk answers late.
bool EW_WriteFile(const EW_SmallFile& file, const std::atomic<bool>& cancelled, EW_Traces& traces);
