// A page: its sheet with the background picture, and the photos, texts and clip art that it carries
// along. In the page row it can be dragged to another place in the album.
#pragma once

#include "albumist/views/page_geometry.h"
#include "albumist/views/photo.h"

class AV_PageFrame;

class AV_Page : public AV_SelectableItem {
public:
    AV_Page(AB_AlbumView& view, const ici::Value& page);
    ~AV_Page() override;

    // Of a point in the client area. Throws for a page without size.
    UT_Point PixelToPage(Point point) const;
    bool IsFrontCover() const;

    // Each the frontmost first.
    const std::vector<RC_Ptr<AV_Photo>>& photos() const { return photos_; }
    const AV_TextArtItems& text_art() const { return text_art_; }
    // The page itself and all on it, attached items included.
    template <class Action>
    void ForEachItem(Action action);

    AV_PageSize size() const { return {own_unit_square().a, own_unit_square().d}; }
    // In the scene.
    platform::Rect cell_rect() const { return platform::MakeRect(cell_.corner, place_.cell_size); }
    platform::Rect sheet_rect() const { return platform::Move(place_.sheet, cell_.corner); }

    // ---- For the page manager
    void SyncPhotos(std::vector<RC_Ptr<AV_Photo>> photos);
    void SyncTextArt(AV_TextArtItems text_art);
    void Place(const AV_Cell& cell);
    // Those three leave its frame, and the pictures and places of its items, to UpdateItems.
    bool IsOutdated() const { return items_ != Items::placed; }
    void UpdateItems();
    AV_PageFrame& frame() const { return *frame_; }

    void ShowTransform() override;
    void Retire() override;

    bool CanMove() const override; // In the row, unless it is a cover.
    bool OnLButtonDown(uint32_t keys, Point point) override;
    uint32_t GetHelpContext() const override;
    AV_Highlight QueryHighlight(AV_DragKind) const override { return AV_Highlight::this_item; }

protected:
    RC_Ptr<O_Gob> GetGob() const override;
    UT_Matrix ReloadUnitSquareMatrix() const override;
    unsigned GetContextMenu() const override;
    std::unique_ptr<AV_Drag> MakeDrag(const AV_Press& press) override;

private:
    template <class Action>
    void ForEachChild(Action action);
    bool IsInRow() const;

    std::vector<RC_Ptr<AV_Photo>> photos_;
    AV_TextArtItems text_art_;
    enum class Items { changed, read, placed } items_ = Items::changed;
    AV_Cell cell_;
    AV_PagePlace place_;
    std::unique_ptr<AV_PageFrame> frame_;
};

template <class Action>
void AV_Page::ForEachItem(Action action) {
    action(*this);
    for (const RC_Ptr<AV_Photo>& photo : photos_)
        action(*photo);
    for (const RC_Ptr<AV_Photo>& photo : photos_)
        for (const RC_Ptr<AV_TextArt>& attached : photo->attached_items())
            action(*attached);
    for (const RC_Ptr<AV_TextArt>& item : text_art_)
        action(*item);
}
