// Messages, timers, and windows of several threads.

#include <future>
#include <thread>

#include "platform/windows/windows_test.h"

namespace platform {
namespace {

using testing::ElementsAre;

// A thread with one window and a message loop, which ends when the window is destroyed.
class WindowThread {
public:
    explicit WindowThread(WindowProcedure procedure) {
        std::promise<WindowHandle> made;
        std::future<WindowHandle> handle = made.get_future();
        thread_ = std::thread([&made, procedure] {
            made.set_value(CreateWindow({.class_name = "Plain",
                                         .style = WS_POPUP,
                                         .width = 50,
                                         .height = 50,
                                         .procedure = procedure}));
            Message message;
            while (GetMessage(message))
                DispatchMessage(message);
        });
        window = handle.get();
    }
    ~WindowThread() {
        PostMessage(window, WM_CLOSE);
        thread_.join();
    }

    WindowHandle window = 0;

private:
    std::thread thread_;
};

LResult EndThread(WindowHandle w, uint32_t m, WParam wp, LParam lp) {
    if (m == WM_DESTROY)
        PostQuitMessage(0);
    return CallNextProcedure(w, m, wp, lp);
}

TEST_F(Windows, TimersRunByTheClock) {
    std::vector<int> ticks;
    const WindowHandle window = Top([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_TIMER)
            ticks.push_back(static_cast<int>(wp));
        return CallNextProcedure(w, m, wp, lp);
    });
    SetTimer(window, 201, 100);
    SetTimer(window, 8192, 70);
    host.AdvanceClock(60);
    SetTimer(window, 8192, 70); // Starts anew.
    host.AdvanceClock(140);
    EXPECT_THAT(ticks, ElementsAre(201, 8192, 201, 8192));
    ticks.clear();
    EXPECT_TRUE(KillTimer(window, 201));
    EXPECT_FALSE(KillTimer(window, 201));
    host.AdvanceClock(140);
    EXPECT_THAT(ticks, ElementsAre(8192, 8192));
}

TEST_F(Windows, MessagesAreFetchedByKindAndEndWithQuit) {
    const WindowHandle top = Top();
    const WindowHandle child = Child(top, {0, 0, 10, 10});
    const WindowHandle other = Top();
    host.RunUntilIdle();
    PostMessage(other, WM_USER + 1);
    PostMessage(child, WM_USER + 2);
    PostMessage(child, WM_USER + 3);
    PostQuitMessage(5);
    Message message;
    EXPECT_TRUE(PeekMessage(message, false, 0, WM_USER + 3, WM_USER + 9));
    EXPECT_EQ(message.message, WM_USER + 3);
    EXPECT_TRUE(PeekMessage(message, true, top));
    EXPECT_EQ(message.message, WM_USER + 2);
    EXPECT_TRUE(GetMessage(message));
    EXPECT_EQ(message.message, WM_USER + 1);
    EXPECT_TRUE(GetMessage(message));
    EXPECT_FALSE(GetInnerMessage(message));
    EXPECT_FALSE(GetMessage(message)); // The loop around it ends, too.
    EXPECT_EQ(message.wparam, 5u);
    EXPECT_FALSE(PeekMessage(message));

    const uint32_t own = RegisterWindowMessage("WM_USER_EDIT_TEXT");
    EXPECT_GE(own, 0xC000u);
    EXPECT_EQ(RegisterWindowMessage("WM_USER_EDIT_TEXT"), own);
    EXPECT_NE(RegisterWindowMessage("another"), own);
}

TEST_F(Windows, NeitherACrowdOfMessagesNorEndlessPaintingHoldsTheOtherUp) {
    std::vector<uint32_t> order;
    const WindowHandle window = Top([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m != WM_PAINT && m != WM_USER)
            return CallNextProcedure(w, m, wp, lp);
        order.push_back(m);
        ValidateRect(w);
        if (order.size() < 5)
            InvalidateRect(w);
        return LResult{0};
    });
    host.AdvanceClock(10);
    host.AdvanceClock(10);
    order.clear();
    InvalidateRect(window);
    PostPatientMessage(window, WM_USER);
    PostPatientMessage(window, WM_USER);
    host.RunUntilIdle();
    EXPECT_THAT(order, ElementsAre(WM_PAINT, WM_USER, WM_USER, WM_PAINT, WM_PAINT));
}

