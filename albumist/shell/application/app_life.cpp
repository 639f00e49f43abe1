// The application while it runs, and its end.
#include "albumist/shell/application/app.h"

#include <cstdlib>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/reporting.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/application.h"
#include "albumist/shell/application/cache_update.h"
#include "albumist/shell/application/camera.h"
#include "albumist/shell/application/photo_supply.h"
#include "albumist/shell/application/roles.h"
#include "albumist/shell/application/splash.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/base/last_resort.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/command_ids.h"

using namespace platform;

AB_AlbumDoc* AB_App::GetAlbumDoc() const {
    const AB_MainFrame* frame = GetMainFrame();
    return frame ? dynamic_cast<AB_AlbumDoc*>(frame->GetActiveDocument()) : nullptr;
}

CDocument* AB_App::OpenDocumentFile(std::string_view path) {
    if (AB_MainFrame* frame = GetMainFrame(); frame && !frame->CommitTyping())
        return nullptr;
    // An album that is open already stays as it is, unless somebody else has saved it meanwhile.
    const std::string full = GetFullPathName(path);
    if (const AB_AlbumDoc* album = GetAlbumDoc(); album && album->IsOutdatedCopyOf(full))
        return album->document_template()->OpenDocumentFile(full);
    return CWinApp::OpenDocumentFile(path);
}

int AB_App::DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                         const std::function<bool()>& until) {
    CloseSplash(); // It would hide the box.
    return CWinApp::DoMessageBox(text, type, help_context, until);
}

void AB_App::RunArtCacheUpdate() {
    constexpr bool force = true;
    APP_CacheUpdateDlg dialog(GetMainFrame());
    const ScopedValue published(cache_dialog_, &dialog);
    script::call("ART_ensure_art_cache_available", force);
    art_.Reload();
}

// ---- Idle time and errors

// Commands are brought up to date first, then the album has its turn for as long as it asks.
bool AB_App::OnIdle(int count) {
    bool wants_more = false;
    const bool went_well = ReportFailureOf([&] {
        if (count == 0) {
            AddWaitingPhotos();
            wants_more = CWinApp::OnIdle(count);
        } else if (AB_AlbumDoc* document = GetAlbumDoc()) {
            wants_more = document->OnIdle();
            Scripting().collect_if_worthwhile();
        }
    });
    if (!went_well)
        Recover();
    return wants_more;
}

// ---- Photos from other programs

bool AB_App::TakePhotos(std::vector<AB_PhotoToAdd> photos, std::optional<Mode> kind) {
    AddWaitingPhotos();
    const bool brings_none = photos.empty(); // Somebody has only started the program again.
    if (!IsFreeForPhotos()) {
        waiting_photos_.push_back({std::move(photos), brings_none ? std::nullopt : kind});
        return true;
    }
    if (brings_none)
        return true;
    if (kind && !OpenAlbumOfKind(*kind))
        return false;
    GetAlbumDoc()->AddPhoto(photos);
    return true;
}

bool AB_App::IsFreeForPhotos() const {
    return GetAlbumDoc() && IsWindowEnabled(*GetMainFrame()) && !GetCapture() &&
           !GetMainFrame()->GetPhotoEditFrame();
}

void AB_App::AddWaitingPhotos() {
    while (!waiting_photos_.empty() && IsFreeForPhotos()) {
        const WaitingPhotos next = std::move(waiting_photos_.front());
        waiting_photos_.pop_front();
        if (!next.kind || OpenAlbumOfKind(*next.kind))
            GetAlbumDoc()->AddPhoto(next.photos);
    }
}

// False when the person keeps the open album.
bool AB_App::OpenAlbumOfKind(Mode kind) {
    const Mode before = std::exchange(mode_, kind);
    if (GetAlbumDoc()->SyncIndexPrintMode())
        return true;
    GetMainFrame()->SendMessage(WM_COMMAND, ID_FILE_NEW);
    if (GetAlbumDoc()->SyncIndexPrintMode())
        return true;
    mode_ = before;
    return false;
}

LResult AB_App::ProcessWndProcException(CException& error, const Message& message) {
    // The class library passes over these two in silence.
    if (message.message == WM_CREATE || message.message == WM_PAINT)
        error.ReportError(failure_box_style);
    const LResult result = CWinApp::ProcessWndProcException(error, message);
    Recover();
    return result;
}

void AB_App::Recover() {
    // A window that fails while the album is put back must not begin that anew.
    if (recovering_ || !core_)
        return;
    const ScopedValue recovering(recovering_, true);
    try {
        Scripting().collect();
        if (AB_AlbumDoc* document = GetAlbumDoc())
            document->Undo(true);
    } catch (const std::exception&) {
        ShowErrorMessage(IDS_CANNOT_RECOVER);
        std::_Exit(EXIT_FAILURE);
    }
}

// ---- The end

int AB_App::ExitInstance() {
    CloseDocuments();
    SavePreferences();
    const int exit_code = CWinApp::ExitInstance();

    // Nobody new is served, but those who have begun to supply photos get their answers.
    offered_classes_.clear();
    start_turn_.PassAtEnd();
    ReleaseInstanceMutex();
    ApplicationLock::WhenUnused({});
    WaitForSupplyObjects();
    PassWaitingPhotosOn();

    const int result = failed_ ? EXIT_FAILURE : exit_code;
    const LastResort last_resort(result);
    client_timer_.reset();
    camera_.reset();
    splash_.reset();
    roles_.reset();
    core_.reset();
    return result;
}

void AB_App::EndUnanswered() {
    SavePreferences();
    ReleaseInstanceMutex();
    PassWaitingPhotosOn();
}

// Photos that came during the question whether to save on leaving find a new album, and a person
// who has started the program meanwhile finds a window.
void AB_App::PassWaitingPhotosOn() {
    if (waiting_photos_.empty() || !options_.meets_others)
        return;
    std::vector<std::string> start = {SystemPath(GetModuleFileName())};
    for (const WaitingPhotos& waiting : std::exchange(waiting_photos_, {}))
        for (const AB_PhotoToAdd& photo : waiting.photos)
            start.push_back(SystemPath(photo.path));
    std::error_code error; // Nobody is there any more to be told.
    Process::Start(std::move(start), error);
}

// There still is one when the start failed or the display went.
void AB_App::CloseDocuments() {
    for (const auto& kind : templates())
        for (CDocument* document : kind->documents())
            ReportFailureOf([&] { document->OnCloseDocument(); });
}

void AB_App::SavePreferences() {
    if (!preferences_loaded_ || !options_.stores_settings)
        return;
    const LastResort last_resort(EXIT_FAILURE); // The home folder may fall silent in the middle.
    try {
        GetPreferences().Save();
    } catch (const CException&) {
        // The next start has the ones from before.
    }
}
