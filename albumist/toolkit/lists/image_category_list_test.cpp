#include "albumist/toolkit/lists/image_category_list.h"

#include "albumist/toolkit/toolkit_test.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

// The list is 200 by 206: its area is 178 by 200, headers are 26 high and cells 89 a side.
class CategoryList : public ToolkitTest {
protected:
    static constexpr int id = 10;

    void SetUp() override {
        OpenDialog();
        list.Init(dialog, GetUIFontDesc());
        ASSERT_TRUE(list.Create({20, 20, 220, 226}, dialog, id));
        AddProcedure(dialog, [this](WindowHandle window, uint32_t message, WParam w, LParam l) {
            if (message == WM_COMMAND && answer)
                answer(HighWord(w));
            return CallNextProcedure(window, message, w, l);
        });
        seasons = list.AddCategory("Seasons");
        flowers = list.AddCategory("Flowers");
        for (const char* name : {"e", "a", "c", "b", "d"})
            list.AddItem(flowers, name, std::string("art\\") + name, false);
    }

    VQK_CategoryEntry Flower(size_t index) const { return {flowers, flowers->items[index].get()}; }
    Point On(VQK_CategoryEntry entry) const {
        return GetWindowRect(list).corner() + Point{3, 3 - list.GetScrollOffset()} +
               Middle(list.GetCategories().RectOf(entry));
    }
    Point OnPart(VQK_ScrollPart part) {
        host.RunUntilIdle();
        return GetWindowRect(dialog).corner() + Middle(list.GetScrollBar().GetPartRect(part));
    }
    int Offset() {
        host.RunUntilIdle();
        return list.GetScrollOffset();
    }
    std::vector<int> TakeNotices() {
        host.RunUntilIdle();
        std::vector<int> codes;
        for (const auto& notice : std::exchange(dialog.notices, {}))
            codes.push_back(notice.second);
        return codes;
    }

    std::function<void(int notice)> answer;
    VQK_ImageCategoryList list;
    VQK_ImageCategory* seasons = nullptr;
    VQK_ImageCategory* flowers = nullptr;
};

TEST_F(CategoryList, EntriesLieInTheOrderOfTheirNames) {
    const VQK_ImageCategories& all = list.GetCategories();
    list.ToggleCategory(flowers);
    EXPECT_EQ(all.ContentHeight(), 2 * 26 + 3 * 89);
    EXPECT_EQ(all.At({100, 26 + 89}).item->name, "d");
    EXPECT_FALSE(all.At({100, 26 + 2 * 89}));
    EXPECT_EQ(all.At({0, 26 + 3 * 89}).category, seasons);
    EXPECT_EQ(list.FindItemByData("ART\\C"), Flower(2));
    EXPECT_FALSE(list.FindItemByData("art"));
}

TEST_F(CategoryList, PicturesAreAskedForOnceWhenACategoryOpens) {
    answer = [&](int) {
        VWDX_Pixels pixels(4, 4);
        std::fill_n(pixels.data(), 16, PixelOf(skins::red));
        const auto picture = RC_Make<VWDC_Image>(std::move(pixels));
        for (const VQK_CategoryEntry entry : list.GetMissingImages())
            list.SetItemImage(entry, picture);
    };
    host.Click(On({flowers}));
    EXPECT_THAT(TakeNotices(), testing::ElementsAre(VQK_IMAGES_MISSING));
    EXPECT_EQ(ColourAt(list, {50, 70}), skins::red);
    host.Click(On({flowers}));
    EXPECT_EQ(ColourAt(list, {50, 70}), skins::white);
    host.Click(On({flowers}));
    EXPECT_EQ(ColourAt(list, {50, 70}), skins::red);
    EXPECT_THAT(TakeNotices(), testing::IsEmpty());

    EnableWindow(list, false);
    EnableWindow(list, true);
    EXPECT_FALSE(flowers->expanded);
}

TEST_F(CategoryList, AnItemIsSelectedByPressAndReleaseOnIt) {
    list.ToggleCategory(flowers);
    TakeNotices();
    const Point first_cell = {50, 31};
    host.MovePointer(On(Flower(0)));
    EXPECT_EQ(ColourAt(list, first_cell), skins::tint);
    host.Press();
    EXPECT_EQ(ColourAt(list, first_cell), skins::press);
    host.MovePointer(On(Flower(1)));
    host.Release();
    EXPECT_EQ(ColourAt(list, first_cell), skins::white);
    EXPECT_FALSE(list.GetSelectedItem());

    host.DoubleClick(On(Flower(0)));
    EXPECT_THAT(TakeNotices(), testing::ElementsAre(VQK_ITEM_CLICKED, VQK_ITEM_CLICKED));
    EXPECT_EQ(list.GetSelectedItem(), Flower(0));
    EXPECT_EQ(ColourAt(list, first_cell), skins::accent);
}

