// The view's scene: following the album, placing the pages, scrolling.
#include "albumist/views/album_view.h"

#include "albumist/document/album_doc.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/toolkit/scene/root.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/drag.h"
#include "albumist/views/drop_target.h"
#include "albumist/views/item_outline.h"
#include "albumist/views/page_arranger.h"
#include "albumist/views/page_frame.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/view_commands.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/wait_cursor.h"
#include "platform/controls/tool_tip.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

AV_Binding BindingOf(ASG_Orchestrator* settings) {
    const ASG_Binding binding = settings ? settings->GetBookletBinding() : ASG_Binding::none;
    if (binding == ASG_Binding::none)
        return {};
    return {.bound = true,
            .at_top = ASG_IsBoundTop(binding),
            .spreads = settings->IsDuplexOn() || settings->GetPagesPerSide() != 1};
}

} // namespace

AB_AlbumView::AB_AlbumView()
    : animations_(ANIM_Manager::Shared()), commands_(std::make_unique<AV_ViewCommands>(*this)) {}

// Its window may outlast this part of it, and then comes too late to release the items.
AB_AlbumView::~AB_AlbumView() {
    ReleaseItems();
}

const RuntimeClass& AB_AlbumView::GetRuntimeClass() const {
    return RuntimeClassOf<AB_AlbumView>();
}

const MessageMap& AB_AlbumView::GetMessageMap() const {
    using View = AB_AlbumView;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &View::OnCreate>(),
        OnMessage<WM_DESTROY, &View::OnDestroy>(),
        OnMessage<WM_SIZE, &View::OnSize>(),
        OnMessage<WM_LBUTTONDOWN, &View::OnLButtonDown>(),
        OnMessage<WM_LBUTTONUP, &View::OnLButtonUp>(),
        OnMessage<WM_LBUTTONDBLCLK, &View::OnLButtonDblClk>(),
        OnMessage<WM_MOUSEMOVE, &View::OnMouseMove>(),
        OnMessage<WM_MOUSELEAVE, &View::OnMouseLeave>(),
        OnMessage<WM_MOUSEWHEEL, &View::OnMouseWheel>(),
        OnMessage<WM_CONTEXTMENU, &View::OnContextMenu>(),
        OnMessage<WM_KEYDOWN, &View::OnKeyDown>(),
        OnMessage<WM_TIMER, &View::HandleTimer>(),
        OnMessage<WM_CANCELMODE, &View::OnCancelMode>(),
        OnMessage<WM_CAPTURECHANGED, &View::OnCaptureChanged>(),
        OnMessage<WM_GETOBJECT, &View::OnGetObject>(),
        OnMessage<WM_HELP, &View::OnHelpInfo>(),
        OnMessage<WM_HELPHITTEST, &View::OnHelpHitTest>(),
        OnNotify<&View::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &VQK_ScrollView::GetMessageMap()};
    return map;
}

bool AB_AlbumView::OnCmdMsg(const CommandMessage& command) {
    return commands_->OnCmdMsg(command) || VQK_ScrollView::OnCmdMsg(command);
}

LResult AB_AlbumView::OnGetObject(WParam, LParam object) {
    const LResult result = Default();
    if (const CDocument* shown = GetDocument())
        FromLParam<Accessible>(object)->name = shown->title();
    return result;
}

// Pages and their texts, as the album has them: the scene fades them in and moves them at a time of
// its own, of which nobody who listens would hear.
void AB_AlbumView::TellTexts(Accessible& object) {
    if (!page_manager_)
        return;
    const Rect client = GetClientRect(*this);
    const auto tell = [&](std::string_view text, const Rect& in_scene) {
        const Rect seen =
            Intersect(MakeRect(FromScene(in_scene.corner()), in_scene.size()), client);
        if (text.find_first_not_of(" \n\r") == text.npos || seen.empty())
            return;
        Accessible& label = object.parts.emplace_back();
        label.role = AccessibleRole::label;
        label.name = text;
        label.window = *this;
        label.place = ClientToScreen(*this, seen);
        label.enabled = object.enabled;
    };
    for (const RC_Ptr<AV_Page>& page : page_manager_->pages()) {
        if (!page_manager_->IsInView(*page))
            continue;
        tell(page->frame().name(), page->cell_rect());
        if (GetScrollAxis() == VQK_Axis::vertical) // In the row nobody can read them.
            page->ForEachItem([&](const AV_SelectableItem& item) {
                const ici::Value words = ICI_Fetch(item.GetScriptObject(), "txt"_key);
                if (!dynamic_cast<const AV_TextBlock*>(&item) || !words.is(ici::Kind::String))
                    return;
                const UT_Rect place =
                    item.own_unit_square().Multiply(item.view_matrix()).GetUnitSquareBounds();
                tell(words.text(),
                     {int(place.xmin), int(place.ymin), int(place.xmax), int(place.ymax)});
            });
    }
}

