// The topics of the help for what lies in a view.
#pragma once

#include <cstdint>

enum AV_HelpContext : uint32_t {
    AV_help_page = 0x90000000,
    AV_help_photo = 0x90000001,
    AV_help_view = 0x90000002,
    AV_help_handle_mode = 0x90000004,
    AV_help_fixed_text = 0x90000005,
    AV_help_scale_handle = 0x90000006,
    AV_help_rotate_handle = 0x90000007,
    AV_help_photo_details = 0x90000008,
    AV_help_clip_art = 0x9000000D,
    AV_help_text = 0x9000000E,
};
