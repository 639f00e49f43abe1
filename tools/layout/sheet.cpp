#include "sheet.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <numbers>

namespace {

std::string format(const char* pattern, ...) {
    char text[1000];
    va_list values;
    va_start(values, pattern);
    std::vsnprintf(text, sizeof text, pattern, values);
    va_end(values);
    return text;
}

// Each photo in a colour of its own, with its number in the upper left.
std::string drawPhoto(const AL_Rect& photo, size_t number, double pageHeight) {
    const double letters = std::min(photo.width, photo.height) / 3;
    return format("<g transform='translate(%g %g) rotate(%g)'>"
                  "<rect x='%g' y='%g' width='%g' height='%g' fill='hsl(%d 55%% 62%%)' "
                  "stroke='white' stroke-width='1'/>"
                  "<text x='%g' y='%g' font-size='%g' fill='white'>%d</text></g>\n",
                  photo.x, pageHeight - photo.y, -photo.rotation * 180 / std::numbers::pi,
                  -photo.width / 2, -photo.height / 2, photo.width, photo.height,
                  static_cast<int>(number * 47 % 360), -photo.width / 2 + letters / 3,
                  -photo.height / 2 + letters, letters, static_cast<int>(number + 1));
}

} // namespace

void Sheet::add(const std::string& name, const std::vector<AL_Rect>& photos) {
    const double label = 0.06 * width_;
    body_ += format("<g transform='translate(%g %g)'><text x='0' y='%g' font-size='%g'>%s</text>"
                    "<rect width='%g' height='%g' fill='white' stroke='#999'/>\n",
                    (pages_ % columns + 0.065) * cellWidth(),
                    (pages_ / columns) * cellHeight() + 1.6 * label, -0.4 * label, label,
                    name.c_str(), width_, height_);
    for (size_t i = 0; i < photos.size(); ++i)
        body_ += drawPhoto(photos[i], i, height_);
    body_ += "</g>\n";
    ++pages_;
}

std::string Sheet::text() const {
    const int rows = (pages_ + columns - 1) / columns;
    const double width = columns * cellWidth(), height = rows * cellHeight();
    return format("<svg xmlns='http://www.w3.org/2000/svg' width='1500' height='%g' "
                  "viewBox='0 0 %g %g' font-family='sans-serif'>\n"
                  "<rect width='100%%' height='100%%' fill='#eee'/>\n",
                  1500 * height / width, width, height) +
           body_ + "</svg>\n";
}
