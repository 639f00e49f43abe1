#include "albumist/skins/skins.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/base/module.h"
#include "platform/draw/picture.h"

namespace skins {
namespace {

using platform::PixelOf;
using platform::Size;

struct Picture {
    Size size;
    std::vector<uint32_t> pixels;

    uint32_t at(int x, int y) const { return pixels[static_cast<size_t>(y * size.width + x)]; }
};

class Skins : public testing::Test {
protected:
    void SetUp() override {
        std::error_code error;
        module_ = platform::Module::Load(module_name, error);
        ASSERT_TRUE(module_) << error.message();
    }

    const platform::Resources& resources() const { return *module_->resources(); }

    // Empty when there is no skin picture of this id.
    Picture Load(const platform::ResourceName& id, int density = 1) const {
        const auto data = resources().Find(PictureType(density), id);
        constexpr uint8_t start[] = {0xEA, 0xFB, 16, 0, 1, 0, 1, 0};
        if (!data || std::memcmp(data->data(), start, sizeof start) != 0)
            return {};
        const auto word = [&](size_t at) { return (*data)[at] | (*data)[at + 1] << 8; };
        Picture picture = {{word(8), word(10)}, {}};
        picture.pixels.resize(static_cast<size_t>(word(8) * word(10)));
        EXPECT_EQ(word(12) | word(14) << 16, word(8) * word(10) * 4);
        EXPECT_EQ(data->size(), 16 + picture.pixels.size() * 4);
        std::memcpy(picture.pixels.data(), data->data() + 16, picture.pixels.size() * 4);
        return picture;
    }

private:
    std::unique_ptr<platform::Module> module_;
};

TEST_F(Skins, EveryPictureIsThereTwiceAndPremultiplied) {
    ASSERT_EQ(resources().Ids(PictureType(1)), resources().Ids(PictureType(2)));
    for (const platform::ResourceName& id : resources().Ids(PictureType(1))) {
        const Size plain = Load(id).size;
        const Picture dense = Load(id, 2);
        EXPECT_EQ(dense.size, (Size{2 * plain.width, 2 * plain.height})) << id.text();
        for (uint32_t pixel : dense.pixels)
            ASSERT_LE(std::max({pixel & 0xFF, pixel >> 8 & 0xFF, pixel >> 16 & 0xFF}), pixel >> 24)
                << id.text();
    }
}

// They are copied without a look at their alpha.
TEST_F(Skins, FramesAreOpaque) {
    for (const FrameIds& frame :
         {window_border, dialog_background, menu_bar, menu_frame, menu_highlight, push_frame,
          panel_bar_background, action_bar_background, splitter_background, second_narrow_tab_frame,
          action_frame, layout_choice_frame, list_item_frame, drop_down_frame, category_item_frame,
          tray_thumb_frame, slider_channel_frame}) {
        for (int id : frame) {
            const Picture picture = Load(id);
            EXPECT_EQ(picture.pixels.empty(), id == 0) << id;
            for (uint32_t pixel : picture.pixels)
                ASSERT_EQ(pixel >> 24, 0xFFu) << id;
        }
    }
}

TEST_F(Skins, TheSizesThatMakeTheLayoutAreExact) {
    const std::pair<int, Size> sizes[] = {
        {IDB_PUSH, {7, 7}},           {IDB_PUSH + 1, {1, 7}},       {IDB_TAB, {17, 9}},
        {IDB_ACTION + 8, {15, 21}},   {IDB_LIST_THUMB + 1, {8, 4}}, {IDB_TRAY_THUMB + 3, {4, 8}},
        {IDB_PHOTOS_TAB, {47, 40}},   {IDB_THEMES_TAB, {46, 36}},   {IDB_ACTION_ARROW, {20, 44}},
        {IDB_LAYOUT_EIGHT, {44, 52}}, {IDB_SPIN_DOWN, {14, 11}},    {IDB_MENU_CHECK, {12, 9}},
    };
    for (const auto& [id, size] : sizes)
        EXPECT_EQ(Load(id).size, size) << id;
}

TEST_F(Skins, LinesAreCrispAndInsideTheBox) {
    const Picture corner = Load(IDB_PUSH);
    EXPECT_EQ(corner.at(0, 0), PixelOf(ground));
    EXPECT_EQ(corner.at(6, 0), PixelOf(line));
    EXPECT_EQ(corner.at(6, 1), PixelOf(white));
    const Picture edge = Load(IDB_COMBO_HOVER + 5, 2);
    EXPECT_EQ(edge.at(11, 0), PixelOf(white));
    EXPECT_EQ(edge.at(12, 0), PixelOf(accent));
    EXPECT_EQ(Load(IDB_SWATCH + 4).at(0, 0), 0u);
}

TEST_F(Skins, TheProgramIconIsAnIconFile) {
    const auto icons = platform::ReadIconFile(*resources().Find(icon_type, IDB_PROGRAM_ICON));
    ASSERT_FALSE(icons.empty());
    EXPECT_EQ(icons.front()->size(), (Size{256, 256}));
    EXPECT_EQ(icons.back()->size(), (Size{16, 16}));
    EXPECT_EQ(icons.front()->pixels()[0], 0u);
    EXPECT_EQ(icons.front()->pixels()[20 * 256 + 128], PixelOf(accent));
}

} // namespace
} // namespace skins
