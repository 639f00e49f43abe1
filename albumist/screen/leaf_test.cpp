#include <gmock/gmock.h>

#include "albumist/screen/recording_backend_test.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Leaf : public testing::Test {
protected:
    void SetUp() override {
        const vwd_path_point points[] = {vwd_corner(0, 0), vwd_corner(10, 0), vwd_corner(10, 10)};
        const vwd_contour contours[] = {vwd_open_contour(points), {}};
        path = vwd_create_path_node(context, 2, contours);
        fill = vwd_create_fill_node(context);
        fonts[0].face = fonts[1].face = "Arial";
        fonts[0].matrix = fonts[1].matrix = {12, 0, 0, -12};
        const vwd_char characters[] = {{'a', {}, {}, &fonts[0]}, {'b', {}, {}, &fonts[1]}};
        text = vwd_create_text_node(context, 2, characters);
        Recorded().Take();
    }
    void TearDown() override {
        for (vwd_node* each : {path, fill, text})
            vwd_destroy_node(context, each);
    }

    TestContext context;
    vwd_node* path = nullptr;
    vwd_node* fill = nullptr;
    vwd_node* text = nullptr;
    vwd_font fonts[2];
};

TEST_F(Leaf, OnlyRealChangesAreReported) {
    const auto changes = [&](auto&& set) {
        EXPECT_TRUE(set());
        const size_t count = Recorded().Take().size();
        EXPECT_TRUE(set());
        EXPECT_THAT(Recorded().Take(), IsEmpty());
        return count;
    };
    for (vwd_node* leaf : {path, fill, text}) {
        EXPECT_EQ(changes([&] { return vwd_set_colour(context, leaf, 1, 2, 3); }), 1u);
        EXPECT_EQ(changes([&] {
                      return vwd_set_colour_gradient(context, leaf, 1, 2, 3, 0, 0, 4, 5, 6, 9, 0);
                  }),
                  1u);
        // The same colour, but without the gradient.
        EXPECT_EQ(changes([&] { return vwd_set_colour(context, leaf, 1, 2, 3); }), 1u);
        EXPECT_EQ(changes([&] { return vwd_set_alpha(context, leaf, 255); }), 0u);
        EXPECT_EQ(
            changes([&] { return vwd_set_alpha_gradient(context, leaf, 255, 0, 0, 0, 5, 5); }), 1u);
        EXPECT_EQ(changes([&] { return vwd_set_alpha(context, leaf, 255); }), 1u);
    }
    const double dashes[] = {5, 3};
    for (vwd_node* leaf : {path, text}) {
        EXPECT_EQ(changes([&] { return vwd_set_fill(context, leaf, VWD_FILL_WINDING); }), 0u);
        EXPECT_EQ(changes([&] {
                      return vwd_set_stroke(context, leaf, 2, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0,
                                            2, dashes, 2);
                  }),
                  1u);
        EXPECT_EQ(changes([&] { return vwd_set_fill(context, leaf, VWD_FILL_WINDING); }), 1u);
    }
    EXPECT_FALSE(vwd_set_fill(context, fill, 1));
}

TEST_F(Leaf, CharactersShareStyles) {
    const vwd_text& stored = std::get<vwd_text>(text->content);
    EXPECT_EQ(stored.fonts.size(), 1u);
    EXPECT_EQ(stored.paints.size(), 1u);
    fonts[1].paint.red = 200;
    fonts[1].style = VWD_FONT_BOLD | VWD_FONT_STROKED;
    const vwd_char characters[] = {
        {'a', {}, {}, &fonts[0]}, {'b', {}, {}, &fonts[1]}, {'c', {}, {}, nullptr}};
    vwd_set_text(context, text, 3, characters);
    EXPECT_EQ(stored.fonts.size(), 2u);
    EXPECT_EQ(stored.paints.size(), 2u);
    EXPECT_EQ(stored.characters[2].font, 1);
    EXPECT_EQ(stored.characters[0].pen, -1);
    EXPECT_EQ(stored.characters[2].pen, 0);
    EXPECT_FALSE(vwd_set_text(context, text, 1, characters + 2)); // No font to begin with.
    EXPECT_EQ(stored.characters.size(), 3u);
}

