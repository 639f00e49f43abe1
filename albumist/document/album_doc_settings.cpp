// The album as a whole: its settings, its theme, and what printing has to know.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_call.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/special_printer.h"

namespace {

ici::Root AskForSettings(std::string_view function, const ici::Value& album) {
    try {
        return script::call<ici::Root>(function, album);
    } catch (const ICI_Exception&) {
        return {};
    }
}

bool StoreSettings(std::string_view function, const ici::Value& album, const ici::Value& settings) {
    try {
        script::call(function, album, settings);
        return true;
    } catch (const ICI_Exception&) {
        return false;
    }
}

bool IsTheInt(const ici::Value& value, int number) {
    return value.is(ici::Kind::Int) && value.integer() == number;
}

// NULL too when there is no struct.
ici::Value MemberOf(const ici::Value& settings, const ici::Value& key) {
    return settings.is(ici::Kind::Struct) ? ICI_Fetch(settings, key) : ici::Value();
}

ASG_ItemState StateOfSwitch(const ici::Value& album, const ici::Value& key) {
    const ici::Value value = ICI_Fetch(album, key);
    if (IsTheInt(value, 1))
        return ASG_ItemState::on;
    return IsTheInt(value, 0) ? ASG_ItemState::off : ASG_ItemState::none;
}

ici::Value ValueOfSwitch(ASG_ItemState state) {
    return state == ASG_ItemState::none ? ici::Value()
                                        : ici::Value(state == ASG_ItemState::on ? 1 : 0);
}

} // namespace

// ---- Settings

ici::Root AB_AlbumDoc::GetPrinterSettings() {
    return AskForSettings("ALB_get_printer_settings", album_);
}

ici::Root AB_AlbumDoc::GetMarginSettings() {
    return AskForSettings("ALB_get_margin_settings", album_);
}

ici::Root AB_AlbumDoc::GetFixedSettings() {
    return AskForSettings("ALB_get_fixed_settings", album_);
}

ici::Root AB_AlbumDoc::GetBookletSettings() {
    return AskForSettings("ALB_get_booklet_settings", album_);
}

ici::Root AB_AlbumDoc::GetContactSheetSettings() {
    return AskForSettings("ALB_get_contact_sheet_settings", album_);
}

bool AB_AlbumDoc::SetPrinterSettings(Item settings) {
    return StoreSettings("ALB_set_printer_settings", album_, settings);
}

bool AB_AlbumDoc::SetMarginSettings(Item settings) {
    return StoreSettings("ALB_set_margin_settings", album_, settings);
}

bool AB_AlbumDoc::SetFixedSettings(Item settings) {
    return StoreSettings("ALB_set_fixed_settings", album_, settings);
}

bool AB_AlbumDoc::SetBookletSettings(Item settings) {
    return StoreSettings("ALB_set_booklet_settings", album_, settings);
}

bool AB_AlbumDoc::SetContactSheetSettings(Item settings) {
    return StoreSettings("ALB_set_contact_sheet_settings", album_, settings);
}

ASG_ItemState AB_AlbumDoc::GetFrontCoverState() {
    return StateOfSwitch(album_, "front_cover"_key);
}

ASG_ItemState AB_AlbumDoc::GetBackCoverState() {
    return StateOfSwitch(album_, "back_cover"_key);
}

ASG_ItemState AB_AlbumDoc::GetPageNumberingState() {
    return StateOfSwitch(album_, "page_numbering"_key);
}

void AB_AlbumDoc::SetCovers(ASG_ItemState front, ASG_ItemState back) {
    front_cover_ = front;
    back_cover_ = back;
}

void AB_AlbumDoc::SetPageNumbering(ASG_ItemState state) {
    page_numbering_ = state;
}

void AB_AlbumDoc::SetBindingChanged(bool changed) {
    ICI_Assign(album_, "_binding_changed"_key, changed ? ici::Value(1) : ici::Value());
}

void AB_AlbumDoc::UpdateToNewSettings() {
    const ici::Root switches = ICI_Hold(Scripting().make_struct());
    ICI_Assign(switches, "front_cover"_key, ValueOfSwitch(front_cover_));
    ICI_Assign(switches, "back_cover"_key, ValueOfSwitch(back_cover_));
    ICI_Assign(switches, "page_numbering"_key, ValueOfSwitch(page_numbering_));
    script::call("ALB_update_to_new_settings", album_, switches);
}

void AB_AlbumDoc::NotePrinterMedia() {
    if (GetAlbumShell().NotePrinterMedia())
        AtcDataHasChanged();
}

void AB_AlbumDoc::AtcDataHasChanged() {
    script::call("ALB_atc_data_has_changed", album_);
}

void AB_AlbumDoc::CorrectionsHaveArrived() {
    if (!album_->is_null() && script::call<bool>("ALB_corrections_have_arrived", album_))
        UpdateAllViews(nullptr);
}

