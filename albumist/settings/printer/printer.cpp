#include "albumist/settings/printer/printer.h"

#include <algorithm>
#include <cmath>

#include "albumist/language/settings.h"
#include "platform/base/locale.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/printer_context.h"

namespace {

constexpr double stand_in_margin = 5;

PP_PhysPaperSize A4Paper() {
    return {PP_a4_paper, "A4", 210, 297};
}

PP_PhysPaperSize LetterPaper() {
    return {PP_letter_paper, "Letter", 215.9, 279.4};
}

bool FitsDevMode(double length) {
    return length * 10 >= INT16_MIN && length * 10 <= INT16_MAX;
}

// Cut off, but a whole number of tenths stays what it is, though doubles cannot hold it exactly.
int16_t Tenths(double length) {
    return static_cast<int16_t>(length * 10 + 1e-6);
}

void SetDevModeSize(platform::DEVMODE& mode, const ASG_Size& size) {
    mode.dmFields |= platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;
    mode.dmPaperWidth = Tenths(size.width);
    mode.dmPaperLength = Tenths(size.height);
}

// Up to the next tenth of a millimetre.
double MarginOfDots(int dots, int dots_per_inch) {
    constexpr double tenths_per_inch = 254;
    return std::ceil(dots * tenths_per_inch / dots_per_inch) / 10;
}

// A file is looked at on screens and printed elsewhere, so it gets more than a printer needs.
double PdfResolution(int quality) {
    return quality <= PP_draft_quality ? 150 : quality <= PP_normal_quality ? 300 : 600;
}

} // namespace

AB_PrinterPixie::AB_PrinterPixie()
    : paper_(platform::GetUserLocale().us_measures ? LetterPaper() : A4Paper()),
      default_paper_(paper_) {}

// ---- Which printer

bool AB_PrinterPixie::CanOpenPrinter(std::string_view name) {
    return platform::OpenPrinter(name) != nullptr;
}

std::string AB_PrinterPixie::GetDefaultPrinterName() {
    return platform::GetDefaultPrinter();
}

std::vector<std::string> AB_PrinterPixie::GetPrinterList() const {
    std::vector<std::string> names;
    for (const platform::PrinterInfo& printer : platform::EnumPrinters()) {
        if (CanOpenPrinter(printer.name))
            names.push_back(printer.name);
    }
    return names;
}

const platform::PrinterInfo& AB_PrinterPixie::info() const {
    static const platform::PrinterInfo none;
    return printer_ ? platform::GetPrinter(*printer_) : none;
}

bool AB_PrinterPixie::OpenPrinter(const platform::PrinterHandle& printer, bool) {
    if (!printer)
        return true;
    const std::optional<platform::DEVMODE> mode = platform::DocumentProperties(*printer);
    if (!mode)
        return false;
    printer_ = printer;
    mode_ = *mode;
    return true;
}

void AB_PrinterPixie::ClosePrinter() {
    printer_.reset();
    mode_ = {};
    spells_out_papers_ = false;
}

bool AB_PrinterPixie::CopyFrom(const AB_PrinterPixie& other) {
    *this = other;
    ClosePrinter();
    if (!OpenPrinter(other.printer_, false))
        return false;
    mode_ = other.mode_;
    return true;
}

bool AB_PrinterPixie::SelectPrinter(const std::string& listed_name, bool with_driver_mode,
                                    std::string*) {
    const std::string name = listed_name == platform::LoadString(IDS_NO_PRINTER) ? "" : listed_name;
    if (name.empty())
        no_printer_ = true;
    if (name == GetPrinterName())
        return true;

    const AB_PrinterPixie before = *this;
    const platform::PrinterHandle printer = platform::OpenPrinter(name);
    ClosePrinter();
    if ((!printer && !name.empty()) || !OpenPrinter(printer, with_driver_mode) ||
        !ReadDefaultPaper()) {
        CopyFrom(before);
        if (GetPrinterList() == std::vector{name})
            no_printer_ = true;
        return false;
    }
    // The codes of a driver's own papers mean nothing to the next one.
    if (before.paper_.code <= PP_custom_paper)
        ApplyPaper(before.paper_);
    ApplyToDevMode();
    no_printer_ = name.empty();
    return true;
}

bool AB_PrinterPixie::ReadDefaultPaper() {
    const std::optional<PP_PhysPaperSize> paper = ReadPaperFromDevMode();
    if (paper)
        default_paper_ = *paper;
    return paper.has_value();
}

void AB_PrinterPixie::ApplyToDevMode() {
    SetOrientation(orientation_);
    ApplyPaper(paper_);
    SetCopies(copies_);
    SetQuality(NearestQuality(quality_));
}

