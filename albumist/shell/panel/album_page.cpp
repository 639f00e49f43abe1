#include "albumist/shell/panel/album_page.h"

#include "albumist/foundation/preferences.h"
#include "albumist/language/panel.h"
#include "albumist/language/settings.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/base/scoped_value.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem properties_row[] = {Spacer(), {IDC_PRINTER_PROPERTIES, push, below, 1}};
constexpr PanelItem album_page_items[] = {
    {IDC_PRINTER_LABEL, label, below},    {IDC_PRINTER, combo, indented},
    Row(properties_row, {.left = 24}),    Separator(IDC_PRINTER_LINE),
    {IDC_ALBUM_TYPE_LABEL, label, below}, {IDC_ALBUM_TYPE, combo, indented},
    Separator(IDC_ALBUM_TYPE_LINE),       Parts(),
};

constexpr PanelItem free_layout_items[] = {
    {IDC_INCLUDE_LABEL, label, below},   {IDC_FRONT_COVER, check, indented},
    {IDC_BACK_COVER, check, indented},   {IDC_PAGE_NUMBERS, check, {24, 6, 6, 6}},
    {IDC_FREE_BORDERLESS, check, below}, {IDC_OVERLAP_LABEL, label, below},
    {IDC_FREE_OVERLAP, combo, below},    {IDC_BINDING_OPTIONS, push, below},
    {IDC_FREE_MARGINS, push, last},      Spacer(),
};

constexpr PanelItem width_and_height_row[] = {
    Spacer(),
    {IDC_PHOTO_WIDTH, edit, beside},
    {IDC_PHOTO_SIZE_TIMES, label, beside},
    {IDC_PHOTO_HEIGHT, edit, beside},
    {IDC_PHOTO_SIZE_UNIT, label, below},
};
constexpr PanelItem photo_size_items[] = {
    {IDC_PHOTO_SIZES_LABEL, label, below},
    {IDC_PHOTO_SIZES, combo, below},
    Row(width_and_height_row),
    {IDC_PHOTO_SIZE_AUTOCLIP, check, last},
    Spacer(),
};

constexpr PanelItem grid_items[] = {
    {IDC_ROWS_AND_COLUMNS_LABEL, label, below},
    {IDC_ROWS_AND_COLUMNS, combo, indented},
    {IDC_GRID_AUTOCLIP, check, below},
    {IDC_GRID_BORDERLESS, check, below},
    {IDC_OVERLAP_LABEL, label, below},
    {IDC_GRID_OVERLAP, combo, below},
    {IDC_GRID_MARGINS, push, last},
    Spacer(),
};

constexpr PanelItem contact_columns_row[] = {
    {IDC_CONTACT_COLUMNS_LABEL, label, beside, 1},
    {IDC_CONTACT_COLUMNS, spin_edit, below},
    {IDC_CONTACT_COLUMNS_SPIN, spin},
};
constexpr PanelItem contact_rows_row[] = {
    {IDC_CONTACT_ROWS_LABEL, label, beside, 1},
    {IDC_CONTACT_ROWS, spin_edit, below},
    {IDC_CONTACT_ROWS_SPIN, spin},
};
constexpr PanelItem contact_sheet_items[] = {
    Row(contact_columns_row),
    Row(contact_rows_row),
    {IDC_CONTACT_DETAILS_LABEL, label, below},
    {IDC_CONTACT_DETAILS, combo, indented},
    {IDC_CONTACT_BORDERLESS, check, below},
    {IDC_OVERLAP_LABEL, label, below},
    {IDC_CONTACT_OVERLAP, combo, below},
    {IDC_CONTACT_MARGINS, push, last},
    Spacer(),
};

constexpr PanelItem one_photo_items[] = {
    {IDC_ONE_PHOTO_AUTOCLIP, check, below}, {IDC_ONE_PHOTO_BORDERLESS, check, below},
    {IDC_OVERLAP_LABEL, label, below},      {IDC_ONE_PHOTO_OVERLAP, combo, below},
    {IDC_ONE_PHOTO_MARGINS, push, last},    Spacer(),
};

constexpr PanelItem more_layouts_row[] = {
    {IDC_MORE_FIXED_LAYOUTS, radio, {24, 6, 0, 6}},
    {IDC_FIXED_LAYOUTS, combo, {3, 6, 6, 6}, 1},
};
constexpr PanelItem fixed_layout_items[] = {
    {IDC_PERFORATION_LABEL, label, indented},
    {IDC_PERFORATION_OVERLAP, combo, {48, 6, 6, 0}},
    {IDC_FIXED_LAYOUT_1, radio, indented},
    {IDC_FIXED_LAYOUT_2, radio, indented},
    {IDC_FIXED_LAYOUT_3, radio, indented},
    {IDC_FIXED_LAYOUT_4, radio, indented},
    {IDC_FIXED_LAYOUT_5, radio, indented},
    {IDC_FIXED_LAYOUT_6, radio, indented},
    Row(more_layouts_row),
    Spacer(),
};

