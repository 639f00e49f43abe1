// The server's window: the task that runs and those that wait.
#pragma once

#include <vector>

#include "platform/classes/dialog_object.h"

class RxPrintServerApp;

class RxPrintServerDlg : public platform::CDialog {
public:
    explicit RxPrintServerDlg(RxPrintServerApp& app) : app_(app) {}

    bool Show(); // In the upper left corner of the screen.

    void ShowPercent(int percent);
    void ShowName(const std::string& name);
    void ShowStatus(const std::string& text);
    void RefreshQueue();
    void EnableKill(bool enable);
    void UpdateClose(); // The button works while no client holds the server.

protected:
    bool OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void Enable(unsigned control, bool enable);
    std::vector<int32_t> SelectedTasks() const;
    void UpdateRemove();
    void OnRemove();
    void OnKill();
    void OnExecuteTasks();
    void OnDoubleClick(uint32_t keys, platform::Point point);
    void OnDestroy();

    RxPrintServerApp& app_;
    std::vector<int32_t> listed_; // The tasks of the list's lines.
};
