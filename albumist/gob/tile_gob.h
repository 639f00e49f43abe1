// The artwork that a tiling fill repeats. It has no parent: it tells its fill of changes.
#pragma once

#include "albumist/gob/composite_gob.h"

class O_Paint;

class O_TileGob : public O_CompositeGob {
public:
    static RC_Ptr<O_TileGob> FromScript(const ici::Value& artwork, O_KitReader& reader);

    void SetOwner(O_Paint* fill) { owner_ = fill; }
    RC_Ptr<O_TileGob> CloneForOwner(O_Paint* fill) const;
    void TransformForOwner(const UT_Matrix& matrix);

    RC_Ptr<O_Gob> Clone() const override { return CloneForOwner(nullptr); }
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    void Invalidate() override;
    void ChildChanged(const UT_Matrix& matrix) override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

protected:
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    void TellOwner();

    O_Paint* owner_ = nullptr;
};
