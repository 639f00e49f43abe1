// A form in the memory host for the tests of this room. It writes down what its controls tell.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/controls/controls.h"
#include "platform/testing/window_test.h"

namespace platform {

class Controls : public WindowTest {
protected:
    Controls() {
        RegisterControls();
        RegisterClass({.name = "Plain", .background = CreateSolidBrush(white)});
        form = CreateWindow({.class_name = "Plain",
                             .style = WS_POPUP | WS_VISIBLE,
                             .x = 100,
                             .y = 100,
                             .width = 600,
                             .height = 400,
                             .procedure = [this](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
                                 return Hear(w, m, wp, lp);
                             }});
    }
    ~Controls() override {
        quiet = true;
        DestroyWindows();
    }

    WindowHandle Add(std::string_view class_name, Rect place, uint32_t style = 0,
                     std::string_view text = {}, uintptr_t id = 1) {
        return CreateWindow({.class_name = class_name,
                             .text = text,
                             .style = WS_CHILD | WS_VISIBLE | style,
                             .x = place.left,
                             .y = place.top,
                             .width = place.width(),
                             .height = place.height(),
                             .parent = form,
                             .id = id});
    }
    // Points are in the form; what a person does is finished when these return.
    void Click(Point point) {
        host.Click(point + Point{100, 100});
        host.RunUntilIdle();
    }
    void Keys(const std::vector<uint32_t>& keys) {
        for (const uint32_t key : keys)
            host.Key(key);
        host.RunUntilIdle();
    }
    void Chord(std::vector<uint32_t> modifiers, uint32_t key) {
        host.Chord(std::move(modifiers), key);
        host.RunUntilIdle();
    }
    void Type(std::string_view text) {
        host.Type(text);
        host.RunUntilIdle();
    }
    std::vector<int> TakeCommands() { return std::exchange(commands, {}); }

    WindowHandle form = 0;
    std::vector<int> commands;     // The notices of WM_COMMAND.
    std::vector<uint32_t> notices; // The codes of WM_NOTIFY.
    std::vector<DrawItem> draws;   // Without their contexts.
    std::function<LResult(uint32_t message, WParam wparam, LParam lparam)> answer;
    bool quiet = false;

private:
    LResult Hear(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
        if (!quiet && message == WM_COMMAND)
            commands.push_back(HighWord(wparam));
        if (!quiet && message == WM_NOTIFY)
            notices.push_back(FromLParam<NotifyHeader>(lparam)->code);
        if (message == WM_DRAWITEM)
            draws.push_back(*FromLParam<DrawItem>(lparam));
        if (!quiet && answer)
            if (const LResult result = answer(message, wparam, lparam))
                return result;
        return CallNextProcedure(window, message, wparam, lparam);
    }
};

} // namespace platform
