// How far some work has come: the class "msctls_progress32". It may be moved from another thread.
#pragma once

#include "platform/windows/messages.h"

namespace platform {

using ProgressBarMessage = uint32_t;
// PBM_SETRANGE32 answers the range before, as MakeLong(minimum, maximum).
constexpr ProgressBarMessage PBM_SETPOS = WM_USER + 2;     // w: position. The one before.
constexpr ProgressBarMessage PBM_SETRANGE32 = WM_USER + 6; // w: minimum, l: maximum.
constexpr ProgressBarMessage PBM_GETPOS = WM_USER + 8;

void RegisterProgressBar();

} // namespace platform
