// The editor's commands, its tools and its end.
#include <filesystem>
#include <fstream>

#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/photoedit/editor_test.h"
#include "albumist/toolkit/layout.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/page.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/photo.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/printed_pdf.h"

using namespace platform;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

TEST_F(PhotoEditorTest, TurnsAndFlipsWithUndo) {
    Edit(four_colours);
    const Size before = viewport().PhotoSize();
    const std::pair<uint32_t, const char*> results[] = {{ID_TURN_LEFT, "GYRB"},
                                                        {ID_TURN_RIGHT, "BRYG"},
                                                        {ID_TURN_UPSIDE_DOWN, "YBGR"},
                                                        {ID_FLIP_LEFT_RIGHT, "GRYB"},
                                                        {ID_FLIP_TOP_BOTTOM, "BYRG"}};
    for (const auto& [command, quarters] : results) {
        EXPECT_FALSE(IsWindowEnabled(Tool(ID_EDIT_UNDO))); // The album's older steps are safe.
        Do(command);
        EXPECT_EQ(QuartersInEditor(), quarters);
        EXPECT_EQ(viewport().area.size(), viewport().PhotoSize());
        ClickTool(ID_EDIT_UNDO);
        EXPECT_EQ(QuartersInEditor(), "RGBY");
        EXPECT_EQ(viewport().PhotoSize(), before);
    }
    host.Chord({VK_CONTROL, VK_SHIFT}, 'Z');
    Settle();
    EXPECT_EQ(QuartersInEditor(), "BYRG");
}

TEST_F(PhotoEditorTest, TurningAndCroppingBecomeOneStep) {
    Edit(four_colours);
    const auto written = std::filesystem::last_write_time(File());
    EXPECT_FALSE(IsWindowEnabled(frame()));
    ClickTool(ID_TURN_LEFT);
    Crop(At(0.2, 0.1), At(0.9, 0.6));
    ClickTool(ID_PHOTO_DONE);
    EXPECT_FALSE(editor());
    EXPECT_TRUE(IsWindowEnabled(frame()));
    EXPECT_EQ(GetActiveWindow(), frame().window());
    EXPECT_THAT(CropParts(), About({0.2, 0.1, 0.9, 0.6}));
    EXPECT_TRUE(std::filesystem::last_write_time(File()) == written);

    Command(ID_EDIT_UNDO);
    EXPECT_THAT(CropParts(), IsEmpty());
    Command(ID_EDIT_REDO);
    OpenEditor();
    Do(ID_REMOVE_CROP);
    EXPECT_EQ(QuartersInEditor(), "GYRB");
    DestroyWindow(*editor());
    EXPECT_TRUE(IsWindowEnabled(frame()));
    for (int step = 0; step < 3; ++step)
        Command(ID_EDIT_UNDO);
    EXPECT_THAT(Photos(), IsEmpty());
}

TEST_F(PhotoEditorTest, ALookAtAPhotoKeepsWhatCanBeRedone) {
    StartWithPhoto(four_colours);
    document().photos().PhotoFlipLeftRight(Photos()[0], false);
    document().Checkpoint();
    Command(ID_EDIT_UNDO);
    OpenEditor();
    Do(ID_PHOTO_DONE);
    Command(ID_EDIT_REDO);
    OpenEditor();
    EXPECT_EQ(QuartersInEditor(), "GRYB");
}

TEST_F(PhotoEditorTest, UndoWorksWhenTheHistoryIsFull) {
    StartWithPhoto(four_colours);
    for (int step = 0; step < 104; ++step) {
        document().photos().PhotoFlipLeftRight(Photos()[0], false);
        document().Checkpoint();
    }
    OpenEditor();
    Do(ID_TURN_LEFT);
    Do(ID_PHOTO_UNDO);
    EXPECT_EQ(QuartersInEditor(), "RGBY");
    EXPECT_FALSE(IsWindowEnabled(Tool(ID_EDIT_UNDO)));
}

TEST_F(PhotoEditorTest, ClosesWhenItsPhotoLeavesTheAlbum) {
    StartWithPhoto(four_colours);
    document().photos().PhotoRemove(Photos()[0]);
    document().Checkpoint();
    Command(ID_EDIT_UNDO);
    OpenEditor();
    Do(ID_PHOTO_REDO);
    EXPECT_FALSE(editor());
    EXPECT_TRUE(IsWindowEnabled(frame()));
}

