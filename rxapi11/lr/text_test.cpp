// Texts on whole pages, beside the same letters drawn as paths.
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"
#include "rxapi11/rip/text_draw.h"
#include "rxapi11/rip/text_state.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <set>

namespace {

struct PageDevice final : pri_device {
    bool begin_page(bool, std::string_view) override { return true; }
    bool write_band(img_buffer band) override {
        for (int32_t r = 0; r < band.rows(); r++)
            pixels.insert(pixels.end(), band.row(r), band.row(r) + width);
        return true;
    }
    bool end_page(bool& again) override {
        again = false;
        return true;
    }
    bool abort_page() override { return true; }

    std::vector<uint32_t> pixels;
};

class TextPage : public testing::Test {
protected:
    static constexpr int32_t width = 200, height = 60;
    Core& core = current_core();
    Ref<const rip_paint> black = rip_intern_paint(core, rip_paint());

    ~TextPage() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }

    Ref<const rip_text> text(std::u16string_view letters, double size, double x, double y) {
        rip_double_point point = {x, y};
        return rip_text_layout(core, rip_text_codes(letters), {},
                               {*rip_get_std_font(core, 6), {size, 0, 0, -size}, false, {}}, point);
    }
    // Each letter over the ones before it.
    rip_node_ref outlines(const Ref<const rip_text>& letters) {
        const auto filled = rip_intern_stroke_style(core, rip_stroke_style());
        rip_node_ref all;
        for (size_t i = 0; i < letters->characters.size(); i++) {
            const auto path = rip_text_to_path(*rip_text_range(*letters, i, 1));
            const auto letter = rip_draw_path(path, black, filled, true);
            all = all ? rip_composite(core, letter, sur_over, all, csc_none) : letter;
        }
        return all;
    }
    rip_node_ref drawn(const Ref<const rip_text>& letters, bool smooth) {
        return rip_draw_text(core, letters, black, nullptr, smooth);
    }

    std::vector<uint32_t> render(const rip_node_ref& page) {
        PageDevice device;
        device.width = width;
        device.height = height;
        device.antialias_samples = 4;
        device.flatness = 0.1f;
        const auto list = sur_build_render_list(core, *page, device);
        EXPECT_TRUE(list && lr_render_page(core, *list, device, true, "1"));
        return device.pixels;
    }

    rip_node_ref on_paper(const rip_node_ref& node) {
        rip_paint grey;
        grey.colour = {0.9f, 0.9f, 0.9f};
        return rip_composite(core, node, sur_over,
                             rip_page_fill(core, rip_intern_paint(core, grey), false), csc_none);
    }

    // The largest difference of the first colour or the opacity.
    int difference(const rip_node_ref& a, const rip_node_ref& b) {
        const auto first = render(a), second = render(b);
        int largest = 0, drawn_pixels = 0;
        for (size_t i = 0; i < first.size(); i++) {
            for (const int shift : {0, 24})
                largest = std::max(largest, std::abs(int(first[i] >> shift & 255) -
                                                     int(second[i] >> shift & 255)));
            drawn_pixels += first[i] != 0;
        }
        EXPECT_GT(drawn_pixels, 0);
        return largest;
    }
};

TEST_F(TextPage, LooksLikeItsOutlines) {
    struct Case {
        const char16_t* letters;
        double size, x, y;
    };
    // Small letters, ones above the size that is kept as pixels, and ones cut by the page's edges.
    const Case cases[] = {{u"moon light", 14, 5, 30},
                          {u"B i", 75, 10, 50},
                          {u"moon", 20, -17, 8},
                          {u"moon light", 20, 140, 65}};
    for (const Case& c : cases) {
        const auto letters = text(c.letters, c.size, c.x, c.y);
        EXPECT_LE(difference(drawn(letters, true), outlines(letters)), 1) << c.x;
        EXPECT_LE(difference(on_paper(drawn(letters, true)), on_paper(outlines(letters))), 1);
    }
}

TEST_F(TextPage, IsCutByClips) {
    const auto letters = text(u"moon light", 14, 5, 30);
    const auto window = rip_node_new_rect({12.5f, 22.25f, 60.75f, 27.5f}, black, true);
    for (const int32_t operation : {sur_in, sur_out}) {
        const auto clipped = [&](const rip_node_ref& node) {
            return rip_composite(core, node, operation, window, csc_none);
        };
        EXPECT_LE(difference(clipped(drawn(letters, true)), clipped(outlines(letters))), 1);
    }
    // One letter serves as a clip itself.
    const auto letter = text(u"Q", 50, 10, 50);
    const auto fill = rip_page_fill(core, black, false);
    EXPECT_LE(difference(rip_composite(core, fill, sur_in, drawn(letter, true), csc_none),
                         rip_composite(core, fill, sur_in, outlines(letter), csc_none)),
              1);
}

// Letters that touch are painted one over the other.
TEST_F(TextPage, PaintsEachLetterByItself) {
    const auto first = text(u"o", 20, 20, 40), second = text(u"x", 20, 24, 40);
    const auto both = rip_text_concat(*first, *second);
    const auto apart =
        rip_composite(core, drawn(second, true), sur_over, drawn(first, true), csc_none);
    EXPECT_LE(difference(drawn(both, true), apart), 1);
}

TEST_F(TextPage, PaintsWholePixelsWithoutSmoothing) {
    const auto pixels = render(drawn(text(u"moon light", 14, 5, 30), false));
    EXPECT_EQ(std::set(pixels.begin(), pixels.end()), (std::set{0u, 0xFF000000}));
}

} // namespace
