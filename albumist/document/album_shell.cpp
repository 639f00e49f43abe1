#include "albumist/document/album_shell.h"

#include <cassert>

#include "albumist/document/album_doc.h"

namespace {
AlbumShell* the_shell = nullptr;
}

void SetAlbumShell(AlbumShell* shell) {
    the_shell = shell;
}

AlbumShell& GetAlbumShell() {
    assert(the_shell);
    return *the_shell;
}

AB_AlbumDoc* GetActiveAlbumDoc() {
    return the_shell ? the_shell->GetActiveDocument() : nullptr;
}