TEST_F(PhotoEditorTest, ABrokenPhotoGivesOneMessageAndStaysInTheAlbum) {
    StartWithPhoto(four_colours);
    std::ofstream(File()) << "No picture.";
    host.message_box_answers = {IDOK};
    OpenEditor();
    EXPECT_FALSE(editor());
    EXPECT_THAT(Messages(), SizeIs(1));

    // The album has noticed, and the editor does not open on its grey box.
    host.message_box_answers = {IDOK};
    OpenEditor();
    EXPECT_FALSE(editor());
    EXPECT_THAT(Messages(), SizeIs(2));
    EXPECT_THAT(Photos(), SizeIs(1));
    EXPECT_TRUE(IsWindowEnabled(frame()));
}

// Whether the page or the editor is the first to miss the file.
TEST_F(PhotoEditorTest, APhotoThatVanishesWhileItIsEditedGivesOneMessage) {
    Edit(four_colours);
    std::filesystem::remove(File());
    host.message_box_answers = {IDOK};
    ClickTool(ID_TURN_LEFT);
    EXPECT_FALSE(editor());
    EXPECT_THAT(Messages(), SizeIs(1));
    EXPECT_THAT(Photos(), SizeIs(1));
}

TEST_F(PhotoEditorTest, AMessageStopsTheEditorAndItsToolsUntilItIsAnswered) {
    Edit(four_colours);
    const auto show_message = [&] {
        host.Then([&] {
            EXPECT_FALSE(IsWindowEnabled(*editor()));
            EXPECT_FALSE(IsWindowEnabled(editor()->tool_bar()));
            host_event::Activated(editor()->tool_bar()); // The desktop lets a click do that.
            host.RunUntilIdle();
            host.Key(VK_RETURN);
        });
        AfxMessageBox("Something");
        EXPECT_TRUE(IsWindowEnabled(editor()->tool_bar()));
    };
    show_message();
    SetActiveWindow(editor()->tool_bar());
    show_message();
    host.SwitchAway();
    show_message();

    host.Then([&] { editor()->SendMessage(WM_CLOSE); });
    show_message();
    Settle();
    EXPECT_FALSE(editor());
}

TEST_F(PhotoEditorTest, AnotherProgramChangesTheFileAndTheEditorShowsIt) {
    Edit(four_colours);
    ClickTool(ID_EDIT_PHOTO_OUTSIDE);
    EXPECT_EQ(host.opened.at(0).target, ProgramPath(File()));

    auto save = [&, time = std::filesystem::last_write_time(File())](const char* how,
                                                                     const char* value) mutable {
        DrawPhoto(File(), {File(), "-units", "PixelsPerInch", how, value});
        std::filesystem::last_write_time(File(), time += std::chrono::minutes(1));
    };
    const Size size = viewport().PhotoSize();
    for (const char* density : {"288", "72"}) {
        host.SwitchAway();
        save("-density", density);
        host.SwitchBack();
        Settle();
        EXPECT_EQ(QuartersInEditor(), "RGBY");
        EXPECT_EQ(viewport().PhotoSize(), size);
    }
    host.SwitchAway();
    save("-rotate", "90");
    host.SwitchBack();
    Settle();
    EXPECT_EQ(QuartersInEditor(), "BRYG");

    save("-rotate", "90"); // Now nobody leaves.
    Do(ID_PHOTO_DONE);
    EXPECT_EQ(ICI_FetchInt(ICI_Fetch(Photos()[0], "original_size"_key), "width_pixels"_key), 600);
}

TEST_F(PhotoEditorTest, KeyMenuAndButtonLeadToTheHelp) {
    Edit(four_colours);
    host.Key(VK_F1);
    Do(ID_PHOTO_EDITOR_HELP);
    ClickTool(ID_CONTEXT_HELP);
    host.Key(VK_F1); // Now in the tools.
    Settle();
    EXPECT_THAT(host.opened, SizeIs(4));
    for (const MemoryHost::Opened& page : host.opened)
        EXPECT_THAT(page.target, testing::EndsWith("/editor.html"));
}