bool AB_PrinterPixie::ShowPropertiesDialog(platform::WindowHandle owner) {
    if (!printer_)
        return false;
    // The list of printers may change, and this printer be closed, while the dialog is open.
    const platform::PrinterHandle printer = printer_;
    platform::DEVMODE mode = mode_;
    const int answer = platform::PromptDocumentProperties(owner, *printer, mode);
    if (printer == printer_)
        mode_ = mode;
    return answer > 0;
}

std::optional<platform::PrinterCapabilities> AB_PrinterPixie::Capabilities() const {
    return printer_ ? platform::DeviceCapabilities(*printer_, mode_) : std::nullopt;
}

// ---- Paper

PP_PaperList AB_PrinterPixie::GetPaperList() const {
    if (!printer_)
        return {A4Paper(), LetterPaper()};
    PP_PaperList papers;
    if (const std::optional<platform::PrinterCapabilities> capabilities = Capabilities()) {
        for (const platform::PrinterPaper& entry : capabilities->papers) {
            const PP_PhysPaperSize paper{entry.code, entry.name, entry.size.width,
                                         entry.size.length};
            if (!paper.name.empty() && paper.IsSized())
                papers.push_back(paper);
        }
    }
    return papers;
}

std::optional<ASG_Size> AB_PrinterPixie::LookUpPaper(int code) const {
    const PP_PaperList papers = GetPaperList();
    const auto found = std::ranges::find(papers, code, &PP_PhysPaperSize::code);
    return found == papers.end() ? std::nullopt : std::optional(found->Size());
}

std::optional<ASG_Size> AB_PrinterPixie::GetMinPaperExtent() const {
    if (const std::optional<platform::PrinterCapabilities> capabilities = Capabilities())
        return ASG_Size{capabilities->min_extent.length, capabilities->min_extent.width};
    return printer_ ? std::nullopt : std::optional(paper_.Size());
}

std::optional<ASG_Size> AB_PrinterPixie::GetMaxPaperExtent() const {
    if (const std::optional<platform::PrinterCapabilities> capabilities = Capabilities())
        return ASG_Size{capabilities->max_extent.length, capabilities->max_extent.width};
    return printer_ ? std::nullopt : std::optional(paper_.Size());
}

std::optional<PP_PhysPaperSize> AB_PrinterPixie::ReadPaperFromDevMode() {
    if (!printer_)
        return paper_;
    const int code = mode_.dmPaperSize;
    const std::optional<ASG_Size> size =
        code == PP_custom_paper ? DevModeSheet() : LookUpPaper(code);
    if (!size) {
        mode_.dmPaperSize = static_cast<int16_t>(paper_.code);
        mode_.dmPaperWidth = Tenths(paper_.width);
        mode_.dmPaperLength = Tenths(paper_.length);
        return std::nullopt;
    }
    paper_ = {.code = code, .width = size->width, .length = size->height};
    return paper_;
}

std::optional<PP_PhysPaperSize> AB_PrinterPixie::GetOrientedPaper() {
    std::optional<PP_PhysPaperSize> paper = ReadPaperFromDevMode();
    if (paper && printer_ && IsDevModeLandscape())
        std::swap(paper->width, paper->length);
    return paper;
}

bool AB_PrinterPixie::SetPaper(int code, double width, double length) {
    if (!FitsDevMode(width) || !FitsDevMode(length))
        return false;
    const std::optional<ASG_Size> size =
        code == PP_custom_paper ? ASG_Size{length, width} : LookUpPaper(code);
    if (!size)
        return false;
    const PP_PhysPaperSize paper{.code = code, .width = size->width, .length = size->height};
    if (printer_) {
        platform::DEVMODE mode = mode_;
        mode.dmFields &= ~(platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH);
        mode.dmFields |= platform::DM_PAPERSIZE;
        mode.dmPaperSize = static_cast<int16_t>(code);
        if (code >= PP_custom_paper)
            SetDevModeSize(mode, *size);
        if (!platform::DocumentProperties(*printer_, mode) || !IsSamePaper(mode, paper))
            return false;
        mode_ = mode;
    }
    paper_ = paper;
    SetOrientation(orientation_); // What is upright for the device depends on the paper's shape.
    return true;
}

// A driver may answer a size with the code that it has for it, and a code with its size.
bool AB_PrinterPixie::IsSamePaper(const platform::DEVMODE& answer,
                                  const PP_PhysPaperSize& asked) const {
    const auto is_asked_size = [&](const ASG_Size& size) {
        return Tenths(size.width) == Tenths(asked.width) &&
               Tenths(size.height) == Tenths(asked.length);
    };
    if (answer.dmPaperSize == PP_custom_paper)
        return is_asked_size({answer.dmPaperLength / 10.0, answer.dmPaperWidth / 10.0});
    if (asked.code != PP_custom_paper)
        return answer.dmPaperSize == asked.code;
    const std::optional<ASG_Size> size = LookUpPaper(answer.dmPaperSize);
    return size && is_asked_size(*size);
}

