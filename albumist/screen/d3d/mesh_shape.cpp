// Meshes, and grids as meshes of two triangles a cell.
#include "albumist/screen/d3d/leaves.h"
#include "albumist/screen/rects.h"

namespace {

std::vector<vwd_triangle> TrianglesOf(const vwd_mesh& mesh) {
    return mesh.triangles;
}

std::vector<vwd_triangle> TrianglesOf(const vwd_grid& grid) {
    std::vector<vwd_triangle> triangles;
    for (int row = 0; row < grid.rows; ++row)
        for (int column = 0; column < grid.columns; ++column) {
            const int above = row * (grid.columns + 1) + column, below = above + grid.columns + 1;
            triangles.insert(triangles.end(),
                             {{{above, above + 1, below}}, {{above + 1, below, below + 1}}});
        }
    return triangles;
}

// A mesh has red in the lowest byte.
uint32_t MultipliedByAlpha(uint32_t colour) {
    const auto channel = [colour](int shift) { return static_cast<uint8_t>(colour >> shift); };
    vwd_paint paint;
    paint.alpha = channel(24);
    paint.red = channel(0);
    paint.green = channel(8);
    paint.blue = channel(16);
    return vwd_premultiply_paint(paint);
}

template <typename Content>
class MeshShape final : public vwd_d3d_shape {
public:
    MeshShape(vwd_d3d_context& d3d, const vwd_node& leaf, const vwd_d3d_placement& place)
        : vwd_d3d_shape(d3d, leaf, place), content_(std::get<Content>(leaf.content)) {
        for (size_t i = 0; i < std::min(content_.vertices.size(), content_.colours.size()); ++i) {
            mesh_.places.push_back(vwd_mx_apply(place.local(), content_.vertices[i]));
            mesh_.colours.push_back(MultipliedByAlpha(content_.colours[i]));
        }
        mesh_.triangles = TrianglesOf(content_);
        const auto is_missing = [&](int corner) {
            return static_cast<size_t>(corner) >= mesh_.places.size();
        };
        std::erase_if(mesh_.triangles, [&](const vwd_triangle& triangle) {
            return std::ranges::any_of(triangle.corners, is_missing);
        });

        vwd_rect bounds;
        std::vector<vwd_rect> cells;
        for (const vwd_triangle& triangle : mesh_.triangles)
            if (const vwd_rect box = mesh_.BoxOf(triangle); !box.empty()) {
                bounds = vwd_around(bounds, box);
                const vwd_rect around = {box.x0 & -grain, box.y0 & -grain,
                                         (box.x1 + grain - 1) & -grain,
                                         (box.y1 + grain - 1) & -grain};
                if (cells.empty() || !vwd_covers(cells.back(), around))
                    cells.push_back(around);
            }
        area_ =
            vwd_area_intersect(d3d.core, vwd_area_from_rects(d3d.core, cells), vwd_area_of(bounds));
    }

    vwd_d3d_areas AreasIn(const vwd_rect& view) override {
        vwd_area drawn = area_;
        vwd_area_offset(drawn, place_.x, place_.y);
        return {vwd_area_intersect(d3d_.core, drawn, vwd_area_of(view)), {}};
    }

    void Draw(const vwd_d3d_painter& painter) override {
        painter.Mesh(mesh_, place_.x, place_.y,
                     content_.mode == 0 ? VWD_GROUP_OVER_SWAPPED : VWD_GROUP_PLUS);
    }

    int TexturesNeeded(int mode) const override {
        const bool direct =
            mode == vwd_d3d_copy || mode == (content_.mode == 0 ? VWD_GROUP_OVER : VWD_GROUP_PLUS);
        return direct ? 0 : TexturesOfPass();
    }

    void AddMemoryUsage(vwd_memory_usage& usage) const override {
        usage.backend += sizeof *this +
                         mesh_.places.size() * (sizeof(vwd_point) + sizeof(uint32_t)) +
                         mesh_.triangles.size() * sizeof(vwd_triangle);
        vwd_area_get_memory_usage(area_, usage, false);
    }

private:
    const Content& content_;
    vwd_d3d_mesh mesh_;
    vwd_area area_;
};

} // namespace

vwd_d3d_shape_ref vwd_d3d_make_mesh_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place) {
    if (leaf.type() == VWD_NODE_GRID)
        return std::make_unique<MeshShape<vwd_grid>>(d3d, leaf, place);
    return std::make_unique<MeshShape<vwd_mesh>>(d3d, leaf, place);
}
