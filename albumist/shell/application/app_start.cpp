// The application's start, up to the first album in its window.
#include "albumist/shell/application/app.h"

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/kept_copy.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/reporting.h"
#include "albumist/foundation/text.h"
#include "albumist/language/application.h"
#include "albumist/language/document.h"
#include "albumist/language/system.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/application/camera.h"
#include "albumist/shell/application/hand_over.h"
#include "albumist/shell/application/handle_guard.h"
#include "albumist/shell/application/language.h"
#include "albumist/shell/application/photo_supply.h"
#include "albumist/shell/application/roles.h"
#include "albumist/shell/application/splash.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/version.h"
#include "albumist/toolkit/look/pictures.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/views/album_view.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"
#include "platform/print/spooler.h"
#include "platform/shell/file_association.h"

using namespace platform;

namespace {

constexpr std::string_view instance_name = "Albumist_V2_Instance"; // Each display has one.

class APP_AlbumDocTemplate : public CSingleDocTemplate {
public:
    APP_AlbumDocTemplate()
        : CSingleDocTemplate(IDS_DOCUMENT_TYPE, RuntimeClassOf<AB_AlbumDoc>(),
                             RuntimeClassOf<AB_ControlBarFrame>(), RuntimeClassOf<AB_AlbumView>()) {
    }
};

// A window that nobody sees, which does one thing after a while.
class DelayedCall : public CWnd {
public:
    DelayedCall(int milliseconds, std::function<void()> call) : call_(std::move(call)) {
        Create({.class_name = "Static", .style = WS_POPUP});
        SetTimer(window(), 1, milliseconds);
    }

private:
    LResult WindowProc(uint32_t message, WParam wparam, LParam lparam) override {
        if (message == WM_TIMER && KillTimer(window(), wparam))
            call_();
        return CWnd::WindowProc(message, wparam, lparam);
    }

    const std::function<void()> call_;
};

// Empties the folder in which this process keeps the pictures of decorative effects for a while.
void PrepareParticleFolder() {
    const std::string folder = L4A_GetParticleTempPath();
    std::error_code error;
    if (!CreateDirectory(folder, error) && PathIsDirectory(folder) &&
        SetReadOnly(folder, false, error))
        UT_FileRemover(folder, false).Remove();
}

bool RefuseStart(std::string_view text) {
    AfxMessageBox(text, MB_ICONERROR);
    return false;
}

} // namespace

AB_App& GetApp() {
    return dynamic_cast<AB_App&>(*CWinApp::Get());
}

AB_App::AB_App(const AB_AppOptions& options) : options_(options) {
    language_ = LoadLanguageModule(PreferredLanguage(), GetAppDir());
    name = LoadString(IDS_APPLICATION_TITLE).value_or("Albumist");
    if (options_.meets_others)
        start_turn_.WaitForIt();
}

AB_App::~AB_App() = default;

std::string AB_App::GetAppDir() const {
    return GetProgramFolder();
}

std::string_view AB_App::GetLanguageKey() const {
    return KeyOfLanguage(language_.value_or(english_language));
}

bool AB_App::InitInstance() {
    SetDiskPatience(std::chrono::seconds(2)); // This thread has the windows.
    if (options_.meets_others && !start_turn_.IsHeld())
        return RefuseStart("Couldn't create initialisation mutex");
    AB_MutexGuard starting = start_turn_.PassWhenStarted();
    bool started = false;
    ReportFailureOf([&] { started = Start(); });
    CloseSplash();
    failed_ &= !started;
    if (started && command_line_.IsAutomationStart())
        starting.Disarm(); // The first photos of the client will start the interface.
    return started;
}

