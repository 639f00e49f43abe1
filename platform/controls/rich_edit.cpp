#include "platform/controls/rich_edit.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/rich_edit_window.h"
#include "platform/controls/rtf.h"
#include "platform/controls/text_steps.h"

namespace platform {
namespace {

constexpr size_t most_steps = 100;
constexpr size_t stream_block = 4096;
constexpr int twips_per_half_point = 10;

CharFormat PublicFormat(const TextFormat& format) {
    CharFormat result;
    result.effects = (format.bold ? CFE_BOLD : 0) | (format.italic ? CFE_ITALIC : 0) |
                     (format.underline ? CFE_UNDERLINE : 0) |
                     (format.automatic_colour ? CFE_AUTOCOLOR : 0);
    result.height = format.size * twips_per_half_point;
    result.colour = format.automatic_colour ? GetSysColor(COLOR_WINDOWTEXT) : format.colour;
    result.character_set = format.character_set;
    result.pitch_and_family = format.pitch_and_family;
    result.face = format.face;
    return result;
}

// Which parts of two formats are the same.
uint32_t SameParts(const TextFormat& a, const TextFormat& b) {
    const bool same_colour = a.automatic_colour == b.automatic_colour && a.colour == b.colour;
    return (a.bold == b.bold ? CFM_BOLD : 0) | (a.italic == b.italic ? CFM_ITALIC : 0) |
           (a.underline == b.underline ? CFM_UNDERLINE : 0) | (a.size == b.size ? CFM_SIZE : 0) |
           (same_colour ? CFM_COLOR : 0) | (a.face == b.face ? CFM_FACE : 0) |
           (a.character_set == b.character_set ? CFM_CHARSET : 0);
}

ParagraphFormat::Alignment AlignmentOf(ParagraphAlignment alignment) {
    return alignment >= ParagraphFormat::left && alignment <= ParagraphFormat::justified
               ? static_cast<ParagraphFormat::Alignment>(alignment)
               : ParagraphFormat::left;
}

} // namespace

std::string WithLineFeeds(std::string_view text) {
    constexpr char32_t soft_hyphen = 0xAD;
    constexpr char32_t line_ends[] = {'\v', '\f', '\r', 0x85, 0x2028, 0x2029};
    std::string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t c = NextCharacter(text, at);
        if (c == soft_hyphen || (c == '\r' && text.substr(at).starts_with('\n')))
            continue;
        if (std::ranges::count(line_ends, c) != 0)
            result += '\n';
        else
            result += text.substr(start, at - start);
    }
    return result;
}

void ApplyFormat(const CharFormat& from, TextFormat& to) {
    if (from.mask & CFM_BOLD)
        to.bold = from.effects & CFE_BOLD;
    if (from.mask & CFM_ITALIC)
        to.italic = from.effects & CFE_ITALIC;
    if (from.mask & CFM_UNDERLINE)
        to.underline = from.effects & CFE_UNDERLINE;
    if (from.mask & CFM_SIZE)
        to.size =
            std::clamp((from.height + twips_per_half_point / 2) / twips_per_half_point, 2, 3276);
    if (from.mask & CFM_COLOR) {
        to.automatic_colour = from.effects & CFE_AUTOCOLOR;
        to.colour = to.automatic_colour ? black : from.colour & 0xFFFFFF;
    }
    if (from.mask & CFM_CHARSET)
        to.character_set = from.character_set & 0xFF;
    if (from.mask & CFM_FACE && !from.face.empty()) {
        to.face = CutText(from.face, 255);
        const int family = from.pitch_and_family & 0xF0;
        to.pitch_and_family = (from.pitch_and_family & 3) | (family <= 0x50 ? family : 0);
    }
}

