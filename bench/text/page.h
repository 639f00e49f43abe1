// The page that is set: 5,000 characters in three fonts, on 63 lines.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct TextLine {
    int font; // 0 to 2
    double x, y;
    std::string text;
};

struct TextPage {
    int width, height;
    double em; // pixels
    std::vector<TextLine> lines;
};

inline constexpr const char* text_faces[] = {"Times New Roman", "Arial", "Courier New"};

inline TextPage make_page(double pixels_per_inch) {
    const std::string words =
        "The quick brown fox jumps over the lazy dog while five boxing wizards look on; 1,234 "
        "photos of a summer at the sea wait for their album. ";
    const double point = pixels_per_inch / 72;
    TextPage page = {int(595 * point), int(842 * point), 10 * point, {}};
    size_t next = 0;
    for (int line = 0, left = 5000; left > 0; line++) {
        std::string text;
        for (; text.size() < 80 && left > 0; left--)
            text += words[next++ % words.size()];
        page.lines.push_back({line % 3, 40 * point, (40 + 12.5 * line) * point, text});
    }
    return page;
}
