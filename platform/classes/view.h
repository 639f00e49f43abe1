// A window that shows a document. Its document and its frame are known from WM_CREATE on.
#pragma once

#include "platform/classes/document_template.h"
#include "platform/classes/window_object.h"

namespace platform {

class CView : public CWnd {
public:
    static constexpr std::string_view class_name = "CView";

    ~CView() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CView>(); }

    CDocument* GetDocument() const { return document_; }

    virtual void OnInitialUpdate() { OnUpdate(nullptr, 0, nullptr); } // Once for each document.
    virtual void OnUpdate(CView* sender, LParam hint, CObject* hint_object);
    // The frame's commands go to another view from now on, or to this one.
    virtual void OnActivateView(bool activate, CView* now_active, CView* before);

    // By a step of a scroll bar, and by a distance. True when anything moved, which is only so in
    // views that scroll (scroll_view.h).
    virtual bool OnScroll(uint32_t, int, bool = true) { return false; }
    virtual bool OnScrollBy(Size, bool = true) { return false; }

    bool OnCmdMsg(const CommandMessage& command) override;

protected:
    void PreCreateWindow(WindowCreation& creation) override;
    void PostNcDestroy() override;

    virtual void OnDraw(DeviceContext&) {}
    virtual void OnPrepareDC(DeviceContext&) {} // Moves the origin for a scrolled view.

    const MessageMap& GetMessageMap() const override;
    int OnCreate(CreateStruct& creation);
    void OnDestroy();
    void OnPaint();
    LResult OnInitialUpdateMessage(WParam, LParam);

private:
    friend class CDocument;
    CDocument* document_ = nullptr;
};

// Makes the view of a context in a window, which owns it. Throws when that is not possible.
CView& CreateView(const CCreateContext& context, WindowHandle parent, uintptr_t id,
                  const Rect& place = {});

} // namespace platform
