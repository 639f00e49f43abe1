#include "albumist/document/print_client.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/document_natives.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/text.h"
#include "albumist/language/printing.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"
#include "platform/objects/threads.h"
#include "platform/print/spooler.h"
#include "printcom/client/create_component.h"

namespace {

using platform::ObjectError;

class AB_RXPrintCallback : public platform::Implements<RXPC_IJobPrintCallback> {
public:
    int32_t PrintJobProgress(int32_t, const std::string&, int16_t) override {
        if (AB_AlbumDoc* album = GetActiveAlbumDoc())
            album->printing().NoteProgress();
        return 0;
    }

    int32_t PrintJobComplete(int32_t job, const std::string& name, int16_t percent,
                             const std::string& error) override {
        constexpr int16_t complete = 100; // Less of a job that was cancelled.
        AB_AlbumDoc* const album = GetActiveAlbumDoc();
        if (album && !error.empty())
            album->printing().NoteLostJob(name, platform::WithoutLineNumber(error));
        else if (percent == complete && job != saved_job_)
            platform::NoteSentJob();
        PrintJobsEnded();
        return album ? RXPC_client_tells : 0;
    }

    platform::HRESULT PrintJobSaved(int32_t job, const std::string& path) override {
        saved_job_ = job;
        if (AB_AlbumDoc* album = GetActiveAlbumDoc())
            album->printing().print_result().file = path;
        return platform::S_OK;
    }

    // After the last job only printers have something left to do.
    platform::HRESULT PrintJobsEnded() override {
        if (AB_AlbumDoc* album = GetActiveAlbumDoc(); album && !album->printing().IsPrinting()) {
            GetAlbumShell().RefreshAlbumViews();
            platform::RunOnThread(std::this_thread::get_id(), [] { // The server waits for this one.
                if (AB_AlbumDoc* open = GetActiveAlbumDoc())
                    open->printing().TellOfLostJobs();
            });
        }
        return platform::S_OK;
    }

private:
    int32_t saved_job_ = 0; // The newest that became a file.
};

platform::HRESULT Checked(platform::HRESULT status) {
    if (!Succeeded(status))
        throw ObjectError(status);
    return status;
}

} // namespace

bool RefusePrinting(unsigned text_id, std::string_view insert, const std::string& lost_pages) {
    std::string text = UT_SubstituteParams(platform::LoadText(text_id), insert);
    if (!lost_pages.empty())
        text += "\n\n" + UT_SubstituteParams(platform::LoadText(IDS_PRINT_AGAIN), lost_pages);
    platform::AfxMessageBox(text, platform::MB_ICONERROR);
    return false;
}

AB_PrintClient::AB_PrintClient() {
    try {
        Connect();
    } catch (const ObjectError& error) {
        RefusePrinting(error.status() == platform::REGDB_E_CLASSNOTREG
                           ? IDS_PRINT_COMPONENT_MISSING
                           : IDS_PRINT_COMPONENT_FAILED);
    }
}

void AB_PrintClient::Connect() {
    platform::ObjectRef component;
    Checked(CreatePrintComponent(component));
    script_ = platform::QueryInterface<RXPC_IPrintRXScript>(component);
    queue_ = platform::QueryInterface<RXPC_IPrintQueue>(component);
    if (!IsConnected())
        throw ObjectError(platform::E_NOINTERFACE);
    cookie_ = queue_->Advise(std::make_shared<AB_RXPrintCallback>());
}

AB_PrintClient::~AB_PrintClient() {
    if (queue_)
        queue_->Unadvise(cookie_);
}

bool AB_PrintClient::HasMyJobs() {
    try {
        return queue_ && queue_->HasMyJobs();
    } catch (const ObjectError&) {
        return false;
    }
}

void AB_PrintClient::CancelMyJobs() {
    try {
        if (queue_)
            queue_->CancelMyJobs();
    } catch (const ObjectError&) {
        // A component that does not answer has no jobs to cancel.
    }
}

void AB_PrintClient::CancelJob(int32_t job_id) {
    if (queue_)
        queue_->CancelJob(job_id);
}

RXPC_PrintDestinationEnum AB_PrintClient::GetPrintDestinationType() {
    auto dialog = GetAlbumShell().GetPrinter().MakePrintDialogData();
    if (!dialog)
        return InvalidPrintDestination;
    if (!script_)
        throw ObjectError(platform::E_POINTER);
    return script_->GetPrintDestinationType(&*dialog);
}

bool AB_PrintClient::PrintScript(const std::string& name, const std::string& script_path,
                                 int page_count, bool turned, int32_t& job_id) {
    if (!script_)
        return RefusePrinting(IDS_PRINT_NOT_CONNECTED);
    // The component's own files are also on a disk that can fall silent.
    const platform::RunsWorkAside under_dialog([&](const std::function<void()>& work) {
        return WorkOnFile(script_path, IDS_PREPARING_PRINT_TITLE, IDS_WRITING_PAGES_TEXT, work);
    });
    try {
        return CreateAndRunPrintJob(name, script_path, page_count, turned, job_id);
    } catch (const ObjectError& error) {
        if (error.status() == platform::E_ABORT)
            ThrowWin32Error("", std::make_error_code(std::errc::operation_canceled));
        platform::AfxMessageBox("Error with RXPC_PrintComponent (" +
                                std::to_string(error.status()) + "): " + error.what());
    } catch (const std::exception&) {
        RefusePrinting(IDS_PRINT_OPERATION_FAILED);
    }
    return false;
}

bool AB_PrintClient::CreateAndRunPrintJob(const std::string& name, const std::string& script_path,
                                          int page_count, bool turned, int32_t& job_id) {
    constexpr int32_t render_quality = 90;
    AB_PrinterPixie& printer = GetAlbumShell().GetPrinter();
    auto dialog = printer.MakePrintDialogData();
    if (!dialog)
        return false;
    Checked(script_->CreatePrintJob3(name, page_count, &*dialog, RXPC_ColourModeEnumNormalInk,
                                     printer.GetResolution()));
    Checked(script_->SetDevParamBstr("set_render_color_space", "RGB"));
    Checked(script_->SetDevParamBstr("paper_orientation", "auto"));
    Checked(script_->SetDevParamLong("quality", render_quality));
    Checked(script_->SetDevParamBstr("center_image", "off"));
    Checked(script_->SetDevParamLong("drawn_turned", turned));
    std::string copy;
    if (GetAlbumShell().GetPreferences().GetString("save_print_script_to_file", copy))
        Checked(script_->WriteRXPrintFile(script_path, platform::ProgramPath(copy)));
    return Checked(script_->RunJob(script_path, job_id)) == platform::S_OK;
}
