#include "platform/dialogs/dialogs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/controls/controls.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Log = std::vector<std::string>;

class Dialogs : public WindowTest {
protected:
    Dialogs() { RegisterFrameClass(); }
    ~Dialogs() override { DestroyWindows(); }

    WindowHandle Frame(WindowProcedure procedure = {}) {
        const WindowHandle frame = CreateWindow({.class_name = frame_class,
                                                 .text = "Frame",
                                                 .style = WS_CAPTION | WS_VISIBLE,
                                                 .x = 100,
                                                 .y = 100,
                                                 .width = 500,
                                                 .height = 400,
                                                 .procedure = std::move(procedure)});
        host.RunUntilIdle();
        return frame;
    }

    static DialogControl Control(std::string_view window_class, uint32_t id, uint32_t style,
                                 std::string text = {}, int32_t y = 0) {
        return {.window_class = std::string(window_class),
                .id = id,
                .style = WS_VISIBLE | style,
                .text = std::move(text),
                .place = {5, y, 60, 12}};
    }

    // A name, a number, two radio buttons and the usual buttons.
    static DialogTemplate Form() {
        DialogTemplate dialog;
        dialog.caption = "Form";
        dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
        dialog.place = {0, 0, 140, 100};
        dialog.controls = {
            Control("Static", 0xFFFF, 0, "&Name"),
            Control("Edit", 10, WS_TABSTOP, "", 12),
            Control("Edit", 11, WS_TABSTOP, "", 24),
            Control("Button", 12, WS_TABSTOP | WS_GROUP | BS_AUTORADIOBUTTON, "&Up", 36),
            Control("Button", 13, BS_AUTORADIOBUTTON, "&Down", 48),
            Control("Button", IDOK, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON, "OK", 60),
            Control("Button", IDCANCEL, WS_TABSTOP, "Cancel", 72)};
        return dialog;
    }

    Log log;
};

TEST_F(Dialogs, ModalDialogDisablesItsOwnerUntilJustBeforeItGoes) {
    const WindowHandle owner = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_ENABLE)
            log.push_back(wp ? "owner enabled" : "owner disabled");
        return CallNextProcedure(w, m, wp, lp);
    });
    host.Then([&] { host.Key(VK_ESCAPE); });
    const intptr_t result = DialogBox(
        Form(), {.parent = owner,
                 .procedure = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
                     if (m == WM_INITDIALOG)
                         log.push_back("shown");
                     if (m == WM_DESTROY)
                         log.push_back("gone");
                     if (m == WM_COMMAND && wp == IDCANCEL)
                         return EndDialog(w, 42);
                     return CallNextProcedure(w, m, wp, lp);
                 }});
    EXPECT_EQ(result, 42);
    EXPECT_THAT(log, ElementsAre("owner disabled", "shown", "owner enabled", "gone"));
    EXPECT_EQ(GetActiveWindow(), owner);
}

// As at log-out. A question that has no Cancel stays, and nobody is asked for ever.
TEST_F(Dialogs, WhenTheProgramIsToEndDialogsAreCancelledFirst) {
    const WindowHandle frame = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_CLOSE)
            log.push_back("closed");
        return CallNextProcedure(w, m, wp, lp);
    });
    const auto show = [&](WindowHandle owner, const WindowProcedure& procedure) {
        return DialogBox(Form(), {.parent = owner, .procedure = procedure});
    };
    bool stays = true;
    host.Then([] { host_event::EndRequested(); });
    host.Then([&] {
        log.push_back("still there");
        stays = false;
        host_event::EndRequested();
    });
    show(frame, [&](WindowHandle outer, uint32_t message, WParam what, LParam more) -> LResult {
        if (message == WM_INITDIALOG)
            PostMessage(outer, WM_COMMAND, 99);
        if (message == WM_COMMAND && what == 99)
            show(outer, [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
                if (m == WM_COMMAND && wp == IDCANCEL) {
                    log.push_back("inner");
                    return EndDialog(w, IDCANCEL);
                }
                return CallNextProcedure(w, m, wp, lp);
            });
        if (message == WM_COMMAND && what == IDCANCEL) {
            log.push_back("outer");
            return stays || EndDialog(outer, IDCANCEL);
        }
        return CallNextProcedure(outer, message, what, more);
    });
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("inner", "outer", "still there", "outer", "closed"));
    EXPECT_FALSE(IsWindow(frame));
}

