#include "platform/print/service_job.h"

#include <algorithm>
#include <climits>
#include <functional>
#include <future>
#include <random>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>

#include "platform/base/text.h"
#include "platform/print/service_printer.h"

namespace platform {
namespace {

constexpr std::chrono::seconds job_patience{60};
constexpr std::chrono::milliseconds between_looks{100};

// The service refuses a name that is too long, is no UTF-8 or holds control characters.
std::string AcceptableJobName(std::string_view name) {
    std::string sound(CutText(SoundText(std::string(name)), 255));
    std::ranges::replace_if(
        sound, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return sound;
}

// The service keeps it with the job. By its name no job can be told from another: an album's pages
// have the same ones each time it is printed. Nor by its number, which a service that was killed
// may give again.
constexpr const char* mark_attribute = "albumist-job";

thread_local int asking_process = getpid();

// Begins the marks of all jobs that a process has asked for. Others may have its number and the
// person's name at other computers, and the same service.
std::string StartOfMarks(int process) {
    char computer[HOST_NAME_MAX + 1] = {};
    gethostname(computer, HOST_NAME_MAX);
    const std::string owner =
        std::string(computer) + "/" + cupsUser() + "/" + std::to_string(process);
    return std::to_string(std::hash<std::string>()(owner)) + "-";
}

std::string NewMark() {
    std::random_device random;
    return StartOfMarks(asking_process) + std::to_string(random()) + "-" + std::to_string(random());
}

// Those in the queue whose marks begin so, in the order in which they are printed.
std::vector<int> FindJobs(ServiceConnection& connection, const std::string& mark) {
    IppMessage request(ippNewRequest(IPP_OP_GET_JOBS));
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr,
                 "ipp://localhost/");
    const char* const wanted[] = {"job-id", mark_attribute};
    ippAddStrings(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                  std::size(wanted), nullptr, wanted);
    const IppMessage answer = connection.Ask(std::move(request));
    std::vector<int> found;
    int id = 0;
    bool marked = false;
    for (auto* attribute = ippFirstAttribute(answer.get()); attribute;
         attribute = ippNextAttribute(answer.get())) {
        const std::string_view name = ippGetName(attribute) ? ippGetName(attribute) : "";
        // The next job begins after one without a name.
        if (name.empty() || name == "job-id")
            id = ippGetInteger(attribute, 0);
        if (name.empty() || name == mark_attribute)
            marked = IppText(attribute).starts_with(mark);
        if (marked && id != 0)
            found.push_back(std::exchange(id, 0));
    }
    return found;
}

IppMessage AskAboutJob(ServiceConnection& connection, ipp_op_t question, int id) {
    IppMessage request(ippNewRequest(question));
    const std::string uri = "ipp://localhost/jobs/" + std::to_string(id);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "job-uri", nullptr, uri.c_str());
    return connection.Ask(std::move(request));
}

// A service that stands still, or is away, takes the job back when it goes on, which nobody waits
// for.
void TakeBack(const std::string& mark) {
    std::promise<void> done;
    const std::future<void> is_done = done.get_future();
    auto take_back = [mark, done = std::move(done)](std::stop_token stop) mutable {
        for (bool answered = false; !answered && !stop.stop_requested();) {
            ServiceConnection connection(std::chrono::hours(1), stop);
            for (const int id : FindJobs(connection, mark))
                AskAboutJob(connection, IPP_OP_CANCEL_JOB, id);
            answered = connection && !connection.timed_out();
            if (!answered)
                std::this_thread::sleep_for(between_looks);
        }
        done.set_value();
    };
    std::jthread work;
    try {
        work = std::jthread(std::move(take_back));
    } catch (const std::system_error&) {
        return; // The system has no room for another thread. Then the job stays in the queue.
    }
    if (is_done.wait_for(std::chrono::seconds(5)) == std::future_status::ready)
        return;
    static std::mutex mutex;
    static std::vector<std::jthread> left_behind; // Until the process ends.
    const std::lock_guard lock(mutex);
    left_behind.push_back(std::move(work));
}

class ServiceJob : public SpoolJob {
public:
    ServiceJob(std::string printer_name, const JobTicket& ticket, const ServiceOptions& options)
        : printer_name_(std::move(printer_name)), destination_(control_, printer_name_) {
        const std::string name = AcceptableJobName(ticket.name);
        if (!destination_)
            FailGone();
        else if (Create(name, options))
            StartDocument(name, ticket.raw ? CUPS_FORMAT_RAW : CUPS_FORMAT_PDF);
    }

    ~ServiceJob() override {
        data_.reset(); // The service drops a document that breaks off.
        if (was_asked_for_ && !ended_)
            TakeBack(mark_);
    }

    bool Write(std::string_view bytes) override {
        constexpr size_t most_at_once = 1 << 20;
        while (!failure() && !bytes.empty()) {
            const size_t count = std::min(bytes.size(), most_at_once);
            if (cupsWriteRequestData(data_->http(), bytes.data(), count) != HTTP_STATUS_CONTINUE)
                return IsWanted() && FailRefused("the connection broke off");
            bytes.remove_prefix(count);
        }
        return !failure();
    }

