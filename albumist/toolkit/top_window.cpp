#include "albumist/toolkit/top_window.h"

#include "albumist/toolkit/scene/child_window.h"
#include "albumist/toolkit/scene/scene.h"
#include "platform/base/scoped_value.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;

template <class Base>
const MessageMap& VQK_TopWindow<Base>::GetMessageMap() const {
    using Window = VQK_TopWindow;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &Window::OnPaint>(),
        OnMessage<WM_NCPAINT, &Window::OnNcPaint>(),
        OnMessage<WM_ERASEBKGND, &Window::OnEraseBkgnd>(),
        OnMessage<WM_NCACTIVATE, &Window::OnNcActivate>(),
        OnMessage<WM_SETTEXT, &Window::OnSetText>(),
        OnMessage<WM_SYSCOLORCHANGE, &Window::OnSettingChange>(),
        OnMessage<WM_SETTINGCHANGE, &Window::OnSettingChange>(),
        OnMessage<WM_NCCALCSIZE, &Window::OnNcCalcSize>(),
        OnMessage<WM_NCHITTEST, &Window::OnNcHitTest>(),
        OnMessage<WM_SETCURSOR, &Window::OnSetCursor>(),
        OnMessage<WM_NCMOUSEMOVE, &Window::OnNcMouseMove>(),
        OnMessage<WM_NCMOUSELEAVE, &Window::OnNcMouseLeave>(),
        OnMessage<WM_NCLBUTTONDOWN, &Window::OnNcLButtonDown>(),
        OnMessage<WM_NCLBUTTONDBLCLK, &Window::OnNcLButtonDblClk>(),
        OnMessage<WM_MOUSEMOVE, &Window::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &Window::OnLButtonUp>(),
        OnMessage<WM_CAPTURECHANGED, &Window::OnCaptureChanged>(),
        OnMessage<WM_EXITSIZEMOVE, &Window::OnExitSizeMove>(),
        OnMessage<WM_SYSCOMMAND, &Window::OnSysCommand>(),
        OnMessage<WM_MEASUREITEM, &Window::OnMeasureItem>(),
        OnMessage<WM_MENUCHAR, &Window::OnMenuChar>(),
        OnMessage<WM_UNINITMENUPOPUP, &Window::OnUninitMenuPopup>(),
        OnMessage<WM_EXITMENULOOP, &Window::OnExitMenuLoop>(),
    };
    static const MessageMap map = {entries, &Base::GetMessageMap()};
    return map;
}

// ---- The scene

template <class Base>
void VQK_TopWindow<Base>::Decorate() {
    decoration_ = std::make_unique<VQK_Decoration>(GetDisplay(), this->window(), skin_);
    GetContent().SetChild(caption_slot, decoration_->GetFront());
    GetContent().SetChild(children_slot, GetChildrenGroup());
    GetContent().SetChild(border_slot, decoration_->GetBack());
    PlaceDecoration();
}

template <class Base>
void VQK_TopWindow<Base>::PlaceDecoration() {
    if (!decoration_)
        return;
    SetRect(MakeRect({}, GetWindowRect(this->window()).size()));
    decoration_->Place(GetBorders());
    UpdateOutputArea();
}

template <class Base>
void VQK_TopWindow<Base>::OnSettingChange() {
    const Size client = GetClientRect(this->window()).size();
    this->SendMessage(WM_SIZE, IsZoomed(this->window()) ? SIZE_MAXIMIZED : SIZE_RESTORED,
                      MakeLong(client.width, client.height));
}

template <class Base>
void VQK_TopWindow<Base>::ExposeOnScreen(const Rect& rect) {
    if (sizing_ || !IsAttached() || rect.empty())
        return;
    const Rect part = Move(rect, -GetWindowRect(GetScene().window()).corner());
    Expose(&part);
}

template <class Base>
void VQK_TopWindow<Base>::OnPaint() {
    const Rect outdated = BeginPaint(this->window()).rect;
    ExposeOnScreen(ClientToScreen(this->window(), outdated));
}

template <class Base>
void VQK_TopWindow<Base>::OnNcPaint(WParam region, LParam) {
    const auto* outdated = reinterpret_cast<const Region*>(region);
    ExposeOnScreen(outdated ? outdated->bounds() : GetWindowRect(this->window()));
}

template <class Base>
bool VQK_TopWindow<Base>::OnNcActivate(bool active) {
    if (decoration_) {
        decoration_->SetActive(active && IsWindowEnabled(this->window()));
        Redraw();
    }
    return true;
}

template <class Base>
LResult VQK_TopWindow<Base>::OnSetText() {
    const LResult result = this->Default();
    if (decoration_) {
        decoration_->UpdateCaptionText();
        Redraw();
    }
    return result;
}

// ---- The mouse on the frame

template <class Base>
void VQK_TopWindow<Base>::OnNcCalcSize(NcCalcSizeParams& sizes) {
    if (GetWindowStyle(this->window()) & WS_CHILD)
        this->Default();
    else
        sizes.client = GetBorders().ClientArea(sizes.client);
}

