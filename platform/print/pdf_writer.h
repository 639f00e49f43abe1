// Writes a PDF document of pages that hold one picture each. It goes out from front to back, page
// by page, and only a few words of each page are kept for the lists at the end.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/print/page_picture.h"

namespace platform {

struct PdfPage {
    PaperExtent paper;
    // Takes the unit square to the picture's place: millimetres from the lower left corner.
    std::array<double, 6> matrix = {};
    bool lossless = true;
    int quarters = 0; // By which a viewer turns it to the right.
};

// A failure is the job's to tell.
class PdfWriter {
public:
    PdfWriter(SpoolJob& job, std::string title) : job_(job), title_(std::move(title)) {}

    size_t CountPages() const { return pages_.size(); }
    bool AddPage(const PdfPage& page, const PagePicture& picture);
    // Copies of a page share its picture. Whoever prints the document later has its sheets turned
    // over the edge that `duplex` says, as in a DEVMODE.
    bool Finish(int copies, int duplex);

private:
    void Write(std::string_view bytes);
    size_t NewObject();
    void WriteObject(size_t number, const std::string& entries);
    size_t WriteStream(const std::string& entries, std::string_view bytes);
    size_t WritePicture(const PagePicture& picture, bool lossless);

    SpoolJob& job_;
    std::string title_;
    size_t written_ = 0;
    size_t page_list_ = 0;        // The number of the object that is written last but named first.
    std::vector<size_t> offsets_; // Of the objects, which count from 1.
    std::vector<std::string> pages_; // What their objects will say.
};

} // namespace platform
