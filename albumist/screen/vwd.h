// The screen renderer. A program describes what a window shows as a tree of nodes, changes the tree
// as it likes, and asks for the next frame; the renderer draws only what changed.
//
// A context belongs to one window, or to three functions of the caller that take the pixels. Groups
// hold child nodes in numbered slots, leaves are paths, pictures, texts, fills and shaded meshes.
// Colours are given as plain bytes; finished pixels are blue, green, red, alpha, with the colour
// multiplied by alpha.
//
// Functions that can fail answer false or null, and vwd_get_error tells the calling thread why.
// Every function that takes a context holds its lock for the whole call, so several threads can
// share one. Images have no lock: threads may hold and show the same one while none draws into it
// and it has no pack format. Matrices have none either.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {
class DeviceContext;
}

struct vwd_context;
struct vwd_node;
struct vwd_region;
struct vwd_surface;

// ---- Geometry

// A point (x, y) maps to (a x + c y + tx, b x + d y + ty).
struct vwd_matrix {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    double tx = 0;
    double ty = 0;
    bool operator==(const vwd_matrix&) const = default;
};

// The same without translation: the size and direction of a font.
struct vwd_matrix2 {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    bool operator==(const vwd_matrix2&) const = default;
};

struct vwd_point {
    double x = 0;
    double y = 0;
    bool operator==(const vwd_point&) const = default;
};

// Whole pixels from (x0, y0) up to, but not including, x1 and y1.
struct vwd_rect {
    int x0 = 0;
    int y0 = 0;
    int x1 = 0;
    int y1 = 0;
    bool empty() const { return x0 >= x1 || y0 >= y1; }
    bool operator==(const vwd_rect&) const = default;
};

struct vwd_real_rect {
    double x0 = 0;
    double y0 = 0;
    double x1 = 0;
    double y1 = 0;
    bool operator==(const vwd_real_rect&) const = default;
};

double vwd_hypot(double x, double y);

void vwd_set_identity_matrix(vwd_matrix* m);
void vwd_set_translation_matrix(vwd_matrix* m, double tx, double ty);
void vwd_set_scale_matrix(vwd_matrix* m, double sx, double sy);
void vwd_set_rotation_matrix(vwd_matrix* m, double angle); // In radians, as all angles.
void vwd_set_shear_matrix(vwd_matrix* m, double angle_x, double angle_y);
// First a, then b. The result may be one of the two.
void vwd_multiply_matrices(const vwd_matrix* a, const vwd_matrix* b, vwd_matrix* out);
// Ask vwd_is_matrix_invertible first.
void vwd_invert_matrix(const vwd_matrix* m, vwd_matrix* out);
bool vwd_is_matrix_invertible(const vwd_matrix* m);
double vwd_get_matrix_determinant(const vwd_matrix* m);
void vwd_transform_point(double x, double y, const vwd_matrix* m, double* out_x, double* out_y);
void vwd_inverse_transform_point(double x, double y, const vwd_matrix* m, double* out_x,
                                 double* out_y);
void vwd_decompose_matrix(const vwd_matrix* m, double* scale_x, double* scale_y, double* shear,
                          double* angle);
void vwd_decompose_matrix_with_offset(const vwd_matrix* m, double* scale_x, double* scale_y,
                                      double* shear, double* angle, double* tx, double* ty);

void vwd_set_identity_matrix2(vwd_matrix2* m);
void vwd_set_scale_matrix2(vwd_matrix2* m, double sx, double sy);
void vwd_set_rotation_matrix2(vwd_matrix2* m, double angle);
void vwd_set_shear_matrix2(vwd_matrix2* m, double angle_x, double angle_y);
void vwd_multiply_matrices2(const vwd_matrix2* a, const vwd_matrix2* b, vwd_matrix2* out);
void vwd_invert_matrix2(const vwd_matrix2* m, vwd_matrix2* out);
bool vwd_is_matrix2_invertible(const vwd_matrix2* m);
double vwd_get_matrix2_determinant(const vwd_matrix2* m);
void vwd_transform_vector2(double x, double y, const vwd_matrix2* m, double* out_x, double* out_y);
void vwd_inverse_transform_vector2(double x, double y, const vwd_matrix2* m, double* out_x,
                                   double* out_y);

