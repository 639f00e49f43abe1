// A copy of an album that nobody could save: the person logs out, the display is lost, or the
// program is ended from outside. The copy lies beside the person's albums, where it stays until he
// has decided about the album after all. What is left of it a later start offers.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/set_aside.h"

class AB_AlbumDoc;

class AB_KeptCopy {
public:
    // Takes milliseconds. Written once more, the copy stays in its place.
    void Write(const AB_AlbumDoc& document);
    // When the person has decided. An album that was saved there or opened from there stays, and so
    // does what somebody has saved there from another program.
    void Remove(std::string_view album = {});

private:
    struct File {
        std::string path = {}; // Empty while there is none.
        size_t contents = 0;   // A hash.
        // The name of its note. While this lives no other program offers the copy.
        std::shared_ptr<const platform::OwnEnding> note = {};
        bool IsAsWritten() const;
    };

    static void Delete(const File& file, const std::string& album);
    bool WriteAgain(const AB_AlbumDoc& document);

    File file_;
};

// Asks about the copies that earlier runs have left, each once, until one is wanted and opened. The
// others wait for the next start, and so does one that `open` does not open, or about which
// `is_wanted` says nothing, since the program came to its end meanwhile.
using IsCopyWanted = std::function<std::optional<bool>(const std::string& path)>;
using OpenCopy = std::function<bool(const std::string& path)>;
void OfferKeptCopies(const IsCopyWanted& is_wanted, const OpenCopy& open);
