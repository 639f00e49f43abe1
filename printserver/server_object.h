// What a client holds of the server. It has no state: all objects feed the application's one queue.
#pragma once

#include "printcom/print_server.h"

class RxPrintServerApp;

class RxPrintServerOle : public platform::Implements<RXPS_IPrintServer> {
public:
    explicit RxPrintServerOle(RxPrintServerApp& app);
    ~RxPrintServerOle() override;

    float GetVersion() override { return version; }
    int32_t RenderFile(const std::string& name, const std::string& script_file,
                       bool delete_when_done, int32_t client, const platform::ObjectRef& callback,
                       int16_t progress_step) override;
    bool IsExecutingTaskOfClient(int32_t client) override;
    int16_t GetNumTasksOfClient(int32_t client) override;
    int32_t CancelCurrentTask() override;
    int32_t CancelCurrentTaskOfClient(int32_t client) override;
    int32_t CancelTask(int32_t task) override;
    int32_t CancelTasksOfClient(int32_t client) override;
    int32_t MakeVisible(bool show) override;

private:
    const platform::ApplicationLock lock_;
    RxPrintServerApp& app_;
};
