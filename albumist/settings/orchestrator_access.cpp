// The orchestrator's getters and setters. Each getter names a setting and where its value lies.
#include "albumist/settings/computers.h"
#include "albumist/settings/orchestrator.h"

// ---- The printer

const ASG_Names& ASG_Orchestrator::GetPrinterNames() {
    return Get(Setting::PrinterListInEffect, computers_->print.offered_printers_);
}

// Whether a choice holds is known only when the printer has been opened.
int ASG_Orchestrator::GetPrinterIndex() {
    return Get(Setting::PrinterOpened, computers_->print.printer_index_);
}

void ASG_Orchestrator::SetPrinterIndex(int index) {
    Change([&] { computers_->print.SetPrinterIndex(index); });
}

bool ASG_Orchestrator::IsPrinterAway() {
    Ensure(Setting::PrinterOpened);
    return computers_->print.Printer().IsAway();
}

bool ASG_Orchestrator::IsOwnPrinterBack() const {
    return computers_->print.IsOwnPrinterBack();
}

bool ASG_Orchestrator::HasStandIn() const {
    return computers_->print.HasStandIn();
}

const AB_SpecialPrinterInfo* ASG_Orchestrator::GetSpecialPrinterInfo() {
    return Get(Setting::SpecialPrinter, computers_->print.rules_).get();
}

const ASG_Margins& ASG_Orchestrator::GetPrinterMargins() {
    return Get(Setting::PrinterMargins, computers_->print.margins_);
}

ASG_Margins ASG_Orchestrator::GetNormalMargins() {
    const ASG_Margins& margins = GetPrinterMargins();
    return IsBorderlessOn() ? computers_->print.NormalMargins() : margins;
}

const ASG_Names& ASG_Orchestrator::GetCartridgeNames() {
    return Get(Setting::CartridgeList, computers_->print.cartridge_.names);
}

int ASG_Orchestrator::GetCartridgeChoice() {
    return Get(Setting::CartridgeChoice, computers_->print.cartridge_.index);
}

void ASG_Orchestrator::SetCartridgeChoice(int index) {
    Change([&] { computers_->print.SetCartridgeChoice(index); });
}

const ASG_Names& ASG_Orchestrator::GetMediaTypeNames() {
    return Get(Setting::MediaTypeList, computers_->print.media_.names);
}

int ASG_Orchestrator::GetMediaTypeChoice() {
    return Get(Setting::MediaTypeChoice, computers_->print.media_.index);
}

void ASG_Orchestrator::SetMediaTypeChoice(int index) {
    Change([&] { computers_->print.SetMediaTypeChoice(index); });
}

bool ASG_Orchestrator::IsPaperSourceSupported() {
    return Get(Setting::PaperSourceSupported, computers_->print.has_sources_);
}

const ASG_Names& ASG_Orchestrator::GetPaperSourceNames() {
    return Get(Setting::PaperSourceList, computers_->print.source_.names);
}

int ASG_Orchestrator::GetPaperSourceIndex() {
    return Get(Setting::PaperSourceIndex, computers_->print.source_.index);
}

void ASG_Orchestrator::SetPaperSourceIndex(int index) {
    Change([&] { computers_->print.SetPaperSourceIndex(index); });
}

int ASG_Orchestrator::GetQuality() {
    Ensure(Setting::PrinterOpened); // A printer may offer fewer levels.
    return Get(Setting::Quality, computers_->print.quality_);
}

void ASG_Orchestrator::SetQuality(int level) {
    Change([&] { computers_->print.SetQuality(level); });
}

int ASG_Orchestrator::GetCopies() {
    Ensure(Setting::PrinterOpened);
    return Get(Setting::CopiesApplied, computers_->print.copies_);
}

int ASG_Orchestrator::GetMostCopies() {
    Ensure(Setting::PrinterOpened);
    return computers_->print.Printer().GetMostCopies();
}

void ASG_Orchestrator::SetCopies(int copies) {
    Change([&] { computers_->print.SetCopies(copies); });
}

