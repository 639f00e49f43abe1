// How the kinds of groups put two pictures together, whatever those are made of.
#include <list>

#include "albumist/screen/soft/group_rules.h"
#include "albumist/screen/soft/soft_test.h"

namespace {

// The formulas, for one pixel and in real numbers.
uint32_t Expected(int kind, uint32_t a, uint32_t b) {
    if (kind >= vwd_unswapped_kinds)
        return Expected(kind - vwd_unswapped_kinds, b, a);
    const double alpha_a = (a >> 24) / 255.0;
    const double alpha_b = (b >> 24) / 255.0;
    const double factors[][2] = {{1, 1 - alpha_a}, {alpha_b, 0},
                                 {1 - alpha_b, 0}, {alpha_b, 1 - alpha_a},
                                 {alpha_b, 1},     {1 - alpha_b, 1 - alpha_a},
                                 {1, 1},           {alpha_b, alpha_a}};
    uint32_t pixel = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const double sum =
            (a >> shift & 255) * factors[kind][0] + (b >> shift & 255) * factors[kind][1];
        pixel |= static_cast<uint32_t>(std::min(255.0, sum) + 0.5) << shift;
    }
    return pixel;
}

constexpr vwd_rect row = {0, 5, 30, 6};

class GroupKinds : public testing::Test {
protected:
    // All forms that surfaces have: plain colours, ramps, pixels and paints. Each covers the row.
    std::vector<vwd_node*> MakeLeaves() {
        std::vector<vwd_node*> leaves;
        for (const uint32_t colour : {0xFFC86432, 0x80FF4010}) {
            leaves.push_back(scene.Fill(colour));
            leaves.push_back(scene.Rect(0, 0, 30, 10, colour));
            leaves.push_back(scene.Rect(0, 0, 30, 10, colour));
            vwd_set_colour_gradient(*scene, leaves.back(), 0, 200, 90, 3, 0, 255, 10, 90, 27, 3);
            leaves.push_back(scene.Rect(0, 0, 30, 10, colour));
            vwd_set_alpha_gradient(*scene, leaves.back(), 40, 0, 0, 255, 22, 0);
            leaves.push_back(scene.Rect(0, 0, 30, 10, colour));
            vwd_set_colour_gradient(*scene, leaves.back(), 0, 200, 90, 0, 0, 255, 10, 90, 29, 0);
            vwd_set_alpha_gradient(*scene, leaves.back(), 200, 0, 0, 20, 29, 0);
        }
        for (const int flags : {0, static_cast<int>(VWD_IMAGE_OPAQUE)}) {
            images_.emplace_back(300);
            for (uint32_t i = 0; i < 300; ++i)
                images_.back()[i] =
                    flags ? 0xFF000000 | (i * 0x070503 & 0xFFFFFF) : i % 16 * 0x11080300;
            const vwd_matrix identity;
            leaves.push_back(vwd_create_image_node_from_pixels(*scene, images_.back().data(), 30,
                                                               10, 120, &identity, flags));
        }
        return leaves;
    }

    Scene scene;

private:
    std::list<std::vector<uint32_t>> images_;
};

TEST_F(GroupKinds, BlendAllFormsOfSurfaces) {
    const std::vector<vwd_node*> upper = MakeLeaves();
    const std::vector<vwd_node*> lower = MakeLeaves();
    for (int kind = 0; kind <= VWD_GROUP_PLUS_ATOP_SWAPPED; ++kind)
        for (size_t i = 0; i < upper.size(); ++i)
            for (size_t j = 0; j < lower.size(); ++j) {
                const std::vector<uint32_t> a = scene.Read(upper[i], row);
                const std::vector<uint32_t> b = scene.Read(lower[j], row);
                vwd_node* root = vwd_create_group(*scene, kind, false, upper[i], lower[j]);
                const std::vector<uint32_t> pixels = scene.Read(root, row);
                for (size_t x = 0; x < pixels.size(); ++x) {
                    const uint32_t expected = Expected(kind, a[x], b[x]);
                    for (int shift = 0; shift < 32; shift += 8)
                        ASSERT_NEAR(pixels[x] >> shift & 255, expected >> shift & 255, 2)
                            << "kind " << kind << " of " << i << " and " << j << " at " << x
                            << std::hex << ": " << a[x] << ", " << b[x];
                }
                vwd_detach_node(*scene, upper[i], nullptr);
                vwd_detach_node(*scene, lower[j], nullptr);
                vwd_destroy_node(*scene, root);
            }
}