TEST_F(Dialogs, WhenTheProgramIsToEndItsFirstWindowGoesAfterAQuestionBeforeIt) {
    host.Then([] { host_event::EndRequested(); });
    DialogBox(Form(),
              {.procedure = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
                  if (m == WM_COMMAND && wp == IDCANCEL)
                      return EndDialog(w, IDCANCEL);
                  return CallNextProcedure(w, m, wp, lp);
              }});
    const WindowHandle frame = Frame();
    host.RunUntilIdle();
    EXPECT_FALSE(IsWindow(frame));
}

TEST_F(Dialogs, KeysMoveAndPress) {
    WindowHandle dialog = 0;
    std::vector<uintptr_t> stops;
    const auto note = [&] { stops.push_back(GetDlgCtrlID(GetFocus())); };
    const auto then = [&](std::function<void()> press) {
        host.Then([&, press] { note(), press(); });
    };
    then([&] { host.Key(VK_TAB); });               // Name to number,
    then([&] { host.Key(VK_TAB); });               // to the first radio button,
    then([&] { host.Key(VK_DOWN); });              // to the second, which it checks,
    then([&] { host.Key(VK_TAB); });               // to OK,
    then([&] { host.Chord({VK_SHIFT}, VK_TAB); }); // back to the checked one,
    then([&] { host.Chord({VK_MENU}, 'N'); });     // to what the label names,
    then([&] { host.Key(VK_RETURN); });            // and OK from there.
    const intptr_t result =
        DialogBox(Form(), {.procedure = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
                      dialog = w;
                      if (m == WM_COMMAND && LowWord(wp) <= IDCANCEL) {
                          log.push_back(SendDlgItemMessage(w, 13, BM_GETCHECK) ? "down" : "up");
                          EndDialog(w, LowWord(wp));
                      }
                      return CallNextProcedure(w, m, wp, lp);
                  }});
    EXPECT_EQ(result, IDOK);
    EXPECT_THAT(stops, ElementsAre(10, 11, 12, 13, IDOK, 13, 10));
    EXPECT_THAT(log, ElementsAre("down"));
}

// People strike Space or Enter again, or hold it down, before they see that the button is grey.
TEST_F(Dialogs, AButtonThatEndsItselfKeepsItsPlaceAndItsKeys) {
    for (const bool hides : {false, true}) {
        std::vector<uintptr_t> pressed;
        const auto end = [&](WindowHandle w, bool ends) {
            const WindowHandle button = GetDlgItem(w, 20);
            hides ? void(ShowWindow(button, ends ? SW_HIDE : SW_SHOW))
                  : void(EnableWindow(button, !ends));
        };
        DialogTemplate form = Form();
        form.controls.insert(form.controls.begin() + 3,
                             Control("Button", 20, WS_TABSTOP | WS_GROUP, "Remove", 84));
        const WindowHandle dialog =
            CreateDialog(form, {.procedure = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
                             if (m == WM_COMMAND && HighWord(wp) == BN_CLICKED) {
                                 pressed.push_back(LowWord(wp));
                                 end(w, true);
                             }
                             return CallNextProcedure(w, m, wp, lp);
                         }});
        ShowWindow(dialog, SW_SHOW);
        const auto press = [&](uint32_t key) {
            host.Key(key);
            Message message;
            while (PeekMessage(message))
                if (!IsDialogMessage(dialog, message))
                    DispatchMessage(message);
        };
        SetFocus(GetDlgItem(dialog, 20));
        for (const uint32_t key : {VK_SPACE, VK_SPACE, VK_RETURN})
            press(key);
        EXPECT_THAT(pressed, ElementsAre(20)) << hides;
        EXPECT_EQ(GetFocus(), dialog);

        host.SwitchAway();
        host.RunUntilIdle();
        host.SwitchBack();
        host.RunUntilIdle();
        press(VK_RETURN);
        EXPECT_THAT(pressed, ElementsAre(20)) << hides;

        end(dialog, false);
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 20)) << hides;
        end(dialog, true);
        press(VK_TAB);
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 12)) << hides;
        end(dialog, false); // It has been left by now.
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 12)) << hides;
        EXPECT_FALSE(SendDlgItemMessage(dialog, 20, WM_GETDLGCODE) & DLGC_DEFPUSHBUTTON);
        DestroyWindow(dialog);
    }
}

