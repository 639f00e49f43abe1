// A client stops the work of one thread through its progress callback, whatever that work is.
#include "rxapi11/trials/canvas_test.h"

#include <atomic>
#include <ctime>
#include <thread>

namespace {

double thread_seconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

struct Asked {
    int times = 0;
    std::string page;
    double when = 0;
} asked;

int refuse(int, const char* page) {
    asked = {asked.times + 1, page, thread_seconds()};
    return 0;
}

using Stopping = trials::Canvas;

TEST_F(Stopping, ReachesScriptsTilesAndDashes) {
    const char* endless_pages[] = {
        "auto i = 0; for (;;) try ++i; onerror ;",
        // A tile of many rows, in a script that would go on without it.
        "auto i, g; new_tile(2000, 2000); g = page_fill();"
        "for (i = 0; i < 3000; ++i) { gc(0,0,0, 0,0, 1,1,i/3e3, 900,900); go(0.5); g := "
        "page_fill(); }"
        "try render_tile(g); onerror close(fopen(caught, \"w\"));",
        "static slow(u, i, o) { for (;;) ; }"
        "gc(0.5, 0.5, 0.5); page = cmap(page_fill(), make_cmap(\"RGB\", NULL, \"RGB\", NULL, slow, "
        "0), 1);",
        "gc_draw_style(\"stroked\"); gc_line_cap_style(\"round\"); gc_stroke_width(1e6);"
        "gc_dash(0, 0.5, 0.5); m(-4e5, 20); line(4e5, 20); page := p();",
    };
    const std::string caught = (folder / "caught").string();
    for (const char* page : endless_pages) {
        SCOPED_TRACE(page);
        asked = {};
        RX_set_callback(refuse);
        run_job("#[document 0 0 60 40\nstatic caught = \"" + caught + "\";\n#[page cover\n" + page +
                "\n#]page\n#]document\n");
        EXPECT_EQ(RX_error_num(), 100001);
        EXPECT_EQ(asked.times, 1);
        EXPECT_LT(thread_seconds() - asked.when, 0.1);
        EXPECT_FALSE(std::filesystem::exists(caught));
        // On a busy machine the question may come before the page has begun.
        EXPECT_TRUE(asked.page == "cover" || asked.page == "0") << asked.page;
        RX_set_callback(nullptr);
        EXPECT_EQ(draw("page = page_fill();"), "");
    }
}

TEST_F(Stopping, LeavesOtherThreadsAlone) {
    static std::atomic<bool> other_runs, stopped;
    other_runs = stopped = false;
    std::thread other([] {
        // Its page goes on only when this thread's job has been stopped.
        RX_set_callback([](int, const char*) {
            other_runs = true;
            other_runs.notify_all();
            stopped.wait(false);
            return 1;
        });
        EXPECT_TRUE(
            trials::run("#[device null\n#]device\n" + trials::job_of("page = page_fill();")));
    });
    other_runs.wait(false);
    RX_set_callback(refuse);
    draw("for (;;) ;");
    EXPECT_EQ(RX_error_num(), 100001);
    stopped = true;
    stopped.notify_all();
    other.join();
}

TEST_F(Stopping, LeavesNoJpegFile) {
    RX_set_callback([](int percent, const char*) { return int(percent < 50); });
    EXPECT_FALSE(trials::run(device_section("jfif", "stopped.jpg", 2) + trials::job_of("")));
    EXPECT_EQ(RX_error_num(), 100001);
    RX_set_callback(nullptr);
    // The format has no room for so many columns.
    EXPECT_FALSE(trials::run(device_section("jfif", "failed.jpg", 1200) + trials::job_of("")));
    EXPECT_EQ(RX_error_num(), 604000);
    EXPECT_TRUE(std::filesystem::is_empty(folder));
}

} // namespace
