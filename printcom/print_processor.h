// The other road of a job: a plug-in of the spooler that renders job scripts itself, and gets them
// as raw jobs. This system's spooler has no plug-ins, so here it is never installed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/print/printer.h"

// What a spooler knows of its print processors. The answers given here are this system's.
class RXPC_ProcessorTable {
public:
    virtual ~RXPC_ProcessorTable() = default;

    virtual std::vector<std::string> EnumPrintProcessors() { return {}; }
    virtual std::string GetPrintProcessorDirectory() { return {}; }
    virtual bool AddPrintProcessor(const std::string& /*path*/, std::string_view /*name*/) {
        return false;
    }
    virtual bool SetJob(platform::SpoolJob& /*job*/, std::string_view /*data_type*/,
                        std::string_view /*processor*/) {
        return false;
    }
};

class RXPC_PrintProcessor {
public:
    static RXPC_PrintProcessor& OfProcess();
    // Installs the processor if the spooler does not have it yet.
    explicit RXPC_PrintProcessor(RXPC_ProcessorTable& table);

    bool IsInstalled();
    bool IsUsableFor(std::string_view printer_name);
    bool Spool(std::string_view document_name, std::string_view printer_name,
               std::string_view job_script);

private:
    bool Install();

    RXPC_ProcessorTable& table_;
    bool installed_ = false;
};
