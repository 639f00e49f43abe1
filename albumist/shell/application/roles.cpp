#include "albumist/shell/application/roles.h"

#include "albumist/document/print_client.h"
#include "albumist/export/wizard/wizard.h"
#include "albumist/photoedit/correction/orchestrator.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/application/cache_update.h"
#include "albumist/shell/application/relayout_dialog.h"
#include "albumist/shell/application/toolkit_services.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/toolkit/files/choose.h"
#include "albumist/toolkit/plain/progress_dialog.h"
#include "albumist/toolkit/plain/steps.h"
#include "platform/base/scoped_value.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

template <class... Arguments>
void TellMainFrame(void (AB_MainFrame::*operation)(Arguments...), Arguments... arguments) {
    if (AB_MainFrame* frame = GetMainFrame())
        (frame->*operation)(arguments...);
}

} // namespace

AB_Roles::AB_Roles(AB_App& app)
    : app_(app), for_toolkit_(std::make_unique<AB_ToolkitServices>(app)) {
    SetAlbumShell(this);
    VQK_SetServices(for_toolkit_.get());
}

AB_Roles::~AB_Roles() {
    VQK_SetServices(nullptr);
    SetAlbumShell(nullptr);
}

// ---- The application

APP_Prefs& AB_Roles::GetPreferences() {
    return app_.GetPreferences();
}

AB_SpecialPrinterPixie& AB_Roles::GetPrinter() {
    return app_.core().printer();
}

AB_AlbumDoc* AB_Roles::GetActiveDocument() {
    return app_.GetAlbumDoc();
}

std::unique_ptr<AlbumPrintQueue> AB_Roles::ConnectPrintClient() {
    return std::make_unique<AB_PrintClient>();
}

bool AB_Roles::IsInterfaceStarted() const {
    return app_.IsInterfaceStarted();
}

bool AB_Roles::IsIndexPrintMode() const {
    return app_.mode() == AB_App::Mode::index;
}

void AB_Roles::UpdateCommandStates() {
    app_.UpdateCommands();
}

void AB_Roles::RunArtCacheUpdate() {
    app_.RunArtCacheUpdate();
}

void AB_Roles::ShowArtCacheProgress(int percent) {
    if (APP_CacheUpdateDlg* dialog = app_.GetCacheUpdateDialog())
        dialog->ShowProgress(percent);
}

void AB_Roles::CloseSplash() {
    app_.CloseSplash();
}

void AB_Roles::ReleaseInstanceMutex() {
    app_.ReleaseInstanceMutex();
}

void AB_Roles::EndUnanswered() {
    app_.EndUnanswered();
}

void AB_Roles::ShowHelpTopic(int context) {
    app_.ShowHelp(static_cast<uint32_t>(context), HH_HELP_CONTEXT);
}

// ---- The main window

void AB_Roles::AlbumStatusChanged() {
    app_.OnAlbumStatusChanged();
    TellMainFrame(&AB_MainFrame::AlbumStatusChanged);
}

void AB_Roles::SetStatusOverride(std::string_view text) {
    TellMainFrame(&AB_MainFrame::SetStatusOverride, text);
}

void AB_Roles::RefreshAlbumViews() {
    TellMainFrame(&AB_MainFrame::RefreshAlbumViews);
}

void AB_Roles::RefreshSettings() {
    TellMainFrame(&AB_MainFrame::RefreshSettings);
}

void AB_Roles::UpdateControls() {
    TellMainFrame(&AB_MainFrame::AlbumStatusChanged);
    TellMainFrame(&AB_MainFrame::UpdateControls);
}

void AB_Roles::RefreshLayoutsPopup() {
    TellMainFrame(&AB_MainFrame::RefreshLayoutsPopup);
}

void AB_Roles::OfferPrinters() {
    TellMainFrame(&AB_MainFrame::OfferPrinters);
}

// ---- Photos

bool AB_Roles::CanCorrectPhotos() const {
    return app_.core().corrector().IsLoaded();
}

bool AB_Roles::NotePrinterMedia() {
    return app_.core().corrector().CheckMediaTypeChanged();
}

bool AB_Roles::PrepareCorrections(std::span<const std::string> paths) {
    return app_.core().corrector().PreparePaths(paths);
}

bool AB_Roles::DoesCorrectionChange(const std::string& path) {
    return PZ_Analyser::ChangesColours(app_.core().corrector().GetAdjustment(path));
}

void AB_Roles::CreatePhotoEditor(WindowHandle frame, AB_AlbumDoc& document,
                                 const ici::Value& photo) {
    PV_Frame::CreatePhotoEditor(frame, document, photo, CanCorrectPhotos());
}

// ---- Dialogs

bool AB_Roles::ChooseAlbumFile(std::string& path, bool open, std::string_view folder) {
    return FD_ChooseAlbum(path, open, folder, *app_.templates().front());
}

bool AB_Roles::ChooseMissingPhoto(std::string& path) {
    return FD_ChooseMissingPhoto(path);
}

bool AB_Roles::ChoosePhotos(std::vector<std::string>& paths) {
    return FD_ChoosePhotos(paths);
}

void AB_Roles::RunExportWizard(AB_AlbumDoc& document) {
    EW_RunWizard(document);
}

bool AB_Roles::AskPhotosPerPage(int& count) {
    return AD_RelayoutDialog(0, count).DoModal() == IDOK;
}

bool AB_Roles::RunImportProgress(std::string_view title, std::string_view text,
                                 UT_ProgressClient& progress) {
    DLG_ProgressDialog dialog(0, std::string(title), std::string(text),
                              RC_Ptr<UT_ProgressClient>(&progress));
    const ScopedValue running(import_dialog_, &dialog);
    return dialog.DoModal() == IDOK;
}

void AB_Roles::EndImportProgress() {
    if (import_dialog_)
        import_dialog_->EndDialog(IDOK);
}

bool AB_Roles::RunSteps(const std::string& title, const std::string& text, int count,
                        const std::function<bool(int)>& step) {
    return DLG_RunSteps(title, text, count, step);
}

bool AB_Roles::WaitFor(std::shared_future<void> work, const std::string& title,
                       const std::string& text) {
    return DLG_WaitFor(std::move(work), title, text);
}
