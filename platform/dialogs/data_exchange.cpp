#include "platform/dialogs/data_exchange.h"

#include <limits>

#include "platform/base/number.h"
#include "platform/controls/button.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/resource_module.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

std::optional<int> ReadWhole(std::string text) {
    const size_t start = text.find_first_not_of(" \t");
    const size_t end = text.find_last_not_of(" \t");
    if (start == std::string::npos)
        return {};
    text = text.substr(start, end - start + 1);
    size_t used = 0;
    const auto number = ReadInteger(text, 10, &used);
    if (!number || used != text.size() || *number < std::numeric_limits<int>::min() ||
        *number > std::numeric_limits<int>::max())
        return {};
    return static_cast<int>(*number);
}

} // namespace

void DataExchange::Text(uintptr_t id, std::string& value) {
    if (save_)
        value = GetDlgItemText(dialog_, id);
    else if (GetDlgItemText(dialog_, id) != value)
        SetDlgItemText(dialog_, id, value);
}

void DataExchange::Integer(uintptr_t id, int& value, int smallest, int largest) {
    if (!save_) {
        SetDlgItemText(dialog_, id, std::to_string(value));
        return;
    }
    const auto number = ReadWhole(GetDlgItemText(dialog_, id));
    if (number && *number >= smallest && *number <= largest) {
        value = *number;
        return;
    }
    const MessageValue limits[] = {int64_t{smallest}, int64_t{largest}};
    Refuse(id, FormatStandardText(text_need_integer_between, limits));
}

void DataExchange::Check(uintptr_t id, bool& value) {
    if (save_)
        value = SendDlgItemMessage(dialog_, id, BM_GETCHECK) == 1;
    else
        SendDlgItemMessage(dialog_, id, BM_SETCHECK, value);
}

void DataExchange::Refuse(uintptr_t id, std::string_view text) {
    MessageBox(dialog_, text, GetWindowText(GetAncestor(dialog_, Ancestor::root)),
               MB_OK | MB_ICONEXCLAMATION);
    FocusControl(GetDlgItem(dialog_, id));
    throw DataRefused();
}

} // namespace platform