bool ASG_Orchestrator::IsBorderlessCapable() {
    return Get(Setting::BorderlessCapable, computers_->print.borderless_.capable);
}

bool ASG_Orchestrator::IsBorderlessAllowed() {
    return Get(Setting::BorderlessAllowed, computers_->print.borderless_.allowed);
}

bool ASG_Orchestrator::IsBorderlessOn() {
    return Get(Setting::BorderlessOn, computers_->print.borderless_.on);
}

void ASG_Orchestrator::SetBorderlessRequested(bool requested) {
    Change([&] {
        if (computers_->print.SetBorderlessRequested(requested))
            computers_->margins.SetAllAutomatic();
    });
}

bool ASG_Orchestrator::DoesPhotoFillBorderlessPaper() const {
    const std::optional<ASG_Size> paper = computers_->print.BorderlessPaper();
    return paper && ASG_FillsPaper(computers_->photo.photo_, *paper);
}

PP_Overprint ASG_Orchestrator::GetBorderlessOverprint() {
    return Get(Setting::Overprint, computers_->print.overprint_);
}

void ASG_Orchestrator::SetBorderlessOverprint(PP_Overprint overprint) {
    Change([&] { computers_->print.SetOverprint(overprint); });
}

bool ASG_Orchestrator::IsDuplexAvailable() {
    return Get(Setting::DuplexAvailable, computers_->print.duplex_.available);
}

bool ASG_Orchestrator::IsDuplexOn() {
    return Get(Setting::DuplexOn, computers_->print.duplex_.on);
}

void ASG_Orchestrator::SetDuplex(bool requested, bool apply) {
    Change([&] { computers_->print.SetDuplex(requested); }, apply);
}

bool ASG_Orchestrator::HasDuplexUnit() {
    return Get(Setting::DuplexUnitPresent, computers_->print.unit_.present);
}

bool ASG_Orchestrator::IsDuplexUnitUsable() {
    return Get(Setting::DuplexUnitUsable, computers_->print.unit_.usable);
}

bool ASG_Orchestrator::IsDuplexUnitOn() {
    return Get(Setting::DuplexUnitOn, computers_->print.unit_.on);
}

void ASG_Orchestrator::SetDuplexUnit(bool requested, bool apply) {
    Change([&] { computers_->print.SetDuplexUnit(requested); }, apply);
}

void ASG_Orchestrator::SetDriverOption(int value, bool apply) {
    Change([&] { computers_->print.SetDriverOption(value); }, apply);
}

// ---- Paper and page

const ASG_Names& ASG_Orchestrator::GetPhysSizeNames() {
    return Get(Setting::PhysSizeList, computers_->print.paper_names_);
}

int ASG_Orchestrator::GetPhysSizeIndex() {
    const int chosen = Get(Setting::PhysSizeIndex, computers_->print.paper_index_);
    // The choice rests while a fixed layout brings its own paper; a list shows the one in effect.
    const ASG_FixedLayout* layout = GetFixedLayout();
    return layout ? PP_FindBestMatch(computers_->print.papers_, layout->paper).value_or(-1)
                  : chosen;
}

void ASG_Orchestrator::SetPhysSizeIndex(int index) {
    Change([&] { computers_->print.SetPhysSizeIndex(index); });
}

const PP_PhysPaperSize& ASG_Orchestrator::GetPhysPaperSize() {
    return Get(Setting::PhysPaperSize, computers_->print.paper_);
}

ASG_Size ASG_Orchestrator::GetPaperDimensions() {
    return GetPhysPaperSize().Size();
}

void ASG_Orchestrator::RestorePaperSize() {
    computers_->print.RestorePaperSize();
}

PP_Orientation ASG_Orchestrator::GetOrientation() {
    return Get(Setting::Orientation, computers_->print.orientation_);
}

PP_Orientation ASG_Orchestrator::GetDerivedOrientation() {
    return Get(Setting::OrientationDerived, computers_->print.derived_orientation_);
}

