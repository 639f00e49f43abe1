#include "albumist/LustraEffects/Lfx/library.h"

namespace {

constexpr const LFX_EffectModule* module_list[] = {
    &LFX_ParticleModule, &LFX_FillModule,      &LFX_RippleModule,
    &LFX_KnotworkModule, &LFX_TransformModule, &LFX_ImageModule,
};

std::unique_ptr<LFX_Library>& LibraryHolder() {
    // What is made first ends last, and the render thread uses these two until it is stopped.
    LFX_Modules();
    LFX_Errors();
    static std::unique_ptr<LFX_Library> library;
    return library;
}

} // namespace

LFX_Library* LFX_Library::Instance() {
    std::unique_ptr<LFX_Library>& library = LibraryHolder();
    if (!library)
        library.reset(new LFX_Library);
    return library.get();
}

void LFX_Library::Initialise() {
    SetResourceRoot(".");
    SetEffectRoot(".");
    if (!initialised_)
        modules_.Load(module_list);
    initialised_ = true;
}

void LFX_Library::Shutdown() {
    render_thread_.Stop();
    modules_.Clear();
    LibraryHolder().reset();
}

void LFX_Library::SetResourceRoot(const std::string& root) {
    folders_.templates = root + "\\Template";
    folders_.graphics = root + "\\Graphic";
    folders_.outlines = root + "\\Outline";
}

void LFX_Library::SetEffectRoot(const std::string& root) {
    folders_.effects = root + "\\Effect";
}

LFX_RenderThread& LFX_Library::GetRenderThread() {
    render_thread_.Start();
    return render_thread_;
}

void LFX_Library::SetProgressSink(platform::WindowHandle window, LFX_ProgressRecord* record) {
    render_thread_.SetProgressSink(window, record);
}
