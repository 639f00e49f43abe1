// What the mouse does with the selected items while its button is down.
//
// A drag lifts the items at the press, shows them moved, scaled or turned under the mouse, and puts
// them back at the release; only then the album hears of it. The view holds it for that long.
//
// Points are in the client area of the view. The leader is the item that the mouse holds.
#pragma once

#include <memory>

#include "albumist/views/item_geometry.h"
#include "albumist/views/selectable_item.h"

class AV_TransformableItem;

class AV_Drag {
public:
    using Point = platform::Point;

    virtual ~AV_Drag() = default;

    AV_SelectableItem& leader() const { return *leader_; }
    bool IsLifted(const AV_SelectableItem& item) const;

    void FollowMouse(Point mouse);
    void Drop(Point mouse); // The caller stores the step.
    void Cancel();

    // The album has changed what is held. As that may come in the middle of an update, the view
    // cancels the drag when it has placed its pages.
    void Interrupt() { interrupted_ = true; }
    bool IsInterrupted() const { return interrupted_; }

    virtual bool ScrollsAtEdge() const { return false; }
    // What gets an outline, since the leader would land on it; null for nothing.
    virtual AV_SelectableItem* FindHighlight(Point) const { return nullptr; }

protected:
    AV_Drag(AV_SelectableItem& leader, Point mouse);
    void Lift(AV_SelectableItem& item);

    AB_AlbumView& view() const { return leader_->view(); }
    AB_AlbumDoc& document() const;
    Point Travel(Point mouse) const; // In the scene.
    bool HasMoved() const { return moved_; }

    virtual void Show(Point travel) = 0;
    // One of these two ends a drag. All items are back in their places then.
    virtual void Land(Point mouse) = 0;
    virtual void Click() = 0; // It was no more than that.

    AV_Items lifted_;

private:
    const RC_Ptr<AV_SelectableItem> leader_;
    const Point start_;  // In the scene.
    bool moved_ = false; // Further than a hand trembles in a click.
    bool interrupted_ = false;
};

// Moves the selection to other places and other pages.
class AV_MoveDrag : public AV_Drag {
public:
    AV_MoveDrag(AV_SelectableItem& leader, const AV_Press& press);

    bool ScrollsAtEdge() const override { return true; }
    AV_SelectableItem* FindHighlight(Point mouse) const override;

protected:
    void Show(Point travel) override;
    void Land(Point mouse) override;
    void Click() override;

private:
    // Where the anchor of an item is while the mouse is at a point.
    Point DropPoint(const AV_SelectableItem& item, Point mouse) const;
    AV_SelectableItem* FindTarget(const AV_TransformableItem& item, Point mouse) const;
    // `joined` is what the leader has landed on, if the item goes there with it.
    void FollowTo(AV_Page& page, AV_TransformableItem& item, AV_SelectableItem* joined,
                  Point mouse);
    void LandOn(AV_TransformableItem& item, AV_SelectableItem& target, Point mouse);
    void RaiseLonePhoto();

    const AV_Press press_;
};

// Moves pages of the row to another place in the album.
class AV_PageDrag : public AV_MoveDrag {
public:
    using AV_MoveDrag::AV_MoveDrag;

protected:
    void Land(Point mouse) override;
};

// Scales or turns the selected items, each about its own middle.
class AV_HandleDrag : public AV_Drag {
public:
    // `handle` is the point that follows the mouse.
    AV_HandleDrag(AV_TransformableItem& leader, AV_DragMode mode, Point mouse, Point handle);

protected:
    void Show(Point travel) override;
    void Land(Point mouse) override;
    void Click() override;
    AV_DragMode mode() const { return mode_; }

private:
    struct Held {
        AV_TransformableItem* item; // One of the lifted.
        AV_SizeLimits limits;
        UT_Matrix shown;
    };
    const AV_DragMode mode_;
    const Point handle_; // In the scene.
    std::vector<Held> held_;
};

// The same from one of the two buttons that switch the handles. A click on it is a switch.
class AV_SwitchDrag : public AV_HandleDrag {
public:
    using AV_HandleDrag::AV_HandleDrag;

protected:
    void Click() override;
};
