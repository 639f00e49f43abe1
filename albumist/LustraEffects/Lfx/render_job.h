// One piece of work for the render thread: generating the layers of a document, or rendering them,
// or any page text, through the composition library.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "albumist/LustraEffects/Lfx/module.h"
#include "albumist/LustraEffects/Lfx/picture.h"

class LFX_EffectDocument;
struct LFX_RenderJob;

enum class LFX_JobKind {
    picture = 1, // Becomes the picture of the layer, or of the whole effect.
    file,
    thumbnail,
    generate,
    script,
};

struct LFX_RenderParameters {
    std::string device = "memory_image";
    std::string file_name = {}; // Of a file job.
    // What the device of a script job is opened with. The rows of an RX_MemoryImage come back with
    // red and blue exchanged, as all of the engine's pictures have them.
    void* device_record = nullptr;
    LFX_Bounds area = {}; // In millimetres.
    double x_resolution = LFX_screen_resolution;
    double y_resolution = LFX_screen_resolution;
};

// Is called once for every job that was queued, on the render thread, with the state in which the
// job ends. The job does not touch its document afterwards. False turns the state into `cancelled`.
using LFX_JobCallback = std::function<bool(LFX_RenderJob& job, LFX_State state)>;

struct LFX_RenderJob {
    LFX_JobKind kind = LFX_JobKind::generate;
    LFX_EffectDocument* document = nullptr; // Nobody else may use it until the job has ended.
    int layer = -1;
    LFX_ImageInfoInterface* images = nullptr;
    LFX_RenderParameters parameters;
    bool draw_outline = false; // Under the layers: holes in red, boundaries in blue.
    RC_Ptr<LFX_TextBuffer> script;
    LFX_JobCallback callback;

    std::atomic<LFX_State> state = LFX_State::queued;
    std::atomic<int> progress = 0; // Percent of the whole job, and -1 after its end.
    int steps = 1;
    int steps_done = 0;
};

// These do a job's work on the calling thread. `progress` is told of the current step.
LFX_State LFX_GenerateLayers(LFX_RenderJob& job, const LFX_Progress& progress);
LFX_State LFX_Render(LFX_RenderJob& job, const LFX_Progress& progress);

// The text that a render job hands to the composition library, in pieces, so that the text of the
// layers is not copied. Empty when there is nothing to render.
std::vector<RC_Ptr<LFX_TextBuffer>> LFX_JobText(const LFX_RenderJob& job);
