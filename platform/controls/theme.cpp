#include "platform/controls/theme.h"

namespace platform {

const Theme& GetTheme() {
    static const Theme theme;
    return theme;
}

void DrawButtonBox(DeviceContext& context, const Rect& rect, Look look, bool accented) {
    const Theme& theme = GetTheme();
    const Colour fill = look == Look::pressed    ? theme.pressed
                        : look == Look::hot      ? theme.hot
                        : look == Look::disabled ? theme.face
                                                 : theme.field;
    context.SelectPen({Pen::solid, 1, accented ? theme.accent : theme.line});
    context.SelectBrush(CreateSolidBrush(fill));
    context.RoundRect(rect, theme.corner, theme.corner);
}

void DrawCheckMark(DeviceContext& context, const Rect& rect, bool round, int check, Look look) {
    const Theme& theme = GetTheme();
    const bool on = check != 0;
    const Colour fill = look == Look::disabled  ? theme.face
                        : on                    ? theme.accent
                        : look == Look::pressed ? theme.pressed
                        : look == Look::hot     ? theme.hot
                                                : theme.field;
    const Colour mark = look == Look::disabled ? theme.grey_text : theme.accent_text;
    context.SelectPen({Pen::solid, 1, on && look != Look::disabled ? theme.accent : theme.line});
    context.SelectBrush(CreateSolidBrush(fill));
    if (round)
        context.Ellipse(rect);
    else
        context.RoundRect(rect, 4, 4);
    if (!on)
        return;
    const Point corner = rect.corner();
    if (round) {
        context.SelectPen({.kind = Pen::none});
        context.SelectBrush(CreateSolidBrush(mark));
        context.Ellipse(Inflate(rect, -4, -4));
    } else if (check == 1) {
        context.SelectPen({Pen::solid, 2, mark});
        const Point points[] = {corner + Point{3, 6}, corner + Point{5, 9}, corner + Point{10, 3}};
        context.Polyline(points);
    } else { // Neither on nor off.
        context.FillRect(Inflate(rect, -3, -5), mark);
    }
}

void DrawArrow(DeviceContext& context, const Rect& rect, Direction direction, Colour colour) {
    const Point middle = {(rect.left + rect.right - 1) / 2, (rect.top + rect.bottom - 1) / 2};
    const bool upright = direction == Direction::up || direction == Direction::down;
    const int sign = direction == Direction::down || direction == Direction::right ? 1 : -1;
    Point points[3];
    for (int i = -1; i <= 1; i++) {
        const int along = i == 0 ? 2 * sign : -sign;
        points[i + 1] = middle + (upright ? Point{i * 3, along} : Point{along, i * 3});
    }
    context.SelectPen({Pen::solid, 1, colour});
    context.Polyline(points);
}

} // namespace platform
