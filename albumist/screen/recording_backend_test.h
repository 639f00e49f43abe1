// A back end that draws nothing and remembers what it was told.
#pragma once

#include <string>
#include <vector>

#include "albumist/screen/vwd_int.h"

struct RecordingBackend {
    std::vector<std::string> calls;
    std::string refused; // The name of a function that answers false.

    std::vector<std::string> Take() { return std::exchange(calls, {}); }
};
RecordingBackend& Recorded();

// A callback context whose functions do nothing.
struct TestContext {
    TestContext();
    ~TestContext();
    operator vwd_context*() const { return context; }
    vwd_context* context;
};
