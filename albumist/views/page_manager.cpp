#include "albumist/views/page_manager.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/handles.h"
#include "albumist/views/nodes.h"
#include "albumist/views/page_frame.h"
#include "albumist/views/render_node.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

// In lengths of the window: how far ahead pictures are made, and how far behind they are kept.
constexpr int screens_asked = 1;
constexpr int screens_kept = 3;
// For the pictures of one view. Those in sight are never refused.
constexpr int64_t picture_budget = int64_t{160} << 20;

// More are so small that nobody could follow one, and no frame would be ready in time.
constexpr size_t most_photos_moving = 200;

// Its background, and about as much again for what lies on it.
int64_t PictureBytesOf(const AV_Page& page) {
    const Size size = Scale(page.sheet_rect().size(), GetDensity());
    return int64_t{size.width} * size.height * 2 * static_cast<int64_t>(sizeof(uint32_t));
}

template <class Item>
RC_Ptr<Item> MakeItem(AB_AlbumView& view, const ici::Value& script_object) {
    return RC_Make<Item>(view, script_object);
}

} // namespace

AV_PageManager::AV_PageManager(AB_AlbumView& view) : view_(view) {
    const VWDX_Display& display = view.GetDisplay();
    scene_ = VWDX_Node::Group(display);
    for (VWDX_Node& layer : layers_) {
        layer = VWDX_Node::Group(display);
        scene_.AppendChild(layer);
    }
    background_ = AV_MakeFill(display);
    background_.SetColour(view.GetBackgroundColour());
    root_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {scene_, background_});
    // The rest of the window then deals with one picture, not with every letter and shadow in here.
    client_shape_ = VWDX_Node::Rectangle(display);
    picture_ = VWDX_Node::Group(display, VWD_GROUP_IN, {root_, client_shape_});
    picture_.Cache();
    view.GetViewContent().SetChild(0, picture_);
}

AV_PageManager::~AV_PageManager() {
    ++updates_;
    RetireUnseen();
}

// ---- Finding

AV_Page* AV_PageManager::GetPage(int number) const {
    const bool exists = number >= 1 && number <= std::ssize(pages_);
    return exists ? pages_[static_cast<size_t>(number - 1)].get() : nullptr;
}

int AV_PageManager::GetPageNumber(const AV_Page* page) const {
    const auto found = std::ranges::find(pages_, page, &RC_Ptr<AV_Page>::get);
    return found == pages_.end() ? 0 : static_cast<int>(found - pages_.begin()) + 1;
}

AV_SelectableItem* AV_PageManager::FindItem(const ici::Value& script_object) const {
    if (!script_object.is(ici::Kind::Struct))
        return nullptr;
    const auto found = items_.find(script_object.object());
    return found == items_.end() ? nullptr : found->second.item.get();
}

std::vector<vwd_node*> AV_PageManager::HitTest(Point in_client) const {
    return VWDX_HitTest(root_.display(), root_, in_client.x + 0.5, in_client.y + 0.5);
}

// ---- Following the album

// The items for an array of script objects: those there are, or new ones from `make`.
template <class Item, class Make>
std::vector<RC_Ptr<Item>> AV_PageManager::Adopt(const ici::Value& objects, AV_Items& added,
                                                Make make) {
    std::vector<RC_Ptr<Item>> items;
    for (size_t i = 0; i < objects.size(); ++i) {
        const ici::Value object = objects.at(i);
        auto entry = items_.find(object.object());
        if (entry == items_.end()) {
            const RC_Ptr<AV_SelectableItem> made = make(view_, object);
            if (!made)
                continue;
            entry = items_.emplace(object.object(), Entry{made}).first;
            added.push_back(made);
        }
        // A node can stand in one place only, however often the album names its object.
        const RC_Ptr<Item> item = dynamic_cast<Item*>(entry->second.item.get());
        if (!item || std::exchange(entry->second.seen, updates_) == updates_)
            continue;
        items.push_back(item);
    }
    return items;
}

AV_Items AV_PageManager::Update() {
    ++updates_;
    changes_wait_ = true;
    AV_Items added;
    SyncPages(added);
    UpdatePerforations();
    SyncPhotos(added);
    SyncTextArt(added);
    RetireUnseen();
    return added;
}

void AV_PageManager::SyncPages(AV_Items& added) {
    pages_ = Adopt<AV_Page>(view_.document().pages().GetPages(), added, MakeItem<AV_Page>);
    for (const RC_Ptr<AV_Page>& page : pages_)
        page->UpdateImage(); // Their sizes decide which of them are near.
}

void AV_PageManager::UpdatePerforations() {
    const std::vector<UT_Line> lines =
        UT_RectArray::FromScript(view_.document().printing().GetFixedPerforations());
    for (const RC_Ptr<AV_Page>& page : pages_)
        page->frame().SetPerforationLines(lines);
}