TEST_F(GroupKinds, HideTheGroundOnlyWhereTheyAreOpaque) {
    for (int kind = 0; kind <= VWD_GROUP_PLUS_ATOP_SWAPPED; ++kind) {
        vwd_node* ramp = scene.Rect(0, 0, 30, 10, 0x40FF4010);
        vwd_set_colour_gradient(*scene, ramp, 0, 200, 90, 0, 0, 255, 10, 90, 29, 0);
        vwd_node* group =
            vwd_create_group(*scene, kind, true, ramp, scene.Rect(0, 0, 30, 10, 0xFFC86432));
        vwd_node* root =
            vwd_create_group(*scene, VWD_GROUP_OVER, true, group, scene.Fill(0xFFFFFFFF));
        EXPECT_GE(scene.Pixel(root, 15, 5) >> 24, 254u) << kind;
        vwd_destroy_node(*scene, root);
    }
}

TEST_F(GroupKinds, KeepWhatStandsAlone) {
    // To the left of B only A, to its right only B.
    constexpr struct {
        int kind;
        bool a;
        bool b;
    } cases[] = {{VWD_GROUP_OVER, true, true},         {VWD_GROUP_IN, false, false},
                 {VWD_GROUP_OUT, true, false},         {VWD_GROUP_ATOP, false, true},
                 {VWD_GROUP_PLUS_ATOP, false, true},   {VWD_GROUP_XOR, true, true},
                 {VWD_GROUP_PLUS, true, true},         {VWD_GROUP_PLUS_IN, false, false},
                 {VWD_GROUP_OUT_SWAPPED, false, true}, {VWD_GROUP_ATOP_SWAPPED, true, false}};
    for (const auto& each : cases) {
        vwd_node* root =
            vwd_create_group(*scene, each.kind, true, scene.Rect(0, 0, 20, 10, 0xFFFF0000),
                             scene.Rect(10, 0, 30, 10, 0xFF0000FF));
        EXPECT_EQ(scene.Pixel(root, 5, 5), each.a ? 0xFFFF0000 : 0) << each.kind;
        EXPECT_EQ(scene.Pixel(root, 25, 5), each.b ? 0xFF0000FF : 0) << each.kind;
        // A hidden child is not an empty one: the other one stays as it is.
        vwd_show_child(*scene, root, 1, false);
        EXPECT_EQ(scene.Pixel(root, 5, 5), 0xFFFF0000) << each.kind;
        vwd_destroy_node(*scene, root);
    }
}

TEST_F(GroupKinds, TakeManySlotsInOrder) {
    // Each leaf lies one pixel further to the right than the one below it.
    for (const int kind : {VWD_GROUP_OVER, VWD_GROUP_OVER_SWAPPED})
        for (int count = 1; count < 10; ++count) {
            std::vector<vwd_node*> leaves;
            for (int i = 0; i < count; ++i)
                leaves.push_back(scene.Rect(0, 0, 20, 1, 0xFF000001 + static_cast<uint32_t>(i)));
            vwd_node* root = vwd_create_group_va(*scene, kind, true, leaves);
            const int top = kind == VWD_GROUP_OVER ? 0 : count - 1;
            EXPECT_EQ(scene.Pixel(root, 5, 0), 0xFF000001 + static_cast<uint32_t>(top)) << count;
            vwd_destroy_node(*scene, root);
        }
}

// As photos do that come onto a page one after the other.
TEST_F(GroupKinds, GrowAndLoseWhatTheyHave) {
    constexpr uint32_t count = 20;
    vwd_node* root = vwd_create_group_va(*scene, VWD_GROUP_OVER, true, {});
    std::vector<uint32_t> expected(count + 1);
    const auto row = [&] { return scene.Read(root, {0, 0, count + 1, 1}); };
    for (uint32_t i = 0; i < count; ++i) {
        expected[i] = 0xFF000001 + i;
        // It reaches under the one before it.
        vwd_node* leaf = scene.Rect(i == 0 ? 0 : i - 1, 0, i + 1, 1, expected[i]);
        vwd_insert_child_slots(*scene, root, int(i), 1);
        vwd_set_child(*scene, root, leaf, int(i), true);
        EXPECT_EQ(row(), expected) << i;
    }
    for (uint32_t i = 0; i < count; i += 3) {
        vwd_show_child(*scene, root, int(i), false);
        expected[i] = i + 1 < count ? expected[i + 1] : 0;
        EXPECT_EQ(row(), expected) << i;
    }
}

} // namespace
