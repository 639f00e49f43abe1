#include "platform/windows/caption.h"

#include <mutex>

#include "platform/draw/stroke.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

constexpr int caption_buttons[] = {HTCLOSE, HTMAXBUTTON, HTMINBUTTON, HTHELP};

std::mutex program_icon_mutex;
std::vector<IconHandle> program_icon;

void DrawCaptionSign(DeviceContext& context, const Rect& button, int hit_code, bool restore) {
    const auto stroke = [&](std::initializer_list<StrokePoint> points) {
        DrawStroke(context, button, points, context.text_colour());
    };
    if (hit_code == HTHELP) {
        context.DrawText("?", button, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    } else if (hit_code == HTMINBUTTON) {
        stroke({{-5, 4}, {5, 4}});
    } else if (hit_code == HTMAXBUTTON && restore) {
        stroke({{-5, -2}, {2, -2}, {2, 5}, {-5, 5}, {-5, -2}});
        stroke({{-2, -5}, {5, -5}, {5, 2}});
    } else if (hit_code == HTMAXBUTTON) {
        stroke({{-5, -5}, {5, -5}, {5, 5}, {-5, 5}, {-5, -5}});
    } else {
        stroke({{-4.5, -4.5}, {4.5, 4.5}});
        stroke({{4.5, -4.5}, {-4.5, 4.5}});
    }
}

void DrawCaptionDisc(DeviceContext& context, const Rect& button, CaptionMouse mouse) {
    constexpr int inset = 3;
    constexpr Colour red = RGB(217, 83, 74);
    constexpr Colour slate = RGB(96, 120, 144);
    Colour disc = GetSysColor(mouse.pressed ? COLOR_BTNSHADOW : COLOR_HOTLIGHT);
    if (mouse.hit_code == HTCLOSE)
        disc = mouse.pressed ? slate : red;
    context.SelectPen({.kind = Pen::none});
    context.SelectBrush(CreateSolidBrush(disc));
    context.Ellipse(Inflate(button, -inset, -inset));
}

// Answers where the title begins.
int DrawCaptionIcon(DeviceContext& context, const Rect& band) {
    constexpr int side = 24;
    constexpr int inset = 4;
    constexpr int gap = 11;
    IconHandle best;
    for (const IconHandle& icon : GetProgramIcon())
        if (!best || icon->pixel_size().width >= side * context.density())
            best = icon;
    if (!best)
        return band.left + gap;
    const Rect place = MakeRect(band.corner() + Point{inset, inset}, {side, side});
    context.DrawIcon(place, *best);
    return place.right + gap;
}

} // namespace

void SetProgramIcon(std::vector<IconHandle> sizes) {
    const std::lock_guard lock(program_icon_mutex);
    program_icon = std::move(sizes);
}

std::vector<IconHandle> GetProgramIcon() {
    const std::lock_guard lock(program_icon_mutex);
    return program_icon;
}

// The one to close stands at the end.
Rect CaptionButtonRect(WindowHandle window, const Rect& band, int hit_code) {
    const uint32_t style = GetWindowStyle(window);
    if (band.empty() || !(style & WS_SYSMENU))
        return {};
    int place = 0;
    if (hit_code == HTMAXBUTTON && style & WS_MAXIMIZEBOX)
        place = 1;
    else if (hit_code == HTMINBUTTON && style & WS_MINIMIZEBOX)
        place = style & WS_MAXIMIZEBOX ? 2 : 1;
    else if (hit_code == HTHELP && GetWindowExStyle(window) & WS_EX_CONTEXTHELP &&
             !(style & (WS_MINIMIZEBOX | WS_MAXIMIZEBOX)))
        place = 1;
    else if (hit_code != HTCLOSE)
        return {};
    const int right = band.right - place * system_metrics.caption_width;
    return {right - system_metrics.caption_width, band.top, right, band.bottom};
}

int CaptionHitTest(WindowHandle window, const Rect& band, Point point) {
    for (const int hit_code : caption_buttons)
        if (CaptionButtonRect(window, band, hit_code).Contains(point))
            return hit_code;
    return HTCAPTION;
}

void DrawCaption(DeviceContext& context, WindowHandle window, const Rect& band,
                 CaptionMouse mouse) {
    context.SetTransparent(true);
    context.SelectFont(GetCaptionFont());
    Rect title = band;
    title.left = DrawCaptionIcon(context, band);
    for (const int hit_code : caption_buttons) {
        const Rect button = CaptionButtonRect(window, band, hit_code);
        if (button.empty())
            continue;
        const bool lit = hit_code == mouse.hit_code;
        if (lit)
            DrawCaptionDisc(context, button, mouse);
        context.SetTextColor(lit && hit_code == HTCLOSE ? white : GetSysColor(COLOR_BTNTEXT));
        DrawCaptionSign(context, button, hit_code, IsZoomed(window));
        title.right = std::min(title.right, button.left);
    }
    context.SetTextColor(GetSysColor(COLOR_CAPTIONTEXT));
    context.DrawText(GetWindowText(window), title,
                     DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

} // namespace platform
