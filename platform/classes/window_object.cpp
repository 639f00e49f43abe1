#include "platform/classes/window_object.h"

#include <algorithm>
#include <utility>

#include "platform/classes/exception.h"
#include "platform/classes/menu_object.h"
#include "platform/classes/thread.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/dialogs.h"

namespace platform {

// Between a window and its object; each may end first.
struct CWnd::Link {
    CWnd* object = nullptr;
    std::shared_ptr<CWnd> owned; // When the window keeps the object.
};

namespace {

constexpr std::string_view object_property = "CWnd";

bool IsAboutChild(uint32_t message) {
    return (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC) ||
           message == WM_DRAWITEM || message == WM_MEASUREITEM || message == WM_DELETEITEM ||
           message == WM_HSCROLL || message == WM_VSCROLL;
}

// The control that such a message is about.
WindowHandle ChildOf(WindowHandle parent, uint32_t message, WParam wparam, LParam lparam) {
    const bool by_id =
        message == WM_DRAWITEM || message == WM_MEASUREITEM || message == WM_DELETEITEM;
    return by_id ? GetDlgItem(parent, wparam) : static_cast<WindowHandle>(lparam);
}

} // namespace

CWnd::~CWnd() {
    if (!link_)
        return;
    CWinThread::Current().ForgetWindow(*this);
    link_->object = nullptr;
    if (IsWindow(window_)) {
        RemoveProp(window_, object_property);
        DestroyWindow(window_);
    }
}

CWnd* CWnd::FromHandle(WindowHandle window) {
    return GetPropAs<CWnd*>(window, object_property);
}

WindowProcedure CWnd::MakeProcedure() {
    link_ = std::make_shared<Link>();
    link_->object = this;
    return [link = link_](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
        const std::shared_ptr<CWnd> kept = link->owned; // Up to the end of this message.
        return link->object ? link->object->Receive(window, message, wparam, lparam)
                            : CallNextProcedure(window, message, wparam, lparam);
    };
}

void CWnd::Attach(WindowHandle window) {
    window_ = window;
    SetProp(window, object_property, this);
}

bool CWnd::Create(WindowCreation creation) {
    PreCreateWindow(creation);
    creation.procedure = MakeProcedure();
    return CreateWindow(creation) != 0;
}

bool CWnd::SubclassWindow(WindowHandle window) {
    if (!IsWindow(window) || window_)
        return false;
    Attach(window);
    PreSubclassWindow();
    AddProcedure(window, MakeProcedure());
    return true;
}

bool CWnd::SubclassDlgItem(uintptr_t id, WindowHandle parent) {
    return SubclassWindow(GetDlgItem(parent, id));
}

void CWnd::GiveToWindow(std::unique_ptr<CWnd> object) {
    if (object && object->window_) {
        const std::shared_ptr<Link> link = object->link_;
        link->owned = std::move(object);
    }
}

void CWnd::DestroyNow() {
    DestroyWindow(window_);
}

// ---- Messages

LResult CWnd::Receive(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    if (!window_)
        Attach(window);
    const std::shared_ptr<Link> link = link_;
    const Message before = std::exchange(
        current_, {.window = window, .message = message, .wparam = wparam, .lparam = lparam});
    LResult result = 0;
    try {
        result = WindowProc(message, wparam, lparam);
    } catch (CException& error) {
        result = CWinThread::Current().ProcessWndProcException(error, current_);
    } catch (const std::bad_alloc&) {
        CMemoryException error;
        result = CWinThread::Current().ProcessWndProcException(error, current_);
    } catch (const std::exception& other) {
        CInternalException error(other.what());
        result = CWinThread::Current().ProcessWndProcException(error, current_);
    }
    if (!link->object)
        return result; // It ended meanwhile.
    current_ = before;
    if (message == WM_NCDESTROY) {
        CWinThread::Current().ForgetWindow(*this);
        RemoveProp(window, object_property);
        link->object = nullptr;
        link_.reset();
        window_ = 0;
        tool_tips_ = 0;
        tools_.clear();
        PostNcDestroy();
        link->owned.reset();
    }
    return result;
}

LResult CWnd::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    LResult result = 0;
    if (message == WM_COMMAND && HandleCommand(wparam, lparam))
        return 1;
    if (message == WM_NOTIFY && HandleNotice(wparam, lparam, result))
        return result;
    if (HandleByMap(message, wparam, lparam, result))
        return result;
    return DefWindowProc(message, wparam, lparam);
}

LResult CWnd::DefWindowProc(uint32_t message, WParam wparam, LParam lparam) {
    LResult result = 0;
    if (IsAboutChild(message) && Reflect(message, wparam, lparam, result))
        return result;
    return CallNextProcedure(window_, message, wparam, lparam);
}