void ASG_Orchestrator::SetPageOrientation(PP_Orientation orientation) {
    Change([&] { computers_->print.SetPageOrientation(orientation); });
}

ASG_Size ASG_Orchestrator::GetPrinterPageSize() {
    return Get(Setting::PrinterPageSize, computers_->print.printer_page_);
}

ASG_Size ASG_Orchestrator::GetPageSize() {
    return Get(Setting::PageSize, computers_->print.page_);
}

// ---- Margins

const ASG_Margins& ASG_Orchestrator::GetMargins() {
    return Get(Setting::Margins, computers_->margins.margins_);
}

const ASG_Margins& ASG_Orchestrator::GetMaxMargins() {
    return Get(Setting::MaxMargins, computers_->margins.maximum_);
}

const ASG_Margins& ASG_Orchestrator::GetLowestMargins() {
    return Get(Setting::PageLimits, computers_->margins.lowest_);
}

const ASG_Margins& ASG_Orchestrator::GetPageLimits() {
    return Get(Setting::PageLimits, computers_->margins.page_limits_);
}

ASG_SwapMode ASG_Orchestrator::GetSwapMode() {
    return Get(Setting::SwapMode, computers_->margins.swap_mode_);
}

void ASG_Orchestrator::SetMargin(ASG_Side side, double value) {
    Change([&] { computers_->margins.SetMargin(side, value); });
}

void ASG_Orchestrator::SetHorizontalSymmetry(bool on) {
    Change([&] { computers_->margins.SetHorizontalSymmetry(on); });
}

void ASG_Orchestrator::SetVerticalSymmetry(bool on) {
    Change([&] { computers_->margins.SetVerticalSymmetry(on); });
}

void ASG_Orchestrator::SetAllAutomatic() {
    Change([&] { computers_->margins.SetAllAutomatic(); });
}

void ASG_Orchestrator::UseTopHalf() {
    Change([&] { computers_->margins.UsePreset(ASG_bottom); });
}

void ASG_Orchestrator::UseBottomHalf() {
    Change([&] { computers_->margins.UsePreset(ASG_top); });
}

void ASG_Orchestrator::UseLeftHalf() {
    Change([&] { computers_->margins.UsePreset(ASG_right); });
}

void ASG_Orchestrator::UseRightHalf() {
    Change([&] { computers_->margins.UsePreset(ASG_left); });
}

void ASG_Orchestrator::UseMinimumMargins() {
    Change([&] { computers_->margins.UsePreset(std::nullopt); });
}

// ---- Album type

const std::vector<ASG_AlbumTypeName>& ASG_Orchestrator::GetAlbumTypeNames() {
    return Get(Setting::AlbumTypeList, computers_->album_mode.mode_names_);
}

int ASG_Orchestrator::GetAlbumTypeIndex() {
    return Get(Setting::AlbumTypeIndex, computers_->album_mode.mode_index_);
}

void ASG_Orchestrator::SetAlbumTypeIndex(int index) {
    Change([&] {
        if (computers_->album_mode.SetAlbumTypeIndex(index))
            computers_->margins.BeginAnew();
    });
}

const ASG_AlbumMode& ASG_Orchestrator::GetAlbumMode() {
    return Get(Setting::AlbumMode, computers_->album_mode.mode_);
}

void ASG_Orchestrator::SetAlbumType(ASG_AlbumType type) {
    Change([&] {
        if (computers_->album_mode.SetAlbumType(type))
            computers_->margins.BeginAnew();
    });
}

bool ASG_Orchestrator::HasFrontCover() {
    return Get(Setting::FrontCover, computers_->album_mode.front_cover_.on);
}

void ASG_Orchestrator::SetFrontCover(bool on) {
    Change([&] { computers_->album_mode.SetFrontCover(on); });
}

bool ASG_Orchestrator::HasBackCover() {
    return Get(Setting::BackCover, computers_->album_mode.back_cover_.on);
}

