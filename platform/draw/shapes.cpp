// Smooth shapes: everything with a slanted or a round edge. FreeType turns outlines into coverage,
// which is blended into the surface.

#include <cmath>
#include <ft2build.h>
#include <memory>
#include <type_traits>
#include <vector>

#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "platform/draw/painter.h"
#include "platform/draw/stroke.h"

namespace platform {
namespace {

FT_Library ThreadLibrary() {
    struct Library {
        FT_Library library = nullptr;
        Library() { FT_Init_FreeType(&library); }
        ~Library() { FT_Done_FreeType(library); }
    };
    thread_local Library library;
    return library.library;
}

// An outline in 1/64 of a surface's pixel, y downwards. It is given in plain pixels.
class Shape {
public:
    explicit Shape(int density) : unit_(64 * density) {}

    void Add(double x, double y, char tag = FT_CURVE_TAG_ON) {
        points_.push_back({std::lround(x * unit_), std::lround(y * unit_)});
        tags_.push_back(tag);
    }
    void Close() { ends_.push_back(static_cast<short>(points_.size() - 1)); }

    // A quarter of an ellipse from the newest point; the corner is where its sides would meet.
    void AddQuarter(double corner_x, double corner_y, double x, double y) {
        constexpr double bend = 0.5522847498; // The closest that a cubic comes to a quarter circle.
        const double from_x = static_cast<double>(points_.back().x) / unit_;
        const double from_y = static_cast<double>(points_.back().y) / unit_;
        Add(from_x + (corner_x - from_x) * bend, from_y + (corner_y - from_y) * bend,
            FT_CURVE_TAG_CUBIC);
        Add(x + (corner_x - x) * bend, y + (corner_y - y) * bend, FT_CURVE_TAG_CUBIC);
        Add(x, y);
    }

    bool empty() const { return points_.empty(); }
    FT_Outline Outline() {
        FT_Outline outline = {};
        outline.n_points = static_cast<short>(points_.size());
        outline.n_contours = static_cast<short>(ends_.size());
        outline.points = points_.data();
        outline.tags = tags_.data();
        outline.contours = ends_.data();
        return outline;
    }

private:
    int unit_;
    std::vector<FT_Vector> points_;
    // FreeType's versions differ in the signs of these two.
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags_;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> ends_;
};

Shape RoundRectShape(double left, double top, double right, double bottom, double a, double b,
                     int density) {
    Shape shape(density);
    shape.Add(left + a, top);
    shape.Add(right - a, top);
    shape.AddQuarter(right, top, right, top + b);
    shape.Add(right, bottom - b);
    shape.AddQuarter(right, bottom, right - a, bottom);
    shape.Add(left + a, bottom);
    shape.AddQuarter(left, bottom, left, bottom - b);
    shape.Add(left, top + b);
    shape.AddQuarter(left, top, left + a, top);
    shape.Close();
    return shape;
}

// FreeType's points are 16 bits wide in this use; nothing on a surface is farther away.
constexpr int farthest = 16000;
constexpr size_t most_points = 8000;

void FillOutline(Painter& painter, FT_Outline& outline, Colour colour) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    const Rect rect =
        Intersect({static_cast<int>(box.xMin >> 6), static_cast<int>(box.yMin >> 6),
                   static_cast<int>((box.xMax + 63) >> 6), static_cast<int>((box.yMax + 63) >> 6)},
                  painter.surface().bounds());
    if (rect.empty())
        return;
    std::vector<uint8_t> coverage(static_cast<size_t>(rect.width()) *
                                  static_cast<size_t>(rect.height()));
    FT_Bitmap bitmap = {};
    bitmap.rows = static_cast<unsigned>(rect.height());
    bitmap.width = static_cast<unsigned>(rect.width());
    bitmap.pitch = -rect.width(); // Rows from the bottom up, as the outline counts them.
    bitmap.buffer = coverage.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Translate(&outline, -rect.left * 64, -rect.top * 64);
    if (FT_Outline_Get_Bitmap(ThreadLibrary(), &outline, &bitmap) == 0)
        painter.Blend(rect, coverage.data(), rect.width(), colour);
}

void StrokeOutline(Painter& painter, FT_Outline& outline, double width, bool open, Colour colour,
                   FT_Stroker_LineCap ends = FT_STROKER_LINECAP_BUTT) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(ThreadLibrary(), &stroker) != 0)
        return;
    const std::unique_ptr<FT_StrokerRec_, decltype(&FT_Stroker_Done)> owner(stroker,
                                                                            &FT_Stroker_Done);
    FT_Stroker_Set(stroker, std::lround(width * 32), ends, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_UInt points = 0;
    FT_UInt contours = 0;
    if (FT_Stroker_ParseOutline(stroker, &outline, open) != 0 ||
        FT_Stroker_GetCounts(stroker, &points, &contours) != 0 || points > 32000)
        return;
    FT_Outline stroke;
    if (FT_Outline_New(ThreadLibrary(), points, static_cast<FT_Int>(contours), &stroke) != 0)
        return;
    stroke.n_points = 0;
    stroke.n_contours = 0;
    FT_Stroker_Export(stroker, &stroke);
    FillOutline(painter, stroke, colour);
    FT_Outline_Done(ThreadLibrary(), &stroke);
}

