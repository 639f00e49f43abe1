// The foundation as a program uses it: the script host is started, with its natives.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "albumist/foundation/evaluate_test.h"
#include "albumist/foundation/natives.h"
#include "albumist/foundation/script_call.h"
#include "platform/testing/window_test.h"

class Foundation : public platform::WindowTest {
protected:
    Foundation() {
        StartScripting();
        RegisterUtilityNatives();
        RegisterMiscNatives();
    }
    ~Foundation() override {
        StopScripting();
        host.RunUntilIdle();
    }

    void RunText(const char* text) { Scripting().run_text(text, "test"); }
    template <class T = ici::Value>
    T Evaluate(const std::string& expression) {
        return script::FromResult<T>(::Evaluate(expression), "test");
    }
    // The error text that a script sees.
    std::string ErrorOf(const std::string& statement) {
        Scripting().run_text("static caught = \"\"; try " + statement + "; onerror caught = error;",
                             "test");
        return Evaluate<std::string>("caught");
    }
};

template <class Exception>
std::string MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const Exception& exception) {
        return exception.what();
    }
    return "no such exception";
}
