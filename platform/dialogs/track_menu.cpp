#include "platform/dialogs/track_menu.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

#include "platform/base/scoped_value.h"
#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/menu_popup.h"

namespace platform {
namespace {

constexpr uint32_t open_delay = 200; // Before the mouse opens or leaves a menu below an item.
constexpr uintptr_t open_timer = 1;

class MenuTracker {
public:
    MenuTracker(WindowHandle owner, OpenBar* bar)
        : owner_(owner), bar_(bar), start_(GetMessagePos()) {}

    // What was chosen.
    std::optional<MenuEntry> Run(MenuHandle menu, Point point, const Rect& free, bool select_first);

private:
    MenuPopup& top() { return *popups_.back(); }
    bool HasEnded() const { return ended_ || GetCapture() != owner_; }

    void Open(MenuHandle menu, int position, const std::function<Rect(Size)>& place);
    void OpenSubmenu(size_t level);
    void CloseBelow(size_t level);
    void CloseAll();
    void Choose(size_t level, int position);

    void Handle(const Message& message);
    void HandleMouse(const Message& message);
    void FollowMouse();
    void PressMouse(Point point);
    void ReleaseMouse(Point point);
    void PressKey(uint32_t key);
    void TypeCharacter(char32_t character);
    void GoToBarItem(int item);
    std::optional<size_t> LevelAt(Point point) const;

