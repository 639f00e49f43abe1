// A scene that has something of everything, for looking at.
#pragma once

#include <cstdint>
#include <vector>

#include "albumist/screen/vwd.h"

constexpr int page_width = 900;
constexpr int page_height = 600;

struct Page {
    vwd_node* root = nullptr;
    std::vector<vwd_node*> photos;
    vwd_node* star = nullptr;
    vwd_node* ellipse = nullptr;
    std::vector<uint32_t> pixels; // Of the photos.
};

// Ends the program when something cannot be made.
Page MakePage(vwd_context* context);
[[noreturn]] void Fail(vwd_context* context, const char* what);

vwd_matrix Placed(double x, double y, double degrees = 0, double scale = 1);
void Place(vwd_context* context, vwd_node* node, const vwd_matrix& matrix);
