// What the controls of the page "Album" do.
#include "albumist/shell/panel/album_page.h"

#include <algorithm>
#include <future>
#include <thread>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/text.h"
#include "albumist/language/application.h"
#include "albumist/language/panel.h"
#include "albumist/language/printing.h"
#include "albumist/settings/dialogs/binding_dialog.h"
#include "albumist/settings/dialogs/margins_dialog.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/texts.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/toolkit/plain/steps.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/spooler.h"

using namespace platform;

namespace {

// A printer with rules of its own reaches the edge only with the largest overlap.
void ApplySpecialPrinterRule(ASG_Orchestrator& settings) {
    if (settings.GetSpecialPrinterInfo() && settings.IsBorderlessOn())
        settings.SetBorderlessOverprint(PP_Overprint::large);
}

// A printer that sleeps, or whose service does, takes a while to say what it can do. Afterwards the
// settings find the answer there. False when the person gives up.
bool AskPrinter(const std::string& name) {
    std::packaged_task<void()> ask([printer = OpenPrinter(name)] {
        if (printer)
            printer->description();
    });
    std::future<void> answer = ask.get_future();
    std::thread(std::move(ask)).detach();
    return DLG_WaitFor(std::move(answer), LoadText(IDS_ASKING_PRINTER_TITLE),
                       UT_SubstituteParams(LoadText(IDS_ASKING_PRINTER_TEXT), name));
}

} // namespace

template <void (ASG_Orchestrator::*set)(bool)>
void AB_AlbumPage::OnCheck(uint32_t box) {
    ChangeAlbumSettings([&](Settings& settings) { (settings.*set)(IsChecked(Item(box))); });
}

