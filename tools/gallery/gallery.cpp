#include "tools/gallery/gallery.h"

#include "albumist/toolkit/check_list_box.h"
#include "albumist/toolkit/colour_button.h"
#include "albumist/toolkit/combo_box.h"
#include "albumist/toolkit/edit.h"
#include "albumist/toolkit/image_category_list.h"
#include "albumist/toolkit/jpeg_pictures.h"
#include "albumist/toolkit/jpeg_static.h"
#include "albumist/toolkit/list_box.h"
#include "albumist/toolkit/slider.h"
#include "albumist/toolkit/spin_button.h"
#include "albumist/toolkit/static.h"

using namespace platform;

namespace {

constexpr Size gallery_size = {1200, 860};
constexpr int first_column = 100;
constexpr uint32_t list_style = LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | WS_TABSTOP;

constexpr const char* state_names[] = {
    "normal", "hover", "pressed", "checked", "checked, hover", "checked, pressed", "disabled"};

constexpr VQK_FrameIds canvas_frame = skins::Centre(IDB_VIEW_TRACK);
constexpr VQK_StateIds layout_pictures = skins::ToolPictures(IDB_LAYOUT_FOUR);

} // namespace

void Gallery::Open() {
    DialogTemplate empty;
    empty.caption = "Controls and their states";
    empty.style =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
    CreateIndirect(empty);
    MoveWindow(window(), MakeRect({20, 20}, gallery_size));
    for (int state = 0; state < static_cast<int>(std::size(state_names)); state++)
        AddLabel({first_column + state * column_width, 8}, state_names[state]);
    AddButtons();
    AddFields();
    AddRowLists({12, 570});
    AddOthers({500, 570});
    AddCategoryList({940, 8});
    status_bar_.Init(*this, GetUIFontDesc());
    status_bar_.Create(window());
    SetWindowText(status_bar_, "Add some photos to begin.");
    ShowWindow(window(), SW_SHOW);
}

void Gallery::LayoutControls() {
    status_bar_.SendMessage(WM_SIZE); // It finds its own place.
}

bool Gallery::HandleCommand(WParam wparam, LParam lparam) {
    const bool from_list = category_list_ && static_cast<WindowHandle>(lparam) == *category_list_;
    if (!from_list || HighWord(wparam) != VQK_IMAGES_MISSING)
        return VQK_Dialog::HandleCommand(wparam, lparam);
    int picture = IDB_EXPORT_WEB_ALBUM;
    for (const VQK_CategoryEntry entry : category_list_->GetMissingImages())
        category_list_->SetItemImage(entry, VQK_LoadJpegResource(picture++));
    return true;
}

uintptr_t Gallery::AddPlain(std::string_view class_name, const Rect& place, std::string_view text,
                            uint32_t style) {
    CreateWindow({.class_name = class_name,
                  .text = text,
                  .style = WS_CHILD | WS_VISIBLE | style,
                  .x = place.left,
                  .y = place.top,
                  .width = place.width(),
                  .height = place.height(),
                  .parent = window(),
                  .id = ++last_id_});
    return last_id_;
}

void Gallery::AddLabel(Point corner, std::string_view text) {
    const Size size = GetDC(window())->GetTextExtentPoint32(text);
    VQK_SkinControl<VQK_Static>(*this, window(), AddPlain("Static", MakeRect(corner, size), text),
                                GetUIFontDesc());
}

// ---- The column of controls with states

Rect Gallery::NextRow(std::string_view name, Size size) {
    constexpr int gap = 8;
    const Rect place = MakeRect({first_column, row_top_}, size);
    AddLabel({12, row_top_ + size.height / 2 - 9}, name);
    row_top_ = place.bottom + gap;
    exhibits_.push_back({std::string(name), 0, place});
    return place;
}

