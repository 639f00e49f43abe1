#include "platform/print/testing/printed_pdf.h"

#include <cstdio>

#include "platform/base/number.h"
#include "platform/base/path.h"
#include "platform/testing/commands/command.h"

namespace platform {

uint32_t ViewedPage::ColourAt(double x, double y) const {
    const auto pixel = [&](double at) { return static_cast<size_t>(at * pixels_per_millimetre); };
    const size_t first = (pixel(y) * static_cast<size_t>(size.width) + pixel(x)) * 3;
    uint32_t colour = 0;
    for (size_t i = first; i < first + 3; i++)
        colour = colour << 8 | static_cast<uint8_t>(pixels.at(i));
    return colour;
}

PageBox ViewedPage::DarkBox() const {
    Rect dark;
    const char* green = pixels.data() + 1;
    for (int y = 0; y < size.height; y++)
        for (int x = 0; x < size.width; x++, green += 3)
            if (static_cast<uint8_t>(*green) < 128)
                dark = Unite(dark, {x, y, x + 1, y + 1});
    const double scale = pixels_per_millimetre;
    return {dark.left / scale, dark.top / scale, dark.right / scale, dark.bottom / scale};
}

PrintedPdf::PrintedPdf(std::string_view path) : path_(SystemPath(path)) {}

bool PrintedPdf::IsSound() const {
    return RunCommand({"qpdf", "--check", path_}).has_value();
}

int PrintedPdf::PageCount() const {
    const auto count = RunCommand({"qpdf", "--show-npages", path_});
    return static_cast<int>(ReadInteger(count.value_or("")).value_or(0));
}

std::string PrintedPdf::Info() const {
    return RunCommand({"pdfinfo", path_}).value_or("");
}

std::string PrintedPdf::Pictures() const {
    return RunCommand({"pdfimages", "-list", path_}).value_or("");
}

ViewedPage PrintedPdf::View(int page, int dots_per_inch) const {
    const std::string number = std::to_string(page);
    const std::string file = RunCommand({"pdftoppm", "-r", std::to_string(dots_per_inch), "-f",
                                         number, "-l", number, path_})
                                 .value_or("");
    ViewedPage view;
    view.pixels_per_millimetre = dots_per_inch / 25.4;
    int head = 0;
    if (std::sscanf(file.substr(0, 64).c_str(), "P6 %d %d 255%n", &view.size.width,
                    &view.size.height, &head) == 2)
        view.pixels = file.substr(static_cast<size_t>(head) + 1);
    return view;
}

} // namespace platform
