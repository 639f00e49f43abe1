// The document's pages.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_shell.h"
#include "albumist/document/script_arguments.h"
#include "albumist/foundation/preferences.h"

namespace {

// Blank pages that filled the last sheet are the person's own from now on, and stay.
void KeepPaddingPages(const ici::Value& album) {
    Scripting().remove(album, "num_empty_page_padded"_key);
}

bool AskOfPage(std::string_view question, const ici::Value& page) {
    return !page.is_null() && script::call<bool>(question, page);
}

} // namespace

ici::Root AB_AlbumDoc::GetPages() {
    return script::call<ici::Root>("ALB_get_pages", album_);
}

ici::Root AB_AlbumDoc::PagePhotos(Item page) {
    return script::call<ici::Root>("ALB_page_photos", page);
}

ici::Root AB_AlbumDoc::PageGetTextAndArt(Item page) {
    return script::call<ici::Root>("ALB_page_get_text_and_art", page);
}

std::string AB_AlbumDoc::PageName(Item page, bool short_name) {
    return script::call<std::string>("ALB_page_name", page, short_name);
}

int AB_AlbumDoc::PageGetLayoutNumber(Item page) {
    return script::call<int>("ALB_page_get_layout_number", page);
}

int AB_AlbumDoc::PageGetUseAssisted(Item page) {
    return script::call<int>("ALB_page_get_use_assisted", page);
}

bool AB_AlbumDoc::PageIsAssisted(Item page) {
    return ICI_FetchFlag(page, "use_assisted"_key);
}

double AB_AlbumDoc::PageGetPhotoSizeFactor(Item page) {
    return script::call<double>("ALB_page_get_photo_size_factor", page);
}

bool AB_AlbumDoc::PageIsFrontOrBackCover(Item page) {
    return AskOfPage("ALB_page_is_front_or_back_cover", page);
}

bool AB_AlbumDoc::PageIsFrontCover(Item page) {
    return AskOfPage("ALB_page_is_front_cover", page);
}

bool AB_AlbumDoc::PageIsBackCover(Item page) {
    return AskOfPage("ALB_page_is_back_cover", page);
}

ici::Root AB_AlbumDoc::PageGetBackgroundScriptGob(Item page) {
    return script::call<ici::Root>("ALB_page_get_background_igob", page);
}

RC_Ptr<O_Gob> AB_AlbumDoc::PageGetBackgroundGob(Item page) {
    return GobOf(script::call<ici::Value>("ALB_page_get_background_ogob", page));
}

void AB_AlbumDoc::InsertPage(Item before) {
    KeepPaddingPages(album_);
    script::call("ALB_insert_page", album_, before);
    if (before.is_null())
        KeepPaddingPages(album_);
}

void AB_AlbumDoc::PageRemove(Item page) {
    if (!ICI_FetchFlag(page, "removed"_key))
        script::call("ALB_page_remove", page);
}

void AB_AlbumDoc::MovePage(Item page, Item before) {
    script::call("ALB_move_page", album_, page, before);
}

void AB_AlbumDoc::SetPagesLayout(Items pages, int layout) {
    if (pages.empty())
        return;
    constexpr bool user_applied = true;
    const bool again = layout == PageGetLayoutNumber(pages.front());
    const int variation = ICI_FetchInt(pages.front(), "variation_id"_key) + (again ? 1 : 0);
    for (const ici::Root& page : pages) {
        script::call("ALB_page_set_layout", page, layout, user_applied, variation);
        if (again)
            ICI_Assign(page, "_variation_changed_"_key, "true"_key);
    }
    Checkpoint();
    KeepPaddingPages(album_);
    script::call("alb_undo_replace_current", album_);
}

void AB_AlbumDoc::SetPageLayout(Item page, int layout) {
    KeepPaddingPages(album_);
    const ici::Root pages[] = {ICI_Hold(page)};
    SetPagesLayout(pages, layout);
}

void AB_AlbumDoc::SetPagesPhotoSizeFactor(Items pages, double factor) {
    for (const ici::Root& page : pages)
        script::call("ALB_page_set_photo_size_factor", page, factor);
    Checkpoint();
}

void AB_AlbumDoc::SetPageAssisted(Item page, bool assisted) {
    for (const ici::Value& owner : {page, album()}) {
        if (assisted)
            ICI_Assign(owner, "use_assisted"_key, 1);
        else
            Scripting().remove(owner, "use_assisted"_key);
    }
    script::call("alb_al_page_changed", album_, page);
}

void AB_AlbumDoc::CascadeFixedNumber(Item first_page) {
    constexpr int usual_count = 4;
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    int count = preferences.GetFetchNumPhotos(usual_count);
    const int index = first_page.is_null() ? 0 : ICI_FetchInt(first_page, "page_nbr"_key) - 1;
    if (!GetAlbumShell().AskPhotosPerPage(count))
        return;
    KeepPaddingPages(album_);
    script::call("alb_al_cascade_range", album_, index, count);
    Checkpoint();
    preferences.SetFetchNumPhotos(count);
}
