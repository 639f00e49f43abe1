#include "albumist/screen/bridge/node.h"

#include <algorithm>
#include <utility>

#include "albumist/screen/bridge/matrices.h"
#include "albumist/screen/bridge/shapes.h"

VWDX_Display::VWDX_Display(vwd_context* context) : context_(context, vwd_destroy_context) {
    if (!context)
        VWDX_ThrowEmpty();
}

VWDX_Node::VWDX_Node(VWDX_Display display, vwd_node* node)
    : display_(std::move(display)), node_(VWDX_Check(display_, node)) {}

VWDX_Node::VWDX_Node(VWDX_Node&& other) noexcept
    : display_(std::move(other.display_)), node_(std::exchange(other.node_, nullptr)),
      has_transform_(other.has_transform_) {}

VWDX_Node& VWDX_Node::operator=(VWDX_Node other) noexcept {
    std::swap(display_, other.display_);
    std::swap(node_, other.node_);
    std::swap(has_transform_, other.has_transform_);
    return *this;
}

VWDX_Node::~VWDX_Node() {
    if (!node_)
        return;
    Detach();
    vwd_release_node(display_, node_);
}

VWDX_Node VWDX_Node::Group(const VWDX_Display& display, int kind,
                           std::initializer_list<vwd_node*> children) {
    return {display, VWDX_CreateGroup(display, kind, false, children)};
}

VWDX_Node VWDX_Node::Rectangle(const VWDX_Display& display, platform::Colour colour) {
    VWDX_Node square(display, VWDX_CreateUnitQuadNode(display));
    square.has_transform_ = true;
    square.SetColour(colour);
    return square;
}

void VWDX_Node::SetChild(int slot, vwd_node* child, bool visible) {
    if (child)
        VWDX_Check(display_, vwd_set_child(display_, node_, child, slot, visible));
}

int VWDX_Node::AppendChild(vwd_node* child, bool visible) {
    const int slot = vwd_get_slot_count(display_, node_);
    SetChild(slot, child, visible);
    return slot;
}

void VWDX_Node::ShowChild(int slot, bool visible) {
    VWDX_Check(display_, vwd_show_child(display_, node_, slot, visible));
}

void VWDX_Node::Cache(bool cached) {
    VWDX_Check(display_, (cached ? vwd_cache_group : vwd_uncache_group)(display_, node_));
}

void VWDX_Node::Show(bool visible) {
    if (vwd_node* parent = vwd_get_parent(display_, node_))
        VWDX_Check(display_,
                   vwd_show_child(display_, parent, vwd_get_slot(display_, node_), visible));
}

void VWDX_Node::Detach() {
    if (node_ && vwd_get_parent(display_, node_))
        vwd_detach_node(display_, node_, nullptr);
}

void VWDX_Node::Remove() {
    vwd_node* parent = node_ ? vwd_get_parent(display_, node_) : nullptr;
    int slot = 0;
    if (parent && vwd_detach_node(display_, node_, &slot))
        vwd_remove_child_slots(display_, parent, slot, 1);
}

void VWDX_Node::DestroySubtree() {
    if (!node_)
        return;
    Detach();
    vwd_destroy_node(display_, std::exchange(node_, nullptr));
}

void VWDX_Node::SetTransform(const vwd_matrix& matrix) {
    if (!has_transform_)
        has_transform_ = VWDX_Check(display_, vwd_set_transform_levels(display_, node_, 1));
    VWDX_Check(display_, vwd_set_transform(display_, node_, 0, &matrix));
}

void VWDX_Node::MoveTo(platform::Point origin) {
    SetTransform(VWDX_MakeTranslation(origin.x, origin.y));
}

void VWDX_Node::Cover(const platform::Rect& rect) {
    vwd_matrix matrix = VWDX_MakeScale(std::max(rect.width(), 0), std::max(rect.height(), 0));
    matrix.tx = rect.left;
    matrix.ty = rect.top;
    SetTransform(matrix);
}

void VWDX_Node::SetColour(platform::Colour colour) {
    VWDX_Check(display_, vwd_set_colour(display_, node_, platform::Red(colour),
                                        platform::Green(colour), platform::Blue(colour)));
}

void VWDX_Node::SetAlpha(int alpha) {
    VWDX_Check(display_, vwd_set_alpha(display_, node_, alpha));
}

void VWDX_Node::SetUserData(const VWDX_UserData& user_data) {
    VWDX_Check(display_,
               vwd_set_user_data(display_, node_, user_data.data, user_data.release, true));
}

bool VWDX_Node::HasUserData() const {
    return vwd_get_user_data(display_, node_) != nullptr;
}

void VWDX_Node::SetHitRect(const platform::Rect& rect) {
    const vwd_real_rect real = {double(rect.left), double(rect.top), double(rect.right),
                                double(rect.bottom)};
    vwd_region* region = VWDX_Check(display_, vwd_create_region(display_, 1, &real));
    const bool set = vwd_set_clip(display_, node_, region, nullptr);
    vwd_destroy_region(display_, region);
    VWDX_Check(display_, set);
}

void* VWDX_Node::UserDataAt(platform::Point point) const {
    // The middle of the pixel lies on no edge between two neighbours.
    const std::vector<vwd_node*> hits = VWDX_HitTest(display_, node_, point.x + 0.5, point.y + 0.5);
    return hits.empty() ? nullptr : vwd_get_user_data(display_, hits.front());
}

int VWDX_Node::TagAt(platform::Point point) const {
    return static_cast<int>(reinterpret_cast<intptr_t>(UserDataAt(point)));
}
