// An item that lies on a page, can be dropped elsewhere, and is scaled and turned by its handles.
#pragma once

#include "albumist/views/item_geometry.h"
#include "albumist/views/selectable_item.h"

class AV_TransformableItem : public AV_SelectableItem {
public:
    ~AV_TransformableItem() override;

    void SetPage(AV_Page* page);
    void SetHandleMode(AV_HandleMode mode);
    // Its handles, made when they are first needed.
    AV_ControlManager& MakeControlManager();
    AV_ControlManager* GetControlManager() const override { return control_manager_.get(); }

    // ---- For drags
    virtual bool CanScaleAndRotate() const { return true; }
    UT_Point GetCentre() const;
    virtual AV_SelectableItem* FindDropTarget(Point point) const = 0;
    // Tells the album. Only a move has a target: the page or the photo that it was dropped on.
    virtual void CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                                 AV_SelectableItem* target) = 0;

    void ShowTransform() override;
    void SetHandlesEnabled(bool enabled) override;
    void Retire() override;
    void PutBack() override;

protected:
    AV_TransformableItem(AB_AlbumView& view, const ici::Value& script_object);

    void PlaceNodes() override;

private:
    void PlaceHandles();

    RC_Ptr<AV_ControlManager> control_manager_;
    AV_HandleMode handle_mode_ = AV_HandleMode::all;
    bool handles_enabled_ = true;
};
