#include "platform/classes/view.h"

#include "platform/classes/exception.h"
#include "platform/classes/frame_window.h"

namespace platform {
namespace {

constexpr std::string_view view_class = "PlatformView";

void RegisterViewClass() {
    static const bool registered =
        RegisterClass({.name = std::string(view_class),
                       .procedure = DefWindowProc,
                       .background = CreateSolidBrush(GetSysColor(COLOR_WINDOW))});
    (void)registered;
}

} // namespace

const MessageMap& CView::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &CView::OnCreate>(),
        OnMessage<WM_DESTROY, &CView::OnDestroy>(),
        OnMessage<WM_PAINT, &CView::OnPaint>(),
        OnMessage<WM_INITIALUPDATE, &CView::OnInitialUpdateMessage>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

CView::~CView() {
    if (document_)
        document_->RemoveView(*this);
}

void CView::PreCreateWindow(WindowCreation& creation) {
    RegisterViewClass();
    if (creation.class_name.empty())
        creation.class_name = view_class;
}

int CView::OnCreate(CreateStruct& creation) {
    const auto* context = static_cast<const CCreateContext*>(creation.parameter);
    if (context && context->current_document)
        context->current_document->AddView(*this);
    return 0;
}

void CView::OnDestroy() {
    CFrameWnd* frame = CFrameWnd::Around(*this);
    if (frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr, false);
    Default();
}

void CView::PostNcDestroy() {
    if (document_)
        document_->RemoveView(*this);
}

void CView::OnUpdate(CView*, LParam, CObject*) {
    InvalidateRect(window());
}

void CView::OnActivateView(bool activate, CView* now_active, CView* before) {
    if (activate && now_active == this && before != this && GetFocus() != window() &&
        !IsChild(window(), GetFocus()))
        SetFocus(window());
}

void CView::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    OnPrepareDC(*paint.context);
    OnDraw(*paint.context);
}

LResult CView::OnInitialUpdateMessage(WParam, LParam) {
    OnInitialUpdate();
    return 0;
}

bool CView::OnCmdMsg(const CommandMessage& command) {
    return CWnd::OnCmdMsg(command) || (document_ && document_->OnCmdMsg(command));
}

CView& CreateView(const CCreateContext& context, WindowHandle parent, uintptr_t id,
                  const Rect& place) {
    std::unique_ptr<CView> view =
        context.new_view_class ? CreateObject<CView>(*context.new_view_class) : nullptr;
    if (!view || !view->Create({.style = WS_CHILD | WS_VISIBLE,
                                .x = place.left,
                                .y = place.top,
                                .width = place.width(),
                                .height = place.height(),
                                .parent = parent,
                                .id = id,
                                .parameter = const_cast<CCreateContext*>(&context)}))
        throw CResourceException();
    CView& made = *view;
    CWnd::GiveToWindow(std::move(view));
    return made;
}

} // namespace platform
