// What every program that works on albums starts first and ends last: the texts, the script
// interpreter with all natives, the album scripts, the preferences, the printer and the workers.
//
// The application object holds one, and so does a program without windows (unattended_album.h).
// Whoever holds it has a window host installed and an AlbumShell set before LoadPreferences.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_host.h"
#include "albumist/settings/printer/special_printer.h"
#include "albumist/shell/app_natives.h"

class BGD_Services;
class L4A_Lustrifier;

class AB_Core {
public:
    struct Options {
        std::string art_folder = {};   // Empty for the one beside the program's folder.
        std::string language_key = {}; // Such as "german"; empty for English.
        std::span<const std::string> arguments = {}; // What scripts see as `argv`.
        ScriptOutput script_output = ScriptOutput::dropped;
    };

    // Throws a CException when a part of the program is missing or damaged. The English texts are
    // loaded unless a language module is set already.
    explicit AB_Core(const Options& options);
    ~AB_Core();
    AB_Core(const AB_Core&) = delete;

    // Before the first album: the person's preferences (APP_Prefs::Load) and the themes.
    void LoadPreferences(int mode = 0);

    APP_Prefs& preferences() { return preferences_; }
    AB_SpecialPrinterPixie& printer() { return printer_; }
    PZ_Orchestrator& corrector() { return *corrector_; }
    bool AreWorkersQuiet() const;
    // For a caller that has the thread in place of a message loop. False when no message was there
    // and none can come; workers get a moment before the next call.
    bool HandleMessages() const;

private:
    // Ends the interpreter after everything that holds its values, also when starting fails.
    struct Scripts {
        explicit Scripts(const Options& options);
        ~Scripts();
    };
    class GobServices;

    Scripts scripts_;
    APP_Prefs preferences_;
    AB_SpecialPrinterPixie printer_;
    AppNativeContext native_context_;
    std::unique_ptr<BGD_Services> workers_;
    std::unique_ptr<L4A_Lustrifier> effects_;
    std::unique_ptr<PZ_Orchestrator> corrector_;
    std::unique_ptr<GobServices> gob_services_;
};

// For a module of the program's folder. It is English, since the texts may be what is missing.
std::string DescribeMissingResources(std::string_view module);
