// Where the letters of a formatted text are when it is set into lines of a given width.
#pragma once

#include <memory>
#include <vector>

#include "platform/controls/rich_text.h"
#include "platform/draw/device_context.h"

namespace platform {

class ScreenFont;

// The font of a format on the screen, where an inch has 96 pixels.
FontHandle ScreenFontOf(const TextFormat& format);

class RichLayout {
public:
    struct Line {
        size_t start = 0;
        size_t end = 0;  // Behind its last letter; a paragraph's mark does not count.
        size_t next = 0; // Where the next line starts.
        int left = 0;
        int width = 0; // With the blanks at its end.
        int top = 0;
        int height = 0;
        int ascent = 0;
    };

    void Set(const RichText& text, int width);

    const std::vector<Line>& lines() const { return lines_; }
    int height() const { return lines_.empty() ? 0 : lines_.back().top + lines_.back().height; }
    // The place where a line breaks belongs to the next one, or with `at_end` to the first.
    size_t LineOf(size_t place, bool at_end = false) const;
    int XOf(const Line& line, size_t place) const;
    size_t PlaceAt(const Line& line, int x, std::string_view text) const;
    size_t LineAtY(int y) const;

private:
    struct Style {
        size_t end = 0;
        std::shared_ptr<ScreenFont> font;
    };

    Line SetLine(std::string_view all, size_t start, const ParagraphFormat& format, size_t& style);
    void Measure(Line& line, size_t style) const;

    std::vector<Line> lines_;
    std::vector<int> x_; // Of each byte within its line.
    std::vector<Style> styles_;
    int width_ = 0;
};

} // namespace platform
