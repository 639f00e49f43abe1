// The document's own life, the albums that come and go in it, and their steps.
#include "albumist/document/album_doc.h"

#include <set>

#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/document_natives.h"
#include "albumist/foundation/progress.h"
#include "albumist/foundation/reporting.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/application.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/classes/application.h"
#include "platform/classes/frame_window.h"
#include "platform/classes/view.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"
#include "platform/objects/interface.h"

namespace {

std::set<AB_AlbumDoc*> living_documents;

// What other programs see of the document: nothing but that it is one. The document and the type
// library each know the interface by a number of their own.
struct IAlbumist : virtual platform::Object {
    static constexpr platform::Guid id{"{FEDCFFC3-BEC4-11D1-93B9-0060979C8AB8}"};
    using Members = platform::Methods<>;
};
struct IAlbumistOfTypeLibrary : virtual platform::Object {
    static constexpr platform::Guid id{"{6CC9E307-67AE-11D2-A24A-0060979C8AB8}"};
    using Members = platform::Methods<>;
};

bool WantsToStay(unsigned question, const std::function<bool()>& until = {}) {
    constexpr platform::MessageBoxFlags buttons = platform::MB_YESNO | platform::MB_MUSTCHOOSE;
    return platform::AfxMessageBox(platform::LoadText(question), buttons | platform::MB_ICONWARNING,
                                   0, until) == platform::IDYES;
}

} // namespace

AB_AlbumDoc::AB_AlbumDoc()
    : stored_settings_(std::make_unique<AB_AlbumSettings>(*this)),
      pages_(std::make_unique<AB_AlbumPages>(*this)),
      photos_(std::make_unique<AB_AlbumPhotos>(*this)),
      items_(std::make_unique<AB_AlbumItems>(*this)),
      printing_(std::make_unique<AB_AlbumPrinting>(*this)),
      application_lock_(std::make_unique<platform::ApplicationLock>()) {
    living_documents.insert(this);
}

AB_AlbumDoc::~AB_AlbumDoc() {
    living_documents.erase(this);
}

const platform::RuntimeClass& AB_AlbumDoc::GetRuntimeClass() const {
    return platform::RuntimeClassOf<AB_AlbumDoc>();
}

AB_AlbumDoc& AB_AlbumDoc::FromHandle(const ici::Value& handle) {
    if (handle.is(ici::Kind::Memory))
        for (AB_AlbumDoc* document : living_documents)
            if (ici::same(document->handle_, handle))
                return *document;
    ThrowAppError("not the handle of an album document");
}

std::shared_ptr<platform::Object> AB_AlbumDoc::GetAutomationObject() const {
    return std::make_shared<platform::Implements<IAlbumist, IAlbumistOfTypeLibrary>>();
}

// ---- Albums come and go

// Where a new and an opened album differ.
struct AB_AlbumDoc::Arrival {
    std::string_view make;     // The script that gives the album,
    std::string_view argument; // from a title or a path.
    bool (ASG_Orchestrator::*load_settings)(bool at_start_up);
    std::string_view finish;
    bool is_new;
};

bool AB_AlbumDoc::OnNewDocument() {
    return ReplaceAlbum(
        {"ALB_new", "Untitled", &ASG_Orchestrator::Reset, "ALB_finish_new_album", true});
}

bool AB_AlbumDoc::OnOpenDocument(std::string_view path) {
    ScriptFileWatch files;
    if (!ReplaceAlbum(
            {"ALB_open", path, &ASG_Orchestrator::ReloadFromAlbum, "ALB_finish_open_album", false}))
        return false;
    known_contents_ = files.read_hash;
    return true;
}

std::unique_ptr<ASG_Orchestrator> AB_AlbumDoc::MakeSettings() {
    auto settings = std::make_unique<ASG_Orchestrator>();
    settings->Init(*stored_settings_, GetAlbumShell().GetPrinter(),
                   GetAlbumShell().GetPreferences());
    return settings;
}

