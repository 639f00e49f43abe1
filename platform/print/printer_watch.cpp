#include "platform/print/printer_watch.h"

#include <algorithm>
#include <utility>

#include "platform/base/patience.h"
#include "platform/print/described_printer.h"
#include "platform/print/service_job.h"
#include "platform/print/service_printer.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds usual_interval{3000};
constexpr std::chrono::milliseconds wait_for_list{180};
constexpr std::chrono::milliseconds wait_for_printer{5000};
constexpr int rounds_between_searches = 20; // Of the network.

struct ProcessWatch {
    std::mutex mutex;
    std::shared_ptr<PrinterWatch> watch;
};

ProcessWatch& TheProcessWatch() {
    static ProcessWatch process;
    return process;
}

const PrinterInfo* FindListed(const std::vector<PrinterInfo>& printers, std::string_view name) {
    const auto found = std::ranges::find(printers, name, &PrinterInfo::name);
    return found == printers.end() ? nullptr : &*found;
}

std::vector<PrinterInfo> WithDiscovered(std::vector<PrinterInfo> queues,
                                        const std::vector<PrinterInfo>& discovered) {
    for (const PrinterInfo& printer : discovered)
        if (!FindListed(queues, printer.name))
            queues.push_back(printer);
    return queues;
}

std::vector<std::string> DescribedNames(std::string_view folder) {
    std::vector<std::string> names;
    for (const DescriptionFile& file : ListDescribedPrinters(folder))
        names.push_back(file.info.name);
    return names;
}

} // namespace

std::shared_ptr<PrinterWatch> PrinterWatch::Get() {
    ProcessWatch& process = TheProcessWatch();
    const std::lock_guard lock(process.mutex);
    if (!process.watch)
        process.watch = std::make_shared<PrinterWatch>(usual_interval);
    return process.watch;
}

void PrinterWatch::Forget() {
    ProcessWatch& process = TheProcessWatch();
    const std::lock_guard lock(process.mutex);
    process.watch.reset();
}

PrinterWatch::PrinterWatch(std::chrono::milliseconds interval)
    : interval_(interval), descriptions_folder_(GetDescriptionsFolder()) {
    thread_ =
        std::jthread([this, described = DescribedNames(descriptions_folder_)](
                         std::stop_token stop) mutable { Watch(stop, std::move(described)); });
}

void PrinterWatch::Watch(std::stop_token stop, std::vector<std::string> described) {
    // Of the last two searches, since a single one often misses a printer.
    std::vector<PrinterInfo> discovered;
    std::vector<PrinterInfo> discovered_before;
    int rounds_until_search = 0;
    while (!stop.stop_requested()) {
        // While the service is away, what it said last still holds.
        if (const auto listing = ListServicePrinters(stop)) {
            const auto publish = [&] {
                if (Publish(WithDiscovered(WithDiscovered(listing->printers, discovered),
                                           discovered_before),
                            listing->default_printer))
                    NotifySettingChange("devices");
            };
            publish();
            if (rounds_until_search-- == 0) {
                rounds_until_search = rounds_between_searches - 1;
                if (auto found = DiscoverPrinters(stop)) {
                    discovered_before = std::exchange(discovered, std::move(*found));
                    publish();
                }
            }
        }
        if (auto now = DescribedNames(descriptions_folder_); now != described) {
            described = std::move(now);
            NotifySettingChange("devices");
        }
        // While the service does not tell, it may still have them. Nor does it know of newer ones.
        if (int sent = sent_jobs_; sent > 0 && !HasServiceJobs(stop).value_or(true) &&
                                   sent_jobs_.compare_exchange_strong(sent, 0))
            NotifySettingChange("jobs");
        std::unique_lock lock(mutex_);
        answered_ = searched_ = true;
        changed_.notify_all();
        changed_.wait_for(lock, stop, interval_, [] { return false; });
    }
}

// Answers whether somebody holds a list that is no longer true.
bool PrinterWatch::Publish(std::vector<PrinterInfo> printers, std::string default_printer) {
    const std::lock_guard lock(mutex_);
    const bool changed =
        !std::ranges::equal(printers, printers_, {}, &PrinterInfo::name, &PrinterInfo::name);
    printers_ = std::move(printers);
    default_printer_ = std::move(default_printer);
    for (const auto& [name, printer] : opened_)
        printer->SetListed(FindListed(printers_, name) != nullptr);
    answered_ = true;
    changed_.notify_all();
    return changed && seen_;
}

// Threads that wait for disks for ever have no windows, and can wait for a printer too.
std::unique_lock<std::mutex> PrinterWatch::Await(std::chrono::milliseconds patience,
                                                 const std::function<bool()>& is_known) {
    std::unique_lock lock(mutex_);
    if (WaitsForDisksForEver())
        changed_.wait(lock, is_known);
    else
        changed_.wait_until(lock, started_ + patience, is_known);
    return lock;
}

std::vector<PrinterInfo> PrinterWatch::Printers() {
    std::unique_lock lock(mutex_);
    changed_.wait_until(lock, started_ + wait_for_list, [this] { return answered_; });
    seen_ = true;
    return printers_;
}

std::string PrinterWatch::DefaultPrinter() {
    const auto lock = Await(wait_for_list, [this] { return answered_; });
    return FindListed(printers_, default_printer_) ? default_printer_ : "";
}

bool PrinterWatch::WaitForAnswer() {
    const auto lock = Await(wait_for_printer, [this] { return answered_; });
    return answered_;
}

bool PrinterWatch::HasAnswer() {
    const std::lock_guard lock(mutex_);
    return answered_;
}

void PrinterWatch::CancelSentJobs() {
    if (CancelServiceJobs())
        sent_jobs_ = 0;
}

PrinterHandle PrinterWatch::Open(std::string_view name) {
    const auto lock =
        Await(wait_for_printer, [&] { return searched_ || FindListed(printers_, name); });
    const PrinterInfo* listed = FindListed(printers_, name);
    if (!listed)
        return nullptr;
    // Another driver under the old name is another printer.
    std::shared_ptr<ServicePrinter>& printer = opened_[listed->name];
    if (!printer || printer->info().driver != listed->driver)
        printer = std::make_shared<ServicePrinter>(*listed);
    return printer;
}

} // namespace platform