TEST_F(Dialogs, DataGoesBothWaysAndBadNumbersStay) {
    const WindowHandle dialog = CreateDialog(Form(), {});
    std::string name = "Ada";
    int number = 7;
    bool is_first = false;
    const auto exchange = [&](bool save) {
        DataExchange data(dialog, save);
        data.Text(10, name);
        data.Integer(11, number, 1, 99);
        data.Check(12, is_first);
    };
    exchange(false);
    EXPECT_EQ(GetDlgItemText(dialog, 11), "7");
    SetDlgItemText(dialog, 10, "Bob");
    CheckRadioButton(dialog, 12, 13, 12);
    for (const char* bad : {"0", "100", "", "7x", "99999999999"}) {
        SetDlgItemText(dialog, 11, bad);
        host.message_box_answers = {IDOK};
        EXPECT_THROW(exchange(true), DataRefused) << bad;
        EXPECT_EQ(host.message_boxes.back().text, "This has to be a whole number from 1 to 99.");
    }
    SetDlgItemText(dialog, 11, " 99 ");
    exchange(true);
    EXPECT_EQ(name + " " + std::to_string(number) + " " + std::to_string(is_first), "Bob 99 1");
}

TEST_F(Dialogs, MessageBoxAnswersWithItsButtons) {
    const WindowHandle owner = Frame();
    struct Case {
        uint32_t flags;
        uint32_t key;
        int answer;
    };
    for (const Case& c :
         {Case{MB_OK, VK_ESCAPE, IDOK}, Case{MB_YESNO, VK_RETURN, IDYES},
          Case{MB_YESNO | MB_DEFBUTTON2, VK_RETURN, IDNO}, Case{MB_YESNO, VK_ESCAPE, IDNO},
          Case{MB_YESNO | MB_MUSTCHOOSE, VK_ESCAPE, IDYES}, // With the next key.
          Case{MB_YESNOCANCEL | MB_ICONQUESTION, VK_ESCAPE, IDCANCEL},
          Case{MB_RETRYCANCEL, 'R', IDRETRY}}) {
        bool can_close = false;
        host.Then([&] {
            can_close = GetWindowStyle(GetActiveWindow()) & WS_SYSMENU;
            host.Key(c.key);
            if (c.flags & MB_MUSTCHOOSE)
                host.Key('Y');
        });
        EXPECT_EQ(MessageBox(owner, "Really?", "Test", c.flags), c.answer) << c.flags;
        EXPECT_EQ(can_close, !(c.flags & MB_MUSTCHOOSE)) << c.flags;
    }
}

TEST_F(Dialogs, WhoeverIsWritingDoesNotAnswerAMessageBoxUnread) {
    const WindowHandle dialog = CreateDialog(Form(), {});
    ShowWindow(dialog, SW_SHOW);
    SetFocus(GetDlgItem(dialog, 10));
    host.Then([&] {
        host.Type("nobody ");
        host.Then([&] {
            host.AdvanceClock(1000);
            host.Key('Y');
        });
    });
    EXPECT_EQ(MessageBox(dialog, "Really?", "Test", MB_YESNO), IDYES);
}

// The next one can come up in the same place. The hand slips a little, and may press once more.
TEST_F(Dialogs, ADoubleClickAnswersOneMessageBoxOnly) {
    const auto ask = [] { return MessageBox(0, "Really?", "Test", MB_YESNO); };
    for (const bool is_close_box : {false, true}) {
        Point place;
        host.Then([&] {
            const WindowHandle box = GetActiveWindow();
            const Rect answer = GetWindowRect(is_close_box ? box : GetDlgItem(box, IDNO));
            place = {answer.right - 20, answer.top + 15};
            for (const int slip : {0, 5, 5})
                host.Click(place + Point{slip, 0});
            host.Then([&] { // It stands, and takes an answer there in time.
                host.AdvanceClock(1000);
                host.Click(place);
            });
        });
        EXPECT_EQ(ask(), IDNO);
        EXPECT_EQ(host.WaitingSteps(), 1u);
        EXPECT_EQ(ask(), IDNO);
        EXPECT_EQ(host.WaitingSteps(), 0u) << is_close_box;

        // One that comes up by itself takes the first press.
        host.AdvanceClock(1000);
        PostThreadMessage(std::this_thread::get_id(), WM_NULL);
        host.RunUntilIdle();
        host.Then([&] { host.Click(place); });
        EXPECT_EQ(ask(), IDNO);
    }
}

