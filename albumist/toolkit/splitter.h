// A window of two panes with a bar between them that can be dragged. It is the container of the
// views in its panes, and a member of its frame.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/scene/child_window.h"
#include "albumist/toolkit/scene/container.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/splitter_window.h"

struct VQK_SplitterLook {
    const VQK_FrameIds* background = &skins::splitter_background;
    const VQK_StateIds* bar = &skins::splitter_bar_pictures;
    int border = 2;
    int bar_width = 6;
};

class VQK_SplitterWnd : public VQK_ChildWindow<platform::CSplitterWnd, VQK_Container> {
public:
    // Before CreateStatic.
    void Init(VQK_Root& root, const VQK_SplitterLook& look = {});
    bool CreateStatic(platform::WindowHandle parent, int rows, int columns,
                      uint32_t style = platform::WS_CHILD | platform::WS_VISIBLE,
                      uintptr_t id = platform::AFX_IDW_PANE_FIRST) override;

    void RecalcLayout() override;

protected:
    void PreSubclassWindow() override { Join(window()); }
    void Relayout() override;
    void OnDrawSplitter(platform::DeviceContext* context, SplitPart part,
                        const platform::Rect& rect) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    bool OnWheel(uint32_t keys, int turn, platform::Point point);

    std::optional<VQK_StateImageSet> bar_;
    std::optional<VQK_FrameSkin> background_;
};