    bool EndPage() override { return !failure() && IsWanted(); }

    bool End() override {
        if (failure() || !IsWanted())
            return false;
        const ipp_status_t status =
            cupsFinishDestDocument(data_->http(), destination_.dest(), destination_.info());
        const std::string reason = data_->Reason();
        ended_ = data_->timed_out() ? HasArrived() : status <= IPP_STATUS_OK_CONFLICTING;
        return ended_ || (!failure() && IsWanted() && FailRefused(reason));
    }

private:
    bool Create(const std::string& name, const ServiceOptions& options) {
        cups_option_t* list = nullptr;
        int count = cupsAddOption(mark_attribute, mark_.c_str(), 0, &list);
        for (const auto& [key, value] : options)
            count = cupsAddOption(key.c_str(), value.c_str(), count, &list);
        cupsCreateDestJob(control_.http(), destination_.dest(), destination_.info(), &id_,
                          name.c_str(), count, list);
        cupsFreeOptions(count, list);
        const std::string reason = control_.Reason();
        was_asked_for_ = id_ != 0 || control_.timed_out();
        if (control_.timed_out()) {
            const std::vector<int> found = FindJobs(control_, mark_);
            id_ = found.empty() ? 0 : found.front();
        }
        return id_ != 0 || FailRefused(reason);
    }

    bool StartDocument(const std::string& name, const char* format) {
        data_.emplace(job_patience);
        return (*data_ && cupsStartDestDocument(data_->http(), destination_.dest(),
                                                destination_.info(), id_, name.c_str(), format, 0,
                                                nullptr, 1) == HTTP_STATUS_CONTINUE) ||
               FailRefused(data_->Reason());
    }

    bool IsOurs(ipp_t* job) const {
        return IppText(ippFindAttribute(job, mark_attribute, IPP_TAG_ZERO)) == mark_;
    }

    // Whether the service has the document, of which its answer got lost. One that has stood still
    // needs a moment to take it in, and one that is started anew may print it when it is back.
    bool HasArrived() {
        const auto end = std::chrono::steady_clock::now() + job_patience;
        for (int answers = 0; answers < 50; std::this_thread::sleep_for(between_looks)) {
            const IppMessage job = AskAboutJob(control_, IPP_OP_GET_JOB_ATTRIBUTES, id_);
            if (job && IsOurs(job.get()) && IppNumber(job.get(), "number-of-documents") > 0)
                return true;
            if (!job && std::chrono::steady_clock::now() > end)
                return FailGone();
            answers += job != nullptr;
        }
        return false;
    }

    // Fails the job when it has left the queue.
    bool IsWanted() {
        const IppMessage job = AskAboutJob(control_, IPP_OP_GET_JOB_ATTRIBUTES, id_);
        if (!job)
            return FailGone();
        const int state = IppNumber(job.get(), "job-state");
        const bool forgotten = !IsOurs(job.get());
        if (state == IPP_JSTATE_ABORTED && !forgotten)
            return FailRefused("the print service gave it up");
        if (state != IPP_JSTATE_CANCELED && !forgotten)
            return true;
        // The jobs of a printer that is removed are cancelled too, but nobody asked for that.
        if (!ServiceDestination(control_, printer_name_))
            return FailGone();
        // Nor for the end of a service that was killed, which forgets its youngest jobs.
        if (forgotten && data_ && data_->IsClosed())
            return FailRefused("the print service was started anew");
        return Fail("The job was cancelled.", true);
    }

    bool FailGone() { return Fail("The printer \"" + printer_name_ + "\" cannot be reached."); }

    bool FailRefused(const std::string& reason) {
        return Fail("The printer \"" + printer_name_ + "\" did not take the job: " + reason);
    }

    const std::string printer_name_;
    const std::string mark_ = NewMark();
    // The document occupies its connection from start to end, so questions need another.
    ServiceConnection control_{job_patience};
    std::optional<ServiceConnection> data_;
    ServiceDestination destination_;
    int id_ = 0;
    bool was_asked_for_ = false; // So the service may have it.
    bool ended_ = false;
};

} // namespace

std::unique_ptr<SpoolJob> StartServiceJob(const std::string& printer_name, const JobTicket& ticket,
                                          const ServiceOptions& options) {
    return std::make_unique<ServiceJob>(printer_name, ticket, options);
}

void PrintForProcess(int process) {
    asking_process = process;
}

std::optional<bool> HasServiceJobs(std::stop_token stop) {
    ServiceConnection connection(std::chrono::seconds(30), std::move(stop));
    const bool has_jobs = !FindJobs(connection, StartOfMarks(getpid())).empty();
    return connection && !connection.timed_out() ? std::optional(has_jobs) : std::nullopt;
}

bool CancelServiceJobs() {
    ServiceConnection connection(std::chrono::seconds(5));
    std::vector<int> jobs = FindJobs(connection, StartOfMarks(getpid()));
    // The last one first, or the service would begin each in turn.
    for (; !jobs.empty() && !connection.timed_out(); jobs.pop_back())
        AskAboutJob(connection, IPP_OP_CANCEL_JOB, jobs.back());
    return connection && !connection.timed_out();
}

} // namespace platform
