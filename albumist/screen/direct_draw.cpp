#include "albumist/screen/direct_draw.h"

#include <algorithm>

namespace {

struct Text {
    uint32_t code;
    const char* text;
};

constexpr uint32_t base = 0x88760000;

constexpr Text texts[] = {
    {0x80004001, "action is not supported"},
    {0x80004005, "generic failure"},
    {0x800401F0, "member not initialized"},
    {0x8007000E, "out of memory"},
    {0x80070057, "invalid parameters passed"},
    {base + 5, "object already initialized"},
    {base + 10, "surface cannot be attached"},
    {base + 20, "surface cannot be detached"},
    {base + 40, "support currently not available"},
    {base + 55, "exception encountered"},
    {base + 90, "height not a multiple of required alignment"},
    {base + 95, "incompatible primary"},
    {base + 100, "invalid caps bits passed"},
    {base + 110, "invalid clip list"},
    {base + 120, "requested mode unsupported"},
    {base + 130, "invalid DirectDraw object passed"},
    {base + 145, "invalid pixel format"},
    {base + 150, "invalid rectangle"},
    {base + 160, "one or more locked surfaces"},
    {base + 170, "no 3D support"},
    {base + 180, "no alpha acceleration hardware"},
    {base + 205, "no clip list available"},
    {base + 210, "no colour conversion hardware available"},
    {base + 212, "no cooperative level set"},
    {base + 215, "surface has no colour key"},
    {base + 220, "no hardware support of colour key"},
    {base + 222, "no DirectDraw support"},
    {base + 225, "operation requires exclusive mode"},
    {base + 230, "flipping visible surfaces is not supported"},
    {base + 240, "no GDI present"},
    {base + 250, "no mirror hardware"},
    {base + 255, "requested item not found"},
    {base + 260, "no overlay hardware"},
    {base + 280, "no support for requested raster operation"},
    {base + 290, "no rotation hardware"},
    {base + 310, "no stretching hardware"},
    {base + 316, "operation requires 4-bit colour palette"},
    {base + 317, "operation requires 4-bit colour palette index"},
    {base + 320, "operation requires 8-bit colour palette"},
    {base + 330, "no texture mapping hardware"},
    {base + 335, "no support for synch with vertical blank"},
    {base + 340, "no support for Z-buffer blitting"},
    {base + 350, "no aupport for Z-layering of overlays"},
    {base + 360, "required hardware already allocated"},
    {base + 380, "out of video memory"},
    {base + 382, "no support for clipped overlays"},
    {base + 384, "overlays can have only one active key"},
    {base + 387, "palette busy"},
    {base + 400, "no source colour key specified"},
    {base + 410, "surface already attached"},
    {base + 420, "surface already dependent"},
    {base + 430, "surface is busy"},
    {base + 435, "surface cannot be locked"},
    {base + 440, "surface is obscured"},
    {base + 450, "surface is gone"},
    {base + 460, "surface not attached"},
    {base + 470, "height is too large"},
    {base + 480, "size is too large"},
    {base + 490, "width is too large"},
    {base + 510, "requested FOURCC format is unsupported"},
    {base + 520, "unsupported pixel format mask"},
    {base + 537, "vertical blank is in progress"},
    {base + 540, "drawing to/from this surface incomplete"},
    {base + 560, "provided rectangle not properly aligned"},
    {base + 561, "invalid DirectDraw driver GUID passed"},
    {base + 562, "object representing driver already created"},
    {base + 563, "no DirectDraw hardware"},
    {base + 564, "a primary surface already exists"},
    {base + 565, "emulation unavailable"},
    {base + 566, "region is too small"},
    {base + 567, "clipper already monitoring a window handle"},
    {base + 568, "no clipper attached to surface"},
    {base + 569, "window handle required"},
    {base + 570, "window handle has been subclassed"},
    {base + 571, "window handle already set"},
    {base + 572, "no palette attached"},
    {base + 573, "no hardware support for palettes"},
    {base + 574, "cannot clip blit"},
    {base + 575, "no blitter"},
    {base + 576, "no DirectDraw raster op hardware"},
    {base + 577, "overlay is hidden"},
    {base + 578, "overlay has never been positioned"},
    {base + 579, "overlay positioned illegally"},
    {base + 580, "not an overlay surface"},
    {base + 581, "exclusive mode already set"},
    {base + 582, "surface is not flippable"},
    {base + 583, "surface cannot be duplicated"},
    {base + 584, "surface was not locked"},
    {base + 585, "cannot create device context"},
    {base + 586, "no device context created"},
    {base + 587, "this surface was created in a different mode"},
    {base + 588, "this surface was created implicitly"},
    {base + 589, "the surface is not palette-based"},
    {base + 590, "the display is currently in an unsupported mode"},
    {base + 591, "no mipmap texture mapping hardware"},
    {base + 592, "invalid surface type"},
    {base + 620, "a device has already been returned for this surface"},
    {base + 640, "surface page lock failed"},
    {base + 660, "surface page unlock failed"},
    {base + 680, "surface not page locked"},
};

struct Format {
    vwd_direct_format layout;
    int format;
};

constexpr Format formats[] = {
    {{16, 0xF800, 0x07E0, 0x001F}, VWD_FORMAT_565},
    {{16, 0x7C00, 0x03E0, 0x001F}, VWD_FORMAT_555},
    {{24, 0x0000FF, 0x00FF00, 0xFF0000}, VWD_FORMAT_RGB},
    {{24, 0xFF0000, 0x00FF00, 0x0000FF}, VWD_FORMAT_BGR},
    {{32, 0x0000FF, 0x00FF00, 0xFF0000}, VWD_FORMAT_RGBA},
    {{32, 0xFF0000, 0x00FF00, 0x0000FF}, VWD_FORMAT_BGRA},
};

} // namespace

const char* vwd_direct_error_text(uint32_t code) {
    const auto* found = std::find_if(std::begin(texts), std::end(texts),
                                     [code](const Text& each) { return each.code == code; });
    return found == std::end(texts) ? "unknown error" : found->text;
}

int vwd_direct_pixel_format(const vwd_direct_format& format) {
    if (format.bits == 4)
        return VWD_FORMAT_4_BIT;
    if (format.bits == 8)
        return VWD_FORMAT_PALETTE;
    for (const Format& each : formats)
        if (each.layout.bits == format.bits && each.layout.red_mask == format.red_mask &&
            each.layout.green_mask == format.green_mask &&
            each.layout.blue_mask == format.blue_mask)
            return each.format;
    return -1;
}

vwd_direct_display& vwd_get_direct_display() {
    static vwd_direct_display display;
    return display;
}
