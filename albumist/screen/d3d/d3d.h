// The Direct3D back end, as the maker of contexts needs it.
#pragma once

#include <functional>

#include "albumist/screen/vwd.h"
#include "platform/base/module.h"
#include "platform/d3d8/d3d8.h"

// Why the back end cannot be used.
enum vwd_d3d_fallback {
    VWD_D3D_IN_USE = 0,
    VWD_D3D_NO_LIBRARY = 1,
    VWD_D3D_NO_ENTRY = 2,
    VWD_D3D_NO_OBJECT = 3,
    VWD_D3D_NO_VIDEO_MEMORY = 4,
    VWD_D3D_NO_DEVICE = 5,
    VWD_D3D_NO_HARDWARE = 6,
    VWD_D3D_NO_TEXTURE_FORMAT = 7,
    VWD_D3D_NOT_IN_A_WINDOW = 8,
    VWD_D3D_NO_BLENDING = 9,
    VWD_D3D_SMALL_TEXTURES = 10,
    VWD_D3D_WRONG_DISPLAY_MODE = 11,
    VWD_D3D_NO_FRAME_TEXTURE = 12,
};

struct vwd_d3d_runtime {
    std::unique_ptr<platform::Module> module;
    std::function<platform::IDirect3D8*(unsigned version)>
        create; // Empty when the module lacks it.
};
vwd_d3d_runtime vwd_d3d_load_runtime(const char* name = "D3D8.DLL");

// Null with a reason when another back end has to be taken; null without one after an error.
vwd_context* vwd_d3d_create_context(vwd_d3d_runtime runtime, vwd_window window,
                                    std::span<const vwd_rect> rects, int flags,
                                    vwd_d3d_fallback& reason, char* error_text);
