// Moves values between a dialog's controls and a program's variables, in both directions with one
// list of lines:
//
//     void Exchange(DataExchange& data) {
//         data.Text(1002, name);
//         data.Integer(1228, count, 1, 99);
//         data.Check(1300, sorted);
//     }
//
// A value that cannot be taken is reported to the person, its field gets the focus, and
// `DataRefused` is thrown.
#pragma once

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
    void Integer(uintptr_t id, int& value, int smallest, int largest);
    void Check(uintptr_t id, bool& value);

    // Reports a text about a control and stops.
    [[noreturn]] void Refuse(uintptr_t id, std::string_view text);

private:
    WindowHandle dialog_ = 0;
    bool save_ = false;
};

} // namespace platform
