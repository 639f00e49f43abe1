// The numbers of notes.txt that the program itself uses.
#pragma once

#include <cstdint>

namespace notes {

enum Command : uint32_t {
    add_note = 32001,
    edit_note = 32002,
    delete_note = 32003,
    colour_note = 32004,
    show_bar = 32005
};

enum Text : unsigned { document_texts = 128, changed_indicator = 200, about_text = 201 };
enum Dialog : unsigned { button_bar = 300, note_dialog = 301 };

} // namespace notes
