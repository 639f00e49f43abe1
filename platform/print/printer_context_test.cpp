#include "platform/print/printer_context.h"

#include "platform/print/spooler.h"
#include "platform/print/testing/printed_pdf.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/no_new_threads.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

class Context : public WindowTest {
protected:
    // Prints one page of rectangles, each stretched from one pixel.
    ViewedPage Print(const char* printer, const DEVMODE& mode,
                     const std::vector<std::pair<Rect, uint32_t>>& rectangles) {
        const auto context = CreateDC(printer, &mode);
        EXPECT_TRUE(context->StartDoc("Page") && context->StartPage());
        for (const auto& [rectangle, pixel] : rectangles)
            context->StretchDIBits(rectangle,
                                   {reinterpret_cast<const uint8_t*>(&pixel), 4, {1, 1}});
        EXPECT_TRUE(context->EndPage() && context->EndDoc());
        const PrintedPdf pdf(printers.Printed().at(0));
        EXPECT_TRUE(pdf.IsSound());
        return pdf.View();
    }

    TestPrinters printers;
};

TEST_F(Context, ALandscapePageLiesWithItsTopAtTheRightEdgeAndLosesNothing) {
    DEVMODE mode = DocumentProperties(*OpenPrinter("Lab 10")).value();
    mode.dmOrientation = DMORIENT_LANDSCAPE;
    const ViewedPage sheet = Print("Lab 10", mode,
                                   {{{0, 0, 100, 100}, 0x030201},
                                    {{500, 0, 700, 100}, 0x7F0000},
                                    {{-9000, 1900, 100, 9000}, 0x00007F}});
    EXPECT_EQ(sheet.ColourAt(200, 10), 0x010203u);
    EXPECT_EQ(sheet.ColourAt(200, 30), 0xFFFFFFu);
    EXPECT_EQ(sheet.ColourAt(200, 65), 0x00007Fu);
    EXPECT_EQ(sheet.ColourAt(6, 10), 0x7F0000u);
    EXPECT_EQ(sheet.ColourAt(4, 10), 0xFFFFFFu); // Nothing is printed in the margin.
}

TEST_F(Context, OverprintEnlargesTheSheet) {
    DEVMODE mode = DocumentProperties(*OpenPrinter("Photo")).value();
    mode.driver.borderless = 1;
    mode.driver.overprint = 3;
    const PageBox box = Print("Photo", mode, {{{600, 600, 1200, 1200}, 0}}).DarkBox();
    EXPECT_NEAR(box.left, 25.4 * 303 / 297 - 3, 0.2);
    EXPECT_NEAR(box.bottom, 50.8 * 303 / 297 - 3, 0.2);
}

TEST_F(Context, EachCopyBeginsOnASheetOfItsOwn) {
    DEVMODE mode = DocumentProperties(*OpenPrinter("Photo")).value();
    mode.dmCopies = 2;
    mode.dmDuplex = DMDUP_VERTICAL;
    Print("Photo", mode, {{{0, 0, 100, 100}, 0}});
    const PrintedPdf pdf(printers.Printed().at(0));
    EXPECT_EQ(pdf.PageCount(), 4);
    EXPECT_EQ(pdf.View(2, 25).ColourAt(5, 5), 0xFFFFFFu);
    EXPECT_EQ(pdf.View(3, 25).ColourAt(5, 5), 0u);
}

TEST_F(Context, APageIsWrittenAlsoWhereNoThreadCanBegin) {
    const DEVMODE mode = DocumentProperties(*OpenPrinter("Lab 10")).value();
    const NoNewThreads limit;
    const ViewedPage sheet = Print("Lab 10", mode, {{{0, 0, 100, 100}, 0}});
    EXPECT_EQ(sheet.ColourAt(10, 10), 0u);
}

} // namespace
} // namespace platform
