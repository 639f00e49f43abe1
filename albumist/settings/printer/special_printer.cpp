#include "albumist/settings/printer/special_printer.h"

#include <algorithm>

#include "albumist/settings/printer/data_files.h"
#include "platform/base/clock.h"
#include "platform/classes/application.h"
#include "platform/print/printer_context.h"

namespace {

void ShowRuleMessage(const std::string& text) {
    platform::AfxMessageBox(text, platform::MB_TOPMOST | platform::MB_ICONERROR);
}

// One choice of a person can lead to several tries, also while the message is on the screen.
void ShowRefusalOnce(const std::string& text) {
    constexpr uint32_t quiet_milliseconds = 1000;
    static std::optional<uint32_t> last_try;
    static bool showing = false;
    if (!showing && (!last_try || platform::GetTickCount() - *last_try > quiet_milliseconds)) {
        showing = true;
        ShowRuleMessage(text);
        showing = false;
    }
    last_try = platform::GetTickCount();
}

} // namespace

bool AB_SpecialPrinterPixie::Initialise() {
    ASG_PrinterRules();
    return true;
}

void AB_SpecialPrinterPixie::Release() {
    ASG_ForgetDataFiles();
}

RC_Ptr<const AB_SpecialPrinterInfo> AB_SpecialPrinterPixie::FindRules() const {
    if (!printer_)
        return nullptr;
    const AB_PrinterRules& rules = ASG_PrinterRules();
    const auto found = rules.find(GetDriverName());
    return found == rules.end() ? nullptr : found->second;
}

// ---- Printers that must print to the edge

bool AB_SpecialPrinterPixie::CheckBorderless() const {
    const RC_Ptr<const AB_SpecialPrinterInfo> rules = FindRules();
    if (!rules || !rules->force_borderless || HasExtension())
        return true;
    const auto context = platform::CreateDC(printer_, &mode_);
    if (!context)
        return true;
    const platform::Point offset = context->GetDeviceCaps().offset;
    return offset.x == 0 || offset.y == 0;
}

bool AB_SpecialPrinterPixie::SelectPrinter(const std::string& name, bool with_driver_mode,
                                           std::string* refusal) {
    refused_ = false;
    const AB_SpecialPrinterPixie before = *this;
    if (!AB_ExtDDIPixie::SelectPrinter(name, with_driver_mode))
        return false;
    if (CheckBorderless())
        return true;

    const std::string message = FindRules()->force_borderless->on_set_printer;
    if (refusal) {
        *refusal = message;
    } else {
        AssignFrom(before);
        ShowRefusalOnce(message);
    }
    refused_ = true;
    return false;
}

bool AB_SpecialPrinterPixie::ShowPropertiesDialog(platform::WindowHandle owner) {
    const platform::DEVMODE before = mode_;
    if (!AB_ExtDDIPixie::ShowPropertiesDialog(owner))
        return false;
    if (!CheckBorderless()) {
        mode_ = before;
        ShowRuleMessage(FindRules()->force_borderless->on_change_properties);
    }
    return true;
}

// ---- Pages that are smaller than their sheet

std::optional<UT_Rect> AB_SpecialPrinterPixie::LogicalPaper(const ASG_Size& sheet) const {
    const RC_Ptr<const AB_SpecialPrinterInfo> rules = FindRules();
    const UT_Rect* page = rules ? rules->FindLogicalPaper(sheet) : nullptr;
    return page ? std::optional(*page) : std::nullopt;
}

ASG_Size AB_SpecialPrinterPixie::PageOfSheet(const ASG_Size& sheet) const {
    const std::optional<UT_Rect> page = LogicalPaper(sheet);
    return page ? ASG_Size{page->Height(), page->Width()} : sheet;
}

// What lies between the edges of the sheet and those of the page, as the page is turned.
std::optional<ASG_Margins> AB_SpecialPrinterPixie::StripsAround(const UT_Rect& page) const {
    const std::optional<QuarterTurn> turn = LandscapeTurn();
    if (!turn)
        return std::nullopt;
    const double top = DevModeSheet().height - page.ymax;
    const double right = DevModeSheet().width - page.xmax;
    if (!IsDevModeLandscape())
        return ASG_Margins{top, page.ymin, page.xmin, right};
    if (turn == QuarterTurn::by_90)
        return ASG_Margins{right, page.xmin, top, page.ymin};
    return ASG_Margins{page.xmin, right, page.ymin, top};
}

std::optional<ASG_Margins> AB_SpecialPrinterPixie::GetMargins() {
    std::optional<ASG_Margins> margins = AB_ExtDDIPixie::GetMargins();
    const std::optional<UT_Rect> page = LogicalPaper(DevModeSheet());
    if (!margins || !page)
        return margins;
    const std::optional<ASG_Margins> strips = StripsAround(*page);
    if (!strips)
        return std::nullopt;
    for (ASG_Side side : ASG_all_sides)
        (*margins)[side] -= (*strips)[side];
    return margins;
}

std::optional<UT_Rect> AB_SpecialPrinterPixie::GetPrintableArea() {
    if (!FindRules())
        return AB_ExtDDIPixie::GetPrintableArea();
    std::optional<PP_PageGeometry> page = GetPageGeometry();
    if (!page)
        return std::nullopt;
    for (double& margin : page->margins)
        margin = std::max(margin, 0.0);
    return AreaInside(page->size, page->margins);
}

UT_Matrix AB_SpecialPrinterPixie::GetPrintMatrix() {
    const bool corrected = FindRules() && GetBorderless();
    UT_Matrix matrix = EdgeMatrix(corrected ? correction_ : PP_EdgeCorrection());
    if (corrected && correction_.scale) {
        matrix.a = correction_.scale->x;
        matrix.d = correction_.scale->y;
    }
    const std::optional<UT_Rect> page = LogicalPaper(DevModeSheet());
    if (const std::optional<ASG_Margins> strips = page ? StripsAround(*page) : std::nullopt)
        matrix += {(*strips)[ASG_left], (*strips)[ASG_bottom]};
    return matrix;
}

// ---- Quality

std::vector<int> AB_SpecialPrinterPixie::GetQualityLevels() const {
    const RC_Ptr<const AB_SpecialPrinterInfo> rules = FindRules();
    if (rules && !rules->qualities.empty())
        return rules->qualities;
    return AB_ExtDDIPixie::GetQualityLevels();
}

bool AB_SpecialPrinterPixie::SetQuality(int level) {
    const RC_Ptr<const AB_SpecialPrinterInfo> rules = FindRules();
    if (rules && !rules->qualities.empty() && std::ranges::count(rules->qualities, level) == 0)
        return false;
    return AB_ExtDDIPixie::SetQuality(level);
}
