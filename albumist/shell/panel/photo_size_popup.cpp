#include "albumist/shell/panel/photo_size_popup.h"

#include <cmath>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/language/panel.h"
#include "albumist/toolkit/controls/slider.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

constexpr Size size_popup_size = {64, 104};
constexpr Rect size_slider_place = {6, 6, 34, 98};
constexpr Rect size_wedge_place = {38, 14, 56, 90};
constexpr int size_popup_corners = 10;

} // namespace

int DLG_PhotoSizeDlg::PositionOfFactor(double factor) {
    if (!(factor > 0))
        return 0;
    const double share = std::exp2(std::log(std::min(factor, 1.0)) / std::log(3.0));
    return static_cast<int>(std::lround(largest_position * share));
}

double DLG_PhotoSizeDlg::FactorOfPosition(int position) {
    return position > 0 ? std::pow(3.0, std::log2(1.0 * position / largest_position)) : 0;
}

DLG_PhotoSizeDlg::DLG_PhotoSizeDlg(AB_AlbumView& view, WindowHandle button)
    : AB_ButtonPopupDlg(IDD_PHOTO_SIZE, view, button) {}

const MessageMap& DLG_PhotoSizeDlg::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_VSCROLL, &DLG_PhotoSizeDlg::OnVScroll>(),
    };
    static const MessageMap map = {entries, &AB_ButtonPopupDlg::GetMessageMap()};
    return map;
}

// It looks like a menu.
void DLG_PhotoSizeDlg::BuildControls() {
    skin_.border = nullptr;
    skin_.background = &skins::menu_frame;
    skin_.corner_size = size_popup_corners;
}

bool DLG_PhotoSizeDlg::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    MoveWindow(window(), MakeRect({}, size_popup_size));
    MoveTo({ButtonRect().left, ButtonRect().bottom});
    MoveWindow(Slider(), size_slider_place);
    MoveWindow(GetDlgItem(window(), IDC_PHOTO_SIZE_WEDGE), size_wedge_place);
    VQK_SkinControl<VQK_SliderCtrl>(*this, window(), IDC_PHOTO_SIZE_SLIDER);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_PHOTO_SIZE_WEDGE, GetUIFontDesc(),
                                VQK_StaticLook{.pictures = &skins::size_wedge_pictures});
    SetSliderRange(Slider(), 0, largest_position);
    SetSlider();
    return true;
}

WindowHandle DLG_PhotoSizeDlg::Slider() const {
    return GetDlgItem(window(), IDC_PHOTO_SIZE_SLIDER);
}

void DLG_PhotoSizeDlg::Refresh() {
    if (window() && GetCapture() != Slider())
        SetSlider();
}

void DLG_PhotoSizeDlg::SetSlider() {
    const ScriptObjects pages = Pages();
    const bool usable = !pages.empty() && album().IsModeLayout();
    EnableWindow(Slider(), usable);
    if (usable)
        SetSliderPosition(Slider(),
                          PositionOfFactor(album().pages().PageGetPhotoSizeFactor(pages.front())));
}

void DLG_PhotoSizeDlg::OnVScroll(uint32_t code, int, WindowHandle slider) {
    if (code != SB_ENDSCROLL)
        return;
    album().pages().SetPagesPhotoSizeFactor(Pages(), FactorOfPosition(GetSliderPosition(slider)));
    SetSlider();
}
