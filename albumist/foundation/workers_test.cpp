// Workers take requests by priority and answer on the program's thread.

#include <condition_variable>
#include <set>

#include "albumist/foundation/foundation_test.h"
#include "albumist/foundation/message_requester.h"
#include "albumist/foundation/progress.h"
#include "albumist/foundation/script_native.h"
#include "albumist/foundation/thread_handler.h"
#include "platform/controls/controls.h"
#include "platform/controls/progress_bar.h"

namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

// Writes its name, here and then on the requester's thread.
class Reply : public AS_Message {
public:
    Reply(Log& log, std::string name) : AS_Message(0), log_(log), name_(std::move(name)) {}
    void Process(AS_Handler&) override {
        if (name_ == "bad")
            ThrowAppError("bad reply");
        log_.push_back(name_);
    }

private:
    Log& log_;
    std::string name_;
};

class Request : public AS_Message {
public:
    using Work = std::function<void(AS_ThreadHandler&)>;
    Request(int priority, const AS_Address& requester, Log& log, std::string name, Work work = {})
        : AS_Message(priority, requester), log_(log), name_(std::move(name)),
          work_(std::move(work)) {}
    void Process(AS_Handler& handler) override {
        if (work_)
            work_(static_cast<AS_ThreadHandler&>(handler));
        requester().Post(std::make_unique<Reply>(log_, name_));
    }
    const void* subject() const override { return about; }

    const void* about = nullptr;

private:
    Log& log_;
    std::string name_;
    Work work_;
};

class Workers : public Foundation {
protected:
    std::unique_ptr<Request> Make(int priority, std::string name, Request::Work work = {}) {
        return std::make_unique<Request>(priority, requester->address(), log, std::move(name),
                                         std::move(work));
    }
    // Keeps the worker busy until the gate opens.
    void Occupy(int priority = 2) {
        std::promise<void> busy;
        worker.Post(Make(priority, "first", [&](AS_ThreadHandler&) {
            busy.set_value();
            gate.get_future().wait();
        }));
        busy.get_future().wait();
    }
    // Lets the worker finish all it has.
    void Finish() {
        auto last = Make(-1, "last");
        std::future<bool> done = last->Completion();
        worker.Post(std::move(last));
        EXPECT_TRUE(done.get());
        host.RunUntilIdle();
    }

    Log log;
    std::promise<void> gate;
    std::unique_ptr<AS_MessageRequester> requester = std::make_unique<AS_MessageRequester>();
    AS_ThreadHandler worker;
};

TEST_F(Workers, WorkByPriorityAndAnswerOnTheProgramsThread) {
    worker.Start(AS_ThreadPriority::below_normal);
    Occupy();
    worker.Post(Make(1, "1"));
    worker.Post(Make(3, "3a"));
    worker.Post(Make(3, "3b"));
    worker.Post(Make(2, "2"));
    worker.Post(Make(2, "withdrawn"));
    const AS_Message* withdrawn = nullptr;
    EXPECT_FALSE(worker.CancelIf([&](const AS_Message& message) {
        withdrawn = message.priority() == 2 ? &message : withdrawn;
        return false;
    }));
    EXPECT_TRUE(worker.Cancel(withdrawn));
    EXPECT_FALSE(worker.Cancel(withdrawn));
    gate.set_value();
    Finish();
    EXPECT_THAT(log, ElementsAre("first", "3a", "3b", "2", "1", "last"));
}

TEST_F(Workers, FindWhatNamesItsSubject) {
    const char one = 0, other = 0;
    worker.Start();
    Occupy();
    for (const char* about : {&one, &other, &one}) {
        auto message = Make(1, about == &one ? "one" : "other");
        message->about = about;
        worker.Post(std::move(message));
    }
    EXPECT_TRUE(worker.CancelAbout(&one));
    EXPECT_TRUE(worker.CancelAbout(&one));
    EXPECT_FALSE(worker.CancelAbout(&one));
    gate.set_value();
    Finish();
    EXPECT_FALSE(worker.CancelAbout(&other));
    EXPECT_THAT(log, ElementsAre("first", "other", "last"));
}

TEST_F(Workers, AChainOfMessagesDoesNotWanderOverAllThreads) {
    constexpr int threads = 16;
    worker.Start(AS_ThreadPriority::normal, threads);
    std::vector<std::thread::id> used;
    for (int i = 0; i < 200; i++) {
        worker.Post(Make(1, "link", [&](auto&) { used.push_back(std::this_thread::get_id()); }));
        while (!worker.IsQuiet())
            std::this_thread::yield();
    }
    Finish();
    // At first any thread that has just begun may take one.
    EXPECT_LT(std::set(used.end() - 40, used.end()).size(), threads - 4u);
}

