#include "albumist/settings/printer/extension_printer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "albumist/language/settings.h"
#include "platform/base/module.h"
#include "platform/dialogs/resource_module.h"

namespace {

constexpr int known_extension_version = 1;

// How the extension counts the edges that a sheet is turned over.
constexpr int first_long_edge = 0;
constexpr int first_short_edge = 2;
constexpr int duplex_edges = 4;

// The driver's kinds of quality that serve a level, the best fit first.
struct QualityFit {
    int level;
    platform::QualityKind kinds[3];
};
constexpr QualityFit quality_fits[] = {
    {PP_draft_quality,
     {platform::quality_draft, platform::quality_standard, platform::quality_high}},
    {PP_normal_quality,
     {platform::quality_standard, platform::quality_high, platform::quality_draft}},
    {PP_best_quality,
     {platform::quality_high, platform::quality_standard, platform::quality_draft}},
};

} // namespace

// ---- Opening

bool AB_ExtDDIPixie::OpenPrinter(const platform::PrinterHandle& printer, bool with_driver_mode) {
    if (!AB_PrinterPixie::OpenPrinter(printer, with_driver_mode))
        return false;
    const bool usable = BindEntryPoint() && GetExtensionVersion() == known_extension_version &&
                        (!with_driver_mode || FetchDriverDevMode());
    if (!usable) {
        entry_point_ = nullptr;
        library_.reset();
    }
    return true;
}

bool AB_ExtDDIPixie::BindEntryPoint() {
    const std::optional<platform::DriverInfo> driver =
        printer_ ? platform::GetPrinterDriver(*printer_) : std::nullopt;
    if (!driver || driver->config_file.empty())
        return false;
    std::error_code error;
    library_ = platform::Module::Load(driver->config_file, error);
    if (!library_)
        return false;
    void* entry = library_->Symbol(platform::extension::entry_point_name);
    if (!entry) {
        entry = library_->Symbol(platform::extension::second_entry_point_name);
        spells_out_papers_ = entry != nullptr;
    }
    entry_point_ = reinterpret_cast<platform::ExtensionEntryPoint>(entry);
    return HasExtension();
}

int AB_ExtDDIPixie::GetExtensionVersion() const {
    int32_t version = 0;
    return ExtensionCall(Operation::get, Item::version, nullptr, &version) ? version >> 16 : 0;
}

bool AB_ExtDDIPixie::FetchDriverDevMode() {
    const int size = Ask(Operation::available, Item::device_mode).value_or(0);
    std::string bytes(std::max(size, 0), '\0');
    if (bytes.empty() || !Read(Operation::data, Item::device_mode, bytes.data()))
        return false;
    const std::optional<platform::DEVMODE> mode = platform::ReadDeviceMode(bytes);
    if (mode)
        mode_ = *mode;
    return mode.has_value();
}

void AB_ExtDDIPixie::ClosePrinter() {
    AB_PrinterPixie::ClosePrinter();
    entry_point_ = nullptr;
    library_.reset();
}

void AB_ExtDDIPixie::ApplyToDevMode() {
    AB_PrinterPixie::ApplyToDevMode();
    if (!HasExtension())
        return;
    for (Item item : {Item::cartridge, Item::media_type, Item::paper_source})
        Choose(item, kept_[item]);
    SetQuality(NearestQuality(AB_PrinterPixie::GetQuality()));
    SetOption8(kept_[Item::option_8]);
    SetOption6(kept_[Item::option_6]);
    SetOption9(kept_[Item::option_9]);
    SetBorderless(kept_[Item::borderless]);
    SetOption26(kept_[Item::option_26]);
}

// ---- Talking to the extension

bool AB_ExtDDIPixie::ExtensionCall(Operation operation, Item item, platform::DEVMODE* mode,
                                   void* value) const {
    if (!HasExtension())
        return false;
    const platform::PrinterInfo& names = platform::GetPrinter(*printer_);
    const bool named = !names.name.empty() && !names.port.empty();
    return entry_point_(printer_.get(), named ? names.name.c_str() : nullptr,
                        named ? names.port.c_str() : nullptr, operation, item, mode, value) == 0;
}

bool AB_ExtDDIPixie::Read(Operation operation, Item item, void* value) const {
    platform::DEVMODE mode = mode_;
    return ExtensionCall(operation, item, &mode, value);
}

std::optional<int> AB_ExtDDIPixie::Ask(Operation operation, Item item) const {
    int32_t value = 0;
    return Read(operation, item, &value) ? std::optional(value) : std::nullopt;
}

