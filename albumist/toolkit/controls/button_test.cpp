#include "albumist/toolkit/controls/button.h"

#include "albumist/toolkit/controls/colour_button.h"
#include "albumist/toolkit/controls/image_button.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

class Buttons : public ToolkitTest {
protected:
    Buttons() { OpenDialog(); }

    // One below the other.
    template <class T = VQK_Button>
    T& Add(uint32_t style, const VQK_ButtonLook& look = VQK_push_button, int height = 24) {
        ++last_id;
        AddControl("Button", last_id, MakeRect({10, next_top}, {100, height}), "", style);
        next_top += height + 4;
        return *VQK_SkinControl<T>(dialog, dialog, last_id, GetUIFontDesc(), look);
    }
    Colour FaceOf(WindowHandle button) {
        return ColourAt(dialog, Middle(button) - GetWindowRect(dialog).corner());
    }
    long Clicks() {
        host.RunUntilIdle();
        return std::ranges::count(dialog.notices, BN_CLICKED, &std::pair<int, int>::second);
    }

    const Point elsewhere = {450, 350};
    uintptr_t last_id = 100;
    int next_top = 10;
};

TEST_F(Buttons, APushButtonFollowsTheMouse) {
    VQK_Button& button = Add(BS_PUSHBUTTON);
    EXPECT_EQ(FaceOf(button), white);
    host.MovePointer(Middle(button));
    EXPECT_EQ(FaceOf(button), skins::accent);
    host.Press();
    EXPECT_EQ(FaceOf(button), skins::press);
    host.MovePointer(elsewhere);
    EXPECT_EQ(FaceOf(button), white);
    host.Release();
    EXPECT_EQ(Clicks(), 0);

    host.DoubleClick(Middle(button));
    EXPECT_EQ(Clicks(), 2);
    EXPECT_EQ(GetCapture(), 0u);
    host.MovePointer(elsewhere);
    EXPECT_EQ(FaceOf(button), white);
}

TEST_F(Buttons, GoOutWhenADialogComesBeforeTheirWindow) {
    AddControl("Button", 90, {200, 200, 300, 224}, "More...");
    auto* more = VQK_SkinControl<VQK_Button>(dialog, dialog, 90, GetUIFontDesc(), VQK_push_button);
    host.Click(Middle(*more));
    host.RunUntilIdle();
    ASSERT_EQ(more->state(), VQK_HOVER);
    EnableWindow(dialog, false);
    host.RunUntilIdle();
    EXPECT_EQ(more->state(), VQK_NORMAL);
}

TEST_F(Buttons, EnterPressesTheOneWithTheFocusAndOnlyThatIsMarked) {
    enum : uintptr_t { usual = 1001, other, third, box };
    for (const uintptr_t id : {usual, other, third, box}) {
        const int x = 10 + 70 * static_cast<int>(id - usual);
        AddControl("Button", id, {x, 200, x + 60, 224}, "",
                   id == box ? BS_AUTOCHECKBOX : BS_PUSHBUTTON);
        VQK_SkinControl<VQK_Button>(dialog, dialog, id, GetUIFontDesc(),
                                    id == box ? VQK_check_box : VQK_push_button);
    }
    dialog.SendMessage(DM_SETDEFID, usual);
    const auto is_marked = [&](uintptr_t id) {
        const Rect place = GetWindowRect(GetDlgItem(dialog, id));
        const Point edge = {(place.left + place.right) / 2, place.top};
        return ColourAt(dialog, edge - GetWindowRect(dialog).corner()) == skins::accent;
    };
    for (const auto& [focus, pressed] : {std::pair(box, usual),
                                         {other, other},
                                         {third, third},
                                         {usual, usual},
                                         {third, third},
                                         {box, usual}}) {
        SetFocus(GetDlgItem(dialog, focus));
        for (const uintptr_t id : {usual, other, third})
            EXPECT_EQ(is_marked(id), id == pressed) << id << " from " << focus;
        dialog.notices.clear();
        IsDialogMessage(dialog, {.window = GetFocus(), .message = WM_KEYDOWN, .wparam = VK_RETURN});
        EXPECT_THAT(dialog.notices, testing::ElementsAre(std::pair<int, int>(pressed, BN_CLICKED)));
    }
}

TEST_F(Buttons, FollowTheirWindows) {
    VQK_Button& button = Add(BS_PUSHBUTTON);
    const Point first_place = Middle(button) - GetWindowRect(dialog).corner();
    EnableWindow(button, false);
    host.MovePointer(Middle(button));
    host.RunUntilIdle();
    EXPECT_EQ(button.state(), VQK_DISABLED);
    host.MovePointer(elsewhere);
    EnableWindow(button, true);
    ShowWindow(button, SW_HIDE);
    EXPECT_EQ(FaceOf(button), skins::ground);
    SetWindowPos(button, 0, 200, 100, 80, 30, SWP_SHOWWINDOW | SWP_NOZORDER);
    EXPECT_EQ(FaceOf(button), white);
    EXPECT_EQ(ColourAt(dialog, first_place), skins::ground);
    const Point last_place = Middle(button) - GetWindowRect(dialog).corner();
    DestroyWindow(button);
    EXPECT_EQ(ColourAt(dialog, last_place), skins::ground);

    EXPECT_FALSE(Add(BS_GROUPBOX).IsJoined());
}

