// The text of a described printer: lines of `key = value`. The README lists the keys.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/print/printer.h"

namespace platform {

struct DescriptionFile {
    PrinterInfo info;
    PrinterDescription description;
    std::string folder; // Where its files go; empty for the documents folder.
    bool opens_files = false;
    bool is_default = false;
};

// Nothing when a line is not understood, or when papers or resolutions are missing.
std::optional<DescriptionFile> ReadDescriptionFile(std::string_view printer_name,
                                                   std::string_view text);

} // namespace platform
