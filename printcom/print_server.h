// What the print component asks of the print server: one queue of job scripts for all clients.
#pragma once

#include "printcom/printcom.h"

struct RXPS_IPrintServer : virtual platform::Object {
    static constexpr platform::Guid id{"{629CACAD-B028-11D2-BA9E-00A024BF101B}"};
    static constexpr platform::Guid class_id{"{629CACAE-B028-11D2-BA9E-00A024BF101B}"};
    static constexpr const char* prog_id = "RxPrintServer2";
    static constexpr const char* program_name = "RxPrintServer";
    static constexpr float version = 2.0f;
    using I = RXPS_IPrintServer;

    virtual float GetVersion() { return Call<&I::GetVersion>(); }
    // Answers the task's number, or 0. `callback` has the numbers of RXPC_IJobPrintCallback, and is
    // let go only after the file has been deleted.
    virtual int32_t RenderFile(const std::string& name, const std::string& script_file,
                               bool delete_when_done, int32_t client,
                               const platform::ObjectRef& callback, int16_t progress_step) {
        return Call<&I::RenderFile>(name, script_file, delete_when_done, client, callback,
                                    progress_step);
    }
    virtual bool IsExecutingTaskOfClient(int32_t client) {
        return Call<&I::IsExecutingTaskOfClient>(client);
    }
    virtual int16_t GetNumTasksOfClient(int32_t client) {
        return Call<&I::GetNumTasksOfClient>(client);
    }
    // These answer how many tasks were removed or told to stop.
    virtual int32_t CancelCurrentTask() { return Call<&I::CancelCurrentTask>(); }
    virtual int32_t CancelCurrentTaskOfClient(int32_t client) {
        return Call<&I::CancelCurrentTaskOfClient>(client);
    }
    virtual int32_t CancelTask(int32_t task) { return Call<&I::CancelTask>(task); }
    virtual int32_t CancelTasksOfClient(int32_t client) {
        return Call<&I::CancelTasksOfClient>(client);
    }
    // Shows or hides the window of a server that was started for a client; 0 from any other.
    virtual int32_t MakeVisible(bool show) { return Call<&I::MakeVisible>(show); }

    using Members = platform::Methods<&I::GetVersion, &I::RenderFile, &I::IsExecutingTaskOfClient,
                                      &I::GetNumTasksOfClient, &I::CancelCurrentTask,
                                      &I::CancelCurrentTaskOfClient, &I::CancelTask,
                                      &I::CancelTasksOfClient, &I::MakeVisible>;
};
