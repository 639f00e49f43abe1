// A copy of an album that nobody could save: the person logs out, the display is lost, or the
// program is ended from outside. The copy lies beside the person's albums, where it stays until he
// has decided about the album after all. What is left of it the next start offers.
#pragma once

#include <string>
#include <string_view>

class AB_AlbumDoc;

class AB_KeptCopy {
public:
    // Takes milliseconds. Written once more, the copy stays in its place.
    void Write(const AB_AlbumDoc& document);
    // When the person has decided. An album that was saved there or opened from there stays.
    void Remove(std::string_view album = {});

private:
    std::string path_; // Empty while there is none.
};

// The copy that an earlier run has left, which is told only once; or empty.
std::string TakeKeptCopy();
