// How the inside of a path is painted: in one colour, with a blend along a line, with a blend from
// each edge to the next, or with a tile of other artwork.
#pragma once

#include <vector>

#include "albumist/gob/colour_blend.h"
#include "albumist/gob/draw_effect.h"
#include "albumist/gob/tile_gob.h"

class O_Fill : public O_Paint {
public:
    enum class Rule { odd_even, nonzero_winding, winding_counting, count };

    // Its members stand in the structure of the drawable.
    static RC_Ptr<O_Fill> FromScript(const ici::Value& structure, O_KitReader& reader);

    void SetFillRule(Rule rule);
    virtual RC_Ptr<O_Fill> Clone() const = 0; // Without an owner.
    RC_Ptr<O_Fill> CloneFor(O_DrawEffect* owner) const;
    ici::Value DeepCopy() override { return Clone()->GetScriptObject(); }

    // A text of several runs is painted as it is put together, so this comes before the path.
    virtual void EmitStateForPath(O_GCCallCache&) const {}
    // The path in opaque black, by the rule of the fill if there is one.
    static void EmitMask(O_GCCallCache& out, O_Slot result, O_Slot path, const O_Fill* fill);

protected:
    void EmitRule(O_GCCallCache& out) const;

private:
    Rule rule_ = Rule::odd_even;
};

class O_FlatFill : public O_Fill {
public:
    static RC_Ptr<O_FlatFill> FromColour(const O_LaboColour& colour);
    explicit O_FlatFill(const O_LaboColour& colour) : colour_(colour) {}

    const O_LaboColour& colour() const { return colour_; }

    RC_Ptr<O_Fill> Clone() const override { return RC_Make<O_FlatFill>(*this); }
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void EmitStateForPath(O_GCCallCache& out) const override;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;

private:
    O_LaboColour colour_;
};

class O_LinearBlendFill : public O_Blended<O_Fill> {
public:
    using O_Blended::O_Blended;

    RC_Ptr<O_Fill> Clone() const override { return RC_Make<O_LinearBlendFill>(*this); }
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;
};

// Each edge has a colour, which blends into that of the next. One edge alone paints nothing.
class O_EdgeBlendFill : public O_Fill {
public:
    explicit O_EdgeBlendFill(std::vector<O_LaboColour> colours) : colours_(std::move(colours)) {}

    RC_Ptr<O_Fill> Clone() const override { return RC_Make<O_EdgeBlendFill>(*this); }
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;

private:
    std::vector<O_LaboColour> colours_;
};

// One tile lies in the middle of the drawable. Tiles grow with it, but do not turn.
class O_TilingFill : public O_Fill {
public:
    explicit O_TilingFill(RC_Ptr<O_TileGob> tile);
    O_TilingFill(const O_TilingFill& other);
    ~O_TilingFill() override;

    RC_Ptr<O_Fill> Clone() const override { return RC_Make<O_TilingFill>(*this); }
    size_t MemorySize() const override { return tile_->MemorySize(); }
    void Transform(const UT_Matrix& matrix) override;
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void ReportSpecialNodes(O_ArtGob& artwork, bool declare) override;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const override;

private:
    RC_Ptr<O_TileGob> tile_;
};
