#include "albumist/shell/unattended_album.h"

#include "albumist/foundation/exception.h"
#include "platform/base/path.h"

UnattendedAlbum::UnattendedAlbum(const AB_Core::Options& options) : core_(options) {
    SetAlbumShell(this);
    core_.LoadPreferences();
    document_ = std::make_unique<AB_AlbumDoc>();
    if (!document_->OnNewDocument()) {
        SetAlbumShell(nullptr);
        ThrowAppError("Could not create album");
    }
    started_ = true;
}

UnattendedAlbum::~UnattendedAlbum() {
    document_->DeleteContents();
    document_.reset();
    SetAlbumShell(nullptr);
}

void UnattendedAlbum::Settle() {
    // Idle work comes last, so that an album does not depend on how fast its photos were read.
    do {
        while (core_.HandleMessages()) {
        }
    } while (document_->OnIdle());
}

bool UnattendedAlbum::Open(std::string_view path) {
    const std::string full_path = platform::GetFullPathName(path);
    if (!document_->OnOpenDocument(full_path))
        return false;
    document_->SetPathName(full_path);
    return true;
}

void UnattendedAlbum::Command(uint32_t id) {
    if (platform::IsCommandEnabled(*document_, id))
        document_->OnCmdMsg({.id = id});
}

bool UnattendedAlbum::RunImportProgress(std::string_view, std::string_view, UT_ProgressClient&) {
    waits_for_imports_ = true;
    while (waits_for_imports_ && core_.HandleMessages()) {
    }
    return !std::exchange(waits_for_imports_, false);
}
