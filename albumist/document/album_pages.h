// What a person can do to the pages of an album, and what there is to ask about them.
#pragma once

#include <span>
#include <string>

#include "albumist/foundation/reference.h"
#include "ici/ici.h"

class AB_AlbumDoc;
class O_Gob;

class AB_AlbumPages {
public:
    using Item = const ici::Value&;
    using Items = std::span<const ici::Root>;

    explicit AB_AlbumPages(AB_AlbumDoc& document) : document_(document) {}

    ici::Root GetPages();
    ici::Root PagePhotos(Item page); // Those that have their place, the front one first.
    ici::Root PageGetTextAndArt(Item page);
    std::string PageName(Item page, bool short_name);
    int PageGetLayoutNumber(Item page);
    int PageGetUseAssisted(Item page);
    bool PageIsAssisted(Item page);
    double PageGetPhotoSizeFactor(Item page);
    bool PageIsFrontOrBackCover(Item page);
    bool PageIsFrontCover(Item page);
    bool PageIsBackCover(Item page);
    ici::Root PageGetBackgroundScriptGob(Item page);
    RC_Ptr<O_Gob> PageGetBackgroundGob(Item page);

    ici::Root InsertPage(Item before = {}); // The new page, or the first of a sheet's.
    void PageRemove(Item page);
    void MovePage(Item page, Item before);
    // The layout that the first page has already gives its next variation. Both checkpoint.
    // `from_menu` when it is for one page, not for all that are selected.
    void SetPagesLayout(Items pages, int layout, bool from_menu = false);
    void SetPageLayout(Item page, int layout);
    void SetPagesPhotoSizeFactor(Items pages, double factor); // Checkpoints.
    void SetPageAssisted(Item page, bool assisted);
    // Asks how many photos each page from this one on shall have. Checkpoints.
    void CascadeFixedNumber(Item first_page = {});

private:
    AB_AlbumDoc& document_;
};
