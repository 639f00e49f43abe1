// The slider that makes the photos of the selection's pages smaller or larger. Each halving of its
// position leaves a third of the size factor, which each layout uses in its own way.
#pragma once

#include "albumist/shell/panel/button_popup.h"

class DLG_PhotoSizeDlg : public AB_ButtonPopupDlg {
public:
    static constexpr int largest_position = 100; // At the bottom; the factor is 1 there.
    static int PositionOfFactor(double factor);
    static double FactorOfPosition(int position);

    DLG_PhotoSizeDlg(AB_AlbumView& view, platform::WindowHandle button);
    void Refresh(); // After a change of the album, unless it is held.

protected:
    void BuildControls() override;
    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::WindowHandle Slider() const;
    void SetSlider();
    void OnVScroll(uint32_t code, int position, platform::WindowHandle slider);
};
