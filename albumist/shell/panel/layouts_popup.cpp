#include "albumist/shell/panel/layouts_popup.h"

#include <cmath>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/shell/panel/panel_items.h"
#include "albumist/views/album_view.h"
#include "albumist/views/page.h"
#include "platform/dialogs/resource_module.h"
#include "platform/windows/input.h"

using namespace platform;
using namespace panel;

namespace {

constexpr std::string_view layouts_window_group = "Floating Layout Dialog";

struct LayoutButton {
    unsigned id;
    int layout;  // Its number in the album.
    int picture; // On an upright page.
};
constexpr LayoutButton layout_buttons[] = {
    {IDC_LAYOUT_NONE, 0, 0},
    {IDC_LAYOUT_COLUMNS, 2, IDB_LAYOUT_COLUMNS},
    {IDC_LAYOUT_ROWS, 3, IDB_LAYOUT_ROWS},
    {IDC_LAYOUT_CASUAL, 4, IDB_LAYOUT_CASUAL},
    {IDC_LAYOUT_TILTED, 5, IDB_LAYOUT_TILTED},
    {IDC_LAYOUT_RADIAL, 6, IDB_LAYOUT_RADIAL},
    {IDC_LAYOUT_RING, 7, IDB_LAYOUT_RING},
    {IDC_LAYOUT_CURVE, 8, IDB_LAYOUT_CURVE},
    {IDC_LAYOUT_ONE, 9, IDB_LAYOUT_ONE},
    {IDC_LAYOUT_TWO, 10, IDB_LAYOUT_TWO},
    {IDC_LAYOUT_FOUR, 11, IDB_LAYOUT_FOUR},
    {IDC_LAYOUT_ONE_TO_THE_EDGE, 13, IDB_LAYOUT_ONE_TO_THE_EDGE},
    {IDC_LAYOUT_FOUR_IN_LINE, 15, IDB_LAYOUT_FOUR_IN_LINE},
    {IDC_LAYOUT_THREE_IN_LINE, 16, IDB_LAYOUT_THREE_IN_LINE},
    {IDC_LAYOUT_FOUR_STAGGERED, 17, IDB_LAYOUT_FOUR_STAGGERED},
    {IDC_LAYOUT_THREE_STAGGERED, 18, IDB_LAYOUT_THREE_STAGGERED},
    {IDC_LAYOUT_SIX, 19, IDB_LAYOUT_SIX},
    {IDC_LAYOUT_EIGHT, 20, IDB_LAYOUT_EIGHT},
};

template <int first_picture>
constexpr VQK_StateIds layout_pictures = skins::ToolPictures(first_picture);

template <int first_picture>
constexpr PanelItem LayoutItem(unsigned id) {
    return {id, Button({&skins::layout_choice_frame, &layout_pictures<first_picture>}), {3, 3}};
}

constexpr PanelItem few_photos_row[] = {
    LayoutItem<IDB_LAYOUT_ONE>(IDC_LAYOUT_ONE),
    LayoutItem<IDB_LAYOUT_TWO>(IDC_LAYOUT_TWO),
    LayoutItem<IDB_LAYOUT_THREE_STAGGERED>(IDC_LAYOUT_THREE_STAGGERED),
    LayoutItem<IDB_LAYOUT_THREE_IN_LINE>(IDC_LAYOUT_THREE_IN_LINE),
    LayoutItem<IDB_LAYOUT_FOUR>(IDC_LAYOUT_FOUR),
};
constexpr PanelItem many_photos_row[] = {
    LayoutItem<IDB_LAYOUT_FOUR_STAGGERED>(IDC_LAYOUT_FOUR_STAGGERED),
    LayoutItem<IDB_LAYOUT_FOUR_IN_LINE>(IDC_LAYOUT_FOUR_IN_LINE),
    LayoutItem<IDB_LAYOUT_SIX>(IDC_LAYOUT_SIX),
    LayoutItem<IDB_LAYOUT_EIGHT>(IDC_LAYOUT_EIGHT),
    LayoutItem<IDB_LAYOUT_ONE_TO_THE_EDGE>(IDC_LAYOUT_ONE_TO_THE_EDGE),
};
constexpr PanelItem any_number_row[] = {
    LayoutItem<IDB_LAYOUT_COLUMNS>(IDC_LAYOUT_COLUMNS),
    LayoutItem<IDB_LAYOUT_ROWS>(IDC_LAYOUT_ROWS),
    LayoutItem<IDB_LAYOUT_CASUAL>(IDC_LAYOUT_CASUAL),
    LayoutItem<IDB_LAYOUT_TILTED>(IDC_LAYOUT_TILTED),
    LayoutItem<IDB_LAYOUT_RADIAL>(IDC_LAYOUT_RADIAL),
};
constexpr PanelItem round_layouts_row[] = {
    LayoutItem<IDB_LAYOUT_RING>(IDC_LAYOUT_RING),
    LayoutItem<IDB_LAYOUT_CURVE>(IDC_LAYOUT_CURVE),
};

constexpr CL_Margins around_layouts = {9, 0, 12, 0};
constexpr PanelItem layouts_popup_items[] = {
    {IDC_SET_NUMBER_LABEL, label, {12, 6, 12, 0}}, Row(few_photos_row, around_layouts),
    Row(many_photos_row, around_layouts),          {IDC_VARIATION_LABEL, label, {12, 3, 12, 0}},
    {IDC_ANY_NUMBER_LABEL, label, {12, 6, 12, 0}}, Row(any_number_row, around_layouts),
    Row(round_layouts_row, around_layouts),        Separator(IDC_LAYOUTS_LINE),
    {IDC_ASSISTED, check, {12, 6, 12, 6}},
};

std::optional<int> CommonLayout(AB_AlbumDoc& album, const ScriptObjects& pages) {
    std::optional<int> common;
    for (const ici::Root& page : pages) {
        const int layout = album.pages().PageGetLayoutNumber(page);
        if (common && *common != layout)
            return {};
        common = layout;
    }
    return common;
}

// On the screen. What is scrolled out of sight does not count.
Rect PlaceOfPages(const AB_AlbumView& view, const ScriptObjects& pages) {
    Rect all;
    for (const ici::Root& page : pages)
        if (const AV_SelectableItem* item = view.FindPageItem(page)) {
            const Rect sheet = item->GetPage()->sheet_rect();
            all = Unite(all, Intersect(MakeRect(view.FromScene(sheet.corner()), sheet.size()),
                                       GetClientRect(view)));
        }
    return ClientToScreen(view, all);
}

// The window's corner where it covers least of the pages, and is nearest to where it was.
Point FindPlaceBeside(const Rect& pages, const Rect& now) {
    const Rect screen = GetWorkArea(now);
    const auto score = [&](Point corner) {
        const Rect covered = Intersect(MakeRect(corner, now.size()), pages);
        return std::pair(covered.width() * covered.height(),
                         std::hypot(corner.x - now.left, corner.y - now.top));
    };
    Point best = now.corner();
    for (const int x :
         {now.left, pages.left - now.width(), pages.right, screen.left, screen.right - now.width()})
        for (const int y : {now.top, pages.top - now.height(), pages.bottom}) {
            const Point corner = {
                std::clamp(x, screen.left, std::max(screen.left, screen.right - now.width())),
                std::clamp(y, screen.top, std::max(screen.top, screen.bottom - now.height()))};
            best = std::min(best, corner, [&](Point a, Point b) { return score(a) < score(b); });
        }
    return best;
}

} // namespace

