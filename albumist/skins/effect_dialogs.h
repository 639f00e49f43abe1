// The pictures that only the dialogs for decorative effects have.
#pragma once

#include "albumist/skins/skins.h"
#include "platform/draw/geometry.h"

// Frames, by their first piece.
constexpr int IDB_PICTURE_CHOICE = 32201;
constexpr int IDB_PICTURE_CHOICE_HOVER = 32211;
constexpr int IDB_PICTURE_CHOICE_CHECKED = 32221;
constexpr int IDB_PICTURE_CHOICE_DISABLED = 32231;

// Runs of four.
constexpr int IDB_MENU_BUTTON = 32241;
constexpr int IDB_TILT = 32245;
constexpr int IDB_LYING_THUMB = 32251;

constexpr int IDB_LYING_CHANNEL_LEFT = 32255;
constexpr int IDB_LYING_CHANNEL = 32256;
constexpr int IDB_LYING_CHANNEL_RIGHT = 32257;
constexpr int IDB_TILT_MARK = 32261;
constexpr int IDB_PARTICLES = 32262;

namespace skins {

// The mark of a tilted particle is as large as its slot, and clear but for one corner.
constexpr platform::Size particle_slot_size = {56, 56};

// For a button that shows a picture from a file. It is grey, so that white pictures show too.
inline constexpr FrameIds picture_choice_frame =
    Frame({IDB_PICTURE_CHOICE, IDB_PICTURE_CHOICE_HOVER, IDB_PICTURE_CHOICE_HOVER,
           IDB_PICTURE_CHOICE_CHECKED, IDB_PICTURE_CHOICE_CHECKED, IDB_PICTURE_CHOICE_CHECKED,
           IDB_PICTURE_CHOICE_DISABLED});
inline constexpr FrameIds lying_channel_frame =
    Pieces({0, 0, 0, IDB_LYING_CHANNEL_LEFT, IDB_LYING_CHANNEL, IDB_LYING_CHANNEL_RIGHT});

inline constexpr StatePictureIds menu_button_pictures = RunOfFour(IDB_MENU_BUTTON);
inline constexpr StatePictureIds tilt_pictures = RunOfFour(IDB_TILT);
inline constexpr StatePictureIds lying_thumb_pictures = RunOfFour(IDB_LYING_THUMB);
inline constexpr StatePictureIds tilt_mark_pictures = Always(IDB_TILT_MARK);
inline constexpr StatePictureIds particles_pictures = Always(IDB_PARTICLES);

} // namespace skins
