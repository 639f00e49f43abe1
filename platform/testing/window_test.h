// The fixture of all tests of windows: folders of the test's own and a fresh memory host.
//
// What a person does in a dialog or a menu is given beforehand, so a test whose dialog never opens
// would check nothing. It fails when a `Then` step or a prepared answer is left over.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/testing/private_folders.h"
#include "platform/testing/seed.h"
#include "platform/windows/memory_host.h"
#include "platform/windows/windows.h"

namespace platform {

class WindowTest : public testing::Test {
protected:
    // The arguments are those of `MemoryHost::Install`.
    template <class... Arguments>
    explicit WindowTest(Arguments... arguments) : host(MemoryHost::Install(arguments...)) {}

    ~WindowTest() override {
        EXPECT_EQ(host.WaitingSteps(), 0u) << "Steps were given for a loop that never ran.";
        EXPECT_THAT(host.message_box_answers, testing::IsEmpty()) << "Nobody asked for these.";
        DestroyWindows();
    }

    // A fixture whose members are used by its windows calls this before they go.
    void DestroyWindows() {
        for (const WindowHandle window : EnumWindows())
            DestroyWindow(window);
        host.RunUntilIdle();
    }

    PrivateFolders folders;
    MemoryHost& host;
};

} // namespace platform
