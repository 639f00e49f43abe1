// Random scenes of all leaves and kinds of groups, against the software back end and against
// themselves. The two back ends may part ways at the very edge of a shape, and nowhere else.
#include <random>

#include "albumist/screen/d3d/d3d_test.h"

using namespace platform;

namespace {

// Levels. Each blend rounds. That mostly stays within two levels, but where groups lie in groups
// over gradients it adds up to seven in one scene of twenty thousand. A wrong blend is far from
// that.
constexpr int rounding = 8;
// Pixels whose middle lies on an edge, and falls to the other side when a shape is cut differently.
constexpr int most_strays = 40;

bool Apart(uint32_t a, uint32_t b, int levels) {
    return a != b && std::ranges::any_of(std::array{0, 8, 16, 24}, [&](int shift) {
               return std::abs(static_cast<int>(a >> shift & 255) -
                               static_cast<int>(b >> shift & 255)) > levels;
           });
}

class D3dRandomScene : public D3dTest {
protected:
    void Build(unsigned seed) {
        random_.seed(seed);
        leaves_.clear();
        groups_.clear();
        photo_.resize(6 * 5);
        std::ranges::generate(photo_, [&] { return 0xFF000000 | random_(); });
        vwd_set_default_precise_placement(context, VWD_RENDER_PRECISE);
        Add(MakeGroup(0));
        vwd_set_colour(context, Add(vwd_create_fill_node(context)), 250, 240, 230);
    }

    Pixels InSoftware() {
        vwd_context* soft =
            vwd_create_callback_context(1, &output, nullptr, nullptr, nullptr, nullptr, nullptr);
        vwd_node* copy = vwd_copy_node(soft, context, root, nullptr, nullptr);
        const Pixels pixels = Read(soft, copy);
        vwd_destroy_node(soft, copy);
        vwd_destroy_context(soft);
        return pixels;
    }

    Pixels InWindow() {
        Pixels pixels;
        for (int i = 0; i < output.x1 * output.y1; ++i)
            pixels.push_back(0xFF000000 | Shown(i % output.x1, i / output.x1));
        return pixels;
    }

    // Where two pictures differ by more than some levels in a whole block of two by two pixels.
    static std::string Difference(const Pixels& a, const Pixels& b, int levels) {
        const auto apart = [&](size_t i) { return Apart(a[i], b[i], levels); };
        constexpr size_t width = output.x1;
        for (size_t i = 0; i + width + 1 < a.size(); ++i)
            if (apart(i) && apart(i + 1) && apart(i + width) && apart(i + width + 1))
                return (testing::Message() << i % width << "," << i / width << ": " << std::hex
                                           << a[i] << " and " << b[i])
                    .GetString();
        return "";
    }

    void Edit() {
        vwd_node *leaf = OneOf(leaves_), *group = OneOf(groups_);
        const int slot = Below(vwd_get_slot_count(context, group));
        vwd_node* child = vwd_get_child(context, group, slot);
        const vwd_matrix shift = {.tx = Below(41) - 20.0, .ty = Below(41) - 20.0};
        const std::function<void()> edits[] = {
            [&] { Paint(leaf); },
            [&] { Place(leaf); },
            [&] { vwd_append_transform(context, Coin() ? leaf : group, 0, &shift); },
            [&] {
                vwd_show_child(context, group, slot, !vwd_is_child_visible(context, group, slot));
            },
            [&] { vwd_insert_child_slots(context, group, slot, 1); },
            [&] { vwd_invalidate_node(context, group); },
            [&] {
                if (!child)
                    return;
                vwd_add_node_ref(context, child);
                vwd_detach_node(context, child, nullptr);
                vwd_set_child(context, group, child, vwd_get_slot_count(context, group), true);
                vwd_release_node(context, child);
            }};
        edits[Below(std::size(edits))]();
    }

