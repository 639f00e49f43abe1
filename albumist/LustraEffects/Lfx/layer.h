// The layers of an effect, from the bottom up. A layer holds its effects' parameters and what was
// generated and rendered from them, which stays until it is cleared.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "albumist/LustraEffects/Lfx/module.h"
#include "albumist/LustraEffects/Lfx/outline.h"
#include "albumist/LustraEffects/Lfx/picture.h"

// In place of a layer's index. LFX_current_layer is only for GetLayerPicture, SetLayerPicture,
// SetLayerText and SetLayerBox.
constexpr int LFX_all_layers = -1;
constexpr int LFX_current_layer = -2;

class LFX_Layer {
public:
    LFX_Layer() { params_.emplace_back(); }
    std::unique_ptr<LFX_Layer> Clone() const;

    // Entry 0 is the fill effect and may be null; the outline effects follow as they apply.
    int GetEffectParamsCount() const { return static_cast<int>(params_.size()); }
    LFX_EffectParams* GetEffectParams(int index) const;
    // A fill effect takes the place of the one before; an outline effect goes to the end.
    void AddEffectParams(std::unique_ptr<LFX_EffectParams> params);
    bool SelectParams(int index); // -1 selects the first that is not null.
    int CurrentParamsIndex() const { return current_params_; }
    void SaveParams();
    void RestoreParams();

    // Reads the "layer" element that the reader has just started.
    bool Read(LFX_XmlReader& reader, std::string_view folder);
    void Write(LFX_XmlWriter& writer, int position) const;

    int id = -1; // Its set counts from 1.
    std::string name = "layer-default";
    bool enabled = true;
    bool selected = false; // For whoever edits the effect; generating ignores it.
    RC_Ptr<LFX_Outline> outline;
    std::optional<LFX_RenderedImage> picture;
    RC_Ptr<LFX_TextBuffer> text;
    RC_Ptr<LFX_Box> box;

private:
    std::vector<std::unique_ptr<LFX_EffectParams>> params_;
    int current_params_ = -1;
};

class LFX_LayerSet {
public:
    std::unique_ptr<LFX_LayerSet> Clone() const;

    int GetLayerCount() const { return static_cast<int>(layers_.size()); }
    LFX_Layer* GetLayer(int index) const; // Null when there is none.
    int current_index() const { return current_; }
    LFX_Layer* SetCurrentIndex(int index);
    bool SelectLayer(int index, int params = -1);

    // The layer takes the next id and becomes the current one.
    LFX_Layer& AddLayer(std::unique_ptr<LFX_Layer> layer = std::make_unique<LFX_Layer>());
    void AppendFrom(const LFX_LayerSet& other);
    // `end` is included, and `to` is the layer before which the block is to stand.
    bool RemoveLayers(int start, int end);
    bool MoveLayers(int start, int end, int to);
    bool CopyLayers(int start, int end, int to);

    void SetOutline(RC_Ptr<LFX_Outline> outline);
    const RC_Ptr<LFX_Outline>& GetOutline() const { return outline_; }
    // What a layer decorates: the current shape of its own outline, or else of the set's.
    const LFX_EdgeShape* GetLayerShape(int index) const;

    // Here LFX_all_layers is the picture of the whole effect.
    bool SetLayerPicture(int index, std::optional<LFX_RenderedImage> picture);
    const LFX_RenderedImage* GetLayerPicture(int index) const;
    // Null also clears the pictures that showed it.
    bool SetLayerText(int index, const RC_Ptr<LFX_TextBuffer>& text);
    bool SetLayerBox(int index, const RC_Ptr<LFX_Box>& box);
    // For LFX_all_layers the text that draws each enabled layer over those before it.
    RC_Ptr<LFX_TextBuffer> GetLayerScript(int index) const;

private:
    LFX_Layer* FindLayer(int index) const {
        return GetLayer(index == LFX_current_layer ? current_ : index);
    }
    bool IsBlock(int start, int end, int to) const;
    template <class Result>
    bool SetResult(int index, RC_Ptr<Result> LFX_Layer::*member, const RC_Ptr<Result>& result);

    std::vector<std::unique_ptr<LFX_Layer>> layers_;
    int current_ = -1;
    int next_id_ = 1;
    RC_Ptr<LFX_Outline> outline_;
    std::optional<LFX_RenderedImage> picture_;
};
