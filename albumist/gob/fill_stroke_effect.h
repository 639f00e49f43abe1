// The usual way to paint a path: a fill for its inside, a stroke for its line, or both.
#pragma once

#include "albumist/gob/fill.h"
#include "albumist/gob/stroke.h"

class O_FillStrokeEffect : public O_DrawEffect {
public:
    // Which of the two lies on top. The last two also cut away what lies beneath it, which matters
    // where it is not opaque.
    enum class Mode { stroke_over, fill_over, clip_stroke, clip_fill, count };

    static RC_Ptr<O_FillStrokeEffect> Create() { return RC_Make<O_FillStrokeEffect>(); }
    static RC_Ptr<O_FillStrokeEffect> FromScript(const ici::Value& structure, O_KitReader& reader);
    O_FillStrokeEffect() = default;
    O_FillStrokeEffect(const O_FillStrokeEffect& other);
    ~O_FillStrokeEffect() override;

    const O_Fill* fill() const { return fill_.get(); }
    // Of a fill or a stroke that another effect uses, a copy is taken.
    void SetFill(RC_Ptr<O_Fill> fill);
    void SetStroke(RC_Ptr<O_Stroke> stroke);

    RC_Ptr<O_DrawEffect> Clone() const override { return RC_Make<O_FillStrokeEffect>(*this); }
    size_t MemorySize() const override { return sizeof(*this) + (fill_ ? fill_->MemorySize() : 0); }
    void Transform(const UT_Matrix& matrix) override;
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply) override;
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;
    void ReportSpecialNodes(O_ArtGob& artwork, bool declare) override;
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    O_ReshapeMapFuncBounds GetReshapeMapBounds() const override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

private:
    template <class Paint>
    void Replace(RC_Ptr<Paint>& held, RC_Ptr<Paint> paint);
    template <class Act>
    void ForEachPaint(Act act);
    void EmitCombination(O_GCCallCache& out, O_Slot slot) const;

    RC_Ptr<O_Fill> fill_;
    RC_Ptr<O_Stroke> stroke_;
    Mode mode_ = Mode::stroke_over;
};
