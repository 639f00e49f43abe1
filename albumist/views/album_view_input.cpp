// The view's mouse and keys: it finds the items at a point and lets them decide.
#include "albumist/document/album_doc.h"
#include "albumist/toolkit/look/services.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/drag.h"
#include "albumist/views/handles.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/item_outline.h"
#include "albumist/views/page_arranger.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/view_commands.h"
#include "platform/base/scoped_value.h"
#include "platform/base/text.h"
#include "platform/classes/frame_window.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

// While something is dragged beyond the window's edge, the album scrolls.
constexpr uintptr_t drag_timer = 1;
constexpr uint32_t drag_timer_period = 100;
constexpr int drag_scroll_step = 20;

constexpr int most_hovered_handle_sets = 5;
constexpr int longest_tool_tip = 79;

template <class Item>
Item* FirstOf(const AV_HitItems& items) {
    for (const RC_Ptr<AV_ClickableItem>& hit : items)
        if (Item* item = dynamic_cast<Item*>(hit.get()))
            return item;
    return nullptr;
}

std::optional<uint32_t> ScrollCodeOfKey(uint32_t key) {
    constexpr std::pair<uint32_t, uint32_t> codes[] = {
        {VK_PRIOR, SB_PAGEUP},   {VK_NEXT, SB_PAGEDOWN}, {VK_HOME, SB_TOP},
        {VK_END, SB_BOTTOM},     {VK_LEFT, SB_LINEUP},   {VK_UP, SB_LINEUP},
        {VK_RIGHT, SB_LINEDOWN}, {VK_DOWN, SB_LINEDOWN}};
    for (const auto& [known, code] : codes)
        if (key == known)
            return code;
    return {};
}

std::string CutToolTip(std::string text) {
    size_t end = 0;
    for (int count = 0; count < longest_tool_tip && end < text.size(); ++count)
        NextCharacter(text, end);
    text.resize(end);
    return text;
}

} // namespace

// ---- What lies at a point

AV_HitItems AB_AlbumView::ItemsAt(Point point) const {
    if (!page_manager_)
        return {};
    const ANIM_Lock lock(*this);
    AV_HitItems items;
    for (vwd_node* node : page_manager_->HitTest(point)) {
        AV_ClickableItem* item = AV_FindClickableItem(GetDisplay(), node);
        const auto* selectable = dynamic_cast<AV_SelectableItem*>(item);
        if (item && (!selectable || CanSelect(*selectable)) && item->IsDrawnAt(point))
            items.push_back(item);
    }
    // Handles lie in front of everything, but the person aims at the item.
    if (const auto* seen = FirstOf<AV_TransformableItem>(items))
        std::erase_if(items, [&](const RC_Ptr<AV_ClickableItem>& item) {
            const auto* handle = dynamic_cast<const AV_ViewControl*>(item.get());
            return handle && handle->GivesWayTo(*seen);
        });
    return items;
}

bool AB_AlbumView::IsInClient(Point point) const {
    return GetClientRect(window()).Contains(point);
}

AV_HitItems AB_AlbumView::HitTest(Point point) const {
    const bool is_seen =
        IsInClient(point) && WindowFromPoint(ClientToScreen(window(), point)) == window();
    return is_seen ? ItemsAt(point) : AV_HitItems();
}

AV_Page* AB_AlbumView::FindPageAt(Point point) const {
    return FirstOf<AV_Page>(ItemsAt(point));
}

AV_Photo* AB_AlbumView::FindPhotoAt(Point point) const {
    return FirstOf<AV_Photo>(ItemsAt(point));
}

Point AB_AlbumView::CursorPoint() const {
    return ScreenToClient(window(), GetCursorPos());
}

bool AB_AlbumView::OfferClick(const AV_HitItems& items,
                              const std::function<bool(AV_ClickableItem&)>& takes) {
    for (const RC_Ptr<AV_ClickableItem>& item : items) {
        const ScopedValue offered(clicked_, item);
        if (takes(*item))
            return true;
    }
    return false;
}