// ---- Contexts

enum vwd_create_flag {
    VWD_CREATE_DIRECTDRAW = 1,    // Show frames through a surface of the display.
    VWD_CREATE_SYSTEM_MEMORY = 2, // Keep that surface in ordinary memory.
    VWD_CREATE_PACKED = 4,        // Keep the renderer's own pictures small while nobody draws them.
    VWD_CREATE_WHOLE_WINDOW = 8,  // Draw on the window's frame too.
};

enum vwd_backend { VWD_BACKEND_SOFTWARE = 0, VWD_BACKEND_DIRECT3D = 1 };

constexpr size_t vwd_error_text_size = 256;

using vwd_window = uintptr_t; // A platform::WindowHandle.

// The functions of a callback context, in place of a window. The pixel for the output's point
// (origin_x, origin_y) is the first one of `target`, which is the caller's user value.
// vwd_get_surface_pixels reads the surfaces.
using vwd_span_copy = void (*)(const vwd_surface* pixels, int rect_count, const vwd_rect* rects,
                               int origin_x, int origin_y, void* target);
using vwd_span_fill = void (*)(uint32_t colour, int rect_count, const vwd_rect* rects, int origin_x,
                               int origin_y, void* target);
using vwd_span_commands = void (*)(const vwd_surface* commands, int rect_count,
                                   const vwd_rect* rects, int origin_x, int origin_y, void* target);

// On a part of a window. When a back end cannot be had, the software takes its place and the reason
// is not 0. On failure the buffer of vwd_error_text_size characters says why.
vwd_context* vwd_create_context(vwd_window window, int rect_count, const vwd_rect* rects, int flags,
                                int backend, int* fallback_reason, char* error_text);
vwd_context* vwd_create_callback_context(int rect_count, const vwd_rect* rects, vwd_span_copy copy,
                                         vwd_span_fill fill, vwd_span_commands commands,
                                         void* user_value, char* error_text);
// Destroy the context's nodes first: they stay behind otherwise.
void vwd_destroy_context(vwd_context* context);

// Several calls as one step.
void vwd_lock_context(vwd_context* context);
void vwd_unlock_context(vwd_context* context);
// Waits until no other thread is inside the context.
int vwd_sync(vwd_context* context);

// The number of the calling thread's first error since the last vwd_clear_error, or 0.
int vwd_get_error(vwd_context* context, const char** text);
void vwd_clear_error(vwd_context* context);

// Kept for the caller; the renderer itself never calls it.
using vwd_notification = void (*)(void* user_value);
void vwd_set_callback(vwd_context* context, vwd_notification function, void* user_value);

void vwd_get_version(int numbers[4], const char** banner, const char** date);
int vwd_get_backend(vwd_context* context);
void vwd_get_max_image_size(vwd_context* context, int* width, int* height);

// Bytes in use. The total leaves out the three kinds of surfaces, which `surfaces` holds already.
struct vwd_memory_usage {
    size_t total = 0;
    size_t surfaces = 0;
    size_t image_surfaces = 0;
    size_t command_surfaces = 0;
    size_t paint_surfaces = 0;
    size_t bands = 0; // Of areas and regions.
    size_t backend_tables = 0;
    size_t fixed = 0; // Records of contexts and nodes.
    size_t backend = 0;
    size_t pyramids = 0;
    size_t images = 0; // Each image shared out among those that hold it.
    bool operator==(const vwd_memory_usage&) const = default;
};
void vwd_get_memory_usage(vwd_context* context, vwd_memory_usage* usage);

// The colours of displays with 256 colours; the program holds it from start to end. Null on
// failure, with the reason in a buffer of vwd_error_text_size characters.
struct vwd_palette;
const vwd_palette* vwd_acquire_palette(char* error_text);
void vwd_release_palette();

