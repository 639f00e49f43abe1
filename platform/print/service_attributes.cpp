#include "platform/print/service_attributes.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "platform/base/locale.h"
#include "platform/base/number.h"
#include "platform/base/text.h"
#include "platform/print/service_printer.h"

namespace platform {
namespace {

struct WellKnownPaper {
    int16_t code;
    const char* name;
    PaperExtent size;
};
constexpr WellKnownPaper well_known_papers[] = {
    {DMPAPER_A4, "A4", {210, 297}},
    {DMPAPER_LETTER, "Letter", {215.9, 279.4}},
    {3, "Tabloid", {279.4, 431.8}},
    {5, "Legal", {215.9, 355.6}},
    {6, "Statement", {139.7, 215.9}},
    {7, "Executive", {184.15, 266.7}},
    {8, "A3", {297, 420}},
    {11, "A5", {148, 210}},
    {12, "B4 (JIS)", {257, 364}},
    {13, "B5 (JIS)", {182, 257}},
    {20, "Envelope no. 10", {104.775, 241.3}},
    {27, "Envelope DL", {110, 220}},
    {28, "Envelope C5", {162, 229}},
    {31, "Envelope C6", {114, 162}},
    {34, "B5", {176, 250}},
    {66, "A2", {420, 594}},
    {70, "A6", {105, 148}},
};

// What the service calls the kinds of quality.
constexpr std::pair<QualityKind, ipp_quality_t> service_qualities[] = {
    {quality_draft, IPP_QUALITY_DRAFT},
    {quality_standard, IPP_QUALITY_NORMAL},
    {quality_high, IPP_QUALITY_HIGH},
};

// By dmDuplex.
constexpr std::pair<int16_t, const char*> service_sides[] = {
    {DMDUP_SIMPLEX, CUPS_SIDES_ONE_SIDED},
    {DMDUP_VERTICAL, CUPS_SIDES_TWO_SIDED_PORTRAIT},
    {DMDUP_HORIZONTAL, CUPS_SIDES_TWO_SIDED_LANDSCAPE},
};

bool SameSize(const PaperExtent& a, const PaperExtent& b) {
    return std::abs(a.width - b.width) < 0.2 && std::abs(a.length - b.length) < 0.2;
}

// The service counts in hundredths of a millimetre.
PaperExtent ExtentOf(const auto& size) {
    return {size.width / 100.0, size.length / 100.0};
}

std::string Hundredths(double millimetres) {
    return std::to_string(std::lround(millimetres * 100));
}

PrinterPaper NamedPaper(const cups_size_t& size, int16_t own_code) {
    const PaperExtent extent = ExtentOf(size);
    for (const WellKnownPaper& paper : well_known_papers)
        if (SameSize(paper.size, extent))
            return {paper.code, paper.name, paper.size, {}};
    const bool inches = std::string_view(size.media).ends_with("in");
    const auto side = [&](double length) { return NumberG(inches ? length / 25.4 : length, 4); };
    return {own_code,
            side(extent.width) + " × " + side(extent.length) + (inches ? " in" : " mm"),
            extent,
            {}};
}

// Albums keep the identifier of a choice, so it comes from the keyword and not from its place in a
// list that may change. Small numbers have meanings of their own: photos are corrected for plain
// paper when the media type is 0.
int32_t IdentifierOfKeyword(std::string_view keyword) {
    if (keyword == CUPS_MEDIA_TYPE_PLAIN)
        return 0;
    uint32_t hash = 2166136261;
    for (const char c : keyword)
        hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    return static_cast<int32_t>(1000 + hash % 1000000000);
}

const PrinterChoice left_to_printer = {IdentifierOfKeyword("auto"), "Automatic"};

class AttributeReader {
public:
    AttributeReader(ServiceConnection& connection, const ServiceDestination& destination)
        : http_(connection.http()), dest_(destination.dest()), info_(destination.info()) {}

    PrinterDescription Read() {
        printer_.has_extension = true;
        printer_.makes_copies = true;
        ReadPapers();
        ReadCustomPapers();
        ReadResolutions();
        ReadSides();
        DriverOptions& usual = printer_.defaults.driver;
        printer_.media_types = ReadChoices(CUPS_MEDIA_TYPE, usual.media_type);
        printer_.paper_sources = ReadChoices(CUPS_MEDIA_SOURCE, usual.paper_source);
        if (ipp_attribute_t* copies = Supported(CUPS_COPIES)) {
            ippGetRange(copies, 0, &printer_.max_copies);
            printer_.max_copies = std::clamp(printer_.max_copies, 1, 9999);
        }
        if (printer_.CanPrintBorderless())
            MarkBorderlessMedia();
        printer_.device_id = ReadDeviceId();
        printer_.Complete(dest_->name);
        return std::move(printer_);
    }

private:
    ipp_attribute_t* Supported(const char* option) const {
        return cupsFindDestSupported(http_, dest_, info_, option);
    }

