// The field in which the album's texts are typed. All letters of a text look alike; only its
// paragraphs may differ, in their alignment.
//
// The parent hears EN_CHANGE for what a person types, and once at the end of what an input method
// composes. It hears nothing of what is shown through the functions here, and only typing can be
// taken back.
#pragma once

#include "albumist/toolkit/controls/rich_edit.h"
#include "platform/controls/rich_text.h"

class AB_RichEditCtrl : public VQK_RichEditCtrl {
public:
    // Ends the history. The caret stays in its place when the words are the same, and otherwise
    // goes to their end.
    void SetRichText(const platform::RichText& text);
    // Whether the history begins with a placeholder. Until something is typed, that is selected as
    // a whole, so that typing replaces it.
    void SetPlaceholder(bool is_placeholder);
    bool ShowsPlaceholder() const { return is_placeholder_ && !CanUndo(); }
    // Whether all that was typed has been undone, and can come again.
    bool IsTakenBack() const { return !CanUndo() && CanRedo(); }
    platform::RichText GetRichText() const;
    std::optional<platform::ParagraphAlignment> GetAlignment() const; // None where they differ.

protected:
    void PreSubclassWindow() override;
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override;

private:
    void SuspendChangeNotify();
    void ResumeChangeNotify();
    void StreamInRtf(platform::StreamFormat format, std::string_view rtf);
    void Paste();
    void SelectPlaceholder();
    void UpdateBackground(platform::Colour letters);

    std::string words_before_composition_;
    bool is_placeholder_ = false;
};