vwd_window vwd_get_window(vwd_context* context);
// Where the following calls draw, for use within WM_PAINT; null brings the window back.
void vwd_set_paint_dc(vwd_context* context, platform::DeviceContext* device);
// Shows again what the window lost. No rectangles stand for the whole output. `needs_render` is
// not 0 when vwd_render has to follow.
bool vwd_expose(vwd_context* context, int rect_count, const vwd_rect* rects, int* needs_render);
bool vwd_resize(vwd_context* context, int rect_count, const vwd_rect* rects);
// Draws and shows what changed below the root. `redraw` is 1 when the output could not take the
// frame, so that the caller renders again later. Without `present` nothing is drawn.
bool vwd_render(vwd_context* context, vwd_node* root, bool present, int* redraw);

enum vwd_pixel_format {
    VWD_FORMAT_4_BIT = 0, // Never used.
    VWD_FORMAT_PALETTE = 1,
    VWD_FORMAT_565 = 2,
    VWD_FORMAT_555 = 3,
    VWD_FORMAT_RGB = 4,
    VWD_FORMAT_BGR = 5,
    VWD_FORMAT_RGBA = 6,
    VWD_FORMAT_BGRA = 7, // The renderer's own.
    VWD_FORMAT_CALLBACK = 8,
};
// Draws the scene into memory, whose first pixel is the upper left corner around the rectangles.
// For VWD_FORMAT_CALLBACK `pixels` is the user value that the functions get.
bool vwd_read_pixels(vwd_context* context, vwd_node* root, int rect_count, const vwd_rect* rects,
                     void* pixels, int stride, int format, int* status);

// A part of one row of a surface, for the functions of a callback context. Pixels that a surface
// of commands leaves out become 0.
void vwd_get_surface_pixels(const vwd_surface* surface, int x, int y, int count, uint32_t* pixels);

// For lists that the renderer hands out.
void vwd_free(vwd_context* context, void* memory);
void vwd_release_memory(vwd_context* context, void* memory);

// ---- Regions: sets of points, for clipping

vwd_region* vwd_create_region(vwd_context* context, int rect_count, const vwd_real_rect* rects);
void vwd_destroy_region(vwd_context* context, vwd_region* region);
vwd_region* vwd_unite_regions(vwd_context* context, const vwd_region* a, const vwd_region* b);
vwd_region* vwd_intersect_regions(vwd_context* context, const vwd_region* a, const vwd_region* b);
vwd_region* vwd_subtract_regions(vwd_context* context, const vwd_region* a, const vwd_region* b);
// The list is freed with vwd_free; null when the region is empty.
bool vwd_get_region_rects(vwd_context* context, const vwd_region* region, int* count,
                          vwd_real_rect** rects);

// ---- Images

enum vwd_pack_format {
    VWD_PACK_NONE = 0,
    VWD_PACK_RUNS = 1,        // Good for drawings
    VWD_PACK_DIFFERENCES = 2, // and for photos.
};

// Pixels with a count of those who hold them; it starts at 1. An image with a pack format is kept
// small while nobody has it locked.
struct vwd_image {
    std::atomic<int> references = 1;
    uint32_t* pixels = nullptr; // Valid while locked.
    int width = 0;
    int height = 0;
    int stride = 0; // Bytes from row to row.
    int pack_format = VWD_PACK_NONE;
    std::vector<uint8_t> packed;
    bool external = false; // The pixels belong to the caller.
    std::atomic<int> lock_count = 0;
    vwd_rect locked; // Whose pixels are valid.

    struct free_pixels {
        void operator()(uint32_t* p) const;
    };
    std::unique_ptr<uint32_t, free_pixels> own_pixels;

    uint32_t* row(int y) const {
        return reinterpret_cast<uint32_t*>(reinterpret_cast<uint8_t*>(pixels) +
                                           static_cast<ptrdiff_t>(y) * stride);
    }
};

// Null when memory runs out. A new image is transparent.
vwd_image* vwd_create_image(int pack_format, int width, int height);
vwd_image* vwd_add_image_ref(vwd_image* image);
void vwd_release_image(vwd_image* image);
// Makes the pixels valid. What is drawn into an image with a pack format lasts only when the whole
// image was locked.
bool vwd_lock_image(vwd_image* image, bool whole, int x0, int y0, int x1, int y1);
void vwd_unlock_image(vwd_image* image);
// Works without a lock; 0 outside the image.
uint32_t vwd_get_image_pixel(const vwd_image* image, int x, int y, uint32_t* pixel);

