// Moves values between a dialog's controls and a program's variables, in both directions with one
// list of lines:
//
//     void Exchange(DataExchange& data) {
//         data.Text(1002, name);
//         data.Integer(1228, count, 1, 99);
//         data.Radio(1300, order);
//     }
//
// A value that cannot be taken is reported to the person, its field gets the focus, and
// `DataRefused` is thrown.
#pragma once

#include <limits>
#include <string>

#include "platform/windows/types.h"

namespace platform {

struct DataRefused {};

class DataExchange {
public:
    // `save`: from the controls to the variables, else back.
    DataExchange(WindowHandle dialog, bool save) : dialog_(dialog), save_(save) {}
    bool saves() const { return save_; }
    WindowHandle dialog() const { return dialog_; }

    void Text(uintptr_t id, std::string& value);
    void Integer(uintptr_t id, int& value, int smallest = std::numeric_limits<int>::min(),
                 int largest = std::numeric_limits<int>::max());
    void Check(uintptr_t id, bool& value);
    // Which one of a group is on, counted from 0; -1: none. `id` is that of the first.
    void Radio(uintptr_t id, int& value);
    // The selected line of a list in a combo box; -1: none.
    void Choice(uintptr_t id, int& value);

    // Reports a text about a control and stops.
    [[noreturn]] void Refuse(uintptr_t id, std::string_view text);

private:
    WindowHandle dialog_ = 0;
    bool save_ = false;
};

} // namespace platform
