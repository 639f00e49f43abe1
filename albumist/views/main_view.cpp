#include "albumist/views/main_view.h"

#include "albumist/foundation/preferences.h"
#include "albumist/skins/colours.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/page_arranger.h"
#include "albumist/views/page_manager.h"

using namespace platform;

namespace {

constexpr std::string_view columns_preference = "num_columns";

} // namespace

const RuntimeClass& AB_MainView::GetRuntimeClass() const {
    return RuntimeClassOf<AB_MainView>();
}

Colour AB_MainView::GetBackgroundColour() const {
    return skins::canvas;
}

std::unique_ptr<AV_PageArranger> AB_MainView::MakeArranger() const {
    if (columns_ == 0)
        return std::make_unique<AV_PageArrangerSingle>();
    return std::make_unique<AV_PageArrangerColumns>(columns_);
}

// What is in the view may have left the album, so the update itself arranges the pages.
void AB_MainView::OnUpdate(CView* sender, LParam hint, CObject* hint_object) {
    const bool rearranged = ApplyColumnsPreference();
    AB_AlbumView::OnUpdate(sender, hint, rearranged ? nullptr : hint_object);
    if (rearranged)
        ShowSelection();
}

bool AB_MainView::ApplyColumnsPreference() {
    int columns = usual_columns;
    GetAlbumShell().GetPreferences().GetInt(columns_preference, columns);
    return TakeColumns(columns);
}

void AB_MainView::StoreColumnsPreference(int columns) {
    GetAlbumShell().GetPreferences().SetInt(columns_preference, columns);
}

void AB_MainView::SetNumColumns(int columns, bool store) {
    if (store)
        StoreColumnsPreference(columns);
    if (!TakeColumns(columns))
        return;
    const ANIM_Lock lock(*this);
    Rearrange();
    ShowSelection();
}

bool AB_MainView::TakeColumns(int columns) {
    columns = std::clamp(columns, 0, most_columns);
    if (std::exchange(columns_, columns) == columns)
        return false;
    ReplaceArranger();
    return true;
}

void AB_MainView::ShowSelection() {
    if (const AV_Items selected = GetSelectedItems(); !selected.empty())
        ScrollToPage(page_manager()->GetPageNumber(selected.front()->GetPage()));
}
