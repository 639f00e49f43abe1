// The commands, windows and texts that the document classes know by number.
#pragma once

#include <cstdint>

namespace platform {

using CommandId = uint32_t;
constexpr CommandId ID_FILE_NEW = 57600;
constexpr CommandId ID_FILE_OPEN = 57601;
constexpr CommandId ID_FILE_CLOSE = 57602;
constexpr CommandId ID_FILE_SAVE = 57603;
constexpr CommandId ID_FILE_SAVE_AS = 57604;
constexpr CommandId ID_FILE_PRINT = 57607;
constexpr CommandId ID_FILE_MRU_FIRST = 57616; // The recent files.
constexpr CommandId ID_FILE_MRU_LAST = 57631;
constexpr CommandId ID_EDIT_COPY = 57634;
constexpr CommandId ID_EDIT_CUT = 57635;
constexpr CommandId ID_EDIT_PASTE = 57637;
constexpr CommandId ID_EDIT_UNDO = 57643;
constexpr CommandId ID_EDIT_REDO = 57644;
constexpr CommandId ID_APP_ABOUT = 57664;
constexpr CommandId ID_APP_EXIT = 57665;
constexpr CommandId ID_CONTEXT_HELP = 57669;
constexpr CommandId ID_HELP = 57670;

constexpr uintptr_t AFX_IDW_STATUS_BAR = 59393;
constexpr uintptr_t AFX_IDW_PANE_FIRST = 59648; // The view of a frame, or its splitter.

constexpr unsigned AFX_IDS_APP_TITLE = 57344;
constexpr unsigned AFX_IDS_IDLEMESSAGE = 57345; // In the status bar while nothing else is.

} // namespace platform
