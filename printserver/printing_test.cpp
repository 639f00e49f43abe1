// The whole road: the component's module, the server's program, and a printer.

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>

#include "platform/base/module.h"
#include "platform/base/temporary.h"
#include "platform/dialogs/dialog.h"
#include "platform/objects/class_table.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/printed_pdf.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/await.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/window_test.h"
#include "printcom/client/create_component.h"
#include "printcom/print_server.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

struct JobEvents : Implements<RXPC_IJobPrintCallback> {
    int32_t PrintJobProgress(int32_t job, const std::string&, int16_t percent) override {
        if (on_progress)
            on_progress(job, percent);
        return 0;
    }
    int32_t PrintJobComplete(int32_t, const std::string& name, int16_t,
                             const std::string& error) override {
        completed.push_back(name + ":" + error);
        return 0;
    }
    HRESULT PrintJobSaved(int32_t, const std::string& path) override {
        saved.push_back(path);
        return S_OK;
    }
    HRESULT PrintJobsEnded() override {
        ended++;
        return S_OK;
    }
    std::function<void(int32_t job, int percent)> on_progress;
    std::vector<std::string> completed;
    std::vector<std::string> saved;
    int ended = 0;
};

class WholeRoad : public WindowTest {
protected:
    WholeRoad() {
        unsetenv("DISPLAY");
        unsetenv("WAYLAND_DISPLAY");
        std::ofstream(SystemPath(script))
            << "#[document 0 0 210 297\n#[page 1\ngc(0, 0, 0); rect(30, 40, 50, 20);\n"
               "page := d(p());\n#]page\n#]document\n";
        Connect();
    }