bool AB_PrinterPixie::ApplyPaper(const PP_PhysPaperSize& paper) {
    if (paper.code == PP_custom_paper)
        return paper.IsSized() && SetPaper(paper.code, paper.width, paper.length);
    return SetPaper(paper.code, 0, 0);
}

void AB_PrinterPixie::ApplyCustomPaperSize() {
    if (!spells_out_papers_ || mode_.dmPaperSize < PP_custom_paper)
        return;
    if (const std::optional<ASG_Size> size = LookUpPaper(mode_.dmPaperSize))
        SetDevModeSize(mode_, *size);
}

// ---- Page

// A device calls "portrait" the sheet as it is fed, which may be wider than long.
PP_Orientation AB_PrinterPixie::OrientationFromDevMode(int16_t device_orientation) const {
    const bool stands = device_orientation == DevModeOrientation(PP_Orientation::portrait);
    return stands ? PP_Orientation::portrait : PP_Orientation::landscape;
}

int16_t AB_PrinterPixie::DevModeOrientation(PP_Orientation orientation) const {
    const ASG_Size page = PageOfSheet(paper_.Size());
    const bool as_fed = (page.width < page.height) == (orientation == PP_Orientation::portrait);
    return as_fed ? platform::DMORIENT_PORTRAIT : platform::DMORIENT_LANDSCAPE;
}

PP_Orientation AB_PrinterPixie::GetOrientation() {
    if (!printer_)
        return orientation_;
    const bool known = mode_.dmOrientation == platform::DMORIENT_PORTRAIT || IsDevModeLandscape();
    if (!(mode_.dmFields & platform::DM_ORIENTATION) || !known)
        return PP_Orientation::portrait;
    orientation_ = OrientationFromDevMode(mode_.dmOrientation);
    return orientation_;
}

bool AB_PrinterPixie::SetOrientation(PP_Orientation orientation) {
    if (printer_) {
        const int16_t wanted = DevModeOrientation(orientation);
        platform::DEVMODE mode = mode_;
        mode.dmFields |= platform::DM_ORIENTATION;
        mode.dmOrientation = wanted;
        if (!platform::DocumentProperties(*printer_, mode) ||
            !(mode.dmFields & platform::DM_ORIENTATION) || mode.dmOrientation != wanted)
            return false;
        mode_ = mode;
    }
    orientation_ = orientation;
    return true;
}

std::optional<ASG_Size> AB_PrinterPixie::GetPaperSize() {
    const std::optional<PP_PhysPaperSize> paper = ReadPaperFromDevMode();
    if (!paper)
        return std::nullopt;
    return ASG_Oriented(PageOfSheet(paper->Size()), orientation_);
}

std::optional<ASG_Margins> AB_PrinterPixie::GetMargins() {
    if (!printer_)
        return ASG_Margins{stand_in_margin, stand_in_margin, stand_in_margin, stand_in_margin};
    ApplyCustomPaperSize();
    const auto context = platform::CreateDC(printer_, &mode_);
    if (!context)
        return std::nullopt;
    const platform::PrinterCaps& caps = context->GetDeviceCaps();
    const int below = caps.physical.height - caps.offset.y - caps.printable.height;
    const int beside = caps.physical.width - caps.offset.x - caps.printable.width;
    const double top = MarginOfDots(caps.offset.y, caps.dots_per_inch_y);
    const double bottom = MarginOfDots(below, caps.dots_per_inch_y);
    const double left = MarginOfDots(caps.offset.x, caps.dots_per_inch_x);
    const double right = MarginOfDots(beside, caps.dots_per_inch_x);

    // Some drivers describe the sheet as it is fed, however the page is turned.
    const ASG_Size sheet{1.0 * caps.physical.height, 1.0 * caps.physical.width};
    if (ASG_Oriented(sheet, orientation_) != sheet)
        return ASG_Margins{left, right, top, bottom};
    return ASG_Margins{top, bottom, left, right};
}

std::optional<PP_PageGeometry> AB_PrinterPixie::GetPageGeometry() {
    GetOrientation();
    const std::optional<ASG_Size> size = GetPaperSize();
    const std::optional<ASG_Margins> margins = GetMargins();
    if (!size || !margins)
        return std::nullopt;
    return PP_PageGeometry{*size, *margins, orientation_};
}

