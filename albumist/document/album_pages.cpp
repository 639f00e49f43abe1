// The document's pages.
#include "albumist/document/album_pages.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/layout/layout.h"
#include "albumist/document/script_arguments.h"
#include "albumist/foundation/preferences.h"

namespace {

// Blank pages that filled the last sheet are the person's own from now on, and stay.
void KeepPaddingPages(const ici::Value& album) {
    Scripting().remove(album, "num_empty_page_padded"_key);
}

// A layout for a set number of photos begins as it suits the paper.
int FirstVariation(const ici::Value& page, int layout) {
    const int now = ICI_FetchInt(page, "variation_id"_key);
    if (AL_get_fixed_number(layout) == 0)
        return now;
    return AL_get_suitable_variation(layout, static_cast<float>(ICI_FetchFloat(page, "width"_key)),
                                     static_cast<float>(ICI_FetchFloat(page, "height"_key)), now);
}

bool AskOfPage(std::string_view question, const ici::Value& page) {
    return !page.is_null() && script::call<bool>(question, page);
}

} // namespace

ici::Root AB_AlbumPages::GetPages() {
    return script::call<ici::Root>("ALB_get_pages", document_.album());
}

ici::Root AB_AlbumPages::PagePhotos(Item page) {
    return script::call<ici::Root>("ALB_page_photos", page);
}

ici::Root AB_AlbumPages::PageGetTextAndArt(Item page) {
    return script::call<ici::Root>("ALB_page_get_text_and_art", page);
}

std::string AB_AlbumPages::PageName(Item page, bool short_name) {
    return script::call<std::string>("ALB_page_name", page, short_name);
}

int AB_AlbumPages::PageGetLayoutNumber(Item page) {
    return script::call<int>("ALB_page_get_layout_number", page);
}

int AB_AlbumPages::PageGetUseAssisted(Item page) {
    return script::call<int>("ALB_page_get_use_assisted", page);
}

bool AB_AlbumPages::PageIsAssisted(Item page) {
    return ICI_FetchFlag(page, "use_assisted"_key);
}

double AB_AlbumPages::PageGetPhotoSizeFactor(Item page) {
    return script::call<double>("ALB_page_get_photo_size_factor", page);
}

bool AB_AlbumPages::PageIsFrontOrBackCover(Item page) {
    return AskOfPage("ALB_page_is_front_or_back_cover", page);
}

bool AB_AlbumPages::PageIsFrontCover(Item page) {
    return AskOfPage("ALB_page_is_front_cover", page);
}

bool AB_AlbumPages::PageIsBackCover(Item page) {
    return AskOfPage("ALB_page_is_back_cover", page);
}

ici::Root AB_AlbumPages::PageGetBackgroundScriptGob(Item page) {
    return script::call<ici::Root>("ALB_page_get_background_igob", page);
}

RC_Ptr<O_Gob> AB_AlbumPages::PageGetBackgroundGob(Item page) {
    return GobOf(script::call<ici::Value>("ALB_page_get_background_ogob", page));
}

ici::Root AB_AlbumPages::InsertPage(Item before) {
    KeepPaddingPages(document_.album());
    if (!before.is_null())
        script::call("ALB_make_room_on_last_sheet", document_.album(), before);
    ici::Root page = script::call<ici::Root>("ALB_insert_page", document_.album(), before);
    if (before.is_null())
        KeepPaddingPages(document_.album());
    return page;
}

void AB_AlbumPages::PageRemove(Item page) {
    if (!ICI_FetchFlag(page, "removed"_key))
        script::call("ALB_page_remove", page);
}

void AB_AlbumPages::MovePage(Item page, Item before) {
    script::call("ALB_move_page", document_.album(), page, before);
}

void AB_AlbumPages::SetPagesLayout(Items pages, int layout, bool from_menu) {
    if (pages.empty())
        return;
    const bool again = layout == PageGetLayoutNumber(pages.front());
    const int variation = again ? ICI_FetchInt(pages.front(), "variation_id"_key) + 1
                                : FirstVariation(pages.front(), layout);
    const bool changed =
        script::call<bool>("ALB_try_layout", document_.album(), ScriptArrayOf(pages), layout,
                           variation, again, from_menu);
    document_.Checkpoint();
    if (changed)
        KeepPaddingPages(document_.album());
    script::call("ALB_note_trial", document_.album(), layout);
}

void AB_AlbumPages::SetPageLayout(Item page, int layout) {
    constexpr bool from_menu = true;
    const ici::Root pages[] = {ICI_Hold(page)};
    SetPagesLayout(pages, layout, from_menu);
}

void AB_AlbumPages::SetPagesPhotoSizeFactor(Items pages, double factor) {
    for (const ici::Root& page : pages)
        script::call("ALB_page_set_photo_size_factor", page, factor);
    document_.Checkpoint();
}

void AB_AlbumPages::SetPageAssisted(Item page, bool assisted) {
    for (const ici::Value& owner : {page, document_.album()}) {
        if (assisted)
            ICI_Assign(owner, "use_assisted"_key, 1);
        else
            Scripting().remove(owner, "use_assisted"_key);
    }
    script::call("alb_al_page_changed", document_.album(), page);
}

void AB_AlbumPages::CascadeFixedNumber(Item first_page) {
    constexpr int usual_count = 4;
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    int count = preferences.GetFetchNumPhotos(usual_count);
    const int index = first_page.is_null() ? 0 : ICI_FetchInt(first_page, "page_nbr"_key) - 1;
    if (!GetAlbumShell().AskPhotosPerPage(count))
        return;
    script::call("ALB_try_number", document_.album(), index, count);
    document_.Checkpoint();
    script::call("ALB_note_trial", document_.album(), nullptr);
    preferences.SetFetchNumPhotos(count);
}
