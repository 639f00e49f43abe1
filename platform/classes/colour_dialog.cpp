#include "platform/classes/colour_dialog.h"

#include <algorithm>
#include <cmath>

#include "platform/base/number.h"
#include "platform/base/scoped_value.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/resource_module.h"

namespace platform {
namespace {

// Everything that is not a control is drawn by the dialog, in its client area.
constexpr int cell = 22;
constexpr int columns = 8;
constexpr int palette_rows = 6;
constexpr Rect palette_place = {12, 12, 12 + columns* cell, 12 + palette_rows* cell};
constexpr Rect own_place = {12, 170, 12 + columns* cell, 170 + 2 * cell};
constexpr Rect field_place = {204, 12, 204 + 180, 12 + 132};
constexpr Rect light_place = {392, 12, 408, 144};
constexpr Rect sample_place = {204, 156, 300, 236};
constexpr Size dialog_size = {420, 286};

enum Control : uint32_t { red_field = 101, green_field, blue_field, add_button, own_label };

struct Hsl {
    double hue = 0; // All from 0 to 1.
    double saturation = 0;
    double light = 0;
};

Colour FromHsl(const Hsl& c) {
    const double strength = c.saturation * std::min(c.light, 1 - c.light);
    const auto channel = [&](double n) {
        const double k = std::fmod(n + c.hue * 12, 12);
        const double value = c.light - strength * std::max(-1.0, std::min({k - 3, 9 - k, 1.0}));
        return static_cast<unsigned>(std::lround(value * 255));
    };
    return RGB(channel(0), channel(8), channel(4));
}

Hsl ToHsl(Colour colour) {
    const double r = Red(colour) / 255.0;
    const double g = Green(colour) / 255.0;
    const double b = Blue(colour) / 255.0;
    const double high = std::max({r, g, b});
    const double spread = high - std::min({r, g, b});
    Hsl c = {0, 0, high - spread / 2};
    if (spread <= 0)
        return c;
    c.saturation = spread / (1 - std::abs(2 * c.light - 1));
    const double sixth = high == r   ? (g - b) / spread + (g < b ? 6 : 0)
                         : high == g ? (b - r) / spread + 2
                                     : (r - g) / spread + 4;
    c.hue = sixth / 6;
    return c;
}

// A row of greys, then hues from light to dark.
Colour PaletteColour(int column, int row) {
    if (row == 0)
        return FromHsl({0, 0, column / (columns - 1.0)});
    constexpr double lights[] = {0.85, 0.7, 0.5, 0.35, 0.2};
    return FromHsl({column / static_cast<double>(columns), 0.9, lights[row - 1]});
}

Rect CellPlace(const Rect& grid, int column, int row) {
    return Inflate(MakeRect({grid.left + column * cell, grid.top + row * cell}, {cell, cell}), -2,
                   -2);
}

void DrawCell(DeviceContext& context, const Rect& place, Colour colour, bool chosen) {
    constexpr int corner = 8;
    constexpr int ring = 2;
    context.SelectPen({Pen::solid, 1, GetSysColor(COLOR_BTNSHADOW)});
    context.SelectBrush(CreateSolidBrush(colour));
    context.RoundRect(place, corner, corner);
    if (!chosen)
        return;
    context.SelectPen({Pen::solid, ring, GetSysColor(COLOR_HIGHLIGHT)});
    context.SelectBrush(GetHollowBrush());
    context.RoundRect(Inflate(place, ring, ring), corner + 2 * ring, corner + 2 * ring);
}

void DrawField(DeviceContext& context, const Hsl& chosen) {
    constexpr int step = 2;
    for (int y = field_place.top; y < field_place.bottom; y += step)
        for (int x = field_place.left; x < field_place.right; x += step)
            context.FillRect(
                MakeRect({x, y}, {step, step}),
                FromHsl({(x - field_place.left) / double(field_place.width()),
                         1 - (y - field_place.top) / double(field_place.height()), 0.5}));
    const Point at = {field_place.left + static_cast<int>(chosen.hue * field_place.width()),
                      field_place.top +
                          static_cast<int>((1 - chosen.saturation) * field_place.height())};
    context.SelectBrush(GetHollowBrush());
    context.SelectPen({Pen::solid, 1, black});
    context.Ellipse({at.x - 4, at.y - 4, at.x + 5, at.y + 5});
    for (int y = light_place.top; y < light_place.bottom; y += step)
        context.FillRect({light_place.left, y, light_place.right, y + step},
                         FromHsl({chosen.hue, chosen.saturation,
                                  1 - (y - light_place.top) / double(light_place.height())}));
    const int light = light_place.top + static_cast<int>((1 - chosen.light) * light_place.height());
    context.FillRect({light_place.left - 3, light - 1, light_place.right + 3, light + 1}, black);
}

double Part(int value, int from, int to) {
    return std::clamp((value - from) / static_cast<double>(to - from), 0.0, 1.0);
}

} // namespace

CColorDialog::CColorDialog(Colour colour, uint32_t, WindowHandle parent)
    : colour_(colour), owner_(parent) {}

std::array<Colour, 16>& CColorDialog::GetSavedCustomColors() {
    static std::array<Colour, 16> colours = [] {
        std::array<Colour, 16> all;
        all.fill(white);
        return all;
    }();
    return colours;
}

const MessageMap& CColorDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &CColorDialog::OnPaint>(),
        OnMessage<WM_LBUTTONDOWN, &CColorDialog::OnLButtonDown>(),
        OnMessage<WM_MOUSEMOVE, &CColorDialog::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &CColorDialog::OnLButtonUp>(),
        OnControl<&CColorDialog::OnNumberChanged>(EN_CHANGE, red_field, blue_field),
        OnCommand<&CColorDialog::OnAddOwn>(add_button),
    };
    static const MessageMap map = {entries, &CDialog::GetMessageMap()};
    return map;
}

