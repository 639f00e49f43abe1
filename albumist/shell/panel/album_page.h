// The page "Album": the printer, the kind of album, and the group of options of that kind.
// album_page.cpp has its tables and shows the settings, album_page_handlers.cpp changes them.
#pragma once

#include "albumist/foundation/scaled_value.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/shell/panel/panel_page.h"
#include "albumist/toolkit/controls/radio_combo_selector.h"

class AB_AlbumPage : public AB_PanelPage {
public:
    AB_AlbumPage();
    void Refresh(ASG_Orchestrator& settings);

protected:
    void OnControlsBuilt() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    using Settings = ASG_Orchestrator;

    void ShowAlbumType(Settings& settings);
    void ShowBorderless(Settings& settings, const AB_PanelPage& group, unsigned box, unsigned list);
    void ShowCovers(Settings& settings);
    void ShowContactSheet(Settings& settings);
    void ShowPhotoSize(Settings& settings);
    void ShowFixedLayouts(Settings& settings);
    NumberField ContactField(unsigned field) const;

    void OnPrinter();
    void OnPrinterProperties();
    void OnAlbumType();
    template <void (Settings::*set)(bool)>
    void OnCheck(uint32_t box);
    void OnMarginsDialog();
    void OnBindingOptions();
    void OnBorderless(uint32_t box);
    void OnOverlap(uint32_t list);
    void OnContactCountChanged(uint32_t field);
    void OnContactCountLeft(uint32_t field);
    void OnContactDetails();
    void OnPhotoSizes();
    void OnPhotoSizeTyped();
    void OnPhotoWidthKillFocus();
    void OnPhotoHeightKillFocus();
    void ApplyPhotoSize(platform::WindowHandle field, UT_ScaledValue& value,
                        void (Settings::*set)(double));
    void OnRowsAndColumns();
    void OnLayoutButton(uint32_t button);
    void OnLayoutMore();
    void OnLayoutChosen();
    void ApplyLayout();
    void OnPerforationOverlap();

    AB_PanelPage free_layout_options_;
    AB_PanelPage photo_size_options_;
    AB_PanelPage grid_options_;
    AB_PanelPage contact_sheet_options_;
    AB_PanelPage one_photo_options_;
    AB_PanelPage fixed_layout_options_;

    std::optional<UT_RadioComboSelector> layout_selector_;
    UT_ScaledValue photo_width_;
    UT_ScaledValue photo_height_;
    bool photo_size_typed_ = false;
    bool writing_fields_ = true; // What they report meanwhile is none of the person's doing.
};
