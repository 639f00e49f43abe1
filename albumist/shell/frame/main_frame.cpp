#include "albumist/shell/frame/main_frame.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/text.h"
#include "albumist/language/commands.h"
#include "albumist/language/main_window.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/views/main_view.h"
#include "albumist/views/page_view.h"
#include "platform/base/memory.h"
#include "platform/base/path.h"
#include "platform/dialogs/menu_bar.h"

using namespace platform;

namespace {

constexpr std::string_view main_window_group = "Main Window as standalone";
constexpr uintptr_t missing_photos_timer = 1;

void PlaceFirstWindow(WindowCreation& creation) {
    constexpr Size usual = {800, 600};
    constexpr int margin = 10;
    const Rect area = GetWorkArea();
    const bool fits = area.width() > usual.width && area.height() > usual.height;
    const Point centred = {area.left + (area.width() - usual.width) / 2,
                           area.top + (area.height() - usual.height) / 2};
    const Rect place = fits ? MakeRect(centred, usual) : Inflate(area, -margin, -margin);
    creation.x = place.left;
    creation.y = place.top;
    creation.width = place.width();
    creation.height = place.height();
    if (!fits)
        creation.style |= WS_MAXIMIZE;
}

// The screen may be a smaller one than last time.
void KeepInWorkArea(WindowCreation& creation) {
    const Rect area =
        GetWorkArea(MakeRect({creation.x, creation.y}, {creation.width, creation.height}));
    creation.width = std::min(creation.width, area.width());
    creation.height = std::min(creation.height, area.height());
    creation.x = std::clamp(creation.x, area.left, area.right - creation.width);
    creation.y = std::clamp(creation.y, area.top, area.bottom - creation.height);
}

void WarnOfLittleMemory(WindowHandle owner) {
    constexpr uint64_t least_megabytes = 30;
    if (GlobalMemoryStatus().total >> 20 < least_megabytes)
        MessageBox(owner, LoadText(IDS_LITTLE_MEMORY), CWinApp::Get()->name, MB_ICONERROR);
}

void ShowBusyOn(GOD_BusyIndicator* indicator) {
    if (const GOD_Manager* manager = GOD_Manager::Current())
        manager->worker().SetBusyIndicator(indicator);
}

int ColumnsOfCommand(uint32_t command) {
    return command == ID_VIEW_ONE_PAGE ? 0 : static_cast<int>(command - ID_VIEW_ONE_COLUMN) + 1;
}

bool IsAnyButtonDown() {
    return GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 ||
           GetKeyState(VK_MBUTTON) < 0;
}

} // namespace

AB_MainFrame* GetMainFrame() {
    const CWinApp* application = CWinApp::Get();
    return application ? dynamic_cast<AB_MainFrame*>(application->main_window()) : nullptr;
}

const RuntimeClass& AB_MainFrame::GetRuntimeClass() const {
    return RuntimeClassOf<AB_MainFrame>();
}

const MessageMap& AB_MainFrame::GetMessageMap() const {
    using Frame = AB_MainFrame;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &Frame::OnCreate>(),
        OnMessage<WM_CLOSE, &Frame::OnClose>(),
        OnMessage<WM_QUERYENDSESSION, &Frame::OnQueryEndSession>(),
        OnMessage<WM_ENDSESSION, &Frame::OnEndSession>(),
        OnMessage<WM_DESTROY, &Frame::OnDestroy>(),
        OnMessage<WM_SIZE, &Frame::OnSize>(),
        OnMessage<WM_GETMINMAXINFO, &Frame::OnGetMinMaxInfo>(),
        OnMessage<WM_EXITSIZEMOVE, &Frame::OnExitSizeMove>(),
        OnMessage<WM_ACTIVATEAPP, &Frame::OnActivateApp>(),
        OnMessage<WM_TIMER, &Frame::OnTimer>(),
        OnMessage<WM_SETCURSOR, &Frame::OnSetCursor>(),
        OnMessage<WM_SETMESSAGESTRING, &Frame::OnSetMessageString>(),
        OnCommand<&Frame::OnPageRow>(ID_VIEW_PAGE_ROW),
        OnUpdateCommand<&Frame::OnUpdatePageRow>(ID_VIEW_PAGE_ROW),
        OnCommand<&Frame::OnColumns>(ID_VIEW_ONE_PAGE),
        OnUpdateCommand<&Frame::OnUpdateColumns>(ID_VIEW_ONE_PAGE),
        OnCommand<&Frame::OnColumns>(ID_VIEW_ONE_COLUMN, ID_VIEW_FOUR_COLUMNS),
        OnUpdateCommand<&Frame::OnUpdateColumns>(ID_VIEW_ONE_COLUMN, ID_VIEW_FOUR_COLUMNS),
    };
    static const MessageMap map = {entries, &AB_FrameWnd::GetMessageMap()};
    return map;
}

