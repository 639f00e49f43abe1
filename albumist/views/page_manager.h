// Keeps the items of a view in step with the album, and the scene in step with the items.
//
// An item lasts as long as its script object is somewhere in the album, so its picture survives
// every move. Only the pages in sight are part of the scene, and only on those near it do the items
// follow the album and have pictures: a frame costs the same in an album of any length, and an
// update little more.
//
// So there are three steps after a change of the album. The view notes it, and updates as soon as
// its window has a size and no other update is under way (AB_AlbumView::OnUpdate). Update then
// gives each page its items, and the view places the pages. What lies on a page is read and placed
// by UpdatePage, when the page comes near (AV_Page::IsOutdated).
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "albumist/views/page.h"

class AV_PageManager {
public:
    explicit AV_PageManager(AB_AlbumView& view); // Builds the layers below the view's content.
    ~AV_PageManager();

    VWDX_Node& outline_group() { return layers_[outline_layer]; } // For the view's own outline.

    const std::vector<RC_Ptr<AV_Page>>& pages() const { return pages_; }
    AV_Page* GetPage(int number) const;           // From 1; null without one.
    int GetPageNumber(const AV_Page* page) const; // 0 when it is not here.
    AV_SelectableItem* FindItem(const ici::Value& script_object) const;
    std::vector<vwd_node*> HitTest(platform::Point in_client) const;

    // Answers the new items. None has a place until the pages are placed again.
    AV_Items Update();
    // After that, and after they have asked for their pictures. Without `glide` it is only noted
    // where everything is now.
    void AnimateChanges(const AV_Items& added, bool glide);

    void ShowNewLooks(const ici::Value& photos); // Without an update: only these have changed.

    void ScrollTo(const platform::Rect& visible); // The part of the scene in the client area.
    bool IsInView(const AV_Page& page) const { return DistanceFromView(page) < 0; }
    bool IsPageFullyVisible(const AV_Page& page) const;
    // What lies on an outdated page is read and placed again: on those that are near, and on those
    // from which the mouse holds something.
    void UpdateNearPages();
    void UpdatePage(AV_Page& page);
    void UpdateLayers();
    void RequestPictures();
    void PictureArrived(AV_SelectableItem& item); // Also when none is going to come.

private:
    // From the front to the back.
    enum Layer {
        handles_layer,
        raised_art_layer,
        raised_photos_layer,
        raised_pages_layer,
        perforation_layer,
        outline_layer,
        art_layer,
        photos_layer,
        pages_layer,
        layer_count
    };
    using LayerNodes = std::array<std::vector<vwd_node*>, layer_count>;
    struct Entry {
        RC_Ptr<AV_SelectableItem> item;
        uint64_t seen = 0; // The number of the last update that found it.
    };

    template <class Item, class Make>
    std::vector<RC_Ptr<Item>> Adopt(const ici::Value& objects, AV_Items& added, Make make);
    void SyncPages(AV_Items& added);
    void UpdatePerforations();
    void SyncPhotos(AV_Items& added);
    void SyncTextArt(AV_Items& added);
    void RetireUnseen();
    bool IsShown(AV_Page& page) const; // It is in sight, or something was dragged there from it.
    void CollectNodes(AV_Page& page, LayerNodes& nodes);
    int DistanceFromView(const AV_Page& page) const; // Negative when it is in sight.
    int ScreenLength() const;
    void ReportDisplayedPhotos();

    AB_AlbumView& view_;
    VWDX_Node background_;
    VWDX_Node scene_;
    VWDX_Node root_;
    VWDX_Node client_shape_;
    VWDX_Node picture_; // The root, cut to that shape.
    std::array<VWDX_Node, layer_count> layers_;
    platform::Rect visible_;

    std::unordered_map<const ici::Object*, Entry> items_;
    uint64_t updates_ = 0;
    bool changes_wait_ = false; // For AnimateChanges.
    bool has_crowd_ = false;    // More photos are in sight than could be drawn one by one.
    // In sight, since the pictures were last asked for. They are compared only: some may be gone.
    std::unordered_set<const AV_SelectableItem*> not_yet_sharp_;
    std::vector<RC_Ptr<AV_Page>> pages_;
};
