// Gobs on top of each other. The first child has a part of its own: all others are painted one over
// the next, and that is joined with the first by the group's operator. So under "over" it is the
// bottom, and under "in" and "out" the mask.
#pragma once

#include "albumist/gob/composite_gob.h"

class O_GroupGob : public O_CompositeGob {
public:
    enum class Operator { over, in, out, atop, exclusive_or, plusc, plusw, count };

    static RC_Ptr<O_GroupGob> Create() { return RC_Make<O_GroupGob>(); }
    // A group whose art settings say "complete" is an O_ArtGob.
    static RC_Ptr<O_GroupGob> FromScript(const ici::Value& structure, O_KitReader& reader);
    static Operator ParseOperator(const ici::Value& name); // NULL is "over".

    void SetOperator(const ici::Value& name);
    void AddChild(RC_Ptr<O_Gob> child);

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_GroupGob>(*this); }
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

protected:
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    template <class Measure>
    auto GatherBounds(const char* kind, Measure measure) const;

    Operator operator_ = Operator::over;
};
