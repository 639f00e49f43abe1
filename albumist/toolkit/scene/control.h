// What every skinned thing is beside being a window: a few nodes in the scene of its top-level
// window.
//
// No skinned window paints. A control keeps its text, pictures and frame in its content group,
// which is cut to its rectangle, and ends every change with Redraw. Containers hold the controls
// that lie in them, and the root is the container at the top. In every group slot 0 is in front.
//
// A control is attached to a root and fills its content; when it has its window it joins the
// nearest container around that, and from then on follows the window's place and visibility.
// child_window.h does that last part.
#pragma once

#include <exception>
#include <memory>
#include <optional>

#include "albumist/screen/bridge/node.h"
#include "albumist/toolkit/look/states.h"
#include "platform/windows/accessible.h"

class VQK_Root;
class VQK_Scene;

// What the layout of controls grants a control beyond what its text needs.
struct VQK_SizeHint {
    platform::Size minimum = {};
    double aspect_ratio = 0; // Width to height; 0 is free.
};

// The pictures of a control beside its text. They take room of their own along an axis on which
// they lie at an edge, and share the text's where they are centred.
struct VQK_ImageLayout {
    platform::Size size = {};
    std::optional<VQK_Align> horizontal = {}; // None: they do not count on this axis.
    std::optional<VQK_Align> vertical = {};
};

class VQK_Control {
public:
    VQK_Control() = default;
    virtual ~VQK_Control();
    VQK_Control(const VQK_Control&) = delete;
    VQK_Control& operator=(const VQK_Control&) = delete;

    // Once, before anything is put into the content. With `cache` the picture of the control is
    // kept.
    void Attach(VQK_Root& root, bool cache);
    bool IsAttached() const { return scene_ != nullptr; }
    bool IsJoined() const { return container_window_ != 0; }

    VQK_Root& GetRoot() const { return *root_; }
    const VWDX_Display& GetDisplay() const;
    VWDX_Node& GetNode() { return top_node_; }
    VWDX_Node& GetContent() { return content_group_; }

    void Show(int alpha);                     // 0 hides it, 255 shows it.
    void SetRect(const platform::Rect& rect); // Nothing of the content shows outside it.
    void Redraw() const;                      // At once, or when the last lock goes.

    // For changes that come in crowds: BeforeDraw is called once before the next frame, which comes
    // at the latest when the program fetches its next message.
    void RedrawSoon();

    virtual VQK_SizeHint GetSizeHint() const { return size_hint_; }
    void SetSizeHint(const VQK_SizeHint& hint) { size_hint_ = hint; }
    virtual std::optional<VQK_ImageLayout> GetImageLayout() const { return {}; }

protected:
    // Joins the nearest container around the window, lays itself out and shows as the window does.
    // Throws when there is no container.
    void Join(platform::WindowHandle window);
    // The window's rectangle in the coordinates of the nodes, which are those of the container's
    // window from its outer corner; and a point of the screen in the same.
    platform::Rect RectInParent() const;
    platform::Point ScreenToParent(platform::Point point) const;
    // Places all nodes for RectInParent. A redraw follows.
    virtual void Relayout() { SetRect(RectInParent()); }
    virtual void BeforeDraw() {}
    // For those who cannot see them.
    virtual void TellTexts(platform::Accessible& object);
    // To be shown every message of the window before it is handled.
    void FollowWindow(uint32_t message, platform::WParam wparam, platform::LParam lparam);

private:
    friend class VQK_Root;
    friend class VQK_RedrawLock;
    friend class VQK_Scene;

    VQK_Root* root_ = nullptr;
    std::shared_ptr<VQK_Scene> scene_;
    VWDX_Node area_node_;
    VWDX_Node content_group_;
    VWDX_Node top_node_; // The content, only where the area is.
    VQK_SizeHint size_hint_;
    platform::WindowHandle own_window_ = 0;
    platform::WindowHandle container_window_ = 0;
};

// While one of these lives, any number of changes in a top-level window cost one frame at its end.
class VQK_RedrawLock {
public:
    explicit VQK_RedrawLock(const VQK_Control& any_in_window) : VQK_RedrawLock(&any_in_window) {}
    explicit VQK_RedrawLock(const VQK_Control* any_in_window); // Null locks nothing.
    ~VQK_RedrawLock() noexcept(false);
    void LeaveDrawing() { draws_ = false; } // Somebody else is going to draw that frame.
    VQK_RedrawLock(const VQK_RedrawLock&) = delete;
    VQK_RedrawLock& operator=(const VQK_RedrawLock&) = delete;

private:
    std::shared_ptr<VQK_Scene> scene_;
    int exceptions_ = std::uncaught_exceptions();
    bool draws_ = true;
};

// The lines that one notch of the wheel scrolls.
int VQK_GetWheelScrollLines();