// ---- Buttons

void AB_AlbumView::OnLButtonDown(uint32_t keys, Point point) {
    EndDrag(point);
    SetFocus(window());
    if (!page_manager_)
        return;
    const ANIM_Lock lock(*this);
    const bool taken = OfferClick(
        HitTest(point), [&](AV_ClickableItem& item) { return item.OnLButtonDown(keys, point); });
    if (!taken && !(keys & (MK_SHIFT | MK_CONTROL)))
        ClearSelection(true);
    outline_->Hide();
    page_manager_->UpdateLayers();
    Redraw();
}

void AB_AlbumView::OnLButtonUp(uint32_t keys, Point point) {
    const bool was_scrolling = IsTrackingScrollBar();
    VQK_ScrollView::OnLButtonUp(keys, point);
    if (was_scrolling)
        ShowWholePage();
    EndDrag(point);
    FollowMouse(CursorPoint());
}

// Nothing lights up until the button is released, unless an item has done what was asked for.
void AB_AlbumView::OnLButtonDblClk(uint32_t keys, Point point) {
    EndDrag(point);
    double_clicked_ = true;
    if (OfferClick(HitTest(point),
                   [&](AV_ClickableItem& item) { return item.OnLButtonDblClk(keys, point); }))
        EndDrag(point);
}

void AB_AlbumView::OnContextMenu(WindowHandle, Point on_screen) {
    if (IsMouseBusy())
        return;
    Point point = ScreenToClient(window(), on_screen);
    AV_HitItems items = HitTest(point);
    if (on_screen == Point{-1, -1}) { // A key asks for the menu of what was selected last.
        if (selection_.empty())
            return;
        const Rect client = GetClientRect(window());
        point = MiddleOf(*selection_.front());
        point = {std::clamp(point.x, 0, client.right), std::clamp(point.y, 0, client.bottom)};
        items = {selection_.front()};
    }
    const AV_Page* page = FirstOf<AV_Page>(items);
    const ScopedValue<std::optional<UT_Point>> opened(
        clicked_place_, page ? std::optional(page->PixelToPage(point)) : std::nullopt);
    OfferClick(items, [&](AV_ClickableItem& item) { return item.OnContextMenu(point); });
}

// The command is carried out before this returns, while the view still knows what was clicked and
// commands go to it. Those of the menu bar then go where they went before.
void AB_AlbumView::TrackContextMenu(unsigned menu_id, Point point) {
    CFrameWnd& frame = *CFrameWnd::Around(window());
    const CView* active = frame.GetActiveView();
    const WindowHandle active_window = active ? active->window() : 0;
    frame.SetActiveView(this);
    const MenuHandle menu = LoadMenu(menu_id);
    if (!menu)
        throw CResourceException();
    const uint32_t command =
        TrackPopupMenu(GetSubMenu(menu, 0), ClientToScreen(window(), point), frame);
    DestroyMenu(menu);
    if (command)
        frame.SendMessage(WM_COMMAND, command);
    // The program may have been closed meanwhile, and the views with it.
    if (auto* before = dynamic_cast<CView*>(CWnd::FromHandle(active_window)))
        CFrameWnd::Around(*before)->SetActiveView(before, false);
}

// ---- Drags

void AB_AlbumView::BeginDrag(std::unique_ptr<AV_Drag> drag) {
    SetCapture(window());
    drag_ = std::move(drag);
    CheckItems();
    if (drag_->ScrollsAtEdge())
        SetTimer(window(), drag_timer, drag_timer_period);
}

void AB_AlbumView::InterruptDrag() {
    if (drag_)
        drag_->Interrupt();
}

std::unique_ptr<AV_Drag> AB_AlbumView::LetGo() {
    double_clicked_ = false;
    std::unique_ptr<AV_Drag> drag = std::move(drag_);
    if (drag) {
        KillTimer(window(), drag_timer);
        if (GetCapture() == window())
            ReleaseCapture();
        outline_->Hide();
    }
    return drag;
}

