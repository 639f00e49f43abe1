// A printer context takes pages as pixels and sends them to its printer as one PDF document.
//
// Coordinates are the printer's dots from the upper left corner of what it can print on. A page is
// kept as one picture at the resolution in which it is drawn, however it is stretched, and is
// compressed and sent while the next one is drawn: so a failure may be told one step late.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/draw/geometry.h"
#include "platform/print/printer.h"

namespace platform {

// Of the sheet as the device mode turns it.
struct PrinterCaps {
    int dots_per_inch_x = 0; // LOGPIXELSX
    int dots_per_inch_y = 0; // LOGPIXELSY
    Size physical;           // PHYSICALWIDTH, PHYSICALHEIGHT
    Point offset;            // PHYSICALOFFSETX, PHYSICALOFFSETY
    Size printable;          // HORZRES, VERTRES
};

// Rows from the top down; each pixel is red, green, blue and a byte that is not read.
struct PixelRows {
    const uint8_t* pixels = nullptr;
    size_t stride = 0;
    Size size;
};

class PrinterContext {
public:
    // The answer to GETTECHNOLOGY: it takes many rows at once and stretches them itself.
    static constexpr std::string_view technology = "QXR";

    PrinterContext(PrinterHandle printer, const PrinterDescription& description,
                   const DEVMODE& mode);
    ~PrinterContext(); // Aborts a document that was not ended.

    const PrinterCaps& GetDeviceCaps() const { return caps_; }

    // What keeps a job from beginning is told by the first page.
    bool StartDoc(std::string_view name);
    // What will be drawn is turned to the left by so many quarters.
    bool StartPage(int quarters = 0);
    bool StretchDIBits(const Rect& to, const PixelRows& from);
    bool EndPage();
    bool EndDoc();
    void AbortDoc();

    const PrintFailure& failure() const { return failure_; }

private:
    struct Document;

    bool AwaitSentPage();
    bool Fail(PrintFailure failure);

    PrinterHandle printer_;
    const PrinterDescription& description_;
    DEVMODE mode_;
    PrinterPaper paper_;
    PrinterCaps caps_;
    std::unique_ptr<Document> document_;
    PrintFailure failure_;
};

// With the printer's defaults when there is no mode. Null when there is no such printer.
std::unique_ptr<PrinterContext> CreateDC(std::string_view printer_name, const DEVMODE* mode);
std::unique_ptr<PrinterContext> CreateDC(PrinterHandle printer, const DEVMODE* mode);

} // namespace platform