// ---- Its life

// The window goes while the splitter and the status line are still there.
AB_MainFrame::~AB_MainFrame() {
    DestroyNow();
}

void AB_MainFrame::PreCreateWindow(WindowCreation& creation) {
    if (GetAlbumShell().GetPreferences().RestoreWindowPlacement(main_window_group, creation))
        KeepInWorkArea(creation);
    else
        PlaceFirstWindow(creation);
    // It is maximised when it is shown, if it is, and so has a place to return to.
    if (creation.style & WS_MAXIMIZE && CWinApp::Get()->show_command != SW_HIDE)
        CWinApp::Get()->show_command = SW_MAXIMIZE;
    creation.style &= ~WS_MAXIMIZE;
    creation.extended_style |= WS_EX_CONTROLPARENT; // Tab goes round its bars and the pages.
    AB_FrameWnd::PreCreateWindow(creation);
}

int AB_MainFrame::OnCreate(CreateStruct& creation) {
    if (AB_FrameWnd::OnCreate(creation) == -1)
        return -1;
    constexpr unsigned one_text_pane[] = {0};
    status_bar_.Init(*this, GetUIFontDesc());
    if (!status_bar_.Create(window()) || !status_bar_.SetIndicators(one_text_pane))
        return -1;
    WarnOfLittleMemory(window());
    if (!IsCommandEnabled(*CWinApp::Get(), ID_CAMERA_PHOTOS))
        DeleteMenu(GetMenu(window()), ID_CAMERA_PHOTOS, MF_BYCOMMAND);
    ShowBusyOn(this);
    constexpr int between_looks = 1000; // Milliseconds.
    SetTimer(window(), missing_photos_timer, between_looks);
    return 0;
}

bool AB_MainFrame::OnCreateClient(CreateStruct& creation, CCreateContext* context) {
    splitter_.Init(*this);
    if (!splitter_.CreateStatic(window(), 2, 1) ||
        !splitter_.CreateView(splitter_.main_row, 0, RuntimeClassOf<AB_MainView>(), {}, context) ||
        !splitter_.CreateView(splitter_.page_row, 0, RuntimeClassOf<AB_PageView>(), {}, context))
        return false;
    SetWindowExStyle(splitter_, GetWindowExStyle(splitter_) | WS_EX_CONTROLPARENT);
    ModifyStyle(*GetMainView(), 0, WS_TABSTOP);
    MoveWindow(splitter_, MakeRect({}, creation.place.size()), false);
    ShowPageRow(true);
    return true;
}

void AB_MainFrame::InitialUpdateFrame(CDocument& document, bool visible) {
    RecalcLayout(); // The views arrange their pages for the size that they have now.
    AB_FrameWnd::InitialUpdateFrame(document, visible);
    AlbumStatusChanged();
}

void AB_MainFrame::OnClose() {
    if (CommitTyping())
        AB_FrameWnd::OnClose();
}

bool AB_MainFrame::OnQueryEndSession() {
    CommitPendingText();
    AB_AlbumDoc* document = FindAlbumDoc();
    return !document || document->PrepareForEnd();
}

