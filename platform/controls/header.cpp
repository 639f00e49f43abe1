#include "platform/controls/header.h"

#include "platform/controls/theme.h"

namespace platform {
namespace {

constexpr int grip = 4; // How near to an edge the mouse takes it.
constexpr int narrowest = 12;

class Header : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    bool HasItem(WParam index) const { return index < items_.size(); }
    Rect PlaceOf(int index) const;
    int ItemAt(Point point) const;
    int EdgeAt(Point point) const; // The item whose right edge is there.
    LResult Tell(uint32_t code, int item) const;
    void Press(Point point);
    void Drag(Point point);
    void Release(Point point);
    void Paint(DeviceContext& context) override;
    void PaintItem(DeviceContext& context, int index) const;

    std::vector<HeaderItem> items_;
    int pressed_ = -1;
    int sized_ = -1;
    int grabbed_ = 0; // From the sized edge to the mouse.
    int hot_ = -1;
};

LResult Header::Handle(uint32_t message, WParam wparam, LParam lparam) {
    const Point point = PointOf(lparam);
    switch (message) {
    case HDM_GETITEMCOUNT:
        return static_cast<LResult>(items_.size());
    case HDM_INSERTITEM: {
        const size_t index = std::min<size_t>(wparam, items_.size());
        items_.insert(items_.begin() + static_cast<ptrdiff_t>(index),
                      *FromLParam<const HeaderItem>(lparam));
        Redraw();
        return static_cast<LResult>(index);
    }
    case HDM_GETITEM:
        if (HasItem(wparam))
            *FromLParam<HeaderItem>(lparam) = items_[wparam];
        return HasItem(wparam);
    case HDM_SETITEM:
        if (!HasItem(wparam))
            return 0;
        items_[wparam] = *FromLParam<const HeaderItem>(lparam);
        Redraw();
        Tell(HDN_ITEMCHANGED, static_cast<int>(wparam));
        return 1;
    case HDM_GETITEMRECT:
        *FromLParam<Rect>(lparam) = PlaceOf(static_cast<int>(wparam));
        return HasItem(wparam);
    case WM_SETCURSOR:
        if (LowWord(static_cast<uintptr_t>(lparam)) != HTCLIENT ||
            EdgeAt(ScreenToClient(window(), GetCursorPos())) < 0)
            break;
        SetCursor(CursorShape::split_we);
        return 1;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(point);
        return 0;
    case WM_MOUSEMOVE:
        Drag(point);
        return 0;
    case WM_MOUSELEAVE:
        hot_ = -1;
        Redraw();
        return 0;
    case WM_LBUTTONUP:
        Release(point);
        return 0;
    case WM_CAPTURECHANGED:
        pressed_ = sized_ = -1;
        Redraw();
        return 0;
    default:
        break;
    }
    return Control::Handle(message, wparam, lparam);
}

Rect Header::PlaceOf(int index) const {
    if (index < 0 || !HasItem(static_cast<size_t>(index)))
        return {};
    int left = 0;
    for (int i = 0; i < index; i++)
        left += items_[static_cast<size_t>(i)].width;
    return {left, 0, left + items_[static_cast<size_t>(index)].width, client().bottom};
}

int Header::ItemAt(Point point) const {
    for (int i = 0; i < static_cast<int>(items_.size()); i++)
        if (PlaceOf(i).Contains(point))
            return i;
    return -1;
}

int Header::EdgeAt(Point point) const {
    for (int i = static_cast<int>(items_.size()) - 1; i >= 0; i--)
        if (std::abs(point.x - PlaceOf(i).right) <= grip)
            return i;
    return -1;
}

LResult Header::Tell(uint32_t code, int item) const {
    HeaderNotice notice;
    notice.item = item;
    return Notify(code, notice);
}

void Header::Press(Point point) {
    SetCapture(window());
    sized_ = EdgeAt(point);
    if (sized_ >= 0)
        grabbed_ = point.x - PlaceOf(sized_).right;
    else
        pressed_ = ItemAt(point);
    Redraw();
}

void Header::Drag(Point point) {
    if (sized_ >= 0) {
        HeaderItem& item = items_[static_cast<size_t>(sized_)];
        const int width = std::max(point.x - grabbed_ - PlaceOf(sized_).left, narrowest);
        if (std::exchange(item.width, width) != width) {
            Redraw();
            Tell(HDN_ITEMCHANGED, sized_);
        }
    } else if (pressed_ < 0 && hot_ != ItemAt(point)) {
        hot_ = ItemAt(point);
        TrackMouseEvent(window(), TME_LEAVE);
        Redraw();
    }
}

void Header::Release(Point point) {
    const int pressed = pressed_;
    if (GetCapture() == window())
        ReleaseCapture();
    if (pressed >= 0 && ItemAt(point) == pressed)
        Tell(HDN_ITEMCLICK, pressed);
}

void Header::Paint(DeviceContext& context) {
    CustomDraw draw;
    draw.context = &context;
    draw.rect = client();
    context.SelectFont(font());
    context.SetTransparent(true);
    const LResult answer = Notify(NM_CUSTOMDRAW, draw);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    context.FillRect(client(), GetTheme().face);
    for (int i = 0; i < static_cast<int>(items_.size()); i++) {
        draw.stage = CDDS_ITEMPREPAINT;
        draw.item = static_cast<uintptr_t>(i);
        draw.rect = PlaceOf(i);
        draw.state = i == pressed_ ? CDIS_SELECTED : i == hot_ ? CDIS_HOT : 0;
        if (answer & CDRF_NOTIFYITEMDRAW && Notify(NM_CUSTOMDRAW, draw) & CDRF_SKIPDEFAULT)
            continue;
        PaintItem(context, i);
    }
    const Rect all = client();
    context.FillRect({0, all.bottom - 1, all.right, all.bottom}, GetTheme().line);
}

void Header::PaintItem(DeviceContext& context, int index) const {
    const Theme& theme = GetTheme();
    const HeaderItem& item = items_[static_cast<size_t>(index)];
    const Rect place = PlaceOf(index);
    if (index == pressed_ || index == hot_)
        context.FillRect(place, index == pressed_ ? theme.pressed : theme.hot);
    context.FillRect({place.right - 1, place.top + 4, place.right, place.bottom - 4}, theme.line);
    const uint32_t side = item.format == HDF_RIGHT ? DT_RIGHT : DT_LEFT;
    context.SetTextColor(theme.text);
    context.DrawText(item.text, Inflate(place, -6, 0),
                     side | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

} // namespace

void RegisterHeader() {
    RegisterControl<Header>("SysHeader32");
}

} // namespace platform
