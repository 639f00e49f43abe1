// Whatever is done to a scene, the picture that is kept up to date must be the one that a new scene
// of the same shape gives.
#include <random>

#include "albumist/screen/soft/soft_test.h"
#include "platform/testing/seed.h"

namespace {

constexpr vwd_rect output = {0, 0, 96, 64};
constexpr int width = output.x1;
constexpr int far_down = 40000; // Beyond what a run can count.

// A window without a window: what the renderer draws stays here.
struct Canvas {
    std::vector<uint32_t> pixels = std::vector<uint32_t>(width * output.y1);

    static uint32_t* At(void* target, int x, int y) {
        return static_cast<Canvas*>(target)->pixels.data() + y * width + x;
    }
    static void Copy(const vwd_surface* surface, int count, const vwd_rect* rects, int, int,
                     void* target) {
        for (const vwd_rect& rect : std::span(rects, static_cast<size_t>(count)))
            for (int y = rect.y0; y < rect.y1; ++y)
                vwd_get_surface_pixels(surface, rect.x0, y, rect.x1 - rect.x0,
                                       At(target, rect.x0, y));
    }
    static void Fill(uint32_t colour, int count, const vwd_rect* rects, int, int, void* target) {
        for (const vwd_rect& rect : std::span(rects, static_cast<size_t>(count)))
            for (int y = rect.y0; y < rect.y1; ++y)
                std::fill_n(At(target, rect.x0, y), rect.x1 - rect.x0, colour);
    }
};

class RandomScene {
public:
    explicit RandomScene(unsigned seed)
        : random_(seed), seed_(seed), ramps_(seed % 2 != 0), long_(seed % 4 >= 2) {
        const uint32_t colours[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0x80808000, 0x00000000};
        for (int i = 0; i < 12 * 9; ++i)
            photo_.push_back(colours[Below(5)]);
        context_ = vwd_create_callback_context(1, &output, Canvas::Copy, Canvas::Fill, Canvas::Copy,
                                               &canvas_, nullptr);
        fresh_ =
            vwd_create_callback_context(1, &output, nullptr, nullptr, nullptr, nullptr, nullptr);
        // Parts of pixels count, or a moved leaf would not look like a new one.
        vwd_set_default_precise_placement(context_, VWD_RENDER_PRECISE);
        for (vwd_node*& root : roots_)
            root = vwd_create_group(context_, VWD_GROUP_OVER, true, MakeGroup(0), MakeBackground());
    }
    ~RandomScene() {
        for (vwd_node* root : roots_)
            vwd_destroy_node(context_, root);
        vwd_destroy_context(context_);
        vwd_destroy_context(fresh_);
    }

    void Run(int steps) {
        for (int i = 0; i < steps && !testing::Test::HasFailure(); ++i) {
            if (long_ && Coin())
                Scroll();
            else
                Edit();
            if (Below(3) == 0)
                Edit();
            vwd_node* root = roots_[Below(4) == 0 ? 1 : 0];
            if (Below(20) == 0)
                FailOnce(root);
            if (Below(8) == 0) { // A part by itself, be it hidden or not.
                vwd_node* part = Coin() ? SomeOf(groups_) : SomeOf(leaves_);
                ASSERT_TRUE(vwd_render(context_, part, Coin(), nullptr));
            }
            ASSERT_TRUE(vwd_render(context_, root, true, nullptr));
            Compare(root, i);
        }
    }

private:
    int Below(int n) { return static_cast<int>(random_() % static_cast<unsigned>(n)); }
    bool Coin() { return Below(2) == 0; }
    vwd_node* SomeOf(const std::vector<vwd_node*>& nodes) {
        return nodes[static_cast<size_t>(Below(static_cast<int>(nodes.size())))];
    }
    double Quarters(int from, int to) { return from + Below(4 * (to - from)) / 4.0; }

    uint32_t Colour() {
        constexpr uint32_t alphas[] = {0xFF, 0xFF, 0x80, 0x40, 0x00};
        return alphas[Below(5)] << 24 | (random_() & 0xFFFFFF);
    }