TEST_F(Dialogs, AMessageBoxShowsPathsInTheFormThatPeopleKnow) {
    const std::pair<std::string, std::string> cases[] = {
        {"C:\\my photos\\a.jpg: no such file", "/my photos/a.jpg: no such file"},
        {"From “C:\\a” to “C:\\b\\12\uF03A30.jpg”.\nA \\ stays.",
         "From “/a” to “/b/12:30.jpg”.\nA \\ stays."},
        {"D:\\elsewhere\\a.jpg", "D:\\elsewhere\\a.jpg"}};
    for (const auto& [given, shown] : cases) {
        host.message_box_answers = {IDOK};
        MessageBox(0, given, "Test");
        EXPECT_EQ(host.message_boxes.back().text, shown);
    }
}

TEST_F(Dialogs, AMessageBoxGivesTheFocusBack) {
    const WindowHandle dialog = CreateDialog(Form(), {});
    ShowWindow(dialog, SW_SHOW);
    SetFocus(GetDlgItem(dialog, 11));
    host.Then([&] { host.Key(VK_RETURN); });
    MessageBox(dialog, "Really?", "Test");
    EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 11));
}

TEST_F(Dialogs, AMessageBoxWithAVeryLongNameIsNoWiderThanOthers) {
    int width = 0;
    host.Then([&] {
        width = GetWindowRect(GetActiveWindow()).width();
        host.Key(VK_RETURN);
    });
    MessageBox(0, "Could not save “/home/" + std::string(300, 'x') + "”.", "Test");
    EXPECT_GT(width, 300);
    EXPECT_LT(width, 600);
}

// ---- Menus

MenuHandle FileMenu() {
    const MenuHandle bar = CreatePopupMenu();
    const MenuHandle file = CreatePopupMenu();
    const MenuHandle recent = CreatePopupMenu();
    AppendMenu(recent, 0, 31, "&First");
    AppendMenu(file, 0, 11, "&Open\tCtrl+O");
    AppendMenu(file, MF_SEPARATOR, 0);
    AppendMenu(file, MF_GRAYED, 12, "&Save");
    AppendMenu(file, MF_POPUP, recent, "&Recent");
    AppendMenu(bar, MF_POPUP, file, "&File");
    return bar;
}

TEST_F(Dialogs, MenusAnswerWhatTheirItemsAre) {
    const MenuHandle bar = FileMenu();
    const MenuHandle file = GetSubMenu(bar, 0);
    EXPECT_EQ(GetMenuState(bar, 0, MF_BYPOSITION), MF_POPUP | 4u << 8);
    EXPECT_EQ(GetMenuItemID(bar, 0), static_cast<uint32_t>(-1));
    EXPECT_EQ(GetMenuState(bar, 12, MF_BYCOMMAND), MF_GRAYED);
    EXPECT_EQ(GetMenuString(bar, 31, MF_BYCOMMAND), "&First");
    // Owner-drawn and back, as skinned menus do: what an item opens stays alive.
    const MenuHandle recent = GetSubMenu(file, 3);
    ModifyMenu(file, 3, MF_BYPOSITION | MF_POPUP | MF_OWNERDRAW, recent, {}, 3);
    EXPECT_EQ(GetMenuItemCount(GetSubMenu(file, 3)), 1);
    DeleteMenu(file, 3, MF_BYPOSITION);
    EXPECT_FALSE(IsMenu(recent));
    DestroyMenu(bar);
    EXPECT_FALSE(IsMenu(file));
    EXPECT_EQ(GetMenuState(file, 0, MF_BYPOSITION), static_cast<uint32_t>(-1));
}

