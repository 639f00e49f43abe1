#include "albumist/shell/panel/selection.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/views/album_view.h"
#include "albumist/views/page.h"
#include "albumist/views/text_art.h"

namespace {

template <class Unwanted>
ScriptObjects SelectedTextsBut(const AB_AlbumView& view) {
    ScriptObjects texts;
    for (const RC_Ptr<AV_TextBlock>& text : view.GetSelected<AV_TextBlock>())
        if (!dynamic_cast<Unwanted*>(text.get()))
            texts.push_back(ICI_Hold(text->GetScriptObject()));
    return texts;
}

bool IsSameObject(const ici::Root& a, const ici::Root& b) {
    return ici::same(a, b);
}

bool IsTextOfPerson(const ici::Value& item) {
    return ici::same(ICI_Fetch(item, "type"_key), "text"_key) &&
           !ici::same(ICI_Fetch(item, "text_kind"_key), "exif"_key);
}

} // namespace

ScriptObjects GetSelectedObjects(const AB_AlbumView& view, ArtKind kind) {
    switch (kind) {
    case ArtKind::page_border:
        return view.GetSelectedScriptObjects<AV_Page>();
    case ArtKind::photo_frame:
        return view.GetSelectedScriptObjects<AV_Photo>();
    case ArtKind::text_frame:
        return WithTextsOnPhotos(view, SelectedTextsBut<AV_PageNumberText>(view));
    case ArtKind::clipart:
        return view.GetSelectedScriptObjects<AV_Clipart>();
    case ArtKind::count:
        break;
    }
    return {};
}

ScriptObjects GetSelectedParents(const AB_AlbumView& view) {
    std::vector<RC_Ptr<AV_Page>> pages = view.GetSelected<AV_Page>();
    if (!std::ranges::all_of(pages, &AV_Page::HasComeSelected))
        std::erase_if(pages, std::mem_fn(&AV_Page::HasComeSelected));
    ScriptObjects parents;
    for (const RC_Ptr<AV_Page>& page : pages)
        parents.push_back(ICI_Hold(page->GetScriptObject()));
    std::ranges::move(view.GetSelectedScriptObjects<AV_Photo>(), std::back_inserter(parents));
    return parents;
}

ScriptObjects GetSelectedTexts(const AB_AlbumView& view) {
    return SelectedTextsBut<AV_ExifCaption>(view);
}

ScriptObjects WithTextsOnPhotos(const AB_AlbumView& view, ScriptObjects texts) {
    if (view.GetSelectedItems().size() == 1)
        return texts;
    for (const ici::Root& photo : view.GetSelectedScriptObjects<AV_Photo>()) {
        if (!IsInAlbum(photo, view.document()))
            continue;
        const ici::Root items = view.document().photos().PhotoGetTextAndArt(photo);
        for (size_t index = 0; index < items->size(); index++)
            if (const ici::Value item = items->at(index);
                IsTextOfPerson(item) && !Contains(texts, item))
                texts.push_back(ICI_Hold(item));
    }
    return texts;
}

ScriptObjects GetPagesOfSelection(const AB_AlbumView& view) {
    std::vector<const AV_Page*> seen;
    ScriptObjects pages;
    for (const RC_Ptr<AV_SelectableItem>& item : view.GetSelectedItems()) {
        const AV_Page* page = item->GetPage();
        if (!page || dynamic_cast<AV_TextArt*>(item.get()) || std::ranges::count(seen, page) > 0)
            continue;
        seen.push_back(page);
        if (IsInAlbum(page->GetScriptObject(), view.document()))
            pages.push_back(ICI_Hold(page->GetScriptObject()));
    }
    return pages;
}

bool IsInAlbum(const ici::Value& item, const AB_AlbumDoc& album) {
    if (!ici::same(ICI_Fetch(item, "_album"_key), album.album()) ||
        ICI_FetchFlag(item, "removed"_key) ||
        ici::same(ICI_Fetch(item, "state"_key), "removed"_key))
        return false;
    const ici::Value parent = ICI_Fetch(item, "_parent"_key);
    return parent.is_null() || IsInAlbum(parent, album);
}

bool Contains(const ScriptObjects& objects, const ici::Value& wanted) {
    return std::ranges::any_of(objects,
                               [&](const ici::Root& object) { return ici::same(object, wanted); });
}

bool AreSameObjects(const ScriptObjects& a, const ScriptObjects& b) {
    return std::ranges::equal(a, b, IsSameObject);
}

void SelectScriptObjects(AB_AlbumView& view, const ScriptObjects& objects) {
    AV_Items items;
    for (const ici::Root& object : objects)
        if (AV_SelectableItem* item = view.FindPageItem(object))
            items.push_back(item);
    if (items.empty())
        return;
    view.SelectItems(items, true);
    view.ShowOneOf(std::vector<ici::Value>(objects.begin(), objects.end()));
}
