#include <set>

#include "albumist/screen/soft/soft_test.h"

namespace {

using testing::ElementsAre;

std::vector<int> Channel(const std::vector<uint32_t>& pixels, int shift) {
    std::vector<int> values;
    for (const uint32_t pixel : pixels)
        values.push_back(static_cast<int>(pixel >> shift & 255));
    return values;
}
std::vector<int> Alpha(const std::vector<uint32_t>& pixels) {
    return Channel(pixels, 24);
}

TEST(SoftPath, EdgesCoverPartsOfPixels) {
    Scene scene;
    vwd_node* low = scene.Rect(10, 0.5, 12, 1.5, 0xFF000000);
    vwd_set_antialias(*scene, low, VWD_RENDER_ANTIALIAS);
    EXPECT_THAT(Alpha(scene.Read(low, {11, 0, 12, 3})), ElementsAre(85, 170, 0));
    vwd_node* wide = scene.Rect(10.5, 0, 12.5, 1, 0xFF000000);
    EXPECT_THAT(Alpha(scene.Read(wide, {9, 0, 14, 1})), ElementsAre(0, 0, 255, 255, 0));
    vwd_set_antialias(*scene, wide, VWD_RENDER_ANTIALIAS);
    EXPECT_THAT(Alpha(scene.Read(wide, {9, 0, 14, 1})), ElementsAre(0, 128, 255, 128, 0));
}

TEST(SoftPath, Gradients) {
    Scene scene;
    vwd_node* path = scene.Rect(0, 0, 30, 1, 0xFF000000);
    vwd_set_colour_gradient(*scene, path, 0, 0, 0, 10.5, 0, 100, 0, 0, 17.5, 0);
    EXPECT_THAT(Channel(scene.Read(path, {10, 0, 18, 1}), 16),
                ElementsAre(0, 14, 28, 42, 57, 71, 85, 100));
    // The same the other way round, and with alpha along another line.
    vwd_set_colour_gradient(*scene, path, 100, 0, 0, 17.5, 0, 0, 0, 0, 10.5, 0);
    EXPECT_THAT(Channel(scene.Read(path, {10, 0, 18, 1}), 16),
                ElementsAre(0, 14, 28, 42, 57, 71, 85, 100));
    vwd_set_alpha_gradient(*scene, path, 255, 13.5, 0, 0, 14.5, 0);
    EXPECT_THAT(Channel(scene.Read(path, {10, 0, 18, 1}), 16),
                ElementsAre(0, 14, 28, 42, 0, 0, 0, 0));
}

TEST(SoftImage, SmoothEdges) {
    Scene scene;
    std::vector<uint32_t> white(4, 0xFFFFFFFF);
    const vwd_matrix scale = {4, 0, 0, 4, 0, 0};
    vwd_node* image = vwd_create_image_node_from_pixels(*scene, white.data(), 2, 2, 8, &scale, 0);
    vwd_set_image_smoothing(*scene, image, VWD_RENDER_SMOOTH);
    for (const int shift : {0, 8, 16, 24}) {
        EXPECT_THAT(Channel(scene.Read(image, {-2, 3, 10, 4}), shift),
                    ElementsAre(32, 96, 159, 223, 255, 255, 255, 255, 223, 159, 96, 32));
        EXPECT_THAT(Channel(scene.Read(image, {-2, -2, 10, -1}), shift),
                    ElementsAre(4, 12, 20, 28, 32, 32, 32, 32, 28, 20, 12, 4));
    }
}

// Checks of 1 pixel, drawn smaller: each filter has its own idea of grey.
TEST(SoftImage, SmallerPictures) {
    Scene scene;
    std::vector<uint32_t> checks;
    for (int i = 0; i < 16 * 16; ++i)
        checks.push_back((i + i / 16) % 2 ? 0xFFFFFFFF : 0xFF000000);
    const struct {
        double scale;
        int image_flags;
        int filter;
        int hint;
        std::set<int> greys;
    } cases[] = {
        {0.5, 0, 0, VWD_RENDER_HINT, {127}},           // The mean of four.
        {0.5, VWD_IMAGE_PYRAMID, 0, 0, {128}},         // One level as it is.
        {0.6, VWD_IMAGE_PYRAMID, 0x10, 0, {102, 153}}, // Two levels, mixed 1 to 4.
        {0.6, VWD_IMAGE_PYRAMID | VWD_IMAGE_OPAQUE, 0, 0, {0, 255}},
    };
    for (const auto& each : cases) {
        const vwd_matrix matrix = {each.scale, 0, 0, each.scale, 0, 0};
        vwd_node* image = vwd_create_image_node_from_pixels(*scene, checks.data(), 16, 16, 64,
                                                            &matrix, each.image_flags);
        vwd_set_image_filter(*scene, image, each.filter);
        vwd_set_image_hint(*scene, image, each.hint);
        const std::vector<int> greys = Channel(scene.Read(image, {1, 1, 7, 7}), 8);
        EXPECT_EQ(std::set<int>(greys.begin(), greys.end()), each.greys) << each.scale;
    }
}

// A pixel that the image touches with half of its samples is half covered, on every side.
TEST(SoftImage, SmallerPicturesBetweenPixels) {
    Scene scene;
    const vwd_matrix matrix = {0.5, 0, 0, 0.5, 10.6, 10.6};
    std::vector<uint32_t> white(16 * 16, 0xFFFFFFFF);
    vwd_node* image =
        vwd_create_image_node_from_pixels(*scene, white.data(), 16, 16, 64, &matrix, 0);
    vwd_set_image_hint(*scene, image, VWD_RENDER_HINT);
    const std::vector<int> across = {0, 127, 255, 255, 255, 255, 255, 255, 255, 127, 0};
    EXPECT_EQ(Alpha(scene.Read(image, {9, 14, 20, 15})), across);
    EXPECT_EQ(Alpha(scene.Read(image, {14, 9, 15, 20})), across);
}

// Several threads share the work; the picture has upright stripes, and so must the result.
TEST(SoftImage, LargePictures) {
    Scene scene;
    std::vector<uint32_t> stripes;
    for (uint32_t i = 0; i < 300 * 200; ++i)
        stripes.push_back(0xFF000000 | i % 300 * 0x0A0503);
    const vwd_matrix matrix = {4, 0, 0, 4, 0, 0};
    vwd_node* image =
        vwd_create_image_node_from_pixels(*scene, stripes.data(), 300, 200, 1200, &matrix, 0);
    vwd_set_image_smoothing(*scene, image, VWD_RENDER_SMOOTH);
    vwd_node* root = vwd_create_group(*scene, VWD_GROUP_XOR, true, image, scene.Fill(0x40FF0000));
    const std::vector<uint32_t> all = scene.Read(root, {0, 2, 1200, 798});
    for (auto row = all.begin(); row != all.end(); row += 1200)
        ASSERT_TRUE(std::equal(row, row + 1200, all.begin())) << (row - all.begin()) / 1200;
}

// The pixels of a stroke, one letter each.
std::vector<std::string> Picture(Scene& scene, vwd_node* node, const vwd_rect& rect) {
    std::vector<std::string> rows;
    const std::vector<uint32_t> pixels = scene.Read(node, rect);
    const int width = rect.x1 - rect.x0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        if (i % static_cast<size_t>(width) == 0)
            rows.emplace_back();
        rows.back() += pixels[i] >> 24 ? '#' : '.';
    }
    return rows;
}