bool AB_ExtDDIPixie::Set(Item item, int32_t value) {
    return ExtensionCall(Operation::set, item, &mode_, &value);
}

bool AB_ExtDDIPixie::SetAndKeep(Item item, int value) {
    if (!Set(item, value))
        return false;
    kept_[item] = value;
    return true;
}

bool AB_ExtDDIPixie::RunOperation10() {
    int32_t unused = 0;
    return ExtensionCall(Operation::run, Item::operation_10, &mode_, &unused);
}

// The language module may rule this option out.
bool AB_ExtDDIPixie::IsOption6Available() const {
    return platform::LoadString(IDS_DRIVER_OPTION_6) != "off" &&
           IsAvailable(Item::option_6_available);
}

// ---- Choices

std::optional<PP_Choices> AB_ExtDDIPixie::List(Item item) const {
    const std::optional<int> count = HasExtension() ? Ask(Operation::count, item) : 0;
    if (!count)
        return std::nullopt;
    PP_Choices choices;
    if (*count <= 0)
        return choices;
    std::vector<int32_t> ids(*count);
    std::vector<platform::extension::ChoiceName> names(*count);
    if (!Read(Operation::identifiers, item, ids.data()) ||
        !Read(Operation::names, item, names.data()))
        return std::nullopt;
    for (int i = 0; i < *count; i++)
        choices.push_back({ids[i], {names[i].text, strnlen(names[i].text, sizeof names[i].text)}});
    return choices;
}

std::optional<PP_Choices> AB_ExtDDIPixie::GetBorderlessMediaTypeList() const {
    return CanBorderless() ? List(Item::borderless_media_type) : PP_Choices();
}

bool AB_ExtDDIPixie::Choose(Item item, int id) {
    const std::optional<PP_Choices> choices = List(item);
    return choices && std::ranges::count(*choices, id, &PP_Choice::id) > 0 && SetAndKeep(item, id);
}

std::optional<int> AB_ExtDDIPixie::TranslatePaperCode(int code) const {
    int32_t value = code;
    if (!Read(Operation::translate, Item::paper_code, &value))
        return std::nullopt;
    return static_cast<uint16_t>(value);
}

// ---- To the edge

PP_Overprint AB_ExtDDIPixie::GetOverprint() const {
    const int level = CanBorderless() ? Get(Item::overprint).value_or(-1) : -1;
    const bool below_large = level >= 0 && level < static_cast<int>(PP_Overprint::large);
    return below_large ? static_cast<PP_Overprint>(level) : PP_Overprint::large;
}

std::optional<UT_Rect> AB_ExtDDIPixie::ReadArea(Item item) const {
    platform::extension::Area area{};
    if (!Read(Operation::get, item, &area))
        return std::nullopt;
    return UT_Rect::Around({area.x / 100.0, area.y / 100.0},
                           {(area.x + area.width) / 100.0, (area.y + area.height) / 100.0});
}

std::optional<AB_ExtDDIPixie::QuarterTurn> AB_ExtDDIPixie::LandscapeTurn() const {
    const std::optional<platform::PrinterCapabilities> capabilities = Capabilities();
    if (!capabilities || (capabilities->orientation != 90 && capabilities->orientation != 270))
        return std::nullopt;
    return capabilities->orientation == 90 ? QuarterTurn::by_90 : QuarterTurn::by_270;
}

std::optional<UT_Rect> AB_ExtDDIPixie::GetPrintableArea() {
    if (!GetBorderless())
        return AB_PrinterPixie::GetPrintableArea();
    const std::optional<UT_Rect> area = ReadArea(Item::borderless_printable_area);
    if (!area)
        return std::nullopt;
    const ASG_Size reach{area->ymax, area->xmax};
    if (ASG_Oriented(reach, orientation_) == reach)
        return area;
    return UT_Rect::Around({area->ymin, area->xmin}, {area->ymax, area->xmax});
}

std::optional<ASG_Margins> AB_ExtDDIPixie::GetMargins() {
    if (!GetBorderless())
        return AB_PrinterPixie::GetMargins();
    const std::optional<UT_Rect> area = ReadArea(Item::borderless_margin_area);
    if (!area)
        return std::nullopt;
    ApplyCustomPaperSize();
    const ASG_Size sheet = DevModeSheet();
    const double top = area->ymin;
    const double bottom = sheet.height - area->ymax;
    const double left = area->xmin;
    const double right = sheet.width - area->xmax;
    if (ASG_Oriented(sheet, orientation_) == sheet)
        return ASG_Margins{top, bottom, left, right};

    const std::optional<QuarterTurn> turn = LandscapeTurn();
    if (!turn)
        return std::nullopt;
    if ((turn == QuarterTurn::by_90) == (orientation_ == PP_Orientation::portrait))
        return ASG_Margins{left, right, bottom, top};
    return ASG_Margins{right, left, top, bottom};
}

