// The words in which all skinned things describe their looks.
#pragma once

#include <array>

#include "platform/draw/colour.h"

// A skin has pictures for the first seven.
enum VQK_State {
    VQK_NORMAL,
    VQK_HOVER,
    VQK_PRESSED,
    VQK_CHECKED,
    VQK_CHECKED_HOVER,
    VQK_CHECKED_PRESSED,
    VQK_DISABLED,
    VQK_HIDDEN,
};
constexpr size_t VQK_state_count = VQK_HIDDEN;

// Of a frame, in reading order: three along the top, three across the middle, three along the
// bottom.
constexpr size_t VQK_piece_count = 9;

// The numbers of pictures, as albumist/skins/skins.h has them ready; 0 stands for none.
using VQK_StateIds = std::array<int, VQK_state_count>;
using VQK_FrameIds = std::array<int, VQK_state_count * VQK_piece_count>;
using VQK_StateColours = std::array<platform::Colour, VQK_state_count>;

enum class VQK_Align { start, centre, end };

// The state of the same mouse on something that is checked.
constexpr VQK_State VQK_Checked(VQK_State state, bool checked = true) {
    return checked && state < VQK_CHECKED ? VQK_State(state + VQK_CHECKED) : state;
}
