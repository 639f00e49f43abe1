#include "platform/dialogs/menu_popup.h"

#include <algorithm>

#include "platform/base/text.h"

namespace platform {
namespace {

constexpr int edge = 3;       // Around the items.
constexpr int mark_room = 22; // Left of a text, for the check mark,
constexpr int arrow_room = 18;
constexpr int key_gap = 24; // and between a text and its key.
constexpr int separator_height = 7;
constexpr int check_width = 13; // Added to owner-drawn items, which draw their own mark there.

struct ItemText {
    std::string_view label;
    std::string_view key;
};

ItemText SplitText(std::string_view text) {
    const size_t tab = text.find('\t');
    return tab == std::string_view::npos ? ItemText{text, {}}
                                         : ItemText{text.substr(0, tab), text.substr(tab + 1)};
}

int WidthOf(DeviceContext& context, std::string_view text) {
    std::string measured(text);
    Rect rect;
    context.DrawText(measured, rect, DT_SINGLELINE | DT_CALCRECT);
    return rect.width();
}

Size PlainSize(DeviceContext& context, const MenuEntry& item) {
    if (item.state & MF_SEPARATOR)
        return {0, separator_height};
    const ItemText text = SplitText(item.text);
    const int key = text.key.empty() ? 0 : key_gap + WidthOf(context, text.key);
    return {mark_room + WidthOf(context, text.label) + key + arrow_room,
            system_metrics.menu_height + 4};
}

uint32_t DrawState(const MenuEntry& item, bool selected) {
    return (selected ? ODS_SELECTED : 0) | (item.state & MF_CHECKED ? ODS_CHECKED : 0) |
           (item.state & MF_GRAYED ? ODS_GRAYED : 0) |
           (item.state & MF_DISABLED ? ODS_DISABLED : 0) |
           (item.state & MF_DEFAULT ? ODS_DEFAULT : 0);
}

// What the owner knows an item by.
uint32_t OwnerId(const MenuEntry& item) {
    return item.submenu ? static_cast<uint32_t>(item.submenu) : item.id;
}

void DrawTick(DeviceContext& context, Point middle, Colour colour) {
    context.SelectPen({Pen::solid, 2, colour});
    const Point points[] = {middle + Point{-4, 0}, middle + Point{-1, 3}, middle + Point{4, -4}};
    context.Polyline(points);
}

void DrawSubmenuArrow(DeviceContext& context, Point middle, Colour colour) {
    context.SelectPen({Pen::solid, 1, colour});
    const Point points[] = {middle + Point{-1, -3}, middle + Point{2, 0}, middle + Point{-1, 3}};
    context.Polyline(points);
}

} // namespace

Accessible DescribeItem(const MenuEntry& item, WindowHandle shown_in, const Rect& place) {
    Accessible object;
    object.role = item.state & MF_SEPARATOR ? AccessibleRole::separator : AccessibleRole::menu_item;
    SetLabel(object, item.text);
    object.window = shown_in;
    object.place = place;
    object.enabled = item.CanBeChosen();
    object.checked = item.state & MF_CHECKED;
    object.opens = item.submenu != 0;
    return object;
}

MenuPopup::MenuPopup(MenuHandle menu, WindowHandle owner, WindowHandle from)
    : menu_(menu), owner_(owner) {
    static const bool registered = RegisterClass({.name = "#32768", .procedure = DefWindowProc});
    (void)registered;
    items_ = GetMenuItems(menu);
    window_ = CreateWindow(
        {.class_name = "#32768",
         .style = WS_POPUP,
         .extended_style = WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW,
         .parent = from,
         .procedure = [this](WindowHandle, uint32_t message, WParam wparam, LParam lparam) {
             return Handle(message, wparam, lparam);
         }});
    Measure();
}

MenuPopup::~MenuPopup() {
    GrabPointer(window_, false);
    DestroyWindow(window_);
}

void MenuPopup::Measure() {
    const WindowContext context = GetDC(0);
    context->SelectFont(GetMenuFont());
    std::vector<int> heights;
    int width = 40;
    for (const MenuEntry& item : items_) {
        Size size;
        if (item.state & MF_OWNERDRAW) {
            MeasureItem measured = {.type = ODT_MENU, .item = OwnerId(item), .data = item.data};
            SendMessage(owner_, WM_MEASUREITEM, 0, AsLParam(&measured));
            size = {measured.width + check_width, measured.height};
        } else {
            size = PlainSize(*context, item);
        }
        width = std::max(width, size.width);
        heights.push_back(size.height);
    }
    int y = edge;
    for (const int height : heights) {
        places_.push_back({edge, y, edge + width, y + height});
        y += height;
    }
    size_ = {width + 2 * edge, y + edge};
}

void MenuPopup::Show(Rect place) {
    SetWindowPos(window_, HWND_TOPMOST, place.left, place.top, place.width(), place.height(),
                 SWP_NOACTIVATE);
    GrabPointer(window_, true);
    ShowWindow(window_, SW_SHOWNOACTIVATE);
    UpdateWindow(window_);
}

bool MenuPopup::Contains(Point on_screen) const {
    return GetWindowRect(window_).Contains(on_screen);
}

int MenuPopup::ItemAt(Point on_screen) const {
    const Point point = ScreenToClient(window_, on_screen);
    const auto found = std::find_if(places_.begin(), places_.end(),
                                    [&](const Rect& place) { return place.Contains(point); });
    return found == places_.end() ? -1 : static_cast<int>(found - places_.begin());
}

Rect MenuPopup::ItemOnScreen(int position) const {
    return ClientToScreen(window_, places_[static_cast<size_t>(position)]);
}

void MenuPopup::Select(int position) {
    if (position == selected_)
        return;
    const int before = selected_;
    selected_ = position;
    for (const int changed : {before, position}) {
        if (changed < 0)
            continue;
        const size_t index = static_cast<size_t>(changed);
        if (items_[index].state & MF_OWNERDRAW)
            DrawItemOf(*GetDC(window_), changed, ODA_SELECT);
        else
            InvalidateRect(window_, &places_[index]);
    }
    if (position < 0)
        return;
    const MenuEntry& item = items_[static_cast<size_t>(position)];
    const int name = item.submenu ? position : static_cast<int>(item.id);
    SendMessage(owner_, WM_MENUSELECT,
                static_cast<WParam>(MakeLong(name, static_cast<int>(item.state | MF_HILITE))),
                static_cast<LParam>(menu_));
}

int MenuPopup::Neighbour(int from, int step) const {
    const int count = static_cast<int>(items_.size());
    int at = from < 0 && step < 0 ? 0 : from;
    for (int i = 0; i < count; i++) {
        at = (at + step + count) % count;
        if (!(items_[static_cast<size_t>(at)].state & MF_SEPARATOR))
            return at;
    }
    return -1;
}

int MenuPopup::FindMnemonic(char32_t character) const {
    std::string typed;
    AppendCharacter(typed, character);
    for (size_t i = 0; i < items_.size(); i++) {
        const std::string& text = items_[i].text;
        const size_t mark = text.find('&');
        if (mark != std::string::npos && mark + 1 < text.size() &&
            !(items_[i].state & MF_OWNERDRAW) &&
            EqualNoCase(text.substr(mark + 1, CharacterLength(text, mark + 1)), typed))
            return static_cast<int>(i);
    }
    return -1;
}

LResult MenuPopup::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    case WM_GETOBJECT:
        Describe(*FromLParam<Accessible>(lparam));
        return 1;
    default:
        return CallNextProcedure(window_, message, wparam, lparam);
    }
}

