// The album as a whole: its kind, its theme, its corrections, and its page descriptions.
#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_call.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/classes/wait_cursor.h"

// ---- Corrections

void AB_AlbumDoc::AtcDataHasChanged() {
    script::call("ALB_atc_data_has_changed", album_);
}

void AB_AlbumDoc::CorrectionsHaveArrived() {
    if (album_->is_null())
        return;
    AB_NewLooks looks;
    looks.photos = script::call<ici::Root>("ALB_corrections_have_arrived", album_);
    if (looks.photos->size() > 0)
        UpdateAllViews(nullptr, 0, &looks);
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

bool AB_AlbumDoc::IsArrangedByHand() {
    return script::call<bool>("ALB_is_arranged_by_hand", album_);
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

// ---- Printers

void AB_AlbumDoc::PrintersChanged() {
    const platform::CWaitCursor wait;
    if (settings_->IsOwnPrinterBack()) {
        // As if the album were opened now: no step, and nothing more to save than before.
        {
            const platform::ScopedValue modified = KeepModifiedFlag();
            settings_->ReloadFromAlbum(false);
            script::call("alb_autolayout_go_go_go", album_);
            script::call("alb_undo_replace_current", album_);
        }
        RefreshViews();
        return;
    }
    const auto printer_name = [] { return GetAlbumShell().GetPrinter().GetPrinterName(); };
    const std::string before = printer_name();
    settings_->OnPrintersChanged();
    if (printer_name() != before && settings_->CommitSettings())
        Checkpoint();
}

// ---- Page descriptions

std::string AB_AlbumDoc::GetAlbumScriptForRender(double resolution, std::string_view file_name,
                                                 Item only_page) {
    constexpr bool corrected = true;
    return script::call<std::string>("ALB_get_album_script_for_render", album_, resolution,
                                     file_name, corrected, only_page);
}

std::string AB_AlbumDoc::GetPhotoScriptForRender(double pixel_budget, std::string_view file_name,
                                                 Item photo) {
    constexpr bool corrected = true;
    return script::call<std::string>("ALB_get_photo_script_for_render", album_, pixel_budget,
                                     file_name, photo, corrected);
}

UT_Rect AB_AlbumDoc::GetAlbumRenderBounds() {
    return UT_Rect::FromScript(script::call<ici::Value>("ALB_get_album_render_bounds", album_));
}