intptr_t CColorDialog::DoModal() {
    const auto control = [](std::string_view kind, uint32_t id, uint32_t style, StandardText text) {
        return DialogControl{.window_class = std::string(kind),
                             .id = id,
                             .style = WS_VISIBLE | style,
                             .text = LoadStandardText(text),
                             .place = {}};
    };
    DialogTemplate dialog;
    dialog.caption = LoadStandardText(text_colour);
    dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    constexpr StandardText names[] = {text_red, text_green, text_blue};
    for (uint32_t i = 0; i < 3; i++) {
        dialog.controls.push_back(control("Static", 201 + i, SS_RIGHT, names[i]));
        dialog.controls.push_back(control("Edit", red_field + i, WS_TABSTOP | ES_NUMBER, names[i]));
        dialog.controls.back().extended_style = WS_EX_CLIENTEDGE;
    }
    dialog.controls.push_back(control("Button", add_button, WS_TABSTOP, text_add_own_colour));
    dialog.controls.push_back(control("Static", own_label, 0, text_own_colours));
    dialog.controls.push_back(control("Button", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, text_ok));
    dialog.controls.push_back(control("Button", IDCANCEL, WS_TABSTOP, text_cancel));
    InitModalIndirect(std::move(dialog), owner_);
    const Colour before = colour_;
    const intptr_t result = CDialog::DoModal();
    if (result != IDOK)
        colour_ = before;
    return result;
}

void CColorDialog::Arrange() {
    const auto place = [&](uint32_t id, Rect rect) { MoveWindow(GetDlgItem(window(), id), rect); };
    for (int i = 0; i < 3; i++) {
        const int y = 156 + i * 28;
        place(static_cast<uint32_t>(201 + i), {304, y + 3, 354, y + 24});
        place(static_cast<uint32_t>(red_field + i), {360, y, 408, y + 24});
    }
    place(own_label, {14, 150, 188, 168});
    place(add_button, {14, 218, 186, 242});
    place(IDOK, {260, 250, 332, 274});
    place(IDCANCEL, {336, 250, 408, 274});
    const Rect frame =
        AdjustWindowRectEx(MakeRect({0, 0}, dialog_size), GetWindowStyle(window()), false, 0);
    const Rect before = GetWindowRect(window());
    MoveWindow(window(), MakeRect({(before.left + before.right - frame.width()) / 2,
                                   (before.top + before.bottom - frame.height()) / 2},
                                  frame.size()));
}

