// Looks at a printed PDF file with other people's eyes: those of poppler and qpdf.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/print/page_picture.h"

namespace platform {

// A page as a viewer shows it. Places are millimetres from its upper left corner.
struct ViewedPage {
    double pixels_per_millimetre = 0;
    Size size;
    std::string pixels; // Red, green, blue.

    uint32_t ColourAt(double x, double y) const; // 0xRRGGBB
    PageBox DarkBox() const;                     // Around all that is darker than middle grey.
};

class PrintedPdf {
public:
    explicit PrintedPdf(std::string_view path);

    bool IsSound() const;
    int PageCount() const;
    std::string Info() const;     // What `pdfinfo` says,
    std::string Pictures() const; // and `pdfimages -list`.
    ViewedPage View(int page = 1, int dots_per_inch = 254) const;

private:
    std::string path_; // In the system's form.
};

} // namespace platform
