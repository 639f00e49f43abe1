// Formatted text: paragraphs of characters, and runs of characters that look the same.
//
// Each paragraph ends with a mark, a line feed that has a format like any character. The last mark
// is always there, cannot be deleted and does not count as text; it keeps the format of an empty
// text. Places are bytes of UTF-8.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/colour.h"

namespace platform {

struct TextFormat {
    std::string face = "Arial";
    int character_set = 0;
    int pitch_and_family = 0x22; // As font descriptions have them: the family in the high half.
    int size = 24;               // In half points.
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike_through = false;
    enum Script { on_line, raised, lowered } script = on_line;
    int tracking = 0; // Between letters, in hundredths of the size.
    bool automatic_colour = true;
    Colour colour = black;
    bool operator==(const TextFormat&) const = default;
};

struct TabStop {
    enum Kind { left, centre, right, decimal, bar };
    bool operator==(const TabStop&) const = default;

    int place = 0; // In twentieths of a point.
    Kind kind = left;
};

struct ParagraphFormat {
    static constexpr int automatic_spacing = 1000;
    static constexpr size_t most_tabs = 32;

    // In the place of one that is there already.
    void InsertTab(const TabStop& tab);
    bool operator==(const ParagraphFormat&) const = default;

    enum Alignment { left = 1, right = 2, centre = 3, justified = 4 } alignment = left;
    int line_spacing = automatic_spacing; // Any other value is the distance of the lines itself.
    std::vector<TabStop> tabs;            // From left to right.
};

// What EM_SETCHARFORMAT (rich_edit.h) does to each letter, for texts that are in no window.
struct CharFormat;
void ApplyFormat(const CharFormat& from, TextFormat& to);

class RichText {
public:
    struct Run {
        size_t length = 0;
        TextFormat format;
        bool operator==(const Run&) const = default;
    };

    RichText() = default;
    explicit RichText(const TextFormat& format) : runs_{{1, format}} {}
    // From its parts: a text with its last mark, runs and paragraphs that cover it.
    RichText(std::string all, std::vector<Run> runs, std::vector<ParagraphFormat> paragraphs);
    bool operator==(const RichText&) const = default;

    size_t size() const { return all_.size() - 1; }
    std::string_view text() const { return std::string_view(all_).substr(0, size()); }
    std::string_view all() const { return all_; } // With the last mark.
    const std::vector<Run>& runs() const { return runs_; }
    const std::vector<ParagraphFormat>& paragraphs() const { return paragraphs_; }

    // Of the character behind a place.
    const TextFormat& FormatAt(size_t place) const;
    size_t ParagraphAt(size_t place) const;

    void Erase(size_t from, size_t to);
    void Insert(size_t at, std::string_view text, const TextFormat& format);
    void Insert(size_t at, const RichText& piece);
    RichText Part(size_t from, size_t to) const;

    // Change formats and answer whether that made any difference. A range up to the end takes the
    // last mark with it.
    bool Change(size_t from, size_t to, const std::function<void(TextFormat&)>& change);
    bool ChangeParagraphs(size_t from, size_t to,
                          const std::function<void(ParagraphFormat&)>& change);

private:
    size_t SplitAt(size_t place); // The run that begins there. This may move all runs.
    void MergeRuns();

    std::string all_ = "\n";
    std::vector<Run> runs_ = {{1, {}}};
    std::vector<ParagraphFormat> paragraphs_ = {{}};
};

} // namespace platform
