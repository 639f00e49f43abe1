// Areas and straight lines in whole pixels.

#include <utility>

#include "platform/draw/painter.h"

namespace platform {
namespace {

void FillPart(Surface& surface, const Rect& part, uint32_t pixel) {
    pixman_fill(surface.row(0), surface.stride(), 32, part.left, part.top, part.width(),
                part.height(), pixel);
}

// Calls `change` with each pixel of a part and its place from `origin`, in plain pixels.
template <typename Change>
void ChangePixels(Surface& surface, const Rect& part, Point origin, Change change) {
    const int density = surface.density();
    for (int y = part.top; y < part.bottom; y++) {
        uint32_t* row = surface.row(y);
        for (int x = part.left; x < part.right; x++)
            change(row[x], x / density - origin.x, y / density - origin.y);
    }
}

bool PatternBit(const Brush& brush, int x, int y) {
    return brush.rows[static_cast<size_t>(y & 7)] >> (7 - (x & 7)) & 1;
}

Rect Ordered(const Rect& r) {
    return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right),
            std::max(r.top, r.bottom)};
}

} // namespace

void DeviceContext::Fill(const Region& region, BrushHandle brush) {
    if (!brush || brush->kind == Brush::hollow)
        return;
    Painter painter(*this);
    const uint32_t set = PixelOf(state_.background_colour);
    const uint32_t clear = PixelOf(state_.text_colour);
    for (const Rect& rect : region.Rects()) {
        painter.ForEachPart(rect, [&](const Rect& part) {
            if (brush->kind == Brush::solid)
                FillPart(painter.surface(), part, PixelOf(brush->colour));
            else
                ChangePixels(painter.surface(), part, area_.corner(),
                             [&](uint32_t& pixel, int x, int y) {
                                 pixel = PatternBit(*brush, x, y) ? set : clear;
                             });
        });
    }
}

void DeviceContext::FillRect(const Rect& rect, BrushHandle brush) {
    Fill(Region(MoveSafely(rect, Painter::OriginOf(*this))), brush);
}

void DeviceContext::FillRect(const Rect& rect, Colour colour) {
    Painter painter(*this);
    painter.ForEachPart(painter.ToSurface(rect), [&](const Rect& part) {
        FillPart(painter.surface(), part, PixelOf(colour));
    });
}

void DeviceContext::FrameRect(const Rect& rect, BrushHandle brush) {
    Region frame(MoveSafely(rect, Painter::OriginOf(*this)));
    frame.Subtract(Inflate(frame.bounds(), -1, -1));
    Fill(frame, brush);
}

void DeviceContext::PatBlt(const Rect& rect, FillMode mode) {
    if (mode == FillMode::copy)
        return FillRect(rect, state_.brush);
    const Brush& brush = *state_.brush;
    if (brush.kind == Brush::hollow)
        return;
    const uint32_t set =
        PixelOf(brush.kind == Brush::solid ? brush.colour : state_.background_colour);
    const uint32_t clear = PixelOf(state_.text_colour);
    Painter painter(*this);
    painter.ForEachPart(painter.ToSurface(rect), [&](const Rect& part) {
        ChangePixels(painter.surface(), part, area_.corner(), [&](uint32_t& pixel, int x, int y) {
            const bool is_set = brush.kind == Brush::solid || PatternBit(brush, x, y);
            pixel ^= (is_set ? set : clear) & 0xFFFFFF;
        });
    });
}

void DeviceContext::DrawFocusRect(const Rect& rect) {
    Painter painter(*this);
    const Rect outer = painter.ToSurface(rect);
    Region frame(outer);
    frame.Subtract(Inflate(outer, -1, -1));
    for (const Rect& side : frame.Rects()) {
        painter.ForEachPart(side, [&](const Rect& part) {
            ChangePixels(painter.surface(), part, outer.corner(),
                         [](uint32_t& pixel, int x, int y) {
                             if (((x + y) & 1) == 0)
                                 pixel ^= 0xFFFFFF;
                         });
        });
    }
}

void DeviceContext::DrawBorder(const Rect& rect, const Pen& pen) {
    const int width = std::max(pen.width, 1);
    // A wide pen is centred on the edge unless it has to stay inside.
    const int outside = pen.kind == Pen::inside_frame ? 0 : width / 2;
    const Rect outer = Inflate(rect, outside, outside);
    Region frame(outer);
    frame.Subtract(Inflate(outer, -width, -width));
    Fill(frame, CreateSolidBrush(pen.colour));
}

void DeviceContext::Rectangle(const Rect& rect) {
    const Rect on_surface = Ordered(MoveSafely(rect, Painter::OriginOf(*this)));
    if (on_surface.empty())
        return;
    Fill(Region(on_surface), state_.brush);
    if (state_.pen.kind != Pen::none)
        DrawBorder(on_surface, state_.pen);
}

void DeviceContext::LineTo(Point point) {
    const Point start = std::exchange(state_.position, point);
    const int width = std::max(state_.pen.width, 1);
    if (state_.pen.kind == Pen::none)
        return;
    if (start.x != point.x && start.y != point.y) {
        const Point ends[] = {start, point};
        return Polyline(ends);
    }
    // The end that the line runs to stays free, whichever way it goes.
    const Point last = {point.x - (point.x > start.x) + (point.x < start.x),
                        point.y - (point.y > start.y) + (point.y < start.y)};
    if (start == point)
        return;
    Rect line = {std::min(start.x, last.x), std::min(start.y, last.y),
                 std::max(start.x, last.x) + 1, std::max(start.y, last.y) + 1};
    if (start.x == point.x) {
        line.left -= width / 2;
        line.right = line.left + width;
    } else {
        line.top -= width / 2;
        line.bottom = line.top + width;
    }
    FillRect(line, state_.pen.colour);
}

Colour DeviceContext::GetPixel(Point point) const {
    return ColourOf(surface_->PixelAt(
        Scale(MoveSafely(MakeRect(point, {}), Painter::OriginOf(*this)).corner(), density())));
}

} // namespace platform
