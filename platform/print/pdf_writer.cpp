#include "platform/print/pdf_writer.h"

#include <cstdio>

#include "platform/base/number.h"
#include "platform/base/text.h"
#include "platform/print/device_mode.h"
#include "platform/print/page_compression.h"

namespace platform {
namespace {

std::string PdfPoints(double millimetres) {
    return NumberF(millimetres * 72 / 25.4, 4);
}

std::string PdfReference(size_t object) {
    return std::to_string(object) + " 0 R";
}

std::string PdfText(std::string_view text) {
    std::string digits = "<FEFF";
    for (const char16_t unit : Utf16(text)) {
        char four[5];
        std::snprintf(four, sizeof four, "%04X", unit);
        digits += four;
    }
    return digits + ">";
}

} // namespace

void PdfWriter::Write(std::string_view bytes) {
    job_.Write(bytes);
    written_ += bytes.size();
}

size_t PdfWriter::NewObject() {
    offsets_.push_back(0);
    return offsets_.size();
}

void PdfWriter::WriteObject(size_t number, const std::string& entries) {
    offsets_[number - 1] = written_;
    Write(std::to_string(number) + " 0 obj\n<< " + entries + " >>\nendobj\n");
}

size_t PdfWriter::WriteStream(const std::string& entries, std::string_view bytes) {
    const size_t number = NewObject();
    offsets_.back() = written_;
    Write(std::to_string(number) + " 0 obj\n<< " + entries + "/Length " +
          std::to_string(bytes.size()) + " >>\nstream\n");
    Write(bytes);
    Write("\nendstream\nendobj\n");
    return number;
}

size_t PdfWriter::WritePicture(const PagePicture& picture, bool lossless) {
    const std::string width = std::to_string(picture.size().width);
    const std::string entries = "/Type /XObject /Subtype /Image /Width " + width + " /Height " +
                                std::to_string(picture.size().height) +
                                " /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter ";
    if (!lossless)
        return WriteStream(entries + "/DCTDecode ", CompressJpeg(picture));
    return WriteStream(entries + "/FlateDecode /DecodeParms << /Predictor 12 /Colors 3 /Columns " +
                           width + " >> ",
                       CompressLossless(picture));
}

bool PdfWriter::AddPage(const PdfPage& page, const PagePicture& picture) {
    if (pages_.empty()) {
        Write("%PDF-1.4\n%\xE2\xE3\xCF\xD3\n"); // The high bytes mark the file as binary.
        page_list_ = NewObject();
    }
    std::string resources;
    std::string drawing;
    if (!picture.empty()) {
        resources =
            "/XObject << /Picture " + PdfReference(WritePicture(picture, page.lossless)) + " >> ";
        drawing = "q ";
        for (const double entry : page.matrix)
            drawing += PdfPoints(entry) + " ";
        drawing += "cm /Picture Do Q";
    }
    const size_t contents = WriteStream("", drawing);
    pages_.push_back("/Type /Page /Parent " + PdfReference(page_list_) + " /MediaBox [0 0 " +
                     PdfPoints(page.paper.width) + " " + PdfPoints(page.paper.length) + "] " +
                     "/Rotate " + std::to_string(90 * page.quarters) + " /Resources << " +
                     resources + ">> /Contents " + PdfReference(contents));
    return !job_.failure();
}

bool PdfWriter::Finish(int copies, int duplex) {
    const size_t pages = pages_.size() * static_cast<size_t>(copies);
    std::string kids;
    for (size_t i = 0; i < pages; i++) {
        const size_t page = NewObject();
        WriteObject(page, pages_[i % pages_.size()]);
        kids += PdfReference(page) + " ";
    }
    WriteObject(page_list_, "/Type /Pages /Kids [ " + kids + "] /Count " + std::to_string(pages));
    const size_t catalog = NewObject();
    const std::string edge = duplex == DMDUP_HORIZONTAL ? "Short" : "Long";
    WriteObject(catalog,
                "/Type /Catalog /Pages " + PdfReference(page_list_) +
                    (duplex == DMDUP_SIMPLEX
                         ? ""
                         : " /ViewerPreferences << /Duplex /DuplexFlip" + edge + "Edge >>"));
    const size_t info = NewObject();
    WriteObject(info, "/Title " + PdfText(title_) + " /Producer (Albumist)");

    const std::string count = std::to_string(offsets_.size() + 1);
    std::string end = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (const size_t offset : offsets_) {
        char line[32];
        std::snprintf(line, sizeof line, "%010zu 00000 n \n", offset);
        end += line;
    }
    end += "trailer\n<< /Size " + count + " /Root " + PdfReference(catalog) + " /Info " +
           PdfReference(info) + " >>\nstartxref\n" + std::to_string(written_) + "\n%%EOF\n";
    Write(end);
    return !job_.failure();
}

} // namespace platform
