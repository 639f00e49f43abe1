// The decorative-effects engine: an outline and an effect file in, page text out.
//
// An effect is a document of layers. Each layer reshapes the outline with its outline effects
// (Ripple, Transform) and then decorates it with one fill effect (Fill, Particle, Image, Knotwork).
// The render thread generates the layers; their text draws in a space in which the outline's
// longer side reaches from 0 to 100.
//
//     LFX_Library::Instance()->Initialise();
//     auto outline = RC_Make<LFX_Outline>();
//     outline->SetSource(LFX_Outline::stock, LFX_EdgeShape(edges), "shape");
//     outline->SetKind(LFX_Outline::stock);
//     LFX_EffectDocument document;
//     document.EnsureLayerSet();
//     document.ReadFile(path, picture_folder);
//     document.SetOutline(outline);
//     LFX_Library::Instance()->GetRenderThread().QueueGenerate(nullptr, document, LFX_all_layers,
//     done);
//     ... once `done` was called: document.GetLayerScript(LFX_all_layers)
//
// Nothing here throws. A failure is a false, null or failed answer, with its reason in
// LFX_Errors().
#pragma once

#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/LustraEffects/Lfx/error_state.h"
#include "albumist/LustraEffects/Lfx/library.h"
#include "albumist/LustraEffects/Lfx/outline.h"
#include "albumist/LustraEffects/Lfx/particle_params.h"
#include "albumist/LustraEffects/Lfx/render_thread.h"
