// Printers that a text describes and whose pages go into a file: "PDF file", and one for each
// `NAME.printer` in the folder of descriptions.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/print/description_file.h"

namespace platform {

// What the variable ALBUMIST_PRINTERS names, else `printers` among the user's settings.
std::string GetDescriptionsFolder();

// In the order of their names, and "PDF file" last. Files that cannot be read are left out.
std::vector<DescriptionFile> ListDescribedPrinters(std::string_view folder);

// Null when there is none of this name.
PrinterHandle OpenDescribedPrinter(std::string_view folder, std::string_view name);

} // namespace platform