bool AB_App::Start() {
    if (!HasAllModules())
        return false;
    VQK_InstallProgramIcon();
    if (options_.meets_others && !OleInitialize())
        return RefuseStart(LoadText(IDS_NO_OBJECTS));
    AddDocTemplate(std::make_unique<APP_AlbumDocTemplate>());
    command_line_.Parse(arguments());
    if (options_.stores_settings && !command_line_.IsForPrinting())
        SetRegistryKey(LoadText(IDS_COMPANY));
    LoadStdProfileSettings();

    if (RegisterOrUnregister())
        return FinishErrand();
    const bool for_person = !command_line_.IsAutomationStart() && !command_line_.IsArtCacheMode();
    const bool meets_others = options_.meets_others && !command_line_.IsForPrinting();
    if (for_person && meets_others && !BecomeRunningInstance())
        return FinishErrand();

    PrepareParticleFolder();
    StartCore();
    if (command_line_.IsArtCacheMode()) {
        RunArtCacheUpdate();
        return FinishErrand();
    }
    camera_ = SE_DetectedPhotosSink::Connect();
    if (for_person)
        return StartInterface(Mode::normal);
    WaitForClients();
    return true;
}

// The start ends here, and has done what it was for.
bool AB_App::FinishErrand() {
    failed_ = false;
    return false;
}

bool AB_App::HasAllModules() {
    if (!HasVersionModule())
        return RefuseStart("Could not find Albumist version information.");
    if (!language_)
        return RefuseStart(DescribeMissingResources(LanguageModuleName(english_language)));
    return true;
}

// True when that was all that the command line wanted.
bool AB_App::RegisterOrUnregister() {
    if (command_line_.IsRegisterMode()) {
        RegisterAutomationClasses();
        return true;
    }
    if (command_line_.shell_command != APP_CommandLine::ShellCommand::app_unregister)
        return false;
    UnregisterAutomationClasses();
    UnregisterShellFileTypes();
    DeleteProfileSettings();
    std::error_code ignored; // The desktop's own files may be read-only.
    NotifyAssociationsChanged(ignored);
    return true;
}

// False when another instance has taken the command line.
bool AB_App::BecomeRunningInstance() {
    AB_HandleGuard instance(instance_mutex_);
    if (instance_mutex_.emplace(OnThisDisplay(instance_name)).existed()) {
        const HandOver result =
            ForwardToRunningInstance(command_line_.file_name, command_line_.CopyPhotoPaths());
        if (result == HandOver::dialog_open) {
            start_turn_.PassBeforeMessage();
            AfxMessageBox(LoadText(IDS_CLOSE_DIALOG_FIRST), MB_ICONINFORMATION);
        }
        if (result != HandOver::failed)
            return false;
    }
    instance.Disarm();
    splash_ = std::make_unique<AB_SplashHolder>();
    splash_->Show(true);
    offered_classes_ = OfferClassesOfRunningInstance();
    return true;
}

void AB_App::CloseSplash() {
    if (splash_)
        splash_->Show(false);
}

void AB_App::StartCore() {
    roles_ = std::make_unique<AB_Roles>(*this);
    core_.emplace(AB_Core::Options{.art_folder = command_line_.GetArtFolder(),
                                   .language_key = std::string(GetLanguageKey()),
                                   .arguments = options_.script_arguments,
                                   .script_output = options_.script_output});
}

void AB_App::WaitForClients() {
    const auto end_if_unused = [this] {
        const bool ends = !main_window() && ApplicationLock::count() == 0;
        if (ends)
            PostQuitMessage(0);
        return ends;
    };
    ApplicationLock::WhenUnused(end_if_unused);
    offered_classes_ = OfferClassesForClients();

    // A client that never begins must not keep a person from starting the program.
    constexpr int longest_wait = 60'000;
    client_timer_ = std::make_unique<DelayedCall>(longest_wait, [this, end_if_unused] {
        start_turn_.PassWithoutClient();
        end_if_unused();
    });
}

// ---- The interface

void AB_App::SetSupplySource(std::string_view source) {
    associates_files_ = !StartsWithNoCase(source, "as helper");
}

