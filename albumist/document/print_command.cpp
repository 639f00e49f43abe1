// The print command. It only writes down what is on the sheets, a side at a time; the print server
// renders them while the person goes on working.

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/document_natives.h"
#include "albumist/document/print_client.h"
#include "albumist/document/print_plan.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/language/printing.h"
#include "albumist/settings/print_items.h"
#include "albumist/settings/printer/special_printer.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/scoped_value.h"
#include "platform/base/temporary.h"
#include "platform/classes/application.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"
#include "platform/objects/create.h"
#include "platform/print/printer_context.h"
#include "printcom/print_server.h"

namespace {

// The album keeps its printer, and only a person gives it another.
bool RefuseWithoutPrinter(const std::string& printer_name) {
    const unsigned question = printer_name.empty() ? IDS_CHOOSE_PRINTER : IDS_CHOOSE_OTHER_PRINTER;
    if (AskYesNo(question, printer_name) == platform::IDYES)
        GetAlbumShell().OfferPrinters();
    return false;
}

bool IsWantedOnceMore() {
    constexpr uint32_t style =
        platform::MB_YESNO | platform::MB_ICONQUESTION | platform::MB_DEFBUTTON2;
    return platform::AfxMessageBox(platform::LoadText(IDS_PRINT_ONCE_MORE), style) ==
           platform::IDYES;
}

// That of the disk, if it was the disk.
std::error_code DiskErrorOf(const platform::CException& failure, const ScriptFileWatch& files) {
    const auto* refused = dynamic_cast<const W32_Exception*>(&failure);
    return refused ? refused->code() : files.write_error;
}

// In words for a person.
std::string ReasonOf(const platform::CException& failure, std::error_code reason) {
    if (reason)
        return UT_SubstituteParams(platform::LoadText(IDS_PAGES_NOT_WRITTEN),
                                   platform::DisplayPath(platform::GetTempPath()),
                                   platform::DescribeReason(reason));
    return failure.Tell();
}

// For the script of the pages. Its disk can fall silent at any time, and then holds up nobody.
std::shared_ptr<platform::ProvisionalFile> MakeScriptFile() {
    const auto file = std::make_shared<platform::ProvisionalFile>();
    const auto make = [file] { file->path = UT_GetTempFileName("ab"); };
    if (!WorkOnFile(platform::GetTempPath() + "ab", IDS_PREPARING_PRINT_TITLE,
                    IDS_WRITING_PAGES_TEXT, make))
        ThrowWin32Error("", std::make_error_code(std::errc::operation_canceled));
    return file;
}

// One use of the command.
class PrintCommand {
public:
    PrintCommand(AB_AlbumDoc& album, AlbumPrintQueue& queue, std::string printer_name, int pages)
        : album_(album), queue_(queue), printer_name_(std::move(printer_name)), pages_(pages),
          map_(album.printing().GetRenderMap()) {}

    bool Run() {
        PreparePrinter();
        std::vector<int> sides = ChosenSides(map_.get(), pages_, printer_);
        if (sides.size() > 1 && sides.back() == pages_ - 1 &&
            script::call<bool>("ALB_ends_in_blank_side", album_.album()))
            sides.pop_back();
        if (sides.empty())
            return false;
        if (!platform::CreateDC(printer_name_, nullptr))
            return Refuse(IDS_PRINTER_NOT_READY, printer_name_);
        if (!album_.PrepareCorrections())
            return false;
        ScriptFileWatch files;
        try {
            return SendJobs(sides);
        } catch (const platform::CException& failure) {
            const std::error_code reason = DiskErrorOf(failure, files);
            if (reason != std::errc::operation_canceled)
                return Refuse(IDS_CANNOT_PRINT, ReasonOf(failure, reason));
            TakeJobsBack();
            return false;
        }
    }

private:
    using Step = std::function<bool()>; // False after a failure, which it has told.

    // Of the pages that did not get as far as the server nobody else can tell.
    bool Refuse(unsigned text_id, std::string_view insert = {}) const {
        std::vector<std::string> unsent;
        for (size_t i = jobs_sent_.size(); i > 0 && i < jobs_.size(); i++)
            unsent.push_back(jobs_[i].name);
        return RefusePrinting(text_id, insert, album_.printing().ListJobs(unsent));
    }

