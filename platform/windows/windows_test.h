// A memory host with a few windows, for the tests of this room.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>

#include "platform/testing/window_test.h"
#include "platform/windows/windows.h"

namespace platform {

using Log = std::vector<std::string>;

class Windows : public WindowTest {
protected:
    Windows() { RegisterClass({.name = "Plain", .background = CreateSolidBrush(white)}); }
    ~Windows() override { DestroyWindows(); }

    WindowHandle Top(WindowProcedure procedure = {}, Rect place = {100, 100, 500, 400},
                     uint32_t style = WS_POPUP | WS_VISIBLE, WindowHandle owner = 0) {
        return CreateWindow({.class_name = "Plain",
                             .style = style,
                             .x = place.left,
                             .y = place.top,
                             .width = place.width(),
                             .height = place.height(),
                             .parent = owner,
                             .procedure = std::move(procedure)});
    }
    WindowHandle Child(WindowHandle parent, Rect place, WindowProcedure procedure = {},
                       uint32_t style = 0, uintptr_t id = 0) {
        return CreateWindow({.class_name = "Plain",
                             .style = WS_CHILD | WS_VISIBLE | style,
                             .x = place.left,
                             .y = place.top,
                             .width = place.width(),
                             .height = place.height(),
                             .parent = parent,
                             .id = id,
                             .procedure = std::move(procedure)});
    }
    // Writes "name:message" for the messages in question and goes on.
    WindowProcedure Tell(std::string name, std::map<uint32_t, std::string> messages) {
        return [this, name, messages](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
            if (const auto found = messages.find(m); found != messages.end())
                log.push_back(name + ":" + found->second);
            return CallNextProcedure(w, m, wp, lp);
        };
    }

    Log log; // What procedures tell; it outlives their windows.
};

} // namespace platform
