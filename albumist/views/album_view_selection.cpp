// The view's selection. The list holds no references: an item that leaves the view takes itself
// out.
#include <cassert>

#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/drag.h"
#include "albumist/views/page_manager.h"
#include "platform/base/scoped_value.h"

namespace {

bool IsPageNumber(const AV_SelectableItem& item) {
    return dynamic_cast<const AV_PageNumberText*>(&item) != nullptr;
}

} // namespace

void AB_AlbumView::CheckItems() const {
    [[maybe_unused]] const auto is_here = [this](const AV_SelectableItem* item) {
        return &item->view() == this && item->GetPage();
    };
    assert(std::ranges::all_of(selection_, is_here));
    assert(std::ranges::all_of(selection_, &AV_SelectableItem::IsSelected));
    assert(!drag_ || drag_->IsInterrupted() || is_here(&drag_->leader()));
    assert(!kept_page_ || page_manager_->GetPageNumber(kept_page_) > 0);
}

// One change can bring others with it. The control sets hear of all of them once, at the end.
void AB_AlbumView::ChangeSelection(const std::function<void()>& change) {
    const ANIM_Lock lock(*this);
    {
        const platform::ScopedValue changing(changing_selection_, true);
        change();
    }
    Redraw();
    if (changing_selection_)
        return;
    CheckItems();
    if (!std::exchange(selection_changed_, false))
        return;
    kept_place_.reset();
    NotifyControlSets();
}

void AB_AlbumView::PutInFront(AV_SelectableItem& item) {
    if (!CanSelect(item))
        return;
    item.Select();
    item.NoteComeSelected(false);
    if (std::erase(selection_, &item) == 0)
        selection_changed_ = true;
    selection_.insert(selection_.begin(), &item);
}

bool AB_AlbumView::TakeOut(AV_SelectableItem& item) {
    if (std::erase(selection_, &item) == 0)
        return false;
    selection_changed_ = true;
    item.Deselect();
    return true;
}

void AB_AlbumView::DeselectAllBut(const std::function<bool(const AV_SelectableItem&)>& stays) {
    for (const RC_Ptr<AV_SelectableItem>& item : GetSelectedItems())
        if (!stays(*item))
            TakeOut(*item);
    selection_changed_ = true;
}

void AB_AlbumView::SelectItem(AV_SelectableItem* item, bool propagate) {
    if (!item)
        return;
    ChangeSelection([&] {
        DeselectAllBut([&](const AV_SelectableItem& other) {
            return &other == item || (IsPageNumber(other) && IsPageNumber(*item));
        });
        PutInFront(*item);
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->SelectItem(other->FindPageItem(item->GetScriptObject()), false);
    });
}

void AB_AlbumView::AddToSelection(AV_SelectableItem* item, bool propagate) {
    if (!item)
        return;
    ChangeSelection([&] {
        PutInFront(*item);
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->AddToSelection(other->FindPageItem(item->GetScriptObject()), false);
    });
}

void AB_AlbumView::SelectItems(const AV_Items& items, bool propagate, bool notify) {
    if (std::ranges::none_of(items, &RC_Ptr<AV_SelectableItem>::operator bool))
        return;
    ChangeSelection([&] {
        DeselectAllBut([](const AV_SelectableItem&) { return false; });
        for (auto item = items.rbegin(); item != items.rend(); ++item)
            if (*item)
                PutInFront(**item);
        selection_changed_ = notify;
        for (AB_AlbumView* other : ViewsToTell(propagate)) {
            AV_Items same;
            for (const RC_Ptr<AV_SelectableItem>& item : items)
                same.push_back(item ? other->FindPageItem(item->GetScriptObject()) : nullptr);
            other->SelectItems(same, false, notify);
        }
    });
}

void AB_AlbumView::SelectAll(bool propagate) {
    ChangeSelection([&] {
        SelectEverything(true);
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->SelectAll(false);
    });
}

void AB_AlbumView::SelectEverything(bool notify) {
    if (!page_manager_)
        return;
    ChangeSelection([&] {
        for (const RC_Ptr<AV_Page>& page : page_manager_->pages()) {
            PutInFront(*page);
            for (const RC_Ptr<AV_Photo>& photo : page->photos())
                PutInFront(*photo);
            for (const RC_Ptr<AV_TextArt>& item : page->text_art())
                PutInFront(*item);
        }
        selection_changed_ = notify;
    });
}

bool AB_AlbumView::Deselect(AV_SelectableItem* item, bool propagate) {
    if (!item)
        return false;
    if (IsPageNumber(*item))
        return DeselectPageNumbers(propagate);
    bool changed = false;
    ChangeSelection([&] {
        changed = TakeOut(*item);
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->Deselect(other->FindPageItem(item->GetScriptObject()), false);
    });
    return changed;
}

void AB_AlbumView::ClearSelection(bool propagate) {
    ChangeSelection([&] {
        DeselectAllBut([](const AV_SelectableItem&) { return false; });
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->ClearSelection(false);
    });
}

bool AB_AlbumView::DeselectPageNumbers(bool propagate) {
    const size_t before = selection_.size();
    ChangeSelection([&] {
        DeselectAllBut(std::not_fn(IsPageNumber));
        for (AB_AlbumView* other : ViewsToTell(propagate))
            other->DeselectPageNumbers(false);
    });
    return selection_.size() != before;
}

void AB_AlbumView::SelectAllPageNumbers() {
    if (!page_manager_)
        return;
    ChangeSelection([&] {
        for (const RC_Ptr<AV_Page>& page : page_manager_->pages())
            for (const RC_Ptr<AV_TextArt>& item : page->text_art())
                if (IsPageNumber(*item) && !item->IsSelected())
                    PutInFront(*item);
    });
}

// What the album marks as selected comes so, and what it no longer marks has been let go. The
// numbers of new pages join the others.
void AB_AlbumView::AdoptSelection(const AV_Items& added) {
    const auto is_marked = [](const RC_Ptr<AV_SelectableItem>& item) {
        return ICI_FetchFlag(item->GetScriptObject(), "is_selected"_key);
    };
    for (const RC_Ptr<AV_SelectableItem>& item : GetSelectedItems())
        if (!is_marked(item))
            TakeOut(*item);
    // What a layout adds joins the page that was clicked. But undoing selects what it brings back
    // alone, and whoever has selected the photos, too, means everything.
    const bool joins_pages = !GetSelected<AV_Page>().empty() && GetSelected<AV_Photo>().empty();
    for (const RC_Ptr<AV_SelectableItem>& item : added)
        if (is_marked(item)) {
            PutInFront(*item);
            item->NoteComeSelected(joins_pages);
        }
    if (!added.empty() && !GetSelected<AV_PageNumberText>().empty())
        SelectAllPageNumbers();
}

void AB_AlbumView::ForgetItem(AV_SelectableItem& item) {
    TakeOut(item);
    ForgetHoveredItem(item);
    if (&item == kept_page_)
        kept_page_ = nullptr;
    if (drag_ && (&drag_->leader() == &item || drag_->IsLifted(item)))
        InterruptDrag();
}

AV_SelectableItem* AB_AlbumView::FindPageItem(const ici::Value& script_object) const {
    return page_manager_ ? page_manager_->FindItem(script_object) : nullptr;
}

std::vector<AB_AlbumView*> AB_AlbumView::ViewsToTell(bool propagate) const {
    return propagate && GetDocument() ? OtherViews() : std::vector<AB_AlbumView*>();
}