TEST_F(Leaf, MovesThatMatter) {
    EXPECT_EQ(std::get<vwd_path>(path->content).contours.size(), 1u);
    vwd_set_colour_gradient(context, fill, 0, 0, 0, 0, 0, 9, 9, 9, 10, 0);
    Recorded().Take();
    struct Case {
        vwd_node* leaf;
        vwd_matrix matrix;
        size_t changes;
    };
    const Case cases[] = {
        {path, {1, 0, 0, 1, 0.00001, 0}, 0}, {path, {1, 0, 0, 1, 0.5, 0}, 1},
        {fill, {1, 0, 0, 1, 0, 7}, 0}, // Along the gradient's lines of one colour.
        {fill, {1, 0, 0, 1, 7, 0}, 1},       {fill, {2, 0, 0, 2, -7, 0}, 1},
        {text, {1, 0, 0, 1, 7, 0}, 1},
    };
    for (const Case& each : cases) {
        EXPECT_TRUE(vwd_transform_node(context, each.leaf, &each.matrix));
        EXPECT_EQ(Recorded().Take().size(), each.changes);
    }
}

TEST_F(Leaf, ImagesAndMeshes) {
    uint32_t pixels[4] = {};
    const vwd_matrix identity;
    vwd_node* image =
        vwd_create_image_node_from_pixels(context, pixels, 2, 2, 8, &identity, VWD_IMAGE_OPAQUE);
    Recorded().Take();
    vwd_matrix moved = {1, 0, 0, 1, 0.00001, 0};
    vwd_set_image_placement(context, image, &moved);
    EXPECT_THAT(Recorded().Take(), IsEmpty());
    moved.tx = 3;
    vwd_set_image_placement(context, image, &moved);
    vwd_update_image_node_pixels(context, image, pixels, 1, 1, 4, 0);
    EXPECT_THAT(Recorded().Take(), ElementsAre("image_placement_changed", "image_changed"));
    vwd_destroy_node(context, image);

    const vwd_point vertices[] = {{0, 0}, {1, 0}, {0, 1}};
    uint32_t colours[] = {1, 2, 3};
    const vwd_triangle triangle = {{0, 1, 2}};
    vwd_node* mesh = vwd_create_mesh_node(context, 3, vertices, colours, 1, &triangle);
    Recorded().Take();
    vwd_set_mesh(context, mesh, 3, vertices, colours, 1, &triangle);
    EXPECT_THAT(Recorded().Take(), IsEmpty());
    colours[2] = 4;
    vwd_set_mesh(context, mesh, 3, vertices, colours, 1, &triangle);
    vwd_set_mesh_mode(context, mesh, 1);
    vwd_set_mesh_mode(context, mesh, 1);
    EXPECT_THAT(Recorded().Take(), ElementsAre("mesh_changed", "mesh_mode_changed"));
    vwd_destroy_node(context, mesh);
}

TEST_F(Leaf, FlagsGoToTheLeavesTheyConcern) {
    vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, false, path, fill);
    Recorded().Take();
    vwd_set_antialias(context, group, VWD_RENDER_ANTIALIAS);
    vwd_set_precise_placement(context, group, VWD_RENDER_PRECISE);
    EXPECT_EQ(path->render_flags, VWD_RENDER_ANTIALIAS | VWD_RENDER_PRECISE);
    EXPECT_EQ(fill->render_flags, VWD_RENDER_PRECISE);
    EXPECT_EQ(Recorded().Take().size(), 3u);
    vwd_set_antialias(context, group, 0);
    EXPECT_THAT(Recorded().Take(), IsEmpty());
    vwd_release_node(context, group);
    vwd_set_default_image_smoothing(context, VWD_RENDER_SMOOTH);
    vwd_node* later = vwd_create_fill_node(context);
    EXPECT_EQ(later->render_flags, VWD_RENDER_SMOOTH);
    vwd_destroy_node(context, later);
}

} // namespace
