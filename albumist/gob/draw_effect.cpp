#include "albumist/gob/draw_effect.h"

#include "albumist/foundation/exception.h"
#include "albumist/gob/drawable_gob.h"

void O_DrawEffect::GobChanged() {
    if (gob_)
        gob_->EdgesChanged();
}

RC_Ptr<O_DrawEffect> O_DrawEffect::CloneFor(O_DrawableGob* gob) const {
    RC_Ptr<O_DrawEffect> copy = Clone();
    copy->SetGob(gob);
    return copy;
}

O_ReshapeMapFuncBounds O_DrawEffect::GetReshapeMapBounds() const {
    return Drawable("Reshape bounds: draw effect has no gob.").GetShapeReshapeBounds();
}

const O_DrawableGob& O_DrawEffect::Drawable(const char* refusal) const {
    if (!gob_)
        ThrowGobError("%s", refusal);
    return *gob_;
}

void O_Paint::TellOwner() {
    if (owner_)
        owner_->GobChanged();
}
