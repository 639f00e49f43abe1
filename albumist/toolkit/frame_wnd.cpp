#include "albumist/toolkit/frame_wnd.h"

#include "albumist/toolkit/menu_bar.h"
#include "platform/base/scoped_value.h"
#include "platform/base/text.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/track_menu.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

bool IsEditingKey(const Accelerator& entry) {
    if (entry.modifiers == (Accelerator::virtual_key | Accelerator::shift))
        return entry.key == VK_INSERT;
    constexpr uint32_t with_control[] = {VK_INSERT, 'A', 'C', 'V', 'X', 'Z'};
    return entry.modifiers == (Accelerator::virtual_key | Accelerator::control) &&
           std::ranges::count(with_control, entry.key) > 0;
}

bool IsPlainField(WindowHandle window) {
    return EqualNoCase(GetClassName(window), "Edit");
}

bool IsTextField(WindowHandle window) {
    return IsWindowVisible(window) &&
           (IsPlainField(window) || StartsWithNoCase(GetClassName(window), "RichEdit"));
}

} // namespace

AcceleratorTable VQK_FilterEditAccelerators(const AcceleratorTable& table, bool keep_undo) {
    if (!table || table->empty())
        return nullptr;
    std::vector<Accelerator> entries = *table;
    std::erase_if(entries, [&](const Accelerator& entry) {
        return IsEditingKey(entry) && !(keep_undo && entry.key == 'Z');
    });
    return CreateAcceleratorTable(std::move(entries));
}

VQK_FrameWnd::VQK_FrameWnd() = default;

// Views and bars go while their root is still whole.
VQK_FrameWnd::~VQK_FrameWnd() {
    DestroyNow();
}

const RuntimeClass& VQK_FrameWnd::GetRuntimeClass() const {
    return RuntimeClassOf<VQK_FrameWnd>();
}

const MessageMap& VQK_FrameWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &VQK_FrameWnd::OnCreate>(),
        OnMessage<WM_SIZE, &VQK_FrameWnd::OnSize>(),
        OnMessage<WM_NCPAINT, &VQK_FrameWnd::OnNcPaint>(),
        OnMessage<WM_NCLBUTTONDOWN, &VQK_FrameWnd::OnNcLButtonDown>(),
        OnMessage<WM_GETOBJECT, &VQK_FrameWnd::OnGetObject>(),
        OnMessage<WM_INITMENUPOPUP, &VQK_FrameWnd::OnInitMenuPopup>(),
    };
    static const MessageMap map = {entries, &VQK_TopWindow::GetMessageMap()};
    return map;
}

AcceleratorTable VQK_FrameWnd::GetDefaultAccelerator() {
    const WindowHandle focus = GetFocus();
    if (!IsTextField(focus))
        return CFrameWnd::GetDefaultAccelerator();
    const bool untouched = IsPlainField(focus) && !IsFieldModified(focus);
    AcceleratorTable& keys = untouched ? keys_before_typing_ : keys_while_typing_;
    if (!keys)
        keys = VQK_FilterEditAccelerators(CFrameWnd::GetDefaultAccelerator(), untouched);
    return keys;
}

// ---- Its parts and their places

int VQK_FrameWnd::OnCreate(CreateStruct& creation) {
    CreateDisplay(window());
    const VQK_RedrawLock lock(*this);
    BuildSkins();
    menu_bar_ = std::make_unique<VQK_MenuBar>(GetDisplay(), skin_);
    GetContent().SetChild(menu_bar_slot, menu_bar_->GetNode());
    Decorate();
    const int result = CFrameWnd::OnCreate(creation);
    LayoutMenuBar(); // Only now there is a menu.
    return result;
}

VQK_Borders VQK_FrameWnd::GetBorders() const {
    return {.border = system_metrics.frame,
            .caption = system_metrics.caption_height,
            .menu_bar = system_metrics.menu_height,
            .text_inset = system_metrics.frame,
            .sizable = true};
}

