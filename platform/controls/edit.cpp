#include "platform/controls/edit.h"

#include <utility>

#include "platform/base/text.h"
#include "platform/controls/control.h"
#include "platform/controls/text_steps.h"
#include "platform/controls/theme.h"
#include "platform/controls/third_press.h"
#include "platform/draw/screen_font.h"

namespace platform {
namespace {

constexpr int margin = 3;

std::string OneLine(std::string_view text) {
    std::string line;
    for (const char c : text)
        if (c != '\r')
            line += c == '\n' ? ' ' : c;
    while (!text.empty() && text.back() == '\n' && !line.empty() && line.back() == ' ') {
        line.pop_back();
        text.remove_suffix(1);
    }
    return line;
}

class Edit : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    struct Contents {
        std::string text;
        size_t anchor = 0; // Where the selection began,
        size_t caret = 0;  // and where it is now.
        bool modified = false;
        bool operator==(const Contents&) const = default;
    };
    enum class Kind { typing, other }; // Typing in one go is undone in one go.

    size_t start() const { return std::min(now_.anchor, now_.caret); }
    size_t end() const { return std::max(now_.anchor, now_.caret); }
    std::string_view Selected() const {
        return std::string_view(now_.text).substr(start(), end() - start());
    }
    bool IsReadOnly() const { return Has(ES_READONLY); }