    int Below(int n) { return static_cast<int>(random_() % static_cast<unsigned>(n)); }

private:
    bool Coin() { return Below(2) == 0; }
    double Within(double from, double to) {
        return from + (to - from) * Below(1 << 20) / (1 << 20);
    }
    vwd_node* OneOf(const std::vector<vwd_node*>& nodes) { return nodes[random_() % nodes.size()]; }
    int Alpha() { return Coin() ? 255 : Below(256); }

    void Place(vwd_node* leaf) {
        vwd_matrix place;
        vwd_set_rotation_matrix(&place, Coin() ? 0 : Within(0, 6));
        place.tx = Within(-20, 150);
        place.ty = Within(-20, 100);
        vwd_set_transform(context, leaf, 0, &place);
    }

    void Paint(vwd_node* leaf) {
        vwd_set_colour(context, leaf, Below(256), Below(256), Below(256));
        vwd_set_alpha(context, leaf, Alpha());
        if (leaf->type() == VWD_NODE_PATH && Below(3) == 0)
            vwd_set_colour_gradient(context, leaf, Below(256), 0, Below(256), 10, 0, 0, Below(256),
                                    0, Within(60, 90), Within(0, 50));
        if (leaf->type() == VWD_NODE_PATH && Below(3) == 0)
            vwd_set_alpha_gradient(context, leaf, Below(256), 0, 10, Below(256), Within(0, 40),
                                   Within(60, 90));
    }

    vwd_node* MakePath() {
        const double w = Within(20, 190), h = Within(20, 150);
        std::vector<vwd_path_point> points = {vwd_corner(0, 0), vwd_corner(w, 0), vwd_corner(w, h),
                                              vwd_corner(0, h)};
        if (Below(3) == 0)
            points[1] = {{w, h / 2}, {w, 0}, {w * 2, h}};
        while (Below(3) == 0) // It crosses itself.
            points.push_back(vwd_corner(Within(0, w), Within(-h, h)));
        const vwd_contour contour = vwd_closed_contour(points);
        vwd_node* path = vwd_create_path_node(context, 1, &contour);
        const double dashes[] = {25, 8};
        if (Below(4) == 0)
            vwd_set_stroke(context, path, Within(4, 15), Below(3), Below(3), 10, 1, Coin() ? 2 : 0,
                           dashes, 0);
        else
            vwd_set_fill(context, path, Coin() ? VWD_FILL_EVEN_ODD : VWD_FILL_WINDING);
        vwd_set_antialias(context, path, Below(3) == 0 ? VWD_RENDER_ANTIALIAS : 0);
        return path;
    }

    vwd_node* MakeImage() {
        const vwd_matrix larger = {.a = Within(8, 40), .d = Within(8, 40)};
        return vwd_create_image_node_from_pixels(context, photo_.data(), 6, 5, 6 * 4, &larger,
                                                 Coin() ? VWD_IMAGE_OPAQUE : 0);
    }

    vwd_node* MakeText() {
        vwd_font font;
        font.face = "Arial";
        font.matrix = {60, 0, 0, -60};
        const vwd_char characters[] = {{'A', {0, 45}, {}, &font}, {'b', {40, 45}, {}, &font}};
        vwd_node* text = vwd_create_text_node(context, 2, characters);
        vwd_set_antialias(context, text, Coin() ? VWD_RENDER_ANTIALIAS : 0);
        return text;
    }

    vwd_node* MakeMesh() {
        const vwd_point points[] = {
            {0, 0}, {120, 20}, {20, 100}, {Coin() ? 140.0 : 9000.0, 120}, {-20, 190}, {90, 220}};
        uint32_t colours[std::size(points)];
        std::ranges::generate(
            colours, [&] { return static_cast<uint32_t>(Alpha()) << 24 | (random_() & 0xFFFFFF); });
        const vwd_triangle triangles[] = {{{0, 1, 2}}, {{1, 2, 3}}, {{0, 4, 5}}, {{0, 3, 4}}};
        vwd_node* mesh = Coin() ? vwd_create_grid_node(context, 1, 2, points, colours)
                                : vwd_create_mesh_node(context, 6, points, colours, 4, triangles);
        vwd_set_mesh_mode(context, mesh, Below(2));
        return mesh;
    }