    vwd_node* MakeBackground() {
        vwd_node* fill = vwd_create_fill_node(context_);
        vwd_set_colour(context_, fill, 250, 240, 230);
        return fill;
    }

    // Two levels: one that turns the leaf, and one that puts it somewhere.
    void Place(vwd_node* leaf) {
        vwd_set_transform_levels(context_, leaf, 2);
        vwd_matrix turn;
        if (Below(3) == 0)
            vwd_set_rotation_matrix(&turn, Below(8) * 0.3);
        vwd_set_transform(context_, leaf, 0, &turn);
        Move(leaf);
    }
    void Move(vwd_node* leaf) {
        vwd_matrix to = {1, 0, 0, 1, Quarters(-10, 70), Quarters(-10, 45)};
        if (long_) // Screens far apart, and a few beside each of them.
            to.ty += Below(2) * far_down + Below(4) * 70 - scrolled_;
        vwd_set_transform(context_, leaf, 1, &to);
    }

    vwd_node* MakePath() {
        const double w = Quarters(1, 40);
        const double h = long_ && Below(8) == 0 ? 2 * far_down : Quarters(1, 30);
        const vwd_path_point bulge = {{w, h / 2}, {w, 0}, {w * 2, h}};
        const vwd_path_point points[] = {vwd_corner(0, 0), Coin() ? bulge : vwd_corner(w, 0),
                                         vwd_corner(w, h), vwd_corner(0, h)};
        const vwd_contour contour = {Coin() ? VWD_CONTOUR_OPEN : VWD_CONTOUR_CLOSED, 4, points};
        vwd_node* path = vwd_create_path_node(context_, 1, &contour);
        if (Below(3) == 0) {
            const double dashes[] = {5, 3};
            vwd_set_stroke(context_, path, 1 + Below(6), Below(3), Below(3), 10, 1, Coin() ? 2 : 0,
                           dashes, Below(3));
        }
        vwd_set_antialias(context_, path, Coin() ? VWD_RENDER_ANTIALIAS : 0);
        return path;
    }

    vwd_node* MakeImage() {
        vwd_matrix placement;
        if (Below(4) == 0) // Much larger than the output: only a part of it is drawn.
            vwd_set_scale_matrix(&placement, Quarters(30, 90), Quarters(30, 90));
        else if (Below(10) == 0) // Pressed nearly flat.
            placement = {Quarters(1, 5), Quarters(1, 5), 1e-6, 1e-5, 0, 0};
        else if (Coin())
            vwd_set_scale_matrix(&placement, Quarters(1, 5), Quarters(1, 5));
        vwd_node* image = vwd_create_image_node_from_pixels(
            context_, photo_.data(), 12, 9, 48, &placement, Coin() ? VWD_IMAGE_PYRAMID : 0);
        vwd_set_image_smoothing(context_, image, Coin() ? VWD_RENDER_SMOOTH : 0);
        return image;
    }

    vwd_node* MakeText() {
        vwd_font font;
        font.face = "Arial";
        font.matrix = {20, 0, 0, -20};
        const vwd_char characters[] = {{'A', {0, 15}, {}, &font}, {'b', {14, 15}, {}, &font}};
        vwd_node* text = vwd_create_text_node(context_, 2, characters);
        vwd_set_antialias(context_, text, Coin() ? VWD_RENDER_ANTIALIAS : 0);
        return text;
    }

    vwd_node* MakeMesh() {
        const vwd_point points[] = {{0, 0}, {30, 5}, {5, 25}, {35, 30}, {10, 5}, {20, 30}};
        uint32_t colours[6];
        for (uint32_t& colour : colours)
            colour = Colour();
        if (Coin())
            return vwd_create_grid_node(context_, 1, 2, points, colours);
        const vwd_triangle triangles[] = {{{0, 1, 2}}, {{1, 2, 3}}, {{0, 4, 5}}};
        return vwd_create_mesh_node(context_, 6, points, colours, 3, triangles);
    }

