#include "albumist/screen/soft/soft_test.h"

Scene::Scene(const vwd_rect& output, vwd_span_copy surface, vwd_span_fill fill, void* user_value)
    : context_(
          vwd_create_callback_context(1, &output, surface, fill, surface, user_value, nullptr)) {}

Scene::~Scene() {
    while (!context_->nodes.empty()) {
        vwd_node* node = *context_->nodes.begin();
        while (node->parent)
            node = node->parent;
        vwd_destroy_node(context_, node);
    }
    vwd_destroy_context(context_);
}

vwd_node* Scene::Rect(double x0, double y0, double x1, double y1, uint32_t colour) {
    const vwd_path_point corners[] = {vwd_corner(x0, y0), vwd_corner(x1, y0), vwd_corner(x1, y1),
                                      vwd_corner(x0, y1)};
    const vwd_contour contour = vwd_closed_contour(corners);
    vwd_node* leaf = vwd_create_path_node(context_, 1, &contour);
    vwd_set_transform_levels(context_, leaf, 1);
    Paint(leaf, colour);
    return leaf;
}

vwd_node* Scene::Fill(uint32_t colour) {
    vwd_node* leaf = vwd_create_fill_node(context_);
    Paint(leaf, colour);
    return leaf;
}

vwd_node* Scene::Opaque(int width, int height) {
    images_.emplace_back(static_cast<size_t>(width * height), 0xFF808080);
    const vwd_matrix identity;
    return vwd_create_image_node_from_pixels(context_, images_.back().data(), width, height,
                                             width * 4, &identity, VWD_IMAGE_OPAQUE);
}

void Scene::Paint(vwd_node* leaf, uint32_t colour) {
    vwd_set_colour(context_, leaf, static_cast<int>(colour >> 16 & 255),
                   static_cast<int>(colour >> 8 & 255), static_cast<int>(colour & 255));
    vwd_set_alpha(context_, leaf, static_cast<int>(colour >> 24));
}

void Scene::Move(vwd_node* node, double x, double y) {
    const vwd_matrix matrix = {1, 0, 0, 1, x, y};
    vwd_set_transform(context_, node, 0, &matrix);
}

std::vector<uint32_t> Scene::Read(vwd_node* root, const vwd_rect& rect) {
    const int width = rect.x1 - rect.x0;
    std::vector<uint32_t> pixels(static_cast<size_t>(width * (rect.y1 - rect.y0)), 0x12345678);
    if (!vwd_read_pixels(context_, root, 1, &rect, pixels.data(), width * 4, VWD_FORMAT_BGRA,
                         nullptr))
        pixels.clear();
    return pixels;
}

uint32_t Scene::Pixel(vwd_node* root, int x, int y) {
    const std::vector<uint32_t> pixels = Read(root, {x, y, x + 1, y + 1});
    return pixels.empty() ? 0 : pixels[0];
}
