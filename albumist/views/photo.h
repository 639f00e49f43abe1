// A photo on a page, with the texts and the clip art that are attached to it. They move, fade and
// are framed with it.
#pragma once

#include "albumist/views/text_art.h"

class AV_Photo : public AV_TransformableItem {
public:
    AV_Photo(AB_AlbumView& view, const ici::Value& photo);

    const AV_TextArtItems& attached_items() const { return attached_; }
    void SyncAttachedItems(AV_TextArtItems items);
    void AttachNodes(); // Of those attached items that are not lifted.
    // Tells the album, once, that nobody needs to wait for this photo any longer.
    void ReportWhenDisplayed();

    const UT_Matrix& GetUnitSquareMatrix() const override { return frame_; }
    void ShowTransform() override;
    UT_Matrix GetTransformOfChildren() const override;
    void SetHandlesEnabled(bool enabled) override;
    void SetViewMatrix(const UT_Matrix& matrix) override;
    void SetClipRect(const platform::Rect& in_scene) override;
    void Retire() override;
    void Select() override;
    void Deselect() override;
    AV_SelectableItem* FindDropTarget(Point point) const override;
    void CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                         AV_SelectableItem* target) override;

    bool OnLButtonDblClk(uint32_t keys, Point point) override;
    uint32_t GetHelpContext() const override;
    std::optional<std::string> GetToolTipText() const override;
    AV_Highlight QueryHighlight(AV_DragKind dragged) const override;

protected:
    RC_Ptr<O_Gob> GetGob() const override;
    UT_Matrix ReloadUnitSquareMatrix() const override;
    unsigned GetContextMenu() const override;

private:
    void UpdateFrame();

    AV_TextArtItems attached_;
    VWDX_Node attached_group_;
    VWDX_Node shown_group_;
    UT_Matrix frame_;
    bool reported_ = false;
};
