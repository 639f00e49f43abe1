#include "albumist/toolkit/layout.h"

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

class Layout : public ToolkitTest {
protected:
    Layout() { OpenDialog(); }

    // A control that asks for the size it has.
    WindowHandle Fixed(int width, int height) {
        return AddControl("msctls_trackbar32", 0, {0, 0, width, height});
    }
    static void LayOut(CL_Element& root, const Rect& rect) {
        root.Measure();
        root.Arrange(rect.size());
        root.Place(rect);
    }
};

TEST_F(Layout, AColumnSharesOutByWeights) {
    const WindowHandle controls[] = {Fixed(40, 10), Fixed(40, 20), Fixed(40, 30)};
    CL_Container column(CL_Kind::column);
    for (int i = 0; i < 3; ++i)
        column.AddControl(controls[i], {}, i);
    LayOut(column, {0, 0, 100, 150});
    EXPECT_EQ(GetPlaceInParent(controls[0]), (Rect{0, 0, 100, 10}));
    EXPECT_EQ(GetPlaceInParent(controls[1]), (Rect{0, 10, 100, 60}));
    EXPECT_EQ(GetPlaceInParent(controls[2]), (Rect{0, 60, 100, 150}));
}

TEST_F(Layout, AGridLinesItsCellsUp) {
    const WindowHandle cells[] = {Fixed(10, 10), Fixed(50, 20), Fixed(30, 15), Fixed(20, 5)};
    CL_Container grid(CL_Kind::grid, 0, {1, 2, 3, 4});
    for (const int first : {0, 2}) {
        CL_Container& row = grid.AddContainer(CL_Kind::row);
        row.AddControl(cells[first], {}, first == 0);
        row.AddControl(cells[first + 1]);
    }
    auto short_row = std::make_unique<CL_Container>(CL_Kind::row);
    EXPECT_FALSE(grid.AddElement(std::move(short_row)));
    EXPECT_TRUE(short_row);
    EXPECT_FALSE(grid.AddElement(std::make_unique<CL_Control>(0)));
    EXPECT_FALSE(
        CL_Container(CL_Kind::stack).AddElement(std::make_unique<CL_Container>(CL_Kind::stack)));
    EXPECT_EQ(grid.Measure(), (Size{30 + 50 + 4, 20 + 15 + 6}));
    LayOut(grid, {0, 0, 104, 100});
    EXPECT_EQ(GetPlaceInParent(cells[0]), (Rect{1, 2, 51, 22}));
    EXPECT_EQ(GetPlaceInParent(cells[3]), (Rect{51, 22, 101, 37}));
}

TEST_F(Layout, ControlsAreMeasuredByTheirKind) {
    const int text = CL_TextExtent(0, "Text").width;
    const Size x = CL_TextExtent(0, "X");
    ASSERT_EQ(x.height, 18);
    uintptr_t id = 0;
    const auto button = [&](uint32_t style, const VQK_ButtonLook* look,
                            const char* label = "Text") {
        const WindowHandle window = AddControl("Button", ++id, {}, label, style);
        if (look)
            VQK_SkinControl<VQK_Button>(dialog, dialog, id, GetUIFontDesc(), *look);
        return CL_Control(window).Measure();
    };
    EXPECT_EQ(button(BS_DEFPUSHBUTTON, nullptr), (Size{text + 18, 24}));
    EXPECT_EQ(button(BS_AUTOCHECKBOX, nullptr), (Size{text + 36, 18}));
    EXPECT_EQ(button(BS_PUSHBUTTON, &VQK_push_button), (Size{text + 27, 24}));
    EXPECT_EQ(button(BS_AUTOCHECKBOX, &VQK_check_box), (Size{text + 27 + 16, 24}));
    const VQK_ButtonLook wide = {.hint = {{40, 40}, 2}};
    EXPECT_EQ(button(BS_PUSHBUTTON, &wide, ""), (Size{80, 40}));
    EXPECT_EQ(CL_Control(AddControl("Static", 0, {}), {1, 2, 3, 4}).Measure(), (Size{5, 7}));

    CL_Control label(AddControl("Static", 0, {}, "One two three four five six"));
    EXPECT_EQ(label.Arrange({300, 99}).height, 18);
    EXPECT_EQ(label.Arrange({110, 99}).height, 36);

    const WindowHandle inside = Fixed(40, 10);
    CL_Container group(CL_Kind::row, AddControl("Button", 0, {}, "", BS_GROUPBOX));
    group.AddControl(inside);
    LayOut(group, MakeRect({}, group.Measure()));
    EXPECT_EQ(GetPlaceInParent(inside), MakeRect({x.width, 18}, {40, 10}));
}

TEST_F(Layout, AComboBoxKeepsItsListAndADialogStaysOnTheScreen) {
    const WindowHandle combo = AddControl("ComboBox", 0, {0, 0, 50, 200}, "", CBS_DROPDOWNLIST);
    CL_Container root(CL_Kind::column, dialog);
    root.AddControl(combo);
    root.AddControl(Fixed(200, 100));
    const auto list_height = [&] { return GetOpenComboPlace(combo).height(); };
    const int before = list_height();
    CL_FitAndCentreDialog(root, dialog);
    EXPECT_EQ(GetClientRect(dialog).size(), (Size{200, 124}));
    EXPECT_EQ(Middle(dialog), Middle(GetWorkArea()));
    EXPECT_EQ(list_height(), before);
}

} // namespace
