// The line icons, in the language of `shape.h`, on a grid of 24.
#pragma once

#include "tools/skins/easel.h"

namespace skins {

struct Icon {
    std::string_view figures;
    bool mirrored = false;
    int degrees = 0;
};

constexpr Icon Mirrored(Icon icon) {
    return {icon.figures, true};
}
constexpr Icon TurnedBy(int degrees, Icon icon) {
    return {icon.figures, false, degrees};
}

// A small icon keeps the width of its lines, so that it weighs as much as its neighbours.
void DrawIcon(Easel& easel, const Icon& icon, Colour colour, vwd_point centre, double scale = 1);
// In the middle of the picture.
void DrawIcon(Easel& easel, const Icon& icon, Colour colour);

namespace icons {

constexpr Icon photos = {"r 3 5 18 14 2.5; M3 17 L8.5 12.5 L12 15 L16 11 L21 16; d 8 9 1.2"};
constexpr Icon album = {
    "M12 7 C10 5 6 5 3 5.5 V18.5 C6 18 10 18 12 20 C14 18 18 18 21 18.5 V5.5 C18 5 14 5 12 7 V20"};
constexpr Icon paper = {"M7 3 H14 L19 8 V19 Q19 21 17 21 H7 Q5 21 5 19 V5 Q5 3 7 3 Z M14 3 V8 H19"};
constexpr Icon art = {
    "M12 3 C7 3 3 7 3 12 C3 17 7 21 11.5 21 C15 21 11 15 15.5 15 H17 C19.5 15 21 13.5 21 11 C21 "
    "6.5 17 3 12 3 Z; d 7.5 12 1.2; d 10.5 7.5 1.2; d 15.5 8.5 1.2"};
constexpr Icon text = {"M5 8 V5 H19 V8 M12 5 V19 M9 19 H15"};
constexpr Icon print = {"M7 8 V4 H17 V8 M7 17 H5 Q3 17 3 15 V10 Q3 8 5 8 H19 Q21 8 21 10 V15 Q21 "
                        "17 19 17 H17 M7 13 H17 V20 H7 Z"};
constexpr Icon undo = {"M9 5 L5 9 L9 13 M5 9 H14 C21 9 21 19 14 19 H9"};
constexpr Icon redo = Mirrored(undo);
constexpr Icon save = {
    "M6 4 H16 L20 8 V18 Q20 20 18 20 H6 Q4 20 4 18 V6 Q4 4 6 4 Z M8 4 V8 H14 M8 20 V13 H16 V20"};
constexpr Icon help = {
    "o 12 12 8.5; M9.5 9.8 C9.5 6.6 14.5 6.6 14.5 9.8 C14.5 11.6 12 11.6 12 13.3; d 12 16.3 1"};
constexpr Icon collapse = {"M11 8 L7 12 L11 16 M17 8 L13 12 L17 16"};
constexpr Icon expand = Mirrored(collapse);
constexpr Icon themes = {
    "M10 6 Q11 12 17 13 Q11 14 10 20 Q9 14 3 13 Q9 12 10 6 Z M18 3 V9 M15 6 H21"};
constexpr Icon border = {"r 5 3 14 18 1.5; M8 10 V6 H12 M16 14 V18 H12"};
constexpr Icon frame = {"r 3 4 18 16 1.5; r 7 8 10 8 0"};
constexpr Icon label = {"M6 5 H18 Q21 5 21 8 V14 Q21 17 18 17 H12 L8 21 V17 H6 Q3 17 3 14 V8 Q3 5 "
                        "6 5 Z M8 9 H16 M8 13 H13"};
constexpr Icon star = {"M12 3.5 L14.7 9.1 L20.8 9.9 L16.3 14.2 L17.4 20.3 L12 17.4 L6.6 20.3 L7.7 "
                       "14.2 L3.2 9.9 L9.3 9.1 Z"};
constexpr Icon pointer = {"M6 4 L19 11 L13 13 L11 19 Z"};
constexpr Icon bold = {"M8 12 H13 C17.5 12 17.5 6 13 6 H8 V18 H13.5 C18 18 18 12 13 12"};
constexpr Icon italic = {"M10 6 H17 M7 18 H14 M14 6 L10 18"};
constexpr Icon underline = {"M8 5 V11 C8 16.5 16 16.5 16 11 V5 M6 19 H18"};
constexpr Icon left = {"M5 7 H19 M5 12 H13 M5 17 H16"};
constexpr Icon right = Mirrored(left);
constexpr Icon centre = {"M5 7 H19 M8 12 H16 M6.5 17 H17.5"};
constexpr Icon portrait = {"r 6 3 12 18 1.5"};
constexpr Icon landscape = {"r 3 6 18 12 1.5"};
constexpr Icon crop = {"M7 3 V17 H21 M3 7 H17 V21"};
constexpr Icon turn_left = {"r 5 11 10 9 1.5; M13 3 L10 6 L13 8.5 M10 6 H14 Q20 6 20 13"};
constexpr Icon turn_right = Mirrored(turn_left);
constexpr Icon pencil = {"M4 20 L5 15 L16 4 L20 8 L9 19 Z M13.5 6.5 L17.5 10.5"};
constexpr Icon back = {"M11 6 L5 12 L11 18 M5 12 H19"};
constexpr Icon up = {"M6 11 L12 5 L18 11 M12 5 V19"};
constexpr Icon details = {"M9 7 H20 M9 12 H20 M9 17 H20; d 5 7 1; d 5 12 1; d 5 17 1"};
constexpr Icon small = {"d 6 6 1.6; d 12 6 1.6; d 18 6 1.6; d 6 12 1.6; d 12 12 1.6; d 18 12 1.6; "
                        "d 6 18 1.6; d 12 18 1.6; d 18 18 1.6"};
constexpr Icon medium = {"r 4 4 6 6 1; r 14 4 6 6 1; r 4 14 6 6 1; r 14 14 6 6 1"};
constexpr Icon large = {"r 4 4 16 16 2"};
constexpr Icon down = {"M8 10 L12 14 L16 10"};
constexpr Icon tick = {"M8 12 L11 15 L16 9"};
constexpr Icon minimise = {"M7 16 H17"};
constexpr Icon maximise = {"r 7 7 10 10 1.5"};
constexpr Icon restore = {"r 7 10 7 7 1; M10 7 H15 Q17 7 17 9 V14"};
constexpr Icon close = {"M7.5 7.5 L16.5 16.5 M16.5 7.5 L7.5 16.5"};

constexpr Icon arrow_left = TurnedBy(90, down);
constexpr Icon arrow_up = TurnedBy(180, down);
constexpr Icon arrow_right = TurnedBy(270, down);

// For the handles on photos.
constexpr Icon rising_arrows = {"M9 15 L15 9 M12 9 H15 V12 M9 12 V15 H12"};
constexpr Icon falling_arrows = Mirrored(rising_arrows);
constexpr Icon bent_arrow = {"M7.5 14 C8 8.5 15 8.5 15.5 14.3 M12.8 12.6 L15.5 14.5 L17.2 11.8"};
constexpr Icon lying_bar = {"M8 12 H16"};
constexpr Icon standing_bar = TurnedBy(90, lying_bar);

} // namespace icons
} // namespace skins
