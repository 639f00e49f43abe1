// Keeps the list of the print service's printers up to date on a thread of its own, so that nobody
// who lists printers waits for the service, and tells the program's windows when any printer comes
// or goes. It also knows whether a printer still has to print what the program has sent.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/print/printer.h"

namespace platform {

class ServicePrinter;

class PrinterWatch {
public:
    // The process's watch, which starts when it is first asked for.
    static std::shared_ptr<PrinterWatch> Get();
    // Ends it; the next one starts afresh, with the environment of that moment.
    static void Forget();

    explicit PrinterWatch(std::chrono::milliseconds interval);

    // Waits for the service's first answer only while the watch is younger than 0.2 s.
    std::vector<PrinterInfo> Printers();
    // So does the first of these, and the others while it is younger than 5 s. On a thread without
    // windows they wait as long as that takes.
    std::string DefaultPrinter(); // Empty without one.
    bool WaitForAnswer();
    PrinterHandle Open(std::string_view name); // Null when the service has no such printer.

    // Whether the list is known by now, or the service is not there.
    bool HasAnswer();

    // From `NoteSentJob` until the service has none of them any more.
    bool HasSentJobs() const { return sent_jobs_ > 0; }
    void NoteSentJob() { sent_jobs_++; }
    void CancelSentJobs();

private:
    void Watch(std::stop_token stop, std::vector<std::string> described);
    bool Publish(std::vector<PrinterInfo> printers, std::string default_printer);
    std::unique_lock<std::mutex> Await(std::chrono::milliseconds patience,
                                       const std::function<bool()>& is_known);

    const std::chrono::milliseconds interval_;
    const std::chrono::steady_clock::time_point started_ = std::chrono::steady_clock::now();
    const std::string descriptions_folder_;

    std::atomic<int> sent_jobs_ = 0; // Since the service last had none.
    std::mutex mutex_;
    std::condition_variable_any changed_;
    bool answered_ = false; // The queues are known, or the service is not there.
    bool searched_ = false; // So are the printers in the network.
    bool seen_ = false;     // Somebody has been given the list.
    std::vector<PrinterInfo> printers_;
    std::string default_printer_;
    std::map<std::string, std::shared_ptr<ServicePrinter>, std::less<>> opened_;
    std::jthread thread_;
};

} // namespace platform