void AB_MainFrame::OnEndSession() {
    OnQueryEndSession();
    if (AB_AlbumDoc* document = FindAlbumDoc())
        document->GiveUpQuestions();
    GetAlbumShell().EndUnanswered();
}

void AB_MainFrame::OnDestroy() {
    ShowBusyOn(nullptr);
    GetAlbumShell().GetPreferences().SaveWindowPlacement(main_window_group, window());
}

void AB_MainFrame::OnActivateApp(bool active) {
    Default();
    if (AB_AlbumDoc* document = FindAlbumDoc(); document && active)
        document->ApplicationActivated();
}

void AB_MainFrame::OnTimer(uintptr_t id) {
    AB_AlbumDoc* document = FindAlbumDoc();
    if (id == missing_photos_timer && document)
        document->LookForMissingPhotos();
    else
        Default();
}

bool AB_MainFrame::PreTranslateMessage(Message& message) {
    // A capture that has outlived its button would keep keys from becoming commands. Space presses
    // a button as the mouse does, which needs it until Space is up, whatever else is let go.
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST && GetCapture() &&
        !IsAnyButtonDown() && GetKeyState(VK_SPACE) >= 0 && message.wparam != VK_SPACE)
        ReleaseCapture();
    return AB_FrameWnd::PreTranslateMessage(message);
}

// ---- The album and its views

AB_AlbumDoc* AB_MainFrame::FindAlbumDoc() const {
    return dynamic_cast<AB_AlbumDoc*>(GetActiveDocument());
}

AB_AlbumDoc& AB_MainFrame::GetActiveAlbumDoc() const {
    AB_AlbumDoc* document = FindAlbumDoc();
    if (!document)
        ThrowAppError("No active album doc");
    return *document;
}

AB_MainView* AB_MainFrame::GetMainView() const {
    return dynamic_cast<AB_MainView*>(FromHandle(splitter_.GetPane(splitter_.main_row, 0)));
}

AB_AlbumView* AB_MainFrame::GetAlbumView() const {
    return GetMainView();
}

CFrameWnd* AB_MainFrame::GetPhotoEditFrame() const {
    if (const CDocument* document = GetActiveDocument())
        for (const CView* view : document->views())
            if (CFrameWnd* frame = Around(*view); frame != this)
                return frame;
    return nullptr;
}

void AB_MainFrame::RefreshAlbumViews() {
    if (AB_AlbumDoc* document = FindAlbumDoc())
        document->RefreshViews();
    else
        UpdateControls();
}

