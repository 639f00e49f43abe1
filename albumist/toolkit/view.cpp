#include "albumist/toolkit/view.h"

#include <climits>

#include "albumist/foundation/exception.h"
#include "albumist/toolkit/scene/root.h"

using namespace platform;

namespace {

constexpr VQK_Axis both_axes[] = {VQK_Axis::vertical, VQK_Axis::horizontal};

template <class T>
T Along(VQK_Axis axis, T horizontal, T vertical) {
    return axis == VQK_Axis::vertical ? vertical : horizontal;
}

int SystemBar(VQK_Axis axis) {
    return Along(axis, SB_HORZ, SB_VERT);
}

int ArrowLength(VQK_Axis axis) {
    return Along(axis, system_metrics.scroll_width, system_metrics.scroll_height);
}

int PartOffset(VQK_Axis axis) {
    return Along(axis, VQK_horizontal_parts, 0);
}

// The parts stand in the order of their codes, from SB_LINEUP to SB_PAGEDOWN.
uint32_t ScrollCodeOf(VQK_ScrollPart part) {
    return static_cast<uint32_t>(part - VQK_LINE_BACK);
}

} // namespace

VQK_Thumb VQK_PlaceViewThumb(const ScrollInfo& info, int bar_length, int arrow) {
    const int64_t track = std::max(bar_length - 2 * arrow, 1);
    const int64_t range =
        info.maximum > info.minimum ? int64_t{info.maximum} - info.minimum : track;
    const int64_t shortest = arrow / 2;
    const int64_t offset =
        std::min(track * info.position / range, bar_length - 2 * arrow - shortest);
    return {static_cast<int>(offset),
            static_cast<int>(std::max(track * info.page / range + 1, shortest))};
}

template <class Base>
VQK_SkinnedView<Base>::~VQK_SkinnedView() {
    view_content_.DestroySubtree();
}

template <class Base>
const MessageMap& VQK_SkinnedView<Base>::GetMessageMap() const {
    using View = VQK_SkinnedView;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &View::OnCreate>(),
        OnMessage<WM_NCCALCSIZE, &View::OnNcCalcSize>(),
        OnMessage<WM_NCPAINT, &View::OnNcPaint>(),
        OnMessage<WM_NCHITTEST, &View::OnNcHitTest>(),
        OnMessage<WM_NCMOUSEMOVE, &View::OnNcMouseMove>(),
        OnMessage<WM_NCMOUSELEAVE, &View::OnNcMouseLeave>(),
        OnMessage<WM_NCLBUTTONDOWN, &View::OnNcLButtonDown>(),
        OnMessage<WM_NCLBUTTONDBLCLK, &View::OnNcLButtonDown>(),
        OnMessage<WM_MOUSEMOVE, &View::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &View::OnLButtonUp>(),
        OnMessage<WM_CAPTURECHANGED, &View::OnCaptureChanged>(),
        OnMessage<WM_TIMER, &View::OnTimer>(),
        OnMessage<WM_HSCROLL, &View::OnHScroll>(),
        OnMessage<WM_VSCROLL, &View::OnVScroll>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow<Base>::GetMessageMap()};
    return map;
}

// ---- The scene

template <class Base>
int VQK_SkinnedView<Base>::OnCreate(CreateStruct& creation) {
    VQK_Root* root = VQK_FindAround<VQK_Root>(this->window());
    if (!root)
        ThrowAppError("A skinned view lies in no skinned window.");
    // What a view shows moves all the time, so a picture of it would not be worth keeping.
    VQK_Control::Attach(*root, false);
    const VWDX_Display& display = this->GetDisplay();
    view_content_ = VWDX_Node::Group(display);
    client_shape_ = VWDX_Node::Rectangle(display);
    view_group_ = VWDX_Node::Group(display, VWD_GROUP_IN, {view_content_, client_shape_});
    this->GetContent().SetChild(static_cast<int>(bars_.size()), view_group_);
    BuildScrollBars();
    this->Join(this->window());
    return Base::OnCreate(creation);
}

template <class Base>
void VQK_SkinnedView<Base>::SetScrollBars(const VQK_ScrollBarIds& vertical,
                                          const VQK_ScrollBarIds& horizontal) {
    for (const VQK_Axis axis : both_axes) {
        bars_[size_t(axis)].emplace(*this, *this, Along(axis, horizontal, vertical), axis);
        this->GetContent().SetChild(static_cast<int>(axis), Bar(axis).GetNode());
    }
}

template <class Base>
bool VQK_SkinnedView<Base>::HasBar(VQK_Axis axis) const {
    return GetWindowStyle(this->window()) & Along(axis, WS_HSCROLL, WS_VSCROLL);
}

template <class Base>
Rect VQK_SkinnedView<Base>::WithoutBars(Rect window) const {
    if (HasBar(VQK_Axis::vertical))
        window.right = std::max(window.right - system_metrics.scroll_width, window.left);
    if (HasBar(VQK_Axis::horizontal))
        window.bottom = std::max(window.bottom - system_metrics.scroll_height, window.top);
    return window;
}

