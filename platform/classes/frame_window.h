// A top-level window around the views of a document: it has the menu, the keys, the bars at its
// edges and the status line, and hands commands to the view that a person works in.
#pragma once

#include "platform/classes/document_template.h"
#include "platform/classes/window_object.h"
#include "platform/dialogs/accelerators.h"

namespace platform {

class CControlBar;
class CView;

constexpr uint32_t default_frame_style =
    WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;

class CFrameWnd : public CWnd {
public:
    static constexpr std::string_view class_name = "CFrameWnd";

    CFrameWnd();
    ~CFrameWnd() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CFrameWnd>(); }

    // Makes the window with the menu, the accelerators and the title of a number.
    bool LoadFrame(unsigned id, uint32_t style = default_frame_style, WindowHandle parent = 0,
                   CCreateContext* context = nullptr);
    // The frame that a window lies in, or null.
    static CFrameWnd* Around(WindowHandle window);

    CDocument* GetActiveDocument() const;
    CView* GetActiveView() const { return active_view_; }
    void SetActiveView(CView* view, bool notify = true);

    // Shows a document for the first time: views get OnInitialUpdate.
    virtual void InitialUpdateFrame(CDocument& document, bool visible);
    virtual void ActivateFrame(int show_command = -1);
    // "document - program", or without the document.
    virtual void OnUpdateFrameTitle(bool add_to_title);

    // Places the bars along the edges and the view, or the splitter, in the rest.
    virtual void RecalcLayout();
    void AddControlBar(CControlBar& bar);
    void RemoveControlBar(CControlBar& bar);
    // With `delay` at the next idle time, together with other changes.
    void ShowControlBar(CControlBar& bar, bool show, bool delay);

    void SetMessageText(std::string_view text);
    void SetMessageText(unsigned id);
    virtual std::string GetMessageString(unsigned id) const; // The first line of a text.

    virtual AcceleratorTable GetDefaultAccelerator() { return accelerators_; }
    bool PreTranslateMessage(Message& message) override;
    bool OnCmdMsg(const CommandMessage& command) override;

    uint32_t prompt_context = 0; // The help about the message box that is open.

protected:
    void PreCreateWindow(WindowCreation& creation) override;
    // Makes the view of the context; other frames put a splitter here.
    virtual bool OnCreateClient(CreateStruct& creation, CCreateContext* context);

    const MessageMap& GetMessageMap() const override;
    int OnCreate(CreateStruct& creation);
    void OnSize(uint32_t kind, int width, int height);
    void OnClose();
    void OnActivate(uint32_t kind, WindowHandle other);
    void OnSetFocus(WindowHandle before);
    void OnInitMenuPopup(MenuHandle menu, int position);
    void OnMenuSelect(uint32_t item, uint32_t flags, MenuHandle menu);
    LResult OnSetMessageString(WParam wparam, LParam lparam);
    LResult OnIdleUpdateCmdUI(WParam wparam, LParam lparam);

    std::string title_;          // Its own, without the document.
    Rect border_ = {0, 0, 0, 0}; // What stays free at each edge.

private:
    AcceleratorTable accelerators_;
    CView* active_view_ = nullptr;
    WindowHandle left_focus_ = 0;    // What had the focus when another window became active.
    std::vector<CControlBar*> bars_; // The first one is outermost.
    unsigned last_message_ = 0;
    bool arranging_ = false;
    bool arrange_when_idle_ = false;
};

} // namespace platform