AB_AlbumDoc& AB_AlbumView::document() const {
    return static_cast<AB_AlbumDoc&>(*GetDocument());
}

std::vector<AB_AlbumView*> AB_AlbumView::OtherViews() const {
    std::vector<AB_AlbumView*> others;
    for (CView* view : document().views())
        if (auto* other = dynamic_cast<AB_AlbumView*>(view);
            other && other != this && other->page_manager_)
            others.push_back(other);
    return others;
}

Colour AB_AlbumView::GetBackgroundColour() const {
    return RGB(200, 200, 200);
}

std::unique_ptr<AV_PageArranger> AB_AlbumView::MakeArranger() const {
    return std::make_unique<AV_PageArrangerColumns>(1);
}

// ---- The window's life

void AB_AlbumView::PreCreateWindow(WindowCreation& creation) {
    VQK_ScrollView::PreCreateWindow(creation);
    creation.style |= ScrollBar() == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
}

int AB_AlbumView::OnCreate(CreateStruct& creation) {
    if (const int refusal = VQK_ScrollView::OnCreate(creation))
        return refusal;
    RegisterDragDrop(window(), std::make_shared<AV_DropTarget>(*this));
    CreateToolTip();
    return 0;
}

void AB_AlbumView::OnDestroy() {
    ReleaseItems();
    DestroyWindow(std::exchange(tool_tip_, 0));
    CView::OnDestroy();
}

void AB_AlbumView::OnActivateView(bool activate, CView* now_active, CView* before) {
    if (activate)
        GetAlbumShell().AlbumStatusChanged();
    VQK_ScrollView::OnActivateView(activate, now_active, before);
}

// ---- Following the album

void AB_AlbumView::OnInitialUpdate() {
    SetScrollPos(window(), ScrollBar(), 0, false);
    OnUpdate(nullptr, 0, nullptr);
}

void AB_AlbumView::OnUpdate(CView*, LParam, CObject* hint_object) {
    const auto* looks = dynamic_cast<const AB_NewLooks*>(hint_object);
    if (looks && page_manager_ && !updating_ && !update_missed_)
        return ShowNewLooks(looks->photos);
    update_missed_ = true;
    if (updating_ || !GetDocument() || document().album().is_null())
        return;
    const CWaitCursor wait;
    ANIM_Lock lock(*this);
    const ScopedValue updating(updating_, true);
    BuildScene();
    if (!HasRoom())
        ChangeSelection([this] { FollowAlbumUnseen(); });
    while (HasRoom() && std::exchange(update_missed_, false))
        ChangeSelection([this] { FollowAlbum(); });
    FollowMouse(CursorPoint()); // Something else may lie under it.
    if (animations_->IsAnythingRunning())
        lock.DrawSoon();
    else
        Redraw();
}

void AB_AlbumView::BuildScene() {
    if (!arranger_)
        arranger_ = MakeArranger();
    if (page_manager_)
        return;
    page_manager_ = std::make_unique<AV_PageManager>(*this);
    outline_ = std::make_unique<AV_ItemOutline>(page_manager_->outline_group(), 0);
}

void AB_AlbumView::FollowAlbum() {
    const AV_Items added = page_manager_->Update();
    PlacePages();
    AdoptSelection(added);
    ShowPages(true);
    animations_->SetRoot(&GetRoot().GetNode());
    page_manager_->AnimateChanges(added, true);
    outline_->Hide();
}

void AB_AlbumView::ShowNewLooks(const ici::Value& photos) {
    ANIM_Lock lock(*this);
    {
        const ScopedValue reading_the_album(updating_, true);
        page_manager_->ShowNewLooks(photos);
    }
    page_manager_->RequestPictures();
    CatchUp();
    lock.DrawSoon();
}

void AB_AlbumView::CatchUp() {
    if (update_missed_)
        OnUpdate(nullptr, 0, nullptr);
}

// Nothing is read or drawn, and that update is still to come. But what has left the album must not
// stay selected, and the other views scroll this one to pages that are new.
void AB_AlbumView::FollowAlbumUnseen() {
    const AV_Items added = page_manager_->Update();
    if (room_ != Size())
        PlacePages();
    AdoptSelection(added);
}

// The album's objects stay selected, and so are their next items.
void AB_AlbumView::ReleaseItems() {
    if (!page_manager_)
        return;
    const ANIM_Lock lock(*this);
    CancelDrag();
    selection_changed_ = !std::exchange(selection_, {}).empty();
    DetachScene();
}