bool AB_App::StartInterface(Mode first_mode) {
    if (std::exchange(interface_tried_, true))
        return true;
    mode_ = first_mode;
    const AB_MutexGuard starting = start_turn_.PassWhenStarted();
    ReportFailureOf([&] { OpenFirstAlbum(); });
    return interface_started_;
}

void AB_App::OpenFirstAlbum() {
    core_->LoadPreferences(static_cast<int>(mode_));
    if (command_line_.IsForPrinting()) {
        if (PrintAlbumOfCommandLine())
            FinishErrand();
        return;
    }
    preferences_loaded_ = true;
    if (associates_files_ && options_.meets_others)
        RegisterFileAssociation();

    if (!ProcessShellCommand(command_line_))
        return;
    interface_started_ = true;
    RunOnThread(std::this_thread::get_id(), [this] { OfferKeptCopy(); }); // Once all is up.
    // The album is there to stay, whatever becomes of the photos.
    if (associates_files_ && !ReportFailureOf([&] {
            command_line_.PassPhotosToAlbum(GetMainFrame()->GetActiveAlbumDoc());
        }))
        Recover();
}

// What a person had done when the last run was ended from outside.
void AB_App::OfferKeptCopy() {
    // Any other program that runs may be the one whose copy that is.
    if (CountHeldNames(instance_name) <= 1 && GetPreferences().NoteEarlierKeptCopy())
        SavePreferences();
    const auto ask = [](const std::string& path) {
        const std::string question =
            UT_SubstituteParams(LoadString(IDS_OFFER_KEPT_COPY).value_or("%1"), DisplayPath(path));
        const int answer = AfxMessageBox(question, MB_YESNO | MB_MUSTCHOOSE | MB_ICONQUESTION);
        return answer == IDYES || answer == IDNO ? std::optional(answer == IDYES) : std::nullopt;
    };
    // The album that is open may have to be saved first.
    OfferKeptCopies(ask, [this](const std::string& path) { return OpenDocumentFile(path); });
}

// ---- Printing

bool AB_App::PrintAlbumOfCommandLine() {
    if (command_line_.file_name.empty())
        return RefuseStart(LoadText(IDS_NO_ALBUM_TO_PRINT));
    show_command = SW_HIDE;
    const std::string& printer = command_line_.printer_name;
    WaitForPrinter(printer); // So that the album finds it, or its default one, in its list.
    if (!OpenDocumentFile(command_line_.file_name))
        return false;
    if (!printer.empty() && !ChoosePrinter(printer))
        return RefuseStart(UT_SubstituteParams(LoadText(IDS_NO_SUCH_PRINTER), printer));
    return PrintAndWait();
}

bool AB_App::ChoosePrinter(std::string_view name) {
    ASG_Orchestrator& settings = *GetMainFrame()->GetActiveAlbumDoc().settings();
    const ASG_Names& names = settings.GetPrinterNames();
    const auto chosen = std::ranges::find(names, name);
    if (chosen == names.end())
        return false;
    settings.SetPrinterIndex(static_cast<int>(chosen - names.begin()));
    return settings.CommitSettings();
}

bool AB_App::PrintAndWait() {
    AB_AlbumDoc& album = GetMainFrame()->GetActiveAlbumDoc();
    if (!album.printing().Print())
        return false;
    WaitForPrintJobs();
    return !album.printing().print_result().failed;
}

// The end of the program would take its jobs back.
void AB_App::WaitForPrintJobs() {
    constexpr int pause = 200;
    CloseSplash();
    start_turn_.PassBeforePrinting();
    while (GetAlbumDoc() && GetAlbumDoc()->printing().IsPrinting()) {
        WaitMessage(pause);
        for (Message message; PeekMessage(message);)
            DispatchMessage(message);
    }
}

// Without it albums still open from within the program, so a failure is not told.
void AB_App::RegisterFileAssociation() {
    RegisterShellFileTypes();
    std::error_code ignored;
    NotifyAssociationsChanged(ignored);
}