void AV_PageManager::SyncPhotos(AV_Items& added) {
    AB_AlbumDoc& document = view_.document();
    const AV_HandleMode handles =
        document.IsModeLayout() ? AV_HandleMode::all : AV_HandleMode::none;
    for (const RC_Ptr<AV_Page>& page : pages_) {
        page->SyncPhotos(Adopt<AV_Photo>(document.pages().PagePhotos(page->GetScriptObject()),
                                         added, MakeItem<AV_Photo>));
        for (const RC_Ptr<AV_Photo>& photo : page->photos())
            photo->SetHandleMode(handles);
    }
}

void AV_PageManager::SyncTextArt(AV_Items& added) {
    AB_AlbumDoc& document = view_.document();
    const auto adopt = [&](const ici::Value& objects) {
        return Adopt<AV_TextArt>(objects, added, AV_TextArt::Make);
    };
    for (const RC_Ptr<AV_Page>& page : pages_) {
        page->SyncTextArt(adopt(document.pages().PageGetTextAndArt(page->GetScriptObject())));
        for (const RC_Ptr<AV_Photo>& photo : page->photos())
            photo->SyncAttachedItems(
                adopt(document.photos().PhotoGetTextAndArt(photo->GetScriptObject())));
    }
}

void AV_PageManager::RetireUnseen() {
    AV_Items gone;
    std::erase_if(items_, [&](const auto& entry) {
        if (entry.second.seen != updates_)
            gone.push_back(entry.second.item);
        return entry.second.seen != updates_;
    });
    for (const RC_Ptr<AV_SelectableItem>& item : gone)
        item->Retire();
}

void AV_PageManager::AnimateChanges(const AV_Items& added, bool glide) {
    ANIM_Manager& animations = view_.animations();
    changes_wait_ = false;
    const auto is_crowded = [](const AV_Page& page) {
        return page.photos().size() > most_photos_moving;
    };
    const auto glides = [&](const AV_Page& page) {
        return glide && IsInView(page) && !is_crowded(page);
    };
    // A page that moves decides for its photos, so all pages come first.
    for (const RC_Ptr<AV_Page>& page : pages_)
        animations.PageMoved(*page, glides(*page));
    for (const RC_Ptr<AV_SelectableItem>& item : added)
        if (auto* page = dynamic_cast<AV_Page*>(item.get()))
            animations.AddPage(*page, IsInView(*page));
    for (const RC_Ptr<AV_Page>& page : pages_)
        if (!page->IsOutdated())
            for (const RC_Ptr<AV_Photo>& photo : page->photos())
                animations.ItemMoved(*photo, glides(*page));
    for (const RC_Ptr<AV_SelectableItem>& item : added)
        if (dynamic_cast<AV_Photo*>(item.get()) && !item->GetPage()->IsOutdated())
            animations.AddItem(*item, IsInView(*item->GetPage()), is_crowded(*item->GetPage()));
}

void AV_PageManager::ShowNewLooks(const ici::Value& photos) {
    for (size_t i = 0; i < photos.size(); ++i)
        if (AV_SelectableItem* item = FindItem(photos.at(i)))
            item->UpdateImage();
}

// ---- What is in sight

void AV_PageManager::ScrollTo(const Rect& visible) {
    if (std::exchange(visible_, visible).size() != visible.size())
        client_shape_.Cover(MakeRect({}, visible.size()));
    scene_.MoveTo(-visible.corner());
}

int AV_PageManager::DistanceFromView(const AV_Page& page) const {
    const Rect cell = page.cell_rect();
    if (view_.GetScrollAxis() == VQK_Axis::vertical)
        return std::max(visible_.top - cell.bottom, cell.top - visible_.bottom);
    return std::max(visible_.left - cell.right, cell.left - visible_.right);
}

int AV_PageManager::ScreenLength() const {
    return view_.GetScrollAxis() == VQK_Axis::vertical ? visible_.height() : visible_.width();
}

void AV_PageManager::UpdateNearPages() {
    for (const RC_Ptr<AV_Page>& page : pages_) {
        bool needed = DistanceFromView(*page) <= screens_asked * ScreenLength();
        if (view_.IsDragging())
            page->ForEachItem([&](const AV_SelectableItem& item) { needed |= item.IsRaised(); });
        if (needed)
            UpdatePage(*page);
    }
}

void AV_PageManager::UpdatePage(AV_Page& page) {
    if (!page.IsOutdated())
        return;
    page.UpdateItems();
    // What has moved while nobody looked does not glide at the next update.
    if (!changes_wait_)
        for (const RC_Ptr<AV_Photo>& photo : page.photos())
            view_.animations().ItemMoved(*photo, false);
}

