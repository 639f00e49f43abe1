// Everything in an album view that answers the mouse. Items are no windows: each owns a few nodes
// of the view's scene and is the user data of the topmost, so that a hit test leads back to it.
//
// Points are in the view's client area, `keys` are MK_ bits.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "albumist/foundation/reference.h"
#include "platform/draw/geometry.h"

struct vwd_context;
struct vwd_node;
class AV_ControlManager;

// All user data below the root of a view points to one of these.
class AV_VWDNodeExtra {
public:
    virtual ~AV_VWDNodeExtra() = default;
};

enum class AV_DragKind { none, photo, text_or_art };
enum class AV_Highlight { this_item, nothing, look_below };

class AV_ClickableItem : public AV_VWDNodeExtra, public RC_Base {
public:
    using Point = platform::Point;

    // A hit test finds the whole of it. What is not drawn at a point is not there for the mouse.
    virtual bool IsDrawnAt(Point) const { return true; }

    // These three answer true when the items below are not to be asked.
    virtual bool OnLButtonDown(uint32_t /*keys*/, Point) { return false; }
    virtual bool OnLButtonDblClk(uint32_t /*keys*/, Point) { return false; }
    virtual bool OnContextMenu(Point) { return false; }

    // While nothing is dragged.
    virtual void OnMouseMove(Point) {}
    virtual void OnMouseLeave() {}

    virtual uint32_t GetHelpContext() const { return 0; }
    virtual unsigned GetToolTipId() const { return 0; }
    virtual std::optional<std::string> GetToolTipText() const { return {}; }
    // Whether it gets an outline when the mouse is on it, with something dragged or without.
    virtual AV_Highlight QueryHighlight(AV_DragKind) const { return AV_Highlight::nothing; }
    // The handles that it has, or is one of.
    virtual AV_ControlManager* GetControlManager() const { return nullptr; }
};

// The frontmost first.
using AV_HitItems = std::vector<RC_Ptr<AV_ClickableItem>>;

// The nearest item above a node; null without one.
AV_ClickableItem* AV_FindClickableItem(vwd_context* context, vwd_node* node);
