#include "platform/controls/theme.h"

#include "platform/draw/stroke.h"

namespace platform {
namespace {

void SelectPaint(DeviceContext& context, Colour fill, Colour line) {
    context.SelectBrush(CreateSolidBrush(fill));
    context.SelectPen({Pen::solid, 1, line});
}

// The paint of what holds a value: a choice or a check that is off.
void SelectFieldPaint(DeviceContext& context, Look look, Colour resting_line, Colour pressed_fill) {
    const Theme& theme = GetTheme();
    if (look == Look::disabled)
        SelectPaint(context, theme.face, theme.faint_line);
    else if (look == Look::pressed)
        SelectPaint(context, pressed_fill, theme.accent);
    else
        SelectPaint(context, theme.field, look == Look::hot ? theme.accent : resting_line);
}

} // namespace

const Theme& GetTheme() {
    static const Theme theme;
    return theme;
}

void DrawButtonBox(DeviceContext& context, const Rect& rect, Look look, bool accented) {
    const Theme& theme = GetTheme();
    if (look == Look::hot)
        SelectPaint(context, theme.accent, theme.accent);
    else if (look == Look::pressed)
        SelectPaint(context, theme.pressed, theme.pressed);
    else
        SelectFieldPaint(context, look, accented ? theme.accent : theme.line, theme.pressed);
    context.RoundRect(rect, theme.corner, theme.corner);
}

void DrawChoiceBox(DeviceContext& context, const Rect& rect, Look look) {
    const Theme& theme = GetTheme();
    SelectFieldPaint(context, look, theme.line, theme.hot);
    context.RoundRect(rect, theme.corner, theme.corner);
}

void DrawCheckMark(DeviceContext& context, const Rect& rect, bool round, int check, Look look) {
    constexpr int box_corner = 8;
    constexpr int dot_inset = 5;
    const Theme& theme = GetTheme();
    if (check != 0 && look != Look::disabled)
        SelectPaint(context, theme.accent, theme.accent);
    else
        SelectFieldPaint(context, look, theme.grey_text, theme.pressed);
    if (round)
        context.Ellipse(rect);
    else
        context.RoundRect(rect, box_corner, box_corner);
    if (check == 0)
        return;
    const Colour mark = look == Look::disabled ? theme.grey_text : theme.accent_text;
    if (round) {
        SelectPaint(context, mark, mark);
        context.Ellipse(Inflate(rect, -dot_inset, -dot_inset));
    } else if (check == 1) {
        DrawStroke(context, rect, {{-4, 0}, {-1, 3}, {4, -3}}, mark);
    } else { // Neither on nor off.
        DrawStroke(context, rect, {{-4, 0}, {4, 0}}, mark);
    }
}

void DrawArrow(DeviceContext& context, const Rect& rect, Direction direction, Colour colour) {
    // Beside a number there is room only for a small one.
    constexpr int least_room = 16;
    const double half = std::min(rect.width(), rect.height()) < least_room ? 3 : 4;
    const bool forward = direction == Direction::down || direction == Direction::right;
    const double tip = forward ? half / 2 : -half / 2;
    if (direction == Direction::up || direction == Direction::down)
        DrawStroke(context, rect, {{-half, -tip}, {0, tip}, {half, -tip}}, colour);
    else
        DrawStroke(context, rect, {{-tip, -half}, {tip, 0}, {-tip, half}}, colour);
}

} // namespace platform
