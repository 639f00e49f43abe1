#include "platform/controls/status_bar.h"

#include "platform/base/text.h"
#include "platform/controls/control.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

class StatusBar : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    struct Part {
        int right = -1;
        std::string text;
    };

    Rect PlaceOf(size_t part) const;
    Rect Grip() const;
    void SetText(size_t part, const char* text);
    void SetParts(size_t count, const int* edges);
    void Dock() const;
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;

    std::vector<Part> parts_ = std::vector<Part>(1);
};

LResult StatusBar::Handle(uint32_t message, WParam wparam, LParam lparam) {
    const size_t part = wparam & 0xFF;
    switch (message) {
    case WM_CREATE:
        parts_[0].text = FromLParam<CreateStruct>(lparam)->text;
        Dock();
        return 0;
    case WM_SIZE:
        Dock();
        Redraw();
        return 0;
    case WM_SETTEXT:
        SetText(0, FromLParam<const char>(lparam));
        return 1;
    case WM_GETTEXTLENGTH:
        return static_cast<LResult>(parts_[0].text.size());
    case WM_GETTEXT:
        return static_cast<LResult>(CopyText(FromLParam<char>(lparam), wparam, parts_[0].text));
    case SB_SETTEXT:
        SetText(part, FromLParam<const char>(lparam));
        return part < parts_.size();
    case SB_GETTEXT:
        if (part >= parts_.size())
            return 0;
        if (lparam)
            *FromLParam<std::string>(lparam) = parts_[part].text;
        return static_cast<LResult>(parts_[part].text.size());
    case SB_SETPARTS:
        SetParts(wparam, FromLParam<const int>(lparam));
        return 1;
    case WM_NCHITTEST:
        if (Grip().Contains(ScreenToClient(window(), PointOf(lparam))))
            return HTBOTTOMRIGHT;
        break;
    case WM_NCLBUTTONDOWN: // The grip sizes the window around the bar.
        if (wparam == HTBOTTOMRIGHT)
            return SendMessage(GetAncestor(window(), Ancestor::root), WM_SYSCOMMAND,
                               SC_SIZE + WMSZ_BOTTOMRIGHT, lparam);
        break;
    default:
        break;
    }
    return Control::Handle(message, wparam, lparam);
}

Rect StatusBar::Grip() const {
    if (!Has(SBARS_SIZEGRIP) || IsZoomed(GetAncestor(window(), Ancestor::root)))
        return {};
    const Rect all = client();
    return {all.right - 14, all.bottom - 14, all.right, all.bottom};
}

Rect StatusBar::PlaceOf(size_t part) const {
    if (part >= parts_.size())
        return {};
    const Rect all = client();
    const auto edge = [&](int right) { return right < 0 ? all.right : right; };
    return {part == 0 ? 0 : edge(parts_[part - 1].right), 2, edge(parts_[part].right), all.bottom};
}

void StatusBar::SetText(size_t part, const char* text) {
    if (part >= parts_.size())
        return;
    parts_[part].text = text ? text : "";
    Redraw(PlaceOf(part));
}

void StatusBar::SetParts(size_t count, const int* edges) {
    parts_.resize(std::clamp<size_t>(count, 1, 256));
    for (size_t i = 0; i < count && i < parts_.size(); i++)
        parts_[i].right = edges[i];
    Redraw();
}

void StatusBar::Dock() const {
    const Rect all = GetClientRect(parent());
    const int height = LineHeight() + 8;
    const Rect place = {0, all.bottom - height, all.right, all.bottom};
    if (GetPlaceInParent(window()) != place)
        MoveWindow(window(), place);
}

void StatusBar::Describe(Accessible& object) {
    object.role = AccessibleRole::status_line;
}

void StatusBar::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    const Rect all = client();
    context.FillRect(all, theme.face);
    context.FillRect({0, 0, all.right, 1}, theme.line);
    context.SelectFont(font());
    context.SetTransparent(true);
    context.SetTextColor(theme.text);
    for (size_t i = 0; i < parts_.size(); i++) {
        const Rect place = PlaceOf(i);
        if (i > 0)
            context.FillRect({place.left, 4, place.left + 1, all.bottom - 4}, theme.line);
        context.DrawText(parts_[i].text, Inflate(place, -6, 0),
                         DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    const Rect grip = Grip();
    for (int row = 0; row < 3 && !grip.empty(); row++)
        for (int dot = 0; dot <= row; dot++) {
            const Point at = {grip.right - 4 - 4 * dot, grip.bottom - 12 + 4 * row};
            context.FillRect(MakeRect(at, {2, 2}), theme.line);
        }
}

} // namespace

void RegisterStatusBar() {
    RegisterControl<StatusBar>("msctls_statusbar32");
}

} // namespace platform