TEST_F(PhotoEditorTest, TheToolsFollowTheWindowAndShowWhatIsChosen) {
    Edit(four_colours);
    MoveWindow(*editor(), Move(GetWindowRect(*editor()), {30, -20}));
    const Rect window = GetWindowRect(*editor());
    EXPECT_EQ(GetWindowRect(editor()->tool_bar()).corner(), (Point{window.left, window.bottom}));

    ClickTool(ID_CROP);
    EXPECT_EQ(host.cursor(), CursorShape::crop);
    EXPECT_TRUE(GetButtonCheck(Tool(ID_CROP)));
    ClickTool(ID_CROP);
    EXPECT_EQ(host.cursor(), CursorShape::arrow);
    EXPECT_FALSE(GetButtonCheck(Tool(ID_CROP)));

    host.MovePointer(At(0.5, 0.5));
    frame().SetBackgroundBusy(true);
    host.MovePointer(At(0.6, 0.5));
    host.RunUntilIdle();
    EXPECT_EQ(host.cursor(), CursorShape::app_starting);

    editor()->tool_bar().SendMessage(WM_CLOSE);
    Settle();
    EXPECT_FALSE(IsWindowVisible(editor()->tool_bar()));
    Do(ID_PHOTO_TOOLS);
    EXPECT_TRUE(IsWindowVisible(editor()->tool_bar()));
}

TEST_F(PhotoEditorTest, TheStatusLineSaysWhatToDo) {
    Edit(four_colours);
    EXPECT_EQ(EditorStatus(), "");
    ClickTool(ID_CROP);
    EXPECT_EQ(EditorStatus(), "Drag over the part that you want to keep.");
    Drag(At(0.2, 0.1), At(0.9, 0.6));
    EXPECT_EQ(EditorStatus(), "");
}

TEST_F(PhotoEditorTest, EscapePutsTheToolDownAndThenLeaves) {
    Edit(four_colours);
    ClickTool(ID_CROP);
    host.Key(VK_ESCAPE); // In the tools.
    Settle();
    ASSERT_TRUE(editor());
    EXPECT_EQ(EditorStatus(), "");

    Do(ID_CROP);
    host.MovePointer(At(0.2, 0.1));
    host.Press();
    host.MovePointer(At(0.9, 0.6));
    host.Key(VK_ESCAPE);
    host.Release();
    Settle();
    ASSERT_TRUE(editor());
    EXPECT_THAT(CropParts(), IsEmpty());

    ClickTool(ID_TURN_LEFT);
    host.Key(VK_ESCAPE);
    Settle();
    EXPECT_FALSE(editor());
    EXPECT_TRUE(IsWindowEnabled(frame()));
}

// ---- Colour, brightness and contrast

class Adjustments : public PhotoEditorTest {
protected:
    void SetUp() override { Edit({"-size", "600x400", "xc:rgb(150,90,60)"}); }

    Point Thumb(uint32_t slider) {
        Rect thumb;
        SendMessage(Tool(slider), TBM_GETTHUMBRECT, 0, AsLParam(&thumb));
        return ClientToScreen(Tool(slider),
                              Point{(thumb.left + thumb.right) / 2, thumb.bottom / 2});
    }
    int Position(uint32_t slider) { return GetSliderPosition(Tool(slider)); }
    bool CanUndo() { return IsWindowEnabled(Tool(ID_EDIT_UNDO)); }
    // Red, green and blue in the middle of the photo.
    std::array<int, 3> Shown() {
        const uint32_t pixel = PixelAt(*editor(), At(0.5, 0.5));
        return {int(pixel >> 16 & 255), int(pixel >> 8 & 255), int(pixel & 255)};
    }
};

TEST_F(Adjustments, ThePhotoFollowsASliderAndItsRestIsOneStep) {
    const auto before = Shown();
    const int steps = document().GetUndoIndex();
    host.MovePointer(Thumb(IDC_BRIGHTNESS_SLIDER));
    host.Press();
    int last = before[0];
    for (int move = 0; move < 3; ++move) {
        host.MovePointer(Thumb(IDC_BRIGHTNESS_SLIDER) + Point{8, 0});
        Settle();
        EXPECT_GT(Shown()[0], last + 3);
        last = Shown()[0];
        EXPECT_EQ(document().GetUndoIndex(), steps);
    }
    host.Release();
    Settle();
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    EXPECT_GT(document().photos().PhotoGetBrightness(Photos()[0]), 0.1);
    ClickTool(ID_EDIT_UNDO);
    EXPECT_EQ(Shown(), before);
    EXPECT_EQ(Position(IDC_BRIGHTNESS_SLIDER), 0);
    EXPECT_FALSE(CanUndo());
}