// ---- Nodes

enum vwd_node_type {
    VWD_NODE_PATH = 0,
    VWD_NODE_IMAGE = 1,
    VWD_NODE_TEXT = 2,
    VWD_NODE_FILL = 3,
    VWD_NODE_MESH = 4,
    VWD_NODE_GRID = 5,
};

// How a group puts its children together. A is what the lower slots show, B the higher ones.
enum vwd_group_kind {
    VWD_GROUP_OVER = 0, // A lies over B.
    VWD_GROUP_IN = 1,   // A, only where B is.
    VWD_GROUP_OUT = 2,  // A, only where B is not.
    VWD_GROUP_ATOP = 3, // A over B, only where B is.
    VWD_GROUP_PLUS_ATOP = 4,
    VWD_GROUP_XOR = 5,
    VWD_GROUP_PLUS = 6,
    VWD_GROUP_PLUS_IN = 7,
    VWD_GROUP_OVER_SWAPPED = 8, // From here on A and B change places.
    VWD_GROUP_IN_SWAPPED = 9,
    VWD_GROUP_OUT_SWAPPED = 10,
    VWD_GROUP_ATOP_SWAPPED = 11,
    VWD_GROUP_PLUS_ATOP_SWAPPED = 12,
};

// A group of `count` slots with these children, all visible. With `take_children` a failure
// destroys them. The three forms do the same.
vwd_node* vwd_create_group_va(vwd_context* context, int kind, int count, bool take_children,
                              vwd_node* const* children);
inline vwd_node* vwd_create_group_va(vwd_context* context, int kind, bool take_children,
                                     std::span<vwd_node* const> children) {
    return vwd_create_group_va(context, kind, static_cast<int>(children.size()), take_children,
                               children.data());
}
template <typename... Nodes>
vwd_node* vwd_create_group(vwd_context* context, int kind, bool take_children, Nodes... children) {
    vwd_node* const list[] = {children..., nullptr};
    return vwd_create_group_va(context, kind, static_cast<int>(sizeof...(children)), take_children,
                               list);
}

using vwd_release_function = void (*)(void* data);
// Copies a node's user data; false lets the whole copy fail.
using vwd_copy_function = bool (*)(void* user_value, void* data, vwd_release_function release,
                                   void** new_data, vwd_release_function* new_release);

vwd_node* vwd_copy_node(vwd_context* to, vwd_context* from, vwd_node* node, vwd_copy_function copy,
                        void* user_value);
// At once and with all below, whoever holds them. The node must not be in a group.
void vwd_destroy_node(vwd_context* context, vwd_node* node);
void vwd_add_node_ref(vwd_context* context, vwd_node* node);
void vwd_release_node(vwd_context* context, vwd_node* node);

// The slot must be empty and the child in no group; the group holds a reference. A group grows when
// a slot lies behind its end.
bool vwd_set_child(vwd_context* context, vwd_node* group, vwd_node* child, int slot, bool visible);
// The slot stays, empty.
bool vwd_detach_node(vwd_context* context, vwd_node* node, int* slot);
bool vwd_insert_child_slots(vwd_context* context, vwd_node* group, int at, int count);
// The slots must be empty.
bool vwd_remove_child_slots(vwd_context* context, vwd_node* group, int first, int count);
bool vwd_show_child(vwd_context* context, vwd_node* group, int slot, bool visible);
// Shows one child and hides all others.
bool vwd_select_child(vwd_context* context, vwd_node* group, int slot);

bool vwd_set_user_data(vwd_context* context, vwd_node* node, void* data,
                       vwd_release_function release, bool release_old);
void* vwd_get_user_data(vwd_context* context, vwd_node* node);
vwd_node* vwd_get_parent(vwd_context* context, vwd_node* node);

