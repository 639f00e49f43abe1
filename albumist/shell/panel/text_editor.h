// The field in which the album's texts are typed. All letters of a text look alike; only its
// paragraphs may differ, in their alignment.
//
// The parent hears EN_CHANGE for what a person types, and once at the end of what an input method
// composes. It hears nothing of what is done through the functions here.
#pragma once

#include "albumist/toolkit/rich_edit.h"

class AB_RichEditCtrl : public VQK_RichEditCtrl {
public:
    // The caret stays in its place when the words are the same, and otherwise goes to their end.
    void StreamInRtf(std::string_view rtf);
    std::string StreamOutRtf() const;
    void Clear(); // What is typed next has the format that the text began with.

    platform::CharFormat GetCharFormat() const;               // Of the selection, or at the caret.
    void ApplyCharFormat(const platform::CharFormat& format); // To the whole text.
    std::optional<platform::ParagraphAlignment> GetAlignment() const; // None where they differ.
    // To the selected paragraphs; to all when nothing is selected or `whole_text` is set.
    void ApplyParaFormat(platform::ParagraphAlignment alignment, bool whole_text);

protected:
    void PreSubclassWindow() override;
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override;

private:
    class Silence;

    void SuspendChangeNotify();
    void ResumeChangeNotify();
    platform::CharRange GetSelection() const;
    void Select(const platform::CharRange& range);
    void UpdateBackground();

    std::string words_before_composition_;
};
