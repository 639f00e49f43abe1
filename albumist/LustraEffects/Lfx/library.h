// The engine's one instance, which the program starts and ends on its own thread.
#pragma once

#include <string>
#include <string_view>

#include "albumist/LustraEffects/Lfx/module.h"
#include "albumist/LustraEffects/Lfx/render_thread.h"

struct LFX_Folders {
    std::string templates;
    std::string graphics; // Pictures of effects that are read without a folder of their own.
    std::string outlines;
    std::string effects;
};

class LFX_Library {
public:
    // Made on first use, and again after Shutdown.
    static LFX_Library* Instance();

    // Sets both roots to the current folder and loads the modules.
    void Initialise();
    // Stops the render thread, unloads the modules and deletes the instance.
    void Shutdown();
    bool initialised() const { return initialised_; }

    void SetResourceRoot(const std::string& root);
    void SetEffectRoot(const std::string& root);
    const LFX_Folders& folders() const { return folders_; }

    LFX_RenderThread& GetRenderThread(); // Starts it unless it runs.
    LFX_ModuleRegistry& GetModuleRegistry() { return modules_; }
    LFX_ErrorState& GetErrorState() { return errors_; }
    void SetProgressSink(platform::WindowHandle window, LFX_ProgressRecord* record);

private:
    LFX_Library() = default;

    LFX_ModuleRegistry& modules_ = LFX_Modules();
    LFX_ErrorState& errors_ = LFX_Errors();
    LFX_Folders folders_;
    LFX_RenderThread render_thread_;
    bool initialised_ = false;
};
