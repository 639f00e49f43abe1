#include "albumist/shell/panel/paper_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/language/panel.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/panel/panel_controls.h"
#include "platform/controls/calls.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem orientation_row[] = {
    {IDC_PORTRAIT, Button({.pictures = &skins::portrait_pictures})},
    Spacer(),
    {IDC_LANDSCAPE, Button({.pictures = &skins::landscape_pictures})},
    Spacer(),
};
constexpr PanelItem paper_page_items[] = {
    {IDC_PRINTER_HEADING, label, below},
    {IDC_PRINTER, label, indented},
    Separator(IDC_UPPER_LINE),
    {IDC_CARTRIDGE_LABEL, label, below},
    {IDC_CARTRIDGE, combo, indented},
    {IDC_MEDIA_TYPE_LABEL, label, below},
    {IDC_MEDIA_TYPE, combo, below},
    {IDC_PAPER_SOURCE_LABEL, label, below},
    {IDC_PAPER_SOURCE, combo, indented},
    Separator(IDC_MIDDLE_LINE),
    {IDC_PAPER_SIZE_LABEL, label, below},
    {IDC_PAPER_SIZE, combo, indented},
    {IDC_ORIENTATION_LABEL, label, below},
    Row(orientation_row, indented),
    Separator(IDC_LOWER_LINE),
    {IDC_DUPLEX, check, below},
    {IDC_DUPLEX_UNIT, check, indented},
    Spacer(),
};

// A list that only some drivers offer.
struct DriverChoice {
    unsigned label;
    unsigned list;
    const ASG_Names& (ASG_Orchestrator::*names)();
    int (ASG_Orchestrator::*chosen)();
};
constexpr DriverChoice driver_choices[] = {
    {IDC_CARTRIDGE_LABEL, IDC_CARTRIDGE, &ASG_Orchestrator::GetCartridgeNames,
     &ASG_Orchestrator::GetCartridgeChoice},
    {IDC_MEDIA_TYPE_LABEL, IDC_MEDIA_TYPE, &ASG_Orchestrator::GetMediaTypeNames,
     &ASG_Orchestrator::GetMediaTypeChoice},
    {IDC_PAPER_SOURCE_LABEL, IDC_PAPER_SOURCE, &ASG_Orchestrator::GetPaperSourceNames,
     &ASG_Orchestrator::GetPaperSourceIndex},
};

// The values of the driver's option that goes with its duplex unit.
constexpr int printer_turns_paper = 0;
constexpr int person_turns_paper = 1;

} // namespace

AB_PaperPage::AB_PaperPage() : AB_PanelPage(IDD_PAPER_PAGE, paper_page_items) {}

template <int (ASG_Orchestrator::*get)(), void (ASG_Orchestrator::*set)(int)>
void AB_PaperPage::OnChoice(uint32_t list) {
    ChooseAlbumSetting(get, set, GetComboChoice(Item(list)));
}