    vwd_node* MakeLeaf() {
        const int kind = Below(12);
        vwd_node* leaf = kind == 0   ? vwd_create_fill_node(context)
                         : kind == 1 ? MakeText()
                         : kind < 4  ? MakeMesh()
                         : kind < 6  ? MakeImage()
                                     : MakePath();
        vwd_set_transform_levels(context, leaf, 1);
        Place(leaf);
        Paint(leaf);
        return leaves_.emplace_back(leaf);
    }

    vwd_node* MakeGroup(int depth) {
        vwd_node* group = vwd_create_group(
            context, depth == 0 ? VWD_GROUP_OVER : Below(VWD_GROUP_PLUS_ATOP_SWAPPED + 1), true);
        vwd_set_transform_levels(context, group, 1);
        for (int slot = 0, count = 2 + Below(2); slot < count; ++slot) {
            vwd_node* child = Below(3) >= depth + 1 ? MakeGroup(depth + 1) : MakeLeaf();
            vwd_set_child(context, group, child, slot, Below(8) != 0);
            vwd_release_node(context, child);
        }
        return groups_.emplace_back(group);
    }

    std::mt19937 random_;
    Pixels photo_;
    std::vector<vwd_node*> leaves_, groups_;
};

TEST_F(D3dRandomScene, LooksAsInSoftware) {
    Open();
    constexpr unsigned count = 200;
    unsigned within_two_levels = 0;
    for (unsigned seed = TestSeed() * count; seed < (TestSeed() + 1) * count; ++seed) {
        vwd_destroy_node(context,
                         std::exchange(root, vwd_create_group(context, VWD_GROUP_OVER, true)));
        Build(seed);
        const Pixels on_device = Read(context, root), in_software = InSoftware();
        EXPECT_EQ(Difference(on_device, in_software, rounding), "") << "seed " << seed;
        within_two_levels += Difference(on_device, in_software, 2).empty();
    }
    EXPECT_GE(within_two_levels, count * 9 / 10);
}

TEST_F(D3dRandomScene, StaysWhatAFullRedrawGives) {
    const Change adapters[] = {
        [](auto&) {},
        [](auto& a) { a.texture_memory = 240000 + 230000; }, // Little more than the window takes.
        [](auto& a) { a.display_format = D3DFMT_R5G6B5, a.caps.MaxVertexIndex = 12; },
        [](auto& a) {
            std::erase(a.formats, std::pair(D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8));
            a.caps.TextureCaps = D3DPTEXTURECAPS_POW2 | D3DPTEXTURECAPS_SQUAREONLY;
        }};
    constexpr unsigned count = 12;
    for (unsigned seed = TestSeed() * count; seed < (TestSeed() + 1) * count; ++seed) {
        Open(adapters[seed % std::size(adapters)]);
        Build(seed);
        for (int step = 0; step < 40; ++step) {
            for (int edits = 1 + Below(5); edits > 0; --edits) {
                Edit();
                if (Below(2) == 0) // One partial frame builds on another.
                    Render();
            }
            if (Below(15) == 0) {
                adapter->taken_away = true;
                Render();
                adapter->taken_away = false;
            }
            ASSERT_FALSE(Render());
            const Pixels kept = InWindow();
            vwd_resize(context, 1, &output);
            ASSERT_FALSE(Render());
            const Pixels redrawn = InWindow();
            ASSERT_EQ(Difference(kept, redrawn, 2), "") << "seed " << seed << " step " << step;
            int strays = 0; // A stale line of one pixel's width has no block.
            for (size_t i = 0; i < kept.size(); ++i)
                strays += Apart(kept[i], redrawn[i], rounding);
            ASSERT_LE(strays, most_strays) << "seed " << seed << " step " << step;
        }
        EXPECT_EQ(Difference(InWindow(), InSoftware(), rounding), "") << "seed " << seed;
    }
}

} // namespace