// For walking a scene.
int vwd_get_slot_count(vwd_context* context, vwd_node* node); // 0 for a leaf.
// Null for a slot that is empty or not there.
vwd_node* vwd_get_child(vwd_context* context, vwd_node* group, int slot);
bool vwd_is_child_visible(vwd_context* context, vwd_node* group, int slot);
int vwd_get_slot(vwd_context* context, vwd_node* node); // In its group; -1 when it is in none.
int vwd_get_transform_levels(vwd_context* context, vwd_node* node);
// One level of the node's own transforms; the identity for a level that it does not have.
vwd_matrix vwd_get_transform(vwd_context* context, vwd_node* node, int level);

// What can be read in a node, from the front to the back. The places count pixels in the
// coordinates of the node's parent.
struct vwd_seen_text {
    std::string text;
    vwd_rect place;
};
std::vector<vwd_seen_text> vwd_find_texts(vwd_context* context, vwd_node* node);

bool vwd_invalidate_node(vwd_context* context, vwd_node* node);
// Keeps the picture of a group, which makes moving it fast.
bool vwd_cache_group(vwd_context* context, vwd_node* group);
bool vwd_uncache_group(vwd_context* context, vwd_node* group);
enum vwd_group_mode { VWD_GROUP_MODE_LAYERED = 0, VWD_GROUP_MODE_FLAT = 2 };
bool vwd_set_group_mode(vwd_context* context, vwd_node* group, int mode);

// A node can have several transforms, which are applied one after another from level 0 on. On a
// group without any, the second three act on the nearest nodes below that have some.
bool vwd_set_transform_levels(vwd_context* context, vwd_node* node, int count);
bool vwd_clear_transforms(vwd_context* context, vwd_node* node);
bool vwd_set_transform(vwd_context* context, vwd_node* node, int level, const vwd_matrix* matrix);
bool vwd_append_transform(vwd_context* context, vwd_node* node, int level,
                          const vwd_matrix* matrix);
bool vwd_prepend_transform(vwd_context* context, vwd_node* node, int level,
                           const vwd_matrix* matrix);
// Folds a level into the one below, and level 0 into the leaves themselves.
bool vwd_flatten_transform(vwd_context* context, vwd_node* node, int level);
bool vwd_transform_node(vwd_context* context, vwd_node* node, const vwd_matrix* matrix);

// A clip says where a node can be hit. It does not change what is drawn: a group of the kind
// VWD_GROUP_IN does that. The node keeps a copy; null takes the clip away.
bool vwd_set_clip(vwd_context* context, vwd_node* node, const vwd_region* region,
                  const vwd_matrix* matrix);
// The visible nodes whose clip holds the point, lowest slot first, without those below them. The
// list is freed with vwd_free; null when nothing was hit.
bool vwd_hit_test(vwd_context* context, vwd_node* root, double x, double y, int* count,
                  vwd_node*** nodes);

int vwd_count_nodes(vwd_context* context, vwd_node* node, int* leaves, int* groups);
void vwd_get_node_memory_usage(vwd_context* context, vwd_node* node, vwd_memory_usage* own,
                               vwd_memory_usage* subtree);

// How leaves are drawn. Each value is 0 or the flag itself.
enum vwd_render_flag {
    VWD_RENDER_ANTIALIAS = 0x01, // Paths and texts.
    VWD_RENDER_SMOOTH = 0x02,    // Images.
    VWD_RENDER_HINT = 0x04,      // Images.
    VWD_RENDER_PRECISE = 0x08,   // Moves are drawn to a tenth of a pixel.
    VWD_RENDER_FILTER = 0x30,    // Images; 0x10 is filter 1.
};
bool vwd_set_antialias(vwd_context* context, vwd_node* node, int value);
bool vwd_set_image_smoothing(vwd_context* context, vwd_node* node, int value);
bool vwd_set_image_hint(vwd_context* context, vwd_node* node, int value);
bool vwd_set_precise_placement(vwd_context* context, vwd_node* node, int value);
bool vwd_set_image_filter(vwd_context* context, vwd_node* node, int value);
// The same for leaves that are yet to be made.
bool vwd_set_default_antialias(vwd_context* context, int value);
bool vwd_set_default_image_smoothing(vwd_context* context, int value);
bool vwd_set_default_image_hint(vwd_context* context, int value);
bool vwd_set_default_precise_placement(vwd_context* context, int value);
bool vwd_set_default_image_filter(vwd_context* context, int value);

