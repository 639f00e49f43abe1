#include "printcom/job_engine.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/base/file.h"
#include "platform/base/registry.h"
#include "platform/base/temporary.h"
#include "platform/dialogs/resource_module.h"
#include "platform/objects/threads.h"
#include "platform/print/spooler.h"
#include "printcom/driver_support.h"
#include "printcom/job_script.h"
#include "printcom/messages.h"
#include "printcom/printer_settings.h"
#include "printcom/texts.h"

using namespace platform;

namespace {

// A mode that was made for another printer goes through this one's driver.
void FitModeToPrinter(DEVMODE& mode, const std::string& printer_name) {
    if (CutText(printer_name, sizeof mode.dmDeviceName - 1) == mode.dmDeviceName)
        return;
    CopyText(mode.dmDeviceName, printer_name);
    if (const PrinterHandle printer = OpenPrinter(printer_name))
        DocumentProperties(*printer, mode);
}

// The disk can fall silent at any time. So this owns all that it uses, and a person can leave it
// behind.
void DoOnDisk(const std::function<void()>& work) {
    if (!DoAside(work))
        throw ObjectError(E_ABORT);
}

// A job's script on its way to the server. It goes with the last who knows it, unless the server
// has taken it.
struct JobFile {
    void Write(const RXPC_JobScriptParts& script) {
        auto made = std::make_unique<ProvisionalFile>();
        made->path = GetTempFileName("", error);
        if (made->path.empty())
            return;
        File open(made->path, Open::writing, error);
        if (open && open.Write(script.head.data(), script.head.size(), error) &&
            open.Write(script.rest.data(), script.rest.size(), error) && open.Close(error))
            file = std::move(made);
    }

    std::unique_ptr<ProvisionalFile> file; // Null after a failure, of which nothing is left.
    std::error_code error;
};

} // namespace

RXPC_JobEngine::~RXPC_JobEngine() {
    server_->Advise(nullptr); // The client is going, and must not be called any more.
    server_->CancelMyJobs();
}

bool RXPC_JobEngine::SetUpJob(const std::string& name, int32_t page_count, PRINTDLG* dialog,
                              RXPC_ColourModeEnum colour, RXPC_PrintQualityEnum quality,
                              double dots_per_inch) {
    job_ = {};
    job_.document_name = name;
    job_.page_count = page_count;
    set_up_ = ChooseDestination(dialog) != InvalidPrintDestination;
    if (!set_up_)
        return false;
    job_.copies = dialog->nCopies;
    job_.calibration_file = RXPC_PrinterSettings(job_.driver_model).FindCalibrationFile(colour);
    RXPC_AdjustDeviceMode(job_, colour);
    job_.quality = quality;
    job_.dots_per_inch = dots_per_inch;
    return true;
}

void RXPC_JobEngine::TakePrinter(const DEVNAMES& names) {
    const PrinterHandle printer = OpenPrinter(names.device);
    const auto driver = printer ? GetPrinterDriver(*printer) : std::nullopt;
    job_.names = names;
    job_.driver_model = driver ? driver->name : names.device;
    job_.driver_file = driver ? driver->driver_path : "";
    job_.banding = RXPC_PrinterSettings(job_.driver_model).Banding();
}

RXPC_PrintDestinationEnum RXPC_JobEngine::ChooseDestination(PRINTDLG* dialog) {
    job_.destination = InvalidPrintDestination;
    if (!dialog || !dialog->hDevNames)
        return job_.destination;
    if (dialog->hDevMode)
        FitModeToPrinter(*dialog->hDevMode, dialog->hDevNames->device);
    job_.mode = dialog->hDevMode;
    TakePrinter(*dialog->hDevNames);
    if (RXPC_PrinterSettings(job_.driver_model).UsesPrintProcessor() &&
        processor_.IsUsableFor(job_.names.device))
        job_.destination = PrintToPrintProcessor;
    else if (server_->IsReachable())
        job_.destination = PrintToRXRenderer;
    return job_.destination;
}

bool RXPC_JobEngine::IsValidColourMode(PRINTDLG* dialog, RXPC_ColourModeEnum colour) {
    return colour == RXPC_ColourModeEnumNormalInk ||
           (ChooseDestination(dialog) != InvalidPrintDestination &&
            !RXPC_PrinterSettings(job_.driver_model).FindCalibrationFile(colour).empty());
}