void Gallery::AddButton(std::string_view name, Size size, std::string_view text, uint32_t style,
                        const VQK_ButtonLook& look, bool bold) {
    const uintptr_t id =
        AddPlain("Button", NextRow(name, size), text, style | WS_TABSTOP | WS_GROUP);
    Exhibit& exhibit = exhibits_.back();
    exhibit.control = *VQK_SkinControl<VQK_Button>(
        *this, window(), id, bold ? GetUIBoldFontDesc() : GetUIFontDesc(), look);
    exhibit.can_check = style != BS_PUSHBUTTON;
    exhibit.can_disable = !look.pictures || (*look.pictures)[VQK_DISABLED];
}

void Gallery::AddButtons() {
    using namespace skins;
    AddButton("tab", {116, 40}, "Art", BS_AUTORADIOBUTTON,
              {&tab_frame, &art_tab_pictures, panel_colours}, true);
    AddButton("narrow tab", {65, 40}, "", BS_AUTORADIOBUTTON,
              {&narrow_tab_frame, &art_tab_pictures});
    AddButton("push", {100, 24}, "Margins...", BS_PUSHBUTTON, VQK_push_button);
    AddButton("action", {86, 44}, "Add page", BS_PUSHBUTTON,
              {&action_frame, nullptr, light_colours});
    const uintptr_t action_bar = AddPlain("Static", Inflate(exhibits_.back().place, 8, 0));
    VQK_SkinControl<VQK_Static>(*this, window(), action_bar, GetUIFontDesc(),
                                VQK_StaticLook{.frame = &canvas_frame});
    exhibits_.back().place = Inflate(exhibits_.back().place, 8, 0);
    AddButton("flat", {28, 28}, "", BS_PUSHBUTTON, {&command_frame, &undo_pictures});
    AddButton("choice", {28, 28}, "", BS_AUTOCHECKBOX, {&choice_frame, &bold_pictures});
    AddButton("layout", {44, 52}, "", BS_AUTORADIOBUTTON, {&layout_choice_frame, &layout_pictures});
    AddButton("orientation", {100, 28}, "Portrait", BS_AUTORADIOBUTTON,
              {nullptr, &portrait_pictures});
    AddButton("check", {80, 24}, "Cover", BS_AUTOCHECKBOX, VQK_check_box);
    AddButton("radio", {80, 24}, "Best", BS_AUTORADIOBUTTON, VQK_radio_button);
    const uintptr_t swatch = AddPlain("Button", NextRow("swatch", {32, 18}));
    exhibits_.back().control =
        *VQK_SkinControl<VQK_ColourButton>(*this, window(), swatch, swatch_frame, RGB(255, 0, 0));
}

void Gallery::AddFields() {
    Rect place = NextRow("combo", {100, 24});
    place.bottom += 120;
    auto* combo = VQK_SkinControl<VQK_ComboBox>(
        *this, window(),
        AddPlain("ComboBox", place, "", CBS_DROPDOWNLIST | CBS_OWNERDRAWVARIABLE | CBS_HASSTRINGS),
        GetUIFontDesc());
    for (const char* paper : {"Glossy", "Matte", "Plain", "Satin", "Canvas", "Card", "Linen"})
        combo->AddString(paper);
    combo->SetCurSel(0);
    exhibits_.back().control = *combo;

    const uintptr_t number = AddPlain("Edit", NextRow("edit, spin", {64, 24}), "", WS_TABSTOP);
    const uintptr_t arrows =
        AddPlain("msctls_updown32", {}, "",
                 UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS);
    VQK_SkinControl<VQK_Edit>(*this, window(), number, GetUIFontDesc(), VQK_spin_edit);
    auto* spin = VQK_SkinControl<VQK_SpinButtonCtrl>(*this, window(), arrows);
    spin->SendMessage(UDM_SETRANGE32, 1, 99);
    spin->SendMessage(UDM_SETPOS, 0, 12);
    exhibits_.back().control = *spin;
    exhibits_.back().can_disable = false;
}

// ---- Lists and the rest

