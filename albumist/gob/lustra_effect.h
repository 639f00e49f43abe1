// A decorative effect: in place of the drawable stands what the effects engine makes of its edges.
// That takes long, so it is made when it is first written and kept while the drawable only moves.
#pragma once

#include <string>

#include "albumist/gob/draw_effect.h"
#include "albumist/gob/services.h"

class O_LustraEffect : public O_DrawEffect {
public:
    static RC_Ptr<O_LustraEffect> Create(std::string file);
    explicit O_LustraEffect(std::string file) : file_(std::move(file)) {}
    O_LustraEffect(const O_LustraEffect& other);

    const std::string& file() const { return file_; }
    const RC_Ptr<const O_EffectLayers>& parameters() const { return layers_; }
    void SetParameters(RC_Ptr<const O_EffectLayers> layers);

    RC_Ptr<O_DrawEffect> Clone() const override { return RC_Make<O_LustraEffect>(*this); }
    void Invalidate() override { generated_ = nullptr; }
    void Transform(const UT_Matrix& matrix) override;
    void Reshape(double) override { generated_ = nullptr; }
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

private:
    RC_Ptr<O_Gob> Generate() const;

    std::string file_;
    RC_Ptr<const O_EffectLayers> layers_;
    mutable RC_Ptr<O_Gob> generated_;
};