// ---- Leaves: images

enum vwd_image_node_flag {
    VWD_IMAGE_PYRAMID = 1, // Keep smaller versions for showing it small.
    VWD_IMAGE_OPAQUE = 4,  // No pixel is transparent.
};

// `placement` maps the image's pixels into the leaf.
vwd_node* vwd_create_image_node(vwd_context* context, vwd_image* image, const vwd_matrix* placement,
                                int flags);
// The pixels are not copied: they must outlive the leaf.
vwd_node* vwd_create_image_node_from_pixels(vwd_context* context, void* pixels, int width,
                                            int height, int stride, const vwd_matrix* placement,
                                            int flags);
bool vwd_update_image_node(vwd_context* context, vwd_node* leaf, vwd_image* image, int flags);
bool vwd_update_image_node_pixels(vwd_context* context, vwd_node* leaf, void* pixels, int width,
                                  int height, int stride, int flags);
bool vwd_set_image_placement(vwd_context* context, vwd_node* leaf, const vwd_matrix* matrix);

// ---- Leaves: paths

// The curve from one point to the next leaves through `out` and arrives through `in`.
struct vwd_path_point {
    vwd_point in;
    vwd_point at;
    vwd_point out;
};
constexpr vwd_path_point vwd_corner(double x, double y) {
    return {{x, y}, {x, y}, {x, y}};
}

enum vwd_contour_end : int { VWD_CONTOUR_CLOSED = 0, VWD_CONTOUR_OPEN = 1 };

// An open contour is filled as if it were closed; a line along it has two ends.
struct vwd_contour {
    vwd_contour_end open = VWD_CONTOUR_CLOSED;
    int count = 0;
    const vwd_path_point* points = nullptr;
};
inline vwd_contour vwd_open_contour(std::span<const vwd_path_point> points) {
    return {VWD_CONTOUR_OPEN, static_cast<int>(points.size()), points.data()};
}
inline vwd_contour vwd_closed_contour(std::span<const vwd_path_point> points) {
    return {VWD_CONTOUR_CLOSED, static_cast<int>(points.size()), points.data()};
}

enum vwd_fill_rule { VWD_FILL_WINDING = 0, VWD_FILL_EVEN_ODD = 1 };
enum vwd_join { VWD_JOIN_ROUND = 0, VWD_JOIN_MITER = 1, VWD_JOIN_BEVEL = 2 };
enum vwd_cap { VWD_CAP_ROUND = 0, VWD_CAP_BUTT = 1, VWD_CAP_SQUARE = 2 };

vwd_node* vwd_create_path_node(vwd_context* context, int count, const vwd_contour* contours);
bool vwd_set_path(vwd_context* context, vwd_node* leaf, int count, const vwd_contour* contours);

// Paths and texts.
bool vwd_set_fill(vwd_context* context, vwd_node* leaf, int rule);
// The first `mode` transform levels bend the path before the pen draws it and leave the pen alone:
// with mode 2 on a leaf with two levels the line keeps its width at any zoom.
bool vwd_set_stroke(vwd_context* context, vwd_node* leaf, double width, int join, int cap,
                    double miter_limit, double dash_offset, int dash_count, const double* dashes,
                    int mode);

// Paths, texts and fills. A gradient runs from the first point to the second.
bool vwd_set_colour(vwd_context* context, vwd_node* leaf, int red, int green, int blue);
bool vwd_set_colour_gradient(vwd_context* context, vwd_node* leaf, int red1, int green1, int blue1,
                             double x1, double y1, int red2, int green2, int blue2, double x2,
                             double y2);
bool vwd_set_alpha(vwd_context* context, vwd_node* leaf, int alpha);
bool vwd_set_alpha_gradient(vwd_context* context, vwd_node* leaf, int alpha1, double x1, double y1,
                            int alpha2, double x2, double y2);

