#include "albumist/artwork/effects/particle_effect_delegate.h"

#include <cmath>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/particle_files.h"
#include "albumist/artwork/effects/particle_reach.h"

// Between a description and the engine's parameters of one layer.
namespace L4A_ParticleEffectHandler {
namespace {

// Particles are a fill effect, and a layer's fill effect is its first entry.
LFX_ParticleParams* GetLayer(const LFX_EffectDocument& document, int id) {
    if (id < 1 || id > document.GetLayerCount())
        return nullptr;
    const LFX_Layer* layer = document.GetLayerSet()->GetLayer(id - 1);
    return dynamic_cast<LFX_ParticleParams*>(layer->GetEffectParams(0));
}

void ReadLayer(const LFX_ParticleParams& params, L4A_EffectInfo& info) {
    L4A_LayerInfo& layer = info.layer;
    layer.size1 = layer.size1_ref = params.packing.min_size;
    layer.size2 = layer.size2_ref = params.packing.max_size;
    layer.bias_option = params.placement.bias;
    layer.bias_strength = params.placement.strength;
    layer.bias_strength_low = params.placement.low;
    layer.bias_strength_high = params.placement.high;
    layer.bias_direction = params.placement.direction_angle;
    for (const LFX_ParticleGraphic& graphic : params.graphics) {
        PAR_ParticleInfo particle;
        particle.particle_index = static_cast<int>(info.particles.size());
        particle.size = graphic.scale == 0 ? PAR_ParticleInfo::least_size : graphic.scale;
        particle.tilt = graphic.tilt.angle;
        particle.is_tilted = particle.tilt != 0;
        if (const auto* picture = graphic.image.GetPicture()) {
            const std::string& name = picture->stored_name();
            particle.particle_file_path =
                L4A_PathFromEffectsRoot(name.substr(name.starts_with('\\') ? 1 : 0));
        }
        info.particles.push_back(std::move(particle));
    }
}

// Without its file it draws nothing, rather than the engine's picture for what is missing.
void SetGraphicImage(LFX_ParticleGraphic& graphic, const PAR_ParticleInfo& particle) {
    if (PAR_ParticleFileExists(particle))
        graphic.image.Load(particle.GetFullPath());
    else
        graphic.image.SetPicture({});
}

void WriteParticle(const L4A_LayerInfo& layer, const PAR_ParticleInfo& particle,
                   LFX_ParticleParams& params) {
    if (particle.particle_index < 0 || particle.particle_index >= std::ssize(params.graphics))
        return;
    LFX_ParticleGraphic& graphic = params.graphics[size_t(particle.particle_index)];
    SetGraphicImage(graphic, particle);
    graphic.tilt.angle = particle.is_tilted ? particle.tilt : 0;
    graphic.scale = L4A_GetDrawnScale(layer, particle);
}

void WritePlacement(const L4A_LayerInfo& layer, LFX_ParticleParams& params) {
    params.placement.bias = layer.bias_option;
    params.placement.strength = layer.bias_strength;
    params.placement.direction_angle = layer.bias_direction;
}

void WriteLayer(const L4A_EffectInfo& info, LFX_ParticleParams& params) {
    WritePlacement(info.layer, params);
    for (const PAR_ParticleInfo& particle : info.particles)
        WriteParticle(info.layer, particle, params);
}

} // namespace
} // namespace L4A_ParticleEffectHandler

namespace handler = L4A_ParticleEffectHandler;

L4A_ParticleEffectDelegate::L4A_ParticleEffectDelegate()
    : document_(std::make_unique<LFX_EffectDocument>()) {}

L4A_ParticleEffectDelegate::~L4A_ParticleEffectDelegate() = default;

// ---- The file and its descriptions

bool L4A_ParticleEffectDelegate::LoadEffectFile(const std::string& name) {
    file_ = name;
    document_ = std::make_unique<LFX_EffectDocument>();
    TakeOver({});
    return !name.empty() && L4A_ReadEffectFile(name, *document_);
}

void L4A_ParticleEffectDelegate::TakeOver(L4A_EffectInfoArray infos) {
    infos_ = std::move(infos);
    const auto selected =
        std::ranges::find_if(infos_, [](const auto& info) { return info.layer.selected; });
    current_ = selected == infos_.end() ? 0 : size_t(selected - infos_.begin());
    SaveSnapshot();
}

void L4A_ParticleEffectDelegate::ReadUserLayers() {
    L4A_EffectInfoArray infos;
    for (int id = 1; id <= document_->GetLayerCount(); id++) {
        const std::string& name = document_->GetLayerSet()->GetLayer(id - 1)->name;
        if (name.find("user layer") == name.npos)
            continue;
        L4A_EffectInfo info{file_, {.user_layer_id = id, .selected = infos.empty()}};
        if (const LFX_ParticleParams* params = handler::GetLayer(*document_, id))
            handler::ReadLayer(*params, info);
        infos.push_back(std::move(info));
    }
    TakeOver(std::move(infos));
}

void L4A_ParticleEffectDelegate::ApplyEffectInfos(L4A_EffectInfoArray infos) {
    TakeOver(std::move(infos));
    for (const L4A_EffectInfo& info : infos_)
        if (LFX_ParticleParams* params = handler::GetLayer(*document_, info.layer.user_layer_id))
            handler::WriteLayer(info, *params);
}

const L4A_EffectInfo* L4A_ParticleEffectDelegate::GetCurrentInfo() const {
    return infos_.empty() ? nullptr : &infos_[current_];
}

// ---- Changes to the current layer

double L4A_ParticleEffectDelegate::GetBiasStrength() const {
    const L4A_LayerInfo& layer = infos_.at(current_).layer;
    const double range = layer.bias_strength_high - layer.bias_strength_low;
    return range > 0 ? (layer.bias_strength - layer.bias_strength_low) / range : 0;
}

void L4A_ParticleEffectDelegate::SetBiasStrength(double fraction) {
    L4A_LayerInfo& layer = current().layer;
    layer.bias_strength = std::lerp(layer.bias_strength_low, layer.bias_strength_high, fraction);
}

double L4A_ParticleEffectDelegate::GetSizeFactor() const {
    const std::vector<PAR_ParticleInfo>& particles = infos_.at(current_).particles;
    return particles.empty() ? PAR_ParticleInfo().size_factor : particles.front().size_factor;
}

void L4A_ParticleEffectDelegate::SetSizeFactor(double factor) {
    for (PAR_ParticleInfo& particle : current().particles)
        particle.size_factor = factor == 0 ? PAR_ParticleInfo::least_size_factor : factor;
}

bool L4A_ParticleEffectDelegate::ToggleParticleTilt(size_t index) {
    std::vector<PAR_ParticleInfo>& particles = current().particles;
    if (index >= particles.size() || particles[index].tilt == 0)
        return false;
    particles[index].is_tilted = !particles[index].is_tilted;
    return true;
}

bool L4A_ParticleEffectDelegate::ReplaceParticle(size_t index, const PAR_ParticleInfo& particle) {
    std::vector<PAR_ParticleInfo>& particles = current().particles;
    if (index >= particles.size())
        return false;
    particles[index].picture = particle.picture;
    particles[index].particle_file_path = particle.particle_file_path;
    return true;
}

void L4A_ParticleEffectDelegate::RestorePlacement() {
    L4A_EffectInfo& info = current();
    const L4A_EffectInfo& saved = saved_.at(current_);
    info.layer = saved.layer;
    for (size_t i = 0; i < info.particles.size(); i++)
        info.particles[i].size_factor = saved.particles[i].size_factor;
}
