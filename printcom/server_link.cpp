#include "printcom/server_link.h"

#include <set>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/objects/create.h"
#include "platform/windows/message_queue.h"
#include "printcom/messages.h"
#include "printcom/texts.h"

using namespace platform;

namespace {

constexpr int16_t progress_step = 5;
constexpr int32_t nobody_listens = -1;

int32_t ThisClient() {
    return getpid();
}

// Where the registry knows no server that starts, it is the one in the program folder.
ObjectRef CreateServer() {
    using Server = RXPS_IPrintServer;
    ObjectRef server;
    if (!Succeeded(CreateObject(Server::prog_id, server)))
        CreateObject(Server::class_id, GetProgramFolder() + Server::program_name, server);
    return server;
}

} // namespace

// Takes the server's events. Only the server's tasks hold it, so its end says that they are all
// gone, whether they were done, cancelled, or died with the server.
class RXPC_ServerEventSink : public Implements<RXPC_IJobPrintCallback> {
public:
    explicit RXPC_ServerEventSink(std::weak_ptr<RXPC_ServerLink> link) : link_(std::move(link)) {}

    ~RXPC_ServerEventSink() override {
        std::erase_if(jobs, [&](const auto& job) { return IsCompleted(job.id); });
        RunOnThread(thread_, [link = link_, open = std::move(jobs)] {
            if (const auto alive = link.lock())
                alive->AllEnded(open);
        });
    }

    int32_t PrintJobProgress(int32_t job_id, const std::string& name, int16_t percent) override {
        const auto link = link_.lock();
        return link ? link->Progress(job_id, name, percent) : nobody_listens;
    }

    int32_t PrintJobComplete(int32_t job_id, const std::string& name, int16_t percent,
                             const std::string& error) override {
        completed_.insert(job_id);
        const auto link = link_.lock();
        return link ? link->Complete(job_id, name, percent, error) : nobody_listens;
    }

    HRESULT PrintJobSaved(int32_t job_id, const std::string& path) override {
        const auto link = link_.lock();
        const auto client = link ? link->client_sink_ : nullptr;
        return client ? client->PrintJobSaved(job_id, path) : S_FALSE;
    }

    bool IsCompleted(int32_t job_id) const { return completed_.contains(job_id); }

    std::vector<RXPC_ServerLink::SentJob> jobs;

private:
    const std::weak_ptr<RXPC_ServerLink> link_;
    const std::thread::id thread_ = std::this_thread::get_id();
    std::set<int32_t> completed_; // A job may be complete before its number is known.
};

// A server that has gone is let go, so that the next job gets a new one.
template <auto method, typename... Arguments>
auto RXPC_ServerLink::Ask(const Arguments&... arguments) {
    const auto server = server_; // An event may release the connection during the call.
    using Result = decltype((server.get()->*method)(arguments...));
    try {
        const Result result = server ? (server.get()->*method)(arguments...) : Result();
        is_held_up_ = false;
        return result;
    } catch (const ObjectError& error) {
        is_held_up_ = error.status() == RPC_E_TIMEOUT;
        const bool gone =
            error.status() == RPC_E_DISCONNECTED || error.status() == RPC_E_SERVER_DIED;
        if (gone && server_ == server)
            server_ = nullptr;
        return Result();
    }
}

template <auto method, typename... Arguments>
auto RXPC_ServerLink::Tell(const Arguments&... arguments) {
    constexpr std::chrono::milliseconds at_first{1000}, from_then_on{1};
    const CallTimeLimit limit(is_held_up_ ? from_then_on : at_first);
    return Ask<method>(arguments...);
}

bool RXPC_ServerLink::IsReachable() {
    if (server_)
        return true;
    const auto server = Dispatch<RXPS_IPrintServer>(CreateServer());
    server_ = server;
    const bool fits = Ask<&RXPS_IPrintServer::GetVersion>() == RXPS_IPrintServer::version;
    server_ = fits ? server : nullptr;
    return fits;
}