const MessageMap& AB_AlbumPage::GetMessageMap() const {
    using Page = AB_AlbumPage;
    static constexpr MessageEntry entries[] = {
        OnControl<&Page::OnPrinter>(CBN_SELCHANGE, IDC_PRINTER),
        OnCommand<&Page::OnPrinterProperties>(IDC_PRINTER_PROPERTIES),
        OnControl<&Page::OnAlbumType>(CBN_SELCHANGE, IDC_ALBUM_TYPE),

        OnCommand<&Page::OnCheck<&Settings::SetFrontCover>>(IDC_FRONT_COVER),
        OnCommand<&Page::OnCheck<&Settings::SetBackCover>>(IDC_BACK_COVER),
        OnCommand<&Page::OnCheck<&Settings::SetPageNumbering>>(IDC_PAGE_NUMBERS),
        OnCommand<&Page::OnCheck<&Settings::SetAutoclip>>(IDC_PHOTO_SIZE_AUTOCLIP),
        OnCommand<&Page::OnCheck<&Settings::SetAutoclip>>(IDC_GRID_AUTOCLIP),
        OnCommand<&Page::OnCheck<&Settings::SetAutoclip>>(IDC_ONE_PHOTO_AUTOCLIP),

        OnCommand<&Page::OnBindingOptions>(IDC_BINDING_OPTIONS),
        OnCommand<&Page::OnMarginsDialog>(IDC_FREE_MARGINS),
        OnCommand<&Page::OnMarginsDialog>(IDC_CONTACT_MARGINS),
        OnCommand<&Page::OnMarginsDialog>(IDC_GRID_MARGINS),
        OnCommand<&Page::OnMarginsDialog>(IDC_ONE_PHOTO_MARGINS),

        OnCommand<&Page::OnBorderless>(IDC_FREE_BORDERLESS),
        OnCommand<&Page::OnBorderless>(IDC_CONTACT_BORDERLESS),
        OnCommand<&Page::OnBorderless>(IDC_GRID_BORDERLESS),
        OnCommand<&Page::OnBorderless>(IDC_ONE_PHOTO_BORDERLESS),
        OnControl<&Page::OnOverlap>(CBN_SELCHANGE, IDC_FREE_OVERLAP),
        OnControl<&Page::OnOverlap>(CBN_SELCHANGE, IDC_CONTACT_OVERLAP),
        OnControl<&Page::OnOverlap>(CBN_SELCHANGE, IDC_GRID_OVERLAP),
        OnControl<&Page::OnOverlap>(CBN_SELCHANGE, IDC_ONE_PHOTO_OVERLAP),

        OnControl<&Page::OnContactCountChanged>(EN_CHANGE, IDC_CONTACT_ROWS),
        OnControl<&Page::OnContactCountChanged>(EN_CHANGE, IDC_CONTACT_COLUMNS),
        OnControl<&Page::OnContactCountLeft>(EN_KILLFOCUS, IDC_CONTACT_ROWS),
        OnControl<&Page::OnContactCountLeft>(EN_KILLFOCUS, IDC_CONTACT_COLUMNS),
        OnControl<&Page::OnContactDetails>(CBN_SELCHANGE, IDC_CONTACT_DETAILS),

        OnControl<&Page::OnPhotoSizes>(CBN_SELCHANGE, IDC_PHOTO_SIZES),
        OnControl<&Page::OnPhotoSizeTyped>(EN_CHANGE, IDC_PHOTO_WIDTH),
        OnControl<&Page::OnPhotoSizeTyped>(EN_CHANGE, IDC_PHOTO_HEIGHT),
        OnControl<&Page::OnPhotoWidthKillFocus>(EN_KILLFOCUS, IDC_PHOTO_WIDTH),
        OnControl<&Page::OnPhotoHeightKillFocus>(EN_KILLFOCUS, IDC_PHOTO_HEIGHT),
        OnControl<&Page::OnRowsAndColumns>(CBN_SELCHANGE, IDC_ROWS_AND_COLUMNS),

        OnCommand<&Page::OnLayoutButton>(IDC_FIXED_LAYOUT_1, IDC_FIXED_LAYOUT_6),
        OnCommand<&Page::OnLayoutMore>(IDC_MORE_FIXED_LAYOUTS),
        OnControl<&Page::OnLayoutChosen>(CBN_SELCHANGE, IDC_FIXED_LAYOUTS),
        OnControl<&Page::OnPerforationOverlap>(CBN_SELCHANGE, IDC_PERFORATION_OVERLAP),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

// ---- Printer and kind of album

void AB_AlbumPage::OnPrinter() {
    const int chosen = GetComboChoice(Item(IDC_PRINTER));
    const AB_AlbumDoc* album = GetShownAlbum();
    if (!album || album->settings()->GetPrinterIndex() == chosen)
        return;
    const std::string name = album->settings()->GetPrinterNames()[chosen];
    if (!AskPrinter(name))
        return Refresh(*album->settings());
    ChangeAlbumSettings([&](Settings& settings) {
        const ASG_Names& names = settings.GetPrinterNames(); // Others may have come meanwhile.
        settings.SetPrinterIndex(static_cast<int>(std::ranges::find(names, name) - names.begin()));
        ApplySpecialPrinterRule(settings);
    });
}

void AB_AlbumPage::OnPrinterProperties() {
    ChangeAlbumSettings([&](Settings& settings) { settings.ShowPrinterProperties(frame()); });
}

void AB_AlbumPage::OnAlbumType() {
    const int chosen = GetComboChoice(Item(IDC_ALBUM_TYPE));
    AB_AlbumDoc* album = GetShownAlbum();
    if (!album || album->settings()->GetAlbumTypeIndex() == chosen)
        return;
    const bool was_arranged_by_hand = album->IsArrangedByHand();
    ChangeAlbumSettings([&](Settings& settings) {
        settings.SetAlbumTypeIndex(chosen);
        const ASG_FixedLayout* layout = settings.GetFixedLayout();
        if (layout && layout->force_borderless) {
            settings.SetBorderlessRequested(true);
            settings.SetBorderlessOverprint(PP_Overprint::large);
        }
    });
    if (was_arranged_by_hand && !album->IsModeLayout())
        album->SetStepNotice(LoadText(IDS_ARRANGEMENT_GONE));
}

// ---- What several kinds have

void AB_AlbumPage::OnMarginsDialog() {
    AB_AlbumDoc* album = GetShownAlbum();
    if (album && DLG_MarginsDlg(*album->settings(), frame()).Run())
        album->Checkpoint();
}

void AB_AlbumPage::OnBindingOptions() {
    AB_AlbumDoc* album = GetShownAlbum();
    if (album && DLG_BindingOptionsDlg(*album->settings(), frame()).Run())
        album->Checkpoint();
}

void AB_AlbumPage::OnBorderless(uint32_t box) {
    ChangeAlbumSettings([&](Settings& settings) {
        settings.SetBorderlessRequested(IsChecked(Item(box)));
        ApplySpecialPrinterRule(settings);
    });
}

void AB_AlbumPage::OnOverlap(uint32_t list) {
    const auto overlap = static_cast<PP_Overprint>(GetComboChoice(Item(list)));
    ChangeAlbumSettings([&](Settings& settings) { settings.SetBorderlessOverprint(overlap); });
}

// ---- Contact sheets

void AB_AlbumPage::OnContactCountChanged(uint32_t field) {
    if (!writing_fields_ && ContactField(field).WasStepped())
        OnContactCountLeft(field);
}

void AB_AlbumPage::OnContactCountLeft(uint32_t field) {
    constexpr int fewest = Settings::GetMinContactCount();
    constexpr int most = Settings::GetMaxContactCount();
    if (writing_fields_)
        return;
    const int count = ContactField(field).Read();
    if (count < fewest || count > most)
        frame().ShowMessageLater(ASG_Text(IDS_COUNT_OUT_OF_RANGE, {fewest, most}), Item(field));
    else if (field == IDC_CONTACT_ROWS)
        ChooseAlbumSetting(&Settings::GetContactRows, &Settings::SetContactRows, count);
    else
        ChooseAlbumSetting(&Settings::GetContactColumns, &Settings::SetContactColumns, count);
}

void AB_AlbumPage::OnContactDetails() {
    ChooseAlbumSetting(&Settings::GetContactInfoLevel, &Settings::SetContactInfoIndex,
                       GetComboChoice(Item(IDC_CONTACT_DETAILS)));
}

// ---- Prints of one size, and rows and columns

void AB_AlbumPage::OnPhotoSizes() {
    const int chosen = GetComboChoice(Item(IDC_PHOTO_SIZES));
    ChangeAlbumSettings([&](Settings& settings) { settings.SetPhotoSizeIndex(chosen); });
}

// The last entry is the person's own size.
void AB_AlbumPage::OnPhotoSizeTyped() {
    if (writing_fields_)
        return;
    photo_size_typed_ = true;
    const WindowHandle list = Item(IDC_PHOTO_SIZES);
    SetComboChoice(list, GetComboCount(list) - 1);
}

void AB_AlbumPage::OnPhotoWidthKillFocus() {
    ApplyPhotoSize(Item(IDC_PHOTO_WIDTH), photo_width_, &Settings::SetPhotoWidth);
}

void AB_AlbumPage::OnPhotoHeightKillFocus() {
    ApplyPhotoSize(Item(IDC_PHOTO_HEIGHT), photo_height_, &Settings::SetPhotoHeight);
}

// A field that was only passed through keeps the named size. What cannot be taken leaves the value
// as it was, and the field shows that again.
void AB_AlbumPage::ApplyPhotoSize(WindowHandle field, UT_ScaledValue& value,
                                  void (Settings::*set)(double)) {
    if (writing_fields_ || !std::exchange(photo_size_typed_, false))
        return;
    const UT_ScaledValue::Reading reading = value.SetFromText(GetWindowText(field));
    if (reading == UT_ScaledValue::below_minimum)
        frame().ShowMessageLater(ASG_Text(IDS_AT_LEAST, {value.GetMinimumText()}), field);
    else if (reading == UT_ScaledValue::above_maximum)
        frame().ShowMessageLater(ASG_Text(IDS_AT_MOST, {value.GetMaximumText()}), field);
    ChangeAlbumSettings([&](Settings& settings) { (settings.*set)(value.GetValue()); });
}

void AB_AlbumPage::OnRowsAndColumns() {
    ChooseAlbumSetting(&Settings::GetRowsColumnsIndex, &Settings::SetRowsColumnsIndex,
                       GetComboChoice(Item(IDC_ROWS_AND_COLUMNS)));
}

// ---- Fixed layouts

void AB_AlbumPage::OnLayoutButton(uint32_t button) {
    layout_selector_->OnButtonClicked(static_cast<int>(button - IDC_FIXED_LAYOUT_1));
    ApplyLayout();
}

void AB_AlbumPage::OnLayoutMore() {
    layout_selector_->OnMoreClicked();
    ApplyLayout();
}

void AB_AlbumPage::OnLayoutChosen() {
    layout_selector_->OnListChanged();
    ApplyLayout();
}

void AB_AlbumPage::ApplyLayout() {
    ChooseAlbumSetting(&Settings::GetLayoutIndex, &Settings::SetLayout,
                       layout_selector_->GetSelection());
}

void AB_AlbumPage::OnPerforationOverlap() {
    ChooseAlbumSetting(&Settings::GetOverprintIndex, &Settings::SetOverprintIndex,
                       GetComboChoice(Item(IDC_PERFORATION_OVERLAP)));
}