LResult RichEdit::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleText(message, wparam, lparam))
        return *result;
    if (const auto result = HandleSelection(message, wparam, lparam))
        return *result;
    if (const auto result = HandleFormat(message, wparam, lparam))
        return *result;
    if (const auto result = HandleInput(message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_CREATE:
        has_scroll_bar_ = Has(WS_VSCROLL);
        SetText(FromLParam<CreateStruct>(lparam)->text);
        return 0;
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_VSCROLL:
        Scroll(wparam);
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

std::optional<LResult> RichEdit::HandleText(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_SETTEXT:
        SetText(lparam ? FromLParam<const char>(lparam) : "");
        return 1;
    case WM_GETTEXTLENGTH:
        return static_cast<LResult>(text_.size());
    case WM_GETTEXT:
        return static_cast<LResult>(CopyText(FromLParam<char>(lparam), wparam, text_.text()));
    case EM_STREAMIN:
        return StreamIn(static_cast<uint32_t>(wparam), *FromLParam<EditStream>(lparam));
    case EM_STREAMOUT:
        return StreamOut(static_cast<uint32_t>(wparam), *FromLParam<EditStream>(lparam));
    case EM_REPLACESEL:
        Replace(start(), end(), WithLineFeeds(FromLParam<const char>(lparam)), Kind::other);
        if (!wparam)
            undo_.clear();
        return 0;
    case EM_LIMITTEXT:
        limit_ = wparam;
        return 0;
    case EM_GETMODIFY:
        return modified_;
    case EM_SETMODIFY:
        modified_ = wparam != 0;
        return 0;
    case EM_CANUNDO:
        return !undo_.empty();
    case EM_CANREDO:
        return !redo_.empty();
    case EM_UNDO:
        return GoBack(undo_, redo_);
    case EM_REDO:
        return GoBack(redo_, undo_);
    case EM_EMPTYUNDOBUFFER:
        undo_.clear();
        redo_.clear();
        newest_kind_ = Kind::other;
        return 0;
    default:
        return {};
    }
}

std::optional<LResult> RichEdit::HandleSelection(uint32_t message, WParam wparam, LParam lparam) {
    const auto select = [&](LParam from, LParam to) {
        if (from < 0)
            Select(caret_, caret_);
        else
            Select(static_cast<size_t>(from), to < 0 ? text_.size() : static_cast<size_t>(to));
    };
    switch (message) {
    case EM_GETSEL:
        if (wparam)
            *reinterpret_cast<uint32_t*>(wparam) = static_cast<uint32_t>(start());
        if (lparam)
            *FromLParam<uint32_t>(lparam) = static_cast<uint32_t>(end());
        return MakeLong(static_cast<int>(start()), static_cast<int>(end()));
    case EM_SETSEL:
        select(static_cast<int>(wparam), static_cast<int>(lparam));
        return 0;
    case EM_EXGETSEL:
        *FromLParam<CharRange>(lparam) = {static_cast<int>(start()), static_cast<int>(end())};
        return 0;
    case EM_EXSETSEL: {
        const auto& range = *FromLParam<const CharRange>(lparam);
        select(range.minimum, range.maximum);
        return static_cast<LResult>(end());
    }
    case EM_GETSELTEXT:
        *FromLParam<std::string>(lparam) = text_.text().substr(start(), end() - start());
        return static_cast<LResult>(end() - start());
    case EM_HIDESELECTION:
        selection_hidden_ = wparam != 0;
        Redraw();
        return 0;
    case EM_SCROLLCARET:
        ShowCaretPlace();
        return 1;
    case EM_POSFROMCHAR:
        return MakeLong(PointAt(wparam));
    default:
        return {};
    }
}

std::optional<LResult> RichEdit::HandleFormat(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case EM_GETCHARFORMAT:
        return GetFormat(*FromLParam<CharFormat>(lparam));
    case EM_SETCHARFORMAT:
        return SetFormat(wparam & SCF_ALL, *FromLParam<const CharFormat>(lparam));
    case EM_GETPARAFORMAT:
        return GetParagraphs(*FromLParam<ParaFormat>(lparam));
    case EM_SETPARAFORMAT:
        return SetParagraphs(*FromLParam<const ParaFormat>(lparam));
    case EM_SETEVENTMASK:
        return std::exchange(events_, static_cast<uint32_t>(lparam));
    case EM_SETOPTIONS:
        ModifyStyle(window(), 0, static_cast<uint32_t>(lparam) & ECO_NOHIDESEL);
        selects_words_ |= (lparam & ECO_AUTOWORDSELECTION) != 0;
        return 0;
    case EM_SETREADONLY:
        ModifyStyle(window(), ES_READONLY, wparam ? ES_READONLY : 0);
        return 1;
    case EM_SETBKGNDCOLOR: {
        const Colour old = Background();
        background_ = wparam ? std::nullopt : std::optional(static_cast<Colour>(lparam));
        Redraw();
        return old;
    }
    default:
        return {};
    }
}

// ---- Whole texts

