// Shaded meshes and grids, and fills.
#include <cstring>

#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

vwd_node* vwd_create_fill_node(vwd_context* context) {
    return vwd_call(context, [&] {
        vwd_fill fill;
        fill.paint.red = fill.paint.green = fill.paint.blue = 255;
        return vwd_make_node(*context, fill);
    });
}

namespace {

template <typename T>
bool Same(const std::vector<T>& list, int count, const T* items) {
    return static_cast<int>(list.size()) == count &&
           (count == 0 || std::memcmp(list.data(), items, list.size() * sizeof(T)) == 0);
}

template <typename T>
std::vector<T> Copy(int count, const T* items) {
    return count > 0 ? std::vector<T>(items, items + count) : std::vector<T>();
}

int GridVertices(int columns, int rows) {
    return columns > 0 && rows > 0 ? (columns + 1) * (rows + 1) : 0;
}

template <typename Change>
bool ChangeMesh(vwd_context* context, vwd_node* leaf, Change change) {
    return vwd_call(context, [&] {
        if (change())
            context->backend.mesh_changed(*context, *leaf);
        return true;
    });
}

} // namespace

vwd_node* vwd_create_mesh_node(vwd_context* context, int vertex_count, const vwd_point* vertices,
                               const uint32_t* colours, int triangle_count,
                               const vwd_triangle* triangles) {
    return vwd_call(context, [&] {
        return vwd_make_node(*context, vwd_mesh{Copy(vertex_count, vertices),
                                                Copy(vertex_count, colours),
                                                Copy(triangle_count, triangles),
                                                0,
                                                {}});
    });
}

bool vwd_set_mesh(vwd_context* context, vwd_node* leaf, int vertex_count, const vwd_point* vertices,
                  const uint32_t* colours, int triangle_count, const vwd_triangle* triangles) {
    return ChangeMesh(context, leaf, [&] {
        auto& mesh = std::get<vwd_mesh>(leaf->content);
        if (Same(mesh.colours, vertex_count, colours) &&
            Same(mesh.vertices, vertex_count, vertices) &&
            Same(mesh.triangles, triangle_count, triangles))
            return false;
        mesh = {Copy(vertex_count, vertices), Copy(vertex_count, colours),
                Copy(triangle_count, triangles), mesh.mode, mesh.geometry};
        return true;
    });
}

vwd_node* vwd_create_grid_node(vwd_context* context, int columns, int rows,
                               const vwd_point* vertices, const uint32_t* colours) {
    return vwd_call(context, [&] {
        const int count = GridVertices(columns, rows);
        return vwd_make_node(
            *context, vwd_grid{columns, rows, Copy(count, vertices), Copy(count, colours), 0, {}});
    });
}

bool vwd_set_grid(vwd_context* context, vwd_node* leaf, int columns, int rows,
                  const vwd_point* vertices, const uint32_t* colours) {
    return ChangeMesh(context, leaf, [&] {
        auto& grid = std::get<vwd_grid>(leaf->content);
        const int count = GridVertices(columns, rows);
        if (grid.columns == columns && grid.rows == rows && Same(grid.vertices, count, vertices) &&
            Same(grid.colours, count, colours))
            return false;
        grid = {columns,   rows,         Copy(count, vertices), Copy(count, colours),
                grid.mode, grid.geometry};
        return true;
    });
}

bool vwd_set_mesh_mode(vwd_context* context, vwd_node* leaf, int mode) {
    return vwd_call(context, [&] {
        auto* mesh = std::get_if<vwd_mesh>(&leaf->content);
        int& stored = mesh ? mesh->mode : std::get<vwd_grid>(leaf->content).mode;
        if (std::exchange(stored, mode) != mode)
            context->backend.mesh_mode_changed(*context, *leaf);
        return true;
    });
}