    // Options that the person left in the driver must not change the album's pages.
    void PreparePrinter() {
        printer_.SetPageCount(pages_);
        printer_.SetOption6(false);
        printer_.SetOption8(false);
        printer_.SetOption9(0);
        printer_.SetOption62(0);
    }

    std::vector<AlbumPrintJob> Plan(const std::vector<int>& sides) const {
        std::string title;
        album_.GetTitleWithoutExtension(title);
        album_.printing().NoteCovers(title);
        // "PDF file" makes one file of the album.
        if (printer_name_ == platform::pdf_printer_name ||
            !GetAlbumShell().GetPreferences().GetPrintPagesSeparately())
            return PlanPrintJobs(title, map_.get(), pages_, sides, JobSize::everything);
        const bool one_sided = printer_.GetDuplex() == PP_Duplex::simplex;
        return PlanPrintJobs(title, map_.get(), pages_, sides,
                             one_sided ? JobSize::one_side : JobSize::one_sheet_of_two_sides);
    }

    bool SendJobs(const std::vector<int>& sides) {
        const auto paper = printer_.GetOrientedPaper();
        if (!paper)
            return Refuse(IDS_PRINTER_NOT_READY, printer_name_);
        jobs_ = Plan(sides);
        std::vector<Step> steps = {[&] { return AwaitServer() && FindDestination(); }};
        for (const AlbumPrintJob& job : jobs_) {
            for (size_t i = 0; i < job.sides.size(); i++)
                steps.push_back([&, i] {
                    WriteSide(job, i, *paper);
                    return true;
                });
            steps.push_back([&] { return HandOver(job); });
        }
        return RunSteps(steps);
    }

    // A failure leaves the jobs before it in the queue; a person who cancels wants none of them.
    bool RunSteps(const std::vector<Step>& steps) {
        bool failed = false;
        const auto run = [&](int i) {
            // Between two steps the printer can go away, or fail and give way to another.
            failed = printer_.IsAway() || printer_.GetPrinterName() != printer_name_;
            if (failed)
                return Refuse(IDS_PRINTER_NOT_READY, printer_name_);
            failed = !steps[static_cast<size_t>(i)]();
            return !failed;
        };
        const std::string title = platform::LoadText(IDS_PREPARING_PRINT_TITLE);
        const std::string text = platform::LoadText(IDS_PREPARING_PRINT_TEXT);
        if (GetAlbumShell().RunSteps(title, text, static_cast<int>(steps.size()), run))
            return true;
        if (!failed)
            TakeJobsBack();
        return false;
    }

    // The server reads and writes temporary files, as this command does. When their folder is on a
    // slow drive, neither the start of the server nor the first of these files holds up the window.
    bool AwaitServer() {
        using Server = RXPS_IPrintServer;
        server_ = std::make_shared<platform::ObjectRef>();
        const auto start = [server = server_] {
            std::error_code error; // Whoever needs a file there tells of it.
            platform::DeleteFile(platform::GetTempFileName("ab", error), error);
            CreateObject(Server::class_id, platform::GetProgramFolder() + Server::program_name,
                         *server);
        };
        return GetAlbumShell().WaitFor(
            platform::StartDiskWork(platform::GetTempPath() + Server::program_name, start),
            platform::LoadText(IDS_PREPARING_PRINT_TITLE),
            platform::LoadText(IDS_STARTING_PRINT_TEXT));
    }

    bool FindDestination() {
        destination_ = queue_.GetPrintDestinationType();
        return destination_ != InvalidPrintDestination || Refuse(IDS_PRINT_SERVER_MISSING);
    }

    bool HandOver(const AlbumPrintJob& job) {
        int32_t id = 0;
        const bool turned = map_ && map_->IsRotatedInPrint();
        if (!queue_.PrintScript(job.name, file_->path, 1, turned, id))
            return !jobs_sent_.empty() && Refuse(IDS_PRINT_STOPPED);
        jobs_sent_.push_back(id);
        album_.printing().NoteProgress();
        file_.reset();
        return true;
    }

