// The server inside the test's process, with its window and with tasks that only pretend to render.

#include "printserver/application.h"

#include "platform/base/profile.h"
#include "platform/base/temporary.h"
#include "platform/controls/controls.h"
#include "platform/testing/silent_disk.h"
#include "platform/testing/window_test.h"
#include "printcom/print_server.h"
#include "printserver/progress_window.h"
#include "printserver/render_task.h"
#include "printserver/texts.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

struct Reports : Implements<RXPC_IJobPrintCallback> {
    int32_t PrintJobProgress(int32_t, const std::string& name, int16_t percent) override {
        heard.push_back(name + " " + std::to_string(percent));
        throw ObjectError(E_FAIL); // That stops nothing.
    }
    int32_t PrintJobComplete(int32_t, const std::string& name, int16_t,
                             const std::string& error) override {
        heard.push_back(name + " done" + error);
        return 0;
    }
    std::vector<std::string> heard;
};

// Does `midway` between its reports of 3 and 5 percent.
struct PretendingTask : RXPS_RenderTask {
    using RXPS_RenderTask::RXPS_RenderTask;
    std::string Render() override {
        for (const int percent : {0, 0, 3, 5, 10}) {
            if (!Progress(percent))
                return "The work was stopped";
            if (percent == 3 && midway)
                midway();
        }
        return "";
    }
    std::function<void()> midway;
};

class ServerApplication : public WindowTest {
protected:
    // Runs the program; `step` happens when it has started and is idle.
    void Run(std::vector<std::string> arguments, std::function<void()> step) {
        host.Then(std::move(step));
        EXPECT_EQ(app.Main(std::move(arguments)), 0);
    }

    void Add(const std::string& name, std::function<void()> midway = {}, int step = 5) {
        std::error_code error;
        WriteFile(folders.home() + name, "", error);
        auto task = std::make_unique<PretendingTask>(
            RXPS_RenderTask::Order{name, folders.home() + name, true, 7, reports, step});
        task->midway = std::move(midway);
        app.queue().Enqueue(std::move(task));
        app.PostExecuteTasks();
    }

    // With a photo on a disk that may be silent.
    void Render(const std::string& name) {
        const std::string script = folders.home() + name;
        std::error_code error;
        WriteFile(script, "#[document 0 0 9 9\n#[page\nimage(\"/silent/a\");\n#]page\n#]document\n",
                  error);
        Connect()->RenderFile(name, script, true, 7, reports, 100);
    }

    static std::shared_ptr<RXPS_IPrintServer> Connect() {
        ObjectRef object;
        CreateObject(RXPS_IPrintServer::class_id, object);
        return Dispatch<RXPS_IPrintServer>(object);
    }

