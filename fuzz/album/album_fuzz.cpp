// Opens any bytes as an album. They are refused and the open album stays, or they give an album
// that can be worked with: drawn, changed, undone, saved and opened again, with no error at all.
#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/foundation/script_value.h"
#include "fuzz/whole_program.h"
#include "platform/base/file.h"

namespace {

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
    const auto& [home, host, program] = WholeProgram::Started();
    const std::string path = home + "any.album";
    std::error_code error;
    platform::WriteFile(path, {reinterpret_cast<const char*>(data), size}, error);
    host.message_boxes.clear();
    AB_AlbumDoc& doc = program.document();
    const ici::Root before = ICI_Hold(doc.album());
    if (!program.Open(path)) {
        Require(ici::same(doc.album(), before) && !host.message_boxes.empty());
        return 0;
    }
    program.Settle();
    WorkWith(doc);
    Require(doc.DoSave(path) && program.Open(path));
    program.Settle();
    return 0;
}
