// A device context draws on a surface: a window's pixels, a picture in memory, or a printed page
// (which derives from this class). It holds the pen, brush, font, colours, origin and clip that its
// operations use.
//
// Coordinates are plain pixels from the origin, whatever the surface's density. Nothing is drawn
// outside the clip, and every operation accepts any rectangle, also an empty or a huge one.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/brush.h"
#include "platform/draw/font.h"
#include "platform/draw/geometry.h"
#include "platform/draw/picture.h"
#include "platform/draw/region.h"
#include "platform/draw/surface.h"
#include "platform/fonts/sized_font.h"

namespace platform {

struct DeviceCaps {
    int bits_per_pixel = 32;
    int width = 0; // Of the whole surface or page, in pixels.
    int height = 0;
    int dots_per_inch_x = 96;
    int dots_per_inch_y = 96;
};

// How DrawText sets its lines. Left and top are what holds when nothing else is asked for.
using DrawTextFlags = uint32_t;
constexpr DrawTextFlags DT_LEFT = 0;
constexpr DrawTextFlags DT_TOP = 0;
constexpr DrawTextFlags DT_CENTER = 0x0001;
constexpr DrawTextFlags DT_RIGHT = 0x0002;
constexpr DrawTextFlags DT_VCENTER = 0x0004; // Only with DT_SINGLELINE, like DT_BOTTOM.
constexpr DrawTextFlags DT_BOTTOM = 0x0008;
constexpr DrawTextFlags DT_WORDBREAK = 0x0010;
constexpr DrawTextFlags DT_SINGLELINE = 0x0020;
constexpr DrawTextFlags DT_EXPANDTABS = 0x0040;
constexpr DrawTextFlags DT_NOCLIP = 0x0100;
constexpr DrawTextFlags DT_CALCRECT =
    0x0400; // Draws nothing and sets the rectangle's right and bottom edge.
constexpr DrawTextFlags DT_NOPREFIX = 0x0800; // & is a letter and does not underline the next one.
constexpr DrawTextFlags DT_PATH_ELLIPSIS = 0x4000;
constexpr DrawTextFlags DT_END_ELLIPSIS = 0x8000;
constexpr DrawTextFlags DT_MODIFYSTRING = 0x10000; // The text becomes what an ellipsis left of it.
constexpr DrawTextFlags DT_HIDEPREFIX = 0x100000;  // & vanishes without underlining.
constexpr DrawTextFlags DT_SIGN = 0x1000000; // Letters that are a picture: nobody reads them out.

enum class FillMode {
    copy,  // The brush replaces what is there;
    invert // or inverts it where it is white, so that a second time takes it back.
};

class DeviceContext {
public:
    // On the part `area` of a surface, whose corner is the origin; only the pixels in `visible`
    // are ever drawn. Both count plain pixels from the surface's corner.
    DeviceContext(std::shared_ptr<Surface> surface, const Rect& area, Region visible);
    // A picture in memory of this plain size, all black.
    static std::unique_ptr<DeviceContext> CreateCompatible(int width, int height,
                                                           int density = GetDensity());
    virtual ~DeviceContext() = default;
    DeviceContext(const DeviceContext&) = delete;
    DeviceContext& operator=(const DeviceContext&) = delete;

    virtual DeviceCaps GetDeviceCaps() const;
    const std::shared_ptr<Surface>& surface() const { return surface_; }
    int density() const { return surface_->density(); }

    void SelectPen(const Pen& pen) { state_.pen = pen; }
    void SelectBrush(BrushHandle brush) { state_.brush = brush ? brush : GetHollowBrush(); }
    void SelectFont(FontHandle font) { state_.font = font ? font : GetDefaultGuiFont(); }
    void SetTextColor(Colour colour) { state_.text_colour = colour; }
    void SetBkColor(Colour colour) { state_.background_colour = colour; }
    // Whether text leaves its background.
    void SetTransparent(bool transparent) { state_.transparent = transparent; }
    FontHandle font() const { return state_.font; }
    Colour text_colour() const { return state_.text_colour; }
    Colour background_colour() const { return state_.background_colour; }

