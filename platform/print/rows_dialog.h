// What the two dialogs of this folder share: rows of a label and a field, and buttons below.
#pragma once

#include <string>
#include <vector>

#include "platform/base/resource_records.h"
#include "platform/windows/types.h"

namespace platform {

// The fields of the printer's options and of the print dialog.
enum PrintField : uint32_t {
    print_field_paper = 101,
    print_field_orientation,
    print_field_media_type,
    print_field_cartridge,
    print_field_tray,
    print_field_quality,
    print_field_sides,
    print_field_edge,
    print_field_copies, // A number; the others are lists.
    print_field_printer,
    print_button_options,
};

struct FieldRow {
    PrintField field;
    std::string label;
};

// With OK and Cancel, and an "Options" button if asked for.
DialogTemplate MakeRowsDialog(std::string caption, const std::vector<FieldRow>& rows,
                              bool options_button);

void FillList(WindowHandle dialog, PrintField field, const std::vector<std::string>& names,
              size_t chosen);
int16_t ReadCopies(WindowHandle dialog);

} // namespace platform