TEST_F(CategoryList, ARightClickOnAnItemShowsWhatTheParentSays) {
    list.ToggleCategory(flowers);
    TakeNotices();
    answer = [&](int) { list.SetContextMessage(list.GetItemData(list.GetContextItem())); };
    host.message_box_answers = {IDOK};
    host.Click(On({flowers}), host_event::Button::right);
    host.Click(On(Flower(1)), host_event::Button::right);
    EXPECT_THAT(TakeNotices(), testing::ElementsAre(VQK_ITEM_RIGHT_CLICKED));
    ASSERT_EQ(host.message_boxes.size(), 1u);
    EXPECT_EQ(host.message_boxes[0].text, "art\\b");
}

TEST_F(CategoryList, ItScrollsByPixelsAndNotAtAllWhileEverythingFits) {
    host.Click(OnPart(VQK_LINE_FORWARD));
    EXPECT_EQ(Offset(), 0);
    list.SelectItem(Flower(4));
    EXPECT_EQ(Offset(), 26 + 3 * 89 - 200);
    host.Click(OnPart(VQK_LINE_BACK));
    EXPECT_EQ(Offset(), 93 - 26);
    host.Click(OnPart(VQK_LINE_FORWARD) - Point{0, 10});
    EXPECT_EQ(Offset(), 119);
    host.Wheel(1);
    EXPECT_EQ(Offset(), 119 - 3 * 26);
    // The thumb is 105 long on a track of 168.
    host.Drag(OnPart(VQK_THUMB), OnPart(VQK_THUMB) + Point{0, 9});
    EXPECT_EQ(Offset(), 41 + 119 * 9 / 63);
    // A turn that comes to one line up is a page.
    list.SendMessage(WM_MOUSEWHEEL, static_cast<WParam>(MakeLong(0, 40)));
    EXPECT_EQ(Offset(), 0);

    for (const Size tiny : {Size{0, 0}, {20, 38}, {200, 39}}) {
        MoveWindow(list, MakeRect({20, 20}, tiny));
        host.Drag(OnPart(VQK_THUMB), OnPart(VQK_THUMB) + Point{0, 9});
        EXPECT_GE(Offset(), 0);
        EXPECT_LE(Offset(), list.GetCategories().ContentHeight());
    }
}

TEST_F(CategoryList, WhatIsRemovedIsForgotten) {
    list.SelectItem(Flower(0));
    host.Click(On(Flower(0)), host_event::Button::right);
    host.Press();
    TakeNotices();
    list.RemoveItem(Flower(0));
    EXPECT_FALSE(list.GetSelectedItem() || list.GetContextItem());
    EXPECT_EQ(list.GetMissingImages().size(), 4u);
    host.Release();
    EXPECT_THAT(TakeNotices(), testing::IsEmpty());

    list.ToggleCategory(flowers);
    answer = [&](int) { list.RemoveCategory(flowers); };
    list.SelectItem(Flower(0));
    EXPECT_FALSE(list.GetSelectedItem());
    EXPECT_EQ(list.GetCategories().ContentHeight(), 26);
}

TEST_F(CategoryList, AScreenReaderFindsEveryEntryWhereItIs) {
    list.ToggleCategory(flowers);
    host.RunUntilIdle();
    const std::vector<Accessible> windows = DescribeWindows();
    const auto described =
        std::ranges::find(windows.front().parts, list.window(), &Accessible::window);
    ASSERT_NE(described, windows.front().parts.end());
    std::string heard;
    for (const Accessible& part : described->parts) {
        EXPECT_TRUE(part.parts.empty()) << part.name;
        heard += part.name + (part.expanded ? *part.expanded ? "- " : "+ " : " ");
    }
    EXPECT_EQ(heard, "Flowers- a b c d ");
    const Rect& place = described->parts[1].place;
    EXPECT_EQ(Middle(place), On(Flower(0)));
    ClickFor(list, Middle(place));
    host.RunUntilIdle();
    EXPECT_EQ(list.GetSelectedItem(), Flower(0));
}

} // namespace
