// The document's side of the print component: it hands over page scripts as jobs for the
// application's printer, and asks about those that are still in the print server's queue.
//
// A shell that prints makes one in `ConnectPrintClient`. The server starts only with the first
// print.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "albumist/document/album_shell.h"
#include "printcom/printcom.h"

// Tells the person why, and which pages are to be printed again. Answers false, which is what a
// command answers that could not print.
bool RefusePrinting(unsigned text_id, std::string_view insert = {},
                    const std::string& lost_pages = {});

class AB_PrintClient : public AlbumPrintQueue {
public:
    AB_PrintClient();           // Tells the person when there is no component.
    ~AB_PrintClient() override; // Cancels the jobs that are not printed yet.

    bool IsConnected() const override { return script_ && queue_; }
    RXPC_PrintDestinationEnum GetPrintDestinationType() override;
    bool PrintScript(const std::string& name, const std::string& script_path, int page_count,
                     bool turned, int32_t& job_id) override;
    bool HasMyJobs() override;
    void CancelJob(int32_t job_id) override;
    void CancelMyJobs() override;

private:
    void Connect();
    bool CreateAndRunPrintJob(const std::string& name, const std::string& script_path,
                              int page_count, bool turned, int32_t& job_id);

    std::shared_ptr<RXPC_IPrintRXScript> script_;
    std::shared_ptr<RXPC_IPrintQueue> queue_;
    int32_t cookie_ = 0;
};
