#include "albumist/toolkit/lists/image_category_list.h"

#include "platform/controls/calls.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

constexpr std::string_view category_list_class = "VQK_ImageCategoryList";

// A blank at its beginning only puts it before all others.
std::string ShownName(const VQK_ImageCategory& category) {
    return category.name.substr(category.name.starts_with(' ') ? 1 : 0);
}

enum CellSlot { cell_badge_slot, cell_thumbnail_slot, cell_frame_slot };

} // namespace

const MessageMap& VQK_ImageCategoryList::GetMessageMap() const {
    using List = VQK_ImageCategoryList;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_ENABLE, &List::OnEnable>(),
        OnMessage<WM_GETOBJECT, &List::OnGetObject>(),
        OnMessage<WM_MOUSEMOVE, &List::OnMouseMove>(),
        OnMessage<WM_MOUSELEAVE, &List::OnMouseLeave>(),
        OnMessage<WM_LBUTTONDOWN, &List::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &List::OnLButtonDown>(),
        OnMessage<WM_LBUTTONUP, &List::OnLButtonUp>(),
        OnMessage<WM_CAPTURECHANGED, &List::OnCaptureChanged>(),
        OnMessage<WM_RBUTTONDOWN, &List::OnRButtonDown>(),
        OnMessage<WM_MOUSEWHEEL, &List::OnMouseWheel>(),
        OnMessage<WM_TIMER, &List::OnTimer>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

// ---- Making it

VQK_ImageCategoryList::HeaderView::HeaderView(const VWDX_Display& display,
                                              const VQK_CategoryListLook& look)
    : arrow(display, *look.arrow, true), name(display), frame(display, *look.header),
      group(VWDX_Node::Group(display, VWD_GROUP_OVER,
                             {arrow.GetNode(), name.GetNode(), frame.GetNode()})) {}

VQK_ImageCategoryList::CellView::CellView(const VWDX_Display& display,
                                          const VQK_CategoryListLook& look)
    : badge(display, *look.badge, false), frame(display, *look.item_frame),
      group(VWDX_Node::Group(display)) {
    group.SetChild(cell_badge_slot, badge.GetNode());
    group.SetChild(cell_frame_slot, frame.GetNode());
}

void VQK_ImageCategoryList::Init(VQK_Root& root, const VQK_FontDesc& font,
                                 const VQK_CategoryListLook& look) {
    Attach(root, true);
    pane_.emplace(*this, *this, *look.frame, *look.bar, look.margin);
    headers_.AddTo(pane_->items());
    cells_.AddTo(pane_->items());
    look_ = look;
    font_ = VQK_CreateFont(font);
}

bool VQK_ImageCategoryList::Create(const Rect& place, WindowHandle parent, uintptr_t id) {
    if (!IsClassRegistered(category_list_class))
        RegisterClass(
            {.name = std::string(category_list_class), .procedure = platform::DefWindowProc});
    if (!CWnd::Create({.class_name = category_list_class,
                       .style = WS_CHILD | WS_VISIBLE,
                       .x = place.left,
                       .y = place.top,
                       .width = place.width(),
                       .height = place.height(),
                       .parent = parent,
                       .id = id}))
        return false;
    PreSubclassWindow();
    return true;
}

void VQK_ImageCategoryList::PreSubclassWindow() {
    SetControlFont(window(), font_);
    Join(window());
}

// ---- Contents

void VQK_ImageCategoryList::Changed() {
    if (IsJoined())
        pane_->LayOutLater();
}

VQK_ImageCategory* VQK_ImageCategoryList::AddCategory(std::string name) {
    Changed();
    return categories_.AddCategory(std::move(name));
}

VQK_CategoryEntry VQK_ImageCategoryList::AddItem(VQK_ImageCategory* category, std::string name,
                                                 std::string data, bool with_badge) {
    Changed();
    return categories_.AddItem(category, {std::move(name), std::move(data), with_badge});
}

void VQK_ImageCategoryList::SetItemImage(VQK_CategoryEntry entry, RC_Ptr<VWDC_Image> picture) {
    entry.item->thumbnail = std::move(picture);
    Changed();
}

void VQK_ImageCategoryList::RemoveItem(VQK_CategoryEntry entry) {
    Forget([&](VQK_CategoryEntry named) {
        return entry.item ? named == entry : named.category == entry.category;
    });
    categories_.Remove(entry);
}

void VQK_ImageCategoryList::RemoveAll() {
    Forget([](VQK_CategoryEntry) { return true; });
    categories_.Clear();
}

// Nothing may go on naming what is removed.
void VQK_ImageCategoryList::Forget(const std::function<bool(VQK_CategoryEntry)>& is_gone) {
    for (VQK_CategoryEntry* record :
         {&selection_, &hovered_, &pressed_, &context_item_, &expanding_})
        if (is_gone(*record))
            *record = {};
    std::erase_if(missing_images_, is_gone);
    Changed();
}

void VQK_ImageCategoryList::SelectItem(VQK_CategoryEntry entry) {
    const VQK_RedrawLock lock(*this);
    selection_ = entry.item ? entry : VQK_CategoryEntry();
    if (selection_ && !entry.category->expanded)
        ToggleCategory(entry.category);
    if (selection_) // The parent, asked for pictures, may have removed it.
        ScrollIntoView(selection_);
    Update();
}

void VQK_ImageCategoryList::ToggleCategory(VQK_ImageCategory* category) {
    if (category->expanded) {
        category->expanded = false;
        return Update();
    }
    missing_images_.clear();
    for (const auto& item : category->items)
        if (!item->thumbnail)
            missing_images_.push_back({category, item.get()});
    expanding_ = {category};
    if (!missing_images_.empty())
        VQK_TellParent(window(), VQK_IMAGES_MISSING);
    if (!std::exchange(expanding_, {}))
        return;
    category->expanded = true;
    if (!category->items.empty())
        ScrollIntoView({category, category->items.front().get()});
    Update();
}

void VQK_ImageCategoryList::OnEnable(bool enabled) {
    if (!enabled) {
        hovered_ = pressed_ = {};
        for (const auto& category : categories_.categories())
            category->expanded = false;
    }
    Update();
}

// ---- Scrolling

int VQK_ImageCategoryList::ScrollRange() const {
    return std::max(categories_.ContentHeight() - visible_height(), 0);
}

void VQK_ImageCategoryList::ScrollBy(int distance) {
    offset_ = std::clamp(offset_ + distance, 0, ScrollRange());
}

// With its header at the top, if both fit.
void VQK_ImageCategoryList::ScrollIntoView(VQK_CategoryEntry entry) {
    const Rect cell = categories_.RectOf(entry);
    if (cell.bottom > offset_ + visible_height() || cell.top < offset_)
        ScrollBy(categories_.RectOf({entry.category}).top - offset_);
    ScrollBy(std::max(cell.bottom - offset_ - visible_height(), 0));
}

int VQK_ImageCategoryList::ThumbLength() const {
    const int track = pane_->track_length();
    return ScrollRange() > 0 ? track * visible_height() / categories_.ContentHeight() : track;
}

void VQK_ImageCategoryList::LayoutScrollBar() {
    const int range = ScrollRange();
    const int64_t room = pane_->track_length() - ThumbLength();
    pane_->bar().SetRestingState(range > 0 && IsWindowEnabled(window()) ? VQK_NORMAL
                                                                        : VQK_DISABLED);
    pane_->bar().Place(pane_->bar_rect(), range > 0 ? static_cast<int>(room * offset_ / range) : 0,
                       ThumbLength());
}

// ---- Its look

void VQK_ImageCategoryList::Relayout() {
    pane_->Place(RectInParent(), true);
    categories_.SetMeasures(pane_->area().width(), 2 * std::abs(font_->height));
    LayOut();
}

void VQK_ImageCategoryList::BeforeDraw() {
    if (pane_->outdated())
        LayOut();
}

void VQK_ImageCategoryList::LayOut() {
    if (!IsJoined())
        return;
    pane_->LaidOut();
    pane_->SetEnabled(IsWindowEnabled(window()));
    ScrollBy(0);
    for (const auto& [entry, rect] : categories_.Between(offset_, offset_ + visible_height())) {
        if (entry.item)
            ShowCell(entry, Move(rect, {0, -offset_}));
        else
            ShowHeader(entry, Move(rect, {0, -offset_}));
    }
    headers_.Finish();
    cells_.Finish();
    LayoutScrollBar();
}

void VQK_ImageCategoryList::Update() {
    LayOut();
    Redraw();
}

VQK_State VQK_ImageCategoryList::StateOf(VQK_CategoryEntry entry) const {
    VQK_State state = VQK_NORMAL;
    if (entry == hovered_ && (!pressed_ || entry == pressed_))
        state = pressed_ ? VQK_PRESSED : VQK_HOVER;
    if (entry.item)
        return VQK_Checked(state, entry == selection_);
    return IsWindowEnabled(window()) ? VQK_Checked(state, entry.category->expanded) : VQK_DISABLED;
}

void VQK_ImageCategoryList::ShowHeader(VQK_CategoryEntry entry, const Rect& rect) {
    HeaderView& view = headers_.Next(look_);
    const VQK_State state = StateOf(entry);
    view.frame.Place(rect);
    view.frame.SetState(state);
    view.arrow.PlaceAligned(rect, VQK_Align::end, VQK_Align::centre);
    view.arrow.SetState(state);
    const bool at_rest = state == VQK_NORMAL || state == VQK_CHECKED;
    const Colour colour = state == VQK_DISABLED ? look_.disabled_text
                          : at_rest             ? look_.text
                                                : look_.hot_text;
    view.name.Set(ShownName(*entry.category), font_, colour, {},
                  {rect.left + look_.margin, rect.top, rect.right, rect.bottom});
}

void VQK_ImageCategoryList::ShowCell(VQK_CategoryEntry entry, const Rect& rect) {
    CellView& view = cells_.Next(look_);
    const Rect inner = Inflate(rect, -look_.item_inset, -look_.item_inset);
    view.frame.Place(rect);
    view.frame.SetState(StateOf(entry));
    view.badge.PlaceAligned(inner, VQK_Align::end, VQK_Align::end);
    view.badge.SetState(entry.item->has_badge ? VQK_NORMAL : VQK_HIDDEN);
    if (VQK_StateImageSet* thumbnail =
            view.thumbnail.Show(view.group, cell_thumbnail_slot, entry.item->thumbnail))
        thumbnail->Place(inner);
}

// The names of the pieces are nowhere to be seen, but whoever does not see the pictures needs them.
LResult VQK_ImageCategoryList::OnGetObject(WParam, LParam object) {
    BeforeDraw();
    const LResult result = Default();
    auto& list = *FromLParam<Accessible>(object);
    list.role = AccessibleRole::list;
    const Rect area =
        Move(pane_->area(), GetWindowRect(window()).corner() - RectInParent().corner());
    for (const auto& [entry, rect] : categories_.Between(offset_, offset_ + visible_height())) {
        Accessible& part = list.parts.emplace_back();
        part.role = AccessibleRole::item;
        part.name = entry.item ? entry.item->name : ShownName(*entry.category);
        part.window = window();
        part.place = Intersect(Move(rect, area.corner() - Point{0, offset_}), area);
        part.enabled = list.enabled;
        if (!entry.item && !entry.category->is_choice)
            part.expanded = entry.category->expanded;
        part.selected = selection_ && entry.category == selection_.category &&
                        (entry.item == selection_.item || entry.category->is_choice);
    }
    return result;
}
