#include <gmock/gmock.h>

#include "albumist/screen/recording_backend_test.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

vwd_matrix Shift(double x, double y) {
    return {1, 0, 0, 1, x, y};
}
vwd_matrix Scale(double s) {
    return {s, 0, 0, s, 0, 0};
}

class Node : public testing::Test {
protected:
    vwd_node* Fill() { return vwd_create_fill_node(context); }
    vwd_node* Leaf() {
        const vwd_path_point points[] = {vwd_corner(0, 0), vwd_corner(1, 0), vwd_corner(1, 1)};
        const vwd_contour contour = vwd_open_contour(points);
        return vwd_create_path_node(context, 1, &contour);
    }
    void SetClip(vwd_node* node, vwd_real_rect rect, const vwd_matrix* matrix = nullptr) {
        vwd_region* region = vwd_create_region(context, 1, &rect);
        vwd_set_clip(context, node, region, matrix);
        vwd_destroy_region(context, region);
    }
    std::vector<vwd_node*> Hit(vwd_node* root, double x, double y) {
        int count = 0;
        vwd_node** list = nullptr;
        EXPECT_TRUE(vwd_hit_test(context, root, x, y, &count, &list));
        const std::vector<vwd_node*> nodes(list, list + count);
        vwd_free(context, list);
        return nodes;
    }
    size_t Alive() { return context.context->nodes.size(); }

    TestContext context;
};

TEST_F(Node, GroupsHoldTheirChildren) {
    vwd_node* child = Fill();
    vwd_node* other = Fill();
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, child, other);
    EXPECT_EQ(child->references, 2);
    vwd_release_node(context, other); // Now only the group holds it.
    int slot = -1;
    EXPECT_TRUE(vwd_detach_node(context, child, &slot));
    EXPECT_EQ(slot, 0);
    EXPECT_EQ(child->parent, nullptr);
    EXPECT_TRUE(vwd_set_child(context, group, child, 5, true));
    EXPECT_EQ(group->group()->slot_count(), 6);
    vwd_release_node(context, group);
    EXPECT_EQ(Alive(), 1u); // The caller's child lives on.
    EXPECT_EQ(child->parent, nullptr);
    EXPECT_EQ(child->references, 1);
    vwd_destroy_node(context, child);
}

TEST_F(Node, FailedGroupsGiveBackOrDestroyChildren) {
    vwd_node* child = Fill();
    EXPECT_FALSE(vwd_create_group(context, VWD_GROUP_OVER, false, child, (vwd_node*)nullptr));
    EXPECT_EQ(child->references, 1);
    EXPECT_EQ(child->parent, nullptr);
    EXPECT_EQ(Alive(), 1u);
    EXPECT_FALSE(
        vwd_create_group(context, VWD_GROUP_OVER, true, child, (vwd_node*)nullptr, Fill()));
    EXPECT_EQ(Alive(), 0u);
}

TEST_F(Node, SlotsMoveWithTheirChildren) {
    vwd_node* last = Fill();
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, Fill(), Fill(), last);
    vwd_insert_child_slots(context, group, 1, 2);
    EXPECT_EQ(last->index, 4);
    EXPECT_THAT(group->group()->visible, ElementsAre(1, 0, 0, 1, 1));
    vwd_insert_child_slots(context, group, 8, 2);
    EXPECT_EQ(group->group()->slot_count(), 10);
    vwd_remove_child_slots(context, group, 5, 100);
    vwd_remove_child_slots(context, group, 1, 2);
    EXPECT_EQ(last->index, 2);
    vwd_destroy_node(context, group);
}

TEST_F(Node, BackEndCanRefuse) {
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, Fill(), Fill(), Fill());
    const auto visible = [group] { return group->group()->visible; };
    EXPECT_TRUE(vwd_select_child(context, group, 1));
    EXPECT_THAT(visible(), ElementsAre(0, 1, 0));
    Recorded().refused = "set_child_visible in place";
    EXPECT_FALSE(vwd_select_child(context, group, 2));
    EXPECT_FALSE(vwd_show_child(context, group, 0, true));
    EXPECT_THAT(visible(), ElementsAre(0, 1, 0));
    Recorded().refused = "remove_child";
    EXPECT_FALSE(vwd_detach_node(context, group->group()->children[0], nullptr));
    EXPECT_TRUE(group->group()->children[0]);
    Recorded().refused = "create_node";
    EXPECT_FALSE(Fill());
    EXPECT_EQ(Alive(), 4u);
    vwd_destroy_node(context, group);
}

TEST_F(Node, TransformsReachTheNearestLevels) {
    vwd_node* with = Leaf();
    vwd_node* without = Leaf();
    vwd_set_transform_levels(context, with, 2);
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, with, without);
    Recorded().Take();
    const vwd_matrix shift = Shift(3, 4);
    const vwd_matrix scale = Scale(2);
    vwd_set_transform(context, group, 1, &shift);
    EXPECT_EQ(with->levels[1], shift);
    EXPECT_THAT(without->levels, IsEmpty());
    EXPECT_THAT(Recorded().Take(), ElementsAre("transform_changed"));
    vwd_set_transform(context, group, 1, &shift);
    EXPECT_THAT(Recorded().Take(), IsEmpty());
    vwd_append_transform(context, with, 1, &scale);
    EXPECT_EQ(with->levels[1], (vwd_matrix{2, 0, 0, 2, 6, 8}));
    vwd_prepend_transform(context, with, 0, &scale);

    Recorded().Take();
    vwd_flatten_transform(context, group, 1);
    EXPECT_EQ(with->levels[0], (vwd_matrix{4, 0, 0, 4, 6, 8}));
    EXPECT_EQ(with->levels[1], vwd_matrix());
    EXPECT_THAT(Recorded().Take(), ElementsAre("transform_changed"));
    vwd_destroy_node(context, group);
}

