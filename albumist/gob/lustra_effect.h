// A decorative effect: in place of the drawable stands what the effects engine makes of its edges.
// That takes long, so it is made when it is first written and kept while the drawable only moves.
//
// An effect may scatter pictures whose files have to be rendered first. Page text for the screen
// does not wait for them: it leaves them out, and is made again when they come. Any other waits.
#pragma once

#include <string>
#include <vector>

#include "albumist/gob/draw_effect.h"
#include "albumist/gob/services.h"
#include "platform/base/scoped_value.h"

// The structure in which a text keeps its effect.
ici::Root L4A_MakeLustraFileStruct(const std::string& file);
std::string L4A_ReadLustraFile(const ici::Value& structure);

class O_LustraEffect : public O_DrawEffect {
public:
    // In this scope page text is meant for the screen.
    [[nodiscard]] static platform::ScopedValue<bool> InAHurry();
    // In this scope the bounds hold all that was generated. Otherwise they are those of the shape,
    // so nothing on a page moves when it is drawn.
    [[nodiscard]] static platform::ScopedValue<bool> WithWholeBounds();
    // Those that were shown without this file look different now. False when there are none.
    static bool FileHasCome(const std::string& file);

    static RC_Ptr<O_LustraEffect> Create(std::string file);
    explicit O_LustraEffect(std::string file) : file_(std::move(file)) {}
    O_LustraEffect(const O_LustraEffect& other);
    ~O_LustraEffect() override;

    const std::string& file() const { return file_; }
    const RC_Ptr<const O_EffectLayers>& parameters() const { return layers_; }
    void SetParameters(RC_Ptr<const O_EffectLayers> layers);

    RC_Ptr<O_DrawEffect> Clone() const override { return RC_Make<O_LustraEffect>(*this); }
    size_t MemorySize() const override { return generated_ ? generated_->MemorySize() : 0; }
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
    mutable bool is_whole_ = true;
    // What its pictures on the screen lack, also when it has been made whole for a print since.
    mutable std::vector<std::string> lacking_files_;
};
