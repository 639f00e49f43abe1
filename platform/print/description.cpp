#include "platform/print/description.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"

namespace platform {
namespace {

const PrinterPaper* PaperWithCode(const PrinterDescription& printer, int code) {
    const auto found = std::ranges::find(printer.papers, code, &PrinterPaper::code);
    return found == printer.papers.end() ? nullptr : &*found;
}

bool TakesCustomSize(const PrinterDescription& printer, int width, int length) {
    const auto& range = printer.custom_papers;
    return range && width >= Tenths(range->smallest.width) &&
           width <= Tenths(range->largest.width) && length >= Tenths(range->smallest.length) &&
           length <= Tenths(range->largest.length);
}

void PutPaper(DEVMODE& mode, const PrinterPaper& paper) {
    mode.dmPaperSize = paper.code;
    mode.dmPaperWidth = Tenths(paper.size.width);
    mode.dmPaperLength = Tenths(paper.size.length);
}

// A code counts before a size, and a size that is listed is that paper. Leaves `mode` as it is when
// the printer has nothing like it.
void AcceptPaper(const PrinterDescription& printer, const DEVMODE& wanted, DEVMODE& mode) {
    constexpr uint32_t both_sides = DM_PAPERWIDTH | DM_PAPERLENGTH;
    const bool coded = wanted.dmFields & DM_PAPERSIZE;
    if (coded && printer.faults.papers.contains(wanted.dmPaperSize))
        return;
    if (const PrinterPaper* paper = coded ? PaperWithCode(printer, wanted.dmPaperSize) : nullptr)
        return PutPaper(mode, *paper);
    if ((wanted.dmFields & both_sides) != both_sides)
        return;
    if (coded && wanted.dmPaperSize < DMPAPER_USER)
        return;
    for (const PrinterPaper& paper : printer.papers)
        if (Tenths(paper.size.width) == wanted.dmPaperWidth &&
            Tenths(paper.size.length) == wanted.dmPaperLength &&
            !printer.faults.papers.contains(paper.code))
            return PutPaper(mode, paper);
    if (TakesCustomSize(printer, wanted.dmPaperWidth, wanted.dmPaperLength)) {
        mode.dmPaperSize = DMPAPER_USER;
        mode.dmPaperWidth = wanted.dmPaperWidth;
        mode.dmPaperLength = wanted.dmPaperLength;
    }
}

int32_t AcceptedChoice(const std::vector<PrinterChoice>& choices, int32_t wanted, int32_t usual) {
    if (FindChoice(choices, wanted))
        return wanted;
    if (FindChoice(choices, usual))
        return usual;
    return choices.empty() ? 0 : choices.front().id;
}

DriverOptions AcceptedOptions(const PrinterDescription& printer, DriverOptions options) {
    const DriverOptions& usual = printer.defaults.driver;
    options.cartridge = AcceptedChoice(printer.cartridges, options.cartridge, usual.cartridge);
    options.media_type = AcceptedChoice(printer.media_types, options.media_type, usual.media_type);
    options.paper_source =
        AcceptedChoice(printer.paper_sources, options.paper_source, usual.paper_source);
    if (std::ranges::count(printer.qualities, options.quality, &PrinterQuality::kind) == 0)
        options.quality = usual.quality;
    options.borderless = options.borderless && printer.CanPrintBorderless();
    options.overprint = std::clamp<int32_t>(options.overprint, 0, 3);
    options.duplex_edge = std::clamp<int32_t>(options.duplex_edge, 0, 3);
    return options;
}

} // namespace

int16_t Tenths(double millimetres) {
    return static_cast<int16_t>(std::clamp(std::round(millimetres * 10), 0.0, 32767.0));
}

const PrinterChoice* FindChoice(const std::vector<PrinterChoice>& choices, int32_t id) {
    const auto found = std::ranges::find(choices, id, &PrinterChoice::id);
    return found == choices.end() ? nullptr : &*found;
}

void PrinterDescription::Complete(std::string_view printer_name) {
    for (PrinterPaper& paper : papers)
        paper.size = {Tenths(paper.size.width) / 10.0, Tenths(paper.size.length) / 10.0};
    std::ranges::sort(resolutions);
    resolutions.erase(std::unique(resolutions.begin(), resolutions.end()), resolutions.end());
    if (qualities.empty())
        qualities.push_back({quality_standard, resolutions.back()});

    CopyText(defaults.dmDeviceName, printer_name);
    defaults.dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_PAPERLENGTH | DM_PAPERWIDTH | DM_COPIES;
    if (duplex)
        defaults.dmFields |= DM_DUPLEX;
    else
        defaults.dmDuplex = DMDUP_SIMPLEX;
    const PrinterPaper* usual_paper = PaperWithCode(*this, defaults.dmPaperSize);
    PutPaper(defaults, usual_paper ? *usual_paper : papers.front());
    if (has_extension) {
        defaults.dmDriverExtra = sizeof defaults.driver;
        const bool standard =
            std::ranges::count(qualities, quality_standard, &PrinterQuality::kind) != 0;
        defaults.driver.quality = standard ? quality_standard : qualities.front().kind;
        defaults.driver = AcceptedOptions(*this, defaults.driver);
    }
}

bool PrinterDescription::CanPrintBorderless() const {
    return has_extension && std::ranges::any_of(papers, &PrinterPaper::borderless);
}

std::optional<PrinterPaper> PrinterDescription::PaperOf(const DEVMODE& mode) const {
    if (const PrinterPaper* listed = PaperWithCode(*this, mode.dmPaperSize)) {
        PrinterPaper paper = *listed;
        paper.borderless = paper.borderless && mode.driver.borderless;
        if (paper.borderless)
            paper.margins = {};
        return paper;
    }
    if (!TakesCustomSize(*this, mode.dmPaperWidth, mode.dmPaperLength))
        return std::nullopt;
    const PaperExtent size = {mode.dmPaperWidth / 10.0, mode.dmPaperLength / 10.0};
    return PrinterPaper{DMPAPER_USER, "", size, custom_papers->margins};
}

double PrinterDescription::OverprintOf(const DEVMODE& mode) const {
    const auto paper = PaperOf(mode);
    const auto level = static_cast<size_t>(mode.driver.overprint);
    return paper && paper->borderless && level < overprint.size() ? overprint[level] : 0;
}

DEVMODE PrinterDescription::Accepted(const DEVMODE& wanted) const {
    DEVMODE mode = defaults;
    AcceptPaper(*this, wanted, mode);
    if (wanted.dmFields & DM_ORIENTATION) {
        const bool landscape = wanted.dmOrientation == DMORIENT_LANDSCAPE && !faults.landscape;
        mode.dmOrientation = landscape ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    }
    if (wanted.dmFields & DM_COPIES && !faults.copies)
        mode.dmCopies = static_cast<int16_t>(std::clamp<int>(wanted.dmCopies, 1, max_copies));
    if (wanted.dmFields & DM_DUPLEX && duplex && wanted.dmDuplex >= DMDUP_SIMPLEX &&
        wanted.dmDuplex <= DMDUP_HORIZONTAL)
        mode.dmDuplex = wanted.dmDuplex;
    if (has_extension && wanted.dmDriverExtra == sizeof wanted.driver)
        mode.driver = AcceptedOptions(*this, wanted.driver);
    return mode;
}

} // namespace platform
