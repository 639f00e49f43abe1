// The commands that are the document's own, whichever view a person works in.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/photo_transfer.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/album_commands.h"
#include "albumist/language/commands.h"
#include "platform/base/text.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"

const platform::MessageMap& AB_AlbumDoc::GetMessageMap() const {
    using namespace platform;
    using Doc = AB_AlbumDoc;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Doc::OnFileOpen>(ID_FILE_OPEN),
        OnCommand<&Doc::OnSave>(ID_FILE_SAVE),
        OnCommand<&Doc::OnSave>(ID_FILE_SAVE_AS),
        OnCommand<&Doc::OnUndo>(ID_EDIT_UNDO),
        OnCommand<&Doc::Redo>(ID_EDIT_REDO),
        OnCommand<&Doc::OnPaste>(ID_EDIT_PASTE),
        OnCommand<&Doc::OnAddPhotos>(ID_ADD_PHOTOS),
        OnCommand<&Doc::OnStopAdding>(ID_STOP_ADDING),
        OnCommand<&Doc::OnPhotosPerPage>(ID_PHOTOS_PER_PAGE),
        OnCommand<&Doc::OnStopPrinting>(ID_STOP_PRINTING),
        OnCommand<&Doc::OnArtworkCommand>(ID_FORGET_ARTWORK),
        OnCommand<&Doc::OnArtworkCommand>(ID_UPDATE_ART_CACHE),
        OnCommand<&Doc::OnArtworkCommand>(ID_RELOAD_ARTWORK),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_FILE_SAVE),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_EDIT_UNDO),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_EDIT_REDO),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_EDIT_PASTE),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_STOP_ADDING),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_PHOTOS_PER_PAGE),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_FRAME_THIS_PHOTO),
        OnUpdateCommand<&Doc::OnUpdateCommandState>(ID_STOP_PRINTING),
    };
    static const MessageMap map = {entries, &CDocument::GetMessageMap()};
    return map;
}

void AB_AlbumDoc::OnUpdateCommandState(platform::CCmdUI& state) {
    state.Enable(!album_->is_null() && CanDo(state.id));
}

bool AB_AlbumDoc::CanDo(uint32_t command) {
    switch (command) {
    case platform::ID_FILE_SAVE:
        return IsModified();
    case platform::ID_EDIT_UNDO:
        return IsUndoAvailable();
    case platform::ID_EDIT_REDO:
        return IsRedoAvailable();
    case platform::ID_EDIT_PASTE:
        return IsDropAcceptable();
    case ID_STOP_ADDING:
        return script::call<bool>("ALB_can_cancel_activity", album_);
    case ID_PHOTOS_PER_PAGE:
        return IsModeLayout();
    case ID_FRAME_THIS_PHOTO:
        return !IsModeFixed();
    case ID_STOP_PRINTING:
        return printing().IsUnderWay();
    default:
        return true;
    }
}

void AB_AlbumDoc::OnFileOpen() {
    std::string path;
    if (BrowseAlbumFile(path, true))
        platform::CWinApp::Get()->OpenDocumentFile(path);
}

void AB_AlbumDoc::OnSave(uint32_t command) {
    if (!CanSave())
        platform::AfxMessageBox(platform::LoadText(IDS_NOT_SAVED_NOW),
                                platform::MB_ICONINFORMATION);
    else if (command == platform::ID_FILE_SAVE)
        DoFileSave();
    else
        DoSave({});
}

void AB_AlbumDoc::OnAddPhotos() {
    std::vector<std::string> paths;
    if (!GetAlbumShell().ChoosePhotos(paths))
        return;
    ShowWhenPlaced(AddPhoto(PhotosAtPaths(paths))); // In the order that the person has seen.
}

void AB_AlbumDoc::OnStopAdding() {
    script::call("ALB_cancel_activity", album_);
    Checkpoint();
}

void AB_AlbumDoc::OnPhotosPerPage() {
    pages().CascadeFixedNumber();
}

void AB_AlbumDoc::OnStopPrinting() {
    const std::string question = platform::LoadText(IDS_ASK_STOP_PRINTING);
    const auto is_printed = [this] { return !printing().IsUnderWay(); };
    if (is_printed() ||
        platform::AfxMessageBox(question, platform::MB_YESNO, 0, is_printed) != platform::IDYES)
        return;
    const platform::CWaitCursor wait;
    printing().Stop();
    RefreshViews();
}

// Reloading is the two other commands, and then all is drawn anew.
void AB_AlbumDoc::OnArtworkCommand(uint32_t command) {
    if (command != ID_UPDATE_ART_CACHE)
        script::call("ART_kill_loaded_art_cache");
    if (command != ID_FORGET_ARTWORK)
        GetAlbumShell().RunArtCacheUpdate();
    if (command == ID_RELOAD_ARTWORK) {
        script::call("ALB_invalidate_all_igobs", album_);
        Checkpoint();
    }
}

void AB_AlbumDoc::Export() {
    GetAlbumShell().RunExportWizard(*this);
    RefreshViews();
}

bool AB_AlbumDoc::GetTitleWithoutExtension(std::string& name) const {
    if (title().empty())
        return false;
    name = title();
    if (platform::EndsWithNoCase(name, file_ending))
        name.resize(name.size() - file_ending.size());
    return true;
}
