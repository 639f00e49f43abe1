// Whole pages through the public functions, rendered into a raster device of the client.
#include "rxapi11/rxapi11.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <thread>
#include <vector>

namespace {

using Pixels = std::vector<uint32_t>;

// What the client's device was told; each thread has its own.
struct Client {
    int width = 4;
    int height = 2;
    int samples = 0;
    std::vector<std::string> log;
    Pixels pixels;
    std::vector<int> percentages;
    int stop_at = -1;
};
thread_local Client client;

int open_client(RX_RasterInfo* info, void*, double, double, double, double) {
    info->width = client.width;
    info->height = client.height;
    info->x_resolution = info->y_resolution = 1;
    info->antialias_samples = client.samples;
    client.log.push_back("open");
    return 1;
}
int begin_page() {
    client.log.push_back("begin");
    client.pixels.clear();
    return 1;
}
int write_row(const void* row) {
    client.log.push_back("row");
    const auto* pixels = static_cast<const uint32_t*>(row);
    client.pixels.insert(client.pixels.end(), pixels, pixels + client.width);
    return 1;
}
int end_page() {
    client.log.push_back("end");
    return 1;
}
int close_client() {
    client.log.push_back("close");
    return 1;
}
int progress(int percent, const char*) {
    // A machine that is busy with other things has time to repeat a report.
    if (client.percentages.empty() || client.percentages.back() != percent)
        client.percentages.push_back(percent);
    return percent != client.stop_at;
}

class Pages : public testing::Test {
protected:
    Pages() {
        client = Client();
        EXPECT_TRUE(RX_init(0));
        EXPECT_TRUE(RX_register_raster_output_device("client", "screen", open_client, begin_page,
                                                     write_row, end_page, close_client));
    }
    ~Pages() override {
        EXPECT_TRUE(RX_close_device());
        RX_set_callback(nullptr);
        RX_clear_error();
    }

