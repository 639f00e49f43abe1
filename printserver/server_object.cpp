#include "printserver/server_object.h"

#include <algorithm>

#include "printserver/application.h"
#include "printserver/render_task.h"

RxPrintServerOle::RxPrintServerOle(RxPrintServerApp& app) : app_(app) {
    app_.CountObjects(+1);
}

RxPrintServerOle::~RxPrintServerOle() {
    // The line to a client may hold an object until after the application has ended.
    if (platform::CWinApp::Get() == &app_)
        app_.CountObjects(-1);
}

int32_t RxPrintServerOle::RenderFile(const std::string& name, const std::string& script_file,
                                     bool delete_when_done, int32_t client,
                                     const platform::ObjectRef& callback, int16_t progress_step) {
    auto task = std::make_unique<RXPS_RenderTask>(RXPS_RenderTask::Order{
        name, script_file, delete_when_done, client, callback, progress_step});
    const int32_t task_id = task->id();
    app_.queue().Enqueue(std::move(task));
    return app_.PostExecuteTasks() ? task_id : 0;
}

bool RxPrintServerOle::IsExecutingTaskOfClient(int32_t client) {
    return app_.queue().IsExecutingTaskOfClient(client);
}

int16_t RxPrintServerOle::GetNumTasksOfClient(int32_t client) {
    return static_cast<int16_t>(std::min(app_.queue().CountTasksOfClient(client), INT16_MAX));
}

int32_t RxPrintServerOle::CancelCurrentTask() {
    return app_.queue().AbortCurrent();
}

int32_t RxPrintServerOle::CancelCurrentTaskOfClient(int32_t client) {
    return IsExecutingTaskOfClient(client) && CancelCurrentTask();
}

int32_t RxPrintServerOle::CancelTask(int32_t task) {
    return app_.queue().RemoveById(task);
}

int32_t RxPrintServerOle::CancelTasksOfClient(int32_t client) {
    return app_.queue().RemoveByClient(client);
}

int32_t RxPrintServerOle::MakeVisible(bool show) {
    return app_.MakeVisible(show);
}
