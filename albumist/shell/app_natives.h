// What album scripts ask of the application (APP_...) and of its main window (MF_...).
#pragma once

#include <memory>
#include <string>
#include <string_view>

class AB_SpecialPrinterPixie;
class APP_Prefs;
namespace platform {
class Resources;
}

// The service that corrects photos automatically. Without one, photos stay as they are.
class PhotoCorrector {
public:
    virtual ~PhotoCorrector() = default;
    virtual void ConsiderPath(std::string_view path, int modified) = 0;
    virtual void ForgetPath(std::string_view path, int modified) = 0;
    virtual std::string GetAdjustment(std::string_view path) = 0; // A colour table, or nothing.
    virtual bool IsExif22(std::string_view path) = 0;
};

struct AppNativeContext {
    APP_Prefs& preferences;
    AB_SpecialPrinterPixie& printer;
    std::shared_ptr<const platform::Resources> scripts;
    PhotoCorrector* corrector = nullptr;
};

// The context lives for as long as scripts run.
void RegisterAppNatives(const AppNativeContext& context);
