// The controls of the dialog that edits artwork, and their places. It stands at the left of the
// main window, over the side panel, so that the page shows each change beside it.

#include "albumist/artwork/dialogs/setting_controls.h"
#include "albumist/artwork/dialogs/setting_dialog.h"
#include "albumist/artwork/dialogs/window_delegate.h"
#include "albumist/skins/effect_dialogs.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/controls/image_button.h"
#include "albumist/toolkit/controls/slider.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/statics/preview_static.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;
using namespace setting_controls;

namespace {

constexpr int side = 12; // The margin at the left and at the right.

struct KindTexts {
    unsigned caption;
    unsigned colour_heading;
};
// By the kind of artwork.
constexpr KindTexts kind_texts[] = {{IDS_EDIT_BORDER_EFFECT, IDS_BORDER_COLOUR},
                                    {IDS_EDIT_FRAME_EFFECT, IDS_FRAME_COLOUR},
                                    {IDS_EDIT_FRAME_EFFECT, IDS_FRAME_COLOUR},
                                    {IDS_EDIT_CLIP_ART_EFFECT, IDS_CLIP_ART_COLOUR}};
static_assert(std::size(kind_texts) == static_cast<size_t>(ArtKind::count));

constexpr VQK_ButtonLook slot_look = {.frame = &skins::picture_choice_frame,
                                      .pictures = &skins::tilt_mark_pictures,
                                      .horizontal = VQK_Align::centre,
                                      .hint = {skins::particle_slot_size, 1}};
constexpr VQK_ButtonLook menu_button_look = {.frame = &skins::push_button_frame,
                                             .pictures = &skins::menu_button_pictures,
                                             .colours = skins::panel_colours,
                                             .horizontal = VQK_Align::end,
                                             .marked = VQK_CHECKED};
constexpr VQK_ButtonLook tilt_look = {.frame = &skins::push_button_frame,
                                      .pictures = &skins::tilt_pictures,
                                      .horizontal = VQK_Align::centre,
                                      .marked = VQK_CHECKED};
constexpr VQK_StaticLook particles_icon_look = {.pictures = &skins::particles_pictures,
                                                .horizontal = VQK_Align::centre,
                                                .vertical = VQK_Align::centre};

// A control of the dialog in a row or a column; the id 0 is a gap.
struct Cell {
    unsigned id;
    CL_Margins margins = {};
    int weight = 0;
};

class SettingLayout {
public:
    explicit SettingLayout(WindowHandle dialog) : dialog_(dialog) {}

    void AddPreviewGroup(CL_Container& root, bool with_colours) const {
        CL_Container& group = root.AddContainer(CL_Kind::row);
        Add(group, {{IDC_EFFECT_PREVIEW, {side, 12, side, 12}, with_colours ? 0 : 1}});
        if (!with_colours)
            return;
        CL_Container& column = group.AddContainer(CL_Kind::column, 0, {.right = side}, 1);
        Add(column, {{IDC_ARTWORK_COLOUR_HEADING, {.top = 12, .bottom = 3}}});
        CL_Container& colours = column.AddContainer(CL_Kind::row);
        CL_Container& grid = colours.AddContainer(CL_Kind::grid, 0, {}, 1);
        constexpr CL_Margins gap = {.right = 3, .bottom = 3};
        AddRow(grid, {{IDC_ARTWORK_COLOUR_1, gap, 1}, {IDC_ARTWORK_COLOUR_2, gap, 1}}, 1);
        AddRow(grid, {{IDC_ARTWORK_COLOUR_3, gap, 1}, {IDC_ARTWORK_COLOUR_4, gap, 1}}, 1);
        Add(colours, {{IDC_ARTWORK_COLOUR, {.bottom = 3}}});
        Add(column,
            {{IDC_MORE_ARTWORK_COLOURS, {.bottom = 3}}, {IDC_ARTWORK_COLOUR_LINE, {.top = 12}}});
    }

    void AddParticleGroup(CL_Container& root) const {
        AddRow(root, {{IDC_PARTICLES_ICON, {side, 0, 3, 0}}, {IDC_PARTICLES_HEADING}});
        Add(root, {{IDC_PARTICLES_HINT, {side, 0, side, 6}}});
        constexpr CL_Margins gap = {.right = 8, .bottom = 6};
        AddRow(root, {{0, {.left = side}},
                      {IDC_SLOT_1, gap},
                      {IDC_SLOT_2, gap},
                      {IDC_SLOT_3, gap},
                      {IDC_SLOT_4, gap}});
        AddRow(root, {{IDC_REPLACE_PARTICLE, {side, 0, 3, 12}},
                      {IDC_REMOVE_PARTICLE, {0, 0, 3, 12}},
                      {IDC_REMOVE_ALL_PARTICLES, {0, 0, 8, 12}},
                      {IDC_TILT_PARTICLE, {0, 0, side, 12}}});
    }

