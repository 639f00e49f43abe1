// The print server as a program. Started for a client ("-Embedding"), it has only a hidden frame
// and ends with its last client and task. Started by a person, it registers itself and shows its
// window until that is closed; with "-r" it only registers.
#pragma once

#include <memory>
#include <optional>

#include "platform/classes/application.h"
#include "platform/objects/create.h"
#include "printserver/task_queue.h"

class RxPrintServerDlg;

class RxPrintServerApp : public platform::CWinApp, private RXPS_QueueView {
public:
    RxPrintServerApp();
    ~RxPrintServerApp() override;

    bool InitInstance() override;
    int ExitInstance() override;

    RXPS_TaskQueue& queue() { return queue_; }
    RxPrintServerDlg* progress_window() const; // Null while there is none.

    // Has the queue run as soon as the current call is answered. False without a main window.
    bool PostExecuteTasks();
    void OnExecuteTasks();
    bool MakeVisible(bool show); // False unless it was started for a client.

    bool HasObjects() const { return objects_ > 0; }
    void CountObjects(int change);

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    bool StartForClient();
    bool StartForPerson();
    bool ShowProgressWindow();

    void RefreshQueue() override;
    void TaskStarted(const std::string& task_name) override;
    void ShowPercent(int percent) override;
    void TaskEnded(const std::string& error) override;
    void TellFailure(const platform::LostJobs& jobs) override;

    RXPS_TaskQueue queue_{*this};
    std::optional<platform::ClassRegistration> registration_;
    std::unique_ptr<RxPrintServerDlg> dialog_;
    std::optional<platform::ApplicationLock> awaiting_client_;
    bool for_automation_ = false;
    int objects_ = 0;
};
