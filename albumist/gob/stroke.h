// How the line of a path is painted: in one colour, with a blend along a straight line, or with a
// blend from the middle of the line to its two borders. A stroke reaches beyond its path, so it
// also says what the drawable's bounds are.
#pragma once

#include <vector>

#include "albumist/gob/colour_blend.h"
#include "albumist/gob/draw_effect.h"
#include "albumist/gob/edge.h"

class O_Stroke : public O_Paint {
public:
    enum class Cap { round, butt, projected, count };
    enum class Join { round, miter, bevel, count };

    // Its members stand in the structure of the drawable.
    static RC_Ptr<O_Stroke> FromScript(const ici::Value& structure, O_KitReader& reader);

    virtual RC_Ptr<O_Stroke> Clone() const = 0; // Without an owner.
    RC_Ptr<O_Stroke> CloneFor(O_DrawEffect* owner) const;
    ici::Value DeepCopy() override { return Clone()->GetScriptObject(); }

    void Transform(const UT_Matrix& matrix) override;
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const;
    O_ReshapeMapFuncBounds GetReshapeMapBounds() const;
    // The line in opaque black and without dashes.
    void EmitMask(O_GCCallCache& out, O_Slot result, O_Slot path) const;

protected:
    double width() const { return width_; }
    void EmitLineSettings(O_GCCallCache& out, bool dashed = true) const;

private:
    void ReadLineSettings(const ici::Value& structure, O_KitReader& reader);
    const O_DrawableGob& Drawable(const char* question) const;
    double Reach() const;
    std::optional<UT_Rect> GetMiteredBounds(const O_DrawableGob& drawable,
                                            const UT_Matrix& matrix) const;

    double width_ = 0;
    Cap cap_ = Cap::round;
    Join join_ = Join::round;
    double miter_limit_ = 0;
    std::vector<double> dash_; // Where it starts, then lengths on and off.
};

class O_FlatStroke : public O_Stroke {
public:
    explicit O_FlatStroke(const O_LaboColour& colour) : colour_(colour) {}

    RC_Ptr<O_Stroke> Clone() const override { return RC_Make<O_FlatStroke>(*this); }
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;

private:
    O_LaboColour colour_;
};

class O_LinearBlendStroke : public O_Blended<O_Stroke> {
public:
    using O_Blended::O_Blended;

    RC_Ptr<O_Stroke> Clone() const override { return RC_Make<O_LinearBlendStroke>(*this); }
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;
};

class O_EdgeBlendStroke : public O_Stroke {
public:
    O_EdgeBlendStroke(const O_LaboColour& middle, const O_LaboColour& border)
        : middle_(middle), border_(border) {}

    RC_Ptr<O_Stroke> Clone() const override { return RC_Make<O_EdgeBlendStroke>(*this); }
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;

private:
    O_LaboColour middle_;
    O_LaboColour border_;
};
