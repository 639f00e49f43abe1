// Opens any bytes as an album. They are refused and the open album stays, or they give an album
// that can be worked with: drawn, changed, undone, saved and opened again, with no error at all.
#include <cstdlib>

#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/foundation/script_value.h"
#include "albumist/shell/unattended_album.h"
#include "albumist/shell/unattended_host.h"
#include "platform/base/file.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"

namespace {

void Require(bool holds) {
    if (!holds)
        std::abort();
}

void WorkWith(AB_AlbumDoc& doc) {
    const ici::Root pages = doc.pages().GetPages();
    for (size_t i = 0; i < pages->size(); i++)
        doc.printing().GetPrintScriptGobForPageIndex(static_cast<int>(i));
    doc.printing().GetFixedPerforations();
    doc.pages().InsertPage();
    doc.pages().PageRemove(pages->at(0));
    doc.Checkpoint();
    doc.Undo();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const platform::PrivateFolders folders;
    static const platform::TestPrinters printers;
    static UnattendedHost& host = UnattendedHost::Install();
    // Never ended: what it stands on may be gone before the statics of this function.
    static UnattendedAlbum* const program = new UnattendedAlbum;

    const std::string path = folders.home() + "any.album";
    std::error_code error;
    platform::WriteFile(path, {reinterpret_cast<const char*>(data), size}, error);
    host.message_boxes.clear();
    AB_AlbumDoc& doc = program->document();
    const ici::Root before = ICI_Hold(doc.album());
    if (!program->Open(path)) {
        Require(ici::same(doc.album(), before) && !host.message_boxes.empty());
        return 0;
    }
    program->Settle();
    WorkWith(doc);
    Require(doc.DoSave(path) && program->Open(path));
    program->Settle();
    return 0;
}
