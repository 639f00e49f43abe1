#include "albumist/screen/d3d/batch.h"

namespace {

vwd_d3d_vertex VertexBetween(const vwd_d3d_vertex& p, const vwd_d3d_vertex& q, double share) {
    const auto mix = [share](float from, float to) {
        return static_cast<float>(from + share * (double{to} - from));
    };
    vwd_d3d_vertex between = {
        .x = mix(p.x, q.x), .y = mix(p.y, q.y), .tu = mix(p.tu, q.tu), .tv = mix(p.tv, q.tv)};
    for (int shift = 0; shift < 32; shift += 8)
        between.diffuse |= static_cast<uint32_t>(
                               std::lerp(p.diffuse >> shift & 255, q.diffuse >> shift & 255, share))
                           << shift;
    return between;
}

} // namespace

void vwd_d3d_batch::SetColour(uint32_t colour) {
    for (vwd_d3d_vertex& vertex : vertices)
        vertex.diffuse = colour;
}

void vwd_d3d_batch::Transform(const vwd_matrix& matrix) {
    for (vwd_d3d_vertex& vertex : vertices) {
        const vwd_point p = vwd_mx_apply(matrix, {vertex.x, vertex.y});
        vertex.x = static_cast<float>(p.x);
        vertex.y = static_cast<float>(p.y);
    }
}

void vwd_d3d_batch::Clip(const vwd_rect& rect) {
    if (type == platform::D3DPT_TRIANGLEFAN) {
        vertices = vwd_d3d_clip(std::move(vertices), rect);
        return;
    }
    vwd_d3d_vertices list;
    for (auto first = vertices.begin(); first != vertices.end(); first += 3)
        vwd_d3d_append_as_triangles(vwd_d3d_clip({first, first + 3}, rect), list);
    vertices = std::move(list);
}

vwd_d3d_batch vwd_d3d_quad(const vwd_rect& rect, uint32_t colour,
                           const vwd_d3d_texture_part& part) {
    const platform::Size size = part.texture ? part.texture->GetDesc() : platform::Size{1, 1};
    const auto corner = [&](int x, int y, int u, int v) {
        return vwd_d3d_vertex{.x = static_cast<float>(x),
                              .y = static_cast<float>(y),
                              .diffuse = colour,
                              .tu = static_cast<float>(u) / static_cast<float>(size.width),
                              .tv = static_cast<float>(v) / static_cast<float>(size.height)};
    };
    const vwd_rect& t = part.texels;
    return {.vertices = {corner(rect.x0, rect.y0, t.x0, t.y0), corner(rect.x1, rect.y0, t.x1, t.y0),
                         corner(rect.x1, rect.y1, t.x1, t.y1),
                         corner(rect.x0, rect.y1, t.x0, t.y1)},
            .texture = part.texture};
}

vwd_d3d_batch vwd_d3d_area_rects(const vwd_area& area, uint32_t colour,
                                 const platform::D3DTexture& texture) {
    std::vector<vwd_rect> rects;
    vwd_area_get_rects(area, rects);
    vwd_d3d_batch batch = {platform::D3DPT_TRIANGLELIST, {}, texture};
    for (const vwd_rect& rect : rects)
        vwd_d3d_append_as_triangles(vwd_d3d_quad(rect, colour, {texture, rect}).vertices,
                                    batch.vertices);
    return batch;
}

vwd_d3d_batch vwd_d3d_points(platform::D3DPRIMITIVETYPE type,
                             std::span<const vwd_float_point> points, int dx, int dy) {
    vwd_d3d_batch batch = {type, {}, {}};
    for (const vwd_float_point& p : points)
        batch.vertices.push_back(
            {.x = p.x + static_cast<float>(dx), .y = p.y + static_cast<float>(dy)});
    return batch;
}

vwd_d3d_vertices vwd_d3d_cut(const vwd_d3d_vertices& polygon, double a, double b, double c) {
    vwd_d3d_vertices kept;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const vwd_d3d_vertex &p = polygon[i], &q = polygon[(i + 1) % polygon.size()];
        const double at_p = a * p.x + b * p.y + c, at_q = a * q.x + b * q.y + c;
        if (at_p >= 0)
            kept.push_back(p);
        if (at_p * at_q < 0)
            kept.push_back(VertexBetween(p, q, at_p / (at_p - at_q)));
    }
    return kept;
}

vwd_d3d_vertices vwd_d3d_clip(vwd_d3d_vertices polygon, const vwd_rect& rect) {
    const auto is_inside = [&](const vwd_d3d_vertex& vertex) {
        const double x = vertex.x, y = vertex.y;
        return x >= rect.x0 && x <= rect.x1 && y >= rect.y0 && y <= rect.y1;
    };
    if (std::ranges::all_of(polygon, is_inside))
        return polygon;
    polygon = vwd_d3d_cut(vwd_d3d_cut(polygon, 1, 0, -rect.x0), -1, 0, rect.x1);
    return vwd_d3d_cut(vwd_d3d_cut(polygon, 0, 1, -rect.y0), 0, -1, rect.y1);
}

void vwd_d3d_append_as_triangles(const vwd_d3d_vertices& polygon, vwd_d3d_vertices& list) {
    for (size_t i = 2; i < polygon.size(); ++i)
        list.insert(list.end(), {polygon[0], polygon[i - 1], polygon[i]});
}
