// The bases of the views: a scene that is cut to the client area, with skinned scroll bars where
// the window's style has a bar. The numbers of the bars are the window's own
// (platform/windows/scroll.h).
//
// A view builds its scene below GetViewContent, in client coordinates; what is left there ends with
// the view. A derived view that handles one of the messages below calls the handler here too.
#pragma once

#include "albumist/toolkit/scene/child_window.h"
#include "albumist/toolkit/scene/scroll_bar.h"
#include "platform/classes/scroll_view.h"

// The hit code of a part of the horizontal bar lies this far above that of the vertical one.
constexpr int VQK_horizontal_parts = 5;

// In one byte of a scroll code: that bar does not move.
constexpr uint32_t VQK_bar_stays = 0xFF;

struct VQK_Thumb {
    int offset = 0; // From the end of the first arrow.
    int length = 0;
};
VQK_Thumb VQK_PlaceViewThumb(const platform::ScrollInfo& info, int bar_length, int arrow);

template <class Base>
class VQK_SkinnedView : public VQK_ChildWindow<Base>, public VQK_Scrolled {
public:
    ~VQK_SkinnedView() override;

    VWDX_Node& GetViewContent() { return view_content_; }
    bool IsTrackingScrollBar() const { return TrackedAxis().has_value(); }
    const VQK_ScrollBar& GetScrollBar(VQK_Axis axis) const { return *bars_[size_t(axis)]; }

    // The low byte of `code` is an SB_ code for the horizontal bar, the high byte one for the
    // vertical bar. With `do_scroll` the content moves by itself; else the window is painted anew.
    bool OnScroll(uint32_t code, int position, bool do_scroll = true) override;
    bool OnScrollBy(platform::Size by, bool do_scroll = true) override;
    void OnUpdate(platform::CView* sender, platform::LParam hint,
                  platform::CObject* hint_object) override;

protected:
    using Point = platform::Point;
    struct Steps {
        int line = 0;
        int page = 0;
    };

    // Calls SetScrollBars; as it stands with the bars of the album's views.
    virtual void BuildScrollBars() { SetScrollBars(VQK_view_bar, VQK_tray_bar); }
    void SetScrollBars(const VQK_ScrollBarIds& vertical, const VQK_ScrollBarIds& horizontal);
    virtual Steps GetSteps(VQK_Axis axis) const = 0;
    void LayoutBars(); // After their numbers changed; a redraw is the caller's.
    void Relayout() override;

    const platform::MessageMap& GetMessageMap() const override;
    int OnCreate(platform::CreateStruct& creation); // Attaches it to the root around it.
    void OnNcCalcSize(platform::NcCalcSizeParams& sizes);
    void OnNcPaint();
    int OnNcHitTest(Point point);
    void OnNcMouseMove(int hit_code, Point point);
    void OnNcMouseLeave();
    void OnNcLButtonDown(int hit_code, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnLButtonUp(uint32_t keys, Point point);
    void OnCaptureChanged();
    void OnTimer(uintptr_t id);
    void OnHScroll(uint32_t code, int position, platform::WindowHandle bar);
    void OnVScroll(uint32_t code, int position, platform::WindowHandle bar);

private:
    VQK_ScrollBar& Bar(VQK_Axis axis) { return *bars_[size_t(axis)]; }
    bool HasBar(VQK_Axis axis) const;
    platform::Rect WithoutBars(platform::Rect window) const;
    platform::Rect BarRect(VQK_Axis axis) const;
    std::optional<VQK_Axis> TrackedAxis() const;
    void MoveOnBars(Point on_screen);
    void Scroll(VQK_Axis axis, uint32_t code, int position, bool do_scroll);
    bool MoveBar(VQK_Axis axis, uint32_t code, int position);
    int GetBarPosition(VQK_Axis axis) const override;
    void StepBar(VQK_Axis axis, VQK_ScrollPart part) override;
    void DragBar(VQK_Axis axis, int start, int distance) override;

    std::array<std::optional<VQK_ScrollBar>, 2> bars_; // By axis.
    VWDX_Node view_content_;
    VWDX_Node client_shape_;
    VWDX_Node view_group_; // The content, only where the shape is.
};

extern template class VQK_SkinnedView<platform::CView>;
extern template class VQK_SkinnedView<platform::CScrollView>;

// It sets its bars itself. A line is a tenth of a page.
class VQK_View : public VQK_SkinnedView<platform::CView> {
public:
    static constexpr std::string_view class_name = "VQK_View";
    const platform::RuntimeClass& GetRuntimeClass() const override;

protected:
    Steps GetSteps(VQK_Axis axis) const override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnSize(uint32_t, int, int) { Default(); }
    // Up and down; sideways with Shift, or when there is no other way to go.
    bool OnMouseWheel(uint32_t keys, int turn, Point on_screen);
};

// Its bars come and go by SetScrollSizes.
class VQK_ScrollView : public VQK_SkinnedView<platform::CScrollView> {
public:
    static constexpr std::string_view class_name = "VQK_ScrollView";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    void UpdateBars() override;

protected:
    Steps GetSteps(VQK_Axis axis) const override;
};
