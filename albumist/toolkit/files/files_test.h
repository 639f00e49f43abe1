// For tests of the file dialog: a home with the usual folders, preferences, and a person who does
// things while the dialog is open.
#pragma once

#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_host.h"
#include "albumist/foundation/text.h"
#include "albumist/toolkit/files/file_dialog.h"
#include "albumist/toolkit/toolkit_test.h"
#include "platform/base/path.h"
#include "platform/classes/thread.h"

class FilesTest : public ToolkitTest {
protected:
    using Texts = std::vector<std::string>;

    struct Services : RecordingServices {
        APP_Prefs* GetPreferences() override { return &*preferences; }
        std::optional<APP_Prefs> preferences;
    };

    FilesTest() {
        StartScripting();
        program.preferences.emplace("Software\\Test").Load(2);
        VQK_SetServices(&program);
        FD_GetPlacements().clear();
        Make({"Desktop/", "Documents/", "Pictures/"});
    }
    ~FilesTest() override {
        DestroyWindows();
        VQK_SetServices(nullptr);
        program.preferences.reset();
        StopScripting();
        std::filesystem::current_path(directory_);
    }

    // Of a name below the home, in the system's form and in the program's.
    std::string System(const std::string& name) const { return folders.system_home() + "/" + name; }
    std::string Path(const std::string& name) const { return platform::ProgramPath(System(name)); }

    // What ends in a slash becomes a folder.
    void Make(const Texts& names, const std::string& contents = "x") {
        for (const std::string& name : names) {
            const std::filesystem::path path = System(name);
            std::filesystem::create_directories(path.parent_path());
            if (!name.ends_with('/'))
                std::ofstream(path) << contents;
        }
    }

    // The paths that the dialog answers. It is cancelled when it is still open after the actions.
    Texts Run(FD_FileDialog&& file_dialog, const std::function<void()>& actions) {
        shown = &file_dialog;
        open_ = true;
        const std::function<void()> act = [&] {
            if (platform::GetActiveWindow() != *shown)
                return host.Then(act); // A slow disk is still being waited for.
            actions();
            Pump();
            if (IsOpen())
                shown->SendMessage(platform::WM_COMMAND, platform::IDCANCEL);
        };
        host.Then(act);
        return shown->DoModal() == platform::IDOK ? shown->GetPathNames() : Texts();
    }

    // Like the dialog's own loop, which lets it see its keys first.
    void Pump() {
        for (platform::Message message; platform::PeekMessage(message);) {
            // By this a dialog that has ended wakes its loop.
            open_ = open_ && !(message.message == platform::WM_NULL && message.window == *shown);
            if (!platform::CWinThread::Current().PreTranslateMessage(message)) {
                platform::TranslateMessage(message);
                platform::DispatchMessage(message);
            }
        }
    }
    void Wait(int milliseconds = 1000) {
        Pump();
        host.AdvanceClock(milliseconds);
    }

    bool IsOpen() const { return open_; }
    platform::WindowHandle Control(unsigned id) { return platform::GetDlgItem(*shown, id); }
    FD_FileView& List() { return shown->GetFileView(); }
    std::string Name() { return platform::GetWindowText(Control(IDC_FILES_NAME)); }
    void Command(unsigned id) {
        shown->SendMessage(platform::WM_COMMAND, id);
        Wait();
    }
    void GoTo(const std::string& folder) {
        EXPECT_TRUE(shown->GetFolderTree().SelectPath(Path(folder), false)) << folder;
        Wait();
    }
    void Type(const std::string& text) {
        platform::FocusControl(Control(IDC_FILES_NAME));
        host.Type(text);
        Pump();
    }

    Texts Listed() {
        Texts labels;
        for (int i = 0; i < List().GetItemCount(); i++)
            labels.push_back(List().GetItem(i)->label);
        return labels;
    }
    platform::Point PlaceOf(const std::string& label) {
        const Texts labels = Listed();
        const auto index = static_cast<int>(std::ranges::find(labels, label) - labels.begin());
        return Middle(
            platform::ClientToScreen(List(), List().GetItemRect(index, platform::LVIR_ICON)));
    }
    void Click(const std::string& label) {
        host.Click(PlaceOf(label));
        Wait();
    }

    // Of the one message box that the action must bring.
    std::string MessageOf(const std::function<void()>& action, int answer = platform::IDOK) {
        host.message_boxes.clear();
        host.message_box_answers = {answer};
        action();
        Pump();
        return host.message_boxes.empty() ? "" : host.message_boxes.back().text;
    }
    static std::string Text(unsigned id, const std::string& insert = {}) {
        return UT_SubstituteParams(*platform::LoadString(id), insert);
    }

    Services program;
    FD_FileDialog* shown = nullptr;

private:
    bool open_ = false;
    const std::filesystem::path directory_ = std::filesystem::current_path();
};
