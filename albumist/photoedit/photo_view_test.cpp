// Cropping, zooming and scrolling, and the pixels that they ask for.
#include "albumist/photoedit/editor_test.h"
#include "albumist/settings/orchestrator.h"
#include "platform/dialogs/resource_module.h"
#include "platform/draw/density.h"

using namespace platform;
using testing::ElementsAre;

namespace {

TEST_F(PhotoEditorTest, TheFrameIsDrawnMovedSizedAndTurned) {
    Edit(four_colours);
    Crop(At(0.6, 0.7), At(0.2, 0.4));
    EXPECT_THAT(CropParts(), About({0.2, 0.4, 0.6, 0.7}));
    EXPECT_NE(PixelAt(*editor(), At(0.1, 0.45)), PixelAt(*editor(), At(0.3, 0.45))); // The shade.

    Drag(At(0.4, 0.5), At(0.5, 0.4));
    EXPECT_THAT(CropParts(), About({0.3, 0.3, 0.7, 0.6}));
    EXPECT_EQ(host.cursor(), CursorShape::size_all);
    const Point off_centre = {6, 6}; // A handle does not jump to the mouse.
    Drag(At(0.3, 0.3) - off_centre, At(0.4, 0.2) - off_centre);
    EXPECT_THAT(CropParts(), About({0.4, 0.2, 0.7, 0.6}));
    Click(At(0.55, 0.6));
    EXPECT_THAT(CropParts(), About({0.4167, 0.175, 0.6833, 0.625}));

    Drag(At(0.55, 0.4), At(0, 0.4)); // The line shows beyond the photo's edge.
    EXPECT_EQ(PixelAt(*editor(), At(0, 0.4) - Point{1, 0}), 0xFF007800);

    ClickTool(ID_CROP);
    EXPECT_THAT(CropParts(), testing::IsEmpty());
}

TEST_F(PhotoEditorTest, AClickInPlaceOfADragCropsNothing) {
    Edit(four_colours);
    ClickTool(ID_CROP);
    Click(At(0.3, 0.3));
    EXPECT_THAT(CropParts(), testing::IsEmpty());
    EXPECT_EQ(EditorStatus(), LoadString(IDS_DRAG_OVER_PART)); // The tool waits for one.
    Drag(At(0.2, 0.2), At(0.8, 0.8));
    EXPECT_THAT(CropParts(), About({0.2, 0.2, 0.8, 0.8}));
}

class FittedPhoto : public PhotoEditorTest {
protected:
    void EditIn(ASG_AlbumType type) {
        StartWithPhoto(four_colours);
        ASG_Orchestrator& settings = *document().settings();
        settings.SetAlbumType(type);
        settings.SetAutoclip(true);
        ASSERT_TRUE(settings.CommitSettings());
        document().Checkpoint();
        Settle();
        OpenEditor();
    }
    double CropShape() {
        const std::vector<double> crop = CropParts();
        return 1.5 * (crop.at(2) - crop.at(0)) / (crop.at(3) - crop.at(1));
    }
};

TEST_F(FittedPhoto, InRowsAndColumnsItsCropKeepsItsShape) {
    EditIn(ASG_AlbumType::rows_and_columns);
    EXPECT_FALSE(IsWindowEnabled(Tool(ID_CROP)));
    EXPECT_EQ(photo_view().CommandPrompt(ID_CROP), LoadString(IDS_CROP_IS_AUTOMATIC));

    const std::vector<double> before = CropParts();
    ASSERT_EQ(before.size(), 4u);
    const double shape = CropShape();
    Drag(At(before[2], before[3]) - Point{2, 2}, At(before[0] + 0.2, before[1] + 0.5));
    EXPECT_LT(CropParts().at(3), 0.8);
    EXPECT_NEAR(CropShape(), shape, 0.001);
}

TEST_F(FittedPhoto, AmongPrintsOfOneSizeItsCropMayTurn) {
    EditIn(ASG_AlbumType::photo_size);
    const double lying = CropShape();
    ASSERT_GT(lying, 1.1);
    std::vector<double> crop = CropParts();
    Drag(At(crop[2], crop[3]) - Point{2, 2}, At(crop[0] + 0.2, crop[1] + 0.6));
    EXPECT_NEAR(CropShape(), 1 / lying, 0.001);

    crop = CropParts();
    Click(At((crop[0] + crop[2]) / 2, crop[3]));
    EXPECT_NEAR(CropShape(), lying, 0.001);
    crop = CropParts();
    Do(ID_PHOTO_DONE);
    OpenEditor();
    EXPECT_THAT(CropParts(), About(crop));
}

TEST_F(PhotoEditorTest, TheWindowGrowsAndShrinksWithTheZoom) {
    Edit(four_colours);
    const int first_width = viewport().PhotoSize().width;
    ZoomIn(3);
    EXPECT_NEAR(viewport().PhotoSize().width, first_width * 2.827, 2);
    EXPECT_EQ(GetWindowRect(photo_view()).size(), (Size{960, 768}));

    photo_view().SendMessage(WM_HSCROLL, SB_LINEDOWN);
    const UT_Point centre = viewport().PointAtCentre();
    MoveWindow(*editor(), {10, 10, 500, 400});
    EXPECT_NEAR(viewport().PointAtCentre().x, centre.x, 1 / viewport().zoom);
    EXPECT_NEAR(viewport().PointAtCentre().y, centre.y, 1 / viewport().zoom);

    while (IsCommandEnabled(*editor(), ID_ZOOM_OUT))
        Do(ID_ZOOM_OUT);
    EXPECT_EQ(viewport().PhotoSize(), (Size{213, 142}));
    EXPECT_EQ(viewport().area.height(), 142);
}

TEST_F(PhotoEditorTest, AFrameBeyondWhatCanBeDrawnClosesTheEditorAndKeepsTheCrop) {
    Edit({"-size", "9000x3000", "xc:grey"});
    Crop(At(0.001, 0.1), At(0.05, 0.9));
    host.message_box_answers = {IDOK};
    for (int step = 0; step < 20 && editor(); ++step)
        ZoomIn(1);
    EXPECT_THAT(Messages(), ElementsAre(LoadString(IDS_PHOTO_TOO_LARGE)));
    EXPECT_EQ(CropParts().size(), 4u);
}

TEST_F(PhotoEditorTest, ADragBeyondTheEdgeScrolls) {
    Edit(four_colours);
    ZoomIn(4);
    Do(ID_CROP);
    host.MovePointer(At(0.5, 0.5));
    host.Press();
    host.MovePointer({GetWindowRect(*editor()).right + 10, At(0, 0.6).y});
    Settle();
    const int before = viewport().ScrollPosition().x;
    host.AdvanceClock(200);
    EXPECT_EQ(viewport().ScrollPosition().x, before + 2 * ((viewport().area.width() + 9) / 10));
    host.AdvanceClock(2000);
    host.Release();
    Settle();
    EXPECT_THAT(CropParts(), About({0.5, 0.5, 1, 0.6}));
}

// A photo that is shown 1600 x 1200, of which 800 x 600 are visible.
class ScrolledPhoto : public PhotoEditorTest, public testing::WithParamInterface<int> {
protected:
    ScrolledPhoto() : PhotoEditorTest({3200, 2400}) {}

