// Pictures into device contexts, as they are or scaled.

#include <cstring>
#include <memory>

#include "platform/draw/bitmap_rows.h"
#include "platform/draw/painter.h"

namespace platform {
namespace {

struct ReleaseImage {
    void operator()(pixman_image_t* image) const { pixman_image_unref(image); }
};
using Image = std::unique_ptr<pixman_image_t, ReleaseImage>;

// A picture that is about to be drawn, 32 bits a pixel without gaps between the rows.
struct Source {
    const uint32_t* pixels = nullptr;
    Size size;
    bool transparent = false; // Has alpha, multiplied in.
    int strength = 255;
};

constexpr int largest_scaled_side = 32767; // What fits into pixman's fixed-point numbers.

void SetScale(pixman_image_t* image, Size from, Size to) {
    const double x = static_cast<double>(from.width) / to.width;
    const double y = static_cast<double>(from.height) / to.height;
    pixman_transform_t transform;
    pixman_transform_init_scale(&transform, pixman_double_to_fixed(x), pixman_double_to_fixed(y));
    pixman_image_set_transform(image, &transform);
    pixman_image_set_repeat(image, PIXMAN_REPEAT_PAD);
    if (x <= 1 && y <= 1) {
        pixman_image_set_filter(image, PIXMAN_FILTER_BILINEAR, nullptr, 0);
        return;
    }
    // Each new pixel is the mean of all old ones that it covers.
    int count = 0;
    pixman_fixed_t* values = pixman_filter_create_separable_convolution(
        &count, pixman_double_to_fixed(x), pixman_double_to_fixed(y), PIXMAN_KERNEL_IMPULSE,
        PIXMAN_KERNEL_IMPULSE, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, 4, 4);
    if (values)
        pixman_image_set_filter(image, PIXMAN_FILTER_SEPARABLE_CONVOLUTION, values, count);
    std::free(values);
}

bool DrawSource(Painter& painter, const Rect& plain_rect, const Source& source) {
    const Rect to = Scale(plain_rect, painter.density());
    if (source.size.width > largest_scaled_side || source.size.height > largest_scaled_side)
        return false;
    Surface& surface = painter.surface();
    if (surface.bounds().empty())
        return true;
    const Image image(pixman_image_create_bits(
        source.transparent ? PIXMAN_a8r8g8b8 : PIXMAN_x8r8g8b8, source.size.width,
        source.size.height, const_cast<uint32_t*>(source.pixels), source.size.width * 4));
    const Image target(pixman_image_create_bits(PIXMAN_x8r8g8b8, surface.width(), surface.height(),
                                                surface.row(0), surface.stride() * 4));
    Image mask;
    if (source.strength < 255) {
        const pixman_color_t colour = {0, 0, 0, static_cast<uint16_t>(source.strength * 257)};
        mask.reset(pixman_image_create_solid_fill(&colour));
    }
    if (!image || !target)
        return false;
    if (source.size != to.size())
        SetScale(image.get(), source.size, to.size());
    const bool blend = source.transparent || mask;
    painter.ForEachDensePart(to, [&](const Rect& part) {
        pixman_image_composite32(blend ? PIXMAN_OP_OVER : PIXMAN_OP_SRC, image.get(), mask.get(),
                                 target.get(), part.left - to.left, part.top - to.top, 0, 0,
                                 part.left, part.top, part.width(), part.height());
    });
    return true;
}

// What another context shows in a rectangle of its surface's own pixels; black outside.
std::vector<uint32_t> CopyPixels(const DeviceContext& context, const Rect& rect) {
    std::vector<uint32_t> pixels(static_cast<size_t>(rect.width()) *
                                 static_cast<size_t>(rect.height()));
    const Surface& surface = *context.surface();
    const std::lock_guard lock(surface.mutex());
    const Rect part = Intersect(rect, surface.bounds());
    for (int y = part.top; y < part.bottom; y++)
        std::memcpy(pixels.data() +
                        static_cast<size_t>(y - rect.top) * static_cast<size_t>(rect.width()) +
                        (part.left - rect.left),
                    surface.row(y) + part.left, static_cast<size_t>(part.width()) * 4);
    return pixels;
}

// Fills a part of a surface from a bitmap whose upper left pixel lies at `corner`. Each pixel of
// the bitmap covers `step` pixels across and down.
void CopyRows(Surface& surface, const Rect& part, Point corner, int step, const BitmapInfo& info,
              const void* bits) {
    const Rect from = Move(part, -corner);
    std::vector<uint32_t> line(step > 1 ? static_cast<size_t>(part.width() / step) : 0);
    for (int y = 0; y < part.height(); y++) {
        uint32_t* row = surface.row(part.top + y) + part.left;
        ReadPixels(info, bits, from.left / step, (from.top + y) / step, part.width() / step,
                   step > 1 ? line.data() : row);
        for (const uint32_t pixel : line)
            row = std::fill_n(row, step, pixel);
    }
}

} // namespace

int DeviceContext::SetDIBitsToDevice(int x, int y, int width, int height, int source_x,
                                     int source_y, const BitmapInfo& info, const void* bits) {
    if (!IsReadable(info, bits) || width <= 0 || height <= 0)
        return 0;
    Painter painter(*this);
    // Where the picture's upper left pixel would lie.
    const Rect to = painter.ToSurface({x, y, x + width, y + height});
    const int64_t first_row = int64_t{info.rows()} - source_y - height;
    const int64_t left = int64_t{to.left} - source_x;
    const int64_t top = to.top - first_row;
    constexpr int64_t far = 1 << 28;
    if (left < -far || left > far || top < -far || top > far)
        return 0;
    const Rect picture =
        MakeRect({static_cast<int>(left), static_cast<int>(top)}, {info.width, info.rows()});
    const Rect wanted = Intersect(to, picture);
    painter.ForEachPart(wanted, [&](const Rect& part) {
        CopyRows(painter.surface(), part, Scale(picture.corner(), density()), density(), info,
                 bits);
    });
    return wanted.height();
}

int DeviceContext::StretchDIBits(const Rect& to, const Rect& from, const BitmapInfo& info,
                                 const void* bits) {
    if (!IsReadable(info, bits) || to.empty() || from.empty() ||
        Intersect(from, {0, 0, info.width, info.rows()}) != from)
        return 0;
    if (to.size() == from.size())
        return SetDIBitsToDevice(to.left, to.top, to.width(), to.height(), from.left,
                                 info.rows() - from.bottom, info, bits);
    if (const Rect dense = Scale(MoveSafely(to, Painter::OriginOf(*this)), density());
        dense.size() == from.size()) {
        Painter painter(*this);
        painter.ForEachDensePart(dense, [&](const Rect& part) {
            CopyRows(painter.surface(), part, dense.corner() - from.corner(), 1, info, bits);
        });
        return from.height();
    }
    std::vector<uint32_t> pixels(static_cast<size_t>(from.width()) *
                                 static_cast<size_t>(from.height()));
    for (int row = 0; row < from.height(); row++)
        ReadPixels(info, bits, from.left, from.top + row, from.width(),
                   pixels.data() + static_cast<size_t>(row) * static_cast<size_t>(from.width()));
    Painter painter(*this);
    return DrawSource(painter, painter.ToSurface(to), {pixels.data(), from.size()}) ? from.height()
                                                                                    : 0;
}

void DeviceContext::BitBlt(const Rect& to, const DeviceContext& source, Point from) {
    StretchBlt(to, source, MakeRect(from, to.size()));
}

void DeviceContext::StretchBlt(const Rect& to, const DeviceContext& source, const Rect& from) {
    const Rect area = Scale(MoveSafely(from, Painter::OriginOf(source)), source.density());
    if (to.empty() || area.empty() || area.width() > largest_scaled_side ||
        area.height() > largest_scaled_side)
        return;
    const std::vector<uint32_t> pixels = CopyPixels(source, area);
    Painter painter(*this);
    DrawSource(painter, painter.ToSurface(to), {pixels.data(), area.size()});
}

void DeviceContext::DrawIcon(const Rect& rect, const Icon& icon, int strength) {
    if (rect.empty() || icon.pixels().empty())
        return;
    Painter painter(*this);
    DrawSource(painter, painter.ToSurface(rect),
               {icon.pixels().data(), icon.pixel_size(), true, std::clamp(strength, 0, 255)});
}

void DeviceContext::DrawImage(const ImageList& list, int index, Point corner, int overlay,
                              int strength) {
    if (const IconHandle icon = list.Get(index))
        DrawIcon(MakeRect(corner, list.size()), *icon, strength);
    if (const IconHandle icon = list.GetOverlay(overlay))
        DrawIcon(MakeRect(corner, list.size()), *icon, strength);
}

} // namespace platform