void AB_AlbumView::DetachScene() {
    animations_->SetRoot(nullptr);
    clicked_ = nullptr;
    outline_.reset();
    page_manager_.reset();
}

void AB_AlbumView::PictureArrived(AV_SelectableItem& item) {
    // An error may be told while the album is being read; the update then asks for the pictures.
    if (!updating_)
        page_manager_->PictureArrived(item);
}

// ---- Placing the pages

bool AB_AlbumView::HasRoom() const {
    return !GetClientRect(window()).empty();
}

void AB_AlbumView::OnSize() {
    Default();
    if (page_manager_ && update_missed_)
        OnUpdate(nullptr, 0, nullptr);
    else
        Rearrange();
}

void AB_AlbumView::ReplaceArranger() {
    arranger_ = MakeArranger();
}

void AB_AlbumView::ArrangePages(bool request_pictures) {
    if (!page_manager_ || updating_ || !HasRoom() || document().album().is_null())
        return;
    const ANIM_Lock lock(*this);
    PlacePages();
    ShowPages(request_pictures);
    page_manager_->AnimateChanges({}, false);
    outline_->Hide();
    FollowMouse(CursorPoint());
    CatchUp();
    Redraw();
}

// Of one that is almost scrolled away a person sees only what is left over.
const AV_Page* AB_AlbumView::PageAtEdge() const {
    const int edge = Along(GetScrollPosition());
    const AV_Page* left_over = nullptr;
    for (const RC_Ptr<AV_Page>& page : page_manager_->pages()) {
        const int start = Along(page->cell_rect().corner());
        const int length = Along(page->cell_rect().size());
        if (start + length <= edge) // Or it has no place yet.
            continue;
        if (start + length / 2 >= edge)
            return page.get();
        if (!left_over)
            left_over = page.get();
    }
    return left_over;
}

// Until somebody scrolls, that is the same one, so that other columns and back show it again.
const AV_Page* AB_AlbumView::PageToKeep() const {
    const bool has_place = kept_page_ && Along(kept_page_->cell_rect().size()) > 0;
    return has_place && Along(GetScrollPosition()) == kept_at_ ? kept_page_ : PageAtEdge();
}

// When the pages get another size, the one at the window's edge stays there. Otherwise the view
// stays where it is, whatever comes and goes before it.
void AB_AlbumView::PlacePages() {
    const std::vector<RC_Ptr<AV_Page>>& pages = page_manager_->pages();
    std::vector<AV_PageSize> sizes;
    for (const RC_Ptr<AV_Page>& page : pages)
        sizes.push_back(page->size());
    if (HasRoom())
        room_ = GetClientRect(window()).size();
    const AV_Arrangement arrangement =
        arranger_->Arrange(sizes, room_, BindingOf(document().settings()));
    const AV_Page* const kept = PageToKeep();
    const Rect before = kept ? kept->cell_rect() : Rect();
    for (size_t i = 0; i < pages.size(); ++i)
        pages[i]->Place(arrangement.cells[i]);

    double position = Along(GetScrollPosition());
    const int page = arranger_->GetPageScrollSize(room_);
    const Rect now = kept ? kept->cell_rect() : Rect();
    const bool resized = kept && (now.size() != before.size() || page != Along(page_));
    if (resized) {
        double into_page = position - Along(before.corner());
        if (2 * into_page < -Along(before.size())) // The album ended before it came to the edge.
            into_page = 0;
        const double scale = double(Along(now.size())) / Along(before.size());
        // What lies before the page does not grow, or it would push that out of sight.
        position = Along(now.corner()) + into_page * (into_page < 0 ? std::min(scale, 1.) : scale);
        if (arranger_->SnapsToPages())
            position = std::round(position / page) * page;
    }
    const int line = std::max(arranger_->GetLineScrollSize(room_), 1);
    SetScrollSizes(arrangement.extent, {page, page}, {line, line});
    SetScrollPos(window(), ScrollBar(), static_cast<int>(std::lround(position)), false);
    LayoutBars();
    kept_page_ = resized || now == before ? kept : nullptr;
    kept_at_ = Along(GetScrollPosition());
}

// The bar stays when there is nothing to scroll, so that the pages keep their size.
void AB_AlbumView::UpdateBars() {
    const int client = Along(GetClientRect(window()).size());
    SetScrollInfo(window(), ScrollBar(),
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_DISABLENOSCROLL,
                   .maximum = std::max({Along(total_), client, 1}) - 1,
                   .page = client},
                  false);
}

