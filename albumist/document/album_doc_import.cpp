// Photos on their way into the album, and those whose files are gone.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/progress.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/language/application.h"
#include "albumist/language/document.h"
#include "platform/base/path.h"
#include "platform/classes/application.h"
#include "platform/classes/view.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"

ici::Root AB_AlbumDoc::PageForPhotos(Item page, size_t count) {
    return script::call<ici::Root>("ALB_page_for_photos", page, static_cast<int>(count));
}

std::vector<ici::Root> AB_AlbumDoc::AddPhoto(std::span<const AB_PhotoToAdd> photos, Item page,
                                             double x, double y) {
    std::vector<ici::Root> added;
    if (photos.empty())
        return added;
    const APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    const bool correct = !preferences.GetNewPhotosAutoCorrectOff();
    const bool only_with_print_data = preferences.GetUseExifPrintOnly();
    const ici::Root target = PageForPhotos(page, photos.size());
    if (photos.size() > 1)
        x = y = no_position;
    for (size_t i = 0; i < photos.size(); i++) {
        // On a page that was chosen each one comes before the others, so the first comes last.
        const AB_PhotoToAdd& photo = photos[target->is_null() ? i : photos.size() - 1 - i];
        const char* caption = photo.has_details ? photo.caption.c_str() : nullptr;
        added.push_back(script::call<ici::Root>("ALB_add_photo", album_, photo.path, nullptr,
                                                caption, photo.time_stamp, target, x, y,
                                                photo.rotation, correct, only_with_print_data));
    }
    Checkpoint();
    return added;
}

void AB_AlbumDoc::ShowWhenPlaced(std::vector<ici::Root> photos) {
    std::ranges::move(photos, std::back_inserter(photos_to_show_));
    ShowNewPhoto();
}

// Once: the person may have gone elsewhere when the others come. A photo can also be refused.
void AB_AlbumDoc::ShowNewPhoto() {
    const auto state_of = [](const ici::Root& photo) { return ICI_Fetch(photo, "state"_key); };
    const auto first = std::ranges::find_if(photos_to_show_, [&](const ici::Root& photo) {
        return !ici::same(state_of(photo), "removed"_key);
    });
    if (first == photos_to_show_.end() || ici::same(state_of(*first), "new"_key))
        return;
    const ici::Root photo = *first;
    photos_to_show_.clear();
    ShowOneOf({&photo.get(), 1});
}

void AB_AlbumDoc::CopyPhoto(Items photos, int count) {
    const platform::CWaitCursor wait;
    for (int i = 0; i < count; i++)
        for (const ici::Root& photo : photos)
            script::call("ALB_copy_photo", album_, photo, 1);
    Checkpoint();
}

bool AB_AlbumDoc::WaitForImports() {
    constexpr int all_pages = -1;
    const auto waiting = [&] { return script::call<int>("ALB_get_num_importing_photos", album_); };
    const bool brings_some = waiting() > 0;
    // Answers about photos that have their place are counted too, so one round may not be enough.
    do {
        if (script::call<int>("ALB_get_num_image_info_to_process", album_) < waiting()) {
            import_progress_ = RC_Make<UT_ProgressClient>();
            const bool finished = GetAlbumShell().RunImportProgress(
                platform::LoadText(IDS_ADDING_PHOTOS),
                platform::LoadText(IDS_SAVE_WAITS_FOR_PHOTOS), *import_progress_);
            import_progress_ = nullptr;
            if (!finished)
                return false;
        }
        const platform::CWaitCursor wait;
        script::call("ALB_process_received_image_info", album_, true, all_pages);
    } while (waiting() > 0);
    if (brings_some)
        UpdateAllViews(nullptr); // A print or an export may go on for long behind a dialog.
    // Before the album is saved or printed without them: the program may end next.
    script::call("ALB_tell_of_refused_photos", album_);
    return true;
}

void AB_AlbumDoc::ReportImportProgress(int total, int done) {
    if (!import_progress_)
        return;
    const int left = std::max(total - done, 0);
    const platform::MessageValue values[] = {int64_t(left)};
    const auto text = platform::LoadString(left == 1 ? IDS_ONE_PHOTO_LEFT : IDS_PHOTOS_LEFT);
    import_progress_->Report(left == 0 ? 100 : done * 100 / total, {},
                             platform::FormatInOrder(text.value_or(""), values));
    if (left == 0)
        GetAlbumShell().EndImportProgress();
}

void AB_AlbumDoc::PhotoFullyDisplayed(Item photo) {
    script::call("ALB_photo_fully_displayed", album_, photo);
}

std::string AB_AlbumDoc::GetStatusMessage() {
    if (album_->is_null())
        return {};
    const auto text = script::call<ici::Value>("ALB_get_status_msg", album_);
    return std::string(text.is_null() ? "" : ICI_2string(text));
}