TEST_F(Adjustments, KeysMoveASliderAndADoubleClickBringsItBack) {
    Click(Thumb(IDC_COLOUR_SLIDER));
    EXPECT_FALSE(CanUndo()); // Nothing has changed.
    host.Key(VK_HOME);
    host.Key(VK_LEFT);
    Settle();
    EXPECT_EQ(document().photos().PhotoGetColour(Photos()[0]), -1);
    const auto [red, green, blue] = Shown();
    EXPECT_NEAR(red, green, 3);
    EXPECT_NEAR(green, blue, 3);

    document().photos().PhotoSetContrast(Photos()[0], 0.2, true);
    Settle();
    EXPECT_EQ(Position(IDC_CONTRAST_SLIDER), 40);
    Click(Thumb(IDC_COLOUR_SLIDER));
    host.Click(Thumb(IDC_COLOUR_SLIDER));
    Settle();
    EXPECT_EQ(document().photos().PhotoGetColour(Photos()[0]), 0);
    EXPECT_EQ(document().photos().PhotoGetContrast(Photos()[0]), 0.2);
    Do(ID_RESET_ADJUSTMENTS);
    EXPECT_EQ(Position(IDC_CONTRAST_SLIDER), 0);
}

TEST_F(Adjustments, AValueBeyondTheSliderStaysUntilThatMoves) {
    document().photos().PhotoSetContrast(Photos()[0], 0.8, true);
    Settle();
    Click(Thumb(IDC_CONTRAST_SLIDER));
    EXPECT_EQ(document().photos().PhotoGetContrast(Photos()[0]), 0.8);
    host.Key(VK_LEFT);
    Settle();
    EXPECT_EQ(document().photos().PhotoGetContrast(Photos()[0]), 0.475);
}

TEST_F(Adjustments, ASliderThatIsDraggedAwayAndBackChangesNothing) {
    // In its middle, between two of its positions, and beyond its end.
    for (const double value : {0.0, 0.1234, 0.8}) {
        document().photos().PhotoSetContrast(Photos()[0], value, true);
        Settle();
        const int steps = document().GetUndoIndex();
        const int position = Position(IDC_CONTRAST_SLIDER);
        const Point thumb = Thumb(IDC_CONTRAST_SLIDER) + Point{2, 0};
        host.MovePointer(thumb);
        host.Press();
        for (const int away : {-30, -7, 0}) {
            host.MovePointer(thumb + Point{away, 0});
            Settle();
            EXPECT_EQ(Position(IDC_CONTRAST_SLIDER) == position, away == 0);
        }
        host.Release();
        Settle();
        EXPECT_EQ(document().photos().PhotoGetContrast(Photos()[0]), value);
        EXPECT_EQ(document().GetUndoIndex(), steps);
    }
}

TEST_F(Adjustments, WhatASliderShowsStaysWhenTheEditorClosesUnderIt) {
    const int steps = document().GetUndoIndex();
    host.MovePointer(Thumb(IDC_CONTRAST_SLIDER));
    host.Press();
    host.MovePointer(Thumb(IDC_CONTRAST_SLIDER) + Point{20, 0});
    Settle();
    Do(ID_PHOTO_DONE);
    host.Release();
    Settle();
    EXPECT_FALSE(editor());
    EXPECT_GT(document().photos().PhotoGetContrast(Photos()[0]), 0);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(document().photos().PhotoGetContrast(Photos()[0]), 0);
}

TEST_F(PhotoEditorTest, WhatIsClearInAPictureShowsThePaper) {
    const std::string file = folders.system_home() + "/clear.png";
    DrawPhoto(file,
              {"-size", "300x600", "xc:none", "-fill", "red", "-draw", "rectangle 0,0 300,99"});
    Start();
    const AB_PhotoToAdd photos[] = {{platform::ProgramPath(file)}};
    document().AddPhoto(photos);
    Settle();
    OpenEditor();
    EXPECT_EQ(PixelAt(*editor(), At(0.5, 0.9)) & 0xFFFFFF, 0xFFFFFFu);
    EXPECT_EQ(PixelAt(*editor(), At(0.5, 0.3)) & 0xFFFFFF, 0xFFFFFFu);

    // Narrow as it is, its window has room for what the status line says.
    const WindowHandle status = GetDlgItem(*editor(), AFX_IDW_STATUS_BAR);
    EXPECT_GT(GetClientRect(status).width(),
              CL_TextExtent(status, LoadText(IDS_CROP_KEEPS_SHAPE)).width);
}

