#include "albumist/photoedit/photo_frame.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_view.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/look/services.h"
#include "platform/base/path.h"
#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

using namespace platform;

const RuntimeClass& PV_Frame::GetRuntimeClass() const {
    return RuntimeClassOf<PV_Frame>();
}

const MessageMap& PV_Frame::GetMessageMap() const {
    using Frame = PV_Frame;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &Frame::OnCreate>(),
        OnMessage<WM_CLOSE, &Frame::OnClose>(),
        OnMessage<WM_DESTROY, &Frame::OnDestroy>(),
        OnMessage<WM_ENABLE, &Frame::OnEnable>(),
        OnMessage<WM_SIZE, &Frame::OnSize>(),
        OnMessage<WM_MOVE, &Frame::OnMove>(),
        OnMessage<WM_SIZING, &Frame::OnSizing>(),
        OnMessage<WM_GETMINMAXINFO, &Frame::OnGetMinMaxInfo>(),
        OnMessage<WM_EXITSIZEMOVE, &Frame::OnExitSizeMove>(),
        OnMessage<WM_SETCURSOR, &Frame::OnSetCursor>(),
        OnMessage<WM_HELP, &Frame::OnHelp>(),
        OnMessage<WM_IDLEUPDATECMDUI, &Frame::OnIdleUpdate>(),
        OnMessage<WM_SETMESSAGESTRING, &Frame::OnSetMessageString>(),
        OnCommand<&Frame::RequestClose>(ID_PHOTO_DONE),
        OnCommand<&Frame::OnEscape>(ID_PHOTO_ESCAPE),
        OnCommand<&Frame::OnToggleTools>(ID_PHOTO_TOOLS),
        OnUpdateCommand<&Frame::OnUpdateTools>(ID_PHOTO_TOOLS),
        OnCommand<&Frame::OnHelp>(ID_PHOTO_EDITOR_HELP),
        OnCommand<&Frame::OnHelp>(ID_CONTEXT_HELP),
    };
    static const MessageMap map = {entries, &AB_FrameWnd::GetMessageMap()};
    return map;
}

PV_Frame* PV_Frame::CreatePhotoEditor(WindowHandle owner, AB_AlbumDoc& document,
                                      const ici::Value& photo, bool can_correct) {
    auto frame = std::make_unique<PV_Frame>();
    CCreateContext context = {.new_view_class = &RuntimeClassOf<AB_PhotoView>(),
                              .current_document = &document,
                              .current_frame = frame.get()};
    const Rect around = GetWindowRect(owner); // The view finds its size about this centre.
    if (!frame->Create({.text = DisplayPath(document.photos().PhotoGetImagePath(photo)),
                        .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME,
                        .x = around.left,
                        .y = around.top,
                        .width = around.width(),
                        .height = around.height(),
                        .parent = owner,
                        .id = IDM_PHOTO_EDITOR,
                        .parameter = &context}))
        return nullptr;
    if (!can_correct)
        DeleteMenu(GetMenu(*frame), ID_AUTO_CORRECT, MF_BYCOMMAND);
    frame->owner_ = owner;
    EnableWindow(owner, false);
    frame->RecalcLayout();
    frame->view()->SetPhoto(photo);
    frame->SetActiveView(frame->view(), false);
    frame->view()->OnInitialUpdate();
    if (frame->view()->IsClosing())
        return nullptr;
    frame->SetStatusText(frame->view()->ToolStatusText());
    frame->ActivateFrame(SW_SHOW);
    frame->tool_bar_.UpdateDialogControls(*frame, false);
    frame->PlaceToolBar();
    ShowWindow(frame->tool_bar_, SW_SHOWNA);
    SetFocus(*frame->view());
    PV_Frame* const editor = frame.get();
    GiveToWindow(std::move(frame));
    return editor;
}

AB_PhotoView* PV_Frame::view() const {
    return dynamic_cast<AB_PhotoView*>(FromHandle(GetDlgItem(window(), AFX_IDW_PANE_FIRST)));
}

int PV_Frame::OnCreate(CreateStruct& creation) {
    if (AB_FrameWnd::OnCreate(creation) == -1)
        return -1;
    keys_ = LoadAccelerators(IDA_PHOTO_EDITOR);
    constexpr unsigned message_pane[] = {0};
    status_bar_.Init(*this, GetUIFontDesc());
    const bool made = tool_bar_.CreateBar() && status_bar_.Create(window()) &&
                      status_bar_.SetIndicators(message_pane);
    return made ? 0 : -1;
}

void PV_Frame::RequestClose() {
    PostMessage(window(), WM_CLOSE);
}

void PV_Frame::OnClose() {
    // A dialog would go with the window, and the view may be waiting for its answer.
    close_waits_ = !IsWindowEnabled(window());
    if (close_waits_)
        return;
    ReleaseOwner(); // First, or the desktop would hand the keyboard to another program.
    DestroyWindow(window());
}

// The tools are a window of their own, which a dialog does not stop.
void PV_Frame::OnEnable(bool enabled) {
    Default();
    EnableWindow(tool_bar_, enabled);
    if (enabled && close_waits_)
        RequestClose();
}

void PV_Frame::OnDestroy() {
    ReleaseOwner();
}