void Draw(Painter& painter, Shape& shape, const Brush* brush, const Pen& pen, bool open) {
    FT_Outline outline = shape.Outline();
    if (brush && brush->kind == Brush::solid) {
        std::vector<FT_Vector> points(outline.points, outline.points + outline.n_points);
        FT_Outline fill = outline;
        fill.points = points.data();
        FillOutline(painter, fill, brush->colour);
    }
    if (pen.kind != Pen::none)
        StrokeOutline(painter, outline, std::max(pen.width, 1) * painter.density(), open,
                      pen.colour);
}

Shape PointShape(std::span<const Point> points, const Painter& painter) {
    Shape shape(painter.density());
    for (const Point& point : points.first(std::min(points.size(), most_points))) {
        const Rect place = painter.ToSurface(MakeRect(point, {}));
        shape.Add(std::clamp(place.left, -farthest, farthest) + 0.5,
                  std::clamp(place.top, -farthest, farthest) + 0.5);
    }
    shape.Close();
    return shape;
}

} // namespace

void Painter::Blend(const Rect& rect, const uint8_t* coverage, int pitch, Colour colour) {
    const uint32_t red = Red(colour);
    const uint32_t green = Green(colour);
    const uint32_t blue = Blue(colour);
    const auto mix = [](uint32_t ground, uint32_t ink, uint32_t part) {
        const uint32_t sum = ground * (255 - part) + ink * part + 128;
        return (sum + (sum >> 8)) >> 8;
    };
    ForEachDensePart(rect, [&](const Rect& part) {
        for (int y = part.top; y < part.bottom; y++) {
            const uint8_t* from =
                coverage + static_cast<ptrdiff_t>(y - rect.top) * pitch - rect.left;
            uint32_t* row = surface().row(y);
            for (int x = part.left; x < part.right; x++) {
                const uint32_t amount = from[x];
                if (amount == 0)
                    continue;
                const uint32_t ground = row[x];
                row[x] = mix(ground >> 16 & 0xFF, red, amount) << 16 |
                         mix(ground >> 8 & 0xFF, green, amount) << 8 |
                         mix(ground & 0xFF, blue, amount) | 0xFF000000u;
            }
        }
    });
}

void DeviceContext::Polyline(std::span<const Point> points) {
    if (points.size() < 2 || state_.pen.kind == Pen::none)
        return;
    Painter painter(*this);
    Shape shape = PointShape(points, painter);
    Draw(painter, shape, nullptr, state_.pen, true);
}

void DrawStroke(DeviceContext& context, const Rect& place,
                std::initializer_list<StrokePoint> points, Colour colour) {
    constexpr double width = 1.5;
    Painter painter(context);
    const Rect on_surface = painter.ToSurface(place);
    if (points.size() < 2 ||
        Intersect(on_surface, {-farthest, -farthest, farthest, farthest}).empty())
        return;
    Shape shape(painter.density());
    for (const StrokePoint& point : points)
        shape.Add((on_surface.left + on_surface.right) / 2.0 + point.x,
                  (on_surface.top + on_surface.bottom) / 2.0 + point.y);
    shape.Close();
    FT_Outline outline = shape.Outline();
    StrokeOutline(painter, outline, width * painter.density(), true, colour,
                  FT_STROKER_LINECAP_ROUND);
}

void DeviceContext::RoundRect(const Rect& rect, int ellipse_width, int ellipse_height) {
    Painter painter(*this);
    const Rect place = painter.ToSurface(rect);
    if (place.empty() || Intersect(place, {-farthest, -farthest, farthest, farthest}) != place)
        return;
    // The pen runs inside the rectangle, half of its width from the edge.
    const double inset = state_.pen.kind == Pen::none ? 0 : std::max(state_.pen.width, 1) / 2.0;
    const double left = place.left + inset;
    const double top = place.top + inset;
    const double right = std::max(place.right - inset, left);
    const double bottom = std::max(place.bottom - inset, top);
    Shape shape = RoundRectShape(
        left, top, right, bottom, std::clamp(ellipse_width / 2.0 - inset, 0.0, (right - left) / 2),
        std::clamp(ellipse_height / 2.0 - inset, 0.0, (bottom - top) / 2), density());
    Draw(painter, shape, state_.brush, state_.pen, false);
}

void DeviceContext::Ellipse(const Rect& rect) {
    RoundRect(rect, rect.width(), rect.height());
}

} // namespace platform
