#include "albumist/views/page_view.h"

#include "albumist/skins/colours.h"
#include "albumist/views/page_arranger.h"
#include "albumist/views/page_manager.h"

using namespace platform;

const RuntimeClass& AB_PageView::GetRuntimeClass() const {
    return RuntimeClassOf<AB_PageView>();
}

const MessageMap& AB_PageView::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONUP, &AB_PageView::OnLButtonUp>(),
    };
    static const MessageMap map = {entries, &AB_AlbumView::GetMessageMap()};
    return map;
}

Colour AB_PageView::GetBackgroundColour() const {
    return skins::tray;
}

std::unique_ptr<AV_PageArranger> AB_PageView::MakeArranger() const {
    return std::make_unique<AV_PageArranger>();
}

bool AB_PageView::CanSelect(const AV_SelectableItem& item) const {
    return dynamic_cast<const AV_Page*>(&item) != nullptr;
}

void AB_PageView::SelectAll(bool) {
    SelectEverything(false);
}

// While all pages are in sight here, a person who has clicked on one means the large view.
void AB_PageView::ScrollByKey(uint32_t code) {
    if (total_.width > GetClientRect(window()).width())
        return AB_AlbumView::ScrollByKey(code);
    for (AB_AlbumView* other : OtherViews())
        other->ScrollByKey(code);
}

void AB_PageView::OnLButtonUp(uint32_t keys, Point point) {
    const bool was_scrolling = IsTrackingScrollBar();
    AB_AlbumView::OnLButtonUp(keys, point);
    if (const AV_Page* page = FindPageAt(point); page && page->IsSelected() && !was_scrolling)
        for (AB_AlbumView* other : OtherViews())
            other->ScrollToPage(page_manager()->GetPageNumber(page));
}