    std::optional<LResult> HandleText(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleInput(uint32_t message, WParam wparam, LParam lparam);

    // The text on the screen. What an input method is making up is in place of the selection.
    bool IsComposing() const { return !composition_.text.empty(); }
    std::string Shown() const;
    size_t ShownCaret() const { return IsComposing() ? start() + composition_.cursor : now_.caret; }

    int WidthUpTo(size_t place) const;
    int Left(size_t place) const { return margin + WidthUpTo(place) - scroll_; }
    int Top() const { return std::max((client().height() - LineHeight()) / 2, 0); }
    size_t PlaceAt(int x) const;

    void SetText(std::string text);
    LResult GetSelection(uint32_t* first, uint32_t* last) const;
    void Select(size_t anchor, size_t caret);
    void MoveCaret(size_t place, bool extend) { Select(extend ? now_.anchor : place, place); }
    void ShowCaretPlace();
    void Replace(size_t from, size_t to, std::string_view text, Kind kind);
    void Insert(std::string_view text, Kind kind);
    void Changed();
    bool Undo();

    void Copy() const;
    bool PressKey(uint32_t key);
    bool PressControlKey(uint32_t key);
    void Erase(size_t other);
    void Press(Point point, bool extend);
    void ShowComposition(const Composition* composition);
    void FocusChanged(bool focused) override;
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FontChanged() override;

    Contents now_;
    Contents before_; // What EM_UNDO brings back.
    bool can_undo_ = false;
    bool typing_ = false;
    bool undone_ = false; // What comes back next was taken back before.
    size_t limit_ = 0;    // In characters; 0: none.
    int scroll_ = 0;
    ThirdPress third_press_;
    Composition composition_;
};

LResult Edit::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleText(message, wparam, lparam))
        return *result;
    if (const auto result = HandleInput(message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_CREATE:
        now_.text = FromLParam<CreateStruct>(lparam)->text;
        return 0;
    case WM_GETDLGCODE:
        return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
    case WM_SIZE:
        ShowCaretPlace();
        Redraw();
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void Edit::FontChanged() {
    if (HasFocus()) {
        CreateCaret(window(), 1, LineHeight());
        ShowCaret(window());
    }
    ShowCaretPlace();
}

std::optional<LResult> Edit::HandleText(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_SETTEXT:
        SetText(lparam ? FromLParam<const char>(lparam) : "");
        return 1;
    case WM_GETTEXTLENGTH:
        return static_cast<LResult>(now_.text.size());
    case WM_GETTEXT:
        return static_cast<LResult>(CopyText(FromLParam<char>(lparam), wparam, now_.text));
    case EM_GETSEL:
        return GetSelection(reinterpret_cast<uint32_t*>(wparam), FromLParam<uint32_t>(lparam));
    case EM_SETSEL:
        if (static_cast<int>(wparam) < 0)
            Select(now_.caret, now_.caret);
        else
            Select(wparam,
                   static_cast<int>(lparam) < 0 ? now_.text.size() : static_cast<size_t>(lparam));
        return 0;
    case EM_SCROLLCARET:
        ShowCaretPlace();
        return 1;
    case EM_REPLACESEL:
        Replace(start(), end(), FromLParam<const char>(lparam), Kind::other);
        if (!wparam)
            can_undo_ = false;
        return 0;
    case EM_LIMITTEXT:
        limit_ = wparam;
        return 0;
    case EM_GETMODIFY:
        return now_.modified;
    case EM_SETMODIFY:
        now_.modified = wparam != 0;
        // When this text was taken, the one before would be news again.
        before_.modified = !now_.modified && before_.text != now_.text;
        return 0;
    case EM_CANUNDO:
        return can_undo_;
    case EM_UNDO:
        return Undo();
    case EM_EMPTYUNDOBUFFER:
        can_undo_ = typing_ = undone_ = false;
        return 0;
    case EM_SETREADONLY:
        ModifyStyle(window(), ES_READONLY, wparam ? ES_READONLY : 0);
        Redraw();
        return 1;
    case EM_POSFROMCHAR:
        if (wparam >= now_.text.size())
            return -1;
        return MakeLong(Left(CharacterStart(now_.text, wparam)), Top());
    default:
        return {};
    }
}

std::optional<LResult> Edit::HandleInput(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_CUT:
    case WM_COPY:
        Copy();
        if (message == WM_CUT && !IsReadOnly())
            Insert("", Kind::other);
        return 0;
    case WM_PASTE:
        if (!IsReadOnly())
            Insert(OneLine(SoundText(GetClipboardData(CF_TEXT).value_or(""))), Kind::other);
        return 0;
    case WM_CLEAR:
        if (!IsReadOnly())
            Insert("", Kind::other);
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR: {
        if (wparam < ' ' || wparam == 127 || IsReadOnly())
            return 0;
        if (Has(ES_NUMBER) && (wparam < '0' || wparam > '9')) {
            MessageBeep();
            return 0;
        }
        std::string text;
        AppendCharacter(text, static_cast<char32_t>(wparam));
        Insert(text, Kind::typing);
        return 0;
    }
    case WM_IME_COMPOSITION:
        ShowComposition(FromLParam<const Composition>(lparam));
        return 0;
    case WM_LBUTTONDOWN:
        if (third_press_.IsAt(PointOf(lparam)))
            Select(0, now_.text.size());
        else
            Press(PointOf(lparam), wparam & MK_SHIFT);
        return 0;
    case WM_MOUSEMOVE:
        if (GetCapture() == window())
            MoveCaret(PlaceAt(PointOf(lparam).x), true);
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == window())
            ReleaseCapture();
        return 0;
    case WM_LBUTTONDBLCLK: {
        const auto [first, last] = WordAt(now_.text, PlaceAt(PointOf(lparam).x));
        Select(first, last);
        third_press_.ExpectAt(PointOf(lparam));
        return 0;
    }
    default:
        return {};
    }
}

std::string Edit::Shown() const {
    std::string text = now_.text;
    if (IsComposing())
        text.replace(start(), end() - start(), composition_.text);
    return text;
}

int Edit::WidthUpTo(size_t place) const {
    const auto screen_font = ScreenFont::Of(font());
    const std::string text = Shown();
    int width = 0;
    for (size_t at = 0; at < place && at < text.size();)
        width += screen_font->Width(NextCharacter(text, at));
    return width;
}

