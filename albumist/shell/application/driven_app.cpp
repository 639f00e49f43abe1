#include "albumist/shell/application/driven_app.h"

#include "albumist/document/album_doc.h"
#include "albumist/shell/frame/main_frame.h"
#include "platform/base/path.h"

using namespace platform;

DrivenApp::~DrivenApp() {
    album_changed = nullptr;
    ExitInstance();
    // The end of the main window has asked the thread to quit, which is not the program's.
    for (Message message; PeekMessage(message);)
        DispatchMessage(message);
}

void DrivenApp::Settle() {
    // Idle work comes last, so that an album does not depend on how fast its photos were read.
    do {
        while (HandleMessages()) {
        }
        OnIdle(0);
    } while (OnIdle(1) || HandleMessages());
}

bool DrivenApp::Command(uint32_t id) {
    AB_MainFrame* frame = GetMainFrame();
    if (!frame || !IsCommandEnabled(*frame, id))
        return false;
    frame->SendMessage(WM_COMMAND, id);
    return true;
}

bool DrivenApp::Print(std::string_view printer) {
    return ChoosePrinter(printer) && PrintAndWait();
}

bool DrivenApp::Open(std::string_view path) {
    AB_AlbumDoc& document = GetMainFrame()->GetActiveAlbumDoc();
    ScopedValue modified = document.KeepModifiedFlag();
    document.SetModifiedFlag(false);
    if (!document.document_template()->OpenDocumentFile(GetFullPathName(path)))
        return false;
    modified.Keep();
    return true;
}

void DrivenApp::OnAlbumStatusChanged() {
    if (album_changed)
        album_changed();
}
