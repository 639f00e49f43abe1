// What album scripts ask of the application (APP_...) and of its main window (MF_...).
#pragma once

#include <memory>
#include <string>
#include <string_view>

class AB_SpecialPrinterPixie;
class APP_Prefs;
class PZ_Orchestrator;
namespace platform {
class Resources;
}

struct AppNativeContext {
    APP_Prefs& preferences;
    AB_SpecialPrinterPixie& printer;
    std::shared_ptr<const platform::Resources> scripts;
    PZ_Orchestrator* corrector = nullptr;
};

// The context lives for as long as scripts run.
void RegisterAppNatives(const AppNativeContext& context);
