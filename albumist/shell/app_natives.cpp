#include "albumist/shell/app_natives.h"

#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_native.h"
#include "albumist/gob/services.h"
#include "albumist/language/document.h"
#include "albumist/photoedit/correction/exif.h"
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
    const auto info = script::call<ici::Root>("struct");
    const auto set = [&](const char* key, const auto& value) {
        Scripting().define(info.get(), key, script::ToValue(value));
    };
    const auto version = [](const std::string& digits) { return std::atoi(digits.c_str()) * 0.01; };
    set("exif_file_name", exif.file_name);
    set("exif_file_size", exif.file_size);
    set("exif_model_name", exif.model);
    set("exif_make", exif.maker);
    set("exif_orientation", exif.orientation);
    set("exif_xres", exif.x_resolution.Quotient());
    set("exif_yres", exif.y_resolution.Quotient());
    set("exif_res_unit", exif.resolution_unit);
    set("exif_date_time", exif.date_time);
    set("exif_ycrcb_pos", exif.ycbcr_positioning);
    set("exif_exposure_time", exif.exposure_time.numerator);
    set("exif_exposure_time2", exif.exposure_time.denominator);
    set("exif_fnumber", exif.f_number.Quotient());
    set("exif_iso_speed", exif.iso_speed);
    set("exif_version", version(exif.exif_version));
    set("exif_orig_date", exif.shooting_time);
    set("exif_dig_date", exif.digitised_time);
    set("exif_comp_config", exif.components.empty() ? 0 : exif.components[0]);
    set("exif_comp_bpp", exif.bits_per_pixel.Quotient());
    set("exif_shutter_speed", exif.shutter_speed.Quotient());
    set("exif_aperture", exif.aperture.Quotient());
    set("exif_exposure_bias", exif.exposure_bias.numerator);
    set("exif_exposure_bias2", exif.exposure_bias.denominator);
    set("exif_max_aperture", exif.maximum_aperture.Quotient());
    set("exif_subject_dist", exif.subject_distance.Quotient());
    set("exif_metering_mode", exif.metering_mode);
    set("exif_flash", int16_t(exif.flash));
    set("exif_focal_length", exif.focal_length.Quotient());
    set("exif_focal_length35", exif.focal_length_35mm);
    set("exif_maker_note", exif.maker_note);
    set("exif_user_comment", exif.user_comment);
    set("exif_flashpix_ver", version(exif.flashpix_version));
    set("exif_colorspace", exif.colour_space);
    set("exif_image_width", exif.pixel_width);
    set("exif_image_height", exif.pixel_height);
    set("exif_focal_xres", exif.focal_plane_x_resolution.Quotient());
    set("exif_focal_yres", exif.focal_plane_y_resolution.Quotient());
    set("exif_focal_res_u", exif.focal_plane_unit);
    set("exif_sensing_meth", exif.sensing_method);
    set("exif_file_source", exif.file_source);
    set("exif_exp_mode", exif.exposure_mode);
    set("exif_auto_wb", exif.white_point);
    set("exif_cap_scene", exif.scene_capture_type);
    set("exif_custom_rend", exif.custom_rendered);
    Scripting().define(photo, "_exif_info", info);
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
