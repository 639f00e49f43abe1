// A filter over one child: the child is written as usual, and then a line that replaces its drawing
// by the filtered one. The kinds are in blur_adjustments.h and colour_adjustments.h.
#pragma once

#include "albumist/gob/composite_gob.h"

class O_AdjustmentGob : public O_CompositeGob {
public:
    static RC_Ptr<O_AdjustmentGob> FromScript(const ici::Value& structure, O_KitReader& reader);

    void SetChild(RC_Ptr<O_Gob> child);

    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

protected:
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;
    // The page language refuses a filter of no radius, or of no channels.
    virtual bool DoesNothing() const { return false; }
    // Filters the drawing in the slot.
    virtual void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const = 0;
};
