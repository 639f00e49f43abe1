// The window of a rich edit. rich_edit.cpp has its messages and formats, rich_edit_input.cpp what a
// person does, rich_edit_paint.cpp the drawing and the places on the screen.
#pragma once

#include <optional>

#include "platform/controls/rich_edit.h"
#include "platform/controls/rich_layout.h"
#include "platform/controls/third_press.h"

namespace platform {

ClipboardFormat RtfClipboardFormat();

// However another program ends its lines. Where it would allow a word to be broken is left out, for
// no word is broken here.
std::string WithLineFeeds(std::string_view text);

class RichEdit : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    // What undo brings back.
    struct Step {
        RichText text;
        size_t anchor = 0;
        size_t caret = 0;
    };
    enum class Kind { typing, erasing, other }; // One kind in a row is one step.

    size_t start() const { return std::min(anchor_, caret_); }
    size_t end() const { return std::max(anchor_, caret_); }
    bool IsReadOnly() const { return Has(ES_READONLY); }

    // ---- Messages
    std::optional<LResult> HandleText(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleSelection(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleFormat(uint32_t message, WParam wparam, LParam lparam);
    void StartWith(RichText text); // With nothing to undo.
    void SetText(std::string_view text);
    LResult StreamIn(uint32_t format, EditStream& stream);
    LResult StreamOut(uint32_t format, EditStream& stream);
    uint32_t GetFormat(CharFormat& format) const;
    bool SetFormat(bool everything, const CharFormat& format);
    uint32_t GetParagraphs(ParaFormat& format) const;
    bool SetParagraphs(const ParaFormat& format);

    // ---- Changes
    TextFormat TypingFormat() const; // Of what would be typed now.
    void Remember(Kind kind);
    bool GoBack(std::vector<Step>& from, std::vector<Step>& to);
    void Replace(size_t from, size_t to, std::string_view text, Kind kind);
    void Replace(size_t from, size_t to, const RichText& piece);
    void Erase(size_t from, size_t to, Kind kind);
    void EraseNow(size_t from, size_t to);
    void Insert(std::string_view text, Kind kind);
    bool HasRoomFor(std::string_view& text);
    void Select(size_t anchor, size_t caret, bool at_line_end = false);
    void TextChanged() override;

    // ---- Input
    std::optional<LResult> HandleInput(uint32_t message, WParam wparam, LParam lparam);
    void Copy() const;
    void Paste(ClipboardFormat format);
    bool PressKey(uint32_t key);
    bool PressControlKey(uint32_t key);
    void MoveCaret(size_t place, bool at_line_end = false);
    void MoveLines(int lines);
    void MoveAcross(bool forward, bool by_word);
    void EraseTo(size_t place);
    void Press(Point point, bool extend);
    std::pair<size_t, size_t> ParagraphAt(size_t place) const;
    void SelectParagraph(); // That of the selection.
    void Drag(Point point);
    LResult DialogCode(WParam key) const;

    // ---- Places and drawing. While an input method makes something up, that is laid out in place
    // of the selection, though it is not text yet.
    bool IsComposing() const { return !composition_.text.empty(); }
    const RichText& Shown() const { return IsComposing() ? composed_ : text_; }
    size_t ShownCaret() const { return IsComposing() ? start() + composition_.cursor : caret_; }
    void Compose(const Composition& composition);
    void Arrange();
    void ScrollTo(int place);
    void Scroll(WParam wparam);
    void ShowCaretPlace();
    void PlaceCaret();
    Rect CaretRect() const; // In the client area.
    Point PointAt(size_t place) const;
    size_t PlaceAt(Point point, bool& at_line_end) const;
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FocusChanged(bool focused) override;
    void Repeat() override;
    void PaintLine(DeviceContext& context, const RichLayout::Line& line, bool selected) const;
    Colour Background() const;

    RichText text_;
    RichLayout layout_;
    size_t anchor_ = 0;
    size_t caret_ = 0;
    bool at_line_end_ = false; // The caret stands behind a line, not before the next.
    std::optional<TextFormat> typing_format_;

    std::vector<Step> undo_;
    std::vector<Step> redo_;
    Kind newest_kind_ = Kind::other;
    bool modified_ = false;

    size_t limit_ = 0; // In characters; 0: none.
    uint32_t events_ = 0;
    bool selects_words_ = false;
    bool selection_hidden_ = false;
    std::optional<Colour> background_;
    bool has_scroll_bar_ = false;
    int scroll_ = 0;
    int arranging_ = 0; // How often Arrange is in progress.

    int wanted_x_ = -1; // Where the caret would like to be while it goes up and down.
    std::pair<size_t, size_t> pressed_word_;
    bool drags_words_ = false;
    ThirdPress third_press_;
    Composition composition_;
    RichText composed_; // The text with it.
};

} // namespace platform
