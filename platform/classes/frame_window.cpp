#include "platform/classes/frame_window.h"

#include <algorithm>
#include <utility>

#include "platform/base/scoped_value.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/control_bar.h"
#include "platform/classes/view.h"
#include "platform/dialogs/dialogs.h"

namespace platform {

CFrameWnd::CFrameWnd() {
    CWinThread::Current().frames.push_back(this);
}

CFrameWnd::~CFrameWnd() {
    std::erase(CWinThread::Current().frames, this);
}

const MessageMap& CFrameWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &CFrameWnd::OnCreate>(),
        OnMessage<WM_SIZE, &CFrameWnd::OnSize>(),
        OnMessage<WM_CLOSE, &CFrameWnd::OnClose>(),
        OnMessage<WM_ACTIVATE, &CFrameWnd::OnActivate>(),
        OnMessage<WM_SETFOCUS, &CFrameWnd::OnSetFocus>(),
        OnMessage<WM_INITMENUPOPUP, &CFrameWnd::OnInitMenuPopup>(),
        OnMessage<WM_MENUSELECT, &CFrameWnd::OnMenuSelect>(),
        OnMessage<WM_SETMESSAGESTRING, &CFrameWnd::OnSetMessageString>(),
        OnMessage<WM_IDLEUPDATECMDUI, &CFrameWnd::OnIdleUpdateCmdUI>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

// ---- Life

void CFrameWnd::PreCreateWindow(WindowCreation& creation) {
    RegisterFrameClass();
    if (creation.class_name.empty())
        creation.class_name = frame_class;
}

bool CFrameWnd::LoadFrame(unsigned id, uint32_t style, WindowHandle parent,
                          CCreateContext* context) {
    const std::string texts = LoadText(id);
    title_ = texts.substr(0, texts.find('\n'));
    if (const CWinApp* application = CWinApp::Get(); application && title_.empty())
        title_ = application->name;
    accelerators_ = LoadAccelerators(id);
    CCreateContext own;
    if (context)
        context->current_frame = this;
    return Create({.text = title_,
                   .style = style,
                   .x = default_place,
                   .parent = parent,
                   .id = id,
                   .parameter = context ? context : &own});
}

int CFrameWnd::OnCreate(CreateStruct& creation) {
    if (const MenuHandle menu = LoadMenu(static_cast<unsigned>(creation.id)))
        SetMenu(window(), menu);
    SetWindowIcon(window(), LoadIcon(static_cast<unsigned>(creation.id)));
    auto* context = static_cast<CCreateContext*>(creation.parameter);
    if (!OnCreateClient(creation, context))
        return -1;
    SetMessageText(AFX_IDS_IDLEMESSAGE);
    RecalcLayout();
    return 0;
}

bool CFrameWnd::OnCreateClient(CreateStruct&, CCreateContext* context) {
    if (context && context->new_view_class)
        CreateView(*context, window(), AFX_IDW_PANE_FIRST);
    return true;
}

CFrameWnd* CFrameWnd::Around(WindowHandle window) {
    while (window) {
        if (auto* frame = dynamic_cast<CFrameWnd*>(FromHandle(window)))
            return frame;
        window = GetAncestor(window, Ancestor::parent);
        if (window == GetDesktopWindow())
            return nullptr;
    }
    return nullptr;
}

void CFrameWnd::InitialUpdateFrame(CDocument& document, bool visible) {
    if (!active_view_ && !document.views().empty())
        SetActiveView(document.views().front(), false);
    if (visible) {
        SendMessageToDescendants(window(), WM_INITIALUPDATE);
        ActivateFrame();
        if (active_view_)
            active_view_->OnActivateView(true, active_view_, nullptr);
    }
    OnUpdateFrameTitle(true);
}

void CFrameWnd::ActivateFrame(int show_command) {
    CWinApp* application = CWinApp::Get();
    if (show_command < 0 && application && !IsWindowVisible(window()))
        show_command = std::exchange(application->show_command, -1);
    if (show_command < 0)
        show_command = IsIconic(window()) ? SW_RESTORE : SW_SHOW;
    ShowWindow(window(), show_command);
    BringWindowToTop(window());
}

void CFrameWnd::OnClose() {
    CDocument* document = GetActiveDocument();
    if (document && !document->CanCloseFrame(*this))
        return;
    const bool is_last =
        document && std::all_of(document->views().begin(), document->views().end(),
                                [&](const CView* view) { return Around(*view) == this; });
    if (is_last)
        document->OnCloseDocument();
    else
        DestroyNow();
}

// ---- The active view

CDocument* CFrameWnd::GetActiveDocument() const {
    return active_view_ ? active_view_->GetDocument() : nullptr;
}

void CFrameWnd::SetActiveView(CView* view, bool notify) {
    if (view == active_view_)
        return;
    CView* before = std::exchange(active_view_, nullptr);
    if (before && notify)
        before->OnActivateView(false, view, before);
    active_view_ = view;
    if (view && notify)
        view->OnActivateView(true, view, before);
}

void CFrameWnd::OnActivate(uint32_t kind, WindowHandle) {
    if (kind == WA_INACTIVE)
        left_focus_ = GetFocus();
    Default();
    if (active_view_ && kind != WA_INACTIVE)
        active_view_->OnActivateView(true, active_view_, active_view_);
}

// Whoever comes back from a dialog or another program goes on where they were.
void CFrameWnd::OnSetFocus(WindowHandle) {
    const WindowHandle left = std::exchange(left_focus_, 0);
    if (IsChild(window(), left) && IsWindowVisible(left)) {
        if (IsWindowEnabled(left))
            SetFocus(left);
        else // A bar waits for its button.
            platform::SendMessage(GetParent(left), WM_NEXTDLGCTL, left, true);
    }
    if (GetFocus() != window())
        return;
    if (active_view_)
        SetFocus(*active_view_);
    else
        Default();
}

bool CFrameWnd::OnCmdMsg(const CommandMessage& command) {
    if (active_view_ && active_view_->OnCmdMsg(command))
        return true;
    if (CWnd::OnCmdMsg(command))
        return true;
    CWinApp* application = CWinApp::Get();
    return application && application->OnCmdMsg(command);
}

bool CFrameWnd::PreTranslateMessage(Message& message) {
    return CWnd::PreTranslateMessage(message) ||
           TranslateAccelerator(window(), GetDefaultAccelerator(), message);
}

// ---- Menus and the status line

void CFrameWnd::OnInitMenuPopup(MenuHandle menu, int) {
    Default();
    for (int i = 0; i < GetMenuItemCount(menu); i++) {
        const auto item = GetMenuItemInfo(menu, static_cast<uint32_t>(i), MF_BYPOSITION);
        if (!item || item->submenu || item->id == 0 || item->id >= SC_SIZE)
            continue;
        CMenuItemUI state(menu, i, item->id);
        state.DoUpdate(*this, true);
        i = state.position; // Its handler may have made more items.
    }
}

void CFrameWnd::OnMenuSelect(uint32_t item, uint32_t flags, MenuHandle) {
    const bool is_command = flags != 0xFFFF && !(flags & (MF_POPUP | MF_SEPARATOR));
    SetMessageText(is_command ? item : AFX_IDS_IDLEMESSAGE);
}

std::string CFrameWnd::GetMessageString(unsigned id) const {
    const std::string text = LoadText(id);
    return text.substr(0, text.find('\n')); // A tool tip may follow.
}

void CFrameWnd::SetMessageText(std::string_view text) {
    const std::string closed(text);
    SendMessage(WM_SETMESSAGESTRING, 0, AsLParam(closed.c_str()));
}

void CFrameWnd::SetMessageText(unsigned id) {
    SendMessage(WM_SETMESSAGESTRING, id);
}

LResult CFrameWnd::OnSetMessageString(WParam wparam, LParam lparam) {
    const auto id = static_cast<unsigned>(wparam);
    const std::string text = lparam ? FromLParam<const char>(lparam) : GetMessageString(id);
    if (const WindowHandle bar = GetDlgItem(window(), AFX_IDW_STATUS_BAR);
        bar && GetWindowText(bar) != text)
        SetWindowText(bar, text);
    return static_cast<LResult>(std::exchange(last_message_, id));
}

void CFrameWnd::OnUpdateFrameTitle(bool add_to_title) {
    const CDocument* document = GetActiveDocument();
    const std::string text = add_to_title && document ? document->title() + " - " + title_ : title_;
    if (GetWindowText(window()) != text)
        SetWindowText(window(), text);
}

LResult CFrameWnd::OnIdleUpdateCmdUI(WParam, LParam) {
    if (std::exchange(arrange_when_idle_, false))
        RecalcLayout();
    return 0;
}

// ---- Bars

void CFrameWnd::AddControlBar(CControlBar& bar) {
    bars_.push_back(&bar);
}

void CFrameWnd::RemoveControlBar(CControlBar& bar) {
    std::erase(bars_, &bar);
}

void CFrameWnd::ShowControlBar(CControlBar& bar, bool show, bool delay) {
    bar.DelayShow(show);
    if (delay)
        arrange_when_idle_ = true;
    else
        RecalcLayout();
}

void CFrameWnd::RecalcLayout() {
    if (arranging_ || !window())
        return;
    const ScopedValue arranging(arranging_, true);
    Rect rest = GetClientRect(window());
    rest = {rest.left + border_.left, rest.top + border_.top, rest.right - border_.right,
            rest.bottom - border_.bottom};
    for (CControlBar* bar : bars_)
        bar->TakePlace(rest);
    if (const WindowHandle pane = GetDlgItem(window(), AFX_IDW_PANE_FIRST))
        MoveWindow(pane, {rest.left, rest.top, std::max(rest.left, rest.right),
                          std::max(rest.top, rest.bottom)});
}

void CFrameWnd::OnSize(uint32_t kind, int, int) {
    Default();
    if (kind != SIZE_MINIMIZED)
        RecalcLayout();
}

} // namespace platform
