#include "albumist/LustraEffects/Lfx/layer.h"

namespace {

void NotifyLayersChanged() {
    LFX_Modules().NotifyOutlineChanged(LFX_layers_changed);
}

// Whether a statement sets the variable; the name of a picture may hold the same letters.
bool SetsBackground(std::string_view text) {
    return text.starts_with("back=") || text.starts_with("auto back=") ||
           text.find("\nback=") != text.npos || text.find("\nauto back=") != text.npos;
}

} // namespace

std::unique_ptr<LFX_Layer> LFX_Layer::Clone() const {
    auto copy = std::make_unique<LFX_Layer>();
    copy->id = id;
    copy->name = name;
    copy->enabled = enabled;
    copy->selected = selected;
    copy->outline = outline;
    copy->picture = picture;
    copy->text = text;
    copy->box = box;
    copy->params_.clear();
    for (const auto& params : params_)
        copy->params_.push_back(params ? params->Clone() : nullptr);
    copy->current_params_ = current_params_;
    return copy;
}

LFX_EffectParams* LFX_Layer::GetEffectParams(int index) const {
    return index >= 0 && index < GetEffectParamsCount() ? params_[index].get() : nullptr;
}

void LFX_Layer::AddEffectParams(std::unique_ptr<LFX_EffectParams> params) {
    const LFX_EffectModule* module = LFX_Modules().GetModule(params->module_index);
    if (module && module->kind == LFX_ModuleKind::fill)
        params_[0] = std::move(params);
    else
        params_.push_back(std::move(params));
}

bool LFX_Layer::SelectParams(int index) {
    if (index == -1)
        index = params_[0] ? 0 : 1;
    if (!GetEffectParams(index))
        return false;
    current_params_ = index;
    return true;
}

void LFX_Layer::SaveParams() {
    for (const auto& params : params_)
        if (params)
            params->Save();
}

void LFX_Layer::RestoreParams() {
    for (const auto& params : params_)
        if (params)
            params->Restore();
}

std::unique_ptr<LFX_LayerSet> LFX_LayerSet::Clone() const {
    auto copy = std::make_unique<LFX_LayerSet>();
    for (const auto& layer : layers_)
        copy->layers_.push_back(layer->Clone());
    copy->SetOutline(outline_);
    copy->current_ = current_;
    copy->next_id_ = next_id_;
    copy->picture_ = picture_;
    return copy;
}

LFX_Layer* LFX_LayerSet::GetLayer(int index) const {
    return index >= 0 && index < GetLayerCount() ? layers_[index].get() : nullptr;
}

LFX_Layer* LFX_LayerSet::SetCurrentIndex(int index) {
    LFX_Layer* layer = GetLayer(index);
    if (layer)
        current_ = index;
    return layer;
}

bool LFX_LayerSet::SelectLayer(int index, int params) {
    LFX_Layer* layer = GetLayer(index);
    if (!layer || (params != -1 && !layer->SelectParams(params)))
        return false;
    current_ = index;
    return true;
}

LFX_Layer& LFX_LayerSet::AddLayer(std::unique_ptr<LFX_Layer> layer) {
    layer->id = next_id_++;
    current_ = GetLayerCount();
    LFX_Layer& added = *layers_.emplace_back(std::move(layer));
    NotifyLayersChanged();
    return added;
}

void LFX_LayerSet::AppendFrom(const LFX_LayerSet& other) {
    // Counted first, because the other set may be this one.
    for (int index = 0, count = other.GetLayerCount(); index < count; index++)
        AddLayer(other.layers_[index]->Clone());
}

bool LFX_LayerSet::RemoveLayers(int start, int end) {
    if (!GetLayer(start) || end < start)
        return false;
    end = std::min(end, GetLayerCount() - 1);
    layers_.erase(layers_.begin() + start, layers_.begin() + end + 1);
    if (current_ > end)
        current_ -= end - start + 1;
    else if (current_ >= start && layers_.empty())
        current_ = -1;
    else if (current_ >= start)
        current_ = start < GetLayerCount() ? start : 0;
    NotifyLayersChanged();
    return true;
}

bool LFX_LayerSet::IsBlock(int start, int end, int to) const {
    return GetLayer(start) && GetLayer(end) && start <= end && to >= 0 && to <= GetLayerCount();
}

