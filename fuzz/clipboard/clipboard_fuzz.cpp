// Pastes any bytes as photos that another program has copied. The first byte chooses between the
// texts that albums leave on the clipboard and the lists of programs that bring photos. The album
// that comes of it can be undone, saved and opened again.
#include "albumist/document/photo_transfer.h"
#include "fuzz/whole_program.h"
#include "platform/windows/data_object.h"

namespace {

std::string MakeEmptyAlbum(const WholeProgram& program) {
    const std::string path = program.home + "empty.album";
    Require(program.album.document().DoSave(path));
    return path;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0)
        return 0;
    const WholeProgram& program = WholeProgram::Started();
    static const std::string empty = MakeEmptyAlbum(program);
    Require(program.album.Open(empty));

    AB_AlbumDoc& doc = program.album.document();
    const auto format = data[0] % 2 ? AlbumPhotosFormat() : PhotoListFormat();
    platform::SetClipboard({{{format, std::string(data + 1, data + size)}}});
    doc.OnDropData({});
    program.album.Settle();
    doc.Checkpoint();
    doc.Undo();
    doc.Redo();
    const std::string path = program.home + "pasted.album";
    Require(doc.DoSave(path) && program.album.Open(path));
    program.album.Settle();
    return 0;
}