constexpr double inches_in_a_millimetre = 1 / 25.4;

// In the order of PP_Overprint.
ASG_Names OverlapNames() {
    ASG_Names names;
    for (unsigned id : {IDS_OVERLAP_NONE, IDS_OVERLAP_SMALL, IDS_OVERLAP_MEDIUM, IDS_OVERLAP_LARGE})
        names.push_back(LoadText(id));
    return names;
}

UT_ScaledValue ScaledLength(double scale, double length, double minimum, double maximum) {
    UT_ScaledValue value;
    value.SetScale(scale);
    value.SetValue(length);
    value.SetMaximum(maximum);
    value.SetMinimum(minimum);
    return value;
}

} // namespace

AB_AlbumPage::AB_AlbumPage()
    : AB_PanelPage(IDD_ALBUM_PAGE, album_page_items,
                   {&free_layout_options_, &photo_size_options_, &grid_options_,
                    &contact_sheet_options_, &one_photo_options_, &fixed_layout_options_}),
      free_layout_options_(IDD_FREE_LAYOUT_OPTIONS, free_layout_items),
      photo_size_options_(IDD_PHOTO_SIZE_OPTIONS, photo_size_items),
      grid_options_(IDD_GRID_OPTIONS, grid_items),
      contact_sheet_options_(IDD_CONTACT_SHEET_OPTIONS, contact_sheet_items),
      one_photo_options_(IDD_ONE_PHOTO_OPTIONS, one_photo_items),
      fixed_layout_options_(IDD_FIXED_LAYOUT_OPTIONS, fixed_layout_items) {}

void AB_AlbumPage::OnControlsBuilt() {
    layout_selector_.emplace(fixed_layout_options_,
                             std::vector{IDC_FIXED_LAYOUT_1, IDC_FIXED_LAYOUT_2, IDC_FIXED_LAYOUT_3,
                                         IDC_FIXED_LAYOUT_4, IDC_FIXED_LAYOUT_5,
                                         IDC_FIXED_LAYOUT_6},
                             IDC_MORE_FIXED_LAYOUTS, IDC_FIXED_LAYOUTS);
    writing_fields_ = false;
}

void AB_AlbumPage::Refresh(Settings& settings) {
    const ScopedValue writing(writing_fields_, true);
    ShowChoices(Item(IDC_PRINTER), settings.GetPrinterNames(), settings.GetPrinterIndex());
    const bool away = settings.IsPrinterAway();
    EnableControl(Item(IDC_PRINTER_PROPERTIES),
                  !away && !settings.application_printer().GetPrinterName().empty());
    for (unsigned id :
         {IDC_FREE_MARGINS, IDC_CONTACT_MARGINS, IDC_GRID_MARGINS, IDC_ONE_PHOTO_MARGINS})
        EnableControl(Item(id), !away);
    ShowAlbumType(settings);
    ShowCovers(settings);
    ShowContactSheet(settings);
    ShowBorderless(settings, free_layout_options_, IDC_FREE_BORDERLESS, IDC_FREE_OVERLAP);
    ShowBorderless(settings, contact_sheet_options_, IDC_CONTACT_BORDERLESS, IDC_CONTACT_OVERLAP);
    ShowBorderless(settings, grid_options_, IDC_GRID_BORDERLESS, IDC_GRID_OVERLAP);
    ShowBorderless(settings, one_photo_options_, IDC_ONE_PHOTO_BORDERLESS, IDC_ONE_PHOTO_OVERLAP);
}

// Some settings can be asked for only in the kind of album that they belong to.
void AB_AlbumPage::ShowAlbumType(Settings& settings) {
    ASG_Names names;
    for (const ASG_AlbumTypeName& type : settings.GetAlbumTypeNames())
        names.push_back(type.name);
    ShowChoices(Item(IDC_ALBUM_TYPE), names, std::max(settings.GetAlbumTypeIndex(), 0));

    switch (settings.GetAlbumType()) {
    case ASG_AlbumType::free_layout:
        EnableControl(Item(IDC_BINDING_OPTIONS), !settings.GetBindingList().empty() ||
                                                     !settings.GetPagesPerSideList().empty());
        return ShowOnlyPart(&free_layout_options_);
    case ASG_AlbumType::contact_sheet:
        return ShowOnlyPart(&contact_sheet_options_);
    case ASG_AlbumType::photo_size:
        ShowPhotoSize(settings);
        return ShowOnlyPart(&photo_size_options_);
    case ASG_AlbumType::rows_and_columns:
        ShowChoices(Item(IDC_ROWS_AND_COLUMNS), settings.GetRowsColumnsNames(),
                    settings.GetRowsColumnsIndex());
        ShowCheck(Item(IDC_GRID_AUTOCLIP), settings.IsAutoclipOn());
        return ShowOnlyPart(&grid_options_);
    case ASG_AlbumType::one_photo:
        ShowCheck(Item(IDC_ONE_PHOTO_AUTOCLIP), settings.IsAutoclipOn());
        return ShowOnlyPart(&one_photo_options_);
    case ASG_AlbumType::fixed_layout:
        ShowFixedLayouts(settings);
        return ShowOnlyPart(&fixed_layout_options_);
    }
}