void VQK_FrameWnd::PlaceDecoration() {
    LayoutMenuBar();
    VQK_TopWindow::PlaceDecoration();
}

void VQK_FrameWnd::LayoutMenuBar() {
    if (!menu_bar_)
        return;
    const VQK_Borders borders = GetBorders();
    const Rect client = borders.ClientArea(MakeRect({}, GetWindowRect(window()).size()));
    menu_bar_->Layout(GetMenu(window()),
                      {client.left, client.top - borders.menu_bar, client.right, client.top});
}

void VQK_FrameWnd::OnSize(uint32_t kind, int width, int height) {
    const VQK_RedrawLock lock(*this);
    if (kind != SIZE_MINIMIZED)
        PlaceDecoration();
    CFrameWnd::OnSize(kind, width, height);
}

// This is also how DrawMenuBar tells of a change.
void VQK_FrameWnd::OnNcPaint(WParam region, LParam unused) {
    LayoutMenuBar();
    Redraw();
    VQK_TopWindow::OnNcPaint(region, unused);
}

// ---- The menu bar

int VQK_FrameWnd::HitInside(Point point) const {
    return menu_bar_->ItemAt(point) >= 0 ? VQK_HTMENUBAR : HTCAPTION;
}

int VQK_FrameWnd::HitTestMenuBar(Point point) const {
    return menu_bar_->ItemAt(point - GetWindowRect(window()).corner());
}

Rect VQK_FrameWnd::GetMenuBarCell(int item) const {
    return Move(menu_bar_->GetCell(item), GetWindowRect(window()).corner());
}

void VQK_FrameWnd::ShowMouse(int hit_code, Point on_screen) {
    if (menu_bar_ && !menu_open_) {
        const bool on_title = hit_code == VQK_HTMENUBAR && GetCapture() != window();
        menu_bar_->Highlight(on_title ? HitTestMenuBar(on_screen) : -1, VQK_HOVER);
    }
    VQK_TopWindow::ShowMouse(hit_code, on_screen);
}

void VQK_FrameWnd::OnNcLButtonDown(int hit_code, Point point) {
    if (hit_code == VQK_HTMENUBAR)
        TrackMenuBarPopup(HitTestMenuBar(point));
    else
        VQK_TopWindow::OnNcLButtonDown(hit_code, point);
}

void VQK_FrameWnd::TrackMenuBarPopup(int item) {
    if (menu_open_)
        return;
    const ScopedValue open(menu_open_, true);
    SendMessage(WM_INITMENU, GetMenu(window()));
    OpenBar bar = {.count = menu_bar_->count(),
                   .item_at = [this](Point point) { return HitTestMenuBar(point); },
                   .next = item};
    while (bar.next >= 0 && bar.next < menu_bar_->count() && window()) {
        bar.current = std::exchange(bar.next, -1);
        menu_bar_->Highlight(bar.current, VQK_PRESSED);
        Redraw();
        if (const MenuHandle menu = GetSubMenu(GetMenu(window()), bar.current))
            TrackBarMenu(menu, GetMenuBarCell(bar.current), window(), bar, false);
    }
    menu_bar_->Highlight(-1, VQK_HIDDEN); // The next move of the mouse lights it again.
    Redraw();
}

LResult VQK_FrameWnd::OnGetObject(WParam, LParam object) {
    std::vector<Rect> cells;
    for (int item = 0; menu_bar_ && item < menu_bar_->count(); ++item)
        cells.push_back(GetMenuBarCell(item));
    const LResult result = Default();
    DescribeMenuBar(*FromLParam<Accessible>(object), cells);
    return result;
}

void VQK_FrameWnd::OnInitMenuPopup(MenuHandle menu, int position) {
    CFrameWnd::OnInitMenuPopup(menu, position);
    SkinMenu(menu);
}
