// Draws all controls in all their states into one picture, which it leaves beside the test program:
// gallery_1.png, and gallery_2.png for a dense screen. Look at both after any change to the skins
// or the toolkit. The states are reached as a person reaches them, with the mouse.

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/colour_button.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/controls/rich_edit.h"
#include "albumist/toolkit/controls/slider.h"
#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/lists/check_list_box.h"
#include "albumist/toolkit/lists/image_category_list.h"
#include "albumist/toolkit/lists/list_box.h"
#include "albumist/toolkit/look/jpeg_pictures.h"
#include "albumist/toolkit/look/pictures.h"
#include "albumist/toolkit/scene/window_hook.h"
#include "albumist/toolkit/statics/jpeg_static.h"
#include "albumist/toolkit/statics/static.h"
#include "albumist/toolkit/status_bar.h"
#include "albumist/toolkit/toolkit_test.h"
#include "platform/base/path.h"
#include "platform/controls/progress_bar.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/track_menu.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

constexpr Size gallery_size = {1440, 1060};
constexpr int first_state_column = 100;
constexpr int state_column_width = 118;
constexpr int right_of_states = 950;
constexpr uint32_t gallery_list_style = LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS;
constexpr const char* state_names[] = {
    "normal", "hover", "pressed", "checked", "checked, hover", "checked, pressed", "disabled"};

// A control that has states. It stands in the first column, and is copied into the others.
struct Exhibit {
    std::string name;
    Rect place; // In the client area, with what belongs to the control.
    Point row = place.corner();
    Point target = {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    std::function<void(bool)> check = {};
    WindowHandle to_disable = 0;
    bool keeps_value = true; // A press that ends elsewhere leaves it as it was.
};

// The parameter is the screen's density.
class Gallery : public ToolkitTest, public testing::WithParamInterface<int> {
protected:
    using Pixels = std::vector<uint32_t>;

    void SetUp() override {
        SetDensity(GetParam());
        VQK_InstallProgramIcon();
        OpenDialog(gallery_size,
                   WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX);
        MoveWindow(dialog, MakeRect({}, gallery_size));
        SetWindowText(dialog, "Controls and their states");
        for (int state = 0; state < static_cast<int>(std::size(state_names)); state++)
            AddLabel({first_state_column + state * state_column_width, 8}, state_names[state]);
        AddButtons();
        AddFields();
        AddListParts();
        AddCaptionButtons();
        AddPlainControls();
        AddRowLists({right_of_states, 8});
        AddStatics({right_of_states, 230});
        status_bar.Init(dialog, GetUIFontDesc());
        status_bar.Create(dialog);
        status_bar.SendMessage(WM_SIZE); // It finds its own place.
        SetWindowText(status_bar, "Add some photos to begin.");
        SetFocus(dialog);
        sheet = DeviceContext::CreateCompatible(gallery_size.width, gallery_size.height);
        CopyWindow(dialog, {});
    }

    // ---- Filling the dialog

    WindowHandle AddPlain(std::string_view class_name, const Rect& place,
                          std::string_view text = {}, uint32_t style = 0) {
        return AddControl(class_name, ++last_id, place, text, style);
    }
    template <class Control, class... Look>
    Control& Skin(WindowHandle plain, const Look&... look) {
        return *VQK_SkinControl<Control>(dialog, dialog, GetDlgCtrlID(plain), look...);
    }
    void AddLabel(Point corner, std::string_view text);
    Exhibit& AddRow(std::string name, Size size);
    void AddButton(std::string name, Size size, std::string_view text, uint32_t style,
                   const VQK_ButtonLook& look, const VQK_FontDesc& font = GetUIFontDesc());
    VQK_ImageCategoryList& AddCategoryList(const Rect& place);
    VQK_CheckListBox& AddCheckList(const Rect& place);
    void AddButtons();
    void AddFields();
    void AddListParts();
    void AddCaptionButtons();
    void AddPlainControls();
    void AddRowLists(Point corner);
    void AddStatics(Point corner);