    WindowHandle owner_;
    OpenBar* bar_;
    Point start_; // A press that opened the menu chooses nothing until it moves.
    bool mouse_used_ = false;
    bool ended_ = false;
    std::vector<std::unique_ptr<MenuPopup>> popups_;
    std::optional<MenuEntry> chosen_;
};

thread_local TrackedMenu tracked_menu;

// Below a point, or else above `free` or beside it: whoever lets go of the mouse late would choose
// what lies there.
Rect PlaceMenu(Point point, Size size, const Rect& free) {
    const Rect area = GetWorkArea(point);
    if (point.y + size.height > area.bottom) {
        point.y = std::min(free.top, area.bottom) - size.height;
        if (point.y < area.top) {
            point.y = std::max(area.top, area.bottom - size.height);
            point.x = free.right + size.width <= area.right ? free.right : free.left - size.width;
        }
    }
    point.x = std::max(area.left, std::min(point.x, area.right - size.width));
    return MakeRect({point.x, std::max(area.top, point.y)}, size);
}

Rect PlaceSubmenu(const Rect& item, Size size) {
    const Rect area = GetWorkArea(item.corner());
    Point point = {item.right, item.top - 3};
    if (point.x + size.width > area.right)
        point.x = item.left - size.width;
    point.x = std::max(area.left, point.x);
    point.y = std::max(area.top, std::min(point.y, area.bottom - size.height));
    return MakeRect(point, size);
}

std::optional<MenuEntry> MenuTracker::Run(MenuHandle menu, Point point, const Rect& free,
                                          bool select_first) {
    SendMessage(owner_, WM_ENTERMENULOOP, bar_ == nullptr);
    SetCapture(owner_);
    // Whoever takes the capture away ends the loop, which may be waiting just then.
    const ProcedureId waker = AddProcedure(
        owner_, [](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
            if (message == WM_CAPTURECHANGED)
                PostMessage(window, WM_NULL);
            return CallNextProcedure(window, message, wparam, lparam);
        });
    Open(menu, bar_ ? bar_->current : 0, [&](Size size) { return PlaceMenu(point, size, free); });
    ended_ = popups_.empty();
    if (select_first && !ended_)
        top().Select(top().Neighbour(-1, 1));
    for (Message message; !HasEnded() && GetInnerMessage(message) && !HasEnded();)
        Handle(message);
    RemoveProcedure(owner_, waker);
    CloseAll();
    if (GetCapture() == owner_)
        ReleaseCapture();
    SendMessage(owner_, WM_MENUSELECT, static_cast<WParam>(MakeLong(0, 0xFFFF)));
    SendMessage(owner_, WM_EXITMENULOOP, bar_ == nullptr);
    return chosen_;
}

void MenuTracker::Open(MenuHandle menu, int position, const std::function<Rect(Size)>& place) {
    SendMessage(owner_, WM_INITMENUPOPUP, menu, MakeLong(position, 0));
    if (HasEnded() || GetMenuItemCount(menu) <= 0)
        return;
    const WindowHandle above = popups_.empty() ? owner_ : top().window();
    popups_.push_back(std::make_unique<MenuPopup>(menu, owner_, above));
    top().Show(place(top().size()));
}

void MenuTracker::OpenSubmenu(size_t level) {
    const MenuPopup& popup = *popups_[level];
    const int position = popup.selected();
    CloseBelow(level);
    if (position < 0)
        return;
    const MenuEntry& item = popup.items()[static_cast<size_t>(position)];
    if (item.submenu && item.CanBeChosen())
        Open(item.submenu, position, [place = popup.ItemOnScreen(position)](Size size) {
            return PlaceSubmenu(place, size);
        });
}

void MenuTracker::CloseBelow(size_t level) {
    if (popups_.size() <= level + 1)
        return;
    while (popups_.size() > level + 1) {
        const MenuHandle menu = top().menu();
        popups_.pop_back();
        SendMessage(owner_, WM_UNINITMENUPOPUP, menu);
    }
    GrabPointer(top().window(), true); // The one that closed has let go of it.
}

void MenuTracker::CloseAll() {
    if (popups_.empty())
        return;
    CloseBelow(0);
    const MenuHandle menu = top().menu();
    popups_.clear();
    SendMessage(owner_, WM_UNINITMENUPOPUP, menu);
}

void MenuTracker::Choose(size_t level, int position) {
    MenuPopup& popup = *popups_[level];
    popup.Select(position);
    const MenuEntry& item = popup.items()[static_cast<size_t>(position)];
    if (!item.CanBeChosen())
        return;
    if (item.submenu) {
        if (popups_.size() == level + 1 || popups_[level + 1]->menu() != item.submenu)
            OpenSubmenu(level);
        return;
    }
    chosen_ = item;
    ended_ = true;
}

void MenuTracker::Handle(const Message& message) {
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
        return HandleMouse(message);
    switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        TranslateMessage(message);
        PressKey(static_cast<uint32_t>(message.wparam));
        break;
    case WM_CHAR:
    case WM_SYSCHAR:
        TypeCharacter(static_cast<char32_t>(message.wparam));
        break;
    case WM_KEYUP:
    case WM_SYSKEYUP:
        break;
    case WM_TIMER:
        for (size_t level = 0; level < popups_.size(); level++)
            if (popups_[level]->window() == message.window && message.wparam == open_timer) {
                KillTimer(message.window, open_timer);
                OpenSubmenu(level);
                return;
            }
        DispatchMessage(message);
        break;
    default:
        DispatchMessage(message);
    }
}

void MenuTracker::HandleMouse(const Message& message) {
    switch (message.message) {
    case WM_MOUSEMOVE:
        return FollowMouse();
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
        return PressMouse(message.point);
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
        return ReleaseMouse(message.point);
    default:
        return;
    }
}

std::optional<size_t> MenuTracker::LevelAt(Point point) const {
    for (size_t level = popups_.size(); level-- > 0;)
        if (popups_[level]->Contains(point))
            return level;
    return {};
}

// A menu that opens under the mouse has the owner told of a place outside, so the message's does
// not count.
void MenuTracker::FollowMouse() {
    const Point point = GetCursorPos();
    mouse_used_ = mouse_used_ || IsDragDistance(start_, point);
    const int bar_item = bar_ && bar_->item_at ? bar_->item_at(point) : -1;
    if (mouse_used_ && bar_item >= 0 && bar_item != bar_->current) {
        GoToBarItem(bar_item);
        return;
    }
    const auto level = LevelAt(point);
    if (!level) {
        // An item whose menu is open stays selected.
        if (top().selected() >= 0)
            top().Select(-1);
        return;
    }
    MenuPopup& popup = *popups_[*level];
    const int item = popup.ItemAt(point);
    const bool selectable =
        item >= 0 && !(popup.items()[static_cast<size_t>(item)].state & MF_SEPARATOR);
    if (item == popup.selected())
        return;
    popup.Select(selectable ? item : -1);
    SetTimer(popup.window(), open_timer, open_delay);
}

void MenuTracker::PressMouse(Point point) {
    mouse_used_ = true;
    const auto level = LevelAt(point);
    if (!level) {
        ended_ = true;
        return;
    }
    const int item = popups_[*level]->ItemAt(point);
    if (item >= 0 && popups_[*level]->items()[static_cast<size_t>(item)].submenu)
        Choose(*level, item);
}

void MenuTracker::ReleaseMouse(Point point) {
    const auto level = LevelAt(point);
    const int item = level ? popups_[*level]->ItemAt(point) : -1;
    if (item >= 0 && mouse_used_)
        Choose(*level, item);
}

void MenuTracker::GoToBarItem(int item) {
    bar_->next = item;
    ended_ = true;
}

void MenuTracker::PressKey(uint32_t key) {
    const size_t level = popups_.size() - 1;
    MenuPopup& popup = top();
    const int selected = popup.selected();
    switch (key) {
    case VK_UP:
    case VK_DOWN:
        popup.Select(popup.Neighbour(selected, key == VK_DOWN ? 1 : -1));
        break;
    case VK_HOME:
    case VK_END:
        popup.Select(popup.Neighbour(-1, key == VK_HOME ? 1 : -1));
        break;
    case VK_RIGHT:
        if (selected >= 0 && popup.items()[static_cast<size_t>(selected)].submenu) {
            Choose(level, selected);
            if (popups_.size() > level + 1)
                top().Select(top().Neighbour(-1, 1));
        } else if (bar_) {
            GoToBarItem((bar_->current + 1) % bar_->count);
        }
        break;
    case VK_LEFT:
        if (level > 0)
            CloseBelow(level - 1);
        else if (bar_)
            GoToBarItem((bar_->current + bar_->count - 1) % bar_->count);
        break;
    case VK_RETURN:
        if (selected >= 0)
            Choose(level, selected);
        break;
    case VK_ESCAPE:
        if (level > 0)
            CloseBelow(level - 1);
        else
            ended_ = true;
        break;
    case VK_MENU:
    case VK_F10:
        ended_ = true;
        break;
    default:
        break;
    }
}

void MenuTracker::TypeCharacter(char32_t character) {
    if (character < ' ')
        return;
    int item = top().FindMnemonic(character);
    if (item < 0) {
        const auto answer = static_cast<uint32_t>(SendMessage(
            owner_, WM_MENUCHAR, static_cast<WParam>(MakeLong(int(character), MF_POPUP)),
            static_cast<LParam>(top().menu())));
        if (HighWord(answer) != MNC_EXECUTE)
            return MessageBeep();
        item = LowWord(answer);
    }
    if (item < static_cast<int>(top().items().size()))
        Choose(popups_.size() - 1, item);
}

} // namespace

uint32_t TrackPopupMenu(MenuHandle menu, Point point, WindowHandle owner, const Rect* exclude) {
    if (!IsMenu(menu) || !IsWindow(owner))
        return 0;
    const ScopedValue tracked(tracked_menu, {menu, owner});
    const Rect free = exclude ? *exclude : MakeRect(point, {});
    const auto chosen = MenuTracker(owner, nullptr).Run(menu, point, free, false);
    return chosen ? chosen->id : 0;
}

TrackedMenu GetTrackedMenu() {
    return tracked_menu;
}

void TrackBarMenu(MenuHandle menu, const Rect& item, WindowHandle owner, OpenBar& bar,
                  bool select_first) {
    const ScopedValue tracked(tracked_menu, {menu, owner});
    const Point point = {item.left, item.bottom};
    if (const auto chosen = MenuTracker(owner, &bar).Run(menu, point, item, select_first))
        PostMessage(owner, WM_COMMAND, chosen->id);
}

} // namespace platform
