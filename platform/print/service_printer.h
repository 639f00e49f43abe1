// The printers of the print service: finding them, and what becomes of their jobs.
#pragma once

#include <atomic>
#include <mutex>
#include <optional>
#include <vector>

#include "platform/print/printer.h"
#include "platform/print/service_connection.h"

namespace platform {

struct ServiceListing {
    std::vector<PrinterInfo> printers;
    std::string default_printer;
};

// The service's own queues. Nothing when it is not there or does not answer.
std::optional<ServiceListing> ListServicePrinters(std::stop_token stop);
// Printers in the network that have no queue yet, as far as this search finds them. It takes a
// moment.
std::optional<std::vector<PrinterInfo>> DiscoverPrinters(std::stop_token stop);

// A printer as the service's library knows it, with all its attributes.
class ServiceDestination {
public:
    ServiceDestination(ServiceConnection& connection, const std::string& name);

    explicit operator bool() const { return info_ != nullptr; }
    cups_dest_t* dest() const { return dest_.get(); }
    cups_dinfo_t* info() const { return info_.get(); }

private:
    DestinationRecord dest_;
    std::unique_ptr<cups_dinfo_t, ReleasedBy<cupsFreeDestInfo>> info_;
};

class ServicePrinter : public Printer {
public:
    explicit ServicePrinter(PrinterInfo info);

    bool IsListed() const override { return listed_; }
    const PrinterDescription* description() override;
    std::unique_ptr<SpoolJob> StartJob(const JobTicket& ticket) override;

    void SetListed(bool listed) { listed_ = listed; }

private:
    using Clock = std::chrono::steady_clock;

    const std::chrono::seconds patience_; // That of the thread which opened it.
    std::atomic<bool> listed_ = true;
    std::mutex mutex_;
    Clock::time_point silent_until_; // One choice asks many things, and waits only for the first.
    std::optional<PrinterDescription> description_;
};

} // namespace platform