// The stop nearest to a place across the client area.
size_t Edit::PlaceAt(int x) const {
    const auto screen_font = ScreenFont::Of(font());
    int left = margin - scroll_;
    size_t at = 0;
    while (at < now_.text.size()) {
        const size_t next = NextStop(now_.text, at);
        int width = 0;
        for (size_t i = at; i < next;)
            width += screen_font->Width(NextCharacter(now_.text, i));
        if (x < left + (width + 1) / 2)
            break;
        left += width;
        at = next;
    }
    return at;
}

void Edit::SetText(std::string text) {
    now_ = {std::move(text), 0, 0};
    can_undo_ = typing_ = undone_ = false;
    scroll_ = 0;
    Changed();
}

LResult Edit::GetSelection(uint32_t* first, uint32_t* last) const {
    if (first)
        *first = static_cast<uint32_t>(start());
    if (last)
        *last = static_cast<uint32_t>(end());
    return MakeLong(static_cast<int>(start()), static_cast<int>(end()));
}

void Edit::Select(size_t anchor, size_t caret) {
    now_.anchor = CharacterStart(now_.text, anchor);
    now_.caret = CharacterStart(now_.text, caret);
    typing_ = false;
    ShowCaretPlace();
    Redraw();
}

// Scrolls until the caret is in sight, and no further than the text needs.
void Edit::ShowCaretPlace() {
    const int room = std::max(client().width() - 2 * margin - 1, 1);
    const int caret = WidthUpTo(ShownCaret());
    const int longest = std::max(WidthUpTo(std::string::npos) - room, 0);
    const int old = scroll_;
    scroll_ = std::clamp(scroll_, std::max(caret - room, 0), std::max(caret, 0));
    scroll_ = std::min(scroll_, longest);
    if (scroll_ != old)
        Redraw();
    if (HasFocus())
        SetCaretPos({Left(ShownCaret()), Top()});
}

void Edit::Replace(size_t from, size_t to, std::string_view text, Kind kind) {
    if (!(kind == Kind::typing && typing_ && can_undo_))
        before_ = now_;
    now_.text.replace(from, to - from, text);
    now_.anchor = now_.caret = from + text.size();
    can_undo_ = true;
    typing_ = kind == Kind::typing;
    undone_ = false;
    now_.modified = true;
    Changed();
}

// In place of the selection, as far as the limit allows.
void Edit::Insert(std::string_view text, Kind kind) {
    if (text.empty() && start() == end())
        return;
    if (limit_ > 0) {
        const size_t others = CharacterCount(now_.text) - CharacterCount(Selected());
        const size_t room = limit_ - std::min(limit_, others);
        if (CharacterCount(text) > room) {
            text = FirstCharacters(text, room);
            if (text.empty())
                return MessageBeep();
        }
    }
    Replace(start(), end(), text, kind);
}

void Edit::Changed() {
    ShowCaretPlace();
    Redraw();
    Command(EN_UPDATE);
    Command(EN_CHANGE);
}

bool Edit::Undo() {
    if (!can_undo_)
        return false;
    std::swap(now_, before_);
    typing_ = false;
    undone_ = !undone_;
    Changed();
    return true;
}

void Edit::Copy() const {
    if (start() != end())
        SetClipboard({{{CF_TEXT, std::string(Selected())}}});
}

// Deletes the selection, or everything up to another place.
void Edit::Erase(size_t other) {
    if (IsReadOnly())
        return;
    if (start() != end())
        Replace(start(), end(), "", Kind::typing);
    else if (other != now_.caret)
        Replace(std::min(other, now_.caret), std::max(other, now_.caret), "", Kind::typing);
}

