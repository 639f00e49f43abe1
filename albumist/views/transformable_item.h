// An item that lies on a page, can be dropped elsewhere, and is scaled and turned by its handles.
#pragma once

#include "albumist/views/item_geometry.h"
#include "albumist/views/selectable_item.h"

class AV_TransformableItem : public AV_SelectableItem {
public:
    ~AV_TransformableItem() override;

    void SetPage(AV_Page* page) { page_ = page; }
    void SetHandleMode(AV_HandleMode mode);
    // Its handles, made when they are first needed.
    AV_ControlManager& MakeControlManager();
    AV_ControlManager* GetControlManager() const override { return control_manager_.get(); }

    // For its handles: the selection starts to be scaled or turned, with this item in the lead.
    void BeginScale(Point handle, Point mouse);
    void BeginRotate(Point mouse);

    void SetDragTransform(const UT_Matrix& matrix) override;
    void SetHandlesEnabled(bool enabled) override;
    void Retire() override;
    void OnDrag(const AV_Drag& drag, Point point) override;
    void OnLButtonUp(const AV_Drag& drag, Point point) override;
    void CancelDrag() override;

protected:
    AV_TransformableItem(AB_AlbumView& view, const ici::Value& script_object);

    // Tells the album. Only a move has a target: the page or the photo that it was dropped on.
    virtual void CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                                 AV_SelectableItem* target) = 0;
    virtual AV_SelectableItem* FindDropTarget(Point point) const = 0;
    virtual bool CanScaleAndRotate() const { return true; }

    void PlaceNodes() override;
    void EndMove(const AV_Drag& drag, Point point) override;
    void CommitMove(AV_SelectableItem& target, Point travel);
    UT_Point GetCentre() const;

private:
    static std::vector<AV_TransformableItem*> ItemsThatTransform(const AV_Drag& drag);
    void PlaceHandles();
    void BeginScaleOrRotate(Point start);
    void ScaleBy(double factor);
    void RotateBy(double angle);
    void EndScale() { EndScaleOrRotate(AV_DragMode::scaling); }
    void EndRotate() { EndScaleOrRotate(AV_DragMode::rotating); }
    void EndScaleOrRotate(AV_DragMode how);

    RC_Ptr<AV_ControlManager> control_manager_;
    AV_HandleMode handle_mode_ = AV_HandleMode::all;
    bool handles_enabled_ = true;
    AV_SizeLimits limits_;
    Point handle_offset_; // From the mouse to the middle of the handle that it holds.
};