TEST_F(Dialogs, PopupWindowExistsHiddenBeforeItsFirstItemIsMeasured) {
    const MenuHandle menu = CreatePopupMenu();
    AppendMenu(menu, MF_OWNERDRAW, 5);
    AppendMenu(menu, MF_OWNERDRAW, 6);
    const auto popup = [] {
        for (const WindowHandle window : EnumWindows())
            if (GetClassName(window) == "#32768")
                return IsWindowVisible(window) ? "visible" : "hidden";
        return "none";
    };
    const WindowHandle owner = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_INITMENUPOPUP)
            log.push_back(std::string("init ") + popup());
        if (m == WM_MEASUREITEM) {
            auto& item = *FromLParam<MeasureItem>(lp);
            item.width = 80, item.height = 20;
            log.push_back("measure " + std::to_string(item.item) + " " + popup());
            return LResult{1};
        }
        if (m == WM_DRAWITEM) {
            const auto& item = *FromLParam<DrawItem>(lp);
            log.push_back("draw " + std::to_string(item.item) + " " + std::to_string(item.action) +
                          " " + std::to_string(item.state));
            return LResult{1};
        }
        if (m == WM_COMMAND)
            log.push_back("command " + std::to_string(wp));
        return CallNextProcedure(w, m, wp, lp);
    });
    host.Then([&] { host.Key(VK_DOWN); });
    host.Then([&] { host.Key(VK_DOWN); });
    host.Then([&] { host.Key(VK_RETURN); });
    EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner), 6u);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("init none", "measure 5 hidden", "measure 6 hidden", "draw 5 1 0",
                                 "draw 6 1 0", "draw 5 2 1", "draw 5 2 0", "draw 6 2 1"));
    DestroyMenu(menu);
}

TEST_F(Dialogs, AMenuClosesOnAPressOutside) {
    const MenuHandle menu = CreatePopupMenu();
    AppendMenu(menu, 0, 5, "Item");
    const WindowHandle owner = Frame();
    bool still_open = false;
    host.Then([&] { host.MovePointer({420, 330}); });
    host.Then([&] { host.Release(); });
    host.Then([&] { still_open = GetTrackedMenu().menu == menu, host.Press(); });
    EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner), 0u);
    EXPECT_TRUE(still_open);
    host.Release();
    // So does one outside all windows, and the owner can end it as well.
    host.Then([&] { host.Click({1200, 1000}); });
    EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner), 0u);
    host.Then([&] { SendMessage(owner, WM_CANCELMODE); });
    EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner), 0u);
    DestroyMenu(menu);
}

// It is told to have left the owner when the menu opens under it.
TEST_F(Dialogs, AMouseThatHasNotMovedChoosesNothingByLettingGo) {
    const MenuHandle menu = CreatePopupMenu();
    AppendMenu(menu, 0, 5, "Item");
    const WindowHandle owner = Frame();
    const Point on_item = {210, 210};
    host.MovePointer(on_item);
    host.Press();
    host.RunUntilIdle();
    host.Then([&] { host_event::PointerLeft(on_item); });
    host.Then([&] { host.Release(); });
    host.Then([&] { host.Key(VK_ESCAPE); });
    EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner), 0u);
    DestroyMenu(menu);
}

TEST_F(Dialogs, BarOpensMenusAndMovesBetweenThem) {
    Log commands;
    const WindowHandle frame = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_COMMAND)
            commands.push_back(std::to_string(wp));
        return CallNextProcedure(w, m, wp, lp);
    });
    const MenuHandle bar = FileMenu();
    const MenuHandle edit = CreatePopupMenu();
    AppendMenu(edit, 0, 21, "&Undo");
    AppendMenu(bar, MF_POPUP, edit, "&Edit");
    SetMenu(frame, bar);
    host.RunUntilIdle();
    host.Then([&] { host.Key(VK_RIGHT); });  // To the next menu,
    host.Then([&] { host.Key(VK_RETURN); }); // whose first item is selected.
    host.Chord({VK_MENU}, 'F');
    host.RunUntilIdle();
    host.Then([&] { host.Key('R'); }); // A menu within the menu.
    host.Then([&] { host.Key('F'); });
    host.Chord({VK_MENU}, 'F');
    host.RunUntilIdle();
    EXPECT_THAT(commands, ElementsAre("21", "31"));
}

TEST_F(Dialogs, ARightClickOnTheCaptionOpensTheWindowsMenu) {
    const WindowHandle frame = Frame();
    ModifyStyle(frame, 0, WS_SYSMENU);
    host.Then([&] { host.Key(VK_UP); }); // To the last one, which closes.
    host.Then([&] { host.Key(VK_RETURN); });
    host.Click({250, 115}, host_event::Button::right);
    host.RunUntilIdle();
    EXPECT_FALSE(IsWindow(frame));
}

