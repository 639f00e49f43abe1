// A person's changes to a decorative effect. An effect file marks the layers that may be changed
// with "user layer" in their names; an album item keeps one description for each of them in its
// `lustra_info`. Descriptions are plain values, so a copy is all that undoing needs.
#pragma once

#include <vector>

#include "albumist/artwork/effects/particle_info.h"

struct L4A_LayerInfo {
    static L4A_LayerInfo FromScript(const ici::Value& structure);
    ici::Value ToScript() const;

    int user_layer_id = 0; // The layer's number in its file, from 1.
    int bias_option = 0;   // An LFX_Placement::Bias.
    double bias_strength = 0;
    double bias_strength_low = 0;
    double bias_strength_high = 0;
    double bias_direction = 0;
    double size1 = 0;
    double size2 = 0;
    double size1_ref = 0;
    double size2_ref = 0;
    bool selected = false; // It is the one that is edited.
};

struct L4A_EffectInfo {
    ici::Value ToScript() const;

    std::string file;
    L4A_LayerInfo layer = {};
    std::vector<PAR_ParticleInfo> particles = {};
};

using L4A_EffectInfoArray = std::vector<L4A_EffectInfo>;

// Null stands for no descriptions, both ways. Reading throws at a value of the wrong type.
L4A_EffectInfoArray L4A_ReadEffectInfoArray(const ici::Value& array);
ici::Value L4A_MakeEffectInfoScriptArray(const L4A_EffectInfoArray& infos);
// False when they are left over from another effect.
bool L4A_DescribesEffect(const L4A_EffectInfoArray& infos, std::string_view file);
