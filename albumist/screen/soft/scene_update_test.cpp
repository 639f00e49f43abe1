#include <thread>

#include "albumist/screen/soft/soft_test.h"

namespace {

TEST(SoftScene, RecoversFromALeafThatIsTooFarAway) {
    Scene scene;
    vwd_node* a = scene.Rect(0, 0, 10, 10, 0x80FF0000);
    vwd_node* d = scene.Rect(5, 0, 15, 10, 0xFF0000FF);
    vwd_node* c = scene.Rect(100, 100, 110, 110, 0xFF000000);
    vwd_node* g = vwd_create_group(*scene, VWD_GROUP_OVER, true, a, c);
    vwd_node* h = vwd_create_group(*scene, VWD_GROUP_OVER, true, g, d);
    vwd_node* root = vwd_create_group(*scene, VWD_GROUP_OVER, true, h, scene.Fill(0xFFFFFFFF));
    ASSERT_TRUE(vwd_render(*scene, root, false, nullptr));

    scene.Paint(a, 0x8000FF00);
    scene.Move(c, 1e9, 0);
    EXPECT_FALSE(vwd_render(*scene, root, false, nullptr));
    const char* text = nullptr;
    EXPECT_EQ(vwd_get_error(*scene, &text), VWD_ERROR_COORDINATE);
    EXPECT_STREQ(text, "Invalid input coordinate: Final (transformed) co-ordinate is outside the "
                       "16-bit limit");
    vwd_clear_error(*scene);

    scene.Move(c, 0, 0);
    EXPECT_EQ(scene.Pixel(root, 2, 2), 0xFF7FFF7F);
    EXPECT_EQ(scene.Pixel(root, 7, 2), 0xFF00807F);
}

TEST(SoftScene, RefusesOnlyPlacesThatAreNoNumbersOrBeyondAllReach) {
    constexpr double limit = 1 << 29;
    const std::pair<double, bool> places[] = {
        {40000, true},         {limit - 100, true}, {100 - limit, true}, {limit + 100, false},
        {-limit - 100, false}, {INFINITY, false},   {NAN, false}};
    vwd_font font;
    font.face = "Arial";
    const vwd_char letter = {'O', {2, 8}, {}, &font};
    for (const auto& [y, drawn] : places) {
        Scene scene;
        for (vwd_node* leaf : {vwd_create_text_node(*scene, 1, &letter),
                               scene.Rect(0, 0, 9, 9, 0xFF000000), scene.Opaque(4, 4)}) {
            vwd_set_transform_levels(*scene, leaf, 1);
            scene.Move(leaf, 0, y);
            EXPECT_EQ(vwd_render(*scene, leaf, false, nullptr), drawn) << y;
            EXPECT_EQ(vwd_get_error(*scene, nullptr) == VWD_ERROR_COORDINATE, !drawn) << y;
            vwd_clear_error(*scene);
        }
    }
}

TEST(SoftScene, KeepsOnlyWhatIsNearTheOutput) {
    Scene scene;
    std::vector<vwd_node*> pages;
    for (uint32_t i = 0; i < 2000; ++i) {
        vwd_node* sheet = scene.Rect(0, i * 60.0, 50, i * 60.0 + 50, 0xFF000000 + i);
        pages.push_back(vwd_create_group(*scene, VWD_GROUP_OVER, true, sheet));
        vwd_cache_group(*scene, pages.back());
    }
    pages.push_back(scene.Rect(55, -1e6, 60, 1e6, 0xFFFF0000));
    vwd_node* root = vwd_create_group_va(*scene, VWD_GROUP_OVER, true, pages);
    for (const uint32_t page : {0u, 1500u, 1501u, 700u, 1999u}) {
        scene.Move(root, 0, page * -60.0);
        EXPECT_EQ(scene.Pixel(root, 10, 10), 0xFF000000 + page);
        EXPECT_EQ(scene.Pixel(root, 57, 10), 0xFFFF0000);
        vwd_memory_usage own, all;
        vwd_get_node_memory_usage(*scene, root, &own, &all);
        EXPECT_LT(all.surfaces, 20u * 50 * 50 * 4);
    }
}

// Pages, panels, and the mask of each of a thousand photos.
TEST(SoftScene, KeepsNoRowsOfUprightBlocks) {
    Scene scene;
    const auto rows_of = [&](vwd_node* leaf) {
        scene.Read(leaf, {0, 0, 100, 100});
        vwd_memory_usage own, all;
        vwd_get_node_memory_usage(*scene, leaf, &own, &all);
        return all.command_surfaces;
    };
    vwd_node* block = scene.Rect(1.3, 1, 90, 90, 0x80FF0000);
    EXPECT_EQ(rows_of(block), 0u);
    EXPECT_EQ(scene.Pixel(block, 1, 1), 0x80800000);
    EXPECT_EQ(scene.Pixel(block, 90, 90), 0u);
    vwd_set_antialias(*scene, block, VWD_RENDER_ANTIALIAS);
    EXPECT_GT(rows_of(block), 0u); // One side is not on whole pixels.
    EXPECT_EQ(scene.Pixel(block, 1, 1) >> 24, 90u);
}

TEST(SoftScene, SmoothsTheLeavesThatAskForIt) {
    Scene scene;
    vwd_font font;
    font.face = "Arial";
    font.matrix = {30, 0, 0, -30};
    const vwd_char letter = {'O', {2, 28}, {}, &font};
    for (const int asked : {0, int{VWD_RENDER_ANTIALIAS}, 0})
        for (vwd_node* leaf :
             {vwd_create_text_node(*scene, 1, &letter), scene.Rect(1.5, 1.5, 9, 9, 0xFF000000)}) {
            vwd_set_antialias(*scene, leaf, asked);
            const auto is_between = [](uint32_t pixel) {
                return pixel >> 24 != 0 && pixel >> 24 != 255;
            };
            EXPECT_EQ(std::ranges::any_of(scene.Read(leaf, {0, 0, 32, 32}), is_between),
                      asked != 0);
        }
}

// The quality of a move: half a pixel is not worth drawing a leaf again unless it says so.
TEST(SoftScene, MovesPicturesByWholePixels) {
    Scene scene;
    vwd_node* leaf = scene.Rect(0, 0, 4, 1, 0xFF000000);
    vwd_set_antialias(*scene, leaf, VWD_RENDER_ANTIALIAS);
    const auto alpha = [&](int x) { return scene.Pixel(leaf, x, 0) >> 24; };
    EXPECT_EQ(alpha(0), 255u);
    // The rests of many small moves do not add up.
    for (int i = 1; i <= 23; ++i) {
        scene.Move(leaf, i / 10.0, 0);
        EXPECT_EQ(alpha(i / 10 + 2), 255u) << i;
    }
    EXPECT_EQ(alpha(1), 0u);
    EXPECT_EQ(alpha(5), 255u);
    vwd_set_precise_placement(*scene, leaf, VWD_RENDER_PRECISE);
    EXPECT_EQ(alpha(2), 178u); // 0.7 of a pixel
    EXPECT_EQ(alpha(6), 77u);
}

TEST(SoftScene, KeepsAQualityThatIsNoLongerAskedFor) {
    Scene scene;
    vwd_node* leaf = scene.Rect(0.5, 0, 4, 1, 0xFF000000);
    const auto alpha = [&] { return scene.Pixel(leaf, 0, 0) >> 24; };
    EXPECT_EQ(alpha(), 0u);
    vwd_set_antialias(*scene, leaf, VWD_RENDER_ANTIALIAS);
    EXPECT_EQ(alpha(), 128u);
    vwd_set_antialias(*scene, leaf, 0);
    EXPECT_EQ(alpha(), 128u);
}

// A group beyond the view keeps no pictures, but what is put into it may have one.
TEST(SoftScene, ShowsWhatChangedOutOfSight) {
    Scene scene;
    vwd_node* group =
        vwd_create_group(*scene, VWD_GROUP_OVER, true, scene.Rect(20, 0, 30, 10, 0xFF000000));
    vwd_set_transform_levels(*scene, group, 1);
    scene.Move(group, 1000, 0);
    vwd_node* root = vwd_create_group(*scene, VWD_GROUP_OVER, true, group, scene.Fill(0xFFFFFFFF));
    EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFFFFFFFF);