    void SetUp() override {
        SetDensity(GetParam());
        Edit({"-size", "1600x1200", "-seed", "1", "plasma:"});
        ASSERT_EQ(viewport().PhotoSize(), (Size{1600, 1200}));
        all = photo_view().image().current().pixels.Copy();
        ASSERT_EQ(all.width(), 1600 * GetParam());
        const Rect window = GetWindowRect(*editor());
        MoveWindow(*editor(), MakeRect(window.corner(),
                                       {window.width() - 800 + 16, window.height() - 600 + 16}));
        ASSERT_EQ(viewport().area.size(), (Size{800, 600}));
        // The first pixels hold all of the photo; a new image holds only what is visible.
        Do(ID_FLIP_LEFT_RIGHT);
        Do(ID_PHOTO_UNDO);
    }

    void Scroll(uint32_t message, uint32_t code) { photo_view().SendMessage(message, code); }

    // The sizes that are asked for until all is sharp.
    std::vector<Size> Renders() {
        std::vector<Size> sizes;
        while (const std::optional<PV_Section> section = photo_view().image().pending()) {
            sizes.push_back(section->rect.size());
            for (Message message; photo_view().image().pending() == section;)
                if (PeekMessage(message))
                    DispatchMessage(message);
        }
        return sizes;
    }

