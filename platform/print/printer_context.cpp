#include "platform/print/printer_context.h"

#include <algorithm>
#include <cmath>
#include <future>

#include "platform/print/page_picture.h"
#include "platform/print/pdf_writer.h"
#include "platform/print/spooler.h"

namespace platform {
namespace {

constexpr double millimetres_per_inch = 25.4;
const PrintFailure out_of_memory = {"There is not enough memory for the page."};
const PrintFailure out_of_order = {"No page has been started."};

// A landscape page lies on the sheet with its top at the right edge.
PrinterPaper TurnedToLandscape(PrinterPaper paper) {
    const PaperMargins upright = paper.margins;
    paper.size = {paper.size.length, paper.size.width};
    paper.margins = {upright.right, upright.left, upright.top, upright.bottom};
    return paper;
}

PrinterCaps CapsOf(const PrinterPaper& paper, int dots_per_inch) {
    const double per_millimetre = dots_per_inch / millimetres_per_inch;
    // Callers round margins up to tenths of a millimetre; cut dots lead back to the stated ones.
    const auto margin = [&](double length) {
        return static_cast<int>(length * per_millimetre + 1e-6);
    };
    PrinterCaps caps;
    caps.dots_per_inch_x = caps.dots_per_inch_y = dots_per_inch;
    caps.physical = {static_cast<int>(std::lround(paper.size.width * per_millimetre)),
                     static_cast<int>(std::lround(paper.size.length * per_millimetre))};
    caps.offset = {margin(paper.margins.left), margin(paper.margins.top)};
    caps.printable = {
        std::max(1, caps.physical.width - caps.offset.x - margin(paper.margins.right)),
        std::max(1, caps.physical.height - caps.offset.y - margin(paper.margins.bottom))};
    return caps;
}

// Where a picture lies on the page, in millimetres. Whole pixels seldom end at the paper's edge;
// what ends close to it is stretched, so that no white line shows.
PageBox PlaceOnPage(const PageBox& dots, const PrinterCaps& caps, const PaperExtent& page) {
    constexpr double close_to_edge = 0.25;
    const auto place = [](double dot, int dots_per_inch, double edge) {
        const double at = dot * millimetres_per_inch / dots_per_inch;
        return std::abs(at - edge) <= close_to_edge ? edge : at;
    };
    return {place(caps.offset.x + dots.left, caps.dots_per_inch_x, 0),
            place(caps.offset.y + dots.top, caps.dots_per_inch_y, 0),
            place(caps.offset.x + dots.right, caps.dots_per_inch_x, page.width),
            place(caps.offset.y + dots.bottom, caps.dots_per_inch_y, page.length)};
}

std::array<double, 6> MatrixOnSheet(const PageBox& box, const PaperExtent& sheet, bool landscape) {
    const double width = box.right - box.left;
    const double height = box.bottom - box.top;
    if (landscape)
        return {0, -width, height, 0, sheet.width - box.bottom, sheet.length - box.left};
    return {width, 0, 0, height, box.left, sheet.length - box.bottom};
}

// To print beyond the edges a printer enlarges the whole sheet; its callers make their pages
// smaller by as much.
void Overprint(std::array<double, 6>& matrix, const PaperExtent& sheet, double distance) {
    for (double& entry : matrix)
        entry *= (sheet.length + 2 * distance) / sheet.length;
    matrix[4] -= distance;
    matrix[5] -= distance;
}

} // namespace

struct PrinterContext::Document {
    Document(std::unique_ptr<SpoolJob> started, std::string title)
        : job(std::move(started)), writer(*job, std::move(title)) {}

