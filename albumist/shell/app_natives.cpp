#include "albumist/shell/app_natives.h"

#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_native.h"
#include "albumist/gob/render/image_info.h"
#include "albumist/gob/services.h"
#include "albumist/language/document.h"
#include "albumist/photoedit/correction/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "albumist/shell/version.h"
#include "platform/base/module.h"
#include "platform/dialogs/resource_module.h"

namespace {

const AppNativeContext* app = nullptr;

ici::Value VersionForScripts() {
    const ici::Value numbers = Scripting().make_array();
    for (const int number : GetProgramVersion())
        Scripting().push(numbers, number);
    return numbers;
}

ici::Value PreferencesForScripts() {
    return app->preferences.GetStructure();
}

ici::Value LanguageForScripts() {
    const std::string& key = O_GetServices().language_key;
    return key.empty() ? ici::Value() : script::ToValue(key);
}

ici::Value OpenAppResource(std::string_view name, std::string_view type) {
    return OpenScriptResource(name, type, app->scripts.get());
}

// False also for one that is damaged.
bool HasEffect(std::string_view file) {
    return L4A_ParticleEffectDelegate().LoadEffectFile(std::string(file));
}

UT_Rect GuaranteedOnPaper() {
    const std::optional<UT_Rect> area = app->printer.GetGuaranteedArea();
    if (!area || !app->printer.GetPaperSize())
        throw platform::CException(platform::LoadText(IDS_NO_PRINTABLE_AREA));
    return *area;
}

bool RunsForIndexPrints() {
    return GetAlbumShell().IsIndexPrintMode();
}

// ---- The automatic correction

void ConsiderPhotoPath(std::string_view path, int modified) {
    if (app->corrector)
        app->corrector->ConsiderPath(std::string(path), modified);
}

void ForgetPhotoPath(std::string_view path, int /*modified*/) {
    if (app->corrector)
        app->corrector->ForgetPath(std::string(path));
}

std::string AdjustmentOfPhoto(std::string_view path) {
    return app->corrector ? app->corrector->GetAdjustment(std::string(path)) : "";
}

std::string AdjustmentOfPhotoForFile(std::string_view path) {
    return app->corrector ? app->corrector->GetAdjustmentForFile(std::string(path)) : "";
}

bool IsAdjustmentKnown(std::string_view path) {
    return !app->corrector || app->corrector->IsAdjustmentKnown(std::string(path));
}

bool HasExifPrintData(ici::Value photo) {
    return PZ_Orchestrator::IsExif22(script::call<std::string>("ALB_photo_get_image_path", photo));
}

bool AppendExifInfo(ici::Value photo) {
    const PZ_ExifRecord exif =
        PZ_ReadExif(script::call<std::string>("ALB_photo_get_image_path", photo));
    Scripting().define(photo, "_exif_info", IID_ExifForScript(exif));
    return true;
}

// ---- The main window

void ShowScriptStatus(std::string_view text) {
    GetAlbumShell().SetStatusOverride(text);
}

void ShowArtProgress(int percent) {
    GetAlbumShell().ShowArtCacheProgress(percent);
}

void TellAlbumStatusChanged(script::Memory handle) {
    AB_AlbumDoc::FromHandle(handle);
    GetAlbumShell().AlbumStatusChanged();
}

constexpr ici::Native app_natives[] = {
    script::Native<VersionForScripts>("APP_version"),
    script::Native<PreferencesForScripts>("APP_preferences"),
    script::Native<ConsiderPhotoPath>("APP_pz_consider_path"),
    script::Native<AdjustmentOfPhoto>("APP_pz_get_adjustment"),
    script::Native<AdjustmentOfPhotoForFile>("APP_pz_get_adjustment_for_file"),
    script::Native<IsAdjustmentKnown>("APP_pz_is_adjustment_known"),
    script::Native<ForgetPhotoPath>("APP_pz_forget_path"),
    script::Native<GuaranteedOnPaper>("APP_get_guaranteed_on_paper"),
    script::Native<HasEffect>("APP_has_effect"),
    script::Native<OpenAppResource>("app_resource_open"),
    script::Native<HasExifPrintData>("APP_is_exif_22"),
    script::Native<AppendExifInfo>("APP_append_exif_info"),
    script::Native<LanguageForScripts>("APP_get_language"),
    script::Native<ShowArtProgress>("APP_update_cache_pb"),
    script::Native<ShowScriptStatus>("MF_set_status"),
    script::Native<RunsForIndexPrints>("APP_exec_mode_is_index"),
    script::Native<platform::GetProgramFolder>("APP_get_app_dir"),
    script::Native<TellAlbumStatusChanged>("MF_album_status_changed"),
};

} // namespace

void RegisterAppNatives(const AppNativeContext& context) {
    app = &context;
    RegisterNatives(app_natives);
}
