// Owners for what the renderer hands out, so that windows and their parts may end in any order.
//
// A VWDX_Display is a share of a context, which lives until its last share is gone. A VWDX_Node
// holds one node and a share of its context; when it ends, the node leaves the scene. Children that
// have owners of their own live on without a parent.
//
//     VWDX_Node clip = VWDX_Node::Rectangle(display);
//     VWDX_Node items = VWDX_Node::Group(display);
//     VWDX_Node clipped = VWDX_Node::Group(display, VWD_GROUP_IN, {items, clip});
//     clip.Cover({0, 0, 200, 100});
//
// Both stand wherever the renderer's own pointer is meant. Failures throw a VWDX_Exception.
#pragma once

#include <initializer_list>
#include <memory>

#include "albumist/screen/bridge/checked.h"
#include "platform/draw/colour.h"
#include "platform/draw/geometry.h"

class VWDX_Display {
public:
    VWDX_Display() = default;
    explicit VWDX_Display(vwd_context* context); // Takes it over; null throws.
    operator vwd_context*() const { return context_.get(); }

private:
    std::shared_ptr<vwd_context> context_;
};

// What a hit test finds on a node: a number other than 0, or data with the function that frees it.
struct VWDX_UserData {
    VWDX_UserData() = default;
    VWDX_UserData(int tag) : data(reinterpret_cast<void*>(static_cast<intptr_t>(tag))) {}
    VWDX_UserData(void* own, vwd_release_function free_own) : data(own), release(free_own) {}

    void* data = nullptr;
    vwd_release_function release = nullptr;
};

class VWDX_Node {
public:
    VWDX_Node() = default;
    VWDX_Node(VWDX_Display display, vwd_node* node); // Takes a new node over; null throws.
    VWDX_Node(VWDX_Node&& other) noexcept;
    VWDX_Node& operator=(VWDX_Node other) noexcept;
    ~VWDX_Node();

    static VWDX_Node Group(const VWDX_Display& display, int kind = VWD_GROUP_OVER,
                           std::initializer_list<vwd_node*> children = {});
    // A filled unit square, to be put somewhere by Cover.
    static VWDX_Node Rectangle(const VWDX_Display& display,
                               platform::Colour colour = platform::black);

    operator vwd_node*() const { return node_; }
    const VWDX_Display& display() const { return display_; }

    // ---- Of groups. Slot 0 is in front.
    // The slot must be empty. A null child leaves it so.
    void SetChild(int slot, vwd_node* child, bool visible = true);
    int AppendChild(vwd_node* child, bool visible = true); // Answers the slot.
    void ShowChild(int slot, bool visible);
    void Cache(bool cached = true);

    // ---- Its place in the scene. Without a parent these do nothing.
    void Show(bool visible);
    void Detach(); // The slot stays, empty.
    void Remove(); // The slots behind it move up.
    // Ends the node together with everything below it, none of which may have a VWDX_Node.
    void DestroySubtree();

    // ---- Its one transform.
    void SetTransform(const vwd_matrix& matrix);
    void MoveTo(platform::Point origin);
    void Cover(const platform::Rect& rect); // Maps the unit square onto it.

    // ---- Of paths, texts and fills.
    void SetColour(platform::Colour colour);
    void SetAlpha(int alpha);

    // ---- Hit tests.
    void SetUserData(const VWDX_UserData& user_data);
    bool HasUserData() const;
    void SetHitRect(const platform::Rect& rect); // In the node's own coordinates.
    // The user data of the frontmost node at a point, this one or one below it; null or 0 for none.
    void* UserDataAt(platform::Point point) const;
    int TagAt(platform::Point point) const;

private:
    VWDX_Display display_;
    vwd_node* node_ = nullptr;
    bool has_transform_ = false;
};