void MenuPopup::Describe(Accessible& object) const {
    object.role = AccessibleRole::menu;
    for (int i = 0; i < static_cast<int>(items_.size()); i++) {
        Accessible item = DescribeItem(items_[static_cast<size_t>(i)], window_, ItemOnScreen(i));
        item.selected = item.has_focus = i == selected_;
        object.parts.push_back(std::move(item));
    }
}

void MenuPopup::Paint() {
    const PaintStruct paint = BeginPaint(window_);
    const Rect client = GetClientRect(window_);
    paint.context->FillRect(client, GetSysColor(COLOR_WINDOW));
    paint.context->FrameRect(client, CreateSolidBrush(GetSysColor(COLOR_BTNSHADOW)));
    for (size_t i = 0; i < items_.size(); i++)
        DrawItemOf(*paint.context, static_cast<int>(i), ODA_DRAWENTIRE);
}

void MenuPopup::DrawItemOf(DeviceContext& context, int position, uint32_t action) {
    const MenuEntry& item = items_[static_cast<size_t>(position)];
    const Rect& rect = places_[static_cast<size_t>(position)];
    const int saved = context.SaveDC();
    context.SelectFont(GetMenuFont());
    if (item.state & MF_OWNERDRAW) {
        DrawItem drawn = {.type = ODT_MENU,
                          .item = OwnerId(item),
                          .action = action,
                          .state = DrawState(item, position == selected_),
                          .window = menu_,
                          .context = &context,
                          .rect = rect,
                          .data = item.data};
        SendMessage(owner_, WM_DRAWITEM, 0, AsLParam(&drawn));
    } else {
        DrawPlainItem(context, item, rect, position == selected_);
    }
    context.RestoreDC(saved);
}

void MenuPopup::DrawPlainItem(DeviceContext& context, const MenuEntry& item, const Rect& rect,
                              bool selected) {
    if (item.state & MF_SEPARATOR) {
        const int y = (rect.top + rect.bottom) / 2;
        context.FillRect({rect.left + 4, y, rect.right - 4, y + 1}, GetSysColor(COLOR_BTNFACE));
        return;
    }
    const bool enabled = item.CanBeChosen();
    const Colour colour = GetSysColor(!enabled   ? COLOR_GRAYTEXT
                                      : selected ? COLOR_HIGHLIGHTTEXT
                                                 : COLOR_MENUTEXT);
    if (selected)
        context.FillRect(rect, GetSysColor(enabled ? COLOR_HIGHLIGHT : COLOR_BTNFACE));
    const int middle = (rect.top + rect.bottom) / 2;
    if (item.state & MF_CHECKED)
        DrawTick(context, {rect.left + mark_room / 2, middle}, colour);
    if (item.submenu)
        DrawSubmenuArrow(context, {rect.right - arrow_room / 2, middle}, colour);
    if (item.state & MF_DEFAULT) {
        LogFont bold = *GetMenuFont();
        bold.weight = 700;
        context.SelectFont(CreateFontIndirect(bold));
    }
    context.SetTransparent(true);
    context.SetTextColor(colour);
    const ItemText text = SplitText(item.text);
    const Rect room = {rect.left + mark_room, rect.top, rect.right - arrow_room, rect.bottom};
    context.DrawText(text.label, room, DT_SINGLELINE | DT_VCENTER);
    context.DrawText(text.key, room, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
}

} // namespace platform
