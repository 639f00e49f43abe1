#include "albumist/shell/unattended_album.h"

#include <chrono>
#include <thread>

#include "albumist/foundation/exception.h"
#include "platform/base/path.h"
#include "platform/windows/message_queue.h"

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

// False when there was none and none can come. Workers get a moment before the next call.
bool UnattendedAlbum::HandleMessages() {
    // Asked first, because a worker posts its reply before it becomes quiet.
    const bool were_quiet = core_.AreWorkersQuiet();
    bool handled = false;
    for (platform::Message message; platform::PeekMessage(message); handled = true) {
        platform::TranslateMessage(message);
        platform::DispatchMessage(message);
    }
    if (!handled && !were_quiet)
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    return handled || !were_quiet;
}

void UnattendedAlbum::Settle() {
    // Idle work comes last, so that an album does not depend on how fast its photos were read.
    do {
        while (HandleMessages()) {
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

void UnattendedAlbum::AlbumStatusChanged() {
    if (album_changed)
        album_changed();
}

bool UnattendedAlbum::RunImportProgress(std::string_view, std::string_view, UT_ProgressClient&) {
    waits_for_imports_ = true;
    while (waits_for_imports_ && HandleMessages()) {
    }
    return !std::exchange(waits_for_imports_, false);
}
