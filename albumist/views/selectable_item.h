// An item that shows a page, a photo, a text or clip art of the album, and can be selected and
// moved.
//
// Three kinds of coordinates meet here. The album counts in page units, upwards. The view matrix
// maps them to the scene, whose pixels count downwards from the first page. Scrolling shifts the
// whole scene, so that a point of the client area is the scene's less the scroll position.
//
// An item keeps nothing of the album but its unit-square matrix. Drags (drag.h) and glides only
// change its drag transform, which comes before the view matrix. It is seen with that of its parent
// as well, but never keeps it: what leaves a page in the middle of a glide leaves the glide behind.
// Whoever changes an item holds the ANIM_Lock.
#pragma once

#include <memory>

#include "albumist/foundation/geometry.h"
#include "albumist/screen/bridge/node.h"
#include "albumist/views/clickable_item.h"

class AB_AlbumDoc;
class AB_AlbumView;
class AV_Drag;
class AV_GODRenderNode;
class AV_ItemOutline;
class AV_Page;
class AV_SelectableItem;
class O_Gob;

using AV_Items = std::vector<RC_Ptr<AV_SelectableItem>>;

enum class AV_DragMode { moving, scaling, rotating };

// Of the left button, on an item.
struct AV_Press {
    platform::Point point;
    uint32_t keys = 0;
    bool was_selected = false;
};

class AV_SelectableItem : public AV_ClickableItem {
public:
    ~AV_SelectableItem() override;

    AB_AlbumView& view() const { return view_; }
    const ici::Value& GetScriptObject() const { return script_object_.get(); }
    // The page that it lies on, or is; null once it has left the view.
    AV_Page* GetPage() const { return page_; }
    virtual AV_SelectableItem* GetOwnerItem() const { return nullptr; } // The photo that has it.
    AV_SelectableItem* GetParent() const; // That photo or the page it lies on. A page has none.
    bool IsSelected() const { return selected_; }
    // The album has selected it beside the pages of the selection, as it does one that a layout
    // adds, and no person has since.
    bool HasComeSelected() const { return has_come_selected_; }

    // ---- Its place

    // Maps the unit square onto it; for a photo, onto the photo with all that is attached.
    virtual const UT_Matrix& GetUnitSquareMatrix() const { return unit_square_; }
    const UT_Matrix& own_unit_square() const { return unit_square_; }
    const UT_Matrix& view_matrix() const { return view_matrix_; }
    double GetViewScale() const { return view_matrix_.a; }
    const UT_Matrix& drag_transform() const { return drag_transform_; } // Its own.
    UT_Matrix GetShownTransform() const;                                // With its parent's.
    virtual UT_Matrix GetTransformOfChildren() const { return GetShownTransform(); }
    VWDX_Node& top_node() { return top_group_; }

    // ---- For drags and animations

    void SetDragTransform(const UT_Matrix& matrix);
    virtual void ShowTransform(); // After a change of it, here and on all that lies on the item.
    void SetOpacity(int alpha);
    virtual void SetHandlesEnabled(bool) {}
    int opacity() const { return opacity_; }

    virtual bool CanMove() const { return true; }
    virtual UT_Point GetAnchor() const; // The point of the page that counts for a drop.
    void Lift();                        // Above all others, wherever its page is,
    virtual void PutBack();             // and back to its place.
    bool IsRaised() const;              // By itself, or with its page.
    void HideOutline();                 // Until it is put back.

    // ---- For the page manager

    bool UpdateImage(); // Follows the album. True when the picture or its place has changed.
    virtual void SetViewMatrix(const UT_Matrix& matrix);
    virtual void SetClipRect(const platform::Rect& in_scene);
    virtual void Retire(); // It is no part of the view any more.

    void RequestPictures(bool on_screen);
    void WithdrawRequests(); // What it has stays.
    void ReleasePictures();
    bool IsPictureAwaited() const; // One is being rendered, and there is none meanwhile.
    const AV_GODRenderNode* picture() const { return picture_.get(); }
    void OnPictureArrived(); // Also when none is going to come.

    // ---- For the view, which keeps the list of the selection

    void NoteComeSelected(bool has_come) { has_come_selected_ = has_come; }
    virtual void Select();
    virtual void Deselect();

    bool OnLButtonDown(uint32_t keys, Point point) override;
    bool OnContextMenu(Point point) override;
    bool IsDrawnAt(Point point) const override;

protected:
    AV_SelectableItem(AB_AlbumView& view, const ici::Value& script_object);
    // Once. `shown` holds the picture group, and whatever else fades and is clipped with it.
    void BuildNodes(vwd_node* shown);
    AB_AlbumDoc& document() const;

    virtual RC_Ptr<O_Gob> GetGob() const = 0;
    virtual UT_Matrix ReloadUnitSquareMatrix() const = 0;
    virtual unsigned GetContextMenu() const = 0;
    // Whether the picture from before a change looks right until the new one is there.
    virtual bool KeepsOldPicture(const UT_Matrix& old_unit_square) const;
    virtual void PlaceNodes(); // After a change of the view matrix or the unit square.
    void InvalidatePlace() { placed_ = false; }

    virtual std::unique_ptr<AV_Drag> MakeDrag(const AV_Press& press);
    void PlaceOutline();

    AV_Page* page_ = nullptr;
    VWDX_Node picture_group_;

private:
    void SetRaised(bool raised);
    void SetClipped(bool clipped); // To its page.
    bool IsHeld() const;           // By the mouse, by itself or with its parent.

    AB_AlbumView& view_;
    const ici::Root script_object_;
    UT_Matrix unit_square_;
    UT_Matrix view_matrix_;
    UT_Matrix drag_transform_;
    bool placed_ = false;
    int opacity_ = 255;
    bool clipped_ = true;

    std::unique_ptr<AV_GODRenderNode> picture_;
    VWDX_Node clip_quad_;
    VWDX_Node area_fill_; // The mask in the quad's stead while it is not clipped.
    VWDX_Node mask_group_;
    VWDX_Node content_group_;
    VWDX_Node hit_area_;
    VWDX_Node top_group_;
    std::unique_ptr<AV_ItemOutline> outline_;

    bool raised_ = false;
    bool selected_ = false;
    bool has_come_selected_ = false;
};
