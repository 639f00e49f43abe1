// A scene, and what it looks like. Pixels are 0xAARRGGBB, as the renderer keeps them.
#pragma once

#include <gmock/gmock.h>

#include <list>

#include "albumist/screen/vwd_int.h"

class Scene {
public:
    Scene() : Scene({0, 0, 64, 64}, nullptr, nullptr, nullptr) {}
    Scene(const vwd_rect& output, vwd_span_copy surface, vwd_span_fill fill, void* user_value);
    ~Scene();

    vwd_context* operator*() const { return context_; }

    // A filled path; it belongs to the scene until it is put into a group.
    vwd_node* Rect(double x0, double y0, double x1, double y1, uint32_t colour);
    vwd_node* Fill(uint32_t colour);
    vwd_node* Opaque(int width, int height); // An image without transparent pixels.
    void Paint(vwd_node* leaf, uint32_t colour);
    void Move(vwd_node* node, double x, double y);

    // A part of the picture, row by row. Empty after a failure.
    std::vector<uint32_t> Read(vwd_node* root, const vwd_rect& rect);
    uint32_t Pixel(vwd_node* root, int x, int y);

private:
    std::list<std::vector<uint32_t>> images_;
    vwd_context* context_;
};
