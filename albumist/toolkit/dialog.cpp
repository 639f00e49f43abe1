#include "albumist/toolkit/dialog.h"

#include "albumist/language/toolkit.h"

using namespace platform;

VQK_Dialog::VQK_Dialog(unsigned template_id, WindowHandle parent)
    : VQK_TopWindow(template_id, parent) {
    skin_.background = &skins::dialog_background;
    skin_.menu.text_colour = black;
    skin_.menu.disabled_text_colour = RGB(100, 100, 100);
}

// The controls go while their root is still whole.
VQK_Dialog::~VQK_Dialog() {
    DestroyNow();
}

const MessageMap& VQK_Dialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &VQK_Dialog::OnCreate>(),
        OnMessage<WM_SIZE, &VQK_Dialog::OnSize>(),
        OnMessage<WM_INITMENUPOPUP, &VQK_Dialog::OnInitMenuPopup>(),
        OnCommand<&VQK_Dialog::OnSwallowedKey>(ID_SWALLOWED_KEY),
    };
    static const MessageMap map = {entries, &VQK_TopWindow::GetMessageMap()};
    return map;
}

LResult VQK_Dialog::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    has_controls_ = has_controls_ || message == WM_INITDIALOG;
    FollowWindow(message, wparam, lparam);
    return CDialog::WindowProc(message, wparam, lparam);
}

void VQK_Dialog::AttachChild(VQK_Root& root, const VQK_FrameIds* frame_ids) {
    BuildEmbedded(root, frame_ids);
}

int VQK_Dialog::OnCreate(CreateStruct& creation) {
    has_controls_ = false;
    if (Default() == -1)
        return -1;
    dialog_keys_ = LoadAccelerators(IDA_DIALOG);
    if (creation.style & WS_CHILD) {
        if (VQK_Root* around = VQK_FindAround<VQK_Root>(window()); around && !IsAttached())
            AttachChild(*around, nullptr);
        Join(window());
        return 0;
    }
    CreateDisplay(window());
    BuildControls();
    Decorate();
    return 0;
}

void VQK_Dialog::OnSize(uint32_t kind, int, int) {
    Default();
    if (!GetDecoration() || kind == SIZE_MINIMIZED)
        return;
    const VQK_RedrawLock lock(*this);
    PlaceDecoration();
    if (has_controls_)
        LayoutControls();
}

void VQK_Dialog::OnInitMenuPopup(MenuHandle menu, int) {
    Default();
    SkinMenu(menu);
}

VQK_Borders VQK_Dialog::GetBorders() const {
    constexpr int edge = 3;
    const uint32_t style = GetWindowStyle(window());
    if ((style & WS_CAPTION) != WS_CAPTION)
        return {};
    const bool fixed = style & DS_MODALFRAME;
    return {.border = fixed ? edge : system_metrics.border + edge,
            .caption = system_metrics.caption_height,
            .text_inset = system_metrics.border + (style & WS_THICKFRAME ? edge : 0),
            .sizable = !fixed};
}

int VQK_Dialog::HitInside(Point point) const {
    const VQK_Borders borders = GetBorders();
    return borders.caption > 0 && point.y <= borders.border + borders.caption ? HTCAPTION
                                                                              : HTCLIENT;
}

bool VQK_Dialog::PreTranslateMessage(Message& message) {
    const AcceleratorTable keys = GetAccelerators();
    return (keys && TranslateAccelerator(window(), keys, message)) ||
           CDialog::PreTranslateMessage(message);
}