// Covers everything that its groups allow.
vwd_node* vwd_create_fill_node(vwd_context* context);

// ---- Leaves: texts

struct vwd_segment {
    double x1 = 0;
    double y1 = 0;
    double x2 = 0;
    double y2 = 0;
    bool operator==(const vwd_segment&) const = default;
};

enum vwd_paint_flag { VWD_PAINT_COLOUR_GRADIENT = 1, VWD_PAINT_ALPHA_GRADIENT = 2 };

struct vwd_paint {
    uint32_t flags = 0;
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t red2 = 0; // Where a colour gradient ends.
    uint8_t green2 = 0;
    uint8_t blue2 = 0;
    uint8_t alpha = 255;
    uint8_t alpha2 = 255;
    vwd_segment colour_segment;
    vwd_segment alpha_segment;
};

struct vwd_stroke {
    double width = 1;
    int join = VWD_JOIN_MITER;
    int cap = VWD_CAP_BUTT;
    double miter_limit = 10;
    double dash_offset = 0;
    int dash_count = 0;
    const double* dashes = nullptr;
    int mode = 0;
};

enum vwd_font_style {
    VWD_FONT_BOLD = 0x01,
    VWD_FONT_ITALIC = 0x02,
    VWD_FONT_UNDERLINE = 0x04,
    VWD_FONT_STRIKE_OUT = 0x08,
    VWD_FONT_STROKED = 0x20,
    VWD_FONT_PAINT_BIT = 0x40, // Kept with the paint.
};

struct vwd_font {
    const char* face = nullptr;
    vwd_matrix2 matrix; // Maps an em; texts that stand upright have a negative d.
    int style = 0;
    vwd_stroke stroke;
    vwd_paint paint;
};

struct vwd_char {
    int code = 0;                   // The character's Unicode code point.
    vwd_point position;             // On the baseline.
    vwd_point advance;              // Set by vwd_layout_chars.
    const vwd_font* font = nullptr; // Null: that of the character before.
};

vwd_node* vwd_create_text_node(vwd_context* context, int count, const vwd_char* characters);
bool vwd_set_text(vwd_context* context, vwd_node* leaf, int count, const vwd_char* characters);
bool vwd_layout_chars(vwd_context* context, int count, vwd_char* characters, bool kerning);

// Vectors in the font's matrix: the room before the glyph, the glyph and the room after it along
// the baseline, its upper and lower edge across it.
struct vwd_glyph_metrics {
    vwd_point abcA;
    vwd_point abcB;
    vwd_point abcC;
    vwd_point top;
    vwd_point bottom;
};
bool vwd_get_glyph_metrics(vwd_context* context, const vwd_char* character, const vwd_font* font,
                           vwd_glyph_metrics* metrics);

struct vwd_font_metrics {
    vwd_point ascent;
    vwd_point descent;
    vwd_point internal_leading;
    vwd_point external_leading;
};
bool vwd_get_font_metrics(vwd_context* context, const vwd_font* font, vwd_font_metrics* metrics);

// ---- Leaves: shaded meshes and grids

// Colours are red, green, blue, alpha from the lowest byte up, not multiplied.
struct vwd_triangle {
    int corners[3] = {};
    bool operator==(const vwd_triangle&) const = default;
};

vwd_node* vwd_create_mesh_node(vwd_context* context, int vertex_count, const vwd_point* vertices,
                               const uint32_t* colours, int triangle_count,
                               const vwd_triangle* triangles);
bool vwd_set_mesh(vwd_context* context, vwd_node* leaf, int vertex_count, const vwd_point* vertices,
                  const uint32_t* colours, int triangle_count, const vwd_triangle* triangles);
// (columns + 1) (rows + 1) vertices, row by row.
vwd_node* vwd_create_grid_node(vwd_context* context, int columns, int rows,
                               const vwd_point* vertices, const uint32_t* colours);
bool vwd_set_grid(vwd_context* context, vwd_node* leaf, int columns, int rows,
                  const vwd_point* vertices, const uint32_t* colours);
bool vwd_set_mesh_mode(vwd_context* context, vwd_node* leaf, int mode);