    void AddParticleColourGroup(CL_Container& root) const {
        Add(root, {{IDC_PARTICLE_COLOUR_HEADING, {side, 0, 0, 3}}});
        CL_Container& group = root.AddContainer(CL_Kind::row, 0, {side, 0, side, 12});
        CL_Container& choices = group.AddContainer(CL_Kind::column, 0, {}, 1);
        CL_Container& swatches = choices.AddContainer(CL_Kind::row, 0, {}, 1);
        for (const unsigned id : particle_colours.swatches)
            Add(swatches, {{id, {.right = 3, .bottom = 6}, 1}});
        AddRow(choices, {{IDC_MORE_PARTICLE_COLOURS}});
        Add(group, {{IDC_PARTICLE_COLOUR}});
        Add(root, {{IDC_PARTICLE_COLOUR_LINE, {side, 0, side, 8}}});
    }

    void AddPlacementGroup(CL_Container& root) const {
        Add(root, {{IDC_PLACEMENT_HEADING, {side, 0, 0, 6}}});
        CL_Container& grid = root.AddContainer(CL_Kind::grid, 0, {side, 0, side, 0});
        for (const auto& [label, control, field] : placement_rows)
            AddRow(grid, {{label, {.right = 8, .bottom = 6}},
                          {control, {.right = 6, .bottom = 6}, 1},
                          {field, {.bottom = 6}}});
        AddRow(root, {{IDC_RESTORE_PLACEMENT, {side, 0, 0, 12}}});
        Add(root, {{IDC_PLACEMENT_LINE, {side, 0, side, 8}}});
    }

private:
    void Add(CL_Container& container, std::initializer_list<Cell> cells) const {
        for (const Cell& cell : cells)
            container.AddControl(cell.id ? GetDlgItem(dialog_, cell.id) : 0, cell.margins,
                                 cell.weight);
    }
    void AddRow(CL_Container& container, std::initializer_list<Cell> cells, int weight = 0) const {
        Add(container.AddContainer(CL_Kind::row, 0, {}, weight), cells);
    }

    WindowHandle dialog_;
};

// With the smaller one the whole dialog still fits a screen that is 600 high.
Size PreviewSize(WindowHandle dialog) {
    constexpr int roomy_screen = 660;
    const bool has_room = GetWorkArea(GetWindowRect(GetOwner(dialog))).height() >= roomy_screen;
    return has_room ? Size{150, 150} : Size{100, 100};
}

void MoveToLeftOfOwner(WindowHandle dialog) {
    constexpr int distance = 10;
    const Rect owner = GetWindowRect(GetOwner(dialog));
    const Rect area = GetWorkArea(owner);
    const Rect now = GetWindowRect(dialog);
    const int left = std::max(area.left, std::min(owner.left + distance, area.right - now.width()));
    MoveWindow(dialog, MakeRect({left, now.top}, now.size()));
}

} // namespace

void PAR_SettingDialog::SkinControls() {
    const KindTexts& texts = kind_texts[static_cast<size_t>(delegate_.artwork().kind)];
    platform::SetWindowText(window(), LoadText(texts.caption));
    SetDlgItemText(window(), IDC_ARTWORK_COLOUR_HEADING, LoadText(texts.colour_heading));
    SkinButtonRow();
    preview_ = VQK_SkinControl<VQK_PreviewStatic>(*this, window(), IDC_EFFECT_PREVIEW, nullptr,
                                                  VQK_SizeHint{PreviewSize(window())});
    artwork_colours_.Skin(*this, window());
    for (const unsigned id :
         {IDC_ARTWORK_COLOUR_LINE, IDC_PARTICLE_COLOUR_LINE, IDC_PLACEMENT_LINE})
        VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIFontDesc(), VQK_separator);
    if (!delegate_.artwork().IsRecolourable())
        ShowWindow(Item(IDC_ARTWORK_COLOUR_LINE), SW_HIDE);
    SkinParticleGroup();
    particle_colours_.Skin(*this, window());
    SkinPlacementGroup();
    EnableToolTips();
    if (HasParticleLayer())
        return;
    // The template has the controls of the three groups one after the other.
    const std::vector<WindowHandle> controls = GetChildren(window());
    const auto first = std::ranges::find(controls, Item(IDC_PARTICLES_ICON));
    for (const WindowHandle control : std::span(first, std::ranges::find(controls, Item(IDOK)))) {
        EnableWindow(control, false);
        ShowWindow(control, SW_HIDE);
    }
}

