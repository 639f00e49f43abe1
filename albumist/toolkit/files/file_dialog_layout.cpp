// The controls of the file dialog and their places.

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/files/file_dialog.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;

namespace {

constexpr CL_Margins file_dialog_margins = {15, 15, 15, 10};
constexpr CL_Margins after_neighbour = {.left = 4};
constexpr CL_Margins below_neighbour = {.top = 10};
constexpr int splitter_width = 5;
constexpr int narrowest_tree = 130;
constexpr int narrowest_list = 130;

// It is disabled, since it only shows a name; that is to be read all the same.
constexpr VQK_ButtonLook folder_name_look = {
    .frame = &skins::push_frame, .colours = {black, black, black, black, black, black, skins::ink}};

constexpr VQK_ButtonLook IconButtonLook(const VQK_StateIds& pictures) {
    return {.frame = &skins::push_button_frame,
            .pictures = &pictures,
            .horizontal = VQK_Align::centre,
            .marked = VQK_CHECKED};
}

// No larger than the screen leaves room for.
Size FittingSize(const Rect& place) {
    const Rect area = GetWorkArea(place);
    return {std::min(place.width(), area.width()), std::min(place.height(), area.height())};
}

// In the order of their commands.
constexpr const VQK_StateIds* view_pictures[] = {
    &skins::files_details_pictures, &skins::files_small_pictures, &skins::files_medium_pictures,
    &skins::files_large_pictures};
static_assert(std::size(view_pictures) == ID_FILES_LARGE - ID_FILES_DETAILS + 1);

CL_Container& AppendContainer(FD_LayoutElements& elements, CL_Kind kind, CL_Margins margins = {},
                              int weight = 0) {
    elements.push_back(std::make_unique<CL_Container>(kind, 0, margins, weight));
    return static_cast<CL_Container&>(*elements.back());
}

// Half way up the field beside it.
void AddFieldLabel(CL_Container& labels, WindowHandle label) {
    CL_Container& cell = labels.AddContainer(CL_Kind::column);
    cell.AddControl(0, {}, 1);
    cell.AddControl(label, {.right = 6});
    cell.AddControl(0, {}, 1);
}

} // namespace

std::map<std::string, FD_DialogPlacement>& FD_GetPlacements() {
    static std::map<std::string, FD_DialogPlacement> placements;
    return placements;
}

WindowHandle FD_FileDialog::Control(uintptr_t id) const {
    return GetDlgItem(window(), id);
}

// ---- Making the controls

bool FD_FileDialog::BuildChildren() {
    const FontHandle font = VQK_CreateFont(GetUIFontDesc());
    list_.SubclassDlgItem(IDC_FILES_LIST, window());
    list_.InitColumns();
    ModifyStyle(list_, LVS_SINGLESEL, HasFlag(FD_SEVERAL_FILES) ? 0 : LVS_SINGLESEL);
    tree_.Attach(window(), IDC_FILES_TREE);
    tree_.Rebuild();
    for (const WindowHandle pane : {list_.window(), tree_.window()}) {
        SetControlFont(pane, font);
        VQK_ClipHook::Install(pane, *this);
    }
    splitter_.Create(window(), false, {0, 0, splitter_width, 0}, IDC_FILES_SPLITTER);
    SetDlgItemText(window(), IDOK, LoadText(params_.open ? IDS_FILES_OPEN : IDS_FILES_SAVE));
    SkinControls();
    FillFileTypes();
    completion_.Attach(Control(IDC_FILES_NAME));
    EnableToolTips();
    return true;
}

