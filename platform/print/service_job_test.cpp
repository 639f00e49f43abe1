// What becomes of jobs and lists while the print service answers haltingly, or not at all.

#include <latch>
#include <mutex>
#include <set>
#include <thread>

#include "platform/print/printer_watch.h"
#include "platform/print/service_printer.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/halting_print_service.h"
#include "platform/print/testing/private_print_service.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/no_new_threads.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

class HaltingService : public WindowTest {
protected:
    void Print(const std::string& name, const std::string& page) {
        const auto job = StartDocPrinter(*OpenPrinter("Office"), name);
        EXPECT_TRUE(job->Write(page) && job->EndPage() && job->End())
            << page << ": " << job->failure().reason;
    }

    // All that comes to the printer, and no more than that.
    std::multiset<std::string> Receive(int count, int cancelled = 0) {
        std::multiset<std::string> pages;
        std::error_code error;
        for (std::string file; std::ssize(pages) < count && !(file = service.Receive()).empty();)
            pages.insert(ReadFile(file, error).value_or("nothing"));
        EXPECT_TRUE(Soon([] { return OutputOf("lpstat -o") == ""; })) << OutputOf("lpstat -o");
        EXPECT_EQ(OutputOf("lpstat -W completed -o | wc -l"),
                  std::to_string(count + cancelled) + "\n");
        return pages;
    }

    TestPrinters printers;
    PrivatePrintService service;
};

TEST_F(HaltingService, NoPageOfManyAlbumsIsLostOrPrintedTwice) {
    const HaltingPrintService halting(60ms);
    constexpr int pages = 25;
    std::multiset<std::string> sent;
    std::vector<std::jthread> albums;
    for (const char* album : {"a", "b", "c", "d", "e", "f", "g", "h"}) {
        for (int page = 1; page <= pages; page++)
            sent.insert(album + std::to_string(page));
        albums.emplace_back([=, this] {
            for (int page = 1; page <= pages; page++)
                Print("Lake - " + std::to_string(page), album + std::to_string(page));
        });
    }
    EXPECT_EQ(Receive(8 * pages), sent);
}

TEST_F(HaltingService, AJobWhoseAnswerGetsLostIsToldFromOthersOfItsName) {
    HaltingPrintService halting(0ms);
    halting.Lose(IPP_OP_CREATE_JOB, [&] { Print("Lake - 1", "another's"); });
    Print("Lake - 1", "first");
    halting.Lose(IPP_OP_SEND_DOCUMENT, [&] { Print("Lake - 1", "another's"); });
    Print("Lake - 1", "second");
    // What only asks is asked again.
    for (const ipp_op_t question :
         {IPP_OP_CUPS_GET_DEFAULT, IPP_OP_GET_PRINTER_ATTRIBUTES, IPP_OP_GET_JOB_ATTRIBUTES}) {
        halting.Lose(question);
        Print("Lake - 1", "third");
    }
    EXPECT_EQ(Receive(7), (std::multiset<std::string>{"another's", "another's", "first", "second",
                                                      "third", "third", "third"}));
}

TEST_F(HaltingService, AServiceThatIsStartedAnewPrintsWhatItHasAndTakesBackTheRest) {
    HaltingPrintService halting(0ms);
    std::mutex mutex; // For the service and the thread that starts it.
    std::jthread restart;
    const auto stop_for_a_moment = [&] {
        const std::lock_guard lock(mutex);
        service.Stop();
        restart = std::jthread([&](const std::stop_token& test_ends) {
            std::this_thread::sleep_for(500ms);
            {
                const std::lock_guard starting(mutex);
                service.Start(); // It ends with this thread.
            }
            while (!test_ends.stop_requested())
                std::this_thread::sleep_for(10ms);
        });
    };
    // Else the end of the service breaks off a page in the printer.
    OutputOf("/usr/sbin/cupsdisable Office");
    halting.Lose(IPP_OP_SEND_DOCUMENT, stop_for_a_moment);
    Print("Lake - 1", "first");
    halting.Lose(IPP_OP_CREATE_JOB, stop_for_a_moment);
    EXPECT_TRUE(StartDocPrinter(*OpenPrinter("Office"), "Lake - 2")->failure());
    EXPECT_TRUE(Soon([] { return OutputOf("lpstat -o | wc -l") == "1\n"; }));
    OutputOf("/usr/sbin/cupsenable Office");
    EXPECT_EQ(Receive(1, 1), std::multiset<std::string>{"first"});
    const std::lock_guard last(mutex);
}

