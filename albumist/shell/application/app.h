// The application object: the program from its start to its end.
//
// A start waits for other starts, reads its command line, and hands that to the instance that runs
// already, if there is one. Otherwise it starts the core (../core.h) and makes the one album with
// the main window. A start for another program shows nothing until that program supplies photos.
// One that is to print does so beside the instance that runs, and leaves no trace.
//
// Its functions stand in app_start.cpp, app_life.cpp (idle time, recovery, the end) and
// app_commands.cpp. What the rooms above ask of the program is answered in roles.cpp.
#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/shell/application/command_line.h"
#include "albumist/shell/application/start_turn.h"
#include "albumist/shell/core.h"
#include "platform/base/locale.h"
#include "platform/base/lock.h"
#include "platform/classes/application.h"

class AB_AlbumDoc;
struct AB_PhotoToAdd;
class AB_Roles;
class AB_SplashHolder;
class APP_CacheUpdateDlg;
class SE_DetectedPhotosSink;
namespace platform {
class ClassRegistration;
}

struct AB_AppOptions {
    // False for a program that keeps to itself: it takes no lock, hands nothing over, registers
    // nothing and shows no splash.
    bool meets_others = true;
    bool stores_settings = true;
    std::span<const std::string> script_arguments = {};
    ScriptOutput script_output = ScriptOutput::dropped;
};

class AB_App : public platform::CWinApp {
public:
    enum class Mode { normal, index };

    explicit AB_App(const AB_AppOptions& options = {}); // Waits until no other start is under way.
    ~AB_App() override;

    // ---- Between InitInstance and ExitInstance

    AB_Core& core() { return *core_; }
    APP_Prefs& GetPreferences() { return core_->preferences(); }
    std::string GetAppDir() const; // With a backslash at its end.
    std::string_view GetLanguageKey() const;
    platform::CWnd* GetMainWindow() const { return main_window(); }
    AB_AlbumDoc* GetAlbumDoc() const; // That of the main window, or null.

    // Makes the first album and the main window, once. False when that failed, which is told.
    bool StartInterface(Mode first_mode);
    bool IsInterfaceStarted() const { return interface_started_; }
    Mode mode() const { return mode_; }
    void SetSupplySource(std::string_view source);
    void ReleaseInstanceMutex() { instance_mutex_.reset(); }
    void EndUnanswered(); // The session ends while a question stands.
    void CloseSplash();
    // From other programs and starts. They go into the album as soon as the main window is free:
    // not into one that is just given up, nor into a step of the photo editor. For a `kind` of
    // album that the open one is not, a new one is made, unless the person keeps the open one:
    // then the answer is false, and the photos are not taken.
    bool TakePhotos(std::vector<AB_PhotoToAdd> photos, std::optional<Mode> kind = {});

    void ShowHelp(uint32_t topic, uint32_t command); // A platform::HelpCommand.
    void RunArtCacheUpdate();
    APP_CacheUpdateDlg* GetCacheUpdateDialog() const { return cache_dialog_; }

    // After an error that was told: puts the album back to its last checkpoint, or ends the
    // process.
    void Recover();

    platform::CDocument* OpenDocumentFile(std::string_view path) override;
    int DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                     const std::function<bool()>& until) override;
    void WinHelp(uintptr_t topic, uint32_t command) override;

    bool InitInstance() override;
    bool OnIdle(int count) override;
    platform::LResult ProcessWndProcException(platform::CException& error,
                                              const platform::Message& message) override;
    int ExitInstance() override;

protected:
    const platform::MessageMap& GetMessageMap() const override;
    virtual void OnAlbumStatusChanged() {} // The document may have another album by now.
    // Both are for the open album and answer false on failure; the second one has told of it.
    static bool ChoosePrinter(std::string_view name);
    bool PrintAndWait();

private:
    friend class AB_Roles;

    bool Start();
    bool FinishErrand();
    bool HasAllModules();
    bool RegisterOrUnregister();
    bool BecomeRunningInstance();
    void StartCore();
    void WaitForClients();
    void OpenFirstAlbum();
    bool PrintAlbumOfCommandLine();
    void WaitForPrintJobs();
    void OfferKeptCopy();
    void RegisterFileAssociation();
    bool IsFreeForPhotos() const;
    void AddWaitingPhotos();
    void PassWaitingPhotosOn();
    bool OpenAlbumOfKind(Mode kind);
    void SavePreferences();
    void CloseDocuments();

    std::string HelpFilePath() const;
    void OnAbout();
    void OnWebLink(uint32_t id);
    void OnHelpCommand(uint32_t id);
    void OnPreferences();
    void OnMemoryReport();
    void OnReadMe();
    void OnTutorial();
    void OnCameraWindow();
    void OnUpdateCameraWindow(platform::CCmdUI& state);

    const AB_AppOptions options_;
    AB_StartTurn start_turn_;
    std::optional<platform::NamedMutex> instance_mutex_; // Tells later starts of this one.
    std::optional<platform::LanguageId> language_;       // None without a language module.
    APP_CommandLine command_line_;
    Mode mode_ = Mode::normal;
    bool associates_files_ = true;
    bool failed_ = true; // Until the start has succeeded.
    bool interface_tried_ = false;
    bool interface_started_ = false;
    bool preferences_loaded_ = false;
    bool recovering_ = false;

    std::unique_ptr<AB_SplashHolder> splash_;
    std::optional<AB_Core> core_;
    AO_ArtOrchestrator art_;
    std::unique_ptr<AB_Roles> roles_;
    std::unique_ptr<SE_DetectedPhotosSink> camera_; // None without a camera service.
    std::vector<std::unique_ptr<platform::ClassRegistration>> offered_classes_;
    std::unique_ptr<platform::CWnd> client_timer_;
    struct WaitingPhotos {
        std::vector<AB_PhotoToAdd> photos;
        std::optional<Mode> kind;
    };
    std::deque<WaitingPhotos> waiting_photos_;
    APP_CacheUpdateDlg* cache_dialog_ = nullptr;
};

AB_App& GetApp();
