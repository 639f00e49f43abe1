#include <gtest/gtest-spi.h>

#include "platform/base/registry.h"
#include "platform/base/temporary.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

struct Case : WindowTest {
    using WindowTest::host;
    void TestBody() override {}
};

TEST(Fixture, FailsATestThatLeavesAStepOrAnAnswer) {
    EXPECT_NONFATAL_FAILURE(Case().host.Then([] {}), "never ran");
    EXPECT_NONFATAL_FAILURE(Case().host.message_box_answers.push_back(1), "Nobody asked");
}

TEST(Fixture, LeavesNothingToTheNextTest) {
    const char* key = "HKEY_CURRENT_USER\\Software\\Test";
    std::string temporary, runtime;
    {
        const Case first;
        std::error_code error;
        ASSERT_TRUE(UserRegistry().Write(key, "a", 1u, error));
        temporary = GetTempPath();
        runtime = GetRuntimePath();
    }
    const Case second;
    EXPECT_FALSE(ReadRegistry(key, "a"));
    EXPECT_NE(GetTempPath(), temporary);
    EXPECT_NE(GetRuntimePath(), runtime);
}

} // namespace
} // namespace platform