LResult CWnd::Default() {
    return DefWindowProc(current_.message, current_.wparam, current_.lparam);
}

bool CWnd::HandleByMap(uint32_t message, WParam wparam, LParam lparam, LResult& result) {
    for (const MessageMap* map = &GetMessageMap(); map; map = map->base)
        for (const MessageEntry& entry : map->entries)
            if ((entry.kind == MessageKind::message && entry.number == message) ||
                (entry.registered && *entry.registered == message))
                return entry.call(*this, {.wparam = wparam, .lparam = lparam}, result);
    return false;
}

bool CWnd::Reflect(uint32_t message, WParam wparam, LParam lparam, LResult& result) {
    if (message == WM_DRAWITEM || message == WM_MEASUREITEM)
        if (CMenu::AnswerOwnerDraw(message, lparam))
            return result = 1, true;
    CWnd* child = FromHandle(ChildOf(window_, message, wparam, lparam));
    return child && child != this && child->OnChildNotify(message, wparam, lparam, result);
}

bool CWnd::OnChildNotify(uint32_t message, WParam wparam, LParam lparam, LResult& result) {
    if (message == WM_COMMAND)
        return CCmdTarget::OnCmdMsg({.kind = MessageKind::reflected_control,
                                     .id = LowWord(wparam),
                                     .notice = HighWord(wparam),
                                     .result = &result});
    if (message == WM_NOTIFY) {
        auto* header = FromLParam<NotifyHeader>(lparam);
        return CCmdTarget::OnCmdMsg({.kind = MessageKind::reflected_notice,
                                     .id = static_cast<uint32_t>(header->id),
                                     .notice = header->code,
                                     .header = header,
                                     .result = &result});
    }
    return false;
}

bool CWnd::HandleCommand(WParam wparam, LParam lparam) {
    const uint32_t id = LowWord(wparam);
    const uint32_t notice = HighWord(wparam);
    if (lparam == 0) // From a menu or a key. It may have become disabled meanwhile.
        return !IsCommandEnabled(*this, id) || OnCmdMsg({.id = id});
    LResult result = 0;
    CWnd* child = FromHandle(static_cast<WindowHandle>(lparam));
    if (child && child->OnChildNotify(WM_COMMAND, wparam, lparam, result))
        return true;
    return OnCmdMsg(
        {.kind = notice ? MessageKind::control : MessageKind::command, .id = id, .notice = notice});
}

bool CWnd::HandleNotice(WParam wparam, LParam lparam, LResult& result) {
    auto* header = FromLParam<NotifyHeader>(lparam);
    CWnd* child = FromHandle(header->window);
    if (child && child != this && child->OnChildNotify(WM_NOTIFY, wparam, lparam, result))
        return true;
    return OnCmdMsg({.kind = MessageKind::notice,
                     .id = static_cast<uint32_t>(header->id),
                     .notice = header->code,
                     .header = header,
                     .result = &result});
}

// ---- Help for controls

void CWnd::UpdateDialogControls(CCmdTarget& target, bool disable_without_handler) {
    for (const WindowHandle control : GetChildren(window_)) {
        const auto id = static_cast<uint32_t>(GetDlgCtrlID(control));
        if (id == 0 || id >= 0xFFFF)
            continue;
        // Only push buttons give commands; other controls are fine without a handler. So are those
        // that somebody else draws: they may be handled where the frame does not ask.
        const bool is_push_button = platform::SendMessage(control, WM_GETDLGCODE) & DLGC_BUTTON &&
                                    (GetWindowStyle(control) & BS_TYPEMASK) <= BS_DEFPUSHBUTTON;
        CControlUI(control, id).DoUpdate(target, disable_without_handler && is_push_button);
    }
}

void CWnd::EnableToolTips() {
    if (!tool_tips_ && window_)
        tool_tips_ = CreateWindow({.class_name = "tooltips_class32",
                                   .style = WS_POPUP,
                                   .extended_style = WS_EX_NOACTIVATE | WS_EX_TOPMOST,
                                   .parent = window_});
}

void CWnd::RelayToToolTips(const Message& message) {
    if (std::find(tools_.begin(), tools_.end(), message.window) == tools_.end()) {
        const ToolInfo tool = {.flags = TTF_IDISHWND, .window = window_, .id = message.window};
        platform::SendMessage(tool_tips_, TTM_ADDTOOL, 0, AsLParam(&tool));
        tools_.push_back(message.window);
    }
    platform::SendMessage(tool_tips_, TTM_RELAYEVENT, 0, AsLParam(&message));
}

bool CWnd::PreTranslateMessage(Message& message) {
    const bool is_mouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
    if (tool_tips_ && is_mouse && message.window != window_)
        RelayToToolTips(message);
    return false;
}

} // namespace platform
