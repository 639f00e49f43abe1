#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/rich_edit_window.h"
#include "platform/controls/rtf.h"
#include "platform/controls/text_steps.h"

namespace platform {

ClipboardFormat RtfClipboardFormat() {
    static const ClipboardFormat format = RegisterClipboardFormat("Rich Text Format");
    return format;
}

std::optional<LResult> RichEdit::HandleInput(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode(wparam);
    case WM_CUT:
    case WM_COPY:
        Copy();
        if (message == WM_CUT && !IsReadOnly())
            Erase(start(), end(), Kind::other);
        return 0;
    case WM_CLEAR:
        if (!IsReadOnly())
            Erase(start(), end(), Kind::other);
        return 0;
    case WM_PASTE:
        Paste(0);
        return 0;
    case EM_PASTESPECIAL:
        Paste(static_cast<ClipboardFormat>(wparam));
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR: {
        if (wparam < ' ' || wparam == 127 || IsReadOnly())
            return 0;
        std::string text;
        AppendCharacter(text, static_cast<char32_t>(wparam));
        Insert(text, Kind::typing);
        if (wparam == ' ') // Undo goes back by words.
            newest_kind_ = Kind::other;
        return 0;
    }
    case WM_IME_COMPOSITION:
        Compose(*FromLParam<const Composition>(lparam));
        return 0;
    case WM_LBUTTONDOWN:
        if (third_press_.IsAt(PointOf(lparam)))
            SelectParagraph();
        else
            Press(PointOf(lparam), wparam & MK_SHIFT);
        return 0;
    case WM_LBUTTONDBLCLK: {
        bool at_line_end = false;
        pressed_word_ = WordAt(text_.text(), PlaceAt(PointOf(lparam), at_line_end));
        Select(pressed_word_.first, pressed_word_.second);
        drags_words_ = true;
        third_press_.ExpectAt(PointOf(lparam));
        HoldMouse(true);
        return 0;
    }
    case WM_MOUSEMOVE:
        if (GetCapture() == window())
            Drag(PointOf(lparam));
        return 0;
    case WM_MOUSEWHEEL:
        if (!Has(WS_VSCROLL))
            return {};
        ScrollTo(scroll_ + WheelLines(wparam) * 16);
        return 0;
    default:
        return {};
    }
}

void RichEdit::Compose(const Composition& composition) {
    composition_ = composition;
    composition_.cursor = CharacterStart(composition_.text, composition_.cursor);
    Arrange();
    ShowCaretPlace();
}

void RichEdit::FocusChanged(bool focused) {
    newest_kind_ = Kind::other;
    if (focused)
        PlaceCaret();
    else
        DestroyCaret();
    Redraw();
    Command(focused ? EN_SETFOCUS : EN_KILLFOCUS);
}

void RichEdit::Repeat() {
    Drag(ScreenToClient(window(), GetCursorPos())); // Scrolls while the mouse is outside.
}

LResult RichEdit::DialogCode(WParam key) const {
    const bool takes_it = key == VK_RETURN && Has(ES_WANTRETURN);
    return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL | (takes_it ? DLGC_WANTALLKEYS : 0);
}

// ---- The clipboard

void RichEdit::Copy() const {
    if (start() == end())
        return;
    const RichText part = text_.Part(start(), end());
    SetClipboard(
        {{{RtfClipboardFormat(), WriteRtf(part, true)}, {CF_TEXT, std::string(part.text())}}});
}

void RichEdit::Paste(ClipboardFormat format) {
    if (IsReadOnly())
        return;
    if (format != CF_TEXT && Has(ES_MULTILINE) && limit_ == 0)
        if (const auto rtf = GetClipboardData(RtfClipboardFormat()))
            if (const auto piece = ReadRtf(*rtf, TypingFormat())) {
                if (piece->size() > 0)
                    Replace(start(), end(), *piece);
                return;
            }
    std::string text = WithLineFeeds(SoundText(GetClipboardData(CF_TEXT).value_or("")));
    if (!Has(ES_MULTILINE))
        std::replace(text.begin(), text.end(), '\n', ' ');
    if (!text.empty())
        Insert(text, Kind::other);
}

// ---- Keys

