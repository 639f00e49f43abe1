// What the rooms above ask of the program, answered by the application, its main window and its
// dialogs. While this lives, those rooms find it.
#pragma once

#include <memory>

#include "albumist/document/album_shell.h"
#include "albumist/toolkit/look/services.h"

class AB_App;
class DLG_ProgressDialog;

class AB_Roles : public AlbumShell {
public:
    explicit AB_Roles(AB_App& app);
    ~AB_Roles() override;

private:
    // ---- For the document: the application
    APP_Prefs& GetPreferences() override;
    AB_SpecialPrinterPixie& GetPrinter() override;
    AB_AlbumDoc* GetActiveDocument() override;
    std::unique_ptr<AlbumPrintQueue> ConnectPrintClient() override;
    bool IsInterfaceStarted() const override;
    bool IsIndexPrintMode() const override;
    void UpdateCommandStates() override;
    void RunArtCacheUpdate() override;
    void ShowArtCacheProgress(int percent) override;
    void CloseSplash() override;
    void ReleaseInstanceMutex() override;
    void EndUnanswered() override;
    void ShowHelpTopic(int context) override;

    // ---- The main window
    void AlbumStatusChanged() override;
    void SetStatusOverride(std::string_view text) override;
    void RefreshAlbumViews() override;
    void RefreshSettings() override;
    void UpdateControls() override;
    void RefreshLayoutsPopup() override;
    void OfferPrinters() override;

    // ---- Photos
    bool CanCorrectPhotos() const override;
    bool NotePrinterMedia() override;
    bool PrepareCorrections(std::span<const std::string> paths) override;
    bool DoesCorrectionChange(const std::string& path) override;
    void CreatePhotoEditor(platform::WindowHandle frame, AB_AlbumDoc& document,
                           const ici::Value& photo) override;

    // ---- Dialogs
    bool ChooseAlbumFile(std::string& path, bool open, std::string_view folder) override;
    bool ChooseMissingPhoto(std::string& path) override;
    bool ChoosePhotos(std::vector<std::string>& paths) override;
    bool AskPhotosPerPage(int& count) override;
    void RunExportWizard(AB_AlbumDoc& document) override;
    bool RunImportProgress(std::string_view title, std::string_view text,
                           UT_ProgressClient& progress) override;
    void EndImportProgress() override;
    bool RunSteps(const std::string& title, const std::string& text, int count,
                  const std::function<bool(int)>& step) override;
    bool WaitFor(std::shared_future<void> work, const std::string& title,
                 const std::string& text) override;

    AB_App& app_;
    const std::unique_ptr<VQK_Services> for_toolkit_;
    DLG_ProgressDialog* import_dialog_ = nullptr;
};
