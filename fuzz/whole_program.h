// The whole program without windows, for the fuzzers of what gets into albums.
#pragma once

#include <cstdlib>

#include "albumist/shell/unattended_album.h"
#include "albumist/shell/unattended_host.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"

struct WholeProgram {
    std::string home;
    UnattendedHost& host;
    UnattendedAlbum& album;

    static const WholeProgram& Started() {
        static const platform::PrivateFolders folders;
        static const platform::TestPrinters printers;
        static UnattendedHost& host = UnattendedHost::Install();
        // Never ended: what it stands on may be gone before the statics of this function.
        static UnattendedAlbum* const album = new UnattendedAlbum;
        static const WholeProgram program = {folders.home(), host, *album};
        return program;
    }
};

inline void Require(bool holds) {
    if (!holds)
        std::abort();
}