    vwd_node* leaf = scene.Rect(0, 0, 10, 10, 0xFF00FF00);
    EXPECT_EQ(scene.Pixel(leaf, 5, 5), 0xFF00FF00);
    vwd_set_child(*scene, group, leaf, 1, true);
    EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFFFFFFFF);
    scene.Paint(leaf, 0xFF0000FF);
    EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFFFFFFFF);
    scene.Move(group, 0, 0);
    EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFF0000FF);
}

// An animation draws on a thread of its own, with the pictures of the windows' skins.
TEST(SoftScene, ThreadsShowTheSamePictures) {
    const vwd_image_ref image(vwd_create_image(VWD_PACK_NONE, 8, 8));
    vwd_lock_image(image.get(), true, 0, 0, 8, 8);
    std::fill_n(image->row(0), 64, 0xFF123456);
    vwd_unlock_image(image.get());
    const auto show = [&] {
        Scene scene;
        for (int i = 0; i < 200; ++i) {
            const vwd_matrix placement = {1 + i % 3 * 0.5, 0, 0, 1 + i % 3 * 0.5, 0, 0};
            vwd_node* leaf = vwd_create_image_node(*scene, image.get(), &placement,
                                                   i % 2 != 0 ? VWD_IMAGE_PYRAMID : 0);
            EXPECT_EQ(scene.Pixel(leaf, 3, 3), 0xFF123456);
            vwd_destroy_node(*scene, leaf);
        }
    };
    {
        const std::jthread animation(show);
        show();
    }
    EXPECT_EQ(image->references, 1);
}

