// The working part of the component: it makes a job of a print-dialog record, chooses its road,
// writes its script and sends it.
#pragma once

#include <memory>

#include "printcom/job.h"
#include "printcom/print_processor.h"
#include "printcom/server_link.h"

class RXPC_JobEngine {
public:
    explicit RXPC_JobEngine(RXPC_PrintProcessor& processor = RXPC_PrintProcessor::OfProcess())
        : processor_(processor) {}
    RXPC_JobEngine(const RXPC_JobEngine&) = delete;
    ~RXPC_JobEngine(); // Cancels the jobs of this process.

    // Replaces the job. Without a quality the resolution counts. False when it has no destination.
    bool SetUpJob(const std::string& name, int32_t page_count, platform::PRINTDLG* dialog,
                  RXPC_ColourModeEnum colour, RXPC_PrintQualityEnum quality,
                  double dots_per_inch = 0);
    // These two leave the record's printer in the job.
    RXPC_PrintDestinationEnum ChooseDestination(platform::PRINTDLG* dialog);
    bool IsValidColourMode(platform::PRINTDLG* dialog, RXPC_ColourModeEnum colour);

    void AddDevParam(RXPC_DevParam parameter) { job_.parameters.push_back(std::move(parameter)); }
    void AddHeaderLine(const std::string& line) { job_.header_lines.push_back(line); }
    void AddOnlyRenderPage(int32_t page);
    void AddDependentFile(const std::string& path);

    bool WriteJobScript(const std::string& client_script, const std::string& path) const;
    // The number of the last job that went out, 0 on the print processor's road. Nothing when not
    // all went out. Throws E_ABORT when a person did not want to wait for a disk.
    std::optional<int32_t> RunJob(const std::string& client_script);

    RXPC_ServerLink& server() const { return *server_; }

private:
    // What the client wrote. Work that was left behind may still read it.
    struct Document {
        std::string script;
        std::string_view text = {}; // The part of the script that is the document.
    };
    using DocumentPtr = std::shared_ptr<const Document>;

    void TakePrinter(const platform::DEVNAMES& names);
    static DocumentPtr ReadDocument(const std::string& client_script); // Null when it has none.
    static bool HasRoomFor(const RXPC_Job& job, const DocumentPtr& document);
    std::optional<int32_t> SendJob(const RXPC_Job& job, const DocumentPtr& document);

    RXPC_PrintProcessor& processor_;
    const std::shared_ptr<RXPC_ServerLink> server_ = std::make_shared<RXPC_ServerLink>();
    RXPC_Job job_;
    bool set_up_ = false;
};
