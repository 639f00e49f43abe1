#include "albumist/screen/bridge/shapes.h"

#include "albumist/screen/bridge/pixels.h"

namespace {

constexpr int shape_levels = 2;
constexpr double miter_limit = 10;

std::array<vwd_path_point, 4> PathThrough(const VWDX_Quad& corners) {
    std::array<vwd_path_point, 4> points;
    for (size_t i = 0; i < points.size(); ++i)
        points[i] = vwd_corner(corners[i].x, corners[i].y);
    return points;
}

// Finishes a new node, or destroys it.
template <class Finish>
vwd_node* Finished(vwd_context* context, vwd_node* node, Finish finish) {
    VWDX_Check(context, node);
    try {
        finish(node);
    } catch (...) {
        vwd_destroy_node(context, node);
        throw;
    }
    return node;
}

// Filled, or with a width stroked.
vwd_node* CreateShape(vwd_context* context, const vwd_contour& contour, platform::Colour colour,
                      const double* width) {
    return Finished(context, vwd_create_path_node(context, 1, &contour), [&](vwd_node* leaf) {
        VWDX_Check(context, vwd_set_transform_levels(context, leaf, shape_levels));
        VWDX_Check(context, vwd_set_colour(context, leaf, platform::Red(colour),
                                           platform::Green(colour), platform::Blue(colour)));
        VWDX_Check(context,
                   width ? vwd_set_stroke(context, leaf, *width, VWD_JOIN_MITER, VWD_CAP_BUTT,
                                          miter_limit, 0, 0, nullptr, shape_levels)
                         : vwd_set_fill(context, leaf, VWD_FILL_EVEN_ODD));
    });
}

void SetAlphaGradient(vwd_context* context, vwd_node* leaf, const VWDX_AlphaGradient& gradient) {
    VWDX_Check(context, vwd_set_alpha_gradient(context, leaf, gradient.alpha1, gradient.from.x,
                                               gradient.from.y, gradient.alpha2, gradient.to.x,
                                               gradient.to.y));
}

} // namespace

vwd_node* VWDX_CreateGroup(vwd_context* context, int kind, bool take_children,
                           std::initializer_list<vwd_node*> children) {
    return VWDX_Check(context, vwd_create_group_va(context, kind, take_children,
                                                   {children.begin(), children.size()}));
}

vwd_node* VWDX_BuildGroupTree(vwd_context* context, std::span<vwd_node* const> nodes) {
    if (nodes.size() <= 1)
        return nodes.empty() ? nullptr : nodes.front();
    const size_t half = nodes.size() / 2;
    return VWDX_CreateGroup(context, VWD_GROUP_OVER, false,
                            {VWDX_BuildGroupTree(context, nodes.first(half)),
                             VWDX_BuildGroupTree(context, nodes.subspan(half))});
}

std::vector<vwd_node*> VWDX_HitTest(vwd_context* context, vwd_node* root, double x, double y) {
    int count = 0;
    vwd_node** list = nullptr;
    VWDX_Check(context, vwd_hit_test(context, root, x, y, &count, &list));
    const auto free_list = [context](vwd_node** nodes) { vwd_free(context, nodes); };
    const std::unique_ptr<vwd_node*, decltype(free_list)> owned(list, free_list);
    return {list, list + count};
}

void VWDX_Resize(vwd_context* context, std::span<const vwd_rect> rects) {
    VWDX_Check(context, vwd_resize(context, static_cast<int>(rects.size()), rects.data()));
}

vwd_node* VWDX_CreateBlankImageNode(vwd_context* context) {
    const VWDX_Pixels transparent(1, 1);
    const vwd_matrix identity;
    return VWDX_Check(context, vwd_create_image_node(context, transparent.image(), &identity, 0));
}

vwd_node* VWDX_CreateQuadNode(vwd_context* context, const VWDX_Quad& corners,
                              platform::Colour colour) {
    return CreateShape(context, vwd_open_contour(PathThrough(corners)), colour, nullptr);
}

vwd_node* VWDX_CreateUnitQuadNode(vwd_context* context) {
    return VWDX_CreateQuadNode(context, {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}}, platform::black);
}

void VWDX_SetQuad(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners) {
    const auto points = PathThrough(corners);
    const vwd_contour contour = vwd_open_contour(points);
    VWDX_Check(context, vwd_set_path(context, leaf, 1, &contour));
}

vwd_node* VWDX_CreateQuadNodeWithAlphaGradient(vwd_context* context, const VWDX_Quad& corners,
                                               const VWDX_AlphaGradient& gradient,
                                               platform::Colour colour) {
    return Finished(context, VWDX_CreateQuadNode(context, corners, colour),
                    [&](vwd_node* leaf) { SetAlphaGradient(context, leaf, gradient); });
}

void VWDX_SetQuadWithAlphaGradient(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners,
                                   const VWDX_AlphaGradient& gradient) {
    VWDX_SetQuad(context, leaf, corners);
    SetAlphaGradient(context, leaf, gradient);
}

vwd_node* VWDX_CreateQuadOutlineNode(vwd_context* context, const VWDX_Quad& corners, double width,
                                     platform::Colour colour) {
    return CreateShape(context, vwd_closed_contour(PathThrough(corners)), colour, &width);
}

// Closed, so that the first corner is joined like the other three.
void VWDX_SetQuadOutline(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners) {
    const auto points = PathThrough(corners);
    const vwd_contour contour = vwd_closed_contour(points);
    VWDX_Check(context, vwd_set_path(context, leaf, 1, &contour));
}

vwd_node* VWDX_CreateLineNode(vwd_context* context) {
    constexpr vwd_path_point ends[] = {vwd_corner(0, 0), {.in = {}, .at = {1, 1}, .out = {}}};
    constexpr double width = 1;
    return CreateShape(context, vwd_closed_contour(ends), platform::black, &width);
}