    // The newest first, or the server would begin each in turn.
    void TakeJobsBack() {
        for (; !jobs_sent_.empty(); jobs_sent_.pop_back())
            queue_.CancelJob(jobs_sent_.back());
    }

    PRT_PrintSide ItemsOnSide(int side) const {
        if (!map_)
            return {{album_.printing().GetPrintScriptGobForPageIndex(side)}};
        PRT_PrintSide items;
        for (const PRT_Slot& slot : map_->SlotsForSide(side)) {
            const int page = slot.formula.Page(side, CountPrintedSides(map_.get(), pages_));
            items.push_back(
                {album_.printing().GetPrintScriptGobForPageIndex(page), slot.matrix, slot.clip});
        }
        return items;
    }

    void WriteSide(const AlbumPrintJob& job, size_t index, const PP_PhysPaperSize& paper) {
        if (index == 0)
            file_ = MakeScriptFile();
        const PRT_PrintSide sides[] = {ItemsOnSide(job.sides[index])};
        const int before = static_cast<int>(index);
        const int after = static_cast<int>(job.sides.size()) - before - 1;
        UT_Matrix placement = printer_.GetPrintMatrix();
        album_.printing().ApplyPerforationOffset(placement);
        // Never with the program's own component; another one may choose it.
        const bool direct = destination_ == PrintToRXPrinter;
        const bool in_network =
            printer_.GetPortName().starts_with("\\\\") || printer_name_.starts_with("\\\\");
        script::call("G2RX_booklet_print_script", PRT_PrintSidesToScript(sides), paper.width,
                     paper.length, placement, file_->path, direct, !(direct && in_network), before,
                     after);
    }

    AB_AlbumDoc& album_;
    AlbumPrintQueue& queue_;
    AB_SpecialPrinterPixie& printer_ = GetAlbumShell().GetPrinter();
    const std::string printer_name_; // Of that with which the command began.
    const int pages_;
    const RC_Ptr<PRT_RenderMap> map_;
    RXPC_PrintDestinationEnum destination_ = InvalidPrintDestination;
    std::shared_ptr<platform::ProvisionalFile> file_; // Of the job that is being written.
    std::vector<AlbumPrintJob> jobs_;
    std::vector<int32_t> jobs_sent_;              // The numbers of the first ones.
    std::shared_ptr<platform::ObjectRef> server_; // So that it does not end before the first job.
};

bool PrintAlbum(AB_AlbumDoc& album) {
    if (!album.WaitForImports() || !album.printing().CanPrint())
        return false;
    const AB_PrinterPixie& printer = GetAlbumShell().GetPrinter();
    const std::string printer_name = printer.GetPrinterName();
    if (printer.IsAway() || printer_name.empty())
        return RefuseWithoutPrinter(printer_name);
    if (!album.printing().ConfirmMissingPhotos())
        return false;
    AlbumPrintQueue& queue = album.printing().print_client();
    if (!queue.IsConnected())
        return RefusePrinting(IDS_PRINT_NOT_CONNECTED);

    const platform::CWaitCursor wait;
    album.printing().print_result() = {};
    return PrintCommand(album, queue, printer_name, album.printing().GetNumPrintablePages()).Run();
}

} // namespace

bool AB_AlbumPrinting::Print() {
    const AB_PrinterPixie& printer = GetAlbumShell().GetPrinter();
    const Request request{ChosenSides(GetRenderMap().get(), GetNumPrintablePages(), printer),
                          printer.GetCopies(), printer.GetQuality()};
    bool all_sent = false;
    {
        const platform::ScopedValue sending(is_sending_, true);
        // Whoever asks for the same before it is there may only be impatient. A file waits at no
        // printer.
        const bool is_file = printer.GetPrinterName() == platform::pdf_printer_name;
        const bool is_there = is_file ? !IsPrinting() : !IsUnderWay();
        const bool is_wanted = request != newest_print_ || is_there || IsWantedOnceMore();
        all_sent = is_wanted && PrintAlbum(document_);
    }
    if (all_sent)
        newest_print_ = request;
    document_.RefreshViews();
    TellOfLostJobs();
    return all_sent;
}