    // ---- Making the picture. The dialog lies at the corner of the screen.

    void CopyWindow(WindowHandle window, Point to) {
        host.RunUntilIdle();
        sheet->IntersectClip(Moved(*GetWindowRgn(window), to));
        sheet->BitBlt(MakeRect(to, GetWindowRect(window).size()), *GetWindowDC(window), {});
        sheet->ResetClip();
    }
    Pixels Photograph(const Exhibit& exhibit, VQK_State state);
    Pixels PhotographMouse(const Exhibit& exhibit, bool checked);
    void PhotographMenu(Point to);
    void PhotographMessage(Point to);
    bool SaveSheet();

    std::deque<Exhibit> exhibits;
    uintptr_t last_id = 100;
    int row_top = 36;
    VQK_RichEditCtrl rich_edit;
    VQK_StatusBar status_bar;
    std::unique_ptr<DeviceContext> sheet;
};

void Gallery::AddLabel(Point corner, std::string_view text) {
    const Size size = GetDC(dialog)->GetTextExtentPoint32(text);
    Skin<VQK_Static>(AddPlain("Static", MakeRect(corner, size), text), GetUIFontDesc());
}

Exhibit& Gallery::AddRow(std::string name, Size size) {
    constexpr int gap = 6;
    const Rect place = MakeRect({first_state_column, row_top}, size);
    AddLabel({12, row_top + size.height / 2 - 9}, name);
    row_top = place.bottom + gap;
    return exhibits.emplace_back(Exhibit{std::move(name), place});
}

void Gallery::AddButton(std::string name, Size size, std::string_view text, uint32_t style,
                        const VQK_ButtonLook& look, const VQK_FontDesc& font) {
    Exhibit& row = AddRow(std::move(name), size);
    auto& button =
        Skin<VQK_Button>(AddPlain("Button", row.place, text, style | WS_GROUP), font, look);
    if (style != BS_PUSHBUTTON)
        row.check = [&button](bool on) { button.SetCheck(on); };
    if (!look.pictures || (*look.pictures)[VQK_DISABLED])
        row.to_disable = button;
}

void Gallery::AddButtons() {
    using namespace skins;
    static constexpr VQK_FrameIds canvas_frame = Centre(IDB_VIEW_TRACK);
    static constexpr VQK_StateIds layout_pictures = ToolPictures(IDB_LAYOUT_FOUR);
    AddButton("tab", {116, 40}, "Art", BS_AUTORADIOBUTTON,
              {&tab_frame, &art_tab_pictures, panel_colours}, GetUIBoldFontDesc());
    AddButton("narrow tab", {65, 40}, "", BS_AUTORADIOBUTTON,
              {&narrow_tab_frame, &art_tab_pictures});
    AddButton("push", {100, 24}, "Margins...", BS_PUSHBUTTON, VQK_push_button);
    AddButton("action", {86, 44}, "Add page", BS_PUSHBUTTON,
              {&action_frame, nullptr, light_colours});
    Rect& action_bar = exhibits.back().place;
    action_bar.right += 8;
    Skin<VQK_Static>(AddPlain("Static", action_bar), GetUIFontDesc(),
                     VQK_StaticLook{.frame = &canvas_frame});
    AddButton("flat", {28, 28}, "", BS_PUSHBUTTON, {&command_frame, &undo_pictures});
    AddButton("choice", {28, 28}, "", BS_AUTOCHECKBOX, {&choice_frame, &bold_pictures});
    AddButton("layout", {44, 52}, "", BS_AUTORADIOBUTTON, {&layout_choice_frame, &layout_pictures});
    AddButton("orientation", {100, 28}, "Portrait", BS_AUTORADIOBUTTON,
              {nullptr, &portrait_pictures});
    AddButton("check", {80, 24}, "Cover", BS_AUTOCHECKBOX, VQK_check_box);
    AddButton("radio", {80, 24}, "Best", BS_AUTORADIOBUTTON, VQK_radio_button);
    Exhibit& swatch = AddRow("swatch", {32, 18});
    swatch.to_disable =
        Skin<VQK_ColourButton>(AddPlain("Button", swatch.place), swatch_frame, RGB(255, 0, 0));
}

void Gallery::AddFields() {
    Exhibit& choice = AddRow("combo", {100, 24});
    auto& combo = Skin<VQK_ComboBox>(
        AddPlain("ComboBox", MakeRect(choice.row, {100, 120}), "", CBS_DROPDOWNLIST),
        GetUIFontDesc());
    combo.SetCurSel(combo.AddString("Glossy"));
    choice.to_disable = combo;

    Exhibit& number = AddRow("edit, spin", {64, 24});
    const WindowHandle edit = AddPlain("Edit", number.place);
    const WindowHandle arrows =
        AddPlain("msctls_updown32", {}, "", UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT);
    number.to_disable = Skin<VQK_Edit>(edit, GetUIFontDesc(), VQK_spin_edit);
    Skin<VQK_SpinButtonCtrl>(arrows).SetRange(1, 99);
    SetSpinPosition(arrows, 12);
    number.target = number.row + Point{56, 6};
    number.keeps_value = false;

    Exhibit& size = AddRow("slider", {62, 76});
    auto& slider = Skin<VQK_SliderCtrl>(AddPlain("msctls_trackbar32",
                                                 MakeRect(size.row + Point{8, 3}, {24, 70}), "",
                                                 TBS_VERT | TBS_NOTICKS));
    slider.SetPos(40);
    Skin<VQK_Static>(AddPlain("Static", MakeRect(size.row + Point{34, 6}, {18, 64})),
                     GetUIFontDesc(), VQK_StaticLook{.pictures = &skins::size_wedge_pictures});
    Skin<VQK_Static>(AddPlain("Static", size.place), GetUIFontDesc(),
                     VQK_StaticLook{.frame = &skins::list_frame});
    size.target = ScreenToClient(dialog, Middle(slider.thumb().GetRect()));
    size.keeps_value = false;
}

VQK_ImageCategoryList& Gallery::AddCategoryList(const Rect& place) {
    auto made = std::make_unique<VQK_ImageCategoryList>();
    VQK_ImageCategoryList& list = *made;
    list.Init(dialog, GetUIFontDesc());
    list.Create(place, dialog, ++last_id);
    CWnd::GiveToWindow(std::move(made));
    return list;
}

VQK_CheckListBox& Gallery::AddCheckList(const Rect& place) {
    auto& list =
        Skin<VQK_CheckListBox>(AddPlain("ListBox", place, "", gallery_list_style), GetUIFontDesc());
    for (int page = 0; page < 6; page++)
        list.SetCheck(list.AddString("Page " + std::to_string(page + 1)), page < 2);
    return list;
}

void Gallery::AddListParts() {
    Exhibit& header = AddRow("header", {112, 32});
    VQK_ImageCategoryList& headers = AddCategoryList(header.place);
    header.check = [&headers, category = headers.AddCategory("Flowers")](bool) {
        headers.ToggleCategory(category);
    };
    header.to_disable = headers;

    Exhibit& cell = AddRow("cell", {112, 78});
    VQK_ImageCategoryList& cells = AddCategoryList(cell.place);
    const VQK_CategoryEntry item = cells.AddItem(cells.AddCategory("Flowers"), "Rose", "", true);
    cells.SetItemImage(item, VQK_LoadJpegResource(IDB_EXPORT_WEB_ALBUM));
    cells.ToggleCategory(item.category);
    cell.target = cell.row + Point{20, 50};
    cell.check = [&cells, item](bool on) { cells.SelectItem(on ? item : VQK_CategoryEntry()); };

    Exhibit& bar = AddRow("scroll bar", {112, 70});
    bar.to_disable = AddCheckList(bar.place);
    bar.target = bar.row + Point{102, 24};
}

// These are the dialog's own.
void Gallery::AddCaptionButtons() {
    const Size button = {system_metrics.caption_width, system_metrics.caption_height};
    const int right = GetClientRect(dialog).right;
    for (const auto& [name, from_right] : {std::pair("maximise", 2), {"close", 1}}) {
        Exhibit& row = AddRow(name, button);
        row.place = MakeRect({right - from_right * button.width, -button.height}, button);
        row.target = Middle(row.place);
    }
}

// Message boxes and wizards have these, which are to look like their skinned kin.
void Gallery::AddPlainControls() {
    for (const auto& [name, style] : {std::pair("plain push", BS_PUSHBUTTON),
                                      {"plain check", BS_AUTOCHECKBOX},
                                      {"plain radio", BS_AUTORADIOBUTTON}}) {
        Exhibit& row = AddRow(name, {100, 24});
        const WindowHandle button = row.to_disable = AddPlain("Button", row.place, "Cover", style);
        VQK_ClipHook::Install(button, dialog);
        if (style != BS_PUSHBUTTON)
            row.check = [button](bool on) { SetButtonCheck(button, on); };
    }
    Exhibit& row = AddRow("plain combo", {100, 24});
    row.to_disable = AddPlain("ComboBox", MakeRect(row.row, {100, 120}), "", CBS_DROPDOWNLIST);
    VQK_ClipHook::Install(row.to_disable, dialog);
    SetComboChoice(row.to_disable, AddComboText(row.to_disable, "Glossy"));
}

void Gallery::AddRowLists(Point corner) {
    auto& themes = Skin<VQK_ListBox>(
        AddPlain("ListBox", MakeRect(corner, {230, 210}), "", gallery_list_style), GetUIFontDesc());
    for (const char* name : {"Classic", "Garden", "Seaside"}) {
        themes.AddString(name);
        themes.SetItemImage(name, VQK_LoadJpegResource(IDB_DEFAULT_PHOTO_FRAME, skins::JfifType),
                            VQK_Align::centre, VQK_Align::end);
    }
    themes.SetCurSel(0);
    AddCheckList(MakeRect(corner + Point{240, 0}, {230, 210}));
}

void Gallery::AddStatics(Point corner) {
    const auto add = [&](std::string_view class_name, Point at, Size size,
                         std::string_view text = {}, uint32_t style = 0) {
        return AddPlain(class_name, MakeRect(corner + at, size), text, style);
    };
    const VQK_FontDesc font = GetUIFontDesc();
    Skin<VQK_Edit>(add("Edit", {0, 0}, {230, 24}, "Summer by the sea"), font);
    Skin<VQK_Static>(add("Static", {0, 34}, {230, 1}), font, VQK_separator);
    Skin<VQK_Static>(add("Static", {0, 42}, {230, 24}, "Select a photo first.", SS_CENTERIMAGE),
                     font,
                     VQK_StaticLook{.pictures = &skins::select_first_pictures,
                                    .horizontal = VQK_Align::start,
                                    .vertical = VQK_Align::centre});
    const WindowHandle progress = add("msctls_progress32", {0, 76}, {230, 24});
    VQK_ClipHook::Install(progress, dialog);
    SetProgress(progress, 40);
    rich_edit.Init(dialog);
    rich_edit.SubclassWindow(
        add("RichEdit20A", {240, 0}, {230, 100}, "The first warm day", ES_MULTILINE | WS_BORDER));
    Skin<VQK_JpegStatic>(add("Static", {0, 112}, {470, 256}), &skins::list_frame)
        .ShowJpeg(VQK_LoadJpegResource(IDB_SPLASH, skins::JfifType), true);
}

// Copies an exhibit into the sheet's column for a state.
Gallery::Pixels Gallery::Photograph(const Exhibit& exhibit, VQK_State state) {
    host.RunUntilIdle();
    const Rect place = ClientToScreen(dialog, exhibit.place);
    const Point to = ClientToScreen(dialog, exhibit.row) + Point{state * state_column_width, 0};
    sheet->BitBlt(MakeRect(to, place.size()), *GetWindowDC(dialog), place.corner());
    Pixels pixels;
    for (int y = place.top; y < place.bottom; y++)
        for (int x = place.left; x < place.right; x++)
            pixels.push_back(host.Pixel(dialog, {x, y}));
    return pixels;
}

// The mouse must show on what is not checked, and leave no trace when it has gone.
Gallery::Pixels Gallery::PhotographMouse(const Exhibit& exhibit, bool checked) {
    const Point away = {20, 50};
    const Pixels resting = Photograph(exhibit, VQK_Checked(VQK_NORMAL, checked));
    host.MovePointer(ClientToScreen(dialog, exhibit.target));
    const Pixels hovered = Photograph(exhibit, VQK_Checked(VQK_HOVER, checked));
    host.Press();
    const Pixels pressed = Photograph(exhibit, VQK_Checked(VQK_PRESSED, checked));
    if (exhibit.keeps_value)
        host.MovePointer(away);
    host.Release();
    host.Click(away); // This closes a list.
    host.RunUntilIdle();
    SetFocus(dialog);
    EXPECT_TRUE(checked || resting != pressed);
    if (exhibit.keeps_value) {
        EXPECT_TRUE(checked || resting != hovered);
        EXPECT_TRUE(resting == Photograph(exhibit, VQK_Checked(VQK_NORMAL, checked)));
    }
    return resting;
}

void Gallery::PhotographMenu(Point to) {
    const MenuHandle menu = CreatePopupMenu();
    AppendMenu(menu, 0, 1, "Undo    \tCtrl+Z");
    AppendMenu(menu, MF_GRAYED, 2, "Redo    \tCtrl+Shift+Z");
    AppendMenu(menu, MF_SEPARATOR, 0);
    AppendMenu(menu, MF_CHECKED, 3, "Front cover");
    AppendMenu(menu, MF_POPUP, CreatePopupMenu(), "Columns");
    host.Then([&] { host.Key(VK_DOWN); });
    host.Then([&] {
        CopyWindow(EnumWindows().front(), to);
        host.Key(VK_ESCAPE);
    });
    TrackPopupMenu(menu, {20, 50}, dialog);
    DestroyMenu(menu);
}

void Gallery::PhotographMessage(Point to) {
    host.Then([&] {
        CopyWindow(GetActiveWindow(), to);
        host.Key(VK_ESCAPE);
    });
    MessageBox(dialog, "Save the changes to “Summer”?", "Albumist",
               MB_YESNOCANCEL | MB_ICONQUESTION);
}

// The sheet is laid over the dialog, which the host can save.
bool Gallery::SaveSheet() {
    host.RunUntilIdle();
    GetWindowDC(dialog)->BitBlt(MakeRect({}, gallery_size), *sheet, {});
    const std::string folder(PathRemoveFileSpec(GetModuleFileName()));
    const std::string name = "gallery_" + std::to_string(GetParam()) + ".png";
    return host.SavePicture(SystemPath(PathAppend(folder, name)), dialog);
}

TEST_P(Gallery, EveryControlInEveryState) {
    for (const Exhibit& exhibit : exhibits) {
        SCOPED_TRACE(exhibit.name);
        const Pixels normal = PhotographMouse(exhibit, false);
        if (exhibit.check) {
            exhibit.check(true);
            EXPECT_TRUE(PhotographMouse(exhibit, true) != normal);
            exhibit.check(false);
        }
        if (exhibit.to_disable) {
            EnableWindow(exhibit.to_disable, false);
            EXPECT_TRUE(Photograph(exhibit, VQK_DISABLED) != normal);
        }
    }
    PhotographMenu({right_of_states, 660});
    PhotographMessage({right_of_states, 810});
    EXPECT_TRUE(SaveSheet());
}

INSTANTIATE_TEST_SUITE_P(, Gallery, testing::Values(1, 2));

} // namespace