// The corner between the two belongs to the vertical bar.
template <class Base>
Rect VQK_SkinnedView<Base>::BarRect(VQK_Axis axis) const {
    const Rect all = this->RectInParent();
    const Rect client = WithoutBars(all);
    return Along(axis, Rect{all.left, client.bottom, client.right, all.bottom},
                 Rect{client.right, all.top, all.right, all.bottom});
}

template <class Base>
void VQK_SkinnedView<Base>::OnNcCalcSize(NcCalcSizeParams& sizes) {
    sizes.client = WithoutBars(sizes.client);
}

template <class Base>
void VQK_SkinnedView<Base>::Relayout() {
    const Rect all = this->RectInParent();
    this->SetRect(all);
    client_shape_.Cover(MakeRect({}, WithoutBars(all).size()));
    view_group_.MoveTo(all.corner());
    LayoutBars();
}

template <class Base>
void VQK_SkinnedView<Base>::LayoutBars() {
    for (const VQK_Axis axis : both_axes) {
        if (!this->IsJoined() || !bars_[size_t(axis)])
            continue;
        const Rect rect = BarRect(axis);
        const VQK_Thumb thumb =
            VQK_PlaceViewThumb(GetScrollInfo(this->window(), SystemBar(axis)),
                               Along(axis, rect.width(), rect.height()), ArrowLength(axis));
        Bar(axis).Place(rect, thumb.offset, thumb.length);
        Bar(axis).SetRestingState(HasBar(axis) ? VQK_NORMAL : VQK_HIDDEN);
    }
}

// So the system layer tells that somebody changed the numbers of a bar.
template <class Base>
void VQK_SkinnedView<Base>::OnNcPaint() {
    LayoutBars();
    this->Redraw();
}

template <class Base>
void VQK_SkinnedView<Base>::OnUpdate(CView*, LParam, CObject*) {
    LayoutBars();
    this->Redraw();
}

// ---- Scrolling

template <class Base>
bool VQK_SkinnedView<Base>::MoveBar(VQK_Axis axis, uint32_t code, int position) {
    if (code > SB_BOTTOM || code == SB_THUMBPOSITION)
        return false;
    const int bar = SystemBar(axis);
    const int before = GetScrollPos(this->window(), bar);
    const Steps steps = GetSteps(axis);
    SetScrollPos(this->window(), bar, PositionAfter(code, before, steps.line, steps.page, position),
                 false);
    return GetScrollPos(this->window(), bar) != before;
}

template <class Base>
bool VQK_SkinnedView<Base>::OnScroll(uint32_t code, int position, bool do_scroll) {
    const VQK_RedrawLock lock(*this);
    const bool across = MoveBar(VQK_Axis::horizontal, code & 0xFF, position);
    const bool down = MoveBar(VQK_Axis::vertical, code >> 8, position);
    if ((across || down) && do_scroll) {
        view_content_.MoveTo(
            {-GetScrollPos(this->window(), SB_HORZ), -GetScrollPos(this->window(), SB_VERT)});
    } else if (across || down) {
        InvalidateRect(this->window());
        UpdateWindow(this->window());
    }
    LayoutBars();
    this->Redraw();
    return true;
}

template <class Base>
void VQK_SkinnedView<Base>::Scroll(VQK_Axis axis, uint32_t code, int position, bool do_scroll) {
    OnScroll(Along(axis, VQK_bar_stays << 8 | code, code << 8 | VQK_bar_stays), position,
             do_scroll);
}

template <class Base>
bool VQK_SkinnedView<Base>::OnScrollBy(Size by, bool do_scroll) {
    const VQK_RedrawLock lock(*this);
    for (const VQK_Axis axis : both_axes)
        if (const int distance = Along(axis, by.width, by.height))
            Scroll(axis, SB_THUMBTRACK, GetScrollPos(this->window(), SystemBar(axis)) + distance,
                   do_scroll);
    return true;
}

template <class Base>
void VQK_SkinnedView<Base>::OnHScroll(uint32_t code, int, WindowHandle) {
    Scroll(VQK_Axis::horizontal, code, GetScrollPos(this->window(), SB_HORZ), false);
}

template <class Base>
void VQK_SkinnedView<Base>::OnVScroll(uint32_t code, int, WindowHandle) {
    Scroll(VQK_Axis::vertical, code, GetScrollPos(this->window(), SB_VERT), false);
}

// ---- The mouse on the bars

template <class Base>
int VQK_SkinnedView<Base>::OnNcHitTest(Point point) {
    if (!GetWindowRect(this->window()).Contains(point))
        return HTNOWHERE;
    for (const VQK_Axis axis : both_axes)
        if (const auto& bar = bars_[size_t(axis)])
            if (const auto part = bar->HitPart(this->ScreenToParent(point)); part != VQK_NO_PART)
                return part + PartOffset(axis);
    return HTCLIENT;
}

template <class Base>
std::optional<VQK_Axis> VQK_SkinnedView<Base>::TrackedAxis() const {
    for (const VQK_Axis axis : both_axes)
        if (bars_[size_t(axis)] && GetScrollBar(axis).IsHeld())
            return axis;
    return {};
}

