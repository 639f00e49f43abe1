#include "albumist/screen/bounds.h"

#include "albumist/screen/vwd_int.h"

namespace {

constexpr double farthest_coordinate = 1 << 29;

// The box around points on the output.
class PointsBox {
public:
    explicit PointsBox(const vwd_matrix& device) : device_(device) {}

    void Add(vwd_point point) {
        const vwd_point p = vwd_mx_apply(device_, point);
        sound_ &= std::fabs(p.x) <= farthest_coordinate && std::fabs(p.y) <= farthest_coordinate;
        box_ = {std::min(box_.x0, p.x), std::min(box_.y0, p.y), std::max(box_.x1, p.x),
                std::max(box_.y1, p.y)};
    }
    void Widen(double pixels) { margin_ = std::max(margin_, pixels); }

    bool sound() const { return sound_; }
    vwd_rect Pixels() const {
        if (box_.x0 > box_.x1)
            return {};
        constexpr double smoothing = 4; // Filters, soft edges and moves to whole pixels.
        const double margin = std::min(margin_, farthest_coordinate / 2) + smoothing;
        return {vwd_floor_to_int(box_.x0 - margin), vwd_floor_to_int(box_.y0 - margin),
                vwd_ceil_to_int(box_.x1 + margin), vwd_ceil_to_int(box_.y1 + margin)};
    }

private:
    vwd_matrix device_;
    vwd_real_rect box_ = {DBL_MAX, DBL_MAX, -DBL_MAX, -DBL_MAX};
    double margin_ = 0;
    bool sound_ = true;
};

// No line of length 1 is longer than this afterwards.
template <typename Matrix>
double Stretch(const Matrix& m) {
    return std::sqrt(m.a * m.a + m.b * m.b + m.c * m.c + m.d * m.d);
}

void AddPath(PointsBox& box, const vwd_path& path, const vwd_matrix& pen_way) {
    for (const vwd_stored_contour& contour : path.contours)
        for (const vwd_path_point& point : contour.points)
            for (const vwd_point& p : {point.in, point.at, point.out})
                box.Add(p);
    if (path.pen)
        box.Widen(vwd_reach_of_pen(*path.pen) * Stretch(pen_way));
}

void AddText(PointsBox& box, const vwd_text& text, const vwd_matrix& device) {
    constexpr double widest_letter = 3; // In ems.
    for (const vwd_text_char& character : text.characters)
        box.Add(character.position);
    for (const vwd_text_font& font : text.fonts)
        box.Widen(widest_letter * Stretch(font.matrix) * Stretch(device));
}

void AddImage(PointsBox& box, const vwd_image& image) {
    // A filter lets the outer pixels fade over their neighbours' places.
    for (const double x : {-1, image.width + 1})
        for (const double y : {-1, image.height + 1})
            box.Add({x, y});
}

} // namespace

double vwd_reach_of_pen(const vwd_pen& pen) {
    constexpr double square_cap = 1.5;
    return std::fabs(pen.width) / 2 *
           std::max(pen.join == VWD_JOIN_MITER ? pen.miter_limit : 0, square_cap);
}

vwd_matrix vwd_world_of(const vwd_node& node, const vwd_matrix& parent_world) {
    vwd_matrix world = parent_world;
    for (auto level = node.levels.rbegin(); level != node.levels.rend(); ++level)
        world = vwd_mx_multiply(*level, world);
    return world;
}

vwd_leaf_way vwd_way_of(const vwd_node& leaf, const vwd_matrix& parent_world) {
    const auto* path = std::get_if<vwd_path>(&leaf.content);
    const size_t inner_levels =
        std::min(leaf.levels.size(),
                 static_cast<size_t>(path ? std::max(vwd_path_geometry_levels(*path), 0) : 0));
    vwd_leaf_way way = {{}, parent_world};
    for (size_t i = 0; i < inner_levels; ++i)
        way.inner = vwd_mx_multiply(way.inner, leaf.levels[i]);
    for (size_t i = leaf.levels.size(); i > inner_levels; --i)
        way.outer = vwd_mx_multiply(leaf.levels[i - 1], way.outer);
    return way;
}

const vwd_matrix& vwd_geometry_of(const vwd_node& leaf) {
    static const vwd_matrix none;
    return std::visit(
        [](const auto& each) -> const vwd_matrix& {
            using Content = std::decay_t<decltype(each)>;
            if constexpr (std::is_same_v<Content, vwd_image_leaf>)
                return each.placement;
            else if constexpr (requires { each.geometry; })
                return each.geometry;
            else
                return none;
        },
        leaf.content);
}

vwd_rect vwd_leaf_bounds(const vwd_node& leaf, const vwd_matrix& parent_world) {
    if (const auto* fill = std::get_if<vwd_fill>(&leaf.content)) {
        const bool fades = (fill->paint.flags & VWD_PAINT_ALPHA_GRADIENT) != 0;
        return fill->paint.alpha != 0 || fades ? vwd_everywhere : vwd_rect();
    }
    const vwd_leaf_way way = vwd_way_of(leaf, parent_world);
    const vwd_matrix device =
        vwd_mx_multiply(vwd_geometry_of(leaf), vwd_mx_multiply(way.inner, way.outer));
    PointsBox box(device);
    if (const auto* path = std::get_if<vwd_path>(&leaf.content))
        AddPath(box, *path, way.outer);
    else if (const auto* text = std::get_if<vwd_text>(&leaf.content))
        AddText(box, *text, device);
    else if (const auto* image = std::get_if<vwd_image_leaf>(&leaf.content))
        AddImage(box, *image->image);
    else
        for (const vwd_point& vertex : leaf.type() == VWD_NODE_MESH
                                           ? std::get<vwd_mesh>(leaf.content).vertices
                                           : std::get<vwd_grid>(leaf.content).vertices)
            box.Add(vertex);
    if (!box.sound())
        vwd_fail_out_of_range(*leaf.context, leaf.type() >= VWD_NODE_MESH);
    return box.Pixels();
}

void vwd_fail_out_of_range(vwd_context& context, bool mesh) {
    constexpr const char* text = "Final (transformed) co-ordinate is outside the 16-bit limit";
    if (mesh)
        vwd_report_error(context, VWD_ERROR_COORDINATE, "srttm_update_triangle_blend", text);
    else
        vwd_report_error(context, VWD_ERROR_COORDINATE, text);
    throw vwd_failure();
}
