#include "albumist/toolkit/decoration.h"

#include "platform/windows/windows.h"

using namespace platform;

namespace {

constexpr VQK_CaptionButton caption_buttons[] = {VQK_ICON, VQK_MINIMIZE, VQK_MAXIMIZE, VQK_RESTORE,
                                                 VQK_CLOSE};
static_assert(std::size(caption_buttons) == VQK_caption_button_count);
constexpr int caption_button_width = system_metrics.caption_width;

std::string ShortenedToFit(std::string text, FontHandle font, Rect room) {
    const WindowContext context = GetDC(0);
    context->SelectFont(font);
    context->DrawText(
        text, room, DT_CALCRECT | DT_SINGLELINE | DT_END_ELLIPSIS | DT_MODIFYSTRING | DT_NOPREFIX);
    return text;
}

} // namespace

// ---- Geometry

Rect VQK_Borders::ClientArea(const Rect& window) const {
    Rect client = Inflate(window, -border, -border);
    client.top += caption + menu_bar;
    client.right = std::max(client.right, client.left);
    client.bottom = std::max(client.bottom, client.top);
    return client;
}

Rect VQK_Borders::ButtonCell(VQK_CaptionButton button, int window_width) const {
    const int from_right = button == VQK_MINIMIZE ? 3 : button == VQK_CLOSE ? 1 : 2;
    const int left =
        button == VQK_ICON ? border : window_width - border - from_right * caption_button_width;
    return MakeRect({left, border}, {caption_button_width, caption});
}

Rect VQK_Borders::CaptionBand(int window_width) const {
    return {static_cast<int>(caption_button_width * 1.3 + text_inset), text_inset,
            window_width - 3 * caption_button_width - text_inset, text_inset + caption};
}

int VQK_Borders::HitBorder(const Rect& window, Point point) const {
    if (!window.Contains(point))
        return HTNOWHERE;
    // The corners reach some way along both edges.
    const auto along_side = [&](int top, int middle, int bottom) {
        return point.y <= window.top + caption     ? top
               : point.y > window.bottom - caption ? bottom
                                                   : middle;
    };
    const auto along_end = [&](int left, int middle, int right) {
        return point.x <= window.left + caption_button_width   ? left
               : point.x > window.right - caption_button_width ? right
                                                               : middle;
    };
    int code = HTCLIENT;
    if (point.x < window.left + border)
        code = along_side(HTTOPLEFT, HTLEFT, HTBOTTOMLEFT);
    else if (point.x > window.right - border)
        code = along_side(HTTOPRIGHT, HTRIGHT, HTBOTTOMRIGHT);
    else if (point.y < window.top + border)
        code = along_end(HTTOPLEFT, HTTOP, HTTOPRIGHT);
    else if (point.y > window.bottom - border)
        code = along_end(HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT);
    return code == HTCLIENT || sizable ? code : HTBORDER;
}

void VQK_RoundWindow(WindowHandle window, int corner_size) {
    const Size size = GetWindowRect(window).size();
    const Region shape =
        CreateRoundRectRgn(0, 0, size.width + 1, size.height + 1, corner_size, corner_size);
    SetWindowRgn(window, &shape, false);
}

// ---- The nodes

VQK_Decoration::VQK_Decoration(const VWDX_Display& display, WindowHandle window,
                               const VQK_WindowSkin& skin)
    : window_(window), skin_(skin), caption_(display), front_(VWDX_Node::Group(display)),
      back_(VWDX_Node::Group(display)) {
    for (const VQK_StateIds* ids : skin.buttons)
        front_.AppendChild(buttons_.emplace_back(display, *ids, false).GetNode());
    front_.AppendChild(caption_.GetNode());
    if (skin.background) {
        back_.AppendChild(background_.emplace(display, *skin.background).GetNode());
        background_->SetState(VQK_NORMAL);
    }
    if (skin.border)
        back_.AppendChild(border_.emplace(display, *skin.border).GetNode());
}

void VQK_Decoration::Place(const VQK_Borders& borders) {
    borders_ = borders;
    const Rect all = MakeRect({}, GetWindowRect(window_).size());
    VQK_RoundWindow(window_, skin_.corner_size);
    if (border_)
        border_->Place(all);
    if (background_)
        background_->Place(borders.ClientArea(all));
    for (const VQK_CaptionButton button : caption_buttons)
        buttons_[button].Place(borders.ButtonCell(button, all.width()));
    UpdateCaptionText();
    ShowMouse(HTNOWHERE, {});
}

void VQK_Decoration::UpdateCaptionText() {
    const Rect band = borders_.CaptionBand(GetWindowRect(window_).width());
    const FontHandle font = VQK_CreateFont(GetCaptionFont(), skin_.caption_font);
    // The title holds the name of an album, in which "&" is a word.
    caption_.Set(band.empty() ? "" : ShortenedToFit(GetWindowText(window_), font, band), font,
                 active_ ? skin_.active_caption_colour : skin_.inactive_caption_colour, {}, band);
}

void VQK_Decoration::SetActive(bool active) {
    active_ = active;
    UpdateCaptionText();
}

// ---- The buttons

bool VQK_Decoration::HasButton(VQK_CaptionButton button) const {
    const uint32_t style = borders_.caption > 0 ? GetWindowStyle(window_) : 0;
    switch (button) {
    case VQK_MINIMIZE:
        return style & WS_MINIMIZEBOX;
    case VQK_MAXIMIZE:
    case VQK_RESTORE:
        return style & WS_MAXIMIZEBOX && IsZoomed(window_) == (button == VQK_RESTORE);
    default:
        return style & WS_SYSMENU;
    }
}

int VQK_Decoration::HitCodeOf(VQK_CaptionButton button) {
    constexpr int codes[] = {HTSYSMENU, HTMINBUTTON, HTMAXBUTTON, HTMAXBUTTON, HTCLOSE};
    static_assert(std::size(codes) == VQK_caption_button_count);
    return codes[button];
}

std::optional<VQK_CaptionButton> VQK_Decoration::ButtonAt(Point point) const {
    for (const VQK_CaptionButton button : caption_buttons)
        if (buttons_[button].GetRect().Contains(point) && HasButton(button))
            return button;
    return {};
}

std::optional<VQK_CaptionButton> VQK_Decoration::ButtonOf(int hit_code) const {
    for (const VQK_CaptionButton button : caption_buttons)
        if (HitCodeOf(button) == hit_code && HasButton(button))
            return button;
    return {};
}

void VQK_Decoration::ShowMouse(int hit_code, std::optional<VQK_CaptionButton> held) {
    const bool on_edge = !held && hit_code >= HTLEFT && hit_code <= HTBOTTOMRIGHT;
    if (border_)
        border_->SetState(on_edge ? VQK_HOVER : VQK_NORMAL);
    for (const VQK_CaptionButton button : caption_buttons) {
        VQK_State state = VQK_NORMAL;
        if (!HasButton(button))
            state = VQK_HIDDEN;
        else if (HitCodeOf(button) == hit_code && (!held || held == button))
            state = held ? VQK_PRESSED : VQK_HOVER;
        buttons_[button].SetState(state);
    }
}
