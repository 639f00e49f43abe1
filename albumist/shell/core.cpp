#include "albumist/shell/core.h"

#include <thread>

#include "albumist/artwork/effects/lustrifier.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/document_natives.h"
#include "albumist/document/layout_natives.h"
#include "albumist/export/frame_maker.h"
#include "albumist/foundation/natives.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/natives.h"
#include "albumist/gob/render/services.h"
#include "albumist/gob/services.h"
#include "albumist/gob/typeset/natives.h"
#include "albumist/gob/typeset/typeset.h"
#include "albumist/photoedit/correction/orchestrator.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/data_files.h"
#include "albumist/shell/version.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

namespace {

std::shared_ptr<const platform::Resources> LoadResourcesOfProgram(std::string_view module) {
    std::error_code error;
    auto resources = platform::Resources::Load(platform::FindModule(module), error);
    if (!resources)
        throw platform::CException(DescribeMissingResources(module));
    return resources;
}

std::string KeyOfPreferences() {
    const ProgramVersion version = GetProgramVersion();
    return APP_Prefs::RegistryKey(version[0], version[1]);
}

// Until a person says otherwise, a theme looks like its picture and undoes none of their work.
void SetFirstThemeChoices(APP_Prefs& preferences) {
    for (const std::string_view key : {"affect_photo_layout", "preserve_manual_changes"})
        if (int stored = 0; !preferences.GetInt(key, stored))
            preferences.SetBool(key, true);
}

} // namespace

std::string DescribeMissingResources(std::string_view module) {
    const std::string name(module.substr(0, module.rfind('.')));
    return "Couldn't load resource library: " +
           platform::DisplayPath(platform::GetProgramFolder() + name + ".res") +
           "\n\nInstall Albumist again.";
}

AB_Core::Scripts::Scripts(const Options& options) {
    if (!platform::GetResourceModule())
        platform::SetResourceModule(LoadResourcesOfProgram("Albumist_9.dll"));
    SetMiscNativesInstance(platform::GetResourceModule());
    LoadExceptionFormats();
    StartScripting(options.arguments, options.script_output);
    Typeset_Init();
    O_GetServices().language_key = options.language_key;
    ASG_SetDataFiles({ASG_GetDataFiles().folder, options.language_key});
}

AB_Core::Scripts::~Scripts() {
    ASG_FreeStaticData();
    StopScripting();
    Typeset_Term();
}

static void TellAlbumOfCorrections() {
    if (AB_AlbumDoc* document = GetActiveAlbumDoc())
        document->CorrectionsHaveArrived();
}

// Connects the graphic objects with the open album.
class AB_Core::GobServices : public O_RenderErrorListener {
public:
    GobServices() { O_GetServices().albums = this; }
    ~GobServices() override { O_GetServices().albums = nullptr; }

    void RenderError(int32_t root, std::string_view text) override {
        if (AB_AlbumDoc* document = GetActiveAlbumDoc())
            document->RenderError(root, text);
    }
};

AB_Core::AB_Core(const Options& options)
    : scripts_(options), preferences_(KeyOfPreferences()),
      native_context_{preferences_, printer_, LoadResourcesOfProgram("AlbumScripts.dll")} {
    RegisterAppNatives(native_context_);
    RegisterDocumentNatives();
    RegisterUtilityNatives();
    RegisterMiscNatives();
    EWFM_RegisterScriptFunctions();
    RegisterLayoutNatives(preferences_);
    O_RegisterScriptFunctions();
    Typeset_RegisterScriptFunctions();
    effects_ = std::make_unique<L4A_Lustrifier>();

    RunScriptResource("ici/init.ici", native_context_.scripts.get());
    script::call("ART_cache_init",
                 options.art_folder.empty() ? nullptr : options.art_folder.c_str());

    if (!printer_.Initialise() || !ASG_InitDependencyGraph())
        ThrowAppError("The settings of albums are damaged.");
    workers_ = std::make_unique<BGD_Services>();
    corrector_ = std::make_unique<PZ_Orchestrator>([this] { return printer_.GetExtMediaType(); },
                                                   TellAlbumOfCorrections);
    corrector_->LoadCorrectionLibrary(platform::GetProgramFolder() + "lumafix.dll");
    native_context_.corrector = corrector_.get();
    gob_services_ = std::make_unique<GobServices>();
}

AB_Core::~AB_Core() {
    try {
        script::call("ART_kill_loaded_art_cache");
        script::call("ART_kill_art_reshape_caches");
    } catch (const platform::CException&) {
        // What the caches hold goes with the interpreter.
    }
    native_context_.corrector = nullptr;
    printer_.Release();
}

void AB_Core::LoadPreferences(int mode) {
    preferences_.Load(mode);
    SetFirstThemeChoices(preferences_);
    script::call("ART_themes_init");
}

bool AB_Core::AreWorkersQuiet() const {
    return workers_->image_worker.IsQuiet() && workers_->renderer.IsQuiet() &&
           !workers_->image_info.IsAskingFileTimes();
}

bool AB_Core::HandleMessages() const {
    // Asked first, because a worker posts its reply before it becomes quiet.
    const bool were_quiet = AreWorkersQuiet();
    platform::CWinApp* application = platform::CWinApp::Get();
    bool handled = false;
    for (platform::Message message; platform::PeekMessage(message); handled = true) {
        if (application && application->PreTranslateMessage(message))
            continue;
        platform::TranslateMessage(message);
        platform::DispatchMessage(message);
    }
    if (!handled && !were_quiet)
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    return handled || !were_quiet;
}