void ASG_Orchestrator::SetBackCover(bool on) {
    Change([&] { computers_->album_mode.SetBackCover(on); });
}

bool ASG_Orchestrator::GetPageNumbering() {
    return Get(Setting::PageNumbering, computers_->album_mode.page_numbering_.on);
}

void ASG_Orchestrator::SetPageNumbering(bool on) {
    Change([&] { computers_->album_mode.SetPageNumbering(on); });
}

// ---- Booklets

const std::vector<int>& ASG_Orchestrator::GetPagesPerSideList() {
    return Get(Setting::PagesPerSideList, computers_->album_mode.pages_per_side_list_);
}

int ASG_Orchestrator::GetPagesPerSideIndex() {
    return Get(Setting::PagesPerSideIndex, computers_->album_mode.pages_per_side_index_);
}

void ASG_Orchestrator::SetPagesPerSideIndex(int index) {
    Change([&] { computers_->album_mode.SetPagesPerSideIndex(index); });
}

int ASG_Orchestrator::GetPagesPerSide() {
    return Get(Setting::PagesPerSide, computers_->album_mode.pages_per_side_);
}

const std::vector<ASG_Binding>& ASG_Orchestrator::GetBindingList() {
    return Get(Setting::BindingList, computers_->album_mode.bindings_);
}

void ASG_Orchestrator::SetBindingIndex(int index) {
    Change([&] { computers_->album_mode.SetBindingIndex(index); });
}

ASG_Binding ASG_Orchestrator::GetBookletBinding() {
    return Get(Setting::Binding, computers_->album_mode.binding_);
}

double ASG_Orchestrator::GetBindingDistance() {
    return Get(Setting::BindingDist, computers_->album_mode.distance_);
}

const PRT_RenderMap* ASG_Orchestrator::GetRenderMap() {
    return Get(Setting::RenderMap, computers_->album_mode.render_map_).get();
}

const ASG_BindingOptions* ASG_Orchestrator::GetAlbumTypeOptions() {
    const ASG_AlbumType type = GetAlbumType();
    const auto& rules = Get(Setting::AlbumTypeOptions, computers_->print.rules_);
    if (!rules)
        return nullptr;
    const auto found = std::ranges::find(rules->binding_options, type, &ASG_BindingOptions::type);
    return found == rules->binding_options.end() ? nullptr : &*found;
}

// ---- Contact sheets

int ASG_Orchestrator::GetContactRows() {
    return Get(Setting::ContactRows, computers_->album_mode.contact_rows_);
}

void ASG_Orchestrator::SetContactRows(int rows) {
    Change([&] { computers_->album_mode.SetContactRows(rows); });
}

int ASG_Orchestrator::GetContactColumns() {
    return Get(Setting::ContactColumns, computers_->album_mode.contact_columns_);
}

void ASG_Orchestrator::SetContactColumns(int columns) {
    Change([&] { computers_->album_mode.SetContactColumns(columns); });
}

const ASG_Names& ASG_Orchestrator::GetContactInfoNames() {
    return Get(Setting::ContactInfoList, computers_->album_mode.contact_info_names_);
}

int ASG_Orchestrator::GetContactInfoLevel() {
    return Get(Setting::ContactInfoIndex, computers_->album_mode.contact_info_index_);
}

void ASG_Orchestrator::SetContactInfoIndex(int index) {
    Change([&] { computers_->album_mode.SetContactInfoIndex(index); });
}

// ---- Prints of one size, and rows and columns

const ASG_Names& ASG_Orchestrator::GetPhotoSizeNames() {
    return Get(Setting::PhotoSizeList, computers_->photo.size_names_);
}

// A size that has to be cut down becomes the custom size.
int ASG_Orchestrator::GetPhotoSizeIndex() {
    return Get(Setting::PhotoSize, computers_->photo.size_index_);
}

void ASG_Orchestrator::SetPhotoSizeIndex(int index) {
    Change([&] { computers_->photo.SelectPhotoSize(index); });
}

