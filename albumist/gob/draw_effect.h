// How the path of a drawable gob becomes a drawing: by fill and stroke (fill_stroke_effect.h) or by
// the effects engine (lustra_effect.h).
#pragma once

#include "albumist/gob/gob.h"

class O_DrawableGob;

// What moves, changes colour and is reshaped along with a drawable: its effect, and the fill and
// the stroke in that. Each takes part in what concerns it.
class O_DrawablePart : public ICI_Handle {
public:
    virtual void Transform(const UT_Matrix&) {}
    virtual void ApplyColourDiff(const O_ColourDiff&, bool /*apply*/) {}
    virtual void PrepareReshape(const UT_Rect&, O_ReshapeRules) {}
    virtual void Reshape(double /*t*/) {}
    virtual void ReportSpecialNodes(O_ArtGob&, bool /*declare*/) {}
};

class O_DrawEffect : public O_DrawablePart {
public:
    O_DrawableGob* gob() const { return gob_; }
    void SetGob(O_DrawableGob* gob) { gob_ = gob; }
    void GobChanged(); // Tells the drawable that it looks different now.

    virtual RC_Ptr<O_DrawEffect> Clone() const = 0; // Without a drawable.
    RC_Ptr<O_DrawEffect> CloneFor(O_DrawableGob* gob) const;
    ici::Value DeepCopy() override { return Clone()->GetScriptObject(); }

    virtual void Invalidate() {} // The path has changed.
    virtual UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const = 0;
    virtual O_ReshapeMapFuncBounds GetReshapeMapBounds() const;
    virtual void EmitScript(O_GCCallCache& out, O_Slot slot) const = 0;

protected:
    O_DrawEffect() = default;
    O_DrawEffect(const O_DrawEffect&) : O_DrawablePart() {}
    // `refusal` is the error when there is none.
    const O_DrawableGob& Drawable(const char* refusal) const;

private:
    O_DrawableGob* gob_ = nullptr;
};

// A fill or a stroke.
class O_Paint : public O_DrawablePart {
public:
    O_DrawEffect* owner() const { return owner_; }
    void SetOwner(O_DrawEffect* owner) { owner_ = owner; }
    void TellOwner(); // That it looks different now.

    virtual void EmitScript(O_GCCallCache& out, const O_Painting& painting) const = 0;

protected:
    O_Paint() = default;
    O_Paint(const O_Paint&) : O_DrawablePart() {}

private:
    O_DrawEffect* owner_ = nullptr;
};