void FD_FileDialog::SkinControls() {
    const VQK_FontDesc font = GetUIFontDesc();
    const auto skin_button = [&](uintptr_t id, const VQK_ButtonLook& look) {
        return VQK_SkinControl<VQK_Button>(*this, window(), id, font, look);
    };
    skin_button(IDC_FILES_FOLDER, folder_name_look);
    skin_button(IDC_FILES_BACK, IconButtonLook(skins::folder_back_pictures));
    skin_button(IDC_FILES_UP, IconButtonLook(skins::folder_up_pictures));
    view_button_ = skin_button(IDC_FILES_VIEW, IconButtonLook(skins::files_details_pictures));
    for (const DialogButton id : {IDOK, IDCANCEL, IDHELP})
        skin_button(id, VQK_push_button);
    for (const unsigned id : {IDC_FILES_FOLDER_LABEL, IDC_FILES_NAME_LABEL, IDC_FILES_TYPE_LABEL})
        VQK_SkinControl<VQK_Static>(*this, window(), id, font);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_FILES_LINE, font, VQK_separator);
    VQK_SkinControl<VQK_Edit>(*this, window(), IDC_FILES_NAME, font);
    VQK_SkinControl<VQK_ComboBox>(*this, window(), IDC_FILES_TYPE, font);
}

void FD_FileDialog::FillFileTypes() {
    const WindowHandle types = Control(IDC_FILES_TYPE);
    const std::vector<std::string> parts = params_.SplitFilter();
    filter_patterns_.clear();
    for (size_t i = 0; i + 1 < parts.size(); i += 2) {
        AddComboText(types, parts[i]);
        filter_patterns_.push_back(parts[i + 1]);
    }
    const int index = params_.filter_index;
    SetComboChoice(types, index >= 0 && index < std::ssize(filter_patterns_) ? index : 0);
    OnFileTypeChanged();
}

std::string FD_FileDialog::TipOf(unsigned control) const {
    constexpr std::pair<unsigned, unsigned> tips[] = {{IDC_FILES_BACK, IDS_FILES_BACK_TIP},
                                                      {IDC_FILES_UP, IDS_FILES_UP_TIP},
                                                      {IDC_FILES_VIEW, IDS_FILES_VIEW_TIP}};
    for (const auto& [id, text] : tips)
        if (control == id)
            return LoadText(text);
    return {};
}

void FD_FileDialog::OnToolTipText(NotifyHeader& header) {
    static_cast<ToolTipText&>(header).text = TipOf(static_cast<unsigned>(GetDlgCtrlID(header.id)));
}

// ---- Places

void FD_FileDialog::AddLayoutElements(FD_LayoutElements& elements) {
    CL_Container& folder = AppendContainer(elements, CL_Kind::row);
    AddFieldLabel(folder, Control(IDC_FILES_FOLDER_LABEL));
    folder.AddControl(Control(IDC_FILES_FOLDER), after_neighbour, 1);
    for (const unsigned id : {IDC_FILES_BACK, IDC_FILES_UP, IDC_FILES_VIEW})
        folder.AddControl(Control(id), after_neighbour);

    CL_Container& panes = AppendContainer(elements, CL_Kind::row, below_neighbour, 1);
    panes.AddControl(tree_);
    panes.AddControl(splitter_);
    panes.AddControl(list_, {}, 1);

    constexpr CL_Margins between_fields = {.top = 6};
    CL_Container& grid = AppendContainer(elements, CL_Kind::grid, below_neighbour);
    CL_Container& labels = grid.AddContainer(CL_Kind::column);
    AddFieldLabel(labels, Control(IDC_FILES_NAME_LABEL));
    labels.AddControl(0, between_fields);
    AddFieldLabel(labels, Control(IDC_FILES_TYPE_LABEL));
    CL_Container& fields = grid.AddContainer(CL_Kind::column, 0, {}, 1);
    fields.AddControl(Control(IDC_FILES_NAME));
    fields.AddControl(0, between_fields);
    fields.AddControl(Control(IDC_FILES_TYPE));

    CL_Container& foot = AppendContainer(elements, CL_Kind::column);
    foot.AddContainer(CL_Kind::row, 0, {.top = 12, .bottom = 10})
        .AddControl(Control(IDC_FILES_LINE), {}, 1);
    CL_Container& buttons = foot.AddContainer(CL_Kind::row);
    buttons.AddControl(0, {}, 1);
    buttons.AddControl(Control(IDOK));
    buttons.AddControl(Control(IDCANCEL), after_neighbour);
    buttons.AddControl(Control(IDHELP), after_neighbour);
}