int32_t RXPC_ServerLink::RenderFile(const std::string& name, const std::string& path) {
    // Nothing tells of a server that died while it had no job of ours.
    Ask<&RXPS_IPrintServer::GetVersion>();
    if (!IsReachable())
        return 0;
    std::shared_ptr<RXPC_ServerEventSink> sink = sink_.lock();
    if (!sink)
        sink_ = sink = std::make_shared<RXPC_ServerEventSink>(weak_from_this());

    const auto server = server_;
    const int32_t id = Ask<&RXPS_IPrintServer::RenderFile>(name, path, true, ThisClient(),
                                                           ObjectRef(sink), progress_step);
    if (id == 0)
        return 0;
    sink->jobs.push_back({name, path, id});
    if (!sink->IsCompleted(id))
        pending_jobs_.insert(id);
    jobs_sent_++;
    // An earlier job's end may have let go of the server just before it got this one.
    if (!server_) {
        server_ = server;
        ReleaseIfIdle();
    }
    return id;
}

void RXPC_ServerLink::Advise(const ObjectRef& client_sink) {
    client_sink_ = Dispatch<RXPC_IJobPrintCallback>(client_sink);
}

bool RXPC_ServerLink::IsExecutingMyJob() {
    return Ask<&RXPS_IPrintServer::IsExecutingTaskOfClient>(ThisClient());
}

int32_t RXPC_ServerLink::CancelMyJobs() {
    pending_jobs_.clear();
    return Tell<&RXPS_IPrintServer::CancelTasksOfClient>(ThisClient());
}

int32_t RXPC_ServerLink::CancelMyCurrentJob() {
    return Tell<&RXPS_IPrintServer::CancelCurrentTaskOfClient>(ThisClient());
}

int32_t RXPC_ServerLink::CancelJob(int32_t id) {
    pending_jobs_.erase(id);
    return Tell<&RXPS_IPrintServer::CancelTask>(id);
}

int32_t RXPC_ServerLink::Progress(int32_t id, const std::string& name, int16_t percent) {
    const auto client = client_sink_;
    return client ? client->PrintJobProgress(id, name, percent) : nobody_listens;
}

int32_t RXPC_ServerLink::Complete(int32_t id, const std::string& name, int16_t percent,
                                  const std::string& error) {
    pending_jobs_.erase(id);
    const auto client = client_sink_;
    const int32_t answer =
        client ? client->PrintJobComplete(id, name, percent, error) : nobody_listens;
    ReleaseIfIdle();
    return answer;
}

void RXPC_ServerLink::ReleaseIfIdle() {
    const unsigned sent_before = jobs_sent_;
    // The answer is out of date when another job went out while it was awaited.
    if (Ask<&RXPS_IPrintServer::GetNumTasksOfClient>(ThisClient()) == 0 &&
        jobs_sent_ == sent_before)
        server_ = nullptr;
}

// The server deletes the file of a job that is cancelled. One that is left was lost with the
// server.
void RXPC_ServerLink::AllEnded(const std::vector<SentJob>& jobs) {
    std::vector<SentJob> lost;
    for (const SentJob& job : jobs) {
        if (std::error_code error; DeleteFile(job.path, error))
            lost.push_back(job);
    }
    ReleaseIfIdle();
    const std::string text =
        lost.empty() ? "" : RXPC_FailureText(IDS_SERVER_LOST, lost.front().name);
    bool is_told = lost.empty();
    // The client's failure is its own affair; the other jobs are still told.
    const auto tell = [](const auto& event) {
        try {
            event();
        } catch (const ObjectError&) {
        }
    };
    for (const SentJob& job : lost)
        tell([&] { is_told |= Complete(job.id, job.name, 0, text) == RXPC_client_tells; });
    if (!is_told)
        RXPC_Tell(text);
    for (const SentJob& job : jobs)
        pending_jobs_.erase(job.id);
    if (const auto client = client_sink_; client && pending_jobs_.empty())
        tell([&] { client->PrintJobsEnded(); });
}