TEST_F(PhotoEditorTest, TheToolsLeaveAnUprightPhotoFree) {
    Edit({"-size", "1200x1800", "xc:grey"});
    const auto expect_free = [&](const char* when) {
        EXPECT_TRUE(
            Intersect(GetWindowRect(photo_view()), GetWindowRect(editor()->tool_bar())).empty())
            << when;
        EXPECT_EQ(viewport().area.size(), viewport().PhotoSize()) << when;
    };
    expect_free("at first");
    const Size upright = viewport().PhotoSize();
    Do(ID_TURN_LEFT);
    expect_free("lying");
    const Size lying = viewport().PhotoSize();
    Do(ID_TURN_LEFT);
    expect_free("upright again");
    EXPECT_EQ(viewport().PhotoSize(), upright);
    Do(ID_TURN_LEFT);
    EXPECT_EQ(viewport().PhotoSize(), lying);
}

// ---- Photos that the camera stored lying or mirrored

class StoredOrientation : public PhotoEditorTest, public testing::WithParamInterface<int> {
protected:
    std::string QuartersIn(AB_AlbumView& album_view) {
        host.AdvanceClock(3000); // Pictures have faded in.
        Settle();
        {
            const ANIM_Lock lock(album_view);
            album_view.animations().StepAll();
            album_view.Redraw();
        }
        const AV_Photo& photo = *album_view.page_manager()->GetPage(1)->photos().at(0);
        const UT_Matrix to_view = photo.own_unit_square().Multiply(photo.view_matrix());
        const UT_Rect box = UT_Rect::Around(to_view.Transform({0, 0}), to_view.Transform({1, 1}));
        const Rect place = {int(box.xmin), int(box.ymin), int(box.xmax), int(box.ymax)};
        return Quarters(frame(), ClientToScreen(album_view, place));
    }
    AB_AlbumView& page_row() {
        for (CView* other : document().views())
            if (auto* row = dynamic_cast<AB_AlbumView*>(other); row && row != &view())
                return *row;
        throw std::logic_error("There is no page row.");
    }
};

TEST_P(StoredOrientation, IsUprightEverywhereAndCropsWhatWasChosen) {
    const Words stored[] = {{},
                            {"-flop"},
                            {"-rotate", "180"},
                            {"-flip"},
                            {"-transpose"},
                            {"-rotate", "270"},
                            {"-transverse"},
                            {"-rotate", "90"}};
    Words drawing = four_colours;
    std::ranges::copy(stored[GetParam() - 1], std::back_inserter(drawing));
    StartWithPhoto(drawing, {"-Orientation=" + std::to_string(GetParam())});
    EXPECT_EQ(QuartersIn(view()), "RGBY");
    EXPECT_EQ(QuartersIn(page_row()), "RGBY");

    OpenEditor();
    EXPECT_EQ(QuartersInEditor(), "RGBY");
    EXPECT_GT(viewport().PhotoSize().width, viewport().PhotoSize().height);
    Crop(At(0.1, 0.05), At(0.9, 0.45));
    Do(ID_PHOTO_DONE);
    EXPECT_EQ(QuartersIn(view()), "RGRG");
}

INSTANTIATE_TEST_SUITE_P(, StoredOrientation, testing::Range(1, 9));

// ---- The automatic correction

const Words grey_photo = {"-size", "600x400", "xc:rgb(128,128,128)", "-type", "TrueColor"};

TEST_F(PhotoEditorTest, APhotoThatWasExposedByHandGetsATableThatChangesNothing) {
    StartWithPhoto(grey_photo, {"-ExposureMode=1", "-ExifIFD:WhiteBalance=0"});
    const auto table = script::call<std::string>("APP_pz_get_adjustment", ProgramPath(File()));
    std::vector<std::string> lines;
    std::istringstream text(table);
    for (std::string line; std::getline(text, line);)
        lines.push_back(line);
    EXPECT_EQ(table.size(), 65140u);
    ASSERT_EQ(lines.size(), 5846u);
    EXPECT_EQ(lines[0], "#csc");
    EXPECT_EQ(lines[14], "0:0:0");
    EXPECT_EQ(lines[15], "0:0:15");
    EXPECT_EQ(lines[378], "15:30:60");
    EXPECT_EQ(lines.back(), "255:255:255");
}

