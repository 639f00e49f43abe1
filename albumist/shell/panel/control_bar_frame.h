// The main window with its control panel: a bar of tabs, the page of the chosen tab beside it, and
// the action bar above the album.
//
// The frame is a control set of the album's settings, of the artwork and of the views. Whenever one
// of them has changed, it has the pages show what holds now, and lays the panel out for that.
// control_bar_frame.cpp does this; frame_commands.cpp has the commands.
#pragma once

#include <memory>
#include <optional>

#include "albumist/settings/control_set.h"
#include "albumist/shell/frame/main_frame.h"

class AB_PanelBar;
class AB_PanelPage;
class ASG_Orchestrator;

class AB_ControlBarFrame : public AB_MainFrame, public STG_ControlSet {
public:
    static constexpr std::string_view class_name = "AB_ControlBarFrame";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    AB_ControlBarFrame(); // Needs the application's AO_ArtOrchestrator.
    ~AB_ControlBarFrame() override;

    // Both take the id of a tab, and open the panel if it is collapsed.
    void ShowPanelPage(uint32_t tab); // IDC_PHOTOS_TAB and so on.
    void ShowArtPage(uint32_t tab);   // IDC_THEMES_TAB and so on.

    // A field cannot show a box while it loses the focus. This one comes afterwards, and the field
    // then gets the focus back.
    void ShowMessageLater(std::string text, platform::WindowHandle field);
    // The control that was clicked last has the focus, but the person is looking at the pages. They
    // get the keys that it makes nothing of.
    void OfferKeyToPages(platform::Message& message);
    // Of the menu, as against what only one control says.
    static bool IsProgramCommand(uint32_t id);

    void OnSettingsChanged(STG_Orchestrator* orchestrator) override;
    void OnSettingsFailed(STG_Orchestrator* orchestrator) override;
    void RefreshSettings() override;
    void UpdateControls() override;
    void RefreshLayoutsPopup() override;
    void OfferPrinters() override;
    void CommitPendingText() override;
    bool CommitTyping() override;

    void InitialUpdateFrame(platform::CDocument& document, bool visible) override;
    bool PreTranslateMessage(platform::Message& message) override;
    bool OnCmdMsg(const platform::CommandMessage& command) override;

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct Windows;

    // ---- control_bar_frame.cpp
    int OnCreate(platform::CreateStruct& creation);
    void OnDestroy();
    void OnSize(uint32_t kind, int width, int height);
    void OnEnable(bool enabled);
    void OnIdleUpdateCmdUI(platform::WParam wparam, platform::LParam lparam);
    platform::WindowHandle GetTypedField() const; // The number in it was not taken yet.
    bool TakeBackLetter(const platform::Message& message) const;
    bool LeavePagesByTab(const platform::Message& message) const;
    std::vector<STG_Orchestrator*> Orchestrators() const;
    void ShowSettings(ASG_Orchestrator& settings);
    void ShowSelection();
    void SelectPanelPage(uint32_t tab);
    void SwitchBars(AB_PanelBar& hidden, AB_PanelBar& shown);
    void LayoutBars();
    void LayoutPanelBar();
    void LayoutActionBar();

    // ---- frame_commands.cpp
    void OnShowPrintPage();
    void OnTogglePanel();
    void OnUpdateTogglePanel(platform::CCmdUI& state);
    void OnToggleTabBar();
    void OnUpdateToggleTabBar(platform::CCmdUI& state);
    void OnAppendPage();
    void OnUpdateAppendPage(platform::CCmdUI& state);
    void OnLayouts();
    void OnUpdateLayouts(platform::CCmdUI& state);
    void OnPhotoSize();
    void OnUpdatePhotoSize(platform::CCmdUI& state);
    void OnSelectAll();
    void OnClearSelection();
    void OnUpdateClearSelection(platform::CCmdUI& state);
    void OnToggleSetting(uint32_t command);
    void OnUpdateToggleSetting(platform::CCmdUI& state);
    void OnPrint();
    bool OnHelpInfo();
    void OnEditText(platform::WParam place, platform::LParam parent);
    void OnShowPendingMessage(platform::WParam field, platform::LParam);
    void OnSettingChange(platform::WParam, platform::LParam section);

    const std::unique_ptr<Windows> windows_;
    bool has_panel_ = false;          // From the making of its windows to their end.
    bool selection_outdated_ = false; // The album has changed, and the views have yet to follow.
    bool is_writing_ = false;         // Letters were typed where none belong, and spaces since.
    std::string pending_message_;
    std::optional<uint64_t> print_ended_; // The command, by the clock of the host.
};