bool AB_AlbumDoc::PrepareCorrections() {
    const auto list = script::call<ici::Root>("ALB_get_list_of_pz_photos", album_);
    std::vector<std::string> paths;
    for (size_t i = 0; i < list->size(); i++)
        paths.emplace_back(ICI_2string(list->at(i)));
    return paths.empty() || GetAlbumShell().PrepareCorrections(paths);
}

bool AB_AlbumDoc::SyncIndexPrintMode() {
    if (IsOfWantedKind())
        return true;
    if (IsModified() || !path_name().empty())
        return false;
    TakeWantedKind();
    return true;
}

bool AB_AlbumDoc::IsOfWantedKind() const {
    return GetAlbumShell().IsIndexPrintMode() ==
           (settings_->GetAlbumType() == ASG_AlbumType::contact_sheet);
}

void AB_AlbumDoc::TakeWantedKind() {
    settings_->SetAlbumType(GetAlbumShell().IsIndexPrintMode() ? ASG_AlbumType::contact_sheet
                                                               : ASG_AlbumType::free_layout);
    settings_->CommitSettings();
}

// ---- Kind and theme

bool AB_AlbumDoc::HasPhotos() {
    return script::call<bool>("alb_has_photos", album_);
}

bool AB_AlbumDoc::IsModeLayout() {
    return script::call<bool>("ALB_is_mode_layout", album_);
}

bool AB_AlbumDoc::IsModeFixed() {
    return script::call<bool>("ALB_is_mode_fixed", album_);
}

void AB_AlbumDoc::RenderError(int gob_identity, std::string_view text) {
    if (!album_->is_null())
        script::call("ALB_render_error", album_, gob_identity, text);
}

void AB_AlbumDoc::SetCurrentTheme(std::string_view localised_name, bool affects_layout,
                                  bool keep_manual_changes) {
    constexpr bool user_done = true;
    const auto key = script::call<ici::Root>("ART_themes_key_from_localised", localised_name);
    script::call("ART_themes_set_current_theme", album_, key, affects_layout, !keep_manual_changes,
                 user_done);
    Checkpoint();
}

std::string AB_AlbumDoc::GetCurrentThemeName() {
    return script::call<std::string>("ART_themes_get_current_theme_name", album_);
}

std::string AB_AlbumDoc::GetThemeTextFramePath() {
    return std::string(ICI_2string(script::call<ici::Value>("ART_themes_get_tframe_path", album_)));
}

// ---- Printing

int AB_AlbumDoc::GetNumPrintablePages() {
    return script::call<int>("ALB_get_num_printable_pages", album_);
}

void AB_AlbumDoc::PrintersChanged() {
    const WaitCursor wait;
    if (!IsModified() && settings_->IsOwnPrinterBack()) {
        // As if the album were opened now: no step, and nothing to save.
        settings_->ReloadFromAlbum(false);
        script::call("alb_autolayout_go_go_go", album_);
        script::call("alb_undo_replace_current", album_);
        SetModifiedFlag(false);
        RefreshViews();
        return;
    }
    const auto printer_name = [] { return GetAlbumShell().GetPrinter().GetPrinterName(); };
    const std::string before = printer_name();
    settings_->OnPrintersChanged();
    if (printer_name() != before && settings_->CommitSettings())
        Checkpoint();
}

bool AB_AlbumDoc::CanPrint() {
    return GetNumPrintablePages() > 0;
}

bool AB_AlbumDoc::CanPrintNow() {
    return !GetAlbumShell().GetPrinter().GetDriverName().empty() && print_client_->IsConnected() &&
           CanPrint();
}

bool AB_AlbumDoc::IsPrinting() {
    return printing_ && print_client_->HasMyJobs();
}

ici::Root AB_AlbumDoc::GetPrintScriptGobForPageIndex(int index) {
    return script::call<ici::Root>("ALB_get_print_igob_for_page_index", album_, index);
}

ici::Root AB_AlbumDoc::GetFixedPerforations() {
    return script::call<ici::Root>("ALB_get_fixed_perforations", album_);
}

RC_Ptr<PRT_RenderMap> AB_AlbumDoc::GetRenderMap() {
    return ICI_GetHandle<PRT_RenderMap>(MemberOf(GetBookletSettings(), "render_page_map_"_key));
}

void AB_AlbumDoc::ApplyPerforationOffset(UT_Matrix& matrix) {
    constexpr int size_is_without_strips = 1;
    const ici::Root printer = GetPrinterSettings();
    if (!IsTheInt(MemberOf(printer, "paper_dimension_type"_key), size_is_without_strips))
        return;
    const ici::Value strips = MemberOf(printer, "perforation_breakoffs"_key);
    const ici::Value left = MemberOf(strips, "left"_key);
    const ici::Value bottom = MemberOf(strips, "bottom"_key);
    if (left.is(ici::Kind::Float) && bottom.is(ici::Kind::Float))
        matrix += UT_Point{-left.real(), -bottom.real()};
}