DLG_LayoutsDlg::DLG_LayoutsDlg(AB_AlbumView& view, WindowHandle button)
    : AB_ButtonPopupDlg(IDD_LAYOUTS, view, button) {}

DLG_LayoutsDlg::~DLG_LayoutsDlg() {
    DestroyNow();
}

const MessageMap& DLG_LayoutsDlg::GetMessageMap() const {
    using Dialog = DLG_LayoutsDlg;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &Dialog::OnDestroy>(),
        OnCommand<&Dialog::OnLayout>(IDC_LAYOUT_NONE),
        OnCommand<&Dialog::OnLayout>(IDC_LAYOUT_ONE, IDC_LAYOUT_THREE_STAGGERED),
        OnCommand<&Dialog::OnLayout>(IDC_LAYOUT_ONE_TO_THE_EDGE, IDC_LAYOUT_CURVE),
        OnCommand<&Dialog::OnAssisted>(IDC_ASSISTED),
        OnNotify<&Dialog::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &AB_ButtonPopupDlg::GetMessageMap()};
    return map;
}

bool DLG_LayoutsDlg::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    EnableToolTips();
    SkinPanelItems(*this, window(), layouts_popup_items);
    CL_Container all(CL_Kind::column, window());
    AddPanelItems(all, window(), layouts_popup_items);
    CL_FitAndCentreDialog(all, window());

    WindowCreation stored;
    has_own_place_ =
        GetAlbumShell().GetPreferences().RestoreWindowPlacement(layouts_window_group, stored);
    if (has_own_place_)
        MoveTo({stored.x, stored.y});
    else
        MoveTo({ButtonRect().right - GetWindowRect(window()).width(), ButtonRect().bottom});
    first_place_ = GetWindowRect(window());
    shows_lying_pages_ = false;
    Refresh();
    return true;
}

