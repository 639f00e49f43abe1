// Lets a person walk through the folders and choose one.
#pragma once

#include <string>
#include <vector>

#include "platform/classes/dialog_object.h"

class AB_ChooseFolder : public platform::CDialog {
public:
    // It starts in the nearest folder that exists on the way to `path`, which may end in the name
    // of a file. When DoModal answers IDOK, `path` is the chosen folder. An empty title is the
    // usual one.
    AB_ChooseFolder(std::string& path, std::string title, platform::WindowHandle parent = 0);

protected:
    bool OnInitDialog() override;
    void OnOK() override; // A selected folder is opened first.
    const platform::MessageMap& GetMessageMap() const override;

private:
    void ShowFolder(std::string folder);
    void OnDrawFolder(uint32_t control, platform::DrawItem& item);
    void OnOpenSelected();
    void OnUp();

    std::string& path_;
    std::string title_;
    std::string folder_;
    std::vector<std::string> subfolders_; // As the list has them.
};