ASG_Size ASG_Orchestrator::GetPhotoSize() {
    return Get(Setting::PhotoSize, computers_->photo.photo_.size);
}

void ASG_Orchestrator::SetPhotoWidth(double width) {
    Change([&] { computers_->photo.SetCustomWidth(width); });
}

void ASG_Orchestrator::SetPhotoHeight(double height) {
    Change([&] { computers_->photo.SetCustomHeight(height); });
}

ASG_Size ASG_Orchestrator::GetMaxPhotoSize() {
    return Get(Setting::MaxPhotoSize, computers_->photo.maximum_size_);
}

const ASG_Names& ASG_Orchestrator::GetRowsColumnsNames() {
    return Get(Setting::RowsColumnsList, computers_->photo.choice_names_);
}

int ASG_Orchestrator::GetRowsColumnsIndex() {
    return Get(Setting::RowsColumnsIndex, computers_->photo.choice_index_);
}

void ASG_Orchestrator::SetRowsColumnsIndex(int index) {
    Change([&] { computers_->photo.SelectRowsColumns(index); });
}

bool ASG_Orchestrator::IsAutoclipOn() {
    return Get(Setting::AutoclipInEffect, computers_->photo.autoclip_in_effect_);
}

void ASG_Orchestrator::SetAutoclip(bool on) {
    Change([&] { computers_->photo.SetAutoclip(on); });
}

ASG_Size ASG_Orchestrator::GetPhotoCellSize() {
    return Get(Setting::PhotoCellSize, computers_->photo.cell_size_);
}

const std::vector<UT_Point>& ASG_Orchestrator::GetPhotoCentres() {
    return Get(Setting::PhotoCentres, computers_->photo.centres_);
}

ici::Value ASG_Orchestrator::GetPhotoSettingsStruct() {
    return Get(Setting::PhotoSettings, computers_->photo.structure_);
}

const std::vector<ASG_PhotoSizeEntry>& ASG_Orchestrator::GetPhotoSizes() {
    return Get(Setting::PhotoSizeDescriptions, ASG_PhotoSizes());
}

// ---- Fixed layouts

const ASG_LayoutGroup& ASG_Orchestrator::GetPerforatedPapers() {
    return Get(Setting::PerforatedPapers, ASG_PerforatedPapers());
}

const std::vector<ASG_LayoutGroup>& ASG_Orchestrator::GetLayoutGroups() {
    return Get(Setting::LayoutGroups, computers_->print.layout_groups_);
}

const ASG_Names& ASG_Orchestrator::GetLayoutNames() {
    return Get(Setting::AlbumMode, computers_->album_mode.layout_names_);
}

int ASG_Orchestrator::GetLayoutIndex() {
    return Get(Setting::LayoutIndex, computers_->album_mode.layout_index_);
}

void ASG_Orchestrator::SetLayout(int index) {
    Change([&] { computers_->album_mode.SetLayout(index); });
}

const ASG_FixedLayout* ASG_Orchestrator::GetFixedLayout() {
    return Get(Setting::FixedLayout, computers_->album_mode.layout_).get();
}

bool ASG_Orchestrator::IsOverprintAdjustable() {
    const ASG_FixedLayout* layout = GetFixedLayout();
    return layout && layout->overprint_adjustable;
}

const ASG_Names& ASG_Orchestrator::GetOverprintNames() {
    return Get(Setting::OverprintList, computers_->album_mode.overprint_names_);
}

int ASG_Orchestrator::GetOverprintIndex() {
    return Get(Setting::OverprintIndex, computers_->album_mode.overprint_index_);
}

void ASG_Orchestrator::SetOverprintIndex(int index) {
    Change([&] { computers_->album_mode.SetOverprintIndex(index); });
}

double ASG_Orchestrator::GetPerfOverprint() {
    return Get(Setting::PerfOverprint, computers_->album_mode.overprint_);
}

ici::Value ASG_Orchestrator::GetAlbumFixedSettings() {
    return Get(Setting::AlbumFixedSettings, computers_->album_mode.album_fixed_);
}
