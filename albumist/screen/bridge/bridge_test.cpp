#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <numbers>

#include "albumist/screen/bridge/matrices.h"
#include "albumist/screen/bridge/node.h"
#include "albumist/screen/bridge/picture.h"
#include "albumist/screen/bridge/shapes.h"

namespace {

using testing::ElementsAre;

class Bridge : public testing::Test {
protected:
    uint32_t PixelAt(vwd_node* root, int x, int y) {
        uint32_t pixel = 0;
        const vwd_rect one = {x, y, x + 1, y + 1};
        EXPECT_TRUE(vwd_read_pixels(display, root, 1, &one, &pixel, 4, VWD_FORMAT_BGRA, nullptr));
        return pixel;
    }

    const vwd_rect all = {0, 0, 100, 100};
    VWDX_Display display{
        vwd_create_callback_context(1, &all, nullptr, nullptr, nullptr, nullptr, nullptr)};
};

TEST_F(Bridge, ThrowsTheRenderersErrorOnce) {
    VWDX_Node leaf = VWDX_Node::Rectangle(display);
    leaf.SetTransform(VWDX_MakeScale(1e300, 1e300));
    const VWDX_Node root = VWDX_Node::Group(display, VWD_GROUP_OVER, {leaf});
    uint32_t pixel = 0;
    const vwd_rect one = {0, 0, 1, 1};
    ASSERT_FALSE(vwd_read_pixels(display, root, 1, &one, &pixel, 4, VWD_FORMAT_BGRA, nullptr));
    for (const bool first : {true, false})
        try {
            VWDX_ThrowLastError(display);
        } catch (const VWDX_Exception& error) {
            EXPECT_EQ(error.number() != 0, first);
            EXPECT_EQ(!error.GetErrorMessage().empty(), first);
        }
}

TEST_F(Bridge, BuildsTreesByHalves) {
    std::vector<vwd_node*> leaves;
    for (int i = 0; i < 5; ++i)
        leaves.push_back(VWDX_CreateBlankImageNode(display));
    EXPECT_EQ(VWDX_BuildGroupTree(display, {}), nullptr);
    VWDX_Node tree(display, VWDX_BuildGroupTree(display, leaves));
    const auto below = [&](std::initializer_list<int> slots) {
        vwd_node* node = tree;
        for (const int slot : slots)
            node = vwd_get_child(display, node, slot);
        return node;
    };
    EXPECT_THAT(leaves, ElementsAre(below({0, 0}), below({0, 1}), below({1, 0}), below({1, 1, 0}),
                                    below({1, 1, 1})));
    tree.DestroySubtree();
}

TEST_F(Bridge, OutlinesHaveFourCornersAndKeepTheirWidth) {
    const VWDX_Node outline(display, VWDX_CreateQuadOutlineNode(display, {}, 4, 0x0000FF));
    VWDX_SetQuadOutline(display, outline, {{{1, 1}, {5, 1}, {5, 5}, {1, 5}}});
    const vwd_matrix zoom = VWDX_MakeScale(10, 10);
    vwd_set_transform(display, outline, 1, &zoom);
    const VWDX_Node root = VWDX_Node::Group(display, VWD_GROUP_OVER, {outline});
    EXPECT_EQ(PixelAt(root, 8, 8), 0xFFFF0000);
    EXPECT_EQ(PixelAt(root, 51, 51), 0xFFFF0000);
    EXPECT_NE(PixelAt(root, 14, 30), 0xFFFF0000);
}

TEST_F(Bridge, NodesMayEndInAnyOrder) {
    VWDX_Node first = VWDX_Node::Rectangle(display);
    VWDX_Node second = VWDX_Node::Rectangle(display);
    VWDX_Node group = VWDX_Node::Group(display, VWD_GROUP_OVER, {first, second});
    second.SetUserData(7);
    second.SetHitRect({0, 0, 1, 1});
    second.Cover({10, 10, 20, 20});
    EXPECT_EQ(group.TagAt({19, 10}), 7);
    EXPECT_EQ(group.TagAt({20, 10}), 0);
    first = {};
    EXPECT_EQ(vwd_get_child(display, group, 0), nullptr);
    display = {};
    group = {};
    EXPECT_EQ(vwd_get_parent(second.display(), second), nullptr);
}

TEST_F(Bridge, PicturesAreCheckedAndOutlivedByNoLeaf) {
    std::vector<uint8_t> data = {0xEA, 0xFB, 16, 0, 1, 0, 1, 0, 2, 0, 2, 0, 16, 0, 0, 0};
    data.resize(32, 0xFF);
    VWDX_Node leaf;
    {
        const RC_Ptr<VWDC_Image> dense = VWDC_Image::FromData(data, 2);
        EXPECT_EQ(dense->size(), (platform::Size{1, 1}));
        leaf = VWDX_Node(display, dense->MakeNode(display, nullptr, false));
    }
    leaf.Cover({0, 0, 10, 10});
    const VWDX_Node root = VWDX_Node::Group(display, VWD_GROUP_OVER, {leaf});
    EXPECT_EQ(PixelAt(root, 9, 9), 0xFFFFFFFF);
    EXPECT_NE(PixelAt(root, 10, 9), 0xFFFFFFFF);

    EXPECT_EQ(VWDC_Image::FromData(std::span(data).first(31))->width(), 0);
    data[2] = 17;
    EXPECT_THROW(VWDC_Image::FromData(data)->MakeNode(display, nullptr, true), VWDX_Exception);
}

TEST(BridgeMatrices, Decompose) {
    constexpr double pi = std::numbers::pi;
    const std::pair<vwd_matrix, std::array<double, 3>> cases[] = {
        {VWDX_MakeScale(2, -3), {-2, 3, pi}},
        {VWDX_MakeRotation(pi / 2), {1, 1, 1.5 * pi}},
        {{0, 0, -2, 0}, {0, 2, pi / 2}},
        {{0, 2, 0, 0}, {2, 0, pi / 2}},
        {{1, 1, 2, 2}, {0, 0, 0}}};
    for (const auto& [matrix, expected] : cases) {
        const VWDX_MatrixParts parts = VWDX_DecomposeMatrix(matrix);
        EXPECT_THAT((std::array{parts.scale_x, parts.scale_y, parts.angle}),
                    testing::Pointwise(testing::DoubleNear(1e-9), expected));
    }
    vwd_matrix moved = VWDX_MakeScale(2, 3);
    VWDX_PreTranslate(moved, 1, 1);
    EXPECT_TRUE(VWDX_MatricesEqual(moved, {2, 0, 0, 3, 2, 3.000009}));
}

TEST(BridgeStrips, Splice) {
    using enum VWDX_Direction;
    using Edge = VWDX_Edge;
    struct Case {
        int dropped;
        VWDX_Direction direction;
        int added;
        Edge edge;
        std::vector<uint32_t> expected; // Empty: refused.
    };
    const Case cases[] = {{1, up, 1, Edge::bottom, {3, 4, 5, 6}},
                          {1, down, 1, Edge::top, {7, 8, 1, 2}},
                          {1, left, 1, Edge::right, {2, 5, 4, 7}},
                          {1, right, 1, Edge::left, {6, 1, 8, 3}},
                          {1, up, 9, Edge::bottom, {3, 4, 5, 6, 7, 8}},
                          {2, right, 1, Edge::left, {6, 8}},
                          {1, up, 1, Edge::left, {}},
                          {1, up, 0, Edge::bottom, {}},
                          {3, up, 1, Edge::bottom, {}}};
    const uint32_t numbers[] = {1, 2, 3, 4, 5, 6, 7, 8};
    for (const Case& one : cases) {
        VWDX_Pixels buffer(2, 2, numbers);
        const bool done = VWDX_SpliceStrip(buffer, one.dropped, one.direction, {2, 2, numbers + 4},
                                           one.added, one.edge);
        EXPECT_EQ(done, !one.expected.empty());
        EXPECT_EQ(std::vector(buffer.data(), buffer.data() + buffer.byte_count() / 4),
                  done ? one.expected : std::vector(numbers, numbers + 4));
    }
}

} // namespace