// So many leaves that areas become long lists.
TEST(SoftScene, ShowsTheFirstOfManyLeaves) {
    Scene scene;
    constexpr int count = 400;
    constexpr int size = 200;
    const auto left = [](int i, int step) { return (i * 37 + step * 3) % (size - 9); };
    const auto top = [](int i) { return i * 53 % (size - 7); };
    std::vector<vwd_node*> nodes;
    for (int i = 0; i < count; ++i)
        nodes.push_back(scene.Rect(0, 0, 9, 7, 0xFF000000 + static_cast<uint32_t>(i) * 601));
    const std::vector<vwd_node*> leaves = nodes;
    nodes.push_back(scene.Fill(0xFFFFFFFF));
    vwd_node* root = vwd_create_group_va(*scene, VWD_GROUP_OVER, true, nodes);
    for (int step = 0; step < 3; ++step) {
        std::vector<uint32_t> expected(size * size, 0xFFFFFFFF);
        for (int i = count - 1; i >= 0; --i) {
            const int x = left(i, i % 50 == 0 ? step : 0);
            scene.Move(leaves[static_cast<size_t>(i)], x, top(i));
            for (int y = top(i); y < top(i) + 7; ++y)
                std::fill_n(expected.begin() + y * size + x, 9,
                            0xFF000000 + static_cast<uint32_t>(i) * 601);
        }
        EXPECT_EQ(scene.Read(root, {0, 0, size, size}), expected) << step;
    }
}

// ---- What is drawn on the output

struct Drawn {
    std::vector<vwd_rect> rects;
    std::vector<uint32_t> fills;

    void Add(int count, const vwd_rect* list) { rects.insert(rects.end(), list, list + count); }
    static void Surface(const vwd_surface*, int count, const vwd_rect* list, int, int, void* self) {
        static_cast<Drawn*>(self)->Add(count, list);
    }
    static void Fill(uint32_t colour, int count, const vwd_rect* list, int, int, void* self) {
        static_cast<Drawn*>(self)->Add(count, list);
        static_cast<Drawn*>(self)->fills.push_back(colour);
    }
    int Pixels() {
        int pixels = 0;
        for (const vwd_rect& rect : std::exchange(rects, {}))
            pixels += (rect.x1 - rect.x0) * (rect.y1 - rect.y0);
        return pixels;
    }
};

class SoftOutput : public testing::Test {
protected:
    SoftOutput() : scene({0, 0, 100, 100}, Drawn::Surface, Drawn::Fill, &drawn) {}
    int Render(vwd_node* root) {
        EXPECT_TRUE(vwd_render(*scene, root, true, nullptr));
        return drawn.Pixels();
    }
    Drawn drawn;
    Scene scene;
};

TEST_F(SoftOutput, GetsFillsAsColours) {
    vwd_node* root = vwd_create_group(*scene, VWD_GROUP_OVER, true, scene.Fill(0x80C86432));
    EXPECT_EQ(Render(root), 100 * 100);
    EXPECT_THAT(drawn.fills, testing::ElementsAre(0x80643219));
    EXPECT_EQ(Render(root), 0);
}