bool LFX_LayerSet::MoveLayers(int start, int end, int to) {
    if (!IsBlock(start, end, to) || (start <= to && to <= end))
        return false;
    const LFX_Layer* current = GetLayer(current_);
    const auto first = layers_.begin();
    if (to < start)
        std::rotate(first + to, first + start, first + end + 1);
    else
        std::rotate(first + start, first + end + 1, first + to);
    for (int index = 0; index < GetLayerCount(); index++)
        if (layers_[index].get() == current)
            current_ = index;
    NotifyLayersChanged();
    return true;
}

bool LFX_LayerSet::CopyLayers(int start, int end, int to) {
    if (!IsBlock(start, end, to) || (start < to && to <= end))
        return false;
    std::vector<std::unique_ptr<LFX_Layer>> copies;
    for (int index = start; index <= end; index++)
        copies.push_back(layers_[index]->Clone());
    layers_.insert(layers_.begin() + to, std::move_iterator(copies.begin()),
                   std::move_iterator(copies.end()));
    NotifyLayersChanged();
    return true;
}

void LFX_LayerSet::SetOutline(RC_Ptr<LFX_Outline> outline) {
    outline_ = std::move(outline);
    for (const auto& layer : layers_)
        layer->outline = outline_;
}

const LFX_EdgeShape* LFX_LayerSet::GetLayerShape(int index) const {
    const LFX_Layer* layer = GetLayer(index);
    if (!layer)
        return nullptr;
    const RC_Ptr<LFX_Outline>& outline = layer->outline ? layer->outline : outline_;
    return outline ? outline->GetCurrentShape() : nullptr;
}

bool LFX_LayerSet::SetLayerPicture(int index, std::optional<LFX_RenderedImage> picture) {
    LFX_Layer* layer = FindLayer(index);
    if (!layer && index != LFX_all_layers)
        return false;
    (layer ? layer->picture : picture_) = std::move(picture);
    return true;
}

const LFX_RenderedImage* LFX_LayerSet::GetLayerPicture(int index) const {
    const LFX_Layer* layer = FindLayer(index);
    if (!layer && index != LFX_all_layers)
        return nullptr;
    const std::optional<LFX_RenderedImage>& picture = layer ? layer->picture : picture_;
    return picture ? &*picture : nullptr;
}

template <class Result>
bool LFX_LayerSet::SetResult(int index, RC_Ptr<Result> LFX_Layer::*member,
                             const RC_Ptr<Result>& result) {
    const auto set = [&](LFX_Layer& layer) {
        layer.*member = result;
        if (!result) {
            layer.picture.reset();
            picture_.reset();
        }
    };
    if (index == LFX_all_layers) {
        for (const auto& layer : layers_)
            set(*layer);
        return true;
    }
    LFX_Layer* layer = FindLayer(index);
    if (layer)
        set(*layer);
    return layer != nullptr;
}

bool LFX_LayerSet::SetLayerText(int index, const RC_Ptr<LFX_TextBuffer>& text) {
    return SetResult(index, &LFX_Layer::text, text);
}

bool LFX_LayerSet::SetLayerBox(int index, const RC_Ptr<LFX_Box>& box) {
    return SetResult(index, &LFX_Layer::box, box);
}

RC_Ptr<LFX_TextBuffer> LFX_LayerSet::GetLayerScript(int index) const {
    if (index != LFX_all_layers)
        return GetLayer(index) ? GetLayer(index)->text : nullptr;

    const std::string result(LFX_layer_result);
    auto script = RC_Make<LFX_TextBuffer>();
    std::string& text = script->text;
    int drawn = 0;
    for (const auto& layer : layers_) {
        if (!layer->enabled || !layer->text)
            continue;
        text += layer->text->text;
        if (layer->text->text.find(result + "=") != text.npos)
            text += LFX_LayerResult(drawn++) + "=" + result + ";\n";
    }
    if (drawn == 0)
        return script;
    for (int upper = 1; upper < drawn; upper++)
        text += LFX_LayerResult(upper) + "=" +
                LFX_Over(LFX_LayerResult(upper), LFX_LayerResult(upper - 1)) + ";\n";
    const std::string top = LFX_LayerResult(drawn - 1);
    text += result + "=" + (SetsBackground(text) ? LFX_Over(top, "back") : top) + ";\n";
    script->name = result;
    return script;
}
