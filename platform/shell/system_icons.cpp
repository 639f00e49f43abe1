#include "platform/shell/system_icons.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace platform {
namespace {

// A filled shape in a square of 16 by 16, with its colour as 0xAARRGGBB.
struct Shape {
    uint32_t colour = 0;
    std::array<std::array<float, 2>, 8> points = {};
    size_t count = 0;
};

constexpr Shape Polygon(uint32_t colour, std::initializer_list<std::array<float, 2>> points) {
    Shape shape = {.colour = colour, .count = points.size()};
    std::copy(points.begin(), points.end(), shape.points.begin());
    return shape;
}
constexpr Shape Box(uint32_t colour, float left, float top, float right, float bottom) {
    return Polygon(colour, {{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

constexpr uint32_t outline = 0xFF607890, paper = 0xFFFDFDFD, shade = 0xFFD5DCE4;
constexpr uint32_t folder_dark = 0xFF607890, folder_back = 0xFFCADBF0, folder_front = 0xFFDCE8F6;
constexpr uint32_t sky = 0xFFDCE8F6, hill = 0xFF4B6478, sun = 0xFFFFC237;
constexpr uint32_t metal = 0xFFB4BDC8, screen = 0xFF3D78B4, lamp = 0xFF62C554;

constexpr Shape file_shapes[] = {
    Polygon(outline, {{3, 1}, {10, 1}, {13.5f, 4.5f}, {13.5f, 15}, {3, 15}}),
    Polygon(paper, {{4, 2}, {9.6f, 2}, {12.5f, 4.9f}, {12.5f, 14}, {4, 14}}),
    Polygon(outline, {{9.2f, 1.6f}, {13, 5.4f}, {9.2f, 5.4f}}),
    Box(shade, 5.5f, 7, 11, 8),
    Box(shade, 5.5f, 9, 11, 10),
    Box(shade, 5.5f, 11, 9, 12),
};
constexpr Shape picture_shapes[] = {
    Box(outline, 1, 2.5f, 15, 13.5f),
    Box(paper, 1.8f, 3.3f, 14.2f, 12.7f),
    Box(sky, 2.8f, 4.3f, 13.2f, 11.7f),
    Polygon(sun, {{10, 5},
                  {11, 5},
                  {11.7f, 5.7f},
                  {11.7f, 6.7f},
                  {11, 7.4f},
                  {10, 7.4f},
                  {9.3f, 6.7f},
                  {9.3f, 5.7f}}),
    Polygon(hill, {{2.8f, 11.7f},
                   {2.8f, 9.6f},
                   {5.8f, 6.8f},
                   {9, 10},
                   {10.6f, 8.8f},
                   {13.2f, 10.8f},
                   {13.2f, 11.7f}}),
};
constexpr Shape folder_shapes[] = {
    Polygon(folder_dark, {{1, 3}, {6, 3}, {7.5f, 4.6f}, {15, 4.6f}, {15, 13.5f}, {1, 13.5f}}),
    Polygon(folder_back,
            {{1.7f, 3.7f}, {5.7f, 3.7f}, {7.2f, 5.3f}, {14.3f, 5.3f}, {14.3f, 7}, {1.7f, 7}}),
    Box(folder_front, 1.7f, 6.4f, 14.3f, 12.8f),
};
constexpr Shape open_folder_shapes[] = {
    Polygon(folder_dark, {{1, 3}, {6, 3}, {7.5f, 4.6f}, {13.5f, 4.6f}, {13.5f, 13.5f}, {1, 13.5f}}),
    Polygon(
        folder_back,
        {{1.7f, 3.7f}, {5.7f, 3.7f}, {7.2f, 5.3f}, {12.8f, 5.3f}, {12.8f, 12.8f}, {1.7f, 12.8f}}),
    Polygon(folder_dark, {{3.4f, 6.6f}, {16, 6.6f}, {13.6f, 13.5f}, {1, 13.5f}}),
    Polygon(folder_front, {{3.9f, 7.3f}, {15, 7.3f}, {13.1f, 12.8f}, {2, 12.8f}}),
};
constexpr Shape documents_mark[] = {
    Box(outline, 7.5f, 6, 13.5f, 14.5f), Box(paper, 8.2f, 6.7f, 12.8f, 13.8f),
    Box(outline, 9, 8.2f, 12, 9),        Box(outline, 9, 10, 12, 10.8f),
    Box(outline, 9, 11.8f, 11, 12.6f),
};
constexpr Shape pictures_mark[] = {
    Box(outline, 6, 7.5f, 15, 14.5f),
    Box(sky, 6.7f, 8.2f, 14.3f, 13.8f),
    Polygon(hill, {{6.7f, 13.8f},
                   {6.7f, 12.2f},
                   {9, 9.8f},
                   {11, 12},
                   {12.2f, 11},
                   {14.3f, 12.8f},
                   {14.3f, 13.8f}}),
};
constexpr Shape home_shapes[] = {
    Polygon(outline, {{8, 1.5f}, {14, 7}, {14, 14}, {2, 14}, {2, 7}}),
    Polygon(folder_front, {{8, 2.6f}, {13.2f, 7.4f}, {13.2f, 13.2f}, {2.8f, 13.2f}, {2.8f, 7.4f}}),
    Box(outline, 6.5f, 9, 9.5f, 14),
};
constexpr Shape desktop_shapes[] = {
    Box(outline, 1, 2.5f, 15, 13.5f),   Box(screen, 1.8f, 3.3f, 14.2f, 12.7f),
    Box(shade, 1.8f, 11, 14.2f, 12.7f), Box(paper, 3.2f, 4.6f, 5, 6.4f),
    Box(paper, 3.2f, 7.6f, 5, 9.4f),
};
constexpr Shape computer_shapes[] = {
    Box(outline, 1.5f, 2, 14.5f, 11),
    Box(screen, 2.4f, 2.9f, 13.6f, 10.1f),
    Polygon(0xFF5C95CE, {{2.4f, 2.9f}, {9, 2.9f}, {5, 10.1f}, {2.4f, 10.1f}}),
    Box(outline, 6.8f, 11, 9.2f, 12.8f),
    Box(outline, 4.5f, 12.8f, 11.5f, 14),
};
constexpr Shape drive_shapes[] = {
    Polygon(outline, {{3.5f, 4}, {12.5f, 4}, {15, 9}, {15, 13}, {1, 13}, {1, 9}}),
    Polygon(shade, {{4, 4.8f}, {12, 4.8f}, {14, 9}, {2, 9}}),
    Box(metal, 1.8f, 9.6f, 14.2f, 12.2f),
    Box(lamp, 11.6f, 10.4f, 13, 11.4f),
};
constexpr Shape removable_shapes[] = {
    Box(outline, 5.5f, 1, 10.5f, 5.5f),  Box(metal, 6.2f, 1.7f, 9.8f, 5.5f),
    Box(outline, 4, 5, 12, 15),          Box(screen, 4.8f, 5.8f, 11.2f, 14.2f),
    Box(lamp, 7.3f, 11.8f, 8.7f, 13.2f),
};
constexpr Shape shared_shapes[] = {
    Box(outline, 0, 9, 7, 16),
    Box(paper, 0.7f, 9.7f, 6.3f, 15.3f),
    Polygon(screen, {{1.6f, 12.2f},
                     {4.6f, 10.4f},
                     {5.4f, 11.4f},
                     {3, 12.5f},
                     {5.4f, 13.6f},
                     {4.6f, 14.6f},
                     {1.6f, 12.8f}}),
};
constexpr Shape link_shapes[] = {
    Box(outline, 0, 9, 7, 16),
    Box(paper, 0.7f, 9.7f, 6.3f, 15.3f),
    Polygon(screen, {{2.6f, 10.4f},
                     {5.6f, 10.4f},
                     {5.6f, 13.4f},
                     {4.6f, 12.4f},
                     {2.4f, 14.6f},
                     {1.4f, 13.6f},
                     {3.6f, 11.4f}}),
};

struct Drawing {
    std::span<const Shape> shapes;
    std::span<const Shape> mark = {};
};
constexpr Drawing drawings[] = {
    {file_shapes},
    {picture_shapes},
    {folder_shapes},
    {open_folder_shapes},
    {folder_shapes, documents_mark},
    {folder_shapes, pictures_mark},
    {home_shapes},
    {desktop_shapes},
    {computer_shapes},
    {drive_shapes},
    {removable_shapes},
    {shared_shapes},
    {link_shapes},
};
static_assert(std::size(drawings) == system_icon_count);

bool Contains(const Shape& shape, float x, float y) {
    bool inside = false;
    for (size_t i = 0, j = shape.count - 1; i < shape.count; j = i++) {
        const auto [ax, ay] = shape.points[i];
        const auto [bx, by] = shape.points[j];
        if ((ay > y) != (by > y) && x < (bx - ax) * (y - ay) / (by - ay) + ax)
            inside = !inside;
    }
    return inside;
}

// Each pixel is the average of 4 by 4 points, which smooths the edges.
uint32_t PixelOfDrawing(const Drawing& drawing, float left, float top, float side) {
    constexpr int points = 4;
    unsigned sums[4] = {}; // Blue, green, red, alpha.
    for (int i = 0; i < points * points; i++) {
        const float x = left + (static_cast<float>(i % points) + 0.5f) * side / points;
        const float y = top + (static_cast<float>(i / points) + 0.5f) * side / points;
        uint32_t colour = 0;
        for (const std::span<const Shape> shapes : {drawing.shapes, drawing.mark})
            for (const Shape& shape : shapes)
                if (Contains(shape, x, y))
                    colour = shape.colour;
        for (int channel = 0; channel < 4; channel++)
            sums[channel] += colour >> (8 * channel) & 0xFF;
    }
    const unsigned covered = sums[3] / 255; // How many points are not empty.
    if (covered == 0)
        return 0;
    uint32_t pixel = sums[3] / (points * points) << 24;
    for (int channel = 0; channel < 3; channel++)
        pixel |= sums[channel] / covered << (8 * channel);
    return pixel;
}

std::shared_ptr<ImageList> MakeImageList(int size) {
    const auto list = std::make_shared<ImageList>(Size{size, size});
    for (int icon = 0; icon < system_icon_count; icon++)
        list->Add(DrawSystemIcon(static_cast<SystemIcon>(icon), size));
    list->SetOverlayImage(icon_shared_mark, shared_overlay);
    list->SetOverlayImage(icon_link_mark, link_overlay);
    return list;
}

} // namespace

IconHandle DrawSystemIcon(SystemIcon icon, int plain_size) {
    const int size = plain_size * GetDensity();
    std::vector<uint32_t> pixels;
    const float side = 16.0f / static_cast<float>(size);
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
            pixels.push_back(PixelOfDrawing(drawings[icon], static_cast<float>(x) * side,
                                            static_cast<float>(y) * side, side));
    return std::make_shared<const Icon>(size, size, pixels, GetDensity());
}

std::shared_ptr<ImageList> GetSystemImageList(bool large) {
    static const std::shared_ptr<ImageList> lists[] = {MakeImageList(16), MakeImageList(32)};
    return lists[large];
}

} // namespace platform
