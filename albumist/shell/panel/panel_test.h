// For tests of the control panel: the whole program, worked through the controls that are in sight.
#pragma once

#include "albumist/document/album_pages.h"
#include "albumist/foundation/script_value.h"
#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/shell/testing/read_out.h"
#include "albumist/views/album_view.h"
#include "platform/base/file.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/calls.h"
#include "platform/windows/accessible.h"

class PanelTest : public ProgramTest {
protected:
    using ProgramTest::ProgramTest;
    using Window = platform::WindowHandle;

    ASG_Orchestrator& settings() { return *document().settings(); }
    ici::Root Page(int index) { return ICI_Hold(ICI_Fetch(document().pages().GetPages(), index)); }

    // In any window of the program; 0 when none with that id is in sight.
    static Window Control(unsigned id) {
        for (const Window top : platform::EnumWindows())
            for (const Window control : platform::GetDescendants(top))
                if (platform::GetDlgCtrlID(control) == id && platform::IsWindowVisible(control))
                    return control;
        return 0;
    }
    static bool CanUse(unsigned id) {
        return Control(id) && platform::IsWindowEnabled(Control(id));
    }
    static std::string TextOf(unsigned id) { return platform::GetWindowText(Control(id)); }

    // What a person misses who has the windows read out: texts, and the numbers of all controls in
    // sight that neither a text nor a tip explains.
    static std::vector<std::string> Unexplained() {
        std::vector<std::string> found = FindTextsNotReadOut();
        for (const platform::Accessible& window : platform::DescribeWindows())
            AddUnexplained(window, found);
        return found;
    }
    static void AddUnexplained(const platform::Accessible& object,
                               std::vector<std::string>& found) {
        using enum platform::AccessibleRole;
        constexpr platform::AccessibleRole used[] = {button, check_box, radio_button, field,
                                                     choice, list,      tree,         slider};
        if (std::ranges::count(used, object.role) > 0 && object.name.empty())
            found.push_back(std::to_string(platform::GetDlgCtrlID(object.window)));
        for (const platform::Accessible& part : object.parts)
            AddUnexplained(part, found);
    }

    void ClickWithoutWaiting(unsigned id) {
        ASSERT_TRUE(CanUse(id)) << "The control " << id << " is hidden or disabled.";
        const platform::Rect place = platform::GetWindowRect(Control(id));
        host.Click({(place.left + place.right) / 2, (place.top + place.bottom) / 2});
    }
    void Click(unsigned id) {
        ClickWithoutWaiting(id);
        Settle();
    }

    void Choose(unsigned combo, int index) {
        ASSERT_TRUE(CanUse(combo)) << "The list " << combo << " is hidden or disabled.";
        const Window list = Control(combo);
        platform::SetComboChoice(list, index);
        ASSERT_EQ(platform::GetComboChoice(list), index);
        platform::SendMessage(platform::GetParent(list), platform::WM_COMMAND,
                              platform::MakeLong(combo, platform::CBN_SELCHANGE), list);
        Settle();
    }
    void Choose(unsigned combo, const char* entry) {
        Choose(combo, platform::SendMessage(Control(combo), platform::CB_FINDSTRINGEXACT, -1,
                                            platform::AsLParam(entry)));
    }
    static std::string Chosen(unsigned combo) {
        return platform::GetComboText(Control(combo), platform::GetComboChoice(Control(combo)));
    }

    // On the screen, once the list has scrolled to it.
    static platform::Point CornerOfRow(Window list, int row) {
        platform::SetListTop(list, row);
        platform::Rect place;
        platform::SendMessage(list, platform::LB_GETITEMRECT, static_cast<platform::WParam>(row),
                              platform::AsLParam(&place));
        return platform::ClientToScreen(list, place.corner());
    }

    // In place of what the field shows, and left by Enter.
    void Enter(unsigned field, std::string_view text) {
        Click(field);
        platform::SelectAllInField(Control(field));
        host.Type(text);
        host.Key(platform::VK_RETURN);
        Settle();
    }

    void Select(const ScriptObjects& objects) {
        SelectScriptObjects(view(), objects);
        Settle();
    }

    void StartWithPrinter(const char* printer) {
        Start();
        Click(IDC_ALBUM_TAB);
        Choose(IDC_PRINTER, printer);
    }

    std::string SavedBytes() {
        const std::string path = folders.home() + "saved.alb";
        EXPECT_TRUE(document().OnSaveDocument(path));
        std::error_code error;
        return platform::ReadFile(path, error).value();
    }
};