// "role name=value" of everything in a window, the parts in brackets.
std::string Spoken(const Accessible& object) {
    std::string text = std::to_string(static_cast<int>(object.role)) + " " + object.name;
    if (!object.value.empty())
        text += "=" + object.value;
    if (object.parts.empty())
        return text;
    text += " [";
    for (const Accessible& part : object.parts)
        text += (text.back() == '[' ? "" : ", ") + Spoken(part);
    return text + "]";
}

TEST_F(Dialogs, ScreenReadersHearEveryPartByItsName) {
    const WindowHandle frame = Frame();
    SetMenu(frame, FileMenu());
    const auto add = [&](std::string_view kind, std::string_view text, uint32_t style) {
        return CreateWindow({.class_name = kind,
                             .text = text,
                             .style = WS_CHILD | WS_VISIBLE | style,
                             .width = 50,
                             .height = 20,
                             .parent = frame});
    };
    RegisterControls();
    add("Static", "&Name", 0);
    add("Edit", "Ann", 0);
    const WindowHandle box = add("Button", "R&&D", BS_AUTOCHECKBOX);
    SendMessage(box, BM_SETCHECK, 1);
    const auto role = [](AccessibleRole one) { return std::to_string(static_cast<int>(one)); };
    const std::vector<Accessible> all = DescribeWindows();
    ASSERT_EQ(all.size(), 1u);
    EXPECT_EQ(Spoken(all[0]),
              role(AccessibleRole::window) + " Frame [" + role(AccessibleRole::menu_bar) + "  [" +
                  role(AccessibleRole::menu_item) + " File], " + role(AccessibleRole::label) +
                  " Name, " + role(AccessibleRole::field) + " Name=Ann, " +
                  role(AccessibleRole::check_box) + " R&D]");
    EXPECT_TRUE(all[0].parts.back().checked);

    // Whoever comes to one of several buttons hears what they are for.
    add("Static", "Sides", 0);
    add("Button", "One", BS_AUTORADIOBUTTON);
    add("Button", "Both", BS_AUTORADIOBUTTON);
    add("Button", "Print", 0);
    EXPECT_THAT(Spoken(DescribeWindows().front()),
                HasSubstr(role(AccessibleRole::group) + " Sides [" + role(AccessibleRole::label) +
                          " Sides, " + role(AccessibleRole::radio_button) + " One, " +
                          role(AccessibleRole::radio_button) + " Both], " +
                          role(AccessibleRole::button) + " Print"));

    // A unit behind a field does not say what the next button is for. Arrows share the field's
    // name.
    MoveWindow(add("Static", "mm", 0), {60, 0, 90, 20});
    add("Button", "Crop", BS_AUTOCHECKBOX);
    add("Static", "Copies", 0);
    add("Edit", "3", 0);
    add("msctls_updown32", "", 0);
    EXPECT_THAT(Spoken(DescribeWindows().front()),
                HasSubstr(" mm, " + role(AccessibleRole::check_box) + " Crop, " +
                          role(AccessibleRole::label) + " Copies, " + role(AccessibleRole::field) +
                          " Copies=3, " + role(AccessibleRole::spin_button) + " Copies"));
}

TEST_F(Dialogs, ScreenReadersHearWhatIsOnlyDrawn) {
    const std::string label = std::to_string(static_cast<int>(AccessibleRole::label)) + " ";
    std::string heard;
    host.Then([&] {
        heard = Spoken(DescribeWindows().front());
        host.Key(VK_RETURN);
    });
    MessageBox(0, "Save it?", "Program", MB_YESNO | MB_ICONQUESTION);
    EXPECT_THAT(heard, HasSubstr("Program [" + label + "Save it?, "));
    EXPECT_THAT(heard, Not(HasSubstr(label + "?")));

    // Of two texts one changes, and only its part is painted.
    std::string right = "One";
    const Rect part = {100, 10, 200, 30};
    const WindowHandle frame = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m != WM_PAINT)
            return CallNextProcedure(w, m, wp, lp);
        const PaintStruct paint = BeginPaint(w);
        paint.context->DrawText("&Left", {10, 10, 90, 30}, 0);
        paint.context->DrawText(right, part, 0);
        return LResult{0};
    });
    const auto hears = [&](const std::string& text) {
        host.RunUntilIdle();
        EXPECT_THAT(Spoken(DescribeWindows().front()), HasSubstr("[" + label + text + "]"));
    };
    hears("Left, " + label + "One");
    right = "Two";
    InvalidateRect(frame, &part);
    hears("Left, " + label + "Two");
    GetDC(frame)->DrawText("Three", part, 0);
    hears("Left, " + label + "Three");
    MoveWindow(frame, {0, 0, part.left, 200});
    hears("Left"); // The window has no room for more.
}