    vwd_node* MakeLeaf() {
        vwd_node* leaf = nullptr;
        switch (ramps_ ? Below(10) : 1 + Below(9)) {
        case 0:
            leaf = vwd_create_fill_node(context_);
            break;
        case 1:
            leaf = MakeText();
            break;
        case 2:
            leaf = ramps_ ? MakeMesh() : MakePath();
            break;
        case 3:
        case 4:
        case 5:
            leaf = MakeImage();
            break;
        default:
            leaf = MakePath();
        }
        Place(leaf);
        SetColour(leaf);
        leaves_.push_back(leaf);
        return leaf;
    }

    vwd_node* MakeGroup(int depth) {
        const int kind =
            depth == 0 || Coin() ? VWD_GROUP_OVER : Below(VWD_GROUP_PLUS_ATOP_SWAPPED + 1);
        vwd_node* group = vwd_create_group(context_, kind, true);
        vwd_set_transform_levels(context_, group, 1);
        const int count = 1 + Below(7);
        for (int i = 0; i < count; ++i)
            vwd_set_child(context_, group,
                          depth < 3 && Below(3) == 0 ? MakeGroup(depth + 1) : MakeLeaf(), i,
                          Below(6) != 0);
        if (long_ && Below(3) == 0)
            vwd_cache_group(context_, group);
        groups_.push_back(group);
        return group;
    }

    void SetColour(vwd_node* leaf) {
        const uint32_t colour = Colour();
        vwd_set_colour(context_, leaf, static_cast<int>(colour >> 16 & 255),
                       static_cast<int>(colour >> 8 & 255), static_cast<int>(colour & 255));
        vwd_set_alpha(context_, leaf, static_cast<int>(colour >> 24));
    }

    void SetGradient(vwd_node* leaf) {
        if (Coin())
            vwd_set_colour_gradient(context_, leaf, Below(256), 0, Below(256), 0, 0, 0, Below(256),
                                    0, Quarters(1, 40), Quarters(0, 20));
        if (Coin())
            vwd_set_alpha_gradient(context_, leaf, Below(256), 0, 0, Below(256), Quarters(1, 40),
                                   0);
    }

    // As the album's views do it: leaf by leaf. A few stay, like scroll bars.
    void Scroll() {
        const int to =
            Below(6) == 0 ? Below(2) * far_down + Below(200) : scrolled_ + Below(61) - 30;
        const vwd_matrix by = {1, 0, 0, 1, 0, static_cast<double>(scrolled_ - to)};
        scrolled_ = to;
        for (size_t i = 0; i < leaves_.size(); ++i)
            if (i % 11 != 10)
                vwd_append_transform(context_, leaves_[i], 1, &by);
    }

    void Edit() {
        vwd_node* leaf = SomeOf(leaves_);
        vwd_node* group = SomeOf(groups_);
        const int slots = group->group()->slot_count();
        const int slot = slots > 0 ? Below(slots) : 0;
        switch (Below(ramps_ ? 14 : 13)) {
        case 0:
            SetColour(leaf);
            break;
        case 1:
            Move(leaf);
            break;
        case 2: { // By whole pixels.
            const vwd_matrix by = {1, 0, 0, 1, Below(9) - 4.0, Below(9) - 4.0};
            if (Coin())
                vwd_append_transform(context_, leaf, 1, &by);
            else
                vwd_append_transform(context_, group, 0, &by);
            break;
        }
        case 3:
        case 4:
            if (slots > 0)
                vwd_show_child(context_, group, slot,
                               !group->group()->visible[static_cast<size_t>(slot)]);
            break;
        case 5:
            vwd_insert_child_slots(context_, group, slot, 1);
            break;
        case 6:
            if (slots > 0 && !group->group()->children[static_cast<size_t>(slot)])
                vwd_remove_child_slots(context_, group, slot, 1);
            break;
        case 7:
            if (group->group()->cached)
                vwd_uncache_group(context_, group);
            else
                vwd_cache_group(context_, group);
            break;
        case 8:
            MoveChild(*group, slot);
            break;
        case 9:
            vwd_set_group_mode(context_, group, Coin() ? VWD_GROUP_MODE_FLAT : 0);
            break;
        case 10: // Far away, or back.
        case 11: {
            vwd_matrix to;
            if (Coin())
                vwd_set_translation_matrix(&to, Below(600) - 300, Below(400) - 200);
            vwd_set_transform(context_, group, 0, &to);
            break;
        }
        case 12:
            vwd_flatten_transform(context_, leaf, 1);
            break;
        case 13:
            SetGradient(leaf);
            break;
        }
    }