    static void open(int width = 4, int height = 2, int samples = 0) {
        client.width = width;
        client.height = height;
        client.samples = samples;
        ASSERT_TRUE(RX_device("client", nullptr, 0, 0, width, height)) << RX_error();
        ASSERT_TRUE(RX_set_render_color_space("RGB"));
    }
    static RX_Gob* fill(double r, double g, double b) {
        RX_gc_color_flat(r, g, b);
        return RX_page_fill();
    }
    static RX_Gob* rectangle(double x, double y, double width, double height) {
        RX_rect(x, y, width, height);
        return RX_path();
    }
};

constexpr uint32_t solid_white = 0xFFFFFFFF, blue = 0xFFFF0000, solid_black = 0xFF000000;

TEST_F(Pages, ComposeShapesOnAPage) {
    open();
    const auto draw = [](int operation, double opacity) {
        RX_Gob* page = fill(1, 1, 1);
        RX_Gob* a = fill(0, 0, 1);
        RX_gc_opacity_flat(opacity);
        RX_Gob* r = RX_draw(rectangle(1, 0, 2, 1));
        RX_gc_opacity_flat(1);
        EXPECT_TRUE(RX_render(RX_over(RX_composite(a, operation, r), page))) << RX_error();
        return client.pixels;
    };
    EXPECT_EQ(draw(RX_OP_IN, 1), (Pixels{solid_white, blue, blue, solid_white, solid_white,
                                         solid_white, solid_white, solid_white}));
    EXPECT_EQ(draw(RX_OP_OUT, 1),
              (Pixels{blue, solid_white, solid_white, blue, blue, blue, blue, blue}));
    const uint32_t pale = 0xFFFFBFBF;
    EXPECT_EQ(draw(RX_OP_IN, 0.25), (Pixels{solid_white, pale, pale, solid_white, solid_white,
                                            solid_white, solid_white, solid_white}));
}

TEST_F(Pages, ReportProgressAndStop) {
    open(4, 4);
    RX_set_callback(progress);
    client.stop_at = 50;
    EXPECT_FALSE(RX_render(fill(0, 0, 0)));
    EXPECT_EQ(RX_error_num(), 100001);
    EXPECT_EQ(client.percentages, (std::vector<int>{0, 25, 50}));
    EXPECT_EQ(client.log, (std::vector<std::string>{"open", "begin", "row", "row", "end"}));
    EXPECT_EQ(RX_clear_error(), 0);

    client.stop_at = -1;
    client.percentages.clear();
    EXPECT_TRUE(RX_render(fill(0, 0, 0)));
    EXPECT_EQ(client.percentages, (std::vector<int>{0, 25, 50, 75, 100}));
    EXPECT_EQ(client.pixels, Pixels(16, solid_black));
    EXPECT_TRUE(RX_close_device());
    EXPECT_EQ(client.log.back(), "close");
}

TEST_F(Pages, RenderOnlyTheSelectedOnes) {
    open();
    const auto begun = [](int pages) {
        client.log.clear();
        for (int i = 0; i < pages; i++)
            EXPECT_TRUE(RX_render(fill(0, 0, 0)));
        return std::count(client.log.begin(), client.log.end(), "begin");
    };
    EXPECT_TRUE(RX_only_render("2-4"));
    EXPECT_TRUE(RX_only_render(" 1 , 3"));
    struct {
        const char* list;
        int error;
    } const wrong[] = {{"5-3", 1201042}, {"1;2", 1201040}, {"0", 1201041}, {"1,", 1201041}};
    for (const auto& [list, error] : wrong) {
        EXPECT_FALSE(RX_only_render(list));
        EXPECT_EQ(RX_error_num(), error) << list;
        RX_clear_error();
    }
    EXPECT_EQ(begun(5), 1);
    open();
    EXPECT_TRUE(RX_only_render(""));
    EXPECT_EQ(begun(2), 0);
}

TEST_F(Pages, KeepTheirStatesApart) {
    open();
    RX_gc_color_flat(1, 0, 0);
    RX_gc_copy(1, 3, 0);
    RX_gc_save();
    RX_gc_color_flat(0, 0, 1);
    RX_gc_copy(2, 3, 0); // changes state 3 of this level only
    EXPECT_TRUE(RX_gc_restore());
    RX_gc_default();
    EXPECT_TRUE(RX_render(RX_page_fill()));
    EXPECT_EQ(client.pixels[0], solid_black);
    EXPECT_TRUE(RX_gc_copy(1, 0, 3));
    EXPECT_TRUE(RX_render(RX_page_fill()));
    EXPECT_EQ(client.pixels[0], 0xFF0000FF);

    EXPECT_FALSE(RX_gc_restore());
    EXPECT_EQ(RX_error_num(), 901003);
    RX_clear_error();
    EXPECT_FALSE(RX_gc_copy(1, 0, 7));
    EXPECT_EQ(RX_error_num(), 1301093);
    RX_clear_error();
    EXPECT_FALSE(RX_gc_swap(18, 0, 1));
    EXPECT_EQ(RX_error_num(), 1301095);
    RX_clear_error();
    EXPECT_FALSE(RX_restore_matrix());
    EXPECT_EQ(RX_error_num(), 901004);
}

// The number of segments of the only edge that was drawn.
int segments_of(RX_Gob* path) {
    int count = 0, segments = 0;
    RX_edges(path, &count, nullptr, nullptr, nullptr);
    EXPECT_EQ(count, 1);
    RX_edges(path, &count, nullptr, &segments, nullptr);
    RX_dec_ref_gob(path);
    return segments;
}

TEST_F(Pages, NeedADevice) {
    EXPECT_FALSE(RX_render(RX_page_fill()));
    EXPECT_EQ(RX_error_num(), 202008);
    RX_clear_error();
    EXPECT_FALSE(RX_device("client", nullptr, 5, 0, 5, 10));
    EXPECT_EQ(RX_error_num(), 1201002);
    EXPECT_TRUE(client.log.empty());
}

TEST_F(Pages, RefuseUnknownOperations) {
    open();
    for (int operation : {-1, RX_OP_R2_WHITE + 1}) {
        EXPECT_FALSE(RX_composite(RX_page_fill(), operation, RX_page_fill()));
        EXPECT_EQ(RX_error_num(), 1301147);
        RX_clear_error();
    }
}

TEST_F(Pages, BuildPaths) {
    open();
    EXPECT_FALSE(RX_line(1, 1));
    EXPECT_EQ(RX_error_num(), 1202009);
    RX_clear_error();
    EXPECT_FALSE(RX_end_edge(0));
    EXPECT_EQ(RX_error_num(), 0);

    constexpr double pi = 3.14159265358979323846;
    struct {
        double start, end;
        int backwards, curves;
    } const arcs[] = {{0, 2 * pi, 0, 4}, {0, pi / 2, 0, 1}, {pi / 2, 0, 0, 3}, {0, pi / 2, 1, 3}};
    for (const auto& arc : arcs) {
        EXPECT_TRUE(RX_arc(0, 0, 1, arc.start, arc.end, arc.backwards));
        float x = 0, y = 0;
        EXPECT_TRUE(RX_current_point(&x, &y));
        EXPECT_NEAR(x, std::cos(arc.end), 1e-6);
        EXPECT_NEAR(y, std::sin(arc.end), 1e-6);
        EXPECT_EQ(segments_of(RX_path()), arc.curves) << arc.start << " to " << arc.end;
    }
    const auto triangle = [](int open_flag) {
        RX_move(0, 0);
        RX_line(1, 0);
        RX_rline(0, 1);
        RX_end_edge(open_flag);
        return RX_path();
    };
    EXPECT_EQ(segments_of(triangle(1)), 2);
    EXPECT_EQ(segments_of(triangle(0)), 3);
    EXPECT_EQ(segments_of(RX_reverse_path(triangle(1))), 2);
    EXPECT_EQ(segments_of(rectangle(0, 0, 1, 1)), 4);
}

TEST_F(Pages, TellWhereThingsPaint) {
    open(100, 50);
    RX_scale(2, 2);
    int unbounded = -1;
    double box[4] = {7, 7, 7, 7};
    RX_Gob* page = RX_page_fill();
    EXPECT_TRUE(RX_gob_bounding_box(page, &unbounded, box));
    EXPECT_EQ(unbounded, 1);
    EXPECT_EQ(box[0], 7);
    EXPECT_TRUE(RX_gob_drawing_area(page, box));
    EXPECT_EQ(std::vector<double>(box, box + 4), (std::vector<double>{50, 25, 0, 0}));

    RX_Gob* cut = RX_in(page, rectangle(10, 20, 5, 15));
    EXPECT_TRUE(RX_gob_bounding_box(cut, &unbounded, box));
    EXPECT_EQ(unbounded, 0);
    EXPECT_EQ(std::vector<double>(box, box + 4), (std::vector<double>{15, 35, 10, 20}));
    EXPECT_TRUE(RX_gob_drawing_area(cut, box));
    EXPECT_EQ(std::vector<double>(box, box + 4), (std::vector<double>{15, 25, 10, 20}));
    RX_dec_ref_gob(cut);

    RX_Gob* empty = RX_path();
    EXPECT_TRUE(RX_gob_bounding_box(empty, &unbounded, box));
    EXPECT_EQ(std::vector<double>(box, box + 4), (std::vector<double>(4, 0)));
    RX_dec_ref_gob(empty);
}

TEST_F(Pages, RenderSideBySide) {
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 8; thread++)
        threads.emplace_back([thread] {
            client = Client();
            RX_init(0);
            open(40, 30, 4);
            for (int page = 0; page < 50; page++) {
                RX_Gob* drawn = fill(0, 0, thread * 30 / 255.0);
                RX_gc_color_flat(1, 0, 0);
                for (int i = 0; i < 20; i++)
                    drawn = RX_over(rectangle(i, i, 1.5, 1.5), drawn);
                EXPECT_TRUE(RX_render(drawn)) << RX_error();
                EXPECT_EQ(client.pixels.back(), 0xFF000000u | uint32_t(thread * 30) << 16);
                EXPECT_EQ(client.pixels[0], 0xFF0000FF);
            }
            RX_exit();
        });
    for (std::thread& thread : threads)
        thread.join();
}

} // namespace
