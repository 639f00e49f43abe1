// Colours that change along a line, each pinned to a point on it.
//
// The page language blends two colours. With more, each neighbouring pair paints a band across the
// drawable; the bands are added up, and the sum is cut to the path.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "albumist/gob/colour.h"
#include "albumist/gob/geometry/reshape.h"
#include "albumist/gob/slot.h"

class O_GCCallCache;

class O_ColourBlend {
public:
    // At least two colours. When there are fewer points, the last one serves for the rest.
    static O_ColourBlend FromScript(const ici::Value& colours, const ici::Value& points);

    size_t size() const { return stops_.size(); }
    UT_Point position(size_t stop) const { return stops_[stop].point.GetPosition(); }

    void Transform(const UT_Matrix& matrix);
    void ApplyColourDiff(const O_ColourDiff& difference);
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules);
    void Reshape(double t);

    // The part of `bounds` that the colours `segment` and `segment` + 1 paint. The first and the
    // last band reach to the ends.
    std::optional<std::array<UT_Point, 4>> GetSegmentBand(size_t segment,
                                                          const UT_Rect& bounds) const;
    void EmitScript(O_GCCallCache& out, const O_Painting& painting) const;

private:
    struct Stop {
        O_LaboColour colour;
        O_ReshapeablePoint point;
    };

    O_ColourBlend() = default;
    void Straighten();
    void SetBlend(O_GCCallCache& out, size_t segment) const;

    std::vector<Stop> stops_;
};

// A fill or a stroke that paints with a blend.
template <class Paint>
class O_Blended : public Paint {
public:
    explicit O_Blended(O_ColourBlend blend) : blend_(std::move(blend)) {}

    void Transform(const UT_Matrix& matrix) override {
        blend_.Transform(matrix);
        Paint::Transform(matrix);
    }
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override {
        if (apply)
            blend_.ApplyColourDiff(difference);
    }
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override {
        blend_.PrepareReshape(rect, rules);
    }
    void Reshape(double t) override { blend_.Reshape(t); }

protected:
    const O_ColourBlend& blend() const { return blend_; }

private:
    O_ColourBlend blend_;
};