void PV_Frame::ReleaseOwner() {
    if (const WindowHandle owner = std::exchange(owner_, 0)) {
        EnableWindow(owner, true);
        SetActiveWindow(owner);
    }
}

// ---- Size and place

Size PV_Frame::Borders() const {
    const Rect outer = GetWindowRect(window());
    const Rect inner = GetWindowRect(*view());
    return {outer.width() - inner.width(), outer.height() - inner.height()};
}

Size PV_Frame::LargestView() const {
    const Rect screen = GetWorkArea(GetWindowRect(window()));
    const Size borders = Borders();
    return {screen.width() - borders.width, screen.height() - borders.height - ToolsHeight()};
}

int PV_Frame::ToolsHeight() const {
    const bool are_hidden = IsWindowVisible(window()) && !IsWindowVisible(tool_bar_);
    return are_hidden ? 0 : GetWindowRect(tool_bar_).height();
}

// The menu bar keeps to one line, and the status line has room for each hint.
int PV_Frame::LeastWidth() const {
    constexpr int menu_bar = 260;
    constexpr int around_hint = 30; // With the grip.
    constexpr unsigned hints[] = {IDS_CROP_KEEPS_SHAPE, IDS_CLICK_TO_ZOOM, IDS_DRAG_OVER_PART,
                                  IDS_NOTHING_TO_ENHANCE, IDS_ENHANCED_ALIKE};
    int width = menu_bar;
    for (const unsigned hint : hints)
        width = std::max(width, CL_TextExtent(status_bar_, LoadText(hint)).width + around_hint);
    return width;
}

void PV_Frame::FitWindowToClient(Size view_size, Size most) {
    constexpr int least_view = PV_Viewport::least_side + 2 * PV_Viewport::margin;
    const Size borders = Borders();
    const auto with_borders = [&](Size size) {
        return Size{size.width + borders.width, size.height + borders.height};
    };
    limits_ = {{LeastWidth(), least_view + borders.height}, with_borders(most)};
    const Rect outer = GetWindowRect(window());
    MoveWindow(window(), PV_ResizedWindow(outer, limits_.Clamp(with_borders(view_size)),
                                          GetWorkArea(outer), ToolsHeight()));
}

void PV_Frame::OnSizing(uint32_t edge, Rect& place) {
    sizing_ = true;
    place = PV_LimitedSizing(place, edge, limits_);
}

void PV_Frame::OnGetMinMaxInfo(MinMaxInfo& limits) {
    Default();
    limits.minimum_track_size = limits_.least;
    limits.maximum_track_size = limits_.most;
}

void PV_Frame::OnExitSizeMove() {
    sizing_ = false;
    view()->RequestDisplayImage();
    AB_FrameWnd::OnExitSizeMove();
}

void PV_Frame::OnSize(uint32_t kind, int width, int height) {
    const VQK_RedrawLock lock(*this);
    AB_FrameWnd::OnSize(kind, width, height);
    PlaceToolBar();
}

void PV_Frame::OnMove() {
    Default();
    PlaceToolBar();
}

void PV_Frame::PlaceToolBar() {
    if (!tool_bar_.window())
        return;
    const Rect outer = GetWindowRect(window());
    const Rect place = PV_ToolBarPlace(outer, GetWindowRect(tool_bar_).size(), GetWorkArea(outer));
    SetWindowPos(tool_bar_, 0, place.left, place.top, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// ---- Tools, help and the status line

// The owner knows whether the program is busy, and then shows that.
bool PV_Frame::OnSetCursor(WindowHandle under, int hit_code, uint32_t message) {
    if (AB_FrameWnd::OnSetCursor())
        return true;
    return owner_ && hit_code == HTCLIENT &&
           platform::SendMessage(owner_, WM_SETCURSOR, under, MakeLong(hit_code, int(message)));
}

void PV_Frame::OnEscape() {
    if (!view()->PutToolDown())
        RequestClose();
}

void PV_Frame::OnToggleTools() {
    PlaceToolBar();
    ShowWindow(tool_bar_, IsWindowVisible(tool_bar_) ? SW_HIDE : SW_SHOWNA);
}

void PV_Frame::OnUpdateTools(CCmdUI& state) {
    state.Enable();
    state.SetCheck(IsWindowVisible(tool_bar_));
}

void PV_Frame::OnHelp() {
    VQK_GetServices().ShowHelp(IDD_PHOTO_TOOLS, HH_HELP_CONTEXT);
}

LResult PV_Frame::OnIdleUpdate(WParam wparam, LParam lparam) {
    if (IsWindowVisible(tool_bar_))
        tool_bar_.UpdateDialogControls(*this, false);
    return OnIdleUpdateCmdUI(wparam, lparam);
}

LResult PV_Frame::OnSetMessageString(WParam id, LParam text) {
    if (text || !view())
        return AB_FrameWnd::OnSetMessageString(id, text);
    const bool is_idle = id == AFX_IDS_IDLEMESSAGE;
    const std::string own =
        is_idle ? view()->ToolStatusText() : view()->CommandPrompt(uint32_t(id));
    return AB_FrameWnd::OnSetMessageString(id, is_idle || !own.empty() ? AsLParam(own.c_str()) : 0);
}