void RichEdit::StartWith(RichText text) {
    text_ = std::move(text);
    anchor_ = caret_ = 0;
    scroll_ = 0;
    undo_.clear();
    redo_.clear();
    modified_ = false;
    TextChanged();
}

// Keeps the format that the text began with.
void RichEdit::SetText(std::string_view text) {
    const ParagraphFormat paragraph = text_.paragraphs().front();
    const TextFormat format = text_.FormatAt(0);
    RichText whole(format);
    whole.ChangeParagraphs(0, 0, [&](ParagraphFormat& own) { own = paragraph; });
    whole.Insert(0, WithLineFeeds(text), format);
    StartWith(std::move(whole));
}

LResult RichEdit::StreamIn(uint32_t format, EditStream& stream) {
    std::string bytes;
    char block[stream_block];
    size_t done = 0;
    do {
        done = 0;
        stream.error = stream.callback(block, sizeof block, done);
        bytes.append(block, std::min(done, sizeof block));
    } while (stream.error == 0 && done > 0);

    std::optional<RichText> text;
    if (format & SF_RTF)
        text = ReadRtf(bytes);
    else
        (text = RichText(TypingFormat()))
            ->Insert(0, WithLineFeeds(SoundText(bytes)), TypingFormat());
    if (!text)
        return 0;
    const auto length = static_cast<LResult>(text->size());
    if (format & SFF_SELECTION) {
        Replace(start(), end(), *text);
        return length;
    }
    StartWith(std::move(*text));
    return length;
}

LResult RichEdit::StreamOut(uint32_t format, EditStream& stream) {
    const RichText part = format & SFF_SELECTION ? text_.Part(start(), end()) : text_;
    const std::string bytes = format & SF_RTF ? WriteRtf(part) : std::string(part.text());
    stream.error = 0;
    for (size_t at = 0; at < bytes.size() && stream.error == 0;) {
        std::string block = bytes.substr(at, stream_block);
        size_t done = block.size();
        stream.error = stream.callback(block.data(), block.size(), done);
        at += block.size();
    }
    return static_cast<LResult>(part.size());
}

// ---- Formats

TextFormat RichEdit::TypingFormat() const {
    if (typing_format_)
        return *typing_format_;
    const size_t at = start();
    const bool follows = start() == end() && at > 0 && text_.all()[at - 1] != '\n';
    return text_.FormatAt(follows ? at - 1 : at);
}

uint32_t RichEdit::GetFormat(CharFormat& format) const {
    const TextFormat first = TypingFormat();
    format = PublicFormat(first);
    format.mask = CFM_ALL;
    size_t at = 0;
    for (const RichText::Run& run : text_.runs()) {
        if (at < end() && at + run.length > start())
            format.mask &= SameParts(first, run.format);
        at += run.length;
    }
    return format.mask;
}

// An empty selection in a text only decides how the next letter will look.
bool RichEdit::SetFormat(bool everything, const CharFormat& format) {
    if (!everything && start() == end() && text_.size() > 0) {
        TextFormat next = TypingFormat();
        ApplyFormat(format, next);
        typing_format_ = next;
        PlaceCaret();
        return true;
    }
    RichText old = text_;
    const auto change = [&](TextFormat& one) { ApplyFormat(format, one); };
    typing_format_.reset();
    if (!text_.Change(everything ? 0 : start(), everything ? text_.size() : end(), change))
        return true;
    std::swap(old, text_);
    Remember(Kind::other);
    std::swap(old, text_);
    TextChanged();
    return true;
}

uint32_t RichEdit::GetParagraphs(ParaFormat& format) const {
    const size_t first = text_.ParagraphAt(start());
    const size_t last = text_.ParagraphAt(end());
    const ParagraphFormat& one = text_.paragraphs()[first];
    format.alignment = static_cast<uint16_t>(one.alignment);
    for (const TabStop& tab : one.tabs)
        format.tabs.push_back(tab.place);
    format.mask = PFM_ALIGNMENT | PFM_TABSTOPS;
    for (size_t i = first + 1; i <= last; i++) {
        if (text_.paragraphs()[i].alignment != one.alignment)
            format.mask &= ~PFM_ALIGNMENT;
        if (text_.paragraphs()[i].tabs != one.tabs)
            format.mask &= ~PFM_TABSTOPS;
    }
    return format.mask;
}