    // Where the point (0, 0) lies, counted from the corner of the area.
    void SetViewportOrg(Point origin) { state_.origin = origin; }
    Point viewport_origin() const { return state_.origin; }

    // The clip can only ever shrink, up to RestoreDC or ResetClip.
    void IntersectClipRect(const Rect& rect);
    void IntersectClip(const Region& region);
    void ExcludeClipRect(const Rect& rect);
    void ResetClip();
    Rect GetClipBox() const;

    // Remembers and brings back all of the above. The number is that of the remembered state.
    int SaveDC();
    bool RestoreDC(int number = -1); // -1 for the newest.

    void MoveTo(Point point) { state_.position = point; }
    void LineTo(Point point); // The last point is not drawn.
    void Polyline(std::span<const Point> points);
    void Rectangle(const Rect& rect); // Pen and brush.
    void RoundRect(const Rect& rect, int ellipse_width, int ellipse_height);
    void Ellipse(const Rect& rect);
    void FillRect(const Rect& rect, BrushHandle brush);
    void FillRect(const Rect& rect, Colour colour);
    void FrameRect(const Rect& rect, BrushHandle brush); // A border of one pixel.
    void PatBlt(const Rect& rect, FillMode mode);        // With the brush of the context.
    void DrawFocusRect(const Rect& rect);                // Dotted; a second time takes it back.
    Colour GetPixel(Point point) const;

    // Copies rows of a bitmap, each pixel to a plain pixel. `source_y` counts from the picture's
    // lowest row, also when its rows go from the top down. Answers the rows copied, 0 when the
    // bitmap is no good.
    virtual int SetDIBitsToDevice(int x, int y, int width, int height, int source_x, int source_y,
                                  const BitmapInfo& info, const void* bits);
    // Scales a part of a bitmap, given from its upper left corner. A part that is `density()` times
    // as large as `to` is copied as it is: this is how sharp pictures are shown.
    virtual int StretchDIBits(const Rect& to, const Rect& from, const BitmapInfo& info,
                              const void* bits);
    // Copies from another context; both may be the same.
    void BitBlt(const Rect& to, const DeviceContext& source, Point from);
    void StretchBlt(const Rect& to, const DeviceContext& source, const Rect& from);

    void DrawIcon(Point corner, const Icon& icon) { DrawIcon(MakeRect(corner, icon.size()), icon); }
    // `strength` below 255 lets the ground shine through, as for cut or disabled items.
    void DrawIcon(const Rect& rect, const Icon& icon, int strength = 255);
    void DrawImage(const ImageList& list, int index, Point corner, int overlay = 0,
                   int strength = 255);

    // Sets a text into a rectangle and answers its height. The second form can shorten the text.
    int DrawText(std::string_view text, const Rect& rect, uint32_t flags);
    int DrawText(std::string& text, Rect& rect, uint32_t flags);
    // One line from its upper left corner, without any meaning of &.
    void TextOut(Point corner, std::string_view text);

    Size GetTextExtentPoint32(std::string_view text) const;
    // How many bytes of a text fit into a width.
    size_t GetTextExtentFit(std::string_view text, int width) const;

protected:
    // Hears of everything that was drawn, in plain pixels from the surface's corner.
    virtual void Changed(const Rect&) {}
    // Hears of every text that can be seen, whole even where it was shortened, and of its place,
    // given as above.
    virtual void Wrote(std::string /*text*/, const Rect&) {}

private:
    struct State {
        Pen pen;
        BrushHandle brush = nullptr;
        FontHandle font = nullptr;
        Colour text_colour = black;
        Colour background_colour = white;
        bool transparent = false;
        Point origin;
        Point position;
        Region clip; // On the surface, within `visible_`.
    };

    friend class Painter;

    void Fill(const Region& region, BrushHandle brush); // On the surface.
    void DrawBorder(const Rect& rect, const Pen& pen);
    void ReportText(std::string text, const Rect& place);

    std::shared_ptr<Surface> surface_;
    Rect area_;
    Region visible_;
    State state_;
    std::vector<State> saved_;
};

} // namespace platform
