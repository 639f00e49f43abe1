// Every item of the main window's menus, and of those under the right button, does something.
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/main_window.h"
#include "albumist/shell/panel/panel_test.h"
#include "albumist/shell/testing/menu_commands.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/main_view.h"
#include "albumist/views/page.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;

namespace {

struct TestedMenu {
    unsigned id;
    uint32_t opened_on = 0; // The help context of that kind of item.
};

class EveryMenuItem : public PanelTest, public testing::WithParamInterface<TestedMenu> {
protected:
    // A page with photos, a text and clip art, both askew; one step to undo and one to redo.
    void SetUp() override {
        Start();
        AddPhotos(4);
        const ici::Root text = document().items().CreateTextObject(Page(1));
        script::method(text, "TX_set_txt_only", "Hello", 100.0, 24);
        const auto art = AO_ArtOrchestrator::Current()->GetCurrentArtwork(ArtKind::clipart);
        const ici::Root clip_art =
            document().items().CreateClipartObject(Page(1), 50, 50, art->GetChoice());
        for (const ici::Root& item : {text, clip_art})
            document().items().TextArtUserTransform(item, {0.96, 0.28, -0.28, 0.96, 0, 0}, false,
                                                    false, true);
        document().Checkpoint();
        Select({Photos().back()});
        Command(ID_EDIT_COPY);
        ASSERT_TRUE(document().DoSave(album_path));
        AddProcedure(frame(), std::bind_front(&EveryMenuItem::CancelDialogs, this));
    }

    void TearDown() override { End(); }

    // The photo editor disables the main window too, but has no loop of its own.
    LResult CancelDialogs(Window window, uint32_t message, WParam wparam, LParam lparam) {
        if (message == WM_ENABLE && !wparam && given != ID_EDIT_PHOTO) {
            dialogs++;
            host.Then([this] {
                EXPECT_THAT(Unexplained(), testing::IsEmpty());
                host.Key(VK_ESCAPE);
            });
        }
        return CallNextProcedure(window, message, wparam, lparam);
    }

    void BeginAfresh() {
        ASSERT_TRUE(app().Open(album_path));
        for (const uint32_t command : {ID_ADD_PAGE, ID_ADD_PAGE, ID_EDIT_UNDO})
            Command(command);
        view().ScrollToPage(1);
        if (GetParam().id == IDM_MAIN)
            return Select({Page(1), ICI_Hold(document().pages().PagePhotos(Page(1))->at(0))});
        view().ClearSelection(true);
        host.AdvanceClock(1000); // Or it were a double click.
        host.Click(PlaceOf(GetParam().opened_on));
        Settle();
    }

    // The help knows what lies under a point.
    Point PlaceOf(uint32_t help_context) {
        const Size size = GetClientRect(view()).size();
        for (int y = 0; y < size.height; y += 2)
            for (int x = 0; x < size.width; x += 2) {
                const AV_Page* page = view().FindPageAt({x, y});
                if (page && ici::same(page->GetScriptObject(), Page(1)) &&
                    view().SendMessage(WM_HELPHITTEST, 0, MakeLong(x, y)) == help_context)
                    return ClientToScreen(view(), Point{x, y});
            }
        throw std::runtime_error("Nothing of that kind is in sight.");
    }

    void ChooseByKeys(MenuHandle menu, uint32_t command) {
        for (const MenuEntry& entry : GetMenuItems(menu)) {
            if (entry.state & MF_SEPARATOR)
                continue;
            if (entry.id == command) {
                host.Key(VK_RETURN);
                return;
            }
            if (entry.submenu && FindMenuCommand(entry.submenu, command)) {
                host.Key(VK_RIGHT);
                return ChooseByKeys(entry.submenu, command);
            }
            host.Key(VK_DOWN);
        }
    }

    void Give(uint32_t command) {
        given = command;
        if (GetParam().id == IDM_MAIN)
            return Command(command);
        host.Then([=, this] {
            host.Key(VK_DOWN);
            ChooseByKeys(GetTrackedMenu().menu, command);
        });
        host.Click(PlaceOf(GetParam().opened_on), host_event::Button::right);
        Settle();
    }

    // All that a command can change, but for the pixels.
    auto State() {
        std::vector<std::pair<WindowHandle, int>> in_sight;
        for (const WindowHandle top : EnumWindows())
            for (const WindowHandle control : GetDescendants(top))
                if (IsWindowVisible(control))
                    in_sight.emplace_back(control, GetWindowRect(control).height());
        return std::tuple(in_sight, document().GetUndoIndex(), document().IsModified(),
                          view().GetSelectedItems().size(), host.copies,
                          dynamic_cast<AB_MainView&>(view()).GetNumColumns(), host.opened.size(),
                          dialogs);
    }

    const std::string album_path = folders.home() + "menus.album";
    uint32_t given = 0;
    int dialogs = 0;
};

TEST_P(EveryMenuItem, DoesSomething) {
    // These replace or end all, need a camera, or write into the art folder. Others test them.
    constexpr uint32_t left_out[] = {ID_FILE_NEW, ID_FILE_MRU_FIRST, ID_APP_EXIT, ID_CAMERA_PHOTOS,
                                     ID_RELOAD_ARTWORK};
    for (const MenuItem& item : CommandsIn(LoadMenu(*GetResourceModule(), GetParam().id).value())) {
        if (std::ranges::count(left_out, item.id) > 0)
            continue;
        SCOPED_TRACE(item.text);
        BeginAfresh();
        const auto before = State();
        Give(item.id);
        EXPECT_TRUE(State() != before);
        EXPECT_THAT(Unexplained(), testing::IsEmpty());
        if (CFrameWnd* editor = frame().GetPhotoEditFrame()) {
            editor->SendMessage(WM_CLOSE);
            Settle();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Of, EveryMenuItem,
                         testing::Values(TestedMenu{IDM_MAIN}, TestedMenu{IDM_PHOTO, AV_help_photo},
                                         TestedMenu{IDM_CLIP_ART, AV_help_clip_art},
                                         TestedMenu{IDM_TEXT, AV_help_text},
                                         TestedMenu{IDM_PAGE, AV_help_page}));

} // namespace