TEST_F(PhotoEditorTest, APhotoThatTheCameraHasStyledGetsNoTable) {
    StartWithPhoto(grey_photo, {"-CustomRendered=1"});
    EXPECT_EQ(script::call<std::string>("APP_pz_get_adjustment", ProgramPath(File())), "");
}

TEST_F(PhotoEditorTest, TheCorrectionShowsInTheEditorAndInPrint) {
    unsetenv("DISPLAY"); // Or the print server would open the file on the desktop.
    unsetenv("WAYLAND_DISPLAY");
    const auto green = [](uint32_t pixel) { return int(pixel >> 8 & 255); };
    const auto printed = [&](const std::string& name) {
        document().DoSave(folders.home() + name + ".album");
        EXPECT_TRUE(app().Print(pdf_printer_name));
        const ViewedPage page = PrintedPdf(folders.home() + name + ".pdf").View(1, 30);
        const double middle = 0.5 / page.pixels_per_millimetre;
        return green(page.ColourAt(middle * page.size.width, middle * page.size.height));
    };
    StartWithPhoto(dim_photo);
    const int printed_with = printed("With");
    OpenEditor();
    const int shown_with = green(PixelAt(*editor(), At(0.5, 0.5)));
    ClickTool(ID_AUTO_CORRECT);
    const int shown_without = green(PixelAt(*editor(), At(0.5, 0.5)));
    EXPECT_GT(shown_with, shown_without + 15);
    Do(ID_PHOTO_DONE);
    EXPECT_GT(printed_with, printed("Without") + 15);
}

TEST_F(PhotoEditorTest, AdjustmentsSpreadToThePageOrTheAlbum) {
    Start();
    AddPhotos(8);
    const auto corrected = [&] {
        return std::ranges::count_if(Photos(), [&](const ici::Root& photo) {
            return document().photos().PhotoGetAutoCorrect(photo);
        });
    };
    const ici::Root photo = Photos()[1];
    const ici::Root neighbours = document().pages().PagePhotos(ICI_Fetch(photo, "_page"_key));
    ASSERT_GT(neighbours->size(), 1u);
    document().photos().PhotoSetBrightness(photo, 0.3, true);
    GetAlbumShell().CreatePhotoEditor(frame(), document(), photo);
    Do(ID_RESET_ADJUSTMENTS);
    EXPECT_EQ(document().photos().PhotoGetBrightness(photo), 0);
    EXPECT_EQ(corrected(), 7);
    ClickTool(ID_ADJUST_PAGE);
    EXPECT_EQ(corrected(), 8 - int(neighbours->size()));
    ClickTool(ID_ADJUST_ALBUM);
    EXPECT_EQ(corrected(), 0);
    EXPECT_EQ(EditorStatus(), "Enhanced like this one: 7 photos.");
    Do(ID_TURN_LEFT);
    EXPECT_EQ(EditorStatus(), "");
}

TEST_F(PhotoEditorTest, APhotoThatTheCorrectionLeavesAsItIsSaysSo) {
    StartWithPhoto(grey_photo, {"-ExposureMode=1", "-ExifIFD:WhiteBalance=0"});
    OpenEditor();
    const char* nothing = "There is nothing to enhance in this photo.";
    ClickTool(ID_AUTO_CORRECT); // Off.
    EXPECT_EQ(EditorStatus(), "");
    ClickTool(ID_AUTO_CORRECT);
    EXPECT_EQ(EditorStatus(), nothing);
    ClickTool(ID_ADJUST_ALBUM);
    EXPECT_EQ(EditorStatus(), "There is no other photo.");
    Do(ID_PHOTO_DONE);
    DrawPhoto(File(), dim_photo);
    End();
    StartWithPhoto(dim_photo);
    OpenEditor();
    ClickTool(ID_AUTO_CORRECT);
    ClickTool(ID_AUTO_CORRECT);
    EXPECT_EQ(EditorStatus(), "");
}

} // namespace