UT_Rect AB_PrinterPixie::AreaInside(const ASG_Size& page, const ASG_Margins& margins) {
    return UT_Rect::Around({margins[ASG_left], margins[ASG_top]},
                           {page.width - margins[ASG_right], page.height - margins[ASG_bottom]});
}

std::optional<UT_Rect> AB_PrinterPixie::GetPrintableArea() {
    const std::optional<PP_PageGeometry> page = GetPageGeometry();
    return page ? std::optional(AreaInside(page->size, page->margins)) : std::nullopt;
}

std::optional<UT_Rect> AB_PrinterPixie::GetGuaranteedArea() {
    const std::optional<UT_Rect> area = GetPrintableArea();
    const std::optional<ASG_Size> page = GetPaperSize();
    if (!area || !page)
        return std::nullopt;
    return UT_Rect::Around({area->xmin, page->height - area->ymax},
                           {area->xmax, page->height - area->ymin});
}

// ---- Sides, quality, copies

PP_Duplex AB_PrinterPixie::GetDuplex(bool from_device) const {
    if (from_device && printer_ && (mode_.dmFields & platform::DM_DUPLEX))
        return static_cast<PP_Duplex>(mode_.dmDuplex);
    return PP_Duplex::simplex;
}

std::vector<int> AB_PrinterPixie::GetQualityLevels() const {
    return {PP_draft_quality, PP_normal_quality, PP_best_quality};
}

int AB_PrinterPixie::NearestQuality(int level) const {
    const std::vector<int> levels = GetQualityLevels();
    const auto found = std::ranges::find_if(levels, [&](int offered) { return offered >= level; });
    return found == levels.end() ? levels.back() : *found;
}

bool AB_PrinterPixie::SetQuality(int level) {
    if (level <= 0)
        return false;
    quality_ = level;
    return true;
}

double AB_PrinterPixie::GetResolution() {
    if (GetDriverName() == platform::pdf_printer_name)
        return PdfResolution(GetQuality());
    const std::optional<platform::PrinterCapabilities> capabilities = Capabilities();
    if (!capabilities || capabilities->resolutions.empty())
        return quality_;
    // A whole number of the printer's dots makes one pixel.
    const double finest =
        std::max(capabilities->resolutions.front(), capabilities->resolutions.back());
    return finest > 0 ? finest / std::ceil(finest / quality_) : quality_;
}

int AB_PrinterPixie::GetCopies() const {
    // A driver that cannot make copies leaves them to us.
    return printer_ && (mode_.dmFields & platform::DM_COPIES) ? mode_.dmCopies : copies_;
}

int AB_PrinterPixie::GetMostCopies() const {
    const std::optional<platform::PrinterCapabilities> capabilities = Capabilities();
    return capabilities ? capabilities->most_copies : INT16_MAX;
}

bool AB_PrinterPixie::SetCopies(int copies) {
    if (copies < 1 || copies > INT16_MAX)
        return false;
    if (printer_) {
        platform::DEVMODE mode = mode_;
        mode.dmFields |= platform::DM_COPIES;
        mode.dmCopies = static_cast<int16_t>(copies);
        if (!platform::DocumentProperties(*printer_, mode) ||
            ((mode.dmFields & platform::DM_COPIES) && mode.dmCopies != copies))
            return false;
        mode_ = mode;
    }
    copies_ = copies;
    return true;
}

// ---- What to print

bool AB_PrinterPixie::SetPageCount(int count) {
    if (count <= 0)
        return false;
    page_count_ = count;
    from_page_ = std::min(from_page_, count);
    to_page_ = std::min(to_page_, count);
    return true;
}

std::optional<platform::PRINTDLG> AB_PrinterPixie::MakePrintDialogData() {
    if (!printer_)
        return std::nullopt;
    ApplyCustomPaperSize();
    platform::PRINTDLG data;
    data.hDevMode = mode_;
    data.hDevNames = {GetDriverName(), GetPrinterName(), GetPortName()};
    if (mode_.dmFields & platform::DM_COPIES)
        data.Flags |= platform::PD_USEDEVMODECOPIESANDCOLLATE;
    data.nCopies = static_cast<uint16_t>(GetCopies());
    if (range_ == PP_PrintRange::from_to) {
        data.Flags |= platform::PD_PAGENUMS;
        data.nFromPage = static_cast<uint16_t>(from_page_);
        data.nToPage = static_cast<uint16_t>(to_page_);
    } else if (range_ == PP_PrintRange::page_list) {
        data.Flags |= platform::PD_SELECTION;
    }
    data.nMinPage = 1;
    data.nMaxPage = static_cast<uint16_t>(std::min(page_count_, int{UINT16_MAX}));
    return data;
}