void Gallery::AddRowLists(Point corner) {
    auto* themes = VQK_SkinControl<VQK_ListBox>(
        *this, window(), AddPlain("ListBox", MakeRect(corner, {230, 210}), "", list_style),
        GetUIFontDesc());
    for (const char* name : {"Classic", "Garden", "Seaside", "Winter", "Party"}) {
        themes->AddString(name);
        themes->SetItemImage(name, VQK_LoadJpegResource(IDB_DEFAULT_PHOTO_FRAME, skins::JfifType),
                             VQK_Align::centre, VQK_Align::end);
    }
    themes->SetCurSel(0);

    for (const bool enabled : {true, false}) {
        const Rect place =
            MakeRect(corner + Point{244, enabled ? 0 : 140}, {230, enabled ? 130 : 70});
        auto* pages = VQK_SkinControl<VQK_CheckListBox>(
            *this, window(), AddPlain("ListBox", place, "", list_style), GetUIFontDesc());
        for (int page = 0; page < 12; page++)
            pages->SetCheck(pages->AddString("Page " + std::to_string(page + 1)), page < 3);
        EnableWindow(*pages, enabled);
    }
}

void Gallery::AddCategoryList(Point corner) {
    auto list = std::make_unique<VQK_ImageCategoryList>();
    category_list_ = list.get();
    list->Init(*this, GetUIFontDesc());
    list->Create(MakeRect(corner, {240, 300}), window(), ++last_id_);
    GiveToWindow(std::move(list));
    for (const char* name : {"Classic", "Flowers", "Seasons", "Travel"}) {
        VQK_ImageCategory* category = category_list_->AddCategory(name);
        for (const std::string item : {" 1", " 2", " 3", " 4"})
            category_list_->AddItem(category, item, name + item, item == " 4");
    }
    category_list_->SelectItem(category_list_->FindItemByData("Classic 1"));
}

void Gallery::AddOthers(Point corner) {
    const auto at = [&](int x, int y, Size size) { return MakeRect(corner + Point{x, y}, size); };
    const auto add_static = [&](const Rect& place, std::string_view text,
                                const VQK_StaticLook& look) {
        VQK_SkinControl<VQK_Static>(*this, window(),
                                    AddPlain("Static", place, text, SS_CENTERIMAGE),
                                    GetUIFontDesc(), look);
    };
    VQK_SkinControl<VQK_Edit>(
        *this, window(), AddPlain("Edit", at(0, 0, {200, 24}), "Summer by the sea", WS_TABSTOP),
        GetUIFontDesc());
    VQK_SkinControl<VQK_Edit>(*this, window(),
                              AddPlain("Edit", at(0, 32, {64, 24}), "150", WS_DISABLED),
                              GetUIFontDesc());
    add_static(at(0, 66, {200, 1}), "", VQK_separator);
    add_static(at(0, 74, {200, 24}), "Select a photo first.",
               {.pictures = &skins::select_first_pictures,
                .horizontal = VQK_Align::start,
                .vertical = VQK_Align::centre});

    rich_edit_.Init(*this);
    rich_edit_.SubclassDlgItem(AddPlain("RichEdit20A", at(0, 110, {200, 100}), "The first warm day",
                                        ES_MULTILINE | WS_BORDER),
                               window());

    VQK_SkinControl<VQK_SliderCtrl>(
        *this, window(),
        AddPlain("msctls_trackbar32", at(226, 6, {24, 76}), "", TBS_VERT | TBS_NOTICKS))
        ->SendMessage(TBM_SETPOS, 1, 40);
    add_static(at(252, 12, {18, 64}), "", {.pictures = &skins::size_wedge_pictures});
    add_static(at(218, 0, {62, 88}), "", {.frame = &skins::list_frame});

    auto* splash = VQK_SkinControl<VQK_JpegStatic>(
        *this, window(), AddPlain("Static", at(296, 0, {384, 210})), &skins::list_frame);
    splash->ShowJpeg(VQK_LoadJpegResource(IDB_SPLASH, skins::JfifType), true);
}
