// Texts and clip art. They lie on a page or are attached to a photo, and are dropped by their hot
// spot: onto the photo under it, if there is one.
#pragma once

#include "albumist/views/transformable_item.h"

class AV_Photo;

class AV_TextArt : public AV_TransformableItem {
public:
    // The item for an element of a list of attached art; null for a type that nobody knows.
    static RC_Ptr<AV_TextArt> Make(AB_AlbumView& view, const ici::Value& art);

    AV_Photo* GetOwnerPhoto() const { return owner_; } // Null on a page.
    void SetOwnerPhoto(AV_Photo* owner);

    AV_SelectableItem* GetOwnerItem() const override;
    void Retire() override;
    AV_Highlight QueryHighlight(AV_DragKind dragged) const override;
    UT_Point GetAnchor() const override;
    AV_SelectableItem* FindDropTarget(Point point) const override;
    void CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                         AV_SelectableItem* target) override;

protected:
    AV_TextArt(AB_AlbumView& view, const ici::Value& art);

    RC_Ptr<O_Gob> GetGob() const override;
    UT_Matrix ReloadUnitSquareMatrix() const override;
    bool KeepsOldPicture(const UT_Matrix& old_unit_square) const override;

private:
    AV_Photo* owner_ = nullptr;
};
using AV_TextArtItems = std::vector<RC_Ptr<AV_TextArt>>;

class AV_Clipart : public AV_TextArt {
public:
    AV_Clipart(AB_AlbumView& view, const ici::Value& art) : AV_TextArt(view, art) {}
    uint32_t GetHelpContext() const override;

protected:
    unsigned GetContextMenu() const override;
};

class AV_TextBlock : public AV_TextArt {
public:
    AV_TextBlock(AB_AlbumView& view, const ici::Value& text) : AV_TextArt(view, text) {}
    bool OnLButtonDblClk(uint32_t keys, Point point) override;
    uint32_t GetHelpContext() const override;

protected:
    unsigned GetContextMenu() const override;
};

// What the camera says about a photo. It cannot be changed, and clicks on it mean the photo.
class AV_ExifCaption : public AV_TextBlock {
public:
    AV_ExifCaption(AB_AlbumView& view, const ici::Value& text);
    bool OnLButtonDown(uint32_t keys, Point point) override;
    bool OnLButtonDblClk(uint32_t keys, Point point) override;
    bool OnContextMenu(Point) override { return true; }
    uint32_t GetHelpContext() const override;
    bool CanScaleAndRotate() const override { return false; }
};

// It stays in its place, and is selected together with all the others.
class AV_PageNumberText : public AV_TextBlock {
public:
    AV_PageNumberText(AB_AlbumView& view, const ici::Value& text);
    bool OnContextMenu(Point) override { return true; }
    void Select() override;
    bool CanMove() const override { return false; }
    bool CanScaleAndRotate() const override { return false; }
};