TEST(SoftPath, Strokes) {
    Scene scene;
    vwd_node* square = scene.Rect(2, 2, 8, 6, 0xFF000000);
    vwd_set_stroke(*scene, square, 2, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 0, nullptr, 0);
    EXPECT_THAT(Picture(scene, square, {0, 0, 10, 8}),
                ElementsAre("..........", ".########.", ".########.", ".##....##.", ".##....##.",
                            ".########.", ".########.", ".........."));
    const vwd_path_point points[] = {vwd_corner(0, 1), vwd_corner(20, 1)};
    const vwd_contour line = vwd_open_contour(points);
    vwd_node* dashes = vwd_create_path_node(*scene, 1, &line);
    const double lengths[] = {5, 5};
    vwd_set_stroke(*scene, dashes, 2, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 3, 2, lengths, 0);
    EXPECT_THAT(
        Picture(scene, dashes, {0, 0, 20, 3}),
        ElementsAre("##.....#####.....###", "##.....#####.....###", "...................."));
    // A pen that the second transform does not widen.
    vwd_set_stroke(*scene, dashes, 1, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 0, nullptr, 1);
    vwd_set_transform_levels(*scene, dashes, 1);
    const vwd_matrix zoom = {0.5, 0, 0, 4.5, 0, 0};
    vwd_set_transform(*scene, dashes, 0, &zoom);
    EXPECT_THAT(Picture(scene, dashes, {0, 3, 12, 6}),
                ElementsAre("............", "##########..", "............"));
}

