// Printing the album, from the question whether it can be done to what became of it.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"
#include "ici/ici.h"
#include "platform/print/job_names.h"

class AB_AlbumDoc;
class AlbumPrintQueue;
class PRT_RenderMap;

class AB_AlbumPrinting {
public:
    explicit AB_AlbumPrinting(AB_AlbumDoc& document);
    ~AB_AlbumPrinting();

    bool CanPrint(); // There is a page.
    bool CanPrintNow();
    // Before printing or exporting: takes in what other programs have changed, names the files that
    // cannot be read, if there are any, and asks whether to go on with grey boxes in their places.
    bool ConfirmMissingPhotos();
    // True when all jobs were handed over; a failure has been told.
    bool Print();
    bool IsPrinting(); // Jobs are in the print server's queue.
    bool IsUnderWay(); // So they are, or a printer has not finished them.
    void Stop();
    // The next one differs from it: the album has changed, or how it is printed.
    void ForgetNewestPrint() { newest_print_.reset(); }
    void NoteProgress() { newest_progress_ = std::chrono::steady_clock::now(); }
    bool StandsStill(); // It may wait for a photo whose drive is silent, or for the printer.
    struct PrintResult {
        std::string file;    // What the last job became; empty when it went to a printer.
        bool failed = false; // Of any job. The person is told.
    };
    PrintResult& print_result() { return print_result_; } // Of the last print, as far as it is.
    void NoteLostJob(const std::string& name, std::string_view reason);
    void TellOfLostJobs(); // When nothing is printed any more.
    // Their pages are called as they were where the person chose them, whatever he does meanwhile.
    std::string ListJobs(const std::vector<std::string>& names) const;
    void NoteCovers(const std::string& title);
    AlbumPrintQueue& print_client() const { return *print_client_; }
    int GetNumPrintablePages();
    ici::Root GetPrintScriptGobForPageIndex(int index);
    ici::Root GetFixedPerforations();
    RC_Ptr<PRT_RenderMap> GetRenderMap();
    void ApplyPerforationOffset(UT_Matrix& matrix);

private:
    AB_AlbumDoc& document_;
    const std::unique_ptr<AlbumPrintQueue> print_client_;
    std::chrono::steady_clock::time_point newest_progress_;
    PrintResult print_result_;
    bool is_sending_ = false; // The print command has not come to its end.
    platform::LostJobs lost_jobs_;
    platform::PageNames cover_names_;
    struct Request {
        std::vector<int> sides;
        int copies, quality; // The album does not know them.
        bool operator==(const Request&) const = default;
    };
    std::optional<Request> newest_print_; // What the person has asked for last.
};
