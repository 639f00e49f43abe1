// A short text with an icon and a few buttons, which the caller waits for.
#pragma once

#include <functional>
#include <string_view>

#include "platform/dialogs/dialog.h"

namespace platform {

using MessageBoxFlags = uint32_t;
constexpr MessageBoxFlags MB_OK = 0x0000;
constexpr MessageBoxFlags MB_OKCANCEL = 0x0001;
constexpr MessageBoxFlags MB_ABORTRETRYIGNORE = 0x0002;
constexpr MessageBoxFlags MB_YESNOCANCEL = 0x0003;
constexpr MessageBoxFlags MB_YESNO = 0x0004;
constexpr MessageBoxFlags MB_RETRYCANCEL = 0x0005;
constexpr MessageBoxFlags MB_ICONERROR = 0x0010;
constexpr MessageBoxFlags MB_ICONQUESTION = 0x0020;
constexpr MessageBoxFlags MB_ICONEXCLAMATION = 0x0030;
constexpr MessageBoxFlags MB_ICONWARNING = MB_ICONEXCLAMATION;
constexpr MessageBoxFlags MB_ICONINFORMATION = 0x0040;
constexpr MessageBoxFlags MB_DEFBUTTON2 = 0x0100;
constexpr MessageBoxFlags MB_DEFBUTTON3 = 0x0200;
constexpr MessageBoxFlags MB_SYSTEMMODAL = 0x1000; // Stays in front.
constexpr MessageBoxFlags MB_TASKMODAL = 0x2000;
constexpr MessageBoxFlags MB_HELP = 0x4000;     // Has a Help button, which calls `help`.
constexpr MessageBoxFlags MB_TOPMOST = 0x40000; // Stays in front.
// Cannot be closed without a choice, for questions whose No throws something away.
constexpr MessageBoxFlags MB_MUSTCHOOSE = 0x8000000;

// The button that was pressed: IDOK, IDYES... Closing the box, also with Escape, counts as Cancel,
// or else as No, or as OK when that is all there is.
int MessageBox(WindowHandle owner, std::string_view text, std::string_view caption,
               uint32_t flags = MB_OK, std::function<void()> help = {}, const ModalLoop& loop = {});

} // namespace platform