    // Against the picture that was made in one piece.
    void ExpectNoSeams() {
        const PV_Rendering& shown = photo_view().image().current();
        ASSERT_EQ(shown.section.rect, viewport().VisiblePart());
        const Rect place = Scale(shown.section.rect, GetParam());
        ASSERT_EQ((Size{shown.pixels.width(), shown.pixels.height()}), place.size());
        int worst = 0;
        for (int y = 0; y < place.height(); ++y) {
            const auto* ours = reinterpret_cast<const uint8_t*>(shown.pixels.row(y).data());
            const auto* whole =
                reinterpret_cast<const uint8_t*>(all.row(place.top + y).data() + place.left);
            for (int at = 0; at < 4 * place.width(); ++at)
                worst = std::max(worst, std::abs(ours[at] - whole[at]));
        }
        EXPECT_LE(worst, 3);
    }

    VWDX_Pixels all;
};

TEST_P(ScrolledPhoto, AsksOnlyForWhatCameIntoView) {
    const Point start = viewport().ScrollPosition();
    Scroll(WM_HSCROLL, SB_LINEDOWN);
    EXPECT_EQ(viewport().ScrollPosition() - start, (Point{80, 0}));
    EXPECT_THAT(Renders(), ElementsAre(Size{80, 600}));
    ExpectNoSeams();

    Scroll(WM_HSCROLL, SB_PAGEUP);
    Scroll(WM_VSCROLL, SB_LINEUP);
    EXPECT_EQ(viewport().ScrollPosition() - start, (Point{80 - 400, -60}));
    EXPECT_THAT(Renders(), ElementsAre(Size{400, 600}, Size{800, 60}));
    ExpectNoSeams();

    Scroll(WM_VSCROLL, SB_LINEUP); // Withdrawn by the next.
    Scroll(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_THAT(Renders(), ElementsAre(Size{800, 240}));
    ExpectNoSeams();

    Scroll(WM_HSCROLL, SB_LINEDOWN); // The answer to this one finds no editor.
    editor()->SendMessage(WM_CLOSE);
    Settle();
}

TEST_P(ScrolledPhoto, WaitsForTheThumbToBeLetGo) {
    const Rect window = GetWindowRect(photo_view());
    const Point thumb = {(window.left + window.right) / 2, window.bottom - 8};
    const int before = viewport().ScrollPosition().x;
    host.MovePointer(thumb);
    host.Press();
    host.MovePointer(thumb + Point{50, 0});
    Settle();
    EXPECT_GT(viewport().ScrollPosition().x, before);
    EXPECT_NE(photo_view().image().current().section.rect, viewport().VisiblePart());
    const PV_Rendering& stand_in = photo_view().image().overview(); // Of the photo as it is now.
    ASSERT_FALSE(stand_in.pixels.empty());
    EXPECT_NEAR(stand_in.section.rect.width() / stand_in.section.zoom, viewport().bounds.Width(),
                1 / stand_in.section.zoom);
    host.Release();
    Settle();
    ExpectNoSeams();
}

INSTANTIATE_TEST_SUITE_P(Density, ScrolledPhoto, testing::Values(1, 2));

} // namespace