bool RichEdit::PressKey(uint32_t key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    const bool control = GetKeyState(VK_CONTROL) < 0;
    const std::string_view text = text_.text();
    const RichLayout::Line line = layout_.lines()[layout_.LineOf(caret_, at_line_end_)];
    const int page = std::max(client().height() / std::max(line.height, 1) - 1, 1);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        MoveAcross(key == VK_RIGHT, control);
        return true;
    case VK_UP:
    case VK_DOWN:
        MoveLines(key == VK_UP ? -1 : 1);
        return true;
    case VK_PRIOR:
    case VK_NEXT:
        MoveLines(key == VK_PRIOR ? -page : page);
        return true;
    case VK_HOME: // Not of the line: where the text is shown in the end, it has other lines.
        MoveCaret(control ? 0 : ParagraphAt(caret_).first);
        return true;
    case VK_END:
        MoveCaret(control ? text.size() : ParagraphAt(caret_).second);
        return true;
    case VK_BACK:
        EraseTo(control ? PreviousWord(text, caret_) : PreviousStop(text, caret_));
        return true;
    case VK_DELETE:
        if (shift)
            SendMessage(window(), WM_CUT);
        else
            EraseTo(control ? NextWord(text, caret_) : NextStop(text, caret_));
        return true;
    case VK_INSERT:
        if (shift || control)
            SendMessage(window(), shift ? WM_PASTE : WM_COPY);
        return true;
    case VK_RETURN:
    case VK_TAB:
        if (IsReadOnly() || !Has(ES_MULTILINE))
            return false;
        Insert(key == VK_TAB ? "\t" : "\n", Kind::other);
        return true;
    default:
        return control && PressControlKey(key);
    }
}

bool RichEdit::PressControlKey(uint32_t key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    switch (key) {
    case 'A':
        Select(0, text_.size());
        return true;
    case 'C':
        SendMessage(window(), WM_COPY);
        return true;
    case 'X':
        SendMessage(window(), WM_CUT);
        return true;
    case 'V': // With Shift only the text.
        SendMessage(window(), shift ? EM_PASTESPECIAL : WM_PASTE, shift ? CF_TEXT : 0);
        return true;
    case 'Z':
    case 'Y':
        if (!IsReadOnly())
            SendMessage(window(), key == 'Y' || shift ? EM_REDO : EM_UNDO);
        return true;
    default:
        return false;
    }
}

std::pair<size_t, size_t> RichEdit::ParagraphAt(size_t place) const {
    const std::string_view text = text_.text();
    const size_t before = text.substr(0, place).rfind('\n');
    return {before == text.npos ? 0 : before + 1, std::min(text.find('\n', place), text.size())};
}

void RichEdit::MoveCaret(size_t place, bool at_line_end) {
    Select(GetKeyState(VK_SHIFT) < 0 ? anchor_ : place, place, at_line_end);
    ShowCaretPlace();
}

void RichEdit::MoveAcross(bool forward, bool by_word) {
    const std::string_view text = text_.text();
    if (start() != end() && GetKeyState(VK_SHIFT) >= 0 && !by_word)
        MoveCaret(forward ? end() : start());
    else if (forward)
        MoveCaret(by_word ? NextWord(text, caret_) : NextStop(text, caret_));
    else
        MoveCaret(by_word ? PreviousWord(text, caret_) : PreviousStop(text, caret_));
}

void RichEdit::MoveLines(int lines) {
    const auto& all = layout_.lines();
    const auto from = static_cast<int>(layout_.LineOf(caret_, at_line_end_));
    const int last = static_cast<int>(all.size()) - 1;
    const int x = wanted_x_ >= 0 ? wanted_x_ : layout_.XOf(all[static_cast<size_t>(from)], caret_);
    const RichLayout::Line line = all[static_cast<size_t>(std::clamp(from + lines, 0, last))];
    const size_t place = layout_.PlaceAt(line, x, text_.text());
    MoveCaret(place, place == line.end && line.next == line.end);
    wanted_x_ = x;
}

void RichEdit::EraseTo(size_t place) {
    if (IsReadOnly())
        return;
    if (start() != end())
        Erase(start(), end(), Kind::other);
    else
        Erase(std::min(place, caret_), std::max(place, caret_), Kind::erasing);
}

// ---- The mouse

void RichEdit::Press(Point point, bool extend) {
    SetFocus(window());
    CommitComposition();
    HoldMouse(true);
    bool at_line_end = false;
    const size_t place = PlaceAt(point, at_line_end);
    pressed_word_ = WordAt(text_.text(), place);
    drags_words_ = false;
    Select(extend ? anchor_ : place, place, at_line_end);
}

void RichEdit::SelectParagraph() {
    const auto [begin, end] = ParagraphAt(start());
    Select(begin, end);
}

// Once the selection leaves the word that it began in, whole words are taken.
void RichEdit::Drag(Point point) {
    bool at_line_end = false;
    const size_t place = PlaceAt(point, at_line_end);
    const auto [first, last] = pressed_word_;
    const bool left_word = place < first || place > last;
    if (drags_words_ || (selects_words_ && left_word)) {
        const auto word = WordAt(text_.text(), place);
        if (place < first)
            Select(last, word.first);
        else if (place > last)
            Select(first, word.second);
        else
            Select(first, last);
    } else if (place != caret_) {
        Select(anchor_, place, at_line_end);
    }
    if (!client().Contains(point))
        ShowCaretPlace();
}

} // namespace platform
