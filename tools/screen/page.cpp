#include "tools/screen/page.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <numbers>
#include <string_view>

void Fail(vwd_context* context, const char* what) {
    const char* reason = nullptr;
    if (context)
        vwd_get_error(context, &reason);
    std::fprintf(stderr, "%s: %s\n", what, reason ? reason : "no reason given");
    std::exit(1);
}

vwd_matrix Placed(double x, double y, double degrees, double scale) {
    const double angle = degrees * std::numbers::pi / 180;
    const double c = std::cos(angle) * scale;
    const double s = std::sin(angle) * scale;
    return {c, s, -s, c, x, y};
}

void Place(vwd_context* context, vwd_node* node, const vwd_matrix& matrix) {
    vwd_set_transform_levels(context, node, 1);
    vwd_set_transform(context, node, 0, &matrix);
}

namespace {

vwd_node* Checked(vwd_context* context, vwd_node* node) {
    return node ? node : (Fail(context, "A node cannot be made"), nullptr);
}

vwd_node* MakeText(vwd_context* context, std::string_view letters, double size, int style = 0) {
    vwd_font font;
    font.face = "Arial";
    font.matrix = {size, 0, 0, -size};
    font.style = style;
    std::vector<vwd_char> characters;
    for (const char letter : letters)
        characters.push_back({letter, {}, {}, &font});
    const int count = static_cast<int>(characters.size());
    vwd_layout_chars(context, count, characters.data(), true);
    vwd_point pen;
    for (vwd_char& each : characters) {
        each.position = pen;
        pen.x += each.advance.x;
    }
    return Checked(context, vwd_create_text_node(context, count, characters.data()));
}

vwd_node* MakeStar(vwd_context* context, int points) {
    std::vector<vwd_path_point> corners;
    for (int i = 0; i < points; ++i) {
        const double angle = 2 * std::numbers::pi * (i * 2 % points) / points;
        corners.push_back(vwd_corner(60 * std::sin(angle), -60 * std::cos(angle)));
    }
    const vwd_contour contour = vwd_closed_contour(corners);
    return Checked(context, vwd_create_path_node(context, 1, &contour));
}

vwd_node* MakeEllipse(vwd_context* context, double rx, double ry) {
    constexpr double k = 0.5522847498;
    const vwd_path_point points[] = {
        {{rx, -k * ry}, {rx, 0}, {rx, k * ry}},
        {{k * rx, ry}, {0, ry}, {-k * rx, ry}},
        {{-rx, k * ry}, {-rx, 0}, {-rx, -k * ry}},
        {{-k * rx, -ry}, {0, -ry}, {k * rx, -ry}},
    };
    const vwd_contour contour = vwd_closed_contour(points);
    return Checked(context, vwd_create_path_node(context, 1, &contour));
}

// Stands for a photo: soft colours with fine lines across.
std::vector<uint32_t> MakePhoto(int side) {
    std::vector<uint32_t> pixels;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const auto part = [side](int i) { return static_cast<uint32_t>(i * 255 / side); };
            const uint32_t line = (x + y) % 16 == 0 ? 255 : 80;
            pixels.push_back(0xFF000000 | part(x) << 16 | part(y) << 8 | line);
        }
    return pixels;
}

} // namespace

Page MakePage(vwd_context* context) {
    Page page;
    constexpr int side = 512;
    page.pixels = MakePhoto(side);
    const vwd_matrix unscaled;
    std::vector<vwd_node*> nodes; // The first lies on top.

    nodes.push_back(MakeText(context, "Summer by the sea", 42));
    vwd_set_colour(context, nodes.back(), 20, 60, 120);
    Place(context, nodes.back(), Placed(40, 70));
    nodes.push_back(MakeText(context, "smooth and slanted", 24, VWD_FONT_ITALIC));
    vwd_set_antialias(context, nodes.back(), VWD_RENDER_ANTIALIAS);
    Place(context, nodes.back(), Placed(560, 60, 12));

    const vwd_real_rect photo_box = {0, 0, side, side};
    vwd_region* whole = vwd_create_region(context, 1, &photo_box);
    for (int i = 0; i < 3; ++i) {
        nodes.push_back(Checked(context, vwd_create_image_node_from_pixels(
                                             context, page.pixels.data(), side, side, side * 4,
                                             &unscaled, VWD_IMAGE_PYRAMID | VWD_IMAGE_OPAQUE)));
        vwd_set_image_smoothing(context, nodes.back(), VWD_RENDER_SMOOTH);
        Place(context, nodes.back(), Placed(60 + 270 * i, 130 + 20 * i, 8 * i - 8, 0.4));
        vwd_set_clip(context, nodes.back(), whole, nullptr);
        page.photos.push_back(nodes.back());
    }
    vwd_destroy_region(context, whole);

    nodes.push_back(MakeStar(context, 5));
    vwd_set_fill(context, nodes.back(), VWD_FILL_EVEN_ODD);
    vwd_set_colour_gradient(context, nodes.back(), 250, 200, 0, 0, -60, 220, 30, 30, 0, 60);
    vwd_set_antialias(context, nodes.back(), VWD_RENDER_ANTIALIAS);
    Place(context, nodes.back(), Placed(130, 480));
    page.star = nodes.back();

    nodes.push_back(MakeEllipse(context, 150, 60));
    const double dashes[] = {24, 12};
    vwd_set_stroke(context, nodes.back(), 7, VWD_JOIN_ROUND, VWD_CAP_ROUND, 10, 0, 2, dashes, 0);
    vwd_set_colour(context, nodes.back(), 0, 120, 90);
    vwd_set_antialias(context, nodes.back(), VWD_RENDER_ANTIALIAS);
    Place(context, nodes.back(), Placed(430, 480, -10));
    page.ellipse = nodes.back();

    const vwd_point corners[] = {{0, 0}, {160, 20}, {20, 130}, {180, 140}};
    const uint32_t colours[] = {0xFF0000FF, 0xFF00FF00, 0xFFFF0000, 0x00FFFFFF};
    nodes.push_back(Checked(context, vwd_create_grid_node(context, 1, 1, corners, colours)));
    Place(context, nodes.back(), Placed(680, 420));

    nodes.push_back(Checked(context, vwd_create_fill_node(context)));
    vwd_set_colour(context, nodes.back(), 245, 240, 230);
    page.root = Checked(context, vwd_create_group_va(context, VWD_GROUP_OVER, true, nodes));
    return page;
}
