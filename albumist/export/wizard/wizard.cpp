#include "albumist/export/wizard/wizard.h"

#include "albumist/export/texts.h"
#include "albumist/export/wizard/pages.h"
#include "albumist/language/export.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"

namespace {

class EW_Wizard : public UT_WizardDialog, public EW_ProgressView {
public:
    explicit EW_Wizard(EW_Orchestrator& job) : UT_WizardDialog(IDD_EXPORT_WIZARD), job_(job) {
        AddPage(std::make_unique<EW_Choose>(job));
        AddPage(std::make_unique<EW_Path>(job));
        AddPage(std::make_unique<EW_Resolution>(job));
        AddPage(std::make_unique<EW_Progress>(job));
    }

    void RefreshProgress() override {
        auto* page = static_cast<EW_WizardPage*>(GetCurrentPage());
        if (page && page->StartsExport())
            page->Refresh();
        RefreshButtons();
    }

private:
    bool OnInitDialog() override {
        platform::SetWindowText(window(), platform::LoadText(IDS_EXPORT_TITLE));
        return UT_WizardDialog::OnInitDialog();
    }

    // An export that does not start says so itself, and the progress page shows the outcome.
    bool CanEnterPage(UT_WizardPage& entered) override {
        auto& page = static_cast<EW_WizardPage&>(entered);
        try {
            if (page.StartsExport())
                job_.StartExport();
            page.Refresh();
        } catch (const platform::CException& exception) {
            exception.ReportError(platform::MB_ICONWARNING);
            return false;
        }
        return true;
    }
    // The page that starts the export is the last, so nobody comes back to it.
    bool CanReturnToPage(UT_WizardPage& page) override { return CanEnterPage(page); }

    void OnCancel() override {
        if (job_.IsStarted() && !job_.IsCancelled())
            job_.Cancel();
        else
            EndDialog(platform::IDCANCEL);
    }

    EW_Orchestrator& job_;
};

} // namespace

void EW_RunWizard(AB_AlbumDoc& document) {
    EW_Orchestrator job(document);
    EW_Wizard wizard(job);
    job.SetProgressView(&wizard);
    wizard.DoModal();
}