TEST(SoftPath, PensFollowTheLevelsThatAreLeft) {
    Scene scene;
    const vwd_path_point points[] = {vwd_corner(0, 4), vwd_corner(10, 4)};
    const vwd_contour contour = vwd_open_contour(points);
    vwd_node* line = vwd_create_path_node(*scene, 1, &contour);
    scene.Paint(line, 0xFF000000);
    vwd_set_stroke(*scene, line, 2, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 0, nullptr, 1);
    vwd_set_transform_levels(*scene, line, 2);
    vwd_matrix scale;
    vwd_set_scale_matrix(&scale, 4, 4);
    vwd_set_transform(*scene, line, 1, &scale);
    EXPECT_EQ(scene.Pixel(line, 20, 13), 0xFF000000);
    vwd_flatten_transform(*scene, line, 1);
    EXPECT_EQ(scene.Pixel(line, 20, 13), 0u);
    EXPECT_EQ(scene.Pixel(line, 20, 16), 0xFF000000);
    vwd_destroy_node(*scene, line);
}

TEST(SoftPath, DashesOfALongLineAreMadeWhereTheyAreSeen) {
    Scene scene;
    constexpr double far = 1e8;
    const vwd_path_point points[] = {vwd_corner(-far, 4), vwd_corner(far, 4)};
    const vwd_contour contour = vwd_open_contour(points);
    vwd_node* line = vwd_create_path_node(*scene, 1, &contour);
    scene.Paint(line, 0xFF000000);
    const double dashes[] = {4, 6};
    vwd_set_stroke(*scene, line, 4, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 2, dashes, 0);
    vwd_set_transform_levels(*scene, line, 1);
    // A hundred million is a whole number of rounds.
    for (const int moved : {0, 3, 5000}) {
        scene.Move(line, moved, 0);
        for (int x = 0; x < 20; ++x)
            EXPECT_EQ(scene.Pixel(line, x, 4) != 0, (x - moved + 10000) % 10 < 4)
                << moved << " " << x;
    }
    vwd_destroy_node(*scene, line);
}

TEST(SoftMesh, TrianglesMeetAndOverlap) {
    Scene scene;
    const vwd_point points[] = {{0, 0}, {8, 0}, {0, 8}, {8, 8}};
    const uint32_t colours[] = {0x800000FF, 0x800000FF, 0x800000FF, 0x800000FF};
    const vwd_triangle triangles[] = {{{0, 1, 2}}, {{1, 2, 3}}, {{0, 1, 2}}};
    vwd_node* mesh = vwd_create_mesh_node(*scene, 4, points, colours, 2, triangles);
    EXPECT_THAT(scene.Read(mesh, {0, 0, 8, 8}), testing::Each(0x80800000));
    vwd_set_mesh(*scene, mesh, 4, points, colours, 3, triangles);
    EXPECT_EQ(scene.Pixel(mesh, 1, 1), 0xC0C00000); // One over the other,
    vwd_set_mesh_mode(*scene, mesh, 1);
    EXPECT_EQ(scene.Pixel(mesh, 1, 1), 0xFFFF0000); // or their sum.
    EXPECT_EQ(scene.Pixel(mesh, 6, 6), 0x80800000);
}

} // namespace