// No frame is drawn between the release and the update that shows its result.
void AB_AlbumView::EndDrag(Point point) {
    const ANIM_Lock lock(*this);
    const std::unique_ptr<AV_Drag> drag = LetGo();
    if (!drag)
        return;
    drag->Drop(point);
    if (document().HasPendingChange())
        document().Checkpoint();
    if (const AV_Page* page = drag->leader().GetPage())
        ShowWholePage(page); // It may have been carried there.
    if (page_manager_)
        page_manager_->UpdateLayers();
    Redraw();
}

void AB_AlbumView::CancelDrag() {
    const ANIM_Lock lock(*this);
    const std::unique_ptr<AV_Drag> drag = LetGo();
    if (!drag)
        return;
    drag->Cancel();
    page_manager_->UpdateLayers();
    Redraw();
}

void AB_AlbumView::OnCancelMode() {
    CancelDrag();
    Default();
}

void AB_AlbumView::OnCaptureChanged() {
    if (GetCapture() != window())
        CancelDrag();
    VQK_ScrollView::OnCaptureChanged();
}

void AB_AlbumView::HandleTimer(uintptr_t id) {
    VQK_ScrollView::OnTimer(id);
    if (id != drag_timer || !drag_ || !drag_->ScrollsAtEdge())
        return;
    if (const int mouse = Along(CursorPoint()); mouse < 0)
        ScrollAlong(-drag_scroll_step);
    else if (mouse >= Along(GetClientRect(window()).size()))
        ScrollAlong(drag_scroll_step);
}

// ---- Moves

void AB_AlbumView::OnMouseMove(uint32_t keys, Point point) {
    VQK_ScrollView::OnMouseMove(keys, point);
    // The release of a double click may have gone to a window that it opened.
    double_clicked_ &= (keys & MK_LBUTTON) != 0;
    FollowMouse(point);
}

void AB_AlbumView::OnMouseLeave() {
    if (!IsMouseBusy())
        Hover({}, {});
}

void AB_AlbumView::FollowMouse(Point point) {
    if (!IsMouseBusy())
        return Hover(IsTrackingScrollBar() ? AV_HitItems() : HitTest(point), point);
    if (!drag_)
        return;
    const ANIM_Lock lock(*this);
    drag_->FollowMouse(point);
    page_manager_->UpdateLayers(); // Other items may have been pulled into sight.
    page_manager_->RequestPictures();
    outline_->Show(drag_->FindHighlight(point), AV_ItemOutline::Style::drop_target);
    Redraw();
}

void AB_AlbumView::Hover(AV_HitItems items, Point point) {
    if (!page_manager_ || (items.empty() && hovered_.empty()))
        return;
    const ANIM_Lock lock(*this);
    int handle_sets = 0;
    std::erase_if(items, [&](const RC_Ptr<AV_ClickableItem>& item) {
        return dynamic_cast<AV_ControlManager*>(item.get()) &&
               ++handle_sets > most_hovered_handle_sets;
    });
    // A handle can stand beside its item. It stays while the mouse is on it.
    for (size_t i = 0; i < items.size(); ++i)
        if (AV_ControlManager* set = items[i]->GetControlManager();
            dynamic_cast<AV_ViewControl*>(items[i].get()) &&
            std::ranges::count(items, set, &RC_Ptr<AV_ClickableItem>::get) == 0)
            items.push_back(set);
    if (items != hovered_) {
        for (const RC_Ptr<AV_ClickableItem>& item : std::exchange(hovered_, items))
            if (std::ranges::count(items, item) == 0)
                item->OnMouseLeave();
        RestartToolTip(tool_tip_);
    }
    if (!items.empty())
        TrackMouseEvent(window(), TME_LEAVE);
    outline_->Show(AV_ItemOutline::FindHighlightItem(items, AV_DragKind::none),
                   AV_ItemOutline::Style::hover);
    for (const RC_Ptr<AV_ClickableItem>& item : items)
        item->OnMouseMove(point);
    Redraw();
}