bool Edit::PressKey(uint32_t key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    const bool control = GetKeyState(VK_CONTROL) < 0;
    const std::string& text = now_.text;
    switch (key) {
    case VK_LEFT:
    case VK_UP:
        if (!shift && !control && start() != end())
            MoveCaret(start(), false);
        else
            MoveCaret(control ? PreviousWord(text, now_.caret) : PreviousStop(text, now_.caret),
                      shift);
        return true;
    case VK_RIGHT:
    case VK_DOWN:
        if (!shift && !control && start() != end())
            MoveCaret(end(), false);
        else
            MoveCaret(control ? NextWord(text, now_.caret) : NextStop(text, now_.caret), shift);
        return true;
    case VK_HOME:
        MoveCaret(0, shift);
        return true;
    case VK_END:
        MoveCaret(text.size(), shift);
        return true;
    case VK_BACK:
        Erase(control ? PreviousWord(text, now_.caret) : PreviousStop(text, now_.caret));
        return true;
    case VK_DELETE:
        if (shift)
            SendMessage(window(), WM_CUT);
        else
            Erase(control ? NextWord(text, now_.caret) : NextStop(text, now_.caret));
        return true;
    case VK_INSERT:
        if (shift || control)
            SendMessage(window(), shift ? WM_PASTE : WM_COPY);
        return true;
    default:
        return control && PressControlKey(key);
    }
}

bool Edit::PressControlKey(uint32_t key) {
    switch (key) {
    case 'A':
        Select(0, now_.text.size());
        return true;
    case 'C':
        SendMessage(window(), WM_COPY);
        return true;
    case 'X':
        SendMessage(window(), WM_CUT);
        return true;
    case 'V':
        SendMessage(window(), WM_PASTE);
        return true;
    case 'Z':
        if (!IsReadOnly() && undone_ == (GetKeyState(VK_SHIFT) < 0))
            SendMessage(window(), EM_UNDO);
        return true;
    default:
        return false;
    }
}

void Edit::Press(Point point, bool extend) {
    SetFocus(window());
    CommitComposition();
    SetCapture(window());
    MoveCaret(PlaceAt(point.x), extend);
}

void Edit::ShowComposition(const Composition* composition) {
    composition_ = *composition;
    composition_.cursor = CharacterStart(composition_.text, composition_.cursor);
    ShowCaretPlace();
    Redraw();
}

void Edit::FocusChanged(bool focused) {
    typing_ = false;
    if (focused) {
        CreateCaret(window(), 1, LineHeight());
        ShowCaretPlace();
        ShowCaret(window());
    } else {
        DestroyCaret();
    }
    Redraw();
    Command(focused ? EN_SETFOCUS : EN_KILLFOCUS);
}

void Edit::Describe(Accessible& object) {
    object.role = AccessibleRole::field;
    object.name.clear();
    object.value = now_.text;
    object.read_only = IsReadOnly();
    object.selection_start = start();
    object.selection_end = end();
}

void Edit::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    const Rect all = client();
    const bool field = IsEnabled() && !IsReadOnly();
    context.FillRect(all, AskColours(field ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC, context));
    context.SelectFont(font());
    context.SetTransparent(true);
    context.IntersectClipRect(Inflate(all, -margin + 1, 0));
    if (!IsEnabled())
        context.SetTextColor(theme.grey_text);
    context.TextOut({Left(0), Top()}, Shown());
    if (IsComposing()) {
        const int bottom = Top() + LineHeight();
        context.FillRect(
            {Left(start()), bottom - 1, Left(start() + composition_.text.size()), bottom},
            theme.text);
    } else if (start() != end() && (HasFocus() || Has(ES_NOHIDESEL))) {
        const Rect selection = {Left(start()), Top(), Left(end()), Top() + LineHeight()};
        context.FillRect(selection, HasFocus() ? theme.text : theme.faded_selection);
        context.IntersectClipRect(selection);
        context.SetTextColor(HasFocus() ? theme.accent_text : theme.text);
        context.TextOut({Left(0), Top()}, now_.text);
    }
}

} // namespace

void RegisterEdit() {
    RegisterControl<Edit>("Edit", CursorShape::beam);
}

} // namespace platform