void PAR_SettingDialog::SkinParticleGroup() {
    const VQK_FontDesc font = GetUIFontDesc();
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_PARTICLES_ICON, font, particles_icon_look);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_PARTICLES_HEADING, GetUIBoldFontDesc());
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_PARTICLES_HINT, font);
    for (size_t slot = 0; slot < most_slots; slot++)
        slot_buttons_[slot] =
            VQK_SkinControl<VQK_ImageButton>(*this, window(), IDC_SLOT_1 + slot, font, slot_look);
    VQK_SkinControl<VQK_Button>(*this, window(), IDC_REPLACE_PARTICLE, font, menu_button_look);
    for (const unsigned id : {IDC_REMOVE_PARTICLE, IDC_REMOVE_ALL_PARTICLES})
        VQK_SkinControl<VQK_Button>(*this, window(), id, font, VQK_push_button);
    VQK_SkinControl<VQK_Button>(*this, window(), IDC_TILT_PARTICLE, font, tilt_look);
    // It is measured with the longer of its two texts.
    const std::string replace = LoadText(IDS_REPLACE_PARTICLE);
    const std::string add = LoadText(IDS_ADD_PARTICLE);
    SetDlgItemText(window(), IDC_REPLACE_PARTICLE, replace.size() > add.size() ? replace : add);
}

void PAR_SettingDialog::SkinPlacementGroup() {
    constexpr int most_digits = 3;
    const VQK_FontDesc font = GetUIFontDesc();
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_PLACEMENT_HEADING, GetUIBoldFontDesc());
    for (const PlacementRow& row : placement_rows) {
        VQK_SkinControl<VQK_Static>(*this, window(), row.label, font);
        VQK_SkinControl<VQK_Edit>(*this, window(), row.field, font);
        LimitField(Item(row.field), most_digits);
    }
    for (const PlacementRow& row : slider_rows) {
        VQK_SkinControl<VQK_SliderCtrl>(*this, window(), row.control, skins::lying_thumb_pictures,
                                        skins::lying_channel_frame)
            ->SetRange(0, full_percent);
    }
    VQK_SkinControl<VQK_ComboBox>(*this, window(), IDC_PARTICLE_BIAS, font);
    VQK_SkinControl<VQK_Button>(*this, window(), IDC_RESTORE_PLACEMENT, font, VQK_push_button);
}

void PAR_SettingDialog::PlaceControls() {
    const SettingLayout layout(window());
    CL_Container root(CL_Kind::column, window());
    layout.AddPreviewGroup(root, delegate_.artwork().IsRecolourable());
    if (HasParticleLayer()) {
        layout.AddParticleGroup(root);
        layout.AddParticleColourGroup(root);
        layout.AddPlacementGroup(root);
    }
    AddButtonRow(root, {side, 0, side, 8});
    CL_FitAndCentreDialog(root, window());
    MoveToLeftOfOwner(window());
}

unsigned PAR_SettingDialog::TipOf(unsigned control) const {
    constexpr std::pair<unsigned, unsigned> tips[] = {
        {IDC_TILT_PARTICLE, IDS_TILT_TIP},
        {IDC_PARTICLE_ANGLE, IDS_ANGLE_TIP},
        {IDC_PARTICLE_STRENGTH_SLIDER, IDS_DIFFERENCE_TIP},
        {IDC_PARTICLE_STRENGTH, IDS_DIFFERENCE_TIP}};
    for (const auto& [id, text] : tips)
        if (control == id)
            return text;
    for (const PAR_ColourControls& colours : {artwork_colours, particle_colours}) {
        if (control == colours.chosen)
            return IDS_COLOUR_NOW_TIP;
        if (std::ranges::count(colours.swatches, control))
            return IDS_USE_COLOUR_TIP;
    }
    if (control < IDC_SLOT_1 || control > IDC_SLOT_4 || !HasParticleLayer())
        return 0;
    const size_t slot = control - IDC_SLOT_1;
    const bool has_picture = slot < Slots().size() && Slots()[slot].HasFile();
    return has_picture ? IDS_CHANGE_PICTURE_TIP : IDS_ADD_PICTURE_TIP;
}

void PAR_SettingDialog::OnToolTipText(NotifyHeader& header) {
    if (const unsigned text = TipOf(static_cast<unsigned>(GetDlgCtrlID(header.id))))
        static_cast<ToolTipText&>(header).text = LoadText(text);
}
