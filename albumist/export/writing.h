// The small files of an export. Both throw an AB_Exception that names the file to the person.
#pragma once

#include <string>
#include <string_view>

void EW_WriteFile(const std::string& path, std::string_view contents);
void EW_WritePicture(const std::string& path, const char* resource); // One of the program's GIFs.
