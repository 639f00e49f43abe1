// What is said to a control of which only the window is known, as functions with types:
//
//     AddComboText(GetDlgItem(dialog, IDC_PAPER), "A4");
//
// The objects of platform/classes offer the same, and what only they are asked. A window that is
// not there answers 0.
#pragma once

#include <string>

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/edit.h"
#include "platform/controls/header.h"
#include "platform/controls/list_box.h"
#include "platform/controls/tool_tip.h"
#include "platform/controls/track_bar.h"
#include "platform/controls/up_down.h"

namespace platform {

void SetControlFont(WindowHandle control, FontHandle font);
// While it is off, changes don't show.
void SetControlRedraw(WindowHandle control, bool redraw);

int GetButtonCheck(WindowHandle button); // BST_
void SetButtonCheck(WindowHandle button, int check);

// Positions are -1 for none.
int GetComboCount(WindowHandle combo);
int GetComboChoice(WindowHandle combo);
void SetComboChoice(WindowHandle combo, int index);
std::string GetComboText(WindowHandle combo, int index);
int AddComboText(WindowHandle combo, const std::string& text); // Its position.
void ClearCombo(WindowHandle combo);
void OpenCombo(WindowHandle combo);
Rect GetOpenComboPlace(WindowHandle combo); // On the screen, with its list.
WindowHandle GetComboList(WindowHandle combo);

int GetListCount(WindowHandle list);
int GetListChoice(WindowHandle list);
std::string GetListText(WindowHandle list, int index);
int AddListText(WindowHandle list, const std::string& text);
void ClearList(WindowHandle list);
int GetListTop(WindowHandle list); // The first item in sight.
void SetListTop(WindowHandle list, int index);
int GetListItemHeight(WindowHandle list, int index);
void SetListItemHeight(WindowHandle list, int height); // Of all items, where they are alike.

// Fields, also those for formatted text.
void SelectInField(WindowHandle field, size_t start, size_t end); // The caret goes to the end.
void SelectAllInField(WindowHandle field);
void LimitField(WindowHandle field, size_t characters);
bool IsFieldModified(WindowHandle field);
void SetFieldModified(WindowHandle field, bool modified);
void UndoInField(WindowHandle field);
void ForgetFieldHistory(WindowHandle field);
void ScrollToCaret(WindowHandle field);

int GetSliderPosition(WindowHandle slider);
void SetSliderPosition(WindowHandle slider, int position);
void SetSliderRange(WindowHandle slider, int minimum, int maximum);

void SetProgressRange(WindowHandle bar, int minimum, int maximum);
void SetProgress(WindowHandle bar, int position);

struct SpinRange {
    int minimum = 0;
    int maximum = 0;
    bool operator==(const SpinRange&) const = default;
};
SpinRange GetSpinRange(WindowHandle spin);
void SetSpinRange(WindowHandle spin, const SpinRange& range);
int GetSpinPosition(WindowHandle spin);
void SetSpinPosition(WindowHandle spin, int position);
WindowHandle GetSpinBuddy(WindowHandle spin);
void SetSpinBuddy(WindowHandle spin, WindowHandle buddy);

HeaderItem GetHeaderItem(WindowHandle header, int column);
void SetStaticIcon(WindowHandle control, const IconHandle& icon);

void AddTool(WindowHandle tips, const ToolInfo& tool);
void ShowMouseToTips(WindowHandle tips, const Message& message);
void RestartToolTip(WindowHandle tips); // Hides it, and its delay begins anew.

} // namespace platform