void AB_AlbumView::MarkPageForDrop(const AV_Page* page) {
    if (!page_manager_ || IsMouseBusy())
        return;
    const ANIM_Lock lock(*this);
    Hover({}, {});
    outline_->Show(page, AV_ItemOutline::Style::drop_target);
    Redraw();
}

AV_ControlManager* AB_AlbumView::active_control_manager() const {
    for (const RC_Ptr<AV_ClickableItem>& item : hovered_)
        if (AV_ControlManager* manager = item->GetControlManager())
            return manager;
    return nullptr;
}

void AB_AlbumView::HideOtherControlManagers(const AV_ControlManager* kept) {
    for (const RC_Ptr<AV_ClickableItem>& item : hovered_)
        if (auto* manager = dynamic_cast<AV_ControlManager*>(item.get());
            manager && manager != kept)
            manager->FadeTo(0);
}

void AB_AlbumView::ForgetHoveredItem(AV_ClickableItem& item) {
    std::erase_if(hovered_, [&](const auto& hovered) { return hovered.get() == &item; });
}

// ---- The wheel and the keys

// It scrolls the view under the mouse, whichever has the focus.
bool AB_AlbumView::OnMouseWheel(uint32_t keys, int turn, Point on_screen) {
    constexpr int notch = 120;
    auto* under = dynamic_cast<AB_AlbumView*>(CWnd::FromHandle(WindowFromPoint(on_screen)));
    if (under && under != this)
        return under->OnMouseWheel(keys, turn, on_screen);
    if (!arranger_)
        return true;
    const int step =
        arranger_->SnapsToPages() ? Along(page_) : VQK_GetWheelScrollLines() * Along(line_);
    ScrollAlong(-turn / notch * step);
    return true;
}

void AB_AlbumView::OnKeyDown(uint32_t key, uint32_t, uint32_t) {
    if (key == VK_BACK || key == VK_DELETE) {
        commands_->DeleteSelection();
    } else if (key == VK_ESCAPE) {
        CancelDrag();
        ShowWholePage();
    } else if (const std::optional<uint32_t> code = ScrollCodeOfKey(key)) {
        ScrollByKey(*code);
    }
    Default();
}

void AB_AlbumView::ScrollByKey(uint32_t code) {
    SendMessage(ScrollBar() == SB_VERT ? WM_VSCROLL : WM_HSCROLL, code);
}

// ---- Tool tips and help

void AB_AlbumView::CreateToolTip() {
    tool_tip_ = CreateWindow({.class_name = "tooltips_class32",
                              .style = WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX,
                              .extended_style = WS_EX_NOACTIVATE | WS_EX_TOPMOST,
                              .parent = window()});
    AddTool(tool_tip_, {.flags = TTF_IDISHWND, .window = window(), .id = window()});
}

bool AB_AlbumView::PreTranslateMessage(Message& message) {
    const bool is_mouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
    if (is_mouse && message.window == window())
        ShowMouseToTips(tool_tip_, message);
    return VQK_ScrollView::PreTranslateMessage(message);
}

void AB_AlbumView::OnToolTipText(NotifyHeader& notice) {
    if (notice.id != window() || IsMouseBusy() || clicked_ || IsTrackingScrollBar())
        return;
    for (const RC_Ptr<AV_ClickableItem>& item : HitTest(CursorPoint())) {
        const unsigned id = item->GetToolTipId();
        if (const std::optional<std::string> text = id ? LoadString(id) : item->GetToolTipText()) {
            static_cast<ToolTipText&>(notice).text = CutToolTip(*text);
            return;
        }
    }
}

bool AB_AlbumView::OnHelpInfo() {
    VQK_GetServices().ShowHelp(0, HH_DISPLAY_INDEX);
    return true;
}

uint32_t AB_AlbumView::OnHelpHitTest(Point point) {
    const AV_HitItems items = HitTest(point);
    for (const RC_Ptr<AV_ClickableItem>& item : items)
        if (const uint32_t context = item->GetHelpContext())
            return context;
    return items.empty() ? uint32_t{AV_help_view} : 0;
}