void AB_AlbumPage::ShowBorderless(Settings& settings, const AB_PanelPage& group, unsigned box,
                                  unsigned list) {
    const bool allowed = settings.IsBorderlessAllowed();
    for (unsigned id : {box, IDC_OVERLAP_LABEL, list})
        ShowControl(group.Item(id), allowed);
    if (!allowed)
        return;
    ShowCheck(group.Item(box), settings.IsBorderlessOn());
    ShowChoices(group.Item(list), OverlapNames(),
                static_cast<int>(settings.GetBorderlessOverprint()));

    const bool free_to_choose =
        settings.GetAlbumType() != ASG_AlbumType::fixed_layout && !settings.IsPrinterAway();
    EnableControl(group.Item(box), free_to_choose);
    for (unsigned id : {IDC_OVERLAP_LABEL, list})
        EnableControl(group.Item(id), free_to_choose && settings.IsBorderlessOn() &&
                                          !settings.GetSpecialPrinterInfo());
}

void AB_AlbumPage::ShowCovers(Settings& settings) {
    ShowCheck(Item(IDC_FRONT_COVER), settings.HasFrontCover());
    ShowCheck(Item(IDC_BACK_COVER), settings.HasBackCover());
    ShowCheck(Item(IDC_PAGE_NUMBERS), settings.GetPageNumbering());
}

NumberField AB_AlbumPage::ContactField(unsigned field) const {
    return {Item(field),
            Item(field == IDC_CONTACT_ROWS ? IDC_CONTACT_ROWS_SPIN : IDC_CONTACT_COLUMNS_SPIN)};
}

void AB_AlbumPage::ShowContactSheet(Settings& settings) {
    constexpr int fewest = Settings::GetMinContactCount();
    constexpr int most = Settings::GetMaxContactCount();
    ContactField(IDC_CONTACT_ROWS).Show(settings.GetContactRows(), fewest, most);
    ContactField(IDC_CONTACT_COLUMNS).Show(settings.GetContactColumns(), fewest, most);
    ShowChoices(Item(IDC_CONTACT_DETAILS), settings.GetContactInfoNames(),
                settings.GetContactInfoLevel());
}

void AB_AlbumPage::ShowPhotoSize(Settings& settings) {
    ShowChoices(Item(IDC_PHOTO_SIZES), settings.GetPhotoSizeNames(), settings.GetPhotoSizeIndex());
    ShowCheck(Item(IDC_PHOTO_SIZE_AUTOCLIP), settings.IsAutoclipOn());

    const bool in_inches = settings.preferences().GetMeasurementUnits() == 1;
    const double scale = in_inches ? inches_in_a_millimetre : 1;
    const ASG_Size size = settings.GetPhotoSize();
    const ASG_Size least = Settings::GetMinimumPhotoSize();
    const ASG_Size most = settings.GetMaxPhotoSize();
    photo_width_ = ScaledLength(scale, size.width, least.width, most.width);
    photo_height_ = ScaledLength(scale, size.height, least.height, most.height);
    ShowText(Item(IDC_PHOTO_WIDTH), photo_width_.GetValueText());
    ShowText(Item(IDC_PHOTO_HEIGHT), photo_height_.GetValueText());
    ShowText(Item(IDC_PHOTO_SIZE_UNIT), LoadText(in_inches ? IDS_INCHES : IDS_MILLIMETRES));
}

void AB_AlbumPage::ShowFixedLayouts(Settings& settings) {
    layout_selector_->SetEntries(settings.GetLayoutNames());
    layout_selector_->Select(settings.GetLayoutIndex());
    const bool adjustable = settings.IsOverprintAdjustable();
    if (adjustable)
        ShowChoices(Item(IDC_PERFORATION_OVERLAP), settings.GetOverprintNames(),
                    settings.GetOverprintIndex());
    for (unsigned id : {IDC_PERFORATION_LABEL, IDC_PERFORATION_OVERLAP})
        ShowControl(Item(id), adjustable);
}