bool AV_PageManager::IsShown(AV_Page& page) const {
    bool shown = IsInView(page);
    if (shown || !view_.IsDragging())
        return shown;
    page.ForEachItem([&](const AV_SelectableItem& item) {
        if (shown || !item.IsRaised())
            return;
        const UT_Rect seen = item.GetUnitSquareMatrix()
                                 .Multiply(item.GetShownTransform())
                                 .Multiply(item.view_matrix())
                                 .GetUnitSquareBounds();
        // One that is held just beyond the edge, to scroll, keeps its picture.
        const Rect near = Inflate(visible_, visible_.width() / 2, visible_.height() / 2);
        shown = seen.xmax > near.left && seen.xmin < near.right && seen.ymax > near.top &&
                seen.ymin < near.bottom;
    });
    return shown;
}

bool AV_PageManager::IsPageFullyVisible(const AV_Page& page) const {
    return Intersect(page.sheet_rect(), visible_) == page.sheet_rect();
}

void AV_PageManager::UpdateLayers() {
    LayerNodes nodes;
    for (const RC_Ptr<AV_Page>& page : pages_)
        if (IsShown(*page))
            CollectNodes(*page, nodes);
    for (size_t layer = 0; layer < layer_count; ++layer)
        if (layer != outline_layer)
            SetLayerNodes(layers_[layer], nodes[layer]);
    // All above it then deals with one picture, not with thousands.
    const bool is_crowded = nodes[photos_layer].size() > most_photos_moving;
    if (std::exchange(has_crowd_, is_crowded) != is_crowded)
        layers_[photos_layer].Cache(is_crowded);
}

void AV_PageManager::CollectNodes(AV_Page& page, LayerNodes& nodes) {
    const auto add = [&](AV_TransformableItem& item, std::optional<Layer> lying, Layer raised) {
        if (item.IsRaised() || lying)
            nodes[item.IsRaised() ? raised : *lying].push_back(item.top_node());
        if (view_.ShowsItemControls())
            nodes[handles_layer].push_back(item.MakeControlManager().node());
    };
    nodes[page.IsRaised() ? raised_pages_layer : pages_layer].push_back(page.top_node());
    nodes[perforation_layer].push_back(page.frame().perforation_node());
    // What lies in front comes first, so that its handles do too.
    for (const RC_Ptr<AV_TextArt>& item : page.text_art())
        add(*item, art_layer, raised_art_layer);
    for (const RC_Ptr<AV_Photo>& photo : page.photos()) {
        for (const RC_Ptr<AV_TextArt>& attached : photo->attached_items())
            add(*attached, std::nullopt, raised_art_layer);
        add(*photo, photos_layer, raised_photos_layer);
        photo->AttachNodes();
    }
}

// ---- Pictures

// The pages in sight come first. Their neighbours are asked for when the renderer has time.
void AV_PageManager::RequestPictures() {
    std::vector<std::pair<int, AV_Page*>> by_distance;
    for (const RC_Ptr<AV_Page>& page : pages_)
        by_distance.emplace_back(IsShown(*page) ? -1 : DistanceFromView(*page), page.get());
    std::ranges::stable_sort(by_distance, {}, &std::pair<int, AV_Page*>::first);

    // The next page must not stay grey until thousands of photos on this one are there.
    for (const auto& [distance, page] : by_distance)
        if (distance < 0)
            page->RequestPictures(true);

    const int screen = ScreenLength();
    int64_t bytes = 0;
    not_yet_sharp_.clear();
    for (const std::pair<int, AV_Page*>& entry : by_distance) {
        const int distance = entry.first;
        bytes += PictureBytesOf(*entry.second);
        entry.second->ForEachItem([&](AV_SelectableItem& item) {
            if (distance < 0) {
                item.RequestPictures(true);
                if (item.picture() && item.picture()->IsRendering())
                    not_yet_sharp_.insert(&item);
            } else if (distance > screens_kept * screen || bytes > picture_budget) {
                item.ReleasePictures();
            } else if (distance > screens_asked * screen) {
                item.WithdrawRequests();
            } else if (not_yet_sharp_.empty()) {
                item.RequestPictures(false);
            }
        });
    }
    ReportDisplayedPhotos();
}

// The neighbours have their turn when the last one in sight is there.
void AV_PageManager::PictureArrived(AV_SelectableItem& item) {
    if (auto* photo = dynamic_cast<AV_Photo*>(&item))
        photo->ReportWhenDisplayed();
    const bool is_done = !item.picture() || !item.picture()->IsRendering();
    if (is_done && not_yet_sharp_.erase(&item) != 0 && not_yet_sharp_.empty())
        RequestPictures();
}

void AV_PageManager::ReportDisplayedPhotos() {
    if (view_.document().album().is_null())
        return;
    for (const RC_Ptr<AV_Page>& page : pages_)
        for (const RC_Ptr<AV_Photo>& photo : page->photos())
            photo->ReportWhenDisplayed();
}
