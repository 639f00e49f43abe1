// The component's line to the print server. It is made when it is needed, which may start the
// server, and let go after this process's last job, which lets the server end.
//
// A call that fails counts as 0. Events arrive between and during calls.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "printcom/print_server.h"

class RXPC_ServerEventSink;

class RXPC_ServerLink : public std::enable_shared_from_this<RXPC_ServerLink> {
public:
    // Connects if need be. A server of another version is never used.
    bool IsReachable();

    // The server owns the file when this answers a task's number.
    int32_t RenderFile(const std::string& name, const std::string& path);

    void Advise(const platform::ObjectRef& client_sink);
    bool IsExecutingMyJob();
    bool HasMyJobs() const { return !pending_jobs_.empty(); } // By the events so far.
    int32_t CancelMyJobs();
    int32_t CancelMyCurrentJob();
    int32_t CancelJob(int32_t id);

private:
    friend class RXPC_ServerEventSink;

    struct SentJob {
        std::string name;
        std::string path;
        int32_t id = 0;
    };

    template <auto method, typename... Arguments>
    auto Ask(const Arguments&... arguments);
    // For orders to stop, which nobody waits for when the server is held up: it obeys when it can.
    template <auto method, typename... Arguments>
    auto Tell(const Arguments&... arguments);

    int32_t Progress(int32_t id, const std::string& name, int16_t percent);
    int32_t Complete(int32_t id, const std::string& name, int16_t percent,
                     const std::string& error);
    // The server has let go of all jobs; of these it has told no end.
    void AllEnded(const std::vector<SentJob>& jobs);
    void ReleaseIfIdle();

    std::shared_ptr<RXPS_IPrintServer> server_;
    std::weak_ptr<RXPC_ServerEventSink> sink_; // The server's tasks hold it.
    std::shared_ptr<RXPC_IJobPrintCallback> client_sink_;
    std::set<int32_t> pending_jobs_;
    unsigned jobs_sent_ = 0;
    bool is_held_up_ = false; // The server, perhaps by a silent disk.
};
