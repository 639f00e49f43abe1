#include "tools/gallery/gallery.h"

#include "albumist/toolkit/toolkit_test.h"
#include "platform/base/path.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

using Pixels = std::vector<uint32_t>;

// The parameter is the screen's density.
class GalleryTest : public ToolkitTest, public testing::WithParamInterface<int> {
protected:
    void SetUp() override {
        SetDensity(GetParam());
        gallery.Open();
        SetFocus(gallery);
        host.RunUntilIdle();
        const Size size = GetWindowRect(gallery).size();
        sheet = DeviceContext::CreateCompatible(size.width, size.height);
        sheet->BitBlt(MakeRect({}, size), *GetWindowDC(gallery), {});
    }

    Rect InWindow(const Rect& place) const {
        return Move(ClientToScreen(gallery, place), -GetWindowRect(gallery).corner());
    }

    // Copies an exhibit into the sheet's column for a state.
    Pixels Photograph(const Gallery::Exhibit& exhibit, VQK_State state) {
        host.RunUntilIdle();
        const Rect place = InWindow(exhibit.place);
        sheet->BitBlt(Move(place, {state * Gallery::column_width, 0}), *GetWindowDC(gallery),
                      place.corner());
        Pixels pixels;
        for (int y = place.top; y < place.bottom; y++)
            for (int x = place.left; x < place.right; x++)
                pixels.push_back(host.Pixel(gallery, {x, y}));
        return pixels;
    }

    // The mouse must show on what is not checked, and leave no trace when it has gone.
    Pixels PhotographMouse(const Gallery::Exhibit& exhibit, bool checked) {
        const Point away = GetWindowRect(gallery).corner() + Point{20, 50};
        const Pixels resting = Photograph(exhibit, VQK_Checked(VQK_NORMAL, checked));
        host.MovePointer(Middle(exhibit.control) - Point{0, 4});
        const Pixels hovered = Photograph(exhibit, VQK_Checked(VQK_HOVER, checked));
        host.Press();
        const Pixels pressed = Photograph(exhibit, VQK_Checked(VQK_PRESSED, checked));
        host.MovePointer(away);
        host.Release();
        host.Click(away); // This closes a list.
        EXPECT_TRUE(checked || (resting != hovered && resting != pressed));
        if (!exhibit.can_disable && !exhibit.can_check) // A spin control has counted on.
            return resting;
        EXPECT_EQ(resting, Photograph(exhibit, VQK_Checked(VQK_NORMAL, checked)));
        return resting;
    }

    // The sheet is laid over the window, which the host can save.
    bool SaveSheet() {
        GetWindowDC(gallery)->BitBlt(MakeRect({}, GetWindowRect(gallery).size()), *sheet, {});
        const std::string folder(PathRemoveFileSpec(GetModuleFileName()));
        return host.SavePicture(
            SystemPath(folder + "\\gallery_" + std::to_string(GetParam()) + ".png"), gallery);
    }

    Gallery gallery;
    std::unique_ptr<DeviceContext> sheet;
};

TEST_P(GalleryTest, EveryControlInEveryState) {
    for (const Gallery::Exhibit& exhibit : gallery.exhibits()) {
        SCOPED_TRACE(exhibit.name);
        const Pixels normal = PhotographMouse(exhibit, false);
        if (exhibit.can_check) {
            SendMessage(exhibit.control, BM_SETCHECK, 1);
            EXPECT_NE(PhotographMouse(exhibit, true), normal);
            SendMessage(exhibit.control, BM_SETCHECK, 0);
        }
        if (exhibit.can_disable) {
            EnableWindow(exhibit.control, false);
            EXPECT_NE(Photograph(exhibit, VQK_DISABLED), normal);
        }
    }
    EXPECT_TRUE(SaveSheet());
}

INSTANTIATE_TEST_SUITE_P(, GalleryTest, testing::Values(1, 2));

} // namespace