// Settings and scripts reach an album through the document, so the next album stands in for the
// open one while it is completed. Behind a message the window reaches it, too, and whoever logs out
// there has nothing to save. Afterwards the open one is back, whatever the answer.
bool AB_AlbumDoc::PrepareAlbum(const Arrival& arrival, ici::Root& album,
                               std::unique_ptr<ASG_Orchestrator>& settings) {
    const platform::ScopedValue modified = KeepModifiedFlag();
    SetModifiedFlag(false);
    std::swap(album_, album);
    std::swap(settings_, settings);
    const bool prepared = ReportFailureOf([&] {
        if (!(*settings_.*arrival.load_settings)(!GetAlbumShell().IsInterfaceStarted()))
            throw platform::CException(platform::LoadText(IDS_SETTINGS_FAILED));
        script::call(arrival.finish, album_);
        if (arrival.is_new && GetAlbumShell().IsIndexPrintMode() && !IsOfWantedKind())
            TakeWantedKind();
    });
    std::swap(album_, album);
    std::swap(settings_, settings);

    if (!prepared) {
        ReportFailureOf([&] {
            script::call("ALB_close", album);
            // The printer may have been set for the album that did not come.
            if (settings_)
                settings_->ReloadFromAlbum(false);
        });
    }
    return prepared;
}

bool AB_AlbumDoc::ReplaceAlbum(const Arrival& arrival) {
    const platform::CWaitCursor wait;
    ici::Root album;
    std::unique_ptr<ASG_Orchestrator> settings;
    const bool made = ReportFailureOf([&] {
        if (!album_->is_null())
            script::call("ALB_save_defaults_to_prefs", album_);
        if (handle_->is_null())
            handle_ = ICI_Hold(Scripting().make_memory(this, 1, 1, nullptr));
        album = script::call<ici::Root>(arrival.make, handle_, arrival.argument);
        settings = MakeSettings();
    });
    if (!made || album->is_null())
        return false;
    const bool differs_from_file = ICI_FetchFlag(album, "_changed"_key);
    if (!PrepareAlbum(arrival, album, settings))
        return false;

    if (arrival.is_new)
        CDocument::OnNewDocument();
    else
        DeleteContents();
    album_ = std::move(album);
    settings_ = std::move(settings);
    pending_change_ = false;
    SetStepNotice({});
    printing_->ForgetNewestPrint();
    // The person has decided about the album before.
    kept_copy_.Remove(arrival.is_new ? "" : arrival.argument);
    SetModifiedFlag(differs_from_file);

    AlbumShell& shell = GetAlbumShell();
    settings_->SetCopies(1);
    shell.GetPrinter().SetPrintRange(PP_PrintRange::all);
    shell.RefreshSettings();
    return true;
}

void AB_AlbumDoc::DeleteContents() {
    photos_to_show_.clear();
    settings_.reset();
    if (album_->is_null())
        return;
    script::call("ALB_close", album_);
    album_.reset();
}

bool AB_AlbumDoc::CanCloseFrame(platform::CFrameWnd& frame) {
    if (&frame != platform::CWinThread::Current().main_window())
        return true;
    // Without a display the frame is told to close while its question stands, which goes on then.
    if (is_asking_)
        return false;
    bool closes = false;
    if (!nobody_answers_) {
        const platform::ScopedValue asking(is_asking_, true);
        closes = AskBeforeClosing(frame);
    }
    // Asked again: the display can go away while a question stands.
    if (!nobody_answers_) {
        kept_copy_.Remove();
        if (!closes)
            return false;
    }

    const platform::CWaitCursor wait;
    printing_->print_client().CancelMyJobs();
    if (!nobody_answers_)
        printing_->TellOfLostJobs();
    GetAlbumShell().ReleaseInstanceMutex();
    return true;
}