    WindowHandle Window() const { return *app.progress_window(); }
    WindowHandle Control(unsigned id) const { return GetDlgItem(Window(), id); }
    Point Middle(unsigned id) const {
        const Rect place = GetWindowRect(Control(id));
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    const std::shared_ptr<Reports> reports = std::make_shared<Reports>();
    RxPrintServerApp app;
};

TEST_F(ServerApplication, ProgressIsPassedOnInStepsAndTheServerEndsWithItsLastTask) {
    Run({"/EMBEDDING"}, [&] {
        const auto server = Connect();
        EXPECT_EQ(app.progress_window(), nullptr);
        Add("a", [&] { EXPECT_EQ(Connect()->GetNumTasksOfClient(7), 2); });
        Add("b", {}, 0);
    });
    EXPECT_THAT(reports->heard, ElementsAre("a 0", "a 0", "a 5", "a 10", "a done", "b 0", "b 0",
                                            "b 3", "b 5", "b 10", "b done"));
    EXPECT_FALSE(PathFileExists(folders.home() + "a"));
    EXPECT_FALSE(ClassFromProgID(RXPS_IPrintServer::prog_id));
}

TEST_F(ServerApplication, ThePersonRemovesWaitingTasksAndKillsTheRunningOne) {
    const auto during_first = [&] {
        host.RunUntilIdle();
        EXPECT_EQ(GetDlgItemText(Window(), IDC_TASK_NAME), "a");
        EXPECT_EQ(GetDlgItemText(Window(), IDC_PERCENT), "3%");
        EXPECT_FALSE(IsWindowEnabled(Control(IDC_REMOVE)));
        SetFocus(Control(IDC_QUEUE));
        host.Key(VK_HOME);
        host.Chord({VK_SHIFT}, VK_DOWN);
        host.RunUntilIdle();
        host.Click(Middle(IDC_REMOVE));
        host.RunUntilIdle();
        EXPECT_FALSE(PathFileExists(folders.home() + "c"));
        host.Click(Middle(IDC_KILL));
    };
    Run({"/R"}, [&] {
        EXPECT_EQ(GetWindowRect(Window()).corner(), Point());
        const auto server = Connect();
        EXPECT_EQ(server->MakeVisible(false), 0);
        EXPECT_FALSE(IsWindowEnabled(Control(IDOK)));
        Add("a", during_first);
        Add("b");
        Add("c");
        Add("d", [&] { PostMessage(Window(), WM_CLOSE); });
        Add("e");
    });
    EXPECT_THAT(reports->heard,
                ElementsAre("a 0", "a 0", "a 5", "a done", "d 0", "d 0", "d 5", "d done"));
    EXPECT_FALSE(PathFileExists(folders.home() + "e"));
    EXPECT_EQ(ProfileFile(GetSettingsPath() + "RxPrintServer.ini").Read("Main Window", "left"),
              "0");
}

TEST_F(ServerApplication, AFailureIsToldWithItsPagesAndCanBeReadAgain) {
    std::shared_ptr<RXPS_IPrintServer> server;
    host.message_box_answers = {IDOK, IDOK, IDOK};
    host.Then([&] {
        server = Connect();
        EXPECT_EQ(server->MakeVisible(true), 1);
        for (const std::string number : {"1", "2", "3"})
            server->RenderFile("a - " + number, folders.home() + "lost" + number, false, 7, reports,
                               100);
    });
    host.Then([&] { host.DoubleClick(Middle(IDC_STATUS)); });
    Run({"-Automation"}, [&] { server = nullptr; });
    ASSERT_EQ(host.message_boxes.size(), 3u);
    const std::string told = "Your print job failed to complete for the following reason:\n\n";
    const auto reason = [&](const std::string& number) {
        return "File " + folders.system_home() + "/lost" + number + " not found";
    };
    EXPECT_EQ(host.message_boxes[0].text, told + reason("1") + "\n\nPrint again: a - 1");
    EXPECT_EQ(host.message_boxes[1].text,
              told + reason("2") + "\n" + reason("3") + "\n\nPrint again: a - 2, 3");
    EXPECT_EQ(host.message_boxes[2].text, reason("3"));
    EXPECT_EQ(reports->heard.back(), "a - 3 done" + reason("3"));
}

TEST_F(ServerApplication, NobodyWaitsUntilAFailureHasBeenRead) {
    bool read = false;
    Run({"-Automation"}, [&] {
        const auto server = Connect();
        server->RenderFile("a", folders.home() + "missing", false, 7, reports, 100);
        Add("b");
        host.Then([&] {
            EXPECT_THAT(reports->heard, testing::Contains(testing::StartsWith("a doneFile")));
            EXPECT_EQ(reports->heard.back(), "b done");
            host.Key(VK_RETURN);
            read = true;
        });
    });
    EXPECT_TRUE(read);
}

// Else its clients' windows would freeze with it.
TEST_F(ServerApplication, ItAnswersWhileAPhotoIsOnASilentDisk) {
    auto disk = std::make_optional<SilentDisk>("/silent");
    int tasks = 0;
    std::jthread client([&, server = std::this_thread::get_id()] {
        SilentDisk::AwaitCaller();
        RunOnThread(server, [&] {
            tasks = Connect()->GetNumTasksOfClient(7);
            disk.reset();
        });
    });
    host.message_box_answers = {IDOK};
    Run({"-Automation"}, [&] { Render("a"); });
    EXPECT_EQ(tasks, 1);
    EXPECT_THAT(reports->heard.back(), HasSubstr("/silent/a not found"));
}

TEST_F(ServerApplication, AStoppedTaskThatWaitsForASilentDiskHoldsUpNoOther) {
    auto disk = std::make_optional<SilentDisk>("/silent");
    std::jthread client([server = std::this_thread::get_id()] {
        SilentDisk::AwaitCaller();
        RunOnThread(server, [] { Connect()->CancelCurrentTask(); });
    });
    host.message_box_answers = {IDOK};
    Run({"-Automation"}, [&] {
        Render("a");
        Connect()->RenderFile("b", folders.home() + "lost", false, 7, reports, 100);
        Add("c", [&] { disk.reset(); }); // What was left behind ends, and then the server.
    });
    EXPECT_THAT(reports->heard, testing::Contains("a done"));
    EXPECT_THAT(reports->heard, testing::Contains(testing::StartsWith("b doneFile")));
}

TEST_F(ServerApplication, ItRegistersAndEnds) {
    EXPECT_EQ(app.Main({"-regserver"}), 0);
    EXPECT_EQ(ClassFromProgID(RXPS_IPrintServer::prog_id), RXPS_IPrintServer::class_id);
}

TEST_F(ServerApplication, ItDoesNotWaitForEverForItsFirstClient) {
    Run({"-Embedding"}, [&] {
        EXPECT_EQ(ApplicationLock::count(), 1);
        host.AdvanceClock(60'000);
        EXPECT_FALSE(Connect());
        PostQuitMessage(0); // The clock's loop has taken the server's own.
    });
}

} // namespace
