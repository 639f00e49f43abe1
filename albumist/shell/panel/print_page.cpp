#include "albumist/shell/panel/print_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/document/album_shell.h"
#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/command_ids.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem copies_row[] = {
    {IDC_PRINT_COPIES_LABEL, label, beside, 1},
    {IDC_PRINT_COPIES, spin_edit, below},
    {IDC_PRINT_COPIES_SPIN, spin},
};
constexpr PanelItem print_page_items[] = {
    {IDC_PRINTER_HEADING, label, below},
    {IDC_PRINTER, label, indented},
    Separator(IDC_UPPER_LINE),
    {IDC_QUALITY_LABEL, label, below},
    {IDC_BEST_QUALITY, radio, indented},
    {IDC_NORMAL_QUALITY, radio, indented},
    {IDC_DRAFT_QUALITY, radio, indented},
    {IDC_PRINTER_OPTION, check, below},
    Separator(IDC_MIDDLE_LINE),
    Row(copies_row),
    Separator(IDC_LOWER_LINE),
    {IDC_PRINT_RANGE_LABEL, label, below},
    {IDC_PRINT_ALL, radio, indented},
    {IDC_PRINT_CHOSEN, radio, indented},
    {IDC_PRINT_SHEETS, own, below, 1},
    {ID_FILE_PRINT, push, below},
    {ID_STOP_PRINTING, push, last},
    Spacer(),
};

struct QualityButton {
    unsigned id;
    int level;
};
constexpr QualityButton quality_buttons[] = {{IDC_BEST_QUALITY, PP_best_quality},
                                             {IDC_NORMAL_QUALITY, PP_normal_quality},
                                             {IDC_DRAFT_QUALITY, PP_draft_quality}};

constexpr int most_copies_by_arrows = 999;

} // namespace

AB_PrintPage::AB_PrintPage() : AB_PanelPage(IDD_PRINT_PAGE, print_page_items) {}

const MessageMap& AB_PrintPage::GetMessageMap() const {
    using Page = AB_PrintPage;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Page::OnQuality>(IDC_DRAFT_QUALITY, IDC_BEST_QUALITY),
        OnCommand<&Page::OnPrinterOption>(IDC_PRINTER_OPTION),
        OnCommand<&Page::OnRange>(IDC_PRINT_ALL, IDC_PRINT_CHOSEN),
        OnControl<&Page::OnSheetsTicked>(LBN_SELCHANGE, IDC_PRINT_SHEETS),
        OnControl<&Page::OnCopiesChanged>(EN_CHANGE, IDC_PRINT_COPIES),
        OnControl<&Page::OnCopiesLeft>(EN_KILLFOCUS, IDC_PRINT_COPIES),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

void AB_PrintPage::OnControlsBuilt() {
    sheet_list_.Init(*this, GetUIFontDesc());
    sheet_list_.Create(window(), {}, IDC_PRINT_SHEETS);
    ShowControl(sheet_list_, true);
    writing_copies_ = false;
}

// ---- Showing

void AB_PrintPage::Refresh(ASG_Orchestrator& settings) {
    const ScopedValue writing(writing_copies_, true);
    ShowText(Item(IDC_PRINTER), DescribeChosenPrinter(settings));
    ShowQuality(settings);
    const int most_copies = settings.GetMostCopies();
    CopiesField().Show(settings.GetCopies(), 1, std::min(most_copies, most_copies_by_arrows));
    for (unsigned id : {IDC_PRINT_COPIES_LABEL, IDC_PRINT_COPIES, IDC_PRINT_COPIES_SPIN})
        EnableControl(Item(id), most_copies > 1);

    const AB_SpecialPrinterPixie& printer = settings.application_printer();
    const bool has_option = printer.IsOption26Available();
    ShowControl(Item(IDC_PRINTER_OPTION), has_option);
    EnableControl(Item(IDC_PRINTER_OPTION), !settings.IsPrinterAway());
    ShowCheck(Item(IDC_PRINTER_OPTION), has_option && printer.GetOption26());
    UpdateControls();
}

void AB_PrintPage::ShowQuality(ASG_Orchestrator& settings) {
    const int quality = settings.GetQuality();
    const std::vector<int> offered = settings.application_printer().GetQualityLevels();
    const bool away = settings.IsPrinterAway();
    for (const auto [id, level] : quality_buttons) {
        EnableControl(Item(id), !away && std::ranges::count(offered, level) > 0);
        ShowCheck(Item(id), level == quality);
    }
}

void AB_PrintPage::UpdateControls() {
    AB_AlbumDoc* album = GetShownAlbum();
    if (!album)
        return;
    const VQK_RedrawLock lock(*this);
    ShowSheets(*album);
    EnableControl(Item(ID_FILE_PRINT),
                  selection_.HasAnythingToPrint() && album->printing().CanPrintNow());
    EnableControl(Item(ID_STOP_PRINTING), album->printing().IsUnderWay());
}

void AB_PrintPage::ShowSheets(AB_AlbumDoc& album) {
    const AB_SpecialPrinterPixie& printer = GetAlbumShell().GetPrinter();
    const bool only_some = printer.GetPrintRange() == PP_PrintRange::page_list;
    ShowCheck(Item(IDC_PRINT_ALL), !only_some);
    ShowCheck(Item(IDC_PRINT_CHOSEN), only_some);
    EnableControl(sheet_list_, only_some);

    selection_.SetRenderMap(
        album.printing().GetRenderMap().get(), album.printing().GetNumPrintablePages(),
        printer.GetDuplex() != PP_Duplex::simplex,
        {.front = album.stored_settings().GetFrontCoverState() == ASG_ItemState::on,
         .back = album.stored_settings().GetBackCoverState() == ASG_ItemState::on});
    selection_.UpdateFromPrinter(printer);
    sheet_list_.SetSelection(selection_);
}

NumberField AB_PrintPage::CopiesField() const {
    return {Item(IDC_PRINT_COPIES), Item(IDC_PRINT_COPIES_SPIN)};
}

// ---- Changing

void AB_PrintPage::OnQuality(uint32_t button) {
    ChooseAlbumSetting(&ASG_Orchestrator::GetQuality, &ASG_Orchestrator::SetQuality,
                       std::ranges::find(quality_buttons, button, &QualityButton::id)->level);
}

void AB_PrintPage::OnPrinterOption() {
    GetAlbumShell().GetPrinter().SetOption26(IsChecked(Item(IDC_PRINTER_OPTION)));
}

void AB_PrintPage::OnRange() {
    selection_.SetAllPages(!IsChecked(Item(IDC_PRINT_CHOSEN)));
    selection_.ApplyToPrinter(GetAlbumShell().GetPrinter());
    UpdateControls();
}

void AB_PrintPage::OnSheetsTicked() {
    sheet_list_.ReadChecks(selection_);
    selection_.ApplyToPrinter(GetAlbumShell().GetPrinter());
    UpdateControls();
}

void AB_PrintPage::OnCopiesChanged() {
    if (!writing_copies_ && CopiesField().WasStepped())
        OnCopiesLeft();
}

// The settings ignore a number below 1, and the field then shows theirs again.
void AB_PrintPage::OnCopiesLeft() {
    if (!writing_copies_)
        ChooseAlbumSetting(&ASG_Orchestrator::GetCopies, &ASG_Orchestrator::SetCopies,
                           CopiesField().Read());
}