template <class Base>
int VQK_TopWindow<Base>::OnNcHitTest(Point point) {
    if (!decoration_)
        return HTCLIENT;
    const Rect place = GetWindowRect(this->window());
    if (const int code = GetBorders().HitBorder(place, point); code != HTCLIENT)
        return code;
    if (const auto button = decoration_->ButtonAt(point - place.corner()))
        return VQK_Decoration::HitCodeOf(*button);
    return HitInside(point - place.corner());
}

template <class Base>
void VQK_TopWindow<Base>::ShowMouse(int hit_code, Point) {
    if (decoration_) {
        decoration_->ShowMouse(hit_code, held_);
        Redraw();
    }
}

template <class Base>
void VQK_TopWindow<Base>::OnNcMouseMove(int hit_code, Point point) {
    TrackMouseEvent(this->window(), TME_LEAVE | TME_NONCLIENT);
    ShowMouse(hit_code, point);
}

template <class Base>
void VQK_TopWindow<Base>::OnNcMouseLeave() {
    if (!held_)
        ShowMouse(HTNOWHERE, GetCursorPos());
}

template <class Base>
void VQK_TopWindow<Base>::OnNcLButtonDown(int hit_code, Point point) {
    if (const auto button = decoration_ ? decoration_->ButtonOf(hit_code) : std::nullopt) {
        SetCapture(this->window());
        held_ = button;
        ShowMouse(hit_code, point);
    } else if (hit_code == HTCAPTION) {
        this->SendMessage(WM_SYSCOMMAND, SC_MOVE + HTCAPTION, MakeLong(point));
    } else if (hit_code >= HTLEFT && hit_code <= HTBOTTOMRIGHT) {
        // A window that refuses to be sized hears of no end of it.
        const ScopedValue sizing(sizing_, true);
        const auto edge = WMSZ_LEFT + static_cast<uint32_t>(hit_code - HTLEFT);
        this->SendMessage(WM_SYSCOMMAND, SC_SIZE + edge, MakeLong(point));
    }
}

template <class Base>
void VQK_TopWindow<Base>::OnNcLButtonDblClk(int hit_code, Point point) {
    if (hit_code == HTCAPTION)
        this->Default();
    else
        this->SendMessage(WM_NCLBUTTONDOWN, static_cast<WParam>(hit_code), MakeLong(point));
}

template <class Base>
void VQK_TopWindow<Base>::OnMouseMove(uint32_t, Point point) {
    if (held_) {
        const Point on_screen = ClientToScreen(this->window(), point);
        ShowMouse(OnNcHitTest(on_screen), on_screen);
    }
    this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnLButtonUp(uint32_t, Point point) {
    const WindowHandle own = this->window();
    if (const auto button = held_) {
        constexpr uint32_t commands[] = {0, SC_MINIMIZE, SC_MAXIMIZE, SC_RESTORE, SC_CLOSE};
        static_assert(std::size(commands) == VQK_caption_button_count);
        const Point on_screen = ClientToScreen(own, point);
        ReleaseCapture();
        if (OnNcHitTest(on_screen) == VQK_Decoration::HitCodeOf(*button))
            PostMessage(own, button == VQK_ICON ? WM_CONTEXTMENU : WM_SYSCOMMAND,
                        button == VQK_ICON ? own : commands[*button], MakeLong(on_screen));
    }
    this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnCaptureChanged() {
    if (std::exchange(held_, std::nullopt))
        ShowMouse(HTNOWHERE, GetCursorPos());
    this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnExitSizeMove() {
    if (std::exchange(sizing_, false))
        Expose();
    this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnSysCommand(uint32_t command, LParam) {
    if (!VQK_ShowNoKeyMenu(command))
        this->Default();
}

// ---- Menus

template <class Base>
void VQK_TopWindow<Base>::SkinMenu(MenuHandle menu) {
    // A key also has its menu brought up to date, which then never opens.
    if (!decoration_ || GetTrackedMenu().owner != this->window() || CMenu::FromHandle(menu) ||
        GetMenuItemCount(menu) <= 0)
        return;
    menus_.push_back(std::make_unique<VQK_Menu>());
    menus_.back()->Prepare(menu, skin_.menu);
}

// Only the menu that is just opening asks, and its commands may stand in another one too.
template <class Base>
LResult VQK_TopWindow<Base>::OnMeasureItem(uint32_t, MeasureItem& item) {
    if (item.type != ODT_MENU || menus_.empty())
        return this->Default();
    menus_.back()->MeasureItem(item);
    return 1;
}

template <class Base>
LResult VQK_TopWindow<Base>::OnMenuChar(uint32_t character, uint32_t, MenuHandle menu) {
    const auto* skinned = dynamic_cast<VQK_Menu*>(CMenu::FromHandle(menu));
    return skinned ? skinned->OnMenuChar(character) : this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnUninitMenuPopup(WParam menu, LParam) {
    std::erase_if(menus_, [&](const auto& open) { return MenuHandle(*open) == menu; });
    this->Default();
}

template <class Base>
void VQK_TopWindow<Base>::OnExitMenuLoop() {
    menus_.clear();
    this->Default();
}

template class VQK_TopWindow<CDialog>;
template class VQK_TopWindow<CFrameWnd>;
