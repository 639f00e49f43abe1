#include "platform/controls/calls.h"

#include "platform/controls/combo_parts.h"
#include "platform/controls/progress_bar.h"
#include "platform/controls/static.h"
#include "platform/windows/windows.h"

namespace platform {

namespace {

// Most controls take and give plain numbers.
int Ask(WindowHandle control, uint32_t message, int value = 0, LParam more = 0) {
    return static_cast<int>(SendMessage(control, message, static_cast<WParam>(value), more));
}

std::string AskText(WindowHandle control, uint32_t message, int index) {
    std::string text;
    Ask(control, message, index, AsLParam(&text));
    return text;
}

} // namespace

void SetControlFont(WindowHandle control, FontHandle font) {
    SendMessage(control, WM_SETFONT, reinterpret_cast<WParam>(font));
}

void SetControlRedraw(WindowHandle control, bool redraw) {
    Ask(control, WM_SETREDRAW, redraw);
}

// ---- Buttons

int GetButtonCheck(WindowHandle button) {
    return Ask(button, BM_GETCHECK);
}

void SetButtonCheck(WindowHandle button, int check) {
    Ask(button, BM_SETCHECK, check);
}

// ---- Combo boxes

int GetComboCount(WindowHandle combo) {
    return Ask(combo, CB_GETCOUNT);
}

int GetComboChoice(WindowHandle combo) {
    return Ask(combo, CB_GETCURSEL);
}

void SetComboChoice(WindowHandle combo, int index) {
    Ask(combo, CB_SETCURSEL, index);
}

std::string GetComboText(WindowHandle combo, int index) {
    return AskText(combo, CB_GETLBTEXT, index);
}

int AddComboText(WindowHandle combo, const std::string& text) {
    return Ask(combo, CB_ADDSTRING, 0, AsLParam(text.c_str()));
}

void ClearCombo(WindowHandle combo) {
    Ask(combo, CB_RESETCONTENT);
}

void OpenCombo(WindowHandle combo) {
    Ask(combo, CB_SHOWDROPDOWN, true);
}

Rect GetOpenComboPlace(WindowHandle combo) {
    Rect place;
    SendMessage(combo, CB_GETDROPPEDCONTROLRECT, 0, AsLParam(&place));
    return place;
}

WindowHandle GetComboList(WindowHandle combo) {
    return static_cast<WindowHandle>(SendMessage(combo, CB_GETCOMBOBOXINFO));
}

// ---- List boxes

int GetListCount(WindowHandle list) {
    return Ask(list, LB_GETCOUNT);
}

int GetListChoice(WindowHandle list) {
    return Ask(list, LB_GETCURSEL);
}

std::string GetListText(WindowHandle list, int index) {
    return AskText(list, LB_GETTEXT, index);
}

int AddListText(WindowHandle list, const std::string& text) {
    return Ask(list, LB_ADDSTRING, 0, AsLParam(text.c_str()));
}

void ClearList(WindowHandle list) {
    Ask(list, LB_RESETCONTENT);
}

int GetListTop(WindowHandle list) {
    return Ask(list, LB_GETTOPINDEX);
}

void SetListTop(WindowHandle list, int index) {
    Ask(list, LB_SETTOPINDEX, index);
}

int GetListItemHeight(WindowHandle list, int index) {
    return Ask(list, LB_GETITEMHEIGHT, index);
}

void SetListItemHeight(WindowHandle list, int height) {
    Ask(list, LB_SETITEMHEIGHT, 0, height);
}

// ---- Fields

void SelectInField(WindowHandle field, size_t start, size_t end) {
    SendMessage(field, EM_SETSEL, start, static_cast<LParam>(end));
}

void SelectAllInField(WindowHandle field) {
    SendMessage(field, EM_SETSEL, 0, -1);
}

void LimitField(WindowHandle field, size_t characters) {
    SendMessage(field, EM_LIMITTEXT, characters);
}

bool IsFieldModified(WindowHandle field) {
    return Ask(field, EM_GETMODIFY) != 0;
}

void SetFieldModified(WindowHandle field, bool modified) {
    Ask(field, EM_SETMODIFY, modified);
}

void UndoInField(WindowHandle field) {
    Ask(field, EM_UNDO);
}

void ForgetFieldHistory(WindowHandle field) {
    Ask(field, EM_EMPTYUNDOBUFFER);
}

void ScrollToCaret(WindowHandle field) {
    Ask(field, EM_SCROLLCARET);
}

// ---- Sliders, bars and arrows

int GetSliderPosition(WindowHandle slider) {
    return Ask(slider, TBM_GETPOS);
}

void SetSliderPosition(WindowHandle slider, int position) {
    Ask(slider, TBM_SETPOS, true, position);
}

void SetSliderRange(WindowHandle slider, int minimum, int maximum) {
    Ask(slider, TBM_SETRANGEMIN, false, minimum);
    Ask(slider, TBM_SETRANGEMAX, true, maximum);
}

void SetProgressRange(WindowHandle bar, int minimum, int maximum) {
    Ask(bar, PBM_SETRANGE32, minimum, maximum);
}

void SetProgress(WindowHandle bar, int position) {
    Ask(bar, PBM_SETPOS, position);
}

SpinRange GetSpinRange(WindowHandle spin) {
    SpinRange range;
    SendMessage(spin, UDM_GETRANGE32, reinterpret_cast<WParam>(&range.minimum),
                AsLParam(&range.maximum));
    return range;
}

void SetSpinRange(WindowHandle spin, const SpinRange& range) {
    Ask(spin, UDM_SETRANGE32, range.minimum, range.maximum);
}

int GetSpinPosition(WindowHandle spin) {
    return Ask(spin, UDM_GETPOS);
}

void SetSpinPosition(WindowHandle spin, int position) {
    Ask(spin, UDM_SETPOS, 0, position);
}

WindowHandle GetSpinBuddy(WindowHandle spin) {
    return static_cast<WindowHandle>(SendMessage(spin, UDM_GETBUDDY));
}

void SetSpinBuddy(WindowHandle spin, WindowHandle buddy) {
    SendMessage(spin, UDM_SETBUDDY, buddy);
}

// ---- Headers and pictures

HeaderItem GetHeaderItem(WindowHandle header, int column) {
    HeaderItem item;
    Ask(header, HDM_GETITEM, column, AsLParam(&item));
    return item;
}

void SetStaticIcon(WindowHandle control, const IconHandle& icon) {
    SendMessage(control, STM_SETICON, reinterpret_cast<WParam>(&icon));
}

// ---- Tool tips

void AddTool(WindowHandle tips, const ToolInfo& tool) {
    SendMessage(tips, TTM_ADDTOOL, 0, AsLParam(&tool));
}

void ShowMouseToTips(WindowHandle tips, const Message& message) {
    SendMessage(tips, TTM_RELAYEVENT, 0, AsLParam(&message));
}

void RestartToolTip(WindowHandle tips) {
    Ask(tips, TTM_ACTIVATE, false);
    Ask(tips, TTM_ACTIVATE, true);
}

} // namespace platform