const MessageMap& AB_PaperPage::GetMessageMap() const {
    using Page = AB_PaperPage;
    static constexpr MessageEntry entries[] = {
        OnControl<&Page::OnChoice<&Settings::GetCartridgeChoice, &Settings::SetCartridgeChoice>>(
            CBN_SELCHANGE, IDC_CARTRIDGE),
        OnControl<&Page::OnChoice<&Settings::GetMediaTypeChoice, &Settings::SetMediaTypeChoice>>(
            CBN_SELCHANGE, IDC_MEDIA_TYPE),
        OnControl<&Page::OnChoice<&Settings::GetPaperSourceIndex, &Settings::SetPaperSourceIndex>>(
            CBN_SELCHANGE, IDC_PAPER_SOURCE),
        OnControl<&Page::OnChoice<&Settings::GetPhysSizeIndex, &Settings::SetPhysSizeIndex>>(
            CBN_SELCHANGE, IDC_PAPER_SIZE),
        OnCommand<&Page::OnOrientation>(IDC_PORTRAIT),
        OnCommand<&Page::OnOrientation>(IDC_LANDSCAPE),
        OnCommand<&Page::SetDuplex>(IDC_DUPLEX),
        OnCommand<&Page::SetDuplexUnit>(IDC_DUPLEX_UNIT),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

// ---- Showing

void AB_PaperPage::Refresh(Settings& settings) {
    const bool locked =
        settings.GetAlbumType() == ASG_AlbumType::fixed_layout || settings.IsPrinterAway();
    ShowText(Item(IDC_PRINTER), DescribeChosenPrinter(settings));
    ShowDriverChoices(settings, locked);
    ShowChoices(Item(IDC_PAPER_SIZE), settings.GetPhysSizeNames(), settings.GetPhysSizeIndex());
    ShowCheck(Item(IDC_PORTRAIT), settings.GetOrientation() == PP_Orientation::portrait);
    ShowCheck(Item(IDC_LANDSCAPE), settings.GetOrientation() == PP_Orientation::landscape);
    for (unsigned id :
         {IDC_PAPER_SIZE_LABEL, IDC_PAPER_SIZE, IDC_ORIENTATION_LABEL, IDC_PORTRAIT, IDC_LANDSCAPE})
        EnableControl(Item(id), !locked);
    ShowDuplex(settings, locked);
}

void AB_PaperPage::ShowDriverChoices(Settings& settings, bool locked) {
    bool any_offered = false;
    for (const DriverChoice& choice : driver_choices) {
        const bool supported = choice.list != IDC_PAPER_SOURCE || settings.IsPaperSourceSupported();
        const ASG_Names names = supported ? (settings.*choice.names)() : ASG_Names();
        if (!names.empty())
            ShowChoices(Item(choice.list), names, (settings.*choice.chosen)());
        for (unsigned id : {choice.label, choice.list}) {
            ShowControl(Item(id), !names.empty());
            EnableControl(Item(id), !locked && names.size() > 1);
        }
        any_offered = any_offered || !names.empty();
    }
    ShowControl(Item(IDC_MIDDLE_LINE), any_offered);
}

void AB_PaperPage::ShowDuplex(Settings& settings, bool locked) {
    const bool available = settings.IsDuplexAvailable();
    ShowControl(Item(IDC_LOWER_LINE), available);
    ShowControl(Item(IDC_DUPLEX), available);
    ShowCheck(Item(IDC_DUPLEX), available && settings.IsDuplexOn());
    EnableControl(Item(IDC_DUPLEX), !locked);

    const bool usable = settings.IsDuplexUnitUsable();
    const bool present = usable && settings.HasDuplexUnit();
    ShowControl(Item(IDC_DUPLEX_UNIT), usable);
    ShowCheck(Item(IDC_DUPLEX_UNIT), present && settings.IsDuplexUnitOn());
    EnableControl(Item(IDC_DUPLEX_UNIT),
                  present && settings.IsDuplexOn() && !settings.IsPrinterAway());
}

// ---- Changing

void AB_PaperPage::OnOrientation() {
    const PP_Orientation orientation =
        IsChecked(Item(IDC_PORTRAIT)) ? PP_Orientation::portrait : PP_Orientation::landscape;
    if (const AB_AlbumDoc* album = GetShownAlbum();
        album && album->settings()->GetOrientation() != orientation)
        ChangeAlbumSettings([&](Settings& settings) { settings.SetPageOrientation(orientation); });
}

void AB_PaperPage::SetDuplex() {
    ChangeAlbumSettings(
        [&](Settings& settings) { settings.SetDuplex(IsChecked(Item(IDC_DUPLEX))); });
}

// The driver's option is only of use while the unit is on.
void AB_PaperPage::SetDuplexUnit() {
    constexpr bool not_yet = false;
    ChangeAlbumSettings([&](Settings& settings) {
        if (IsChecked(Item(IDC_DUPLEX_UNIT))) {
            settings.SetDuplexUnit(true, not_yet);
            settings.SetDriverOption(printer_turns_paper);
        } else {
            settings.SetDriverOption(person_turns_paper, not_yet);
            settings.SetDuplexUnit(false);
        }
    });
}