TEST_F(Dialogs, AcceleratorOfADisabledCommandDoesNotFire) {
    bool enabled = false;
    const WindowHandle frame = Frame([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_INITMENUPOPUP)
            EnableMenuItem(wp, 11, enabled ? 0 : MF_GRAYED);
        if (m == WM_COMMAND)
            log.push_back(std::to_string(LowWord(wp)) + " " + std::to_string(HighWord(wp)));
        return CallNextProcedure(w, m, wp, lp);
    });
    SetMenu(frame, FileMenu());
    const AcceleratorTable table = CreateAcceleratorTable(
        {{Accelerator::virtual_key | Accelerator::control, 'O', 11},
         {Accelerator::virtual_key | Accelerator::control | Accelerator::shift, 'O', 99}});
    const auto press = [&](std::vector<uint32_t> modifiers) {
        host.Chord(std::move(modifiers), 'O');
        int used = 0;
        for (Message message; PeekMessage(message);)
            if (TranslateAccelerator(frame, table, message))
                used++;
            else
                DispatchMessage(message);
        return used;
    };
    EXPECT_EQ(press({VK_CONTROL}), 1);
    EXPECT_THAT(log, ElementsAre());
    enabled = true;
    EXPECT_EQ(press({VK_CONTROL}), 1);
    EXPECT_EQ(press({VK_CONTROL, VK_SHIFT}), 1);
    EXPECT_EQ(press({}), 0);
    EXPECT_THAT(log, ElementsAre("11 1", "99 1"));
    log.clear();
    // Views hold the capture while the mouse rests on them; only its buttons keep keys away.
    SetCapture(frame);
    press({VK_CONTROL});
    EXPECT_THAT(log, ElementsAre("11 1"));
    host.MovePointer(GetWindowRect(frame).corner() + Point{50, 50});
    host.Press();
    press({VK_CONTROL});
    EXPECT_THAT(log, ElementsAre("11 1"));
    host.Release();
    ReleaseCapture();
}

TEST(Texts, InsertsInOrder) {
    const MessageValue values[] = {int64_t{3}, std::string_view("a%2")};
    EXPECT_EQ(FormatInOrder("%d of %s, 100%%", values), "3 of a%2, 100%");
    EXPECT_EQ(FormatInOrder("%03d %q %", values), "003 %q %");
}

TEST(Texts, ReasonsOfTheSystemAreOurOwnSentences) {
    const std::pair<std::errc, const char*> cases[] = {
        {std::errc::no_space_on_device, "The disk is full."},
        {std::errc::read_only_file_system, "Nothing can be changed there."},
        {std::errc::not_a_directory, "That is no folder."},
        {std::errc::io_error, "The drive does not answer."},
        {std::errc::too_many_links, "Too many links."}};
    for (const auto& [error, text] : cases) {
        EXPECT_EQ(DescribeReason(std::make_error_code(error)), text);
        EXPECT_EQ(DescribeReason({static_cast<int>(error), std::system_category()}), text);
        EXPECT_EQ(DescribeWriteReason(std::make_error_code(error)), text);
    }
    const auto gone = std::make_error_code(std::errc::no_such_file_or_directory);
    EXPECT_EQ(DescribeReason(gone), "It is no longer there.");
    EXPECT_EQ(DescribeWriteReason(gone), "Its folder is no longer there.");
    const auto closed = std::make_error_code(std::errc::permission_denied);
    EXPECT_EQ(DescribeReason(closed), "You have no right to use it.");
    EXPECT_EQ(DescribeWriteReason(closed), "Nothing can be changed there.");
}

TEST_F(Dialogs, CursorsComeFromResources) {
    ResourceWriter writer;
    writer.Add(resource_type::cursor, 133, "zoom_in");
    std::error_code error;
    SetResourceModule(Resources::FromMemory(writer.Contents(), error));
    EXPECT_EQ(LoadCursor(133), CursorShape::zoom_in);
    EXPECT_EQ(LoadCursor(134), CursorShape::arrow);
    SetResourceModule(nullptr);
}

} // namespace
} // namespace platform