    // The server ends by itself, and no job's file stays behind.
    ~WholeRoad() override {
        print = nullptr;
        queue = nullptr;
        Await(host, [] { return FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
        std::error_code error;
        EXPECT_THAT(ListFolder(GetTempPath(), "*.tmp", error), IsEmpty());
    }

    void Connect() {
        ObjectRef component;
        CreatePrintComponent(component);
        print = QueryInterface<RXPC_IPrintRXScript>(component);
        queue = QueryInterface<RXPC_IPrintQueue>(component);
        queue->Advise(events);
    }

    int32_t Print(const std::string& name) {
        int32_t job = 0;
        print->CreatePrintJob3(name, 1, &dialog, RXPC_ColourModeEnumNormalInk, 127);
        print->RunJob(script, job);
        return job;
    }

    void AwaitCompleted(size_t jobs) {
        Await(host, [&] { return events->completed.size() == jobs; });
    }

    // Queues jobs behind one that is held up in its first event, and does `then` inside that event.
    void QueueAndThen(std::vector<std::string> names, std::function<void()> then) {
        events->on_progress = [=, this, first = true](int32_t, int) mutable {
            if (!std::exchange(first, false))
                return;
            for (size_t i = 1; i < names.size(); i++)
                later_jobs.push_back(Print(names[i]));
            then();
        };
        Print(names[0]);
    }

    TestPrinters printers;
    const std::string script = folders.home() + "script";
    PRINTDLG dialog = {DocumentProperties(*OpenPrinter("Lab 10")), DEVNAMES{"", "Lab 10", ""}};
    const std::shared_ptr<JobEvents> events = std::make_shared<JobEvents>();
    std::shared_ptr<RXPC_IPrintRXScript> print;
    std::shared_ptr<RXPC_IPrintQueue> queue;
    std::vector<int32_t> later_jobs;
};

TEST_F(WholeRoad, APageComesOutUnderAnyName) {
    const std::string name = "A\\B \"c\"\n#]device é";
    const int32_t job = Print(name);
    AwaitCompleted(1);
    EXPECT_GT(job, 0);
    EXPECT_THAT(events->completed, ElementsAre(name + ":"));
    EXPECT_FALSE(queue->HasMyJobs());
    ASSERT_THAT(printers.Printed(), ElementsAre(EndsWith("\\A_B \"c\"_#]device é.pdf")));
    EXPECT_EQ(events->saved, printers.Printed());
    const PageBox mark = PrintedPdf(printers.Printed()[0]).View().DarkBox();
    EXPECT_NEAR(mark.left, 30, 0.2);
    EXPECT_NEAR(mark.bottom, 257, 0.2);
}

// As when it reads from a disk that has fallen silent.
TEST_F(WholeRoad, NobodyWaitsUntilAServerThatIsHeldUpHasStoppedItsJobs) {
    const auto send_to_server = [](int signal) {
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            std::ifstream children(thread.path() / "children");
            for (pid_t child; children >> child;)
                kill(child, signal);
        }
    };
    QueueAndThen({"a", "b", "c", "d"}, [] {});
    Await(host, [&] { return later_jobs.size() == 3; });
    send_to_server(SIGSTOP);
    const auto start = std::chrono::steady_clock::now();
    for (const int32_t job : later_jobs)
        queue->CancelJob(job);
    queue->CancelMyJobs();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
    send_to_server(SIGCONT);
}

TEST_F(WholeRoad, JobsAreCancelledWhileWaitingAndFromInsideAnEvent) {
    QueueAndThen({"1", "2", "3"}, [&] {
        EXPECT_EQ(queue->CancelJob(later_jobs[0]), 1);
        EXPECT_EQ(queue->IsExecutingMyJob().status, S_OK);
        EXPECT_EQ(queue->CancelMyCurrentJob(), 1);
    });
    AwaitCompleted(2);
    EXPECT_THAT(events->completed, ElementsAre("1:", "3:"));
    EXPECT_THAT(printers.Printed(), ElementsAre(EndsWith("\\3.pdf")));

    // Of the last one that waits nothing is heard but the end of all.
    Await(host, [&] { return events->ended == 1; });
    QueueAndThen({"4", "5"}, [&] {
        queue->CancelMyCurrentJob();
        queue->CancelJob(later_jobs.back());
    });
    Await(host, [&] { return events->ended == 2; });
    EXPECT_FALSE(queue->HasMyJobs());
    EXPECT_EQ(events->completed.size(), 3u);
}

TEST_F(WholeRoad, AfterAFailureTheNextJobPrints) {
    QueueAndThen({"1"}, [&] { printers.Amend("Lab 10", "vanishes = when_used"); });
    AwaitCompleted(1);
    EXPECT_THAT(events->completed[0], HasSubstr("\"Lab 10\" does not answer"));

    dialog.hDevNames->device = "Card";
    ASSERT_TRUE(print->CanPrintToPrinter(&dialog));
    host.message_box_answers = {IDOK};
    {
        const platform::FullDisk full(100);
        EXPECT_EQ(Print("2"), 0);
    }
    EXPECT_THAT(host.message_boxes.at(0).text, AllOf(HasSubstr("“2”"), HasSubstr("has room")));

    Print("3");
    AwaitCompleted(2);
    EXPECT_THAT(printers.Printed(), ElementsAre(EndsWith("\\3.pdf")));
}

TEST_F(WholeRoad, AServerThatIsKilledIsToldOfAndReplaced) {
    const pid_t server = StartCommand(
        {SystemPath(GetProgramFolder() + RXPS_IPrintServer::program_name), "-Embedding"});
    Await(host, [] { return !FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
    constexpr int last_niceness = 19;
    EXPECT_EQ(getpriority(PRIO_PROCESS, static_cast<id_t>(server)),
              std::min(getpriority(PRIO_PROCESS, 0) + 5, last_niceness));
    host.message_box_answers = {IDOK};
    QueueAndThen({"1", "2"}, [&] {
        kill(server, SIGKILL);
        waitpid(server, nullptr, 0);
    });
    AwaitCompleted(2);
    EXPECT_THAT(events->completed, testing::Each(EndsWith(host.message_boxes.at(0).text)));
    EXPECT_FALSE(queue->HasMyJobs());

    Print("3");
    AwaitCompleted(3);
    EXPECT_THAT(printers.Printed(), ElementsAre(EndsWith("\\3.pdf")));
}

TEST_F(WholeRoad, AClientThatQuitsTakesItsJobsBack) {
    bool gone = false;
    QueueAndThen({"1", "2"}, [&] {
        ObjectRef other; // All objects of a process are one client.
        CreatePrintComponent(other);
        EXPECT_TRUE(QueryInterface<RXPC_IPrintRXScript>(other)->CanPrintToPrinter(&dialog));
        gone = true;
    });
    Await(host, [&] { return gone; });
    Await(host, [] { return FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
    EXPECT_THAT(printers.Printed(), IsEmpty());
}

TEST_F(WholeRoad, TheJobsOfAClientThatWasKilledAreFinished) {
    const pid_t client = StartCommand({DOOMED_CLIENT, script});
    int status = 0;
    waitpid(client, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    Await(host, [] { return FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
    EXPECT_THAT(printers.Printed(), ElementsAre(EndsWith("\\1.pdf"), EndsWith("\\2.pdf")));
}

} // namespace