    std::string Option(const char* name) const {
        const char* value = cupsGetOption(name, dest_->num_options, dest_->options);
        return value ? value : "";
    }

    // What the person chose for this printer, else what it does by itself.
    std::string Usual(const char* option) const {
        const std::string own = Option(option);
        return own.empty() ? IppText(cupsFindDestDefault(http_, dest_, info_, option)) : own;
    }

    PrinterPaper* Listed(const PaperExtent& size) {
        const auto found = std::ranges::find_if(
            printer_.papers, [&](const PrinterPaper& paper) { return SameSize(paper.size, size); });
        return found == printer_.papers.end() ? nullptr : &*found;
    }

    // A size may be listed several times, with and without margins. One that never has any is no
    // paper to switch to the edge: it is printed so anyway.
    void AddPaper(const cups_size_t& size) {
        const PaperMargins margins = {size.top / 100.0, size.bottom / 100.0, size.left / 100.0,
                                      size.right / 100.0};
        const bool none = margins == PaperMargins{};
        if (PrinterPaper* paper = Listed(ExtentOf(size))) {
            const bool had_none = paper->margins == PaperMargins{};
            paper->borderless |= none != had_none;
            if (had_none)
                paper->margins = margins;
            return;
        }
        const auto own_code = static_cast<int16_t>(DMPAPER_USER + 1 + printer_.papers.size());
        printer_.papers.push_back(NamedPaper(size, own_code));
        printer_.papers.back().margins = margins;
    }

    void ReadPapers() {
        constexpr int most_papers = 4096;
        const int count = cupsGetDestMediaCount(http_, dest_, info_, CUPS_MEDIA_FLAGS_DEFAULT);
        cups_size_t size;
        for (int i = 0; i < std::min(count, most_papers); i++)
            if (cupsGetDestMediaByIndex(http_, dest_, info_, i, CUPS_MEDIA_FLAGS_DEFAULT, &size) &&
                size.width > 0 && size.length > 0)
                AddPaper(size);
        // A queue without a driver names no papers.
        if (printer_.papers.empty())
            for (const WellKnownPaper& paper : std::span(well_known_papers).first(2))
                printer_.papers.push_back({paper.code, paper.name, paper.size, {5, 5, 5, 5}});

        printer_.defaults.dmPaperSize = UsualPaper();
    }

    int16_t UsualPaper() {
        for (const std::string& name : {Option("PageSize"), Usual(CUPS_MEDIA)})
            for (const auto look_up : {pwgMediaForPWG, pwgMediaForPPD})
                if (const pwg_media_t* size = name.empty() ? nullptr : look_up(name.c_str()))
                    if (const PrinterPaper* paper = Listed(ExtentOf(*size)))
                        return paper->code;
        return GetUserLocale().us_measures ? DMPAPER_LETTER : DMPAPER_A4;
    }

    void ReadCustomPapers() {
        std::optional<PaperExtent> smallest, largest;
        ipp_attribute_t* media = Supported(CUPS_MEDIA);
        for (int i = 0; i < ippGetCount(media); i++) {
            const std::string name = IppText(media, i);
            const pwg_media_t* size = pwgMediaForPWG(name.c_str());
            if (size && name.starts_with("custom_min_"))
                smallest = ExtentOf(*size);
            else if (size && name.starts_with("custom_max_"))
                largest = ExtentOf(*size);
        }
        if (smallest && largest)
            printer_.custom_papers = {*smallest, *largest, printer_.papers.front().margins};
    }

    void ReadResolutions() {
        ipp_attribute_t* resolutions = Supported("printer-resolution");
        for (int i = 0; i < ippGetCount(resolutions); i++) {
            int down = 0;
            ipp_res_t unit = IPP_RES_PER_INCH;
            const int across = ippGetResolution(resolutions, i, &down, &unit);
            const double dots = std::min(across, down) * (unit == IPP_RES_PER_CM ? 2.54 : 1);
            if (dots >= 50 && dots <= 4800)
                printer_.resolutions.push_back(static_cast<int>(std::lround(dots)));
        }
        if (printer_.resolutions.empty())
            printer_.resolutions = {600};
        ipp_attribute_t* qualities = Supported(CUPS_PRINT_QUALITY);
        for (const auto& [kind, name] : service_qualities)
            if (ippContainsInteger(qualities, name))
                printer_.qualities.push_back({kind, std::ranges::max(printer_.resolutions)});
    }