    static bool IsWithin(const vwd_node* node, const vwd_node* above) {
        while (node && node != above)
            node = node->parent;
        return node;
    }

    // Takes a child out and puts it into another slot, which may be in another group.
    void MoveChild(vwd_node& from, int slot) {
        vwd_node* child = from.group()->slot_count() > 0
                              ? from.group()->children[static_cast<size_t>(slot)]
                              : nullptr;
        if (!child)
            return;
        vwd_node* other = SomeOf(groups_);
        vwd_node& group = Coin() || IsWithin(other, child) ? from : *other;
        vwd_add_node_ref(context_, child);
        vwd_detach_node(context_, child, nullptr);
        int free = 0;
        while (free < group.group()->slot_count() &&
               group.group()->children[static_cast<size_t>(free)])
            ++free;
        vwd_set_child(context_, &group, child, &group != &from || Coin() ? free : slot, true);
        vwd_release_node(context_, child);
    }

    // A frame that cannot be drawn must not harm the next one.
    void FailOnce(vwd_node* root) {
        for (vwd_node* leaf : leaves_)
            if (std::holds_alternative<vwd_path>(leaf->content)) {
                const vwd_matrix place = leaf->levels.back();
                const vwd_matrix away = {1, 0, 0, 1, 1e9, 0};
                const int level = static_cast<int>(leaf->levels.size()) - 1;
                vwd_set_transform(context_, leaf, level, &away);
                vwd_render(context_, root, true, nullptr);
                vwd_clear_error(context_);
                vwd_set_transform(context_, leaf, level, &place);
                return;
            }
    }

    // Plain colours come out the same to the last bit. Ramps and paints are blended without being
    // turned into pixels first, and where they are cut moves the last bit of the result.
    bool Apart(uint32_t a, uint32_t b) const {
        if (!ramps_)
            return a != b;
        for (int shift = 0; shift < 32; shift += 8)
            if (std::abs(static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255)) >
                6)
                return true;
        return false;
    }

    void Compare(vwd_node* root, int step) {
        vwd_node* copy = vwd_copy_node(fresh_, context_, root, nullptr, nullptr);
        Canvas expected;
        EXPECT_TRUE(vwd_read_pixels(fresh_, copy, 1, &output, expected.pixels.data(), width * 4,
                                    VWD_FORMAT_BGRA, nullptr));
        vwd_destroy_node(fresh_, copy);
        for (size_t i = 0; i < expected.pixels.size(); ++i)
            if (Apart(expected.pixels[i], canvas_.pixels[i])) {
                ADD_FAILURE() << "seed " << seed_ << " step " << step << " at " << i % width << ","
                              << i / width << std::hex << ": " << canvas_.pixels[i] << ", not "
                              << expected.pixels[i];
                return;
            }
    }

    std::mt19937 random_;
    unsigned seed_;
    bool ramps_; // Gradients, meshes and fills take part.
    bool long_;  // The scene is many outputs long, and is scrolled.
    int scrolled_ = 0;
    std::vector<uint32_t> photo_;
    Canvas canvas_;
    vwd_context* context_;
    vwd_context* fresh_;
    vwd_node* roots_[2]; // Scenes that take turns on the output.
    std::vector<vwd_node*> leaves_;
    std::vector<vwd_node*> groups_;
};

TEST(SoftRandomScene, StaysWhatANewOneWouldBe) {
    constexpr unsigned count = 100;
    const unsigned first = platform::TestSeed() * count;
    for (unsigned seed = first; seed < first + count && !HasFailure(); ++seed)
        RandomScene(seed).Run(40);
}

} // namespace
