// One printer, of the print service or described in a text file, and the jobs that it takes.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/print/description.h"

namespace platform {

constexpr uint32_t PRINTER_ATTRIBUTE_DIRECT = 0x0002;
constexpr uint32_t PRINTER_ATTRIBUTE_NETWORK = 0x0010;
constexpr uint32_t PRINTER_ATTRIBUTE_WORK_OFFLINE = 0x0400;

// The port of printers whose jobs become files.
constexpr std::string_view file_port = "FILE:";

// What is known of a printer without asking it.
struct PrinterInfo {
    std::string name;
    std::string port;   // "USB001", "CUPS:" or `file_port`.
    std::string driver; // Its make and model.
    uint32_t attributes = 0;
    bool operator==(const PrinterInfo&) const = default;
};

// Why a job did not get through.
struct PrintFailure {
    std::string reason;     // For a person; empty while all is well.
    bool cancelled = false; // Somebody took the job out of the printer's queue.
    explicit operator bool() const { return !reason.empty(); }
};

struct JobTicket {
    std::string name;
    DEVMODE mode = {};
    bool raw = false; // The bytes are the printer's own code, and no PDF.
};

// A job on its way to a printer. After the first failure every step fails, also when the job could
// not even begin. A job that is destroyed before its `End` is taken back and leaves nothing behind.
class SpoolJob {
public:
    virtual ~SpoolJob() = default;

    virtual bool Write(std::string_view bytes) = 0;
    // Tells that a page is complete, and answers whether the job is still wanted.
    virtual bool EndPage() = 0;
    virtual bool End() = 0;

    const PrintFailure& failure() const { return failure_; }

protected:
    bool Fail(std::string reason, bool cancelled = false) {
        if (!failure_)
            failure_ = {std::move(reason), cancelled};
        return false;
    }

private:
    PrintFailure failure_;
};

class Printer {
public:
    explicit Printer(PrinterInfo info) : info_(std::move(info)) {}
    virtual ~Printer() = default;

    const PrinterInfo& info() const { return info_; }
    // Whether the computer has it now. One that is away takes no jobs, but still tells what it can.
    virtual bool IsListed() const = 0;
    // Fetched when it is first asked for, and then kept. Null when the printer does not answer.
    virtual const PrinterDescription* description() = 0;
    virtual std::unique_ptr<SpoolJob> StartJob(const JobTicket& ticket) = 0;

private:
    PrinterInfo info_;
};

// An open printer; letting go of the handle closes it.
using PrinterHandle = std::shared_ptr<Printer>;

} // namespace platform