    void ReadSides() {
        printer_.duplex = ippContainsString(Supported(CUPS_SIDES), CUPS_SIDES_TWO_SIDED_PORTRAIT);
        for (const auto& [duplex, name] : service_sides)
            if (Usual(CUPS_SIDES) == name)
                printer_.defaults.dmDuplex = duplex;
    }

    // "Photographic glossy" of "photographic-glossy", unless the service has a text for it.
    std::string NameOfChoice(const char* option, const std::string& keyword) const {
        const char* text = cupsLocalizeDestValue(http_, dest_, info_, option, keyword.c_str());
        if (text && text != keyword)
            return text;
        std::string name = UpperCase(keyword.substr(0, 1)) + keyword.substr(1);
        std::ranges::replace(name, '-', ' ');
        return name;
    }

    std::vector<PrinterChoice> ReadChoices(const char* option, int32_t& usual) const {
        std::vector<PrinterChoice> choices;
        ipp_attribute_t* values = Supported(option);
        for (int i = 0; i < ippGetCount(values); i++) {
            const std::string keyword = IppText(values, i);
            if (!keyword.empty())
                choices.push_back(
                    {IdentifierOfKeyword(keyword), NameOfChoice(option, keyword), keyword});
        }
        ipp_t* media = ippGetCollection(cupsFindDestDefault(http_, dest_, info_, "media-col"), 0);
        std::string keyword = Usual(option);
        if (keyword.empty())
            keyword = IppText(ippFindAttribute(media, option, IPP_TAG_ZERO));
        usual = IdentifierOfKeyword(keyword);
        // Many queues do not tell their own setting, and the first tray may be the one for feeding
        // by hand. So there is a choice that leaves the matter to the printer.
        if (!choices.empty() && !FindChoice(choices, usual)) {
            usual = left_to_printer.id;
            if (!FindChoice(choices, usual))
                choices.insert(choices.begin(), left_to_printer);
        }
        return choices;
    }

    // The service binds printing to the edge to sizes, not to media. Whoever prints to the edge
    // asks for a medium that can, so a printer that names none gets one for whatever lies in it.
    void MarkBorderlessMedia() {
        if (printer_.media_types.empty())
            printer_.media_types.push_back(left_to_printer);
        for (PrinterChoice& medium : printer_.media_types)
            medium.borderless = true;
    }

    // The service passes on only make and model.
    std::string ReadDeviceId() const {
        const std::string model = Option("printer-make-and-model");
        return model.empty() ? "" : "MDL:" + model + ";";
    }

    http_t* http_;
    cups_dest_t* dest_;
    cups_dinfo_t* info_;
    PrinterDescription printer_;
};

std::string MediaCollection(const PrinterDescription& printer, const DEVMODE& mode) {
    const PrinterPaper paper = printer.PaperOf(mode).value();
    std::string media = "{media-size={x-dimension=" + Hundredths(paper.size.width) +
                        " y-dimension=" + Hundredths(paper.size.length) + "}" +
                        " media-top-margin=" + Hundredths(paper.margins.top) +
                        " media-bottom-margin=" + Hundredths(paper.margins.bottom) +
                        " media-left-margin=" + Hundredths(paper.margins.left) +
                        " media-right-margin=" + Hundredths(paper.margins.right);
    const auto add = [&](const std::string& name, const PrinterChoice* choice) {
        if (choice && !choice->keyword.empty())
            media += " " + name + "=\"" + choice->keyword + "\"";
    };
    add(CUPS_MEDIA_TYPE, FindChoice(printer.media_types, mode.driver.media_type));
    add(CUPS_MEDIA_SOURCE, FindChoice(printer.paper_sources, mode.driver.paper_source));
    return media + "}";
}

} // namespace

PrinterDescription ReadAttributes(ServiceConnection& connection,
                                  const ServiceDestination& destination) {
    return AttributeReader(connection, destination).Read();
}

ServiceOptions JobOptions(const PrinterDescription& printer, const DEVMODE& mode) {
    // The pages are exactly as they are to come out, whatever the queue does with others.
    ServiceOptions options = {
        {"media-col", MediaCollection(printer, mode)},
        {"print-scaling", "none"},
        {CUPS_NUMBER_UP, "1"},
        {CUPS_ORIENTATION, CUPS_ORIENTATION_PORTRAIT},
        {CUPS_COPIES, std::to_string(mode.dmCopies)},
        {"multiple-document-handling", "separate-documents-collated-copies"},
    };
    for (const auto& [duplex, name] : service_sides)
        if (printer.duplex && mode.dmDuplex == duplex)
            options[CUPS_SIDES] = name;
    for (const auto& [kind, name] : service_qualities)
        if (printer.qualities.size() > 1 && mode.driver.quality == kind)
            options[CUPS_PRINT_QUALITY] = std::to_string(name);
    return options;
}

} // namespace platform
