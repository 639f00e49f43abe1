#include "albumist/toolkit/controls/slider.h"

#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

using SkinnedSlider = ToolkitTest;

TEST_F(SkinnedSlider, TheThumbSlidesWithTheMouseAndSnapsToItsStep) {
    OpenDialog();
    AddControl("msctls_trackbar32", 10, {20, 20, 50, 137}, "", TBS_VERT | TBS_NOTICKS);
    auto* slider = VQK_SkinControl<VQK_SliderCtrl>(dialog, dialog, 10);
    slider->SetRange(0, 4);
    const Rect channel = slider->channel().GetRect();
    ASSERT_EQ(channel.size(), (Size{4, 101}));
    const auto thumb_y = [&] {
        host.RunUntilIdle();
        return Middle(slider->thumb().GetRect()).y - channel.top;
    };

    slider->SetPos(1);
    EXPECT_EQ(thumb_y(), 25);
    const Point start = GetWindowRect(dialog).corner() + Middle(slider->thumb().GetRect());
    host.MovePointer(start);
    host.RunUntilIdle();
    EXPECT_EQ(slider->thumb().state(), VQK_HOVER);
    host.Press();
    host.MovePointer(start + Point{0, 150});
    EXPECT_EQ(thumb_y(), 101);
    host.MovePointer(start + Point{30, 32});
    EXPECT_EQ(thumb_y(), 57);
    EXPECT_EQ(slider->thumb().state(), VQK_PRESSED);
    host.Release();
    EXPECT_EQ(thumb_y(), 50);
    EXPECT_EQ(slider->thumb().state(), VQK_NORMAL);

    host.Key(VK_DOWN);
    EXPECT_EQ(thumb_y(), 75);
}

} // namespace
