// A gob that has a path: a shape or a text. How the path is painted is the business of its draw
// effect (draw_effect.h). Without one it draws nothing, but still has its bounds.
#pragma once

#include <span>
#include <string>

#include "albumist/gob/draw_effect.h"
#include "albumist/gob/edge.h"
#include "albumist/gob/gob.h"

class O_EffectLayers;
class O_LustraEffect;

class O_DrawableGob : public O_Gob {
public:
    ~O_DrawableGob() override;

    O_DrawEffect* GetDrawEffect() const { return effect_.get(); }
    // An effect serves one drawable: of one that is in use, a copy is taken.
    void SetDrawEffect(RC_Ptr<O_DrawEffect> effect);
    // The picture is stale, but what the effect has made of the path is not.
    void EdgesChanged() { O_Gob::Invalidate(); }

    // Of the bare path.
    virtual UT_Rect GetShapeBounds(const UT_Matrix& matrix) const = 0;
    O_ReshapeMapFuncBounds GetShapeReshapeBounds() const { return O_Gob::GetReshapeMapBounds(); }
    virtual std::span<const O_Edge> GetEdges() const = 0; // They last until the next change.
    std::span<const O_Edge> GetEdgesOrNone() const;       // None in place of a failure.
    virtual int CountLines() const { return 0; }
    virtual double GetTurn() const { return 0; }         // Of a text's lines, in radians.
    virtual double GetBaselineSpan() const { return 0; } // From a text's first line to its last.
    // Leaves the path in the slot. False, and nothing written, when there is none.
    virtual bool EmitPath(O_GCCallCache& out, O_Slot slot) const = 0;

    // A decorative effect in place of fill and stroke.
    void SetLustraEffect(std::string file);
    void SetLustraParameters(RC_Ptr<const O_EffectLayers> layers);
    RC_Ptr<const O_EffectLayers> GetLustraParameters() const;

    size_t MemorySize() const override;
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    O_ReshapeMapFuncBounds GetReshapeMapBounds() const override;
    void ReportSpecialNodes(O_ArtGob& artwork, bool declare) override;
    void Invalidate() override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

protected:
    O_DrawableGob() = default;
    O_DrawableGob(const O_DrawableGob& other);

    void ReadDrawEffect(const ici::Value& structure, O_KitReader& reader);

    // These reach the effect; each kind adds its own path.
    void Transform(const UT_Matrix& matrix) override;
    void ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) override;
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;

private:
    O_LustraEffect& LustraEffect() const;

    RC_Ptr<O_DrawEffect> effect_;
};