void RXPC_JobEngine::AddOnlyRenderPage(int32_t page) {
    job_.only_pages.push_back(page);
    job_.page_count = static_cast<int32_t>(job_.only_pages.size());
}

void RXPC_JobEngine::AddDependentFile(const std::string& path) {
    if (std::ranges::none_of(job_.dependent_files,
                             [&](const std::string& listed) { return EqualNoCase(listed, path); }))
        job_.dependent_files.push_back(path);
}

bool RXPC_JobEngine::WriteJobScript(const std::string& client_script,
                                    const std::string& path) const {
    std::error_code error;
    const std::string text = ReadFile(client_script, error).value_or("");
    const auto document = RXPC_FindDocument(text);
    return document && WriteFile(path, RXPC_MakeJobScript(job_, *document), error);
}

RXPC_JobEngine::DocumentPtr RXPC_JobEngine::ReadDocument(const std::string& client_script) {
    // The script of a large album has many megabytes.
    const auto document = std::make_shared<Document>();
    DoOnDisk([document, client_script] {
        std::error_code error;
        document->script = ReadFile(client_script, error).value_or("");
    });
    const auto text = RXPC_FindDocument(document->script);
    document->text = text.value_or("");
    return text ? document : nullptr;
}

// False when the spooler's disk may be too full for the job. A file needs none of it.
bool RXPC_JobEngine::HasRoomFor(const RXPC_Job& job, const DocumentPtr& document) {
    if (job.names.output == file_port)
        return true;
    const std::string folder =
        ReadRegistryText("HKEY_LOCAL_MACHINE\\System\\CurrentControlSet\\Control\\Print\\Printers",
                         "DefaultSpoolDirectory")
            .value_or("C:\\var\\spool");
    const auto needed = std::make_shared<double>(0);
    DoOnDisk([needed, job, document] {
        const RXPC_JobScriptParts script = RXPC_MakeJobScriptParts(job, document->text);
        *needed = RXPC_EstimateSpoolBytes(script.head, script.rest);
    });
    const auto free_bytes = GetDiskFreeSpace(folder);
    return *needed <= 0 || !free_bytes || static_cast<double>(*free_bytes) > *needed;
}

std::optional<int32_t> RXPC_JobEngine::RunJob(const std::string& client_script) {
    if (!set_up_ || job_.destination == InvalidPrintDestination)
        return std::nullopt;
    job_.one_page_per_job = RXPC_PrinterSettings(job_.driver_model).PrintsOnePagePerJob();
    // A copy, since events arrive meanwhile and their receiver may set up another job.
    const RXPC_Job job = job_;
    const DocumentPtr document = ReadDocument(client_script);
    if (!document || (!HasRoomFor(job, document) && !RXPC_AskYesNo(IDS_DISK_NEARLY_FULL)))
        return std::nullopt;
    if (!job.IsSplit())
        return SendJob(job, document);

    std::optional<int32_t> id = 0;
    RXPC_Job one = job;
    for (int32_t i = 0; i < job.page_count && id; i++) {
        one.current_page = job.only_pages.empty() ? i + 1 : job.only_pages[static_cast<size_t>(i)];
        one.document_name = job.document_name + " - " + std::to_string(one.current_page);
        id = SendJob(one, document);
    }
    return id;
}

std::optional<int32_t> RXPC_JobEngine::SendJob(const RXPC_Job& job, const DocumentPtr& document) {
    if (job.destination == PrintToPrintProcessor) {
        const std::string script = RXPC_MakeJobScript(job, document->text);
        const bool spooled = processor_.Spool(job.document_name, job.names.device, script);
        return spooled ? std::optional(0) : std::nullopt;
    }
    const auto file = std::make_shared<JobFile>();
    DoOnDisk([file, job, document] { file->Write(RXPC_MakeJobScriptParts(job, document->text)); });
    if (!file->file) {
        RXPC_Tell(RXPC_FailureText(IDS_CANNOT_WRITE_JOB, job.document_name,
                                   DescribeWriteReason(file->error)));
        return std::nullopt;
    }
    if (const int32_t id = server_->RenderFile(job.document_name, file->file->path)) {
        file->file->Keep();
        return id;
    }
    RXPC_Tell(RXPC_FailureText(IDS_SERVER_LOST, job.document_name));
    return std::nullopt;
}