void FD_FileDialog::LayoutControls() {
    const VQK_RedrawLock lock(*this);
    FD_LayoutElements elements;
    AddLayoutElements(elements);
    CL_Container root(CL_Kind::column);
    CL_Container& content = root.AddContainer(CL_Kind::column, 0, file_dialog_margins, 1);
    for (std::unique_ptr<CL_Element>& element : elements)
        content.AddElement(std::move(element));
    const Rect client = GetClientRect(window());
    root.Measure();
    root.Arrange(client.size());
    root.Place(client);
    UpdateOutputArea();
}

Rect FD_FileDialog::GetContentRect() const {
    return file_dialog_margins.Inside(ClientToScreen(window(), GetClientRect(window())));
}

void FD_FileDialog::OnSize(uint32_t kind, int width, int height) {
    VQK_Dialog::OnSize(kind, width, height);
    if (kind != SIZE_MINIMIZED)
        splitter_.ClampToRange();
}

// On a small screen the lists give way, so that the buttons stay above the desktop's panel.
void FD_FileDialog::RecordMinimumSize() {
    const Rect place = GetWindowRect(window());
    minimum_size_ = FittingSize(place);
    if (minimum_size_ != place.size())
        MoveWindow(window(), MakeRect(place.corner(), minimum_size_));
}

void FD_FileDialog::OnGetMinMaxInfo(MinMaxInfo& limits) {
    limits.minimum_track_size = minimum_size_;
}

void FD_FileDialog::SetTreeWidth(int width) {
    SetWindowPos(tree_, 0, 0, 0, width, GetWindowRect(tree_).height(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

int FD_FileDialog::OnSplitterRange(NotifyHeader& header) {
    auto& range = static_cast<UT_SplitterRange&>(header);
    const Rect content = GetContentRect();
    range.minimum = content.left + narrowest_tree;
    range.maximum = content.right - narrowest_list - splitter_width;
    return 1;
}

void FD_FileDialog::OnSplitterMoved(NotifyHeader& header) {
    const auto& move = static_cast<UT_SplitterMove&>(header);
    if (move.from == move.to)
        return;
    const VQK_RedrawLock lock(*this);
    SetTreeWidth(move.to - GetWindowRect(tree_).left);
    LayoutControls();
}

void FD_FileDialog::SavePlacement() {
    FD_GetPlacements()[GetSettingsKey()] = {list_.GetState(), GetWindowRect(window()),
                                            GetWindowRect(tree_).width()};
}

void FD_FileDialog::RestorePlacement() {
    const auto found = FD_GetPlacements().find(GetSettingsKey());
    if (found == FD_GetPlacements().end()) {
        SetViewStyle(params_.view_style ? params_.view_style : ID_FILES_DETAILS);
        return;
    }
    const FD_DialogPlacement& placement = found->second;
    SetViewStyle(placement.list_state.view_style);
    list_.RestoreState(placement.list_state);
    // The screen may have become smaller since, or got a panel.
    const Rect& place = placement.window_rect;
    MoveWindow(window(), MakeRect(place.corner(), FittingSize(place)));
    SetTreeWidth(placement.tree_width);
}

// ---- Views

void FD_FileDialog::SetViewStyle(uint32_t view) {
    list_.SetViewStyle(view);
    if (view_button_)
        view_button_->SetStateImages(view_pictures[list_.GetViewStyle() - ID_FILES_DETAILS]);
}

void FD_FileDialog::OnViewMenu() {
    const MenuHandle bar = LoadMenu(IDM_FILE_VIEWS);
    const MenuHandle menu = GetSubMenu(bar, 0);
    CheckMenuItem(menu, list_.GetViewStyle(), MF_CHECKED);
    const Rect button = GetWindowRect(Control(IDC_FILES_VIEW));
    const uint32_t command = TrackPopupMenu(menu, {button.left, button.bottom}, window(), &button);
    DestroyMenu(bar);
    SetFocus(list_); // Or Enter would open the menu again.
    if (command)
        SendMessage(WM_COMMAND, command);
}
