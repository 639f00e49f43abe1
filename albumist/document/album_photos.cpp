// The document's photos.
#include "albumist/document/album_photos.h"

#include "albumist/document/album_doc.h"
#include <unistd.h>

#include "albumist/document/album_shell.h"
#include "albumist/document/script_arguments.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/document.h"
#include "platform/base/path.h"
#include "platform/classes/application.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

// ---- Questions

std::string AB_AlbumPhotos::PhotoGetImagePath(Item photo) {
    return script::call<std::string>("ALB_photo_get_image_path", photo);
}

int AB_AlbumPhotos::PhotoGetAreaInPixels(Item photo) {
    return script::call<int>("ALB_photo_get_area_in_pixels", photo);
}

ici::Root AB_AlbumPhotos::PhotoGetInfo(Item photo) {
    return script::call<ici::Root>("ALB_photo_get_info", photo);
}

ici::Root AB_AlbumPhotos::PhotoGetPhotoViewInfo(Item photo) {
    return script::call<ici::Root>("ALB_photo_get_photo_view_info", photo);
}

ici::Root AB_AlbumPhotos::PhotoGetTextAndArt(Item photo) {
    return script::call<ici::Root>("ALB_photo_get_text_and_art", photo);
}

ici::Root AB_AlbumPhotos::PhotoGetScriptGob(Item photo) {
    return script::call<ici::Root>("ALB_photo_get_igob", photo);
}

RC_Ptr<O_Gob> AB_AlbumPhotos::PhotoGetGob(Item photo) {
    return GobOf(script::call<ici::Value>("ALB_photo_get_ogob", photo));
}

UT_Rect AB_AlbumPhotos::GetMaximumSize(Item item) {
    const ici::Value size = HasItemType(item, "photo"_key)
                                ? script::call<ici::Value>("ALB_photo_get_maximum_wd_ht", item)
                                : script::method<ici::Value>(item, "TA_get_maximum_wd_ht");
    return {.xmax = ICI_FetchFloat(size, "width"_key), .ymax = ICI_FetchFloat(size, "height"_key)};
}

// ---- Place and shape

void AB_AlbumPhotos::PhotoRemove(Item photo) {
    script::call("ALB_photo_remove", photo);
}

void AB_AlbumPhotos::RaisePhoto(Item photo) {
    script::call("alb_page_uncover_photo", photo);
}

void AB_AlbumPhotos::PhotoFlipTopBottom(Item photo, bool in_place) {
    script::call("ALB_photo_fix_flip", photo, "topbottom"_key, in_place);
}

void AB_AlbumPhotos::PhotoFlipLeftRight(Item photo, bool in_place) {
    script::call("ALB_photo_fix_flip", photo, "leftright"_key, in_place);
}

void AB_AlbumPhotos::PhotoFixRotation(Item photo, double angle) {
    script::call("ALB_photo_fix_rotation", photo, angle);
}

void AB_AlbumPhotos::PhotoUnlockPosition(Item photo) {
    script::call("ALB_photo_unlock_position", photo);
    document_.SetPendingChange();
}

void AB_AlbumPhotos::PhotoUserTransform(Item photo, const UT_Matrix& matrix, bool translated,
                                        bool scaled, bool rotated, Item to_page, bool with_others) {
    script::call("ALB_photo_user_transform", photo, matrix, translated, scaled, rotated, to_page,
                 with_others);
}

void AB_AlbumPhotos::PhotoSetCropBounds(Item photo, double xmin, double ymin, double xmax,
                                        double ymax) {
    script::call("ALB_photo_set_crop_bounds", photo, xmin, ymin, xmax, ymax);
    document_.Checkpoint();
}

void AB_AlbumPhotos::PhotoRemoveCropBounds(Item photo) {
    script::call("ALB_photo_remove_crop_bounds", photo);
    document_.Checkpoint();
}

// ---- Colours

double AB_AlbumPhotos::PhotoGetColour(Item photo) {
    return script::call<double>("ALB_photo_get_colour", photo);
}

double AB_AlbumPhotos::PhotoGetBrightness(Item photo) {
    return script::call<double>("ALB_photo_get_brightness", photo);
}

double AB_AlbumPhotos::PhotoGetContrast(Item photo) {
    return script::call<double>("ALB_photo_get_contrast", photo);
}

bool AB_AlbumPhotos::PhotoGetAutoCorrect(Item photo) {
    return script::call<bool>("ALB_photo_get_pz_po", photo) ||
           script::call<bool>("ALB_photo_get_pz_atc", photo);
}

void AB_AlbumPhotos::PhotoSetColour(Item photo, double value, bool checkpoint) {
    script::call("ALB_photo_set_colour", photo, value);
    if (checkpoint)
        document_.Checkpoint();
}

void AB_AlbumPhotos::PhotoSetBrightness(Item photo, double value, bool checkpoint) {
    script::call("ALB_photo_set_brightness", photo, value);
    if (checkpoint)
        document_.Checkpoint();
}

void AB_AlbumPhotos::PhotoSetContrast(Item photo, double value, bool checkpoint) {
    script::call("ALB_photo_set_contrast", photo, value);
    if (checkpoint)
        document_.Checkpoint();
}

void AB_AlbumPhotos::PhotoSetAutoCorrect(Item photo, bool on, bool checkpoint) {
    script::call("ALB_photo_set_pz_po", photo, on);
    script::call("ALB_photo_set_pz_atc", photo, on);
    if (checkpoint)
        document_.Checkpoint();
}

int AB_AlbumPhotos::PhotoSetAdjustmentsOnPage(Item photo, const PhotoAdjustments& to) {
    return SetAdjustments("ALB_photo_set_adjustments_on_page", photo, to);
}

int AB_AlbumPhotos::PhotoSetAdjustmentsInAlbum(Item photo, const PhotoAdjustments& to) {
    return SetAdjustments("ALB_photo_set_adjustments_in_album", photo, to);
}

int AB_AlbumPhotos::SetAdjustments(std::string_view function, Item photo,
                                   const PhotoAdjustments& to) {
    const int others = script::call<int>(function, photo, to.colour, to.brightness, to.contrast,
                                         to.optimise, to.correct_tone);
    document_.Checkpoint();
    return others;
}

// ---- Outside the pages

ici::Root AB_AlbumPhotos::NewPhotoStruct(std::string_view path, double width_pixels,
                                         double height_pixels, double width_mm, double height_mm) {
    constexpr int no_time = 0;
    return script::call<ici::Root>("PAR_photo_new", document_.album(), path, width_pixels,
                                   height_pixels, width_mm, height_mm, no_time);
}

void AB_AlbumPhotos::EditPhotoExternally(Item photo) {
    const std::string path = PhotoGetImagePath(photo);
    const std::string editor = GetAlbumShell().GetPreferences().GetPhotoEditorPath();
    int refusal = 0;
    const bool has_editor = !editor.empty() && UT_PathAccess(editor, R_OK, refusal) && refusal == 0;

    const platform::CWaitCursor wait;
    const int result = has_editor ? platform::ShellExecute(editor, {platform::SystemPath(path)})
                                  : platform::ShellExecute(path);
    if (result < platform::shell_opened)
        platform::AfxMessageBox(platform::LoadText(IDS_CANNOT_EDIT_PHOTO), platform::MB_ICONERROR);
}
