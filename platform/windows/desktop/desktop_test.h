// A sizable window with a menu and a field on a real X server with a window manager. It lives on a
// thread of its own; the test works the mouse and the keys from outside, and waits for what
// follows.
#pragma once

#include <chrono>
#include <cstdio>
#include <future>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <mutex>
#include <thread>

#include "platform/controls/controls.h"
#include "platform/dialogs/dialogs.h"
#include "platform/testing/private_display.h"

namespace platform {

// `desktop` is the command that starts it. It gets a socket of the name "wayland-1".
int RunTestsOnWayland(int argc, char** argv, const char* tests, const std::string& desktop);
int RunTestsOnTwoScreens(int argc, char** argv);

class RealDesktop : public testing::Test {
protected:
    static constexpr Rect first_place = {100, 100, 500, 400};
    static constexpr Size smallest = {300, 200};
    static constexpr uint32_t first_command = 101;

    void SetUp() override {
        std::promise<void> made;
        thread_ = std::thread([&] {
            MakeWindow();
            made.set_value();
            for (Message message; GetMessage(message); DispatchMessage(message))
                TranslateMessage(message);
            DestroyWindow(window);
        });
        made.get_future().wait();
        ASSERT_TRUE(Soon([&] {
            return OutputOf("xdotool getactivewindow getwindowname 2>&1") == title_ + "\n";
        }));
        id = std::to_string(std::stoul(OutputOf("xdotool getactivewindow")));
    }
    void TearDown() override {
        PostMessage(window, WM_CANCELMODE);
        RunOnThread(thread_.get_id(), [] { PostQuitMessage(0); });
        thread_.join();
    }

    static void Do(const std::string& steps) { OutputOf("xdotool " + steps); }
    static std::string MoveTo(Point plain) {
        const Point point = Scale(plain, GetDensity());
        return " mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) + " ";
    }
    // Returns when the program has seen the pointer there.
    static void PointAt(Point point) {
        Do(MoveTo(point));
        EXPECT_TRUE(Soon([&] { return GetCursorPos() == point; }));
    }
    // Returns when the manager has done all that the program asked for so far: a request of the
    // test's own has gone the same way.
    void WaitForManager() {
        const std::string mark = "Mark " + std::to_string(++marks_);
        SetWindowText(window, mark);
        EXPECT_TRUE(Soon([&] { return Has("_NET_WM_VISIBLE_NAME", mark); }));
    }
    bool Has(const std::string& property, const std::string& text) const {
        return OutputOf("xprop -id " + id + " " + property).find(text) != std::string::npos;
    }
    Rect PlaceOnServer() const {
        int x = 0, y = 0, width = 0, height = 0;
        const std::string numbers =
            OutputOf("xwininfo -id " + id + " | grep -E 'Absolute|Width|Height' | cut -d: -f2");
        std::sscanf(numbers.c_str(), "%d %d %d %d", &x, &y, &width, &height);
        const int d = GetDensity();
        return MakeRect({x / d, y / d}, {width / d, height / d});
    }
    testing::AssertionResult BothAgreeOn(const Rect& place) const {
        if (Soon([&] { return GetWindowRect(window) == place && PlaceOnServer() == place; }))
            return testing::AssertionSuccess();
        testing::AssertionResult failure = testing::AssertionFailure();
        for (const Rect& r : {GetWindowRect(window), PlaceOnServer()})
            failure << "(" << r.left << ", " << r.top << ", " << r.right << ", " << r.bottom
                    << ") ";
        return failure << "in the layer and on the server";
    }
    bool Heard(uint32_t message, WParam wparam = 0) {
        const std::lock_guard lock(mutex_);
        return std::ranges::count(heard_, std::pair(message, wparam)) > 0;
    }

    WindowHandle window = 0;
    WindowHandle field = 0;
    std::string id; // Of the window on the server.

private:
    void MakeWindow() {
        RegisterControls();
        RegisterFrameClass();
        window = CreateWindow(
            {.class_name = frame_class,
             .text = title_,
             .style = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX,
             .x = first_place.left,
             .y = first_place.top,
             .width = first_place.width(),
             .height = first_place.height(),
             .procedure = std::bind_front(&RealDesktop::Hear, this)});
        const MenuHandle bar = CreatePopupMenu();
        const MenuHandle file = CreatePopupMenu();
        AppendMenu(file, MF_STRING, first_command, "First");
        AppendMenu(bar, MF_POPUP, file, "File");
        SetMenu(window, bar);
        field = CreateWindow({.class_name = "Edit",
                              .style = WS_CHILD | WS_VISIBLE | WS_BORDER,
                              .x = 10,
                              .y = 60,
                              .width = 200,
                              .height = 24,
                              .parent = window});
        ShowWindow(window, SW_SHOW);
    }
    LResult Hear(WindowHandle own, uint32_t message, WParam wparam, LParam lparam) {
        {
            const std::lock_guard lock(mutex_);
            heard_.emplace_back(message, wparam);
        }
        if (message == WM_GETMINMAXINFO)
            FromLParam<MinMaxInfo>(lparam)->minimum_track_size = smallest;
        if (message == WM_SETFOCUS)
            SetFocus(field);
        return message == WM_CLOSE ? 0 : CallNextProcedure(own, message, wparam, lparam);
    }

    const std::string title_ = testing::UnitTest::GetInstance()->current_test_info()->name();
    int marks_ = 0;
    std::thread thread_;
    std::mutex mutex_;
    std::vector<std::pair<uint32_t, WParam>> heard_;
};

} // namespace platform
