// The records of the scene. A node is a group or one of six kinds of leaves; `content` says which.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "albumist/screen/area.h"
#include "albumist/screen/image.h"
#include "albumist/screen/vwd.h"

// A stroke with its own copy of the dashes.
struct vwd_pen {
    double width = 1;
    int join = VWD_JOIN_MITER;
    int cap = VWD_CAP_BUTT;
    double miter_limit = 10;
    double dash_offset = 0;
    std::vector<double> dashes;
    int mode = 0;
};

struct vwd_stored_contour {
    bool open = false;
    std::vector<vwd_path_point> points; // Never empty.
};

struct vwd_path {
    std::vector<vwd_stored_contour> contours;
    vwd_matrix geometry; // Applied to the contours before the node's own levels.
    int fill_rule = VWD_FILL_WINDING;
    vwd_paint paint;
    std::optional<vwd_pen> pen; // A path is either stroked or filled.
};

struct vwd_image_leaf {
    int flags = 0; // vwd_image_node_flag
    vwd_image_ref image;
    vwd_matrix placement;
};

// Characters share the records of their styles.
struct vwd_text_font {
    std::string face;
    vwd_matrix2 matrix;
    int style = 0; // vwd_font_style without VWD_FONT_PAINT_BIT.
};
struct vwd_text_paint {
    bool paint_bit = false;
    vwd_paint paint;
};
struct vwd_text_char {
    int code = 0;
    vwd_point position;
    int font = 0; // Indices into the lists of the text.
    int paint = 0;
    int pen = -1; // -1: not stroked.
};
struct vwd_text {
    std::vector<vwd_text_char> characters;
    vwd_matrix geometry;
    std::vector<vwd_text_font> fonts;
    std::vector<vwd_text_paint> paints;
    std::vector<vwd_pen> pens;
};

// Gradients of a fill lie in the coordinates of the output.
struct vwd_fill {
    vwd_paint paint;
};

struct vwd_mesh {
    std::vector<vwd_point> vertices;
    std::vector<uint32_t> colours; // Of the vertices.
    std::vector<vwd_triangle> triangles;
    int mode = 0; // 0: a triangle covers those before it. Else overlapping colours are added.
    vwd_matrix geometry;
};

struct vwd_grid {
    int columns = 0;
    int rows = 0;
    std::vector<vwd_point> vertices;
    std::vector<uint32_t> colours;
    int mode = 0;
    vwd_matrix geometry;
};

struct vwd_group {
    int kind = VWD_GROUP_OVER;
    std::vector<vwd_node*> children; // One for each slot; null when it is empty.
    std::vector<uint8_t> visible;    // One for each slot.
    bool cached = false;
    int mode = VWD_GROUP_MODE_LAYERED;

    int slot_count() const { return static_cast<int>(children.size()); }
};

// In the order of vwd_node_type, with groups last.
using vwd_node_content =
    std::variant<vwd_path, vwd_image_leaf, vwd_text, vwd_fill, vwd_mesh, vwd_grid, vwd_group>;

struct vwd_clip {
    vwd_region region;
    vwd_matrix matrix; // From the region into the node.
};

// The base of what a back end keeps with nodes and contexts.
struct vwd_backend_data {
    virtual ~vwd_backend_data() = default;
};

struct vwd_node {
    vwd_context* context = nullptr;
    vwd_node* parent = nullptr;
    int index = 0; // Of the node's slot in its parent.
    int references = 1;
    std::vector<vwd_matrix> levels; // Level 0 is applied first.
    int render_flags = 0;           // Of a leaf.
    vwd_node_content content;
    std::unique_ptr<vwd_clip> clip;
    void* user_data = nullptr;
    vwd_release_function release_user_data = nullptr;
    // To the output: the levels, then the parent's world. A leaf's own geometry comes before that
    // and is not in here. Set by the hit test and by the software back end's scene update.
    vwd_matrix world;
    std::unique_ptr<vwd_backend_data> backend_data;

    vwd_group* group() { return std::get_if<vwd_group>(&content); }
    const vwd_group* group() const { return std::get_if<vwd_group>(&content); }
    int type() const { return static_cast<int>(content.index()); } // Of a leaf.

    // Whether nothing hides the node in its parent.
    bool shown_in_parent() const {
        return parent && parent->group()->visible[static_cast<size_t>(index)] != 0;
    }
};

// How many of a path's innermost levels bend it before the pen draws it; 0 when it is not stroked.
int vwd_path_geometry_levels(const vwd_path& path);

// Calls the action for the node and everything below it, parents first. The action answers whether
// to go on below a group.
template <typename Action>
void vwd_walk(vwd_node& node, Action&& action) {
    if (!action(node) || !node.group())
        return;
    for (vwd_node* child : node.group()->children)
        if (child)
            vwd_walk(*child, action);
}