bool CColorDialog::OnInitDialog() {
    Arrange();
    SetCurrentColor(colour_);
    return CDialog::OnInitDialog();
}

void CColorDialog::SetCurrentColor(Colour colour) {
    colour_ = colour;
    const Hsl c = ToHsl(colour);
    if (c.saturation > 0) {
        hue_ = c.hue;
        saturation_ = c.saturation;
    } else if (c.light > 0 && c.light < 1) {
        saturation_ = 0;
    }
    if (window()) {
        ShowNumbers();
        InvalidateRect(window());
    }
}

void CColorDialog::ShowNumbers() {
    const ScopedValue showing(showing_, true);
    const int values[] = {Red(colour_), Green(colour_), Blue(colour_)};
    for (uint32_t i = 0; i < 3; i++)
        SetDlgItemText(window(), red_field + i, std::to_string(values[i]));
}

void CColorDialog::OnNumberChanged(uint32_t) {
    if (showing_)
        return;
    unsigned values[3] = {};
    for (uint32_t i = 0; i < 3; i++)
        values[i] = static_cast<unsigned>(std::clamp<long long>(
            ReadInteger(GetDlgItemText(window(), red_field + i)).value_or(0), 0, 255));
    colour_ = RGB(values[0], values[1], values[2]);
    const Hsl c = ToHsl(colour_);
    hue_ = c.hue;
    saturation_ = c.saturation;
    InvalidateRect(window());
}

void CColorDialog::OnAddOwn() {
    auto& own = GetSavedCustomColors();
    own[next_own_++ % own.size()] = colour_;
    InvalidateRect(window());
}

void CColorDialog::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    DeviceContext& context = *paint.context;
    for (int row = 0; row < palette_rows; row++)
        for (int column = 0; column < columns; column++) {
            const Colour colour = PaletteColour(column, row);
            DrawCell(context, CellPlace(palette_place, column, row), colour, colour == colour_);
        }
    const auto& own = GetSavedCustomColors();
    for (int i = 0; i < static_cast<int>(own.size()); i++)
        DrawCell(context, CellPlace(own_place, i % columns, i / columns),
                 own[static_cast<size_t>(i)], false);
    DrawField(context, {hue_, saturation_, ToHsl(colour_).light});
    DrawCell(context, sample_place, colour_, false);
}

void CColorDialog::Pick(Point point) {
    const auto cell_of = [&](const Rect& grid) {
        return Point{(point.x - grid.left) / cell, (point.y - grid.top) / cell};
    };
    if (palette_place.Contains(point)) {
        const Point at = cell_of(palette_place);
        SetCurrentColor(PaletteColour(at.x, at.y));
    } else if (own_place.Contains(point)) {
        const Point at = cell_of(own_place);
        SetCurrentColor(GetSavedCustomColors()[static_cast<size_t>(at.y * columns + at.x)]);
    } else if (Inflate(light_place, 6, 0).Contains(point)) {
        SetCurrentColor(FromHsl(
            {hue_, saturation_, 1 - Part(point.y, light_place.top, light_place.bottom - 1)}));
    } else if (field_place.Contains(point)) {
        const double light = ToHsl(colour_).light;
        hue_ = Part(point.x, field_place.left, field_place.right);
        saturation_ = 1 - Part(point.y, field_place.top, field_place.bottom - 1);
        // On black and white no hue would show.
        colour_ = FromHsl({hue_, saturation_, light < 0.02 || light > 0.98 ? 0.5 : light});
        ShowNumbers();
        InvalidateRect(window());
    }
}

void CColorDialog::OnLButtonDown(uint32_t, Point point) {
    SetCapture(window());
    Pick(point);
}

void CColorDialog::OnMouseMove(uint32_t keys, Point point) {
    if (keys & MK_LBUTTON && GetCapture() == window())
        Pick(point);
}

void CColorDialog::OnLButtonUp(uint32_t, Point) {
    if (GetCapture() == window())
        ReleaseCapture();
}

} // namespace platform
