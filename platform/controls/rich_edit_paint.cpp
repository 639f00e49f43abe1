#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/rich_edit_window.h"
#include "platform/controls/theme.h"
#include "platform/draw/screen_font.h"

namespace platform {
namespace {

constexpr int page_margin = 4;

int RiseOf(TextFormat::Script script, int ascent) {
    return script == TextFormat::raised    ? ascent / 2
           : script == TextFormat::lowered ? -ascent / 4
                                           : 0;
}

} // namespace

Colour RichEdit::Background() const {
    return background_.value_or(GetTheme().field);
}

// ---- Places

// The scroll bar comes and goes with the height of the text, and each time this runs again with
// another width. A text with tabs could want the bar only while it has none, so the second time
// leaves it as it is.
void RichEdit::Arrange() {
    if (IsComposing()) {
        TextFormat format = TypingFormat();
        format.underline = true;
        composed_ = text_;
        composed_.Erase(start(), end());
        composed_.Insert(start(), composition_.text, format);
    }
    const Rect all = client();
    layout_.Set(Shown(), all.width() - 2 * page_margin - 1);
    const int height = layout_.height() + 2 * page_margin;
    scroll_ = std::clamp(scroll_, 0, std::max(height - all.height(), 0));
    arranging_++;
    if (has_scroll_bar_ && arranging_ <= 2)
        SetScrollInfo(window(), SB_VERT,
                      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                       .maximum = height - 1,
                       .page = height > all.height() ? std::max(all.height(), 1) : height + 1,
                       .position = scroll_});
    arranging_--;
    PlaceCaret();
    Redraw();
}

void RichEdit::ScrollTo(int place) {
    const int highest = std::max(layout_.height() + 2 * page_margin - client().height(), 0);
    place = std::clamp(place, 0, highest);
    if (std::exchange(scroll_, place) == place)
        return;
    SetScrollPos(window(), SB_VERT, scroll_);
    PlaceCaret();
    Redraw();
}

void RichEdit::Scroll(WParam wparam) {
    const int page = std::max(client().height() - 16, 16);
    const int thumb = PlaceOfThumb(window(), SB_VERT, HighWord(wparam));
    ScrollTo(PositionAfter(LowWord(wparam), scroll_, 16, page, thumb));
}

Rect RichEdit::CaretRect() const {
    const size_t caret = ShownCaret();
    const RichLayout::Line& line =
        layout_.lines()[layout_.LineOf(caret, at_line_end_ || IsComposing())];
    const TextMetrics metrics = ScreenFont::Of(ScreenFontOf(TypingFormat()))->metrics();
    const int x = page_margin + layout_.XOf(line, caret);
    const int top = page_margin + line.top + line.ascent - metrics.ascent - scroll_;
    return {x, top, x + 1, top + metrics.ascent + metrics.descent};
}

// A caret out of sight is hidden but stays, since input methods need one.
void RichEdit::PlaceCaret() {
    if (!HasFocus() || layout_.lines().empty())
        return;
    const Rect caret = CaretRect();
    CreateCaret(window(), 1, caret.height());
    SetCaretPos(caret.corner());
    if (!Intersect(caret, client()).empty())
        ShowCaret(window());
}

void RichEdit::ShowCaretPlace() {
    const Rect caret = CaretRect();
    const int room = client().height();
    if (caret.top < page_margin)
        ScrollTo(scroll_ + caret.top - page_margin);
    else if (caret.bottom > room - page_margin)
        ScrollTo(scroll_ + std::min(caret.bottom - room + page_margin, caret.top - page_margin));
    PlaceCaret();
}

Point RichEdit::PointAt(size_t place) const {
    const RichLayout::Line& line = layout_.lines()[layout_.LineOf(place)];
    return {page_margin + layout_.XOf(line, std::min(place, text_.size())),
            page_margin + line.top - scroll_};
}

size_t RichEdit::PlaceAt(Point point, bool& at_line_end) const {
    const RichLayout::Line& line =
        layout_.lines()[layout_.LineAtY(point.y - page_margin + scroll_)];
    const size_t place = layout_.PlaceAt(line, point.x - page_margin, text_.text());
    at_line_end = place == line.end && line.next == line.end;
    return place;
}

// ---- Drawing

void RichEdit::Describe(Accessible& object) {
    object.role = AccessibleRole::field;
    object.name.clear();
    object.value = text_.text();
    object.read_only = IsReadOnly();
    object.selection_start = start();
    object.selection_end = end();
}

void RichEdit::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    const Rect outdated = context.GetClipBox();
    context.FillRect(client(), Background());
    context.SetTransparent(true);
    const bool shows_selection = start() != end() && !IsComposing() && !selection_hidden_ &&
                                 (HasFocus() || Has(ES_NOHIDESEL));
    const Colour marked = HasFocus() ? theme.accent : theme.faded_selection;
    const auto& lines = layout_.lines();
    for (size_t i = layout_.LineAtY(outdated.top - page_margin + scroll_); i < lines.size(); i++) {
        const RichLayout::Line& line = lines[i];
        const int top = page_margin + line.top - scroll_;
        if (top >= outdated.bottom)
            break;
        PaintLine(context, line, false);
        if (!shows_selection || end() <= line.start || start() >= line.next)
            continue;
        const size_t first = std::max(start(), line.start);
        const bool with_mark = end() > line.end && line.next > line.end;
        const Rect selection = {page_margin + layout_.XOf(line, first), top,
                                page_margin + layout_.XOf(line, std::min(end(), line.end)) +
                                    (with_mark ? 4 : 0),
                                top + line.height};
        const int state = context.SaveDC();
        context.FillRect(selection, marked);
        context.IntersectClipRect(selection);
        PaintLine(context, line, true);
        context.RestoreDC(state);
    }
}

void RichEdit::PaintLine(DeviceContext& context, const RichLayout::Line& line,
                         bool selected) const {
    const Theme& theme = GetTheme();
    size_t run_end = 0;
    for (const RichText::Run& run : Shown().runs()) {
        const size_t run_start = run_end;
        run_end += run.length;
        if (run_end <= line.start)
            continue;
        if (run_start >= line.end)
            break;
        const TextFormat& format = run.format;
        const FontHandle font = ScreenFontOf(format);
        const int baseline = page_margin + line.top + line.ascent - scroll_;
        const int ascent = ScreenFont::Of(font)->metrics().ascent;
        const int top = baseline - ascent - RiseOf(format.script, ascent);
        context.SelectFont(font);
        const Colour on_mark = HasFocus() ? theme.accent_text : theme.text;
        context.SetTextColor(!IsEnabled()              ? theme.grey_text
                             : selected                ? on_mark
                             : format.automatic_colour ? theme.text
                                                       : format.colour);
        const size_t end = std::min(run_end, line.end);
        for (size_t at = std::max(run_start, line.start); at < end;) {
            const size_t stop = std::min(Shown().all().find('\t', at), end);
            if (stop > at)
                context.TextOut({page_margin + layout_.XOf(line, at), top},
                                Shown().all().substr(at, stop - at));
            at = stop + 1;
        }
    }
}

} // namespace platform