UT_Matrix AB_ExtDDIPixie::EdgeMatrix(const PP_EdgeCorrection& correction) {
    const std::optional<UT_Rect> area =
        GetBorderless() ? ReadArea(Item::borderless_margin_area) : std::nullopt;
    if (!area || !LandscapeTurn())
        return {};
    ApplyCustomPaperSize();
    const double length = DevModeSheet().height;
    const double extra = correction.compensation ? correction.compensation->y : 0;
    const double scale = length / UT_NonZero(area->Height() + extra);

    UT_Matrix matrix = UT_Matrix::Scale(scale, scale);
    const std::optional<UT_Point>& given = correction.translation;
    if (IsDevModeLandscape())
        matrix +=
            given ? UT_Point{-given->y, -given->x} : UT_Point{extra - area->ymin, -area->xmin};
    else if (given)
        matrix += {-given->x, given->y - length};
    else
        matrix += {-area->xmin, area->ymax - length + extra};
    return matrix;
}

// ---- Both sides

bool AB_ExtDDIPixie::SetDuplex(PP_Duplex mode) {
    return !HasExtension() || Set(Item::duplex, mode != PP_Duplex::simplex);
}

PP_Duplex AB_ExtDDIPixie::GetDuplex(bool from_device) const {
    if (!HasExtension())
        return AB_PrinterPixie::GetDuplex(from_device);
    const bool on = Get(Item::duplex).value_or(0) != 0;
    return on ? GetDuplexEdge().value_or(PP_Duplex::simplex) : PP_Duplex::simplex;
}

std::optional<PP_Duplex> AB_ExtDDIPixie::GetDuplexEdge() const {
    const int edge = Get(Item::duplex_edge).value_or(-1);
    if (edge < first_long_edge || edge >= duplex_edges)
        return std::nullopt;
    return edge < first_short_edge ? PP_Duplex::long_edge : PP_Duplex::short_edge;
}

bool AB_ExtDDIPixie::SetDuplexEdge(PP_Duplex mode) {
    const int edge = mode == PP_Duplex::long_edge ? first_long_edge : first_short_edge;
    return mode != PP_Duplex::simplex && Set(Item::duplex_edge, edge);
}

// ---- Quality

std::optional<platform::PrinterQuality> AB_ExtDDIPixie::DriverQuality(int level) const {
    const auto fit = std::ranges::find(quality_fits, level, &QualityFit::level);
    std::vector<platform::PrinterQuality> offered(std::max(Count(Item::quality), 0));
    if (fit == std::end(quality_fits) || offered.empty() ||
        !Read(Operation::identifiers, Item::quality, offered.data()))
        return std::nullopt;
    for (int32_t kind : fit->kinds) {
        const auto found = std::ranges::find(offered, kind, &platform::PrinterQuality::kind);
        if (found != offered.end())
            return *found;
    }
    return std::nullopt;
}

bool AB_ExtDDIPixie::SetQuality(int level) {
    if (!AB_PrinterPixie::SetQuality(level))
        return false;
    if (!HasExtension())
        return true;
    const std::optional<platform::PrinterQuality> quality = DriverQuality(level);
    return quality && Set(Item::quality, quality->kind);
}

int AB_ExtDDIPixie::GetQuality() const {
    const int level = AB_PrinterPixie::GetQuality();
    const std::optional<int> kind = Get(Item::quality);
    const std::optional<platform::PrinterQuality> expected = DriverQuality(level);
    if (!kind || !expected || kind == expected->kind)
        return level;
    // Somebody has changed it in the driver's own dialog.
    for (const QualityFit& fit : quality_fits) {
        if (fit.kinds[0] == kind)
            return fit.level;
    }
    return PP_normal_quality;
}

double AB_ExtDDIPixie::GetResolution() {
    const int level = GetQuality();
    const std::optional<platform::PrinterQuality> quality = DriverQuality(level);
    if (!quality || quality->dots_per_inch <= 0 || GetDriverName() == platform::pdf_printer_name)
        return AB_PrinterPixie::GetResolution();
    int dots_per_pixel = 1;
    while (quality->dots_per_inch / dots_per_pixel > level)
        dots_per_pixel++;
    const int resolution = quality->dots_per_inch / dots_per_pixel;
    return GetBorderless() ? std::trunc(resolution / UT_NonZero(GetPrintMatrix().a)) : resolution;
}