TEST_F(Node, FlatteningChangesNothingToSee) {
    vwd_node* plain = Leaf();
    vwd_node* levelled = Leaf();
    const vwd_matrix scale = Scale(2);
    const vwd_matrix shift = Shift(10, 0);
    vwd_set_transform(context, levelled, 0, &shift); // No levels yet: nothing happens.
    vwd_set_transform_levels(context, levelled, 1);
    vwd_set_transform(context, levelled, 0, &shift);
    SetClip(plain, {0, 0, 1, 1});
    SetClip(levelled, {0, 0, 1, 1});
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, plain, levelled);
    vwd_set_transform_levels(context, group, 1);
    vwd_set_transform(context, group, 0, &scale);
    for (int flattened = 0; flattened < 2; ++flattened) {
        EXPECT_THAT(Hit(group, 1.5, 1.5), ElementsAre(plain));
        EXPECT_THAT(Hit(group, 21.5, 1.5), ElementsAre(levelled));
        EXPECT_THAT(Hit(group, 11, 1), IsEmpty());
        vwd_flatten_transform(context, group, 0);
    }
    EXPECT_EQ(group->levels[0], vwd_matrix());
    EXPECT_EQ(std::get<vwd_path>(plain->content).geometry, scale);
    vwd_destroy_node(context, group);
}

TEST_F(Node, HitsStopAtClips) {
    vwd_node* leaf = Leaf();
    vwd_node* hidden = Leaf();
    for (vwd_node* each : {leaf, hidden})
        SetClip(each, {0, 0, 10, 10});
    vwd_node* inner = vwd_create_group(context, VWD_GROUP_OVER, false, leaf);
    vwd_node* root = vwd_create_group(context, VWD_GROUP_OVER, false, hidden, inner, Leaf());
    vwd_show_child(context, root, 0, false);
    EXPECT_THAT(Hit(root, 5, 5), ElementsAre(leaf));
    EXPECT_THAT(Hit(root, 10, 5), IsEmpty());
    const vwd_matrix shift = Shift(5, 5);
    SetClip(inner, {0, 0, 1, 1}, &shift);
    EXPECT_THAT(Hit(root, 5.5, 5.5), ElementsAre(inner));
    EXPECT_THAT(Hit(root, 1, 1), IsEmpty());
    vwd_destroy_node(context, root);
}

TEST_F(Node, CopiesWholeTrees) {
    int number = 41;
    vwd_node* leaf = Leaf();
    vwd_set_user_data(context, leaf, &number, nullptr, false);
    vwd_set_antialias(context, leaf, VWD_RENDER_ANTIALIAS);
    vwd_node* root = vwd_create_group(context, VWD_GROUP_IN, false, Fill(), leaf);
    vwd_show_child(context, root, 0, false);
    vwd_set_group_mode(context, root, VWD_GROUP_MODE_FLAT);
    vwd_cache_group(context, root);
    const vwd_copy_function copy = [](void* wanted, void* data, vwd_release_function, void** out,
                                      vwd_release_function*) {
        *out = data;
        return *static_cast<int*>(data) == *static_cast<int*>(wanted);
    };
    TestContext other;
    vwd_node* made = vwd_copy_node(other, context, root, copy, &number);
    ASSERT_TRUE(made);
    const vwd_group& group = *made->group();
    EXPECT_EQ(group.kind, VWD_GROUP_IN);
    EXPECT_TRUE(group.cached);
    EXPECT_EQ(group.mode, VWD_GROUP_MODE_LAYERED);
    EXPECT_THAT(group.visible, ElementsAre(0, 1));
    EXPECT_EQ(group.children[1]->references, 1);
    EXPECT_EQ(group.children[1]->user_data, &number);
    EXPECT_EQ(group.children[1]->render_flags, VWD_RENDER_ANTIALIAS);
    int wrong = 0;
    EXPECT_FALSE(vwd_copy_node(other, context, root, copy, &wrong));
    EXPECT_EQ(other.context->nodes.size(), 3u);
    vwd_destroy_node(other, made);
    vwd_destroy_node(context, root);
}

TEST_F(Node, UserDataIsReleasedOnce) {
    static int released;
    released = 0;
    const vwd_release_function release = [](void*) { ++released; };
    vwd_node* leaf = Fill();
    vwd_set_user_data(context, leaf, &released, release, true);
    vwd_set_user_data(context, leaf, &released, release, true);
    EXPECT_EQ(released, 1);
    vwd_destroy_node(context, leaf);
    EXPECT_EQ(released, 2);
}

} // namespace