bool AB_AlbumDoc::AskBeforeClosing(platform::CFrameWnd& frame) {
    const bool can_save = CanSave();
    if (!can_save && WantsToStay(IDS_CANNOT_SAVE_NOW, [this] { return nobody_answers_; }))
        return false;
    // What it says holds as long as it stands, though the printers soon have all pages.
    const auto is_settled = [this] { return nobody_answers_ || !printing_->IsUnderWay(); };
    const bool asks = !nobody_answers_ && printing_->IsPrinting();
    if (asks && WantsToStay(IDS_STILL_PRINTING, is_settled))
        return false;
    // The jobs go on for a person who cancels the question about saving.
    const bool stops_printing = asks && !is_settled();
    if (can_save && !nobody_answers_ && !CDocument::CanCloseFrame(frame))
        return false;
    if (stops_printing && !nobody_answers_) {
        const platform::CWaitCursor wait;
        printing_->Stop();
    }
    return true;
}

bool AB_AlbumDoc::OnIdle() {
    const bool more = !album_->is_null() && script::call<bool>("ALB_on_idle", album_);
    ShowNewPhoto();
    return more;
}

void AB_AlbumDoc::ApplicationActivated() {
    if (!album_->is_null())
        script::call("ALB_application_activated", album_);
}

void AB_AlbumDoc::LookForMissingPhotos() {
    if (printing_->StandsStill())
        ApplicationActivated(); // The person hears of a drive that is silent.
    else if (!album_->is_null())
        script::call("ALB_look_for_missing_photos", album_);
}

// ---- Steps and their undoing

void AB_AlbumDoc::Checkpoint() {
    const platform::CWaitCursor wait;
    if (!script::call<ici::Value>("ALB_checkpoint", album_).is_null())
        printing_->ForgetNewestPrint();
    pending_change_ = false;
    SetStepNotice({});
    GetAlbumShell().UpdateCommandStates();
}

void AB_AlbumDoc::SetStepNotice(std::string text) {
    printing_->print_result().file.clear();
    step_notice_ = std::move(text);
    GetAlbumShell().AlbumStatusChanged(); // Its hint also depends on whether there are photos.
}

void AB_AlbumDoc::RefreshViews() {
    UpdateAllViews(nullptr);
    GetAlbumShell().UpdateControls();
}

bool AB_AlbumDoc::IsUndoAvailable() {
    return !album_->is_null() && script::call<bool>("ALB_is_undo_available", album_);
}

bool AB_AlbumDoc::IsRedoAvailable() {
    return !album_->is_null() && script::call<bool>("ALB_is_redo_available", album_);
}

void AB_AlbumDoc::Undo(bool after_exception) {
    // The very first step can break off too, when there is nothing to undo yet.
    if (after_exception && !album_->is_null())
        script::call("ALB_undo", album_, "exception"_key);
    else if (IsUndoAvailable())
        script::call("ALB_undo", album_, nullptr);
}

void AB_AlbumDoc::Redo() {
    if (IsRedoAvailable())
        script::call("ALB_redo", album_);
}

int AB_AlbumDoc::GetUndoIndex() {
    return ICI_2int(script::call<ici::Value>("ALB_get_undo_index", album_));
}

bool AB_AlbumDoc::IsUndoAvailableAfterIndex(int index) {
    return script::call<bool>("ALB_is_undo_available_after_index", album_, index);
}

void AB_AlbumDoc::DiscardUndosAfterIndex(int index) {
    script::call("ALB_discard_undos_after_index", album_, index);
}

void AB_AlbumDoc::ResetAfterUndo(Item restored_album, bool complete) {
    if (!ici::same(restored_album, album_)) {
        DeleteContents();
        settings_ = MakeSettings();
        album_ = ICI_Hold(restored_album);
        settings_->ReloadFromAlbum(false);
    }
    if (complete)
        for (platform::CView* view : views())
            if (auto* keeper = dynamic_cast<AlbumItemKeeper*>(view))
                keeper->ReleaseItems();
    pending_change_ = false;
    photos_to_show_.clear();
    printing_->ForgetNewestPrint();
    SetStepNotice({});
    GetAlbumShell().RefreshSettings();
    SetModifiedFlag();
    RefreshViews();
}

void AB_AlbumDoc::ShowOneOf(std::span<const ici::Value> objects) {
    for (platform::CView* view : views())
        if (auto* keeper = dynamic_cast<AlbumItemKeeper*>(view))
            keeper->ShowOneOf(objects);
}