void AB_AlbumView::ShowPages(bool request_pictures) {
    scrolled_ = GetScrollPosition();
    page_manager_->ScrollTo(MakeRect(scrolled_, GetClientRect(window()).size()));
    {
        const ScopedValue reading_the_album(updating_, true);
        page_manager_->UpdateNearPages();
    }
    if (drag_ && drag_->IsInterrupted())
        CancelDrag();
    page_manager_->UpdateLayers();
    if (request_pictures)
        page_manager_->RequestPictures();
}

// ---- Scrolling

int AB_AlbumView::ScrollBar() const {
    return GetScrollAxis() == VQK_Axis::vertical ? SB_VERT : SB_HORZ;
}

int AB_AlbumView::Along(Size size) const {
    return ScrollBar() == SB_VERT ? size.height : size.width;
}

bool AB_AlbumView::ScrollAlong(int distance) {
    return OnScrollBy(ScrollBar() == SB_VERT ? Size{0, distance} : Size{distance, 0});
}

bool AB_AlbumView::OnScroll(uint32_t code, int position, bool) {
    const ANIM_Lock lock(*this);
    VQK_ScrollView::OnScroll(code, position, false);
    if (!page_manager_ || !HasRoom() || GetScrollPosition() == scrolled_)
        return false;
    ShowPages(false);
    FollowMouse(CursorPoint()); // Another part of the album has come under it.
    page_manager_->RequestPictures();
    CatchUp();
    Redraw();
    return true;
}

// Where pages are seen one at a time, none stays half in sight: the next update would move it.
void AB_AlbumView::ShowWholePage(const AV_Page* page) {
    if (!page_manager_ || !arranger_->SnapsToPages() || Along(page_) <= 0)
        return;
    const int screen = Along(page_);
    const int before =
        page ? page_manager_->GetPageNumber(page) - 1 : (Along(scrolled_) + screen / 2) / screen;
    ScrollAlong(before * screen - Along(scrolled_));
}

bool AB_AlbumView::ScrollToPage(int number) {
    const AV_Page* page = page_manager_ ? page_manager_->GetPage(number) : nullptr;
    if (!page || page_manager_->IsPageFullyVisible(*page))
        return false;
    int start = Along(page->cell_rect().corner());
    if (const int screen = Along(page_); arranger_->SnapsToPages())
        start = (number - 1) * screen;
    return ScrollAlong(start - Along(GetScrollPosition()));
}

Point AB_AlbumView::MiddleOf(const AV_SelectableItem& item) const {
    const UT_Point middle =
        item.view_matrix().Transform(item.GetUnitSquareMatrix().Transform({0.5, 0.5}));
    return FromScene({static_cast<int>(middle.x), static_cast<int>(middle.y)});
}

// The middle of an item, from that of the window.
int AB_AlbumView::DistanceOf(const AV_SelectableItem& item) const {
    return Along(MiddleOf(item)) - Along(GetClientRect(window()).size()) / 2;
}

// One has its middle in the other.
bool AB_AlbumView::IsInSight(const AV_SelectableItem& item) const {
    const UT_Rect bounds =
        item.GetUnitSquareMatrix().Multiply(item.view_matrix()).GetUnitSquareBounds();
    const Size size = {static_cast<int>(bounds.Width()), static_cast<int>(bounds.Height())};
    const int larger = std::max(Along(size), Along(GetClientRect(window()).size()));
    return page_manager_->IsInView(*item.GetPage()) && std::abs(DistanceOf(item)) < larger / 2;
}

void AB_AlbumView::ShowOneOf(std::span<const ici::Value> objects) {
    AV_Items items;
    for (const ici::Value& object : objects)
        if (AV_SelectableItem* item = FindPageItem(object))
            items.emplace_back(item);
    if (items.empty() || IsMouseBusy() ||
        std::ranges::any_of(items, [&](const auto& item) { return IsInSight(*item); }))
        return;
    const AV_SelectableItem& first = *items.front();
    ScrollToPage(page_manager_->GetPageNumber(first.GetPage()));
    if (!IsInSight(first)) // The page is larger than the window.
        ScrollAlong(DistanceOf(first));
}

// The view gets the keys, so that the page takes what is typed at once.
void AB_AlbumView::ShowNewPage(const ici::Value& page) {
    AV_SelectableItem* item = FindPageItem(page);
    if (!item)
        return;
    SetFocus(window());
    SelectItem(item, true);
    const int number = page_manager_->GetPageNumber(item->GetPage());
    ScrollToPage(number);
    for (AB_AlbumView* other : OtherViews())
        other->ScrollToPage(number);
}
