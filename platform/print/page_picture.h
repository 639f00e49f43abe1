// What is drawn on a printer's page, as one picture.
//
// The first drawing lays down the grid: one pixel of the picture is as large as one pixel of that
// drawing. So a page that arrives in bands of 300 dpi, each stretched to the printer's 600, is kept
// pixel for pixel at 300 dpi. What does not fit the grid is fitted to it.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "platform/print/printer_context.h"

namespace platform {

// A rectangle whose y grows downwards.
struct PageBox {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

class PagePicture {
public:
    static constexpr size_t bytes_per_pixel = 3;

    explicit PagePicture(Size printable) : printable_(printable) {}

    // `to` in the printer's dots. Throws std::bad_alloc.
    void Draw(const Rect& to, const PixelRows& from);

    // The smallest part that holds all drawings: its pixels, and where it lies in dots.
    bool empty() const { return drawn_.empty(); }
    Size size() const { return drawn_.size(); }
    std::span<const uint8_t> Row(int y) const;
    PageBox place() const;

private:
    // How pixels and dots go together along one direction.
    struct Axis {
        double origin = 0; // The dot at which pixel 0 begins.
        double step = 1;   // Dots a pixel.
        int pixels = 0;

        static Axis Through(int start, int dots, int pixels, int printable);
        double PixelAt(int dot) const;
    };

    uint8_t* Pixel(int x, int y) const;
    void WhitenRowsUpTo(int end);

    Size printable_;
    Axis across_;
    Axis down_;
    std::unique_ptr<uint8_t[]> pixels_;
    int white_rows_ = 0; // The rows below have never been touched and take no memory.
    Rect drawn_;
};

} // namespace platform