void AB_MainFrame::RepaintAll() {
    for (const CFrameWnd* frame : {static_cast<CFrameWnd*>(this), GetPhotoEditFrame()})
        if (frame)
            RedrawWindow(*frame, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
}

void AB_MainFrame::OnColumns(uint32_t command) {
    if (AB_MainView* view = GetMainView())
        view->SetNumColumns(ColumnsOfCommand(command), true);
}

void AB_MainFrame::OnUpdateColumns(CCmdUI& state) {
    const AB_MainView* view = GetMainView();
    state.Enable();
    state.SetRadio(view && view->GetNumColumns() == ColumnsOfCommand(state.id));
}

// ---- Sizes

void AB_MainFrame::OnSize(uint32_t kind, int width, int height) {
    border_.left = border_.right = 0;
    AB_FrameWnd::OnSize(kind, width, height);
}

// All controls fit. On a small screen two windows still fit side by side, with less room around the
// words.
void AB_MainFrame::OnGetMinMaxInfo(MinMaxInfo& limits) {
    constexpr Size least = {640, 550};
    constexpr int comfortable_width = 760;
    Default();
    const Size screen = GetWorkArea(GetWindowRect(window())).size();
    const int width = std::clamp(screen.width / 2, least.width, comfortable_width);
    limits.minimum_track_size = {std::min(width, screen.width),
                                 std::min(least.height, screen.height)};
}

void AB_MainFrame::OnExitSizeMove() {
    if (AB_MainView* view = GetMainView())
        view->Rearrange();
    AB_FrameWnd::OnExitSizeMove();
}

int AB_MainFrame::PageRowHeight() const {
    return splitter_.GetRowInfo(splitter_.page_row).current;
}

bool AB_MainFrame::ShowPageRow(bool show) {
    const int room = GetClientRect(splitter_).height();
    int height = 0;
    if (!show)
        saved_page_row_ = PageRowHeight();
    else if (const int wanted = std::max(saved_page_row_, usual_page_row); wanted < room)
        height = wanted;
    else if (usual_page_row < room)
        height = usual_page_row;
    const int rest = show ? std::max(0, room - splitter_.SpanOfPageRow(height)) : room;
    splitter_.SetRowInfo(splitter_.main_row, rest, 1);
    splitter_.SetRowInfo(splitter_.page_row, height, 0);
    splitter_.RecalcLayout();
    return height != 0;
}

void AB_MainFrame::OnPageRow() {
    ShowPageRow(PageRowHeight() == 0);
}

void AB_MainFrame::OnUpdatePageRow(CCmdUI& state) {
    const bool shown = PageRowHeight() != 0;
    state.SetCheck(shown);
    state.Enable(shown || GetClientRect(splitter_).height() > usual_page_row);
}

// ---- The status line and the title

void AB_MainFrame::SetStatusOverride(std::string_view text) {
    status_override_ = text;
    AlbumStatusChanged();
}

void AB_MainFrame::AlbumStatusChanged() {
    status_text_ = status_override_;
    std::string news;
    AB_AlbumDoc* document = FindAlbumDoc();
    if (status_text_.empty() && document && !document->album().is_null()) {
        status_text_ = document->GetStatusMessage();
        if (status_text_.empty() && document->printing().IsPrinting())
            status_text_ = GetMessageString(IDS_PRINTING_HINT);
        const AB_AlbumPrinting::PrintResult& printed = document->printing().print_result();
        if (status_text_.empty() && !printed.file.empty() && !printed.failed)
            news =
                UT_SubstituteParams(GetMessageString(IDS_PRINTED_FILE), DisplayPath(printed.file));
        else if (status_text_.empty())
            news = document->step_notice();
        status_text_ += news;
        if (status_text_.empty() && document->printing().IsUnderWay())
            status_text_ = GetMessageString(IDS_PRINTING_HINT);
        if (status_text_.empty())
            status_text_ = GetMessageString(document->HasPhotos() ? IDS_DRAG_PHOTOS_HINT
                                                                  : IDS_ADD_PHOTOS_HINT);
    }
    status_bar_.SetNews(std::move(news));
    SetMessageText(status_text_);
}

LResult AB_MainFrame::OnSetMessageString(WParam id, LParam text) {
    const bool is_idle = id == AFX_IDS_IDLEMESSAGE && !text;
    return AB_FrameWnd::OnSetMessageString(id, is_idle ? AsLParam(status_text_.c_str()) : text);
}

void AB_MainFrame::SetBackgroundBusy(bool busy) {
    busy_ = busy;
    if (GetAncestor(WindowFromPoint(GetCursorPos()), Ancestor::root) == window()) {
        const CursorShape before = SetCursor(busy ? CursorShape::app_starting : CursorShape::arrow);
        // One that says something else, such as a handle's, stays.
        if (before != CursorShape::app_starting && before != CursorShape::arrow)
            SetCursor(before);
    }
    OnUpdateFrameTitle(true);
}

bool AB_MainFrame::OnSetCursor() {
    if (AB_FrameWnd::OnSetCursor())
        return true;
    if (busy_)
        SetCursor(CursorShape::app_starting);
    return busy_;
}

void AB_MainFrame::OnUpdateFrameTitle(bool add_to_title) {
    std::string text = busy_ ? GetMessageString(IDS_BUSY_TITLE) : title_;
    if (const CDocument* document = GetActiveDocument(); document && add_to_title)
        text = document->title() + " - " + text;
    if (GetWindowText(window()) != text)
        SetWindowText(window(), text);
}
