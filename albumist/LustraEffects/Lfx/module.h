// What the six kinds of effect have in common. A module is a row of a table: its name, a way to
// make its parameters, and its generator. An outline effect's generator changes the shape; a fill
// effect's writes the page text that decorates it.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "albumist/LustraEffects/Lfx/error_state.h"
#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"
#include "albumist/LustraEffects/Lfx/geometry/effort.h"
#include "albumist/LustraEffects/Lfx/text_buffer.h"

class LFX_RendrixGeneration;
class LFX_XmlReader;
class LFX_XmlWriter;

// Page text counts this many units to one of the outline.
constexpr double LFX_page_units = 100;

// Of a job, and the answer of a generator. A job that had nothing to generate ends as `running`,
// and one that never got its turn as `queued`.
enum class LFX_State { queued, running, done, failed, cancelled };

// Tells generators the size of pictures, in place of the composition library.
class LFX_ImageInfoInterface {
public:
    virtual ~LFX_ImageInfoInterface() = default;
    // Is called on the render thread, and returns when the answer is stored.
    virtual int QueryImage(const std::string& path) = 0;
    // In millimetres, as the composition library will draw the picture.
    virtual bool GetPhysicalSize(double& width, double& height) = 0;
    virtual bool GetPixelSize(double& width, double& height) = 0;
    virtual void OnImageInfo(double pixel_width, double pixel_height, double physical_width,
                             double physical_height, double modified) = 0;
    virtual void OnImageError(std::string_view text) = 0;
};

// In millimetres. Without an interface the composition library is asked.
std::optional<LFX_Vector> LFX_PictureSize(const std::string& path, LFX_ImageInfoInterface* images);

class LFX_EffectParams {
public:
    virtual ~LFX_EffectParams() = default;
    virtual std::unique_ptr<LFX_EffectParams> Clone() const = 0;
    // Reads what stands in the "effectparams" element that the reader has just started. Pictures
    // are looked for in the folder.
    virtual bool Read(LFX_XmlReader& reader, std::string_view folder) = 0;
    // Writes that element as the entry `index` of its layer.
    virtual void Write(LFX_XmlWriter& writer, int index) const = 0;
    // Round an edit that may be taken back.
    virtual void Save() {}
    virtual void Restore() {}

    int module_index = 0; // In the registry.
};

template <class Params>
class LFX_CopyableParams : public LFX_EffectParams {
public:
    static std::unique_ptr<LFX_EffectParams> Create() { return std::make_unique<Params>(); }
    std::unique_ptr<LFX_EffectParams> Clone() const override {
        return std::make_unique<Params>(static_cast<const Params&>(*this));
    }
};

// One layer on its way through its generators.
struct LFX_LayerWork {
    LFX_EdgeShape shape; // A copy of the outline's, which generators may change.
    LFX_ImageInfoInterface* images = nullptr;
    LFX_Progress progress = [](int, std::string_view) { return true; };
    RC_Ptr<LFX_Box> box = RC_Make<LFX_Box>(); // Round what is drawn.
    RC_Ptr<LFX_TextBuffer> text = nullptr;

    // Ends the generation and answers for the generator. A failure is raised.
    LFX_State TakeText(LFX_RendrixGeneration& generation);
    bool HasHeight() const; // Raises an error when the shape has none.
};

// The parameters are those that the same module's factory made.
using LFX_EffectGenerator = LFX_State (*)(const LFX_EffectParams& params, LFX_LayerWork& work);
using LFX_ModuleFactory = std::unique_ptr<LFX_EffectParams> (*)();

enum class LFX_ModuleKind { fill = 1, outline = 2 };

struct LFX_EffectModule {
    std::string_view name;
    LFX_ModuleKind kind;
    LFX_ModuleFactory create_params;
    LFX_EffectGenerator generate;
    LFX_ErrorRange errors = {};
};

// The texts from LFX_error_fill_module on, of which two name the module.
constexpr std::array<std::string_view, 13> LFX_FillEffectErrors(std::string_view general,
                                                                std::string_view too_small) {
    return {general,
            "General geometry error.",
            "General packing error.",
            "General Rendrix error.",
            "Error initialising Rendrix script.",
            "No graphics loaded.",
            "Bad reference height %f.",
            "Bad graphic index %d.",
            "Failed to pack.",
            too_small,
            "Degenerate circle created.",
            "Bad packing along outline.",
            "Bad interior packing."};
}

extern const LFX_EffectModule LFX_ParticleModule;
extern const LFX_EffectModule LFX_FillModule;
extern const LFX_EffectModule LFX_RippleModule;
extern const LFX_EffectModule LFX_KnotworkModule;
extern const LFX_EffectModule LFX_TransformModule;
extern const LFX_EffectModule LFX_ImageModule;

// Is told of changes, for whoever shows an effect while it is edited.
using LFX_NotifyFunc = void (*)(int what);
constexpr int LFX_outline_changed = -1;
constexpr int LFX_layers_changed = -2;

class LFX_ModuleRegistry {
public:
    // A module's index is its place in the list.
    void Load(std::span<const LFX_EffectModule* const> modules);
    void Clear() { modules_.clear(); }

    int GetModuleCount() const { return static_cast<int>(modules_.size()); }
    const LFX_EffectModule* GetModule(int index) const; // Null when there is none.
    std::string_view GetModuleName(int index) const;
    int FindModule(std::string_view name) const; // Without regard to case; -1 when there is none.
    std::unique_ptr<LFX_EffectParams> CreateEffectParameters(int index) const;

    void SetOutlineChangeHook(LFX_NotifyFunc hook) { hook_ = hook; }
    bool NotifyOutlineChanged(int what) const; // Whether there was a hook to call.

private:
    std::vector<const LFX_EffectModule*> modules_;
    LFX_NotifyFunc hook_ = nullptr;
};

LFX_ModuleRegistry& LFX_Modules();

// Parameters are plain members. These set one and tell the hook, if that is asked for: the first
// always, the second only of a new value.
template <class T>
void LFX_Store(T& member, const std::type_identity_t<T>& value, bool notify) {
    member = value;
    if (notify)
        LFX_Modules().NotifyOutlineChanged(LFX_layers_changed);
}

template <class T>
void LFX_Change(T& member, const std::type_identity_t<T>& value, bool notify) {
    if (member != value)
        LFX_Store(member, value, notify);
}