bool RichEdit::SetParagraphs(const ParaFormat& format) {
    RichText changed = text_;
    const bool differs = changed.ChangeParagraphs(start(), end(), [&](ParagraphFormat& one) {
        if (format.mask & PFM_ALIGNMENT)
            one.alignment = AlignmentOf(format.alignment);
        if (format.mask & PFM_TABSTOPS) {
            one.tabs.clear();
            for (const int tab : format.tabs)
                one.InsertTab({tab});
        }
    });
    if (differs) {
        Remember(Kind::other);
        text_ = std::move(changed);
        TextChanged();
    }
    return true;
}

// ---- Changes

// Called before a change. Letters typed in a row are one step.
void RichEdit::Remember(Kind kind) {
    const bool goes_on = kind != Kind::other && kind == newest_kind_ && !undo_.empty();
    newest_kind_ = kind;
    redo_.clear();
    if (goes_on)
        return;
    if (undo_.size() >= most_steps) // Undoing still ends with the text that it began with.
        undo_.erase(undo_.begin() + 1);
    undo_.push_back({text_, anchor_, caret_});
}

bool RichEdit::GoBack(std::vector<Step>& from, std::vector<Step>& to) {
    if (from.empty())
        return false;
    to.push_back({std::move(text_), anchor_, caret_});
    text_ = std::move(from.back().text);
    anchor_ = from.back().anchor;
    caret_ = from.back().caret;
    from.pop_back();
    newest_kind_ = Kind::other;
    typing_format_.reset();
    TextChanged();
    ShowCaretPlace();
    return true;
}

// An emptied text keeps the look that it had.
void RichEdit::EraseNow(size_t from, size_t to) {
    if (from == to)
        return;
    const TextFormat format = text_.FormatAt(from);
    text_.Erase(from, to);
    if (text_.size() == 0)
        text_.Change(0, 0, [&](TextFormat& mark) { mark = format; });
    else
        typing_format_ = format;
}

void RichEdit::Erase(size_t from, size_t to, Kind kind) {
    if (from == to)
        return;
    Remember(kind);
    EraseNow(from, to);
    anchor_ = caret_ = from;
    at_line_end_ = false;
    modified_ = true;
    TextChanged();
    ShowCaretPlace();
}

void RichEdit::Replace(size_t from, size_t to, std::string_view text, Kind kind) {
    const TextFormat format = TypingFormat();
    Remember(kind);
    EraseNow(from, to);
    text_.Insert(from, text, format);
    typing_format_.reset();
    anchor_ = caret_ = from + text.size();
    at_line_end_ = false;
    modified_ = true;
    TextChanged();
    ShowCaretPlace();
}

void RichEdit::Replace(size_t from, size_t to, const RichText& piece) {
    Remember(Kind::other);
    EraseNow(from, to);
    text_.Insert(from, piece);
    typing_format_.reset();
    anchor_ = caret_ = from + piece.size();
    at_line_end_ = false;
    modified_ = true;
    TextChanged();
    ShowCaretPlace();
}

bool RichEdit::HasRoomFor(std::string_view& text) {
    if (limit_ == 0)
        return true;
    const size_t others = CharacterCount(text_.text()) -
                          CharacterCount(text_.text().substr(start(), end() - start()));
    const size_t room = limit_ - std::min(limit_, others);
    if (CharacterCount(text) <= room)
        return true;
    text = FirstCharacters(text, room);
    return !text.empty();
}

void RichEdit::Insert(std::string_view text, Kind kind) {
    if (HasRoomFor(text))
        Replace(start(), end(), text, kind);
    else
        MessageBeep();
}

void RichEdit::Select(size_t anchor, size_t caret, bool at_line_end) {
    anchor = CharacterStart(text_.text(), anchor);
    caret = CharacterStart(text_.text(), caret);
    at_line_end_ = at_line_end;
    newest_kind_ = Kind::other;
    wanted_x_ = -1;
    if (anchor != anchor_ || caret != caret_)
        typing_format_.reset();
    anchor_ = anchor;
    caret_ = caret;
    if (IsComposing())
        Arrange();
    PlaceCaret();
    Redraw();
}

void RichEdit::TextChanged() {
    wanted_x_ = -1;
    Arrange();
    if (events_ & ENM_CHANGE)
        Command(EN_CHANGE);
}

void RegisterRichEdit() {
    RegisterControl<RichEdit>("RichEdit20A", CursorShape::beam);
}

} // namespace platform
