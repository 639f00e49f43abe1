// Bars along the edges of a frame: a status line, or a dialog that stays open. The frame places
// them in the order in which they were made.
#pragma once

#include <span>

#include "platform/classes/window_object.h"

namespace platform {

class CFrameWnd;

using BarStyle = uint32_t;
constexpr BarStyle CBRS_ALIGN_LEFT = 0x1000;
constexpr BarStyle CBRS_ALIGN_TOP = 0x2000;
constexpr BarStyle CBRS_ALIGN_RIGHT = 0x4000;
constexpr BarStyle CBRS_ALIGN_BOTTOM = 0x8000;
// A thin line at that edge of the bar.
constexpr BarStyle CBRS_BORDER_LEFT = 0x0100;
constexpr BarStyle CBRS_BORDER_TOP = 0x0200;
constexpr BarStyle CBRS_BORDER_RIGHT = 0x0400;
constexpr BarStyle CBRS_BORDER_BOTTOM = 0x0800;
constexpr BarStyle CBRS_BOTTOM = CBRS_ALIGN_BOTTOM | CBRS_BORDER_TOP;

class CControlBar : public CWnd {
public:
    uint32_t bar_style() const { return bar_style_; }

    // How large it wants to be; `stretch`: along the whole edge, which is `horizontal` or not.
    virtual Size CalcFixedLayout(bool stretch, bool horizontal) = 0;
    // Brings what the bar shows up to date.
    virtual void OnUpdateCmdUI(CFrameWnd& target, bool disable_without_handler) = 0;

    // For the frame: shown or hidden with the next layout, and its part of the free rectangle.
    void DelayShow(bool show) { shown_later_ = show; }
    void TakePlace(Rect& rest);

protected:
    void JoinFrame(WindowHandle parent, uint32_t style);
    void PostNcDestroy() override;
    // What a bar does not handle is its frame's.
    LResult WindowProc(uint32_t message, WParam wparam, LParam lparam) override;
    void DrawBorders(DeviceContext& context) const;
    CFrameWnd* frame() const { return frame_; }

    const MessageMap& GetMessageMap() const override;
    LResult OnIdleUpdateCmdUI(WParam wparam, LParam lparam);

private:
    uint32_t bar_style_ = 0;
    CFrameWnd* frame_ = nullptr;
    std::optional<bool> shown_later_;
};

class CStatusBar : public CControlBar {
public:
    static constexpr std::string_view class_name = "CStatusBar";

    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CStatusBar>(); }

    bool Create(WindowHandle parent, uint32_t style = WS_CHILD | WS_VISIBLE | CBRS_BOTTOM,
                uintptr_t id = 59393);
    // The parts from left to right. 0 is a part for messages, which takes the free room; another id
    // is a text that an update handler enables.
    bool SetIndicators(std::span<const unsigned> ids);
    void SetPaneText(size_t index, std::string_view text);

    Size CalcFixedLayout(bool stretch, bool horizontal) override;
    void OnUpdateCmdUI(CFrameWnd& target, bool disable_without_handler) override;

protected:
    const MessageMap& GetMessageMap() const override;
    void OnSize(uint32_t kind, int width, int height);

private:
    void PlaceParts();
    struct Pane {
        unsigned id = 0;
        int width = 0;
        std::string text;
    };
    std::vector<Pane> panes_;
};

// A dialog of a template as a bar. Its controls give commands like a menu.
class CDialogBar : public CControlBar {
public:
    static constexpr std::string_view class_name = "CDialogBar";

    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CDialogBar>(); }

    virtual bool Create(WindowHandle parent, unsigned template_id, uint32_t style, uintptr_t id);

    Size CalcFixedLayout(bool stretch, bool horizontal) override;
    void OnUpdateCmdUI(CFrameWnd& target, bool disable_without_handler) override;
    bool PreTranslateMessage(Message& message) override;

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnEraseBackground(DeviceContext& context);

    Size size_; // Of the template.
};

} // namespace platform
