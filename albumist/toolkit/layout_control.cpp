// How much room each kind of control needs.

#include <cmath>

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/layout.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

WindowContext MeasuringContext(WindowHandle window) {
    WindowContext context = GetDC(0);
    const FontHandle font = GetWindowFont(window);
    context->SelectFont(font ? font : GetDefaultGuiFont());
    return context;
}

Size TextInBox(WindowHandle window, Size box, uint32_t flags) {
    std::string text = GetWindowText(window);
    Rect rect = MakeRect({}, box);
    MeasuringContext(window)->DrawText(text, rect, DT_CALCRECT | flags);
    return rect.size();
}

// A long text is broken into a box that is about `wideness` times as wide as it is high.
Size FoldedText(WindowHandle window, Size one_line, int wideness, uint32_t flags) {
    const double width =
        std::sqrt(static_cast<double>(wideness) * one_line.width * one_line.height);
    const Size folded =
        TextInBox(window, {static_cast<int>(width), static_cast<int>(width / wideness)}, flags);
    return folded.height > one_line.height ? folded : one_line;
}

const VQK_Control* SkinOf(WindowHandle window) {
    return dynamic_cast<const VQK_Control*>(CWnd::FromHandle(window));
}

// What a button or a label has around its text.
struct Padding {
    double width = 0;
    int height = 0;
    VQK_ImageLayout pictures;

    static int Beside(std::optional<VQK_Align> alignment, int picture) {
        return alignment && alignment != VQK_Align::centre ? picture : 0;
    }
    static int WithPicture(int length, std::optional<VQK_Align> alignment, int picture) {
        return alignment == VQK_Align::centre ? std::max(length, picture)
                                              : length + Beside(alignment, picture);
    }

    Size Around(Size text) const {
        return {WithPicture(static_cast<int>(text.width + width), pictures.horizontal,
                            pictures.size.width),
                WithPicture(text.height + height, pictures.vertical, pictures.size.height)};
    }
    Size Inside(Size all) const {
        return {static_cast<int>(all.width - width) -
                    Beside(pictures.horizontal, pictures.size.width),
                all.height - height - Beside(pictures.vertical, pictures.size.height)};
    }
};

Padding PaddingOf(WindowHandle window) {
    const VQK_Control* skin = SkinOf(window);
    Padding padding;
    padding.pictures = (skin ? skin->GetImageLayout() : std::nullopt).value_or(VQK_ImageLayout());
    if (GetClassName(window) != "Button")
        return padding;
    const int line = CL_TextExtent(window, "X").height;
    const uint32_t style = GetWindowStyle(window);
    if (dynamic_cast<const VQK_Button*>(skin)) {
        const bool has_text = !GetWindowText(window).empty();
        padding.width = has_text ? 1.5 * line : 0;
        padding.height = has_text ? line / 3 : 0;
    } else if ((style & BS_TYPEMASK) <= BS_DEFPUSHBUTTON || style & BS_PUSHLIKE) {
        padding.width = line;
        padding.height = line / 3;
    } else {
        padding.width = 2 * line; // For the check mark.
    }
    return padding;
}

Size MeasureButton(WindowHandle window) {
    Size text = CL_TextExtent(window, GetWindowText(window));
    if (GetWindowStyle(window) & BS_MULTILINE && text.width > 0)
        text = FoldedText(window, text, 2, DT_WORDBREAK);
    return PaddingOf(window).Around(text);
}

Size MeasureStatic(WindowHandle window) {
    constexpr uint32_t never_wraps = 0xC; // The styles of a static that is no wrapping text.
    Size text = CL_TextExtent(window, GetWindowText(window));
    if (text.width > 0)
        text = FoldedText(window, text, 3,
                          GetWindowStyle(window) & never_wraps ? DT_SINGLELINE | DT_BOTTOM
                                                               : DT_WORDBREAK);
    const Size size = PaddingOf(window).Around(text);
    return size == Size() ? Size{1, 1} : size;
}

Size MeasureField(WindowHandle window, std::string_view sample) {
    const Size text = CL_TextExtent(window, sample);
    return {text.width + text.height / 3, text.height + text.height / 3};
}

WindowHandle BuddyOf(WindowHandle window) {
    return GetClassName(window) == "msctls_updown32" ? GetSpinBuddy(window) : 0;
}

Size MeasureByClass(WindowHandle window) {
    const std::string name = GetClassName(window);
    const auto is_one_of = [&](std::initializer_list<std::string_view> names) {
        return std::ranges::find(names, name) != names.end();
    };
    if (name == "Button")
        return MeasureButton(window);
    if (name == "Static")
        return MeasureStatic(window);
    if (name == "msctls_progress32")
        return CL_TextExtent(window, "X");
    if (name == "ComboBox") {
        const Size text = CL_TextExtent(window, "XXXXXX");
        return {text.width + text.height, GetWindowRect(window).height()};
    }
    if (is_one_of({"Edit", "ListBox", "RichEdit20A", "RICHEDIT"}))
        return MeasureField(window, "XXXXXX");
    if (name == "msctls_updown32")
        return BuddyOf(window) ? Size() : MeasureField(window, "X");
    if (is_one_of({"msctls_trackbar32", "SysTreeView32", "SysListView32", "AB_SplitterBar"}))
        return GetWindowRect(window).size();
    const Size text = CL_TextExtent(window, "XXXXXXXXXX");
    return {text.width + text.height, text.height + text.height / 3};
}

Size WithSizeHint(WindowHandle window, Size size) {
    const VQK_Control* skin = SkinOf(window);
    const VQK_SizeHint hint = skin ? skin->GetSizeHint() : VQK_SizeHint{.minimum = size};
    size = {std::max(size.width, hint.minimum.width), std::max(size.height, hint.minimum.height)};
    if (hint.aspect_ratio > 0 && size.width > size.height)
        size.height = static_cast<int>(std::ceil(size.width / hint.aspect_ratio));
    else if (hint.aspect_ratio > 0)
        size.width = static_cast<int>(std::ceil(size.height * hint.aspect_ratio));
    return size;
}

} // namespace

Size CL_TextExtent(WindowHandle window, std::string_view text) {
    return text.empty() ? Size() : MeasuringContext(window)->GetTextExtentPoint32(text);
}

Size CL_Control::Measure() {
    return measured_ =
               margins_.Around(window_ ? WithSizeHint(window_, MeasureByClass(window_)) : Size());
}

Size CL_Control::Arrange(Size available) {
    const std::string name = GetClassName(window_);
    if (name == "Static" || (name == "Button" && GetWindowStyle(window_) & BS_MULTILINE)) {
        const Padding padding = PaddingOf(window_);
        Size text = padding.Inside(margins_.Inside(available));
        if (!GetWindowText(window_).empty())
            text.height = TextInBox(window_, text, DT_WORDBREAK).height;
        available = margins_.Around(padding.Around(text));
    }
    return arranged_ = WithSizeHint(window_, available);
}

void CL_Control::Place(const Rect& rect) {
    if (!window_)
        return;
    if (const WindowHandle buddy = BuddyOf(window_)) {
        SetSpinBuddy(window_, buddy); // That puts it beside its buddy.
        return;
    }
    Rect place = margins_.Inside(rect);
    if (GetClassName(window_) == "ComboBox" && GetWindowStyle(window_) & CBS_DROPDOWN) {
        // The height that a combo box is given is that of its list.
        place.bottom = place.top + GetOpenComboPlace(window_).height();
    }
    SetWindowPos(window_, 0, place.left, place.top, place.width(), place.height(),
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}