TEST_F(Buttons, ACheckBoxChangesWithEveryClickAndKey) {
    VQK_Button& box = Add(BS_AUTOCHECKBOX, VQK_check_box);
    host.Drag(Middle(box), elsewhere);
    EXPECT_EQ(Clicks(), 0);
    EXPECT_EQ(box.state(), VQK_NORMAL);
    host.AdvanceClock(1000);
    host.Click(Middle(box));
    EXPECT_EQ(Clicks(), 1);
    EXPECT_EQ(box.state(), VQK_CHECKED_HOVER);
    host.AdvanceClock(1000);
    host.DoubleClick(Middle(box));
    EXPECT_EQ(Clicks(), 3);
    EXPECT_EQ(box.GetCheck(), 1);
    host.Key(VK_SPACE);
    EXPECT_EQ(Clicks(), 4);
    EXPECT_EQ(box.GetCheck(), 0);
}

TEST_F(Buttons, AChoiceIsSeenWhileItCannotBeChanged) {
    VQK_Button& box = Add(BS_AUTOCHECKBOX, VQK_check_box);
    const auto colour_of_mark = [&] {
        const Rect place = GetWindowRect(box);
        return ColourAt(dialog, Point{place.left + 4, (place.top + place.bottom) / 2} -
                                    GetWindowRect(dialog).corner());
    };
    box.SetCheck(1);
    const Colour checked = colour_of_mark();
    EnableWindow(box, false);
    EXPECT_EQ(colour_of_mark(), checked);
    box.SetCheck(0);
    EXPECT_NE(colour_of_mark(), checked);
}

TEST_F(Buttons, ArrowKeysMoveTheCheckAmongRadioButtons) {
    VQK_Button& first = Add(BS_AUTORADIOBUTTON | WS_GROUP, VQK_radio_button, 16);
    VQK_Button& second = Add(BS_AUTORADIOBUTTON, VQK_radio_button, 16);
    host.Click(Middle(first));
    host.RunUntilIdle();
    IsDialogMessage(dialog, {.window = first, .message = WM_KEYDOWN, .wparam = VK_DOWN});
    EXPECT_EQ(std::pair(first.GetCheck(), second.GetCheck()), std::pair(0, 1));
}

TEST_F(Buttons, ARadioButtonUnchecksItsGroupOnly) {
    std::vector<VQK_Button*> radios;
    for (const uint32_t group : {WS_GROUP, WS_GROUP, 0u, 0u, WS_GROUP}) {
        radios.push_back(&Add(BS_AUTORADIOBUTTON | group, VQK_radio_button, 16));
        radios.back()->SetCheck(1);
        Add(BS_PUSHBUTTON | WS_GROUP, VQK_push_button, 16);
    }
    host.Click(Middle(*radios[2]));
    EXPECT_EQ(Clicks(), 1);
    std::string checks;
    for (const VQK_Button* radio : radios)
        checks += std::to_string(radio->GetCheck());
    EXPECT_EQ(checks, "10101");
}

TEST_F(Buttons, ASwatchHidesWhileDisabled) {
    AddControl("Button", 1, {10, 10, 50, 34});
    auto& swatch =
        *VQK_SkinControl<VQK_ColourButton>(dialog, dialog, 1, skins::swatch_frame, black);
    swatch.SetColour(skins::red);
    EXPECT_EQ(FaceOf(swatch), skins::red);
    host.Click(Middle(swatch));
    EXPECT_EQ(Clicks(), 1);
    EnableWindow(swatch, false);
    EXPECT_EQ(FaceOf(swatch), skins::ground);
}

TEST_F(Buttons, AnImageButtonShowsTheAnswerToItsNewestRequest) {
    auto& button = Add<VQK_ImageButton>(BS_AUTOCHECKBOX, VQK_check_box, 60);
    EXPECT_EQ(button.GetPreferredSize({40, 30}), (Size{16 + 40 + 12, 30}));
    const auto answer = [&](size_t request, Colour colour) {
        const Size box = services.requests.at(request).order.box;
        VWDX_Pixels pixels(box.width, box.height);
        std::fill_n(pixels.data(), box.width * box.height, PixelOf(colour));
        services.requests[request].reply(std::move(pixels), "");
    };
    button.LoadImageFile("first.jpg");
    button.LoadImageFile("second.jpg");
    EXPECT_EQ(services.requests[1].order.box, (Size{100 - 6 - 22, 54}));
    EXPECT_THAT(services.cancelled, testing::ElementsAre(services.requests[0].number));
    answer(1, skins::accent);
    answer(0, skins::red);
    EXPECT_EQ(FaceOf(button), skins::accent);

    button.LoadImageFile("broken.jpg");
    services.requests[2].reply({}, "No picture");
    EXPECT_EQ(FaceOf(button), skins::ground);
    button.LoadImageFile("late.jpg");
    DestroyWindow(button);
    answer(3, skins::red);
}

} // namespace