TEST_F(HaltingService, AJobIsGivenUpAlsoWhereNoThreadCanBegin) {
    auto job = StartDocPrinter(*OpenPrinter("Office"), "Lake - 1");
    EXPECT_FALSE(job->failure());
    const NoNewThreads limit;
    job.reset();
}

TEST_F(HaltingService, AConnectionThatBreaksOffIsToldAsThat) {
    HaltingPrintService halting(0ms);
    std::string reason;
    // On a busy machine the service may give leave to go on before it hears the question.
    EXPECT_TRUE(Soon([&] {
        halting.BreakOff(IPP_OP_SEND_DOCUMENT);
        reason = StartDocPrinter(*OpenPrinter("Office"), "Lake - 1")->failure().reason;
        return reason == "The printer \"Office\" did not take the job: the connection broke off";
    })) << reason;
}

TEST_F(HaltingService, OnlyThisProgramsPagesAreTakenBackAndTheirEndIsNoticed) {
    OutputOf("/usr/sbin/cupsdisable Office");
    const std::string letter = "echo letter | lp -d Office -o raw";
    OutputOf(letter);
    Print("Lake - 1", "first");
    OutputOf(letter + " -o albumist-job=1-2-3"); // Another person's album.
    PrintForProcess(1);                          // The same person's album on another screen.
    Print("Sea - 1", "another's");
    PrintForProcess(getpid());
    Print("Lake - 2", "second");
    EXPECT_FALSE(HasSentJobs());
    NoteSentJob();
    EXPECT_TRUE(HasSentJobs());
    CancelSentJobs();
    EXPECT_FALSE(HasSentJobs());
    Print("Lake - 3", "third");
    NoteSentJob();
    OutputOf("/usr/sbin/cupsenable Office");
    EXPECT_EQ(Receive(4, 2),
              (std::multiset<std::string>{"another's", "letter\n", "letter\n", "third"}));
    EXPECT_TRUE(Soon([] { return !HasSentJobs(); }));

    // Nobody waits long for a service that does not answer, and the pages may still come out.
    NoteSentJob();
    service.Stop();
    const File silent = SilentPrintService(getenv("CUPS_SERVER"));
    const auto start = std::chrono::steady_clock::now();
    CancelSentJobs();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 20s);
    EXPECT_TRUE(HasSentJobs());
}

TEST_F(HaltingService, AListThatBreaksOffOrIsStoppedIsUnknown) {
    std::stop_source stop;
    std::latch stopped(1);
    HaltingPrintService halting(60ms); // It ends before those two, at which its threads wait.
    printers.Remove("Lab 10");
    EXPECT_EQ(GetDefaultPrinter(), "Office");
    PrinterWatch::Forget(); // From now on nobody else asks.
    for (const ipp_op_t question : {IPP_OP_CUPS_GET_PRINTERS, IPP_OP_CUPS_GET_DEFAULT}) {
        halting.Lose(question);
        const auto listing = ListServicePrinters({});
        ASSERT_TRUE(listing) << question;
        EXPECT_EQ(listing->default_printer, "Office");
        halting.Lose(question, [&halting, question] { halting.Lose(question); }); // Also again.
        EXPECT_FALSE(ListServicePrinters({})) << question;
    }
    halting.Lose(IPP_OP_CUPS_GET_PRINTERS);
    EXPECT_FALSE(DiscoverPrinters({}));

    // A stop comes while the service says nothing, and it says nothing to further questions either.
    const auto start = std::chrono::steady_clock::now();
    halting.Lose(IPP_OP_CUPS_GET_DEFAULT, [&] {
        stop.request_stop();
        stopped.wait();
    });
    halting.Lose(IPP_OP_CUPS_GET_PRINTERS, [&] { stopped.wait(); });
    EXPECT_FALSE(DiscoverPrinters(stop.get_token()));
    EXPECT_FALSE(ListServicePrinters(stop.get_token()));
    stopped.count_down();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 20s);
}

} // namespace
} // namespace platform
