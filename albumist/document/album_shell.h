// What the album's document and its views need of the program around them: the application, the
// main window with its control panel, some dialogs, and the print service. The program fills this
// in before it makes a document. What has a body here can be left out by a program without windows.
#pragma once

#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/types.h"

class AB_AlbumDoc;
class AB_SpecialPrinterPixie;
class APP_Prefs;
class UT_ProgressClient;
enum RXPC_PrintDestinationEnum : int32_t; // Of printcom.
namespace ici {
class Value;
}

// The document's line to the print service, connected for as long as it lives. This one has none.
class AlbumPrintQueue {
public:
    virtual ~AlbumPrintQueue() = default;
    virtual bool IsConnected() const { return false; }
    // Throws a platform::ObjectError when the service has gone.
    virtual RXPC_PrintDestinationEnum GetPrintDestinationType() { return {}; }
    // The page script may be deleted afterwards. `turned`: it draws its pages turned to the left.
    virtual bool PrintScript(const std::string& /*name*/, const std::string& /*script_path*/,
                             int /*page_count*/, bool /*turned*/, int32_t& /*job_id*/) {
        return false;
    }
    virtual bool HasMyJobs() { return false; }
    virtual void CancelJob(int32_t /*job_id*/) {}
    virtual void CancelMyJobs() {}
};

// A view that keeps items for the album's pages.
class AlbumItemKeeper {
public:
    virtual ~AlbumItemKeeper() = default;
    // The album was built anew: all items go, and are made again at the next update.
    virtual void ReleaseItems() = 0;
    // Goes to the first of these objects of the album, unless one of them is in sight.
    virtual void ShowOneOf(std::span<const ici::Value> objects) = 0;
};

class AlbumShell {
public:
    virtual ~AlbumShell() = default;

    // ---- The application
    virtual APP_Prefs& GetPreferences() = 0;
    virtual AB_SpecialPrinterPixie& GetPrinter() = 0;
    virtual AB_AlbumDoc* GetActiveDocument() = 0;
    virtual std::unique_ptr<AlbumPrintQueue> ConnectPrintClient() {
        return std::make_unique<AlbumPrintQueue>();
    }
    virtual bool IsInterfaceStarted() const { return true; } // False during the first document.
    virtual bool IsIndexPrintMode() const { return false; }
    virtual void UpdateCommandStates() {}
    virtual bool CanCorrectPhotos() const { return false; } // Whether its library is there.
    // True when the printer has another media type than photos were corrected for.
    virtual bool NotePrinterMedia() { return false; }
    // Waits until the automatic corrections of these photos are known. False when cancelled.
    virtual bool PrepareCorrections(std::span<const std::string> /*paths*/) { return true; }
    // Whether anybody could see it in the photo.
    virtual bool DoesCorrectionChange(const std::string& /*path*/) { return false; }
    virtual void RunArtCacheUpdate() {}
    virtual void ShowArtCacheProgress(int /*percent*/) {}
    virtual void CloseSplash() {}
    virtual void ReleaseInstanceMutex() {}
    virtual void EndUnanswered() {} // Does what must be done before the process ends.
    virtual void ShowHelpTopic(int /*context*/) {}

    // ---- The main window
    virtual void AlbumStatusChanged() {}
    virtual void SetStatusOverride(std::string_view /*text*/) {}
    virtual void RefreshAlbumViews() {}
    virtual void RefreshSettings() {} // The control panel shows other settings.
    virtual void UpdateControls() {}  // It and the status line show the state of the album.
    virtual void RefreshLayoutsPopup() {}
    virtual void OfferPrinters() {} // Shows where the album's printer is chosen.

    // ---- Dialogs, which answer false when they are cancelled
    // `folder` is empty when no album was chosen before.
    virtual bool ChooseAlbumFile(std::string& /*path*/, bool /*open*/,
                                 std::string_view /*folder*/) {
        return false;
    }
    virtual bool ChooseMissingPhoto(std::string& /*path*/) { return false; }
    virtual bool ChoosePhotos(std::vector<std::string>& /*paths*/) { return false; }
    virtual void RunExportWizard(AB_AlbumDoc& /*document*/) {}
    virtual void CreatePhotoEditor(platform::WindowHandle /*frame*/, AB_AlbumDoc& /*document*/,
                                   const ici::Value& /*photo*/) {}
    virtual bool AskPhotosPerPage(int& /*count*/) { return false; }
    // Shows what is reported to `progress`, and handles messages, until EndImportProgress.
    virtual bool RunImportProgress(std::string_view title, std::string_view text,
                                   UT_ProgressClient& progress) = 0;
    virtual void EndImportProgress() = 0;
    // Calls `step` with 0 to `count` - 1, until one answers false. If that takes long, it is under
    // a progress dialog, which handles messages between the steps.
    virtual bool RunSteps(const std::string& /*title*/, const std::string& /*text*/, int count,
                          const std::function<bool(int)>& step) {
        for (int i = 0; i < count; i++)
            if (!step(i))
                return false;
        return true;
    }
    // Waits for work on a file whose disk may stop answering (platform::StartDiskWork). If that
    // takes long, it is under a dialog, and whoever cancels leaves the work behind.
    virtual bool WaitFor(std::shared_future<void> work, const std::string& /*title*/,
                         const std::string& /*text*/) {
        work.get();
        return true;
    }
};

void SetAlbumShell(AlbumShell* shell); // Null takes it away.
AlbumShell& GetAlbumShell();