// Some messages post their reply when they go, so that it comes however they end.
TEST_F(Workers, AWorkerIsQuietOnlyWhenItsMessageHasGone) {
    worker.Start();
    std::atomic<bool> gone = false;
    worker.Post(Make(1, "slow to go", [&, last = std::shared_ptr<void>(nullptr, [&](void*) {
                                              std::this_thread::sleep_for(
                                                  std::chrono::milliseconds(20));
                                              gone = true;
                                          })](AS_ThreadHandler&) {}));
    while (!worker.IsQuiet())
        std::this_thread::yield();
    EXPECT_TRUE(gone);
}

TEST_F(Workers, LongWorkHearsThatItIsNotWanted) {
    worker.Start();
    std::promise<void> begun;
    bool cancelled = false;
    worker.Post(Make(1, "long", [&](AS_ThreadHandler& handler) {
        begun.set_value();
        while (!handler.IsCurrentInterrupted())
            std::this_thread::yield();
        while (!(cancelled = handler.IsCurrentCancelled()))
            std::this_thread::yield();
    }));
    begun.get_future().wait();
    worker.Post(Make(2, "urgent"));
    EXPECT_TRUE(worker.CancelIf([](const AS_Message& message) { return message.priority() == 1; }));
    Finish();
    EXPECT_TRUE(cancelled);
    EXPECT_THAT(log, ElementsAre("long", "urgent", "last"));
}

TEST_F(Workers, WhatIsDroppedTellsWhoeverWaits) {
    std::future<bool> queued, late;
    {
        AS_ThreadHandler idle; // Never started.
        auto message = Make(1, "queued");
        queued = message->Completion();
        idle.Post(std::move(message));
    }
    EXPECT_FALSE(queued.get());

    // Nothing reaches a requester that has died, neither from its queue nor from a worker.
    worker.Start();
    Occupy();
    requester->Post(std::make_unique<Reply>(log, "waiting"));
    const AS_Address address = requester->address();
    requester.reset();
    gate.set_value();
    auto reply = std::make_unique<Reply>(log, "late");
    late = reply->Completion();
    address.Post(std::move(reply));
    EXPECT_FALSE(late.get());
    worker.Stop();
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre());
}

TEST_F(Workers, FailuresReachTheProgram) {
    host.message_box_answers = {platform::IDOK, platform::IDOK};
    worker.Start();
    worker.Post(Make(1, "lost", [](AS_ThreadHandler&) { ThrowAppError("bad work"); }));
    worker.Post(Make(1, "bad"));
    Finish();
    ASSERT_EQ(host.message_boxes.size(), 2u);
    EXPECT_EQ(host.message_boxes[0].text, "Something went wrong: bad work");
    EXPECT_EQ(host.message_boxes[1].text, "Something went wrong: bad reply");
    EXPECT_THAT(log, ElementsAre("last"));
}

TEST_F(Workers, ObjectsOfScriptsAreDeletedAtHome) {
    static std::thread::id deleted_on;
    struct Tracked : ICI_Handle {
        ~Tracked() override { deleted_on = std::this_thread::get_id(); }
        ici::Value DeepCopy() override { return {}; }
    };
    worker.Start();
    Occupy();
    worker.Post(Make(1, "held", [held = RC_Make<Tracked>()](AS_ThreadHandler&) {}));
    gate.set_value();
    Finish();
    EXPECT_EQ(deleted_on, std::this_thread::get_id());
}

TEST_F(Workers, ProgressShowsInWindows) {
    platform::RegisterControls();
    const auto make = [](const char* window_class) {
        return platform::CreateWindow(
            {.class_name = window_class, .style = platform::WS_POPUP, .width = 100, .height = 20});
    };
    const platform::WindowHandle bar = make("msctls_progress32"), text = make("Static");
    const RC_Ptr<UT_ProgressClient> progress = RC_Make<UT_ProgressClient>();
    progress->AttachBar(bar);
    progress->AttachText(text);
    worker.Start();
    worker.Post(Make(1, "report", [&](AS_ThreadHandler&) {
        progress->Report(40, "Rendering", "");
        progress->Report(70, "Rendering", "Page 2");
    }));
    Finish();
    EXPECT_EQ(platform::SendMessage(bar, platform::PBM_GETPOS), 70);
    EXPECT_EQ(platform::GetWindowText(text), "Page 2");
    progress->AttachBar(0);
    progress->AttachText(0);
    platform::DestroyWindow(bar);
    platform::DestroyWindow(text);
}

class PickyWorker : public AS_ThreadHandler {
public:
    ~PickyWorker() override { Stop(); }

protected:
    void OnStart() override { ThrowAppError("not today"); }
};

TEST_F(Workers, AFailedStartLeavesNoThread) {
    PickyWorker picky;
    EXPECT_EQ(MessageOf<AB_Exception>([&] { picky.Start(); }), "not today");
    EXPECT_EQ(MessageOf<AB_Exception>([&] { picky.Start(); }), "not today");
}

} // namespace