TEST_F(Windows, ThreadsSendToEachOtherWithoutLockingUp) {
    const WindowHandle here = Top([](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        return m == WM_USER ? static_cast<LResult>(wp * 2) : CallNextProcedure(w, m, wp, lp);
    });
    // Each answer needs an answer from the window that asks.
    const WindowThread there([here](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        return m == WM_USER ? SendMessage(here, WM_USER, wp) + 1 : EndThread(w, m, wp, lp);
    });
    for (WParam i = 0; i < 1000; i++)
        ASSERT_EQ(SendMessage(there.window, WM_USER, i), static_cast<LResult>(2 * i + 1));
}

TEST_F(Windows, WaitingThreadsHoldNobodyUp) {
    const WindowHandle frame = Top();
    host.RunUntilIdle();
    host.Watch(frame);
    // This thread only waits; a dialog of another one takes activation and focus from its frame.
    std::thread worker([frame] {
        const WindowHandle dialog = CreateWindow({.class_name = "Plain",
                                                  .style = WS_POPUP | WS_VISIBLE,
                                                  .width = 50,
                                                  .height = 50,
                                                  .parent = frame});
        EnableWindow(frame, false);
        EXPECT_EQ(GetActiveWindow(), dialog);
        EnableWindow(frame, true);
        DestroyWindow(dialog);
    });
    worker.join();
    EXPECT_TRUE(host.TakeMessages(frame).empty());
    host.RunUntilIdle();
    EXPECT_EQ(GetActiveWindow(), frame);
}

TEST_F(Windows, EndedThreadsAnswerNothing) {
    WindowHandle window = 0;
    std::thread::id thread;
    std::thread([&] {
        window = Top();
        Child(window, {0, 0, 10, 10});
        thread = std::this_thread::get_id();
    }).join();
    EXPECT_FALSE(IsWindow(window));
    EXPECT_FALSE(PostMessage(window, WM_USER));
    EXPECT_EQ(SendMessage(window, WM_USER), 0);
    EXPECT_FALSE(PostThreadMessage(thread, WM_USER));
    EXPECT_TRUE(EnumWindows().empty());

    // One that ends while somebody waits for its answer.
    std::promise<void> asked;
    std::thread dying([&] {
        window = Top();
        asked.set_value();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    });
    asked.get_future().wait();
    EXPECT_EQ(SendMessage(window, WM_USER), 0);
    dying.join();
}

TEST_F(Windows, OnlyAWaitInVainUsesUpThePatience) {
    host.SetPatience(1);
    EXPECT_FALSE(WaitMessage(1));
    std::this_thread::sleep_for(std::chrono::seconds(1)); // Long work between two waits.
    EXPECT_FALSE(WaitMessage(1));

    // A plain fork shares the private folders; a test that started anew would leave its own behind.
    Message message;
    EXPECT_DEATH(GetMessage(message), "has waited 1 seconds");
}

TEST_F(Windows, AnyThreadMayDraw) {
    const WindowHandle window = Top();
    host.RunUntilIdle();
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([=] {
            for (int round = 0; round < 50; round++)
                GetWindowDC(window)->FillRect({i * 10, 0, i * 10 + 10, 10}, RGB(255, 0, 0));
        });
    for (int size = 200; size < 250; size++)
        MoveWindow(window, {100, 100, 100 + size, 300});
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(host.Pixel(window, {35, 5}), 0xFFFF0000);
}

} // namespace
} // namespace platform
