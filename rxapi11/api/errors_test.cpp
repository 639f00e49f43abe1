#include "platform/base/file.h"
#include "platform/base/path.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/general/file_system.h"

#include <gtest/gtest.h>
#include <thread>

struct Errors : testing::Test {
    Errors() { EXPECT_EQ(RX_init(0), 1); }
    ~Errors() override { RX_exit(); }
};

TEST_F(Errors, TheFirstCauseStaysUntilItIsCleared) {
    EXPECT_EQ(RX_error(), nullptr);
    EXPECT_FALSE(stream_open(started_core(), "nofile.jpg", "rb"));
    EXPECT_EQ(RX_error_num(), 601019);
    RX_error_issue(1201009);
    EXPECT_EQ(RX_error_num(), 601019);
    const char* const* arguments = nullptr;
    EXPECT_EQ(RX_error_args(&arguments), 1);
    EXPECT_STREQ(arguments[0], "nofile.jpg");
    EXPECT_EQ(arguments[1], nullptr);
    EXPECT_STREQ(RX_error_string(), "File %s not found");
    EXPECT_STREQ(RX_error(), "File nofile.jpg not found");
    EXPECT_EQ(RX_clear_error(), 1);
    EXPECT_FALSE(RX_errored());
    EXPECT_EQ(RX_error_issue_1s1f(1201009, "x", 0.5f), 1201009);
    EXPECT_EQ(RX_error_args(&arguments), 2);
    EXPECT_STREQ(arguments[1], "0.500000");
}

TEST_F(Errors, ClientsSpeakForThemselves) {
    RX_error_set("the scanner is on fire");
    EXPECT_STREQ(RX_error(), "the scanner is on fire");
}

TEST_F(Errors, ExceptionsArePending) {
    EXPECT_EQ(exported([](Core&) -> int { throw std::bad_alloc(); }), 0);
    EXPECT_EQ(RX_error_num(), 902025);
    RX_clear_error();
    EXPECT_EQ(exported([](Core&) -> const char* { throw std::runtime_error("odd"); }), nullptr);
    EXPECT_STREQ(RX_error(), "odd");
}

TEST_F(Errors, ThreadsDoNotShareThem) {
    RX_error_issue(100000);
    std::thread([] {
        EXPECT_EQ(RX_error_num(), 0);
        RX_error_issue(902025);
    }).join();
    EXPECT_EQ(RX_error_num(), 100000);
}

TEST(Start, MayBeRepeated) {
    EXPECT_EQ(RX_exit(), 0);
    EXPECT_EQ(RX_init(0), 1);
    EXPECT_EQ(RX_init(0), 1);
    auto nothing = [] { return 1; };
    auto open = [](RX_RasterInfo*, void*, double, double, double, double) { return 1; };
    auto row = [](const void*) { return 1; };
    EXPECT_EQ(
        RX_register_raster_output_device("mine", "screen", open, nothing, row, nothing, nothing),
        1);
    int screens = 0;
    RX_device_names(RX_SCREENS, &screens, nullptr);
    std::thread([&] {
        int there = 0;
        RX_device_names(RX_SCREENS, &there, nullptr);
        EXPECT_EQ(there, screens) << "later threads know the client's device";
    }).join();
    RX_Name names[2];
    int count = 2;
    EXPECT_EQ(RX_device_names(RX_PRINTERS | RX_SCREENS, &count, names), 1);
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(names[0], "gdi_print");

    EXPECT_NE(std::string(RX_status(8)).find("virtual-memory: requested:"), std::string::npos);
    EXPECT_STREQ(RX_status(5), "rendering: current-op idle\n");
    EXPECT_STREQ(RX_status(0), "");
    EXPECT_EQ(RX_exit(), 1);
    EXPECT_EQ(RX_exit(), 0);
    EXPECT_EQ(RX_init(0), 1);
    int after = 0;
    RX_device_names(RX_SCREENS, &after, nullptr);
    EXPECT_EQ(after, screens - 1);
    RX_exit();
}