void DLG_LayoutsDlg::OnDestroy() {
    if (GetWindowRect(window()) != first_place_)
        GetAlbumShell().GetPreferences().SaveWindowPlacement(layouts_window_group, window());
    Default();
}

void DLG_LayoutsDlg::Refresh() {
    if (!window())
        return;
    const VQK_RedrawLock lock(*this);
    const ScriptObjects pages = Pages();
    const std::optional<int> common = CommonLayout(album(), pages);
    for (const LayoutButton& button : layout_buttons)
        ShowCheck(GetDlgItem(window(), button.id), button.layout == common);
    ShowCheck(GetDlgItem(window(), IDC_ASSISTED),
              common && album().pages().PageGetUseAssisted(pages.back()) == 1);
    FollowPaper();
    StepAside();
}

// The pictures show pages as the paper lies.
void DLG_LayoutsDlg::FollowPaper() {
    const ici::Root page = ICI_Hold(ICI_Fetch(album().pages().GetPages(), 0));
    const bool lies = ICI_FetchFloat(page, "width"_key) > ICI_FetchFloat(page, "height"_key);
    if (std::exchange(shows_lying_pages_, lies) == lies)
        return;
    for (const LayoutButton& button : layout_buttons) {
        const VQK_StateIds pictures =
            skins::ToolPictures(button.picture + (lies ? to_lying_page : 0));
        if (auto* control =
                dynamic_cast<VQK_Button*>(CWnd::FromHandle(GetDlgItem(window(), button.id))))
            control->SetStateImages(&pictures);
    }
}

// It does not cover the pages that it changes, unless the person wants it there. While he clicks in
// it, it stays under the mouse.
void DLG_LayoutsDlg::StepAside() {
    const Rect now = GetWindowRect(window());
    if (has_own_place_ || now != first_place_ || now.Contains(GetCursorPos()))
        return;
    MoveTo(FindPlaceBeside(PlaceOfPages(view(), Pages()), now));
    first_place_ = GetWindowRect(window());
}

void DLG_LayoutsDlg::OnLayout(uint32_t button) {
    album().pages().SetPagesLayout(
        Pages(), std::ranges::find(layout_buttons, button, &LayoutButton::id)->layout);
    Refresh();
}

void DLG_LayoutsDlg::OnAssisted() {
    const bool assisted = IsChecked(GetDlgItem(window(), IDC_ASSISTED));
    for (const ici::Root& page : Pages())
        album().pages().SetPageAssisted(page, assisted);
    album().Checkpoint();
    // The pages agree in this now, even where their layouts differ.
    ShowCheck(GetDlgItem(window(), IDC_ASSISTED), assisted);
}

bool DLG_LayoutsDlg::OnToolTipText(NotifyHeader& notice) {
    const auto id = static_cast<unsigned>(GetDlgCtrlID(notice.id));
    static_cast<ToolTipText&>(notice).text = LoadText(id);
    return true;
}