    std::unique_ptr<SpoolJob> job;
    PdfWriter writer;
    std::unique_ptr<PagePicture> page; // The one that is being drawn.
    int quarters = 0;                  // By which that is turned to the left.
    std::future<void> sent; // Until it is ready, job and writer belong to another thread.
};

PrinterContext::PrinterContext(PrinterHandle printer, const PrinterDescription& description,
                               const DEVMODE& mode)
    : printer_(std::move(printer)), description_(description), mode_(description.Accepted(mode)),
      paper_(description.PaperOf(mode_).value()) {
    const bool landscape = mode_.dmOrientation == DMORIENT_LANDSCAPE;
    caps_ = CapsOf(landscape ? TurnedToLandscape(paper_) : paper_, description.resolutions.back());
}

PrinterContext::~PrinterContext() = default;

bool PrinterContext::Fail(PrintFailure failure) {
    if (!failure_)
        failure_ = std::move(failure);
    AbortDoc();
    return false;
}

bool PrinterContext::StartDoc(std::string_view name) {
    if (document_)
        return false;
    failure_ = {};
    const JobTicket ticket = {std::string(name), mode_};
    document_ = std::make_unique<Document>(printer_->StartJob(ticket), ticket.name);
    return true;
}

bool PrinterContext::StartPage(int quarters) {
    if (!document_)
        return Fail(out_of_order);
    if (!document_->sent.valid() && document_->job->failure())
        return Fail(document_->job->failure());
    document_->page = std::make_unique<PagePicture>(caps_.printable);
    document_->quarters = quarters;
    return true;
}

bool PrinterContext::StretchDIBits(const Rect& to, const PixelRows& from) {
    if (!document_ || !document_->page)
        return Fail(out_of_order);
    try {
        document_->page->Draw(to, from);
    } catch (const std::bad_alloc&) {
        return Fail(out_of_memory);
    }
    return true;
}

bool PrinterContext::AwaitSentPage() {
    try {
        if (document_->sent.valid())
            document_->sent.get();
    } catch (const std::bad_alloc&) {
        return Fail(out_of_memory);
    }
    return !document_->job->failure() || Fail(document_->job->failure());
}

bool PrinterContext::EndPage() {
    if (!document_ || !document_->page)
        return Fail(out_of_order);
    if (!AwaitSentPage())
        return false;

    Document& document = *document_;
    const bool landscape = mode_.dmOrientation == DMORIENT_LANDSCAPE;
    const PaperExtent drawn_on = (landscape ? TurnedToLandscape(paper_) : paper_).size;
    PdfPage page;
    page.paper = paper_.size;
    page.matrix =
        MatrixOnSheet(PlaceOnPage(document.page->place(), caps_, drawn_on), page.paper, landscape);
    Overprint(page.matrix, page.paper, description_.OverprintOf(mode_));
    page.lossless = description_.lossless;
    if (description_.turns_pages_upright)
        page.quarters = (document.quarters + (landscape ? 3 : 0)) % 4;

    const auto drawn = std::make_shared<std::unique_ptr<PagePicture>>(std::move(document.page));
    const auto send = [&document, page, drawn] {
        const std::unique_ptr<PagePicture> picture = std::move(*drawn);
        if (document.writer.AddPage(page, *picture))
            document.job->EndPage();
    };
    document.sent = std::async(send); // By this thread, later, where there is no room for another.
    return true;
}

bool PrinterContext::EndDoc() {
    if (!document_)
        return Fail(out_of_order);
    if (!AwaitSentPage())
        return false;
    const int copies = description_.makes_copies ? 1 : mode_.dmCopies;
    PdfWriter& writer = document_->writer;
    // Each copy begins on a sheet of its own.
    if (copies > 1 && mode_.dmDuplex != DMDUP_SIMPLEX && writer.CountPages() % 2 == 1)
        writer.AddPage({.paper = paper_.size}, PagePicture(caps_.printable));
    // A document without pages is taken back.
    if (writer.CountPages() != 0 &&
        !(writer.Finish(copies, mode_.dmDuplex) && document_->job->End()))
        return Fail(document_->job->failure());
    document_.reset();
    return true;
}

void PrinterContext::AbortDoc() {
    document_.reset();
}

std::unique_ptr<PrinterContext> CreateDC(std::string_view printer_name, const DEVMODE* mode) {
    return CreateDC(OpenPrinter(printer_name), mode);
}

std::unique_ptr<PrinterContext> CreateDC(PrinterHandle printer, const DEVMODE* mode) {
    const PrinterDescription* description = printer ? printer->description() : nullptr;
    if (!description)
        return nullptr;
    return std::make_unique<PrinterContext>(std::move(printer), *description,
                                            mode ? *mode : description->defaults);
}

} // namespace platform