TEST_F(SoftOutput, GetsOnlyWhatChanged) {
    vwd_node* cover = scene.Opaque(50, 100);
    vwd_node* leaf = scene.Rect(0, 0, 10, 10, 0xFF00FF00);
    vwd_node* root =
        vwd_create_group(*scene, VWD_GROUP_OVER, true, cover, leaf, scene.Fill(0xFFFFFFFF));
    scene.Move(leaf, 60, 20);
    EXPECT_EQ(Render(root), 100 * 100);
    scene.Paint(leaf, 0xFF0000FF);
    EXPECT_EQ(Render(root), 10 * 10);
    scene.Move(leaf, 60, 25); // Half of it lies where it was.
    EXPECT_EQ(Render(root), 10 * 15);
    vwd_show_child(*scene, root, 1, false);
    EXPECT_EQ(Render(root), 10 * 10);
    // Behind something opaque nothing is to be seen.
    scene.Move(leaf, 20, 20);
    vwd_show_child(*scene, root, 1, true);
    EXPECT_EQ(Render(root), 0);
    scene.Move(leaf, 45, 20);
    EXPECT_EQ(Render(root), 5 * 10);

    // After these the output may show anything.
    vwd_render(*scene, root, false, nullptr);
    EXPECT_EQ(Render(root), 100 * 100);
    vwd_node* other = scene.Fill(0xFF000000);
    EXPECT_EQ(Render(other), 100 * 100);
    EXPECT_EQ(Render(root), 100 * 100);
}

// As in an album's view: one picture of a fixed size, of things that scroll behind its frame.
TEST(SoftScene, KeepsThePictureOfAFrameRightWhileItsContentScrolls) {
    Scene scene;
    std::vector<vwd_node*> tiles;
    for (uint32_t i = 0; i < 400; ++i) {
        const double x = i % 10 * 10, y = i / 10 * 10 + i % 3;
        tiles.push_back(scene.Rect(x, y, x + 6, y + 6, 0xFF000001 + i));
    }
    vwd_node* content = vwd_create_group_va(*scene, VWD_GROUP_OVER, true, tiles);
    vwd_node* frame = vwd_create_group(
        *scene, VWD_GROUP_IN, true,
        vwd_create_group(*scene, VWD_GROUP_OVER, true, content, scene.Fill(0xFFFFFFFF)),
        scene.Rect(0, 0, 100, 100, 0xFF000000));
    vwd_cache_group(*scene, frame);
    for (const int scrolled : {0, 7, 14, 13, 200, 190}) {
        scene.Move(content, 0, -scrolled);
        std::vector<uint32_t> expected;
        for (int y = scrolled; y < scrolled + 100; ++y)
            for (int x = 0; x < 100; ++x) {
                const int tile = y / 10 * 10 + x / 10, down = y % 10 - tile % 3;
                const bool covered = x % 10 < 6 && down >= 0 && down < 6;
                expected.push_back(covered ? 0xFF000001 + uint32_t(tile) : 0xFFFFFFFF);
            }
        EXPECT_EQ(scene.Read(frame, {0, 0, 100, 100}), expected) << scrolled;
    }
}

TEST_F(SoftOutput, MovesCachedGroupsWhole) {
    vwd_node* leaf = scene.Rect(0, 0, 10, 10, 0xFF00FF00);
    vwd_node* group =
        vwd_create_group(*scene, VWD_GROUP_OVER, true, leaf, scene.Rect(10, 0, 20, 10, 0x80FF0000));
    vwd_set_transform_levels(*scene, group, 1);
    vwd_node* root = vwd_create_group(*scene, VWD_GROUP_OVER, true, group, scene.Fill(0xFFFFFFFF));
    vwd_cache_group(*scene, group);
    Render(root);
    scene.Move(group, 30, 30);
    EXPECT_EQ(Render(root), 2 * 20 * 10);
    EXPECT_EQ(scene.Pixel(root, 35, 35), 0xFF00FF00);
    EXPECT_EQ(scene.Pixel(root, 45, 35), 0xFFFF7F7F);
    scene.Paint(leaf, 0xFF0000FF);
    EXPECT_EQ(scene.Pixel(root, 35, 35), 0xFF0000FF);
    EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFFFFFFFF);
}

} // namespace