// While a part of one bar is held, the other one stays dark.
template <class Base>
void VQK_SkinnedView<Base>::MoveOnBars(Point on_screen) {
    const std::optional<VQK_Axis> tracked = TrackedAxis();
    for (const VQK_Axis axis : both_axes)
        if (bars_[size_t(axis)] && tracked.value_or(axis) == axis)
            Bar(axis).Move(this->ScreenToParent(on_screen));
}

template <class Base>
void VQK_SkinnedView<Base>::OnNcMouseMove(int, Point point) {
    TrackMouseEvent(this->window(), TME_LEAVE | TME_NONCLIENT);
    MoveOnBars(point);
}

template <class Base>
void VQK_SkinnedView<Base>::OnNcMouseLeave() {
    for (auto& bar : bars_)
        if (bar)
            bar->Leave();
}

template <class Base>
void VQK_SkinnedView<Base>::OnNcLButtonDown(int, Point point) {
    for (auto& bar : bars_)
        if (bar)
            bar->Press(this->window(), this->ScreenToParent(point));
}

template <class Base>
int VQK_SkinnedView<Base>::GetBarPosition(VQK_Axis axis) const {
    return GetScrollPos(this->window(), SystemBar(axis));
}

template <class Base>
void VQK_SkinnedView<Base>::StepBar(VQK_Axis axis, VQK_ScrollPart part) {
    Scroll(axis, ScrollCodeOf(part), 0, true);
}

template <class Base>
void VQK_SkinnedView<Base>::DragBar(VQK_Axis axis, int start, int distance) {
    const Rect bar = BarRect(axis);
    const int track = Along(axis, bar.width(), bar.height()) - 2 * ArrowLength(axis);
    if (track <= 0)
        return;
    const ScrollInfo info = GetScrollInfo(this->window(), SystemBar(axis));
    const int64_t position = distance * (int64_t{info.maximum} - info.minimum) / track + start;
    Scroll(axis, SB_THUMBTRACK, static_cast<int>(std::clamp<int64_t>(position, INT_MIN, INT_MAX)),
           true);
}

template <class Base>
void VQK_SkinnedView<Base>::OnMouseMove(uint32_t, Point point) {
    if (IsTrackingScrollBar())
        MoveOnBars(ClientToScreen(this->window(), point));
    else
        this->Default();
}

template <class Base>
void VQK_SkinnedView<Base>::OnLButtonUp(uint32_t, Point) {
    if (const std::optional<VQK_Axis> axis = TrackedAxis())
        Bar(*axis).Release();
    else
        this->Default();
}

template <class Base>
void VQK_SkinnedView<Base>::OnCaptureChanged() {
    if (const std::optional<VQK_Axis> axis = TrackedAxis())
        Bar(*axis).Release();
    this->Default();
}

template <class Base>
void VQK_SkinnedView<Base>::OnTimer(uintptr_t id) {
    this->Default();
    const std::optional<VQK_Axis> axis = TrackedAxis();
    if (id == VQK_ScrollBar::repeat_timer && axis)
        Bar(*axis).Repeat(this->ScreenToParent(GetCursorPos()));
}

template class VQK_SkinnedView<CView>;
template class VQK_SkinnedView<CScrollView>;

// ---- The two views

const RuntimeClass& VQK_View::GetRuntimeClass() const {
    return RuntimeClassOf<VQK_View>();
}

const MessageMap& VQK_View::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_MOUSEWHEEL, &VQK_View::OnMouseWheel>(),
    };
    static const MessageMap map = {entries, &VQK_SkinnedView::GetMessageMap()};
    return map;
}

bool VQK_View::OnMouseWheel(uint32_t keys, int turn, Point) {
    constexpr int notch = 120;
    const uint32_t style = GetWindowStyle(window());
    if (!(style & (WS_VSCROLL | WS_HSCROLL)))
        return true;
    const bool sideways = style & WS_HSCROLL && (keys & MK_SHIFT || !(style & WS_VSCROLL));
    const VQK_Axis axis = sideways ? VQK_Axis::horizontal : VQK_Axis::vertical;
    const int distance = -turn * VQK_GetWheelScrollLines() * GetSteps(axis).line / notch;
    return OnScrollBy(Along(axis, Size{distance, 0}, Size{0, distance}));
}

VQK_View::Steps VQK_View::GetSteps(VQK_Axis axis) const {
    const int page = GetScrollInfo(window(), SystemBar(axis)).page;
    return {std::max(page / 10, 1), page};
}

const RuntimeClass& VQK_ScrollView::GetRuntimeClass() const {
    return RuntimeClassOf<VQK_ScrollView>();
}

VQK_ScrollView::Steps VQK_ScrollView::GetSteps(VQK_Axis axis) const {
    return Along(axis, Steps{line_.width, page_.width}, Steps{line_.height, page_.height});
}

void VQK_ScrollView::UpdateBars() {
    const VQK_RedrawLock lock(*this);
    CScrollView::UpdateBars();
    LayoutBars();
    Redraw();
}
