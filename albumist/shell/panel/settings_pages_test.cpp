// The pages Album, Paper and Print.
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/foundation/preferences.h"
#include "albumist/settings/printer/special_printer.h"
#include "albumist/shell/panel/panel_test.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/private_print_service.h"

using namespace platform;
using namespace testing;

namespace {

class SettingsPages : public PanelTest {
protected:
    // What all controls of the panel that are in sight show.
    std::string Shown() {
        std::string shown;
        for (const Window control : GetDescendants(Control(IDD_PANEL_BAR))) {
            if (!IsWindowVisible(control))
                continue;
            const std::string kind = GetClassName(control);
            const int value = kind == "Button"     ? IsChecked(control)
                              : kind == "ComboBox" ? GetComboChoice(control)
                                                   : 0;
            shown += std::to_string(GetDlgCtrlID(control)) + " " + GetWindowText(control) + " " +
                     std::to_string(value) + (IsWindowEnabled(control) ? "\n" : " off\n");
        }
        return shown;
    }

    // False for a control that has no other value to give, or opens a window.
    bool Change(Window control) {
        const auto id = static_cast<unsigned>(GetDlgCtrlID(control));
        const std::string kind = GetClassName(control);
        const bool is_push_button = GetWindowText(control).ends_with("...");
        const bool is_chosen_radio =
            IsChecked(control) && (id == IDC_PORTRAIT || id == IDC_LANDSCAPE ||
                                   (id >= IDC_FIXED_LAYOUT_1 && id <= IDC_MORE_FIXED_LAYOUTS));
        if (kind == "Button" && !is_push_button && !is_chosen_radio)
            Click(id);
        else if (const int count = GetComboCount(control); kind == "ComboBox" && count > 1)
            Choose(id, (GetComboChoice(control) + 1) % count);
        else if (kind == "Edit")
            Enter(id, id == IDC_PHOTO_WIDTH || id == IDC_PHOTO_HEIGHT ? (in_inches() ? "2" : "50")
                                                                      : "7");
        else
            return false;
        return true;
    }

    bool in_inches() { return app().GetPreferences().GetMeasurementUnits() == 1; }
};

class EveryControl : public SettingsPages, public WithParamInterface<const char*> {};

TEST_P(EveryControl, IsOneStepThatUndoTakesBack) {
    StartWithPrinter("Photo");
    AddPhotos(3);
    Choose(IDC_ALBUM_TYPE, GetParam());
    int changed = 0;
    for (unsigned tab : {IDC_ALBUM_TAB, IDC_PAPER_TAB}) {
        Click(tab);
        for (const Window control : GetDescendants(Control(IDD_PANEL_BAR))) {
            if (!IsWindowVisible(control) || !IsWindowEnabled(control) ||
                GetDlgCtrlID(control) == IDC_COLLAPSE_PANEL)
                continue;
            SCOPED_TRACE(GetDlgCtrlID(control));
            const std::string bytes = SavedBytes();
            const std::string shown = Shown();
            const int steps = document().GetUndoIndex();
            host.message_box_answers.assign(3, IDOK); // About settings that had to give way.
            const bool pressed = Change(control);
            if (pressed) {
                changed++;
                EXPECT_NE(SavedBytes(), bytes);
                EXPECT_EQ(document().GetUndoIndex(), steps + 1);
                Command(ID_EDIT_UNDO);
                EXPECT_EQ(SavedBytes(), bytes);
                EXPECT_EQ(Shown(), shown);
            }
            host.message_box_answers.clear();
        }
    }
    EXPECT_GE(changed, 3);
}

INSTANTIATE_TEST_SUITE_P(KindsOfAlbum, EveryControl,
                         Values("Photo album", "Contact sheet", "Prints of one size",
                                "Rows and columns", "One photo a page", "Perforated paper"));

TEST_F(SettingsPages, ChoosingWhatIsShownIsNoStep) {
    StartWithPrinter("Photo");
    Choose(IDC_ALBUM_TYPE, "Prints of one size");
    const int steps = document().GetUndoIndex();
    const int size = GetComboChoice(Control(IDC_PHOTO_SIZES));
    document().SetModifiedFlag(false);
    Click(IDC_PRINT_TAB);
    Enter(IDC_PRINT_COPIES, "0");
    EXPECT_EQ(TextOf(IDC_PRINT_COPIES), "1");
    Click(IDC_PAPER_TAB);
    Click(IDC_PORTRAIT);
    Click(IDC_ALBUM_TAB);
    Choose(IDC_PRINTER, "Photo");
    Choose(IDC_ALBUM_TYPE, "Prints of one size");
    Click(IDC_PHOTO_WIDTH);
    Click(IDC_PHOTO_HEIGHT);
    EXPECT_EQ(document().GetUndoIndex(), steps);
    EXPECT_FALSE(document().IsModified());
    EXPECT_EQ(GetComboChoice(Control(IDC_PHOTO_SIZES)), size);
}

TEST_F(SettingsPages, ANumberOutOfRangeIsToldAfterwardsAndNotTaken) {
    Start();
    app().GetPreferences().SetMeasurementUnits(0);
    Click(IDC_ALBUM_TAB);
    Choose(IDC_ALBUM_TYPE, "Contact sheet");
    const int rows = settings().GetContactRows();
    host.message_box_answers = {IDOK};
    Enter(IDC_CONTACT_ROWS, "51");
    EXPECT_THAT(Messages(), ElementsAre("This number can be from 1 to 50."));
    EXPECT_EQ(settings().GetContactRows(), rows);
    EXPECT_EQ(GetFocus(), Control(IDC_CONTACT_ROWS));

    // Esc takes the typing back, and the arrows count at once.
    host.Key(VK_ESCAPE);
    Settle();
    ASSERT_EQ(TextOf(IDC_CONTACT_ROWS), std::to_string(rows));
    host.Key(VK_UP);
    Settle();
    EXPECT_EQ(settings().GetContactRows(), rows + 1);

    Choose(IDC_ALBUM_TYPE, "Prints of one size");
    const std::string width = TextOf(IDC_PHOTO_WIDTH);
    host.message_box_answers = {IDOK};
    Enter(IDC_PHOTO_WIDTH, "2");
    EXPECT_THAT(Messages().back(), HasSubstr("at least 10"));
    EXPECT_EQ(TextOf(IDC_PHOTO_WIDTH), width);
    Enter(IDC_PHOTO_WIDTH, "42.5");
    EXPECT_DOUBLE_EQ(settings().GetPhotoSize().width, 42.5);
    EXPECT_EQ(GetComboChoice(Control(IDC_PHOTO_SIZES)),
              std::ssize(settings().GetPhotoSizeNames()) - 1);
}

TEST_F(SettingsPages, AnotherKindKeepsTheTitleAndTellsOfALostArrangement) {
    Start();
    AddPhotos(8);
    const ici::Root title = ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0));
    script::method(title, "TX_set_txt_only", "Italy 2026", nullptr, nullptr);
    document().Checkpoint();
    Click(IDC_ALBUM_TAB);
    for (const char* kind : {"Contact sheet", "One photo a page", "Photo album"}) {
        Choose(IDC_ALBUM_TYPE, kind);
        EXPECT_EQ(document().step_notice(), "");
    }
    EXPECT_EQ(script::call<std::string>("ALB_get_cover_words", document().album()), "Italy 2026");

    const ici::Root photo = ICI_Hold(document().pages().PagePhotos(Page(1))->at(0));
    document().photos().PhotoUserTransform(photo, UT_Matrix::Translation(9, 9), true, false, false);
    document().Checkpoint();
    Choose(IDC_ALBUM_TYPE, "Contact sheet");
    EXPECT_THAT(document().step_notice(), HasSubstr("Undo brings back your own arrangement"));
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(document().step_notice(), "");
    Choose(IDC_ALBUM_TYPE, "Contact sheet");
    Choose(IDC_ALBUM_TYPE, "Photo album");
    EXPECT_EQ(document().step_notice(), "");
}

TEST_F(SettingsPages, ATypedNumberCountsBeforeItsFieldIsLeft) {
    Start();
    ASSERT_TRUE(document().DoSave(folders.home() + "sheet.album"));
    Click(IDC_ALBUM_TAB);
    Choose(IDC_ALBUM_TYPE, "Contact sheet");
    const auto type = [&](unsigned field, std::string_view text) {
        Click(field);
        SelectAllInField(Control(field));
        host.Type(text);
        Settle();
    };
    type(IDC_CONTACT_ROWS, "7");
    ASSERT_NE(settings().GetContactRows(), 7);
    Command(ID_FILE_SAVE);
    EXPECT_EQ(settings().GetContactRows(), 7);
    EXPECT_FALSE(document().IsModified());
    EXPECT_EQ(GetFocus(), Control(IDC_CONTACT_ROWS));

    // The album has nothing to save yet, and the key still works.
    const auto press_save = [&] {
        host.Chord({VK_CONTROL}, 'S');
        Settle();
    };
    type(IDC_CONTACT_ROWS, "6");
    press_save();
    EXPECT_EQ(settings().GetContactRows(), 6);
    EXPECT_FALSE(document().IsModified());
    // Undo takes back what is being typed, and then what the album has taken.
    type(IDC_CONTACT_ROWS, "5");
    for (const char* shown : {"6", "7"}) {
        host.Chord({VK_CONTROL}, 'Z');
        Settle();
        EXPECT_EQ(TextOf(IDC_CONTACT_ROWS), shown);
    }
    EXPECT_EQ(settings().GetContactRows(), 7);
    // The message takes the focus, and comes once.
    type(IDC_CONTACT_ROWS, "88");
    const size_t told = Messages().size();
    host.Then([this] { host.Key(VK_RETURN); });
    press_save();
    ASSERT_EQ(Messages().size(), told + 1);
    EXPECT_THAT(Messages().back(), HasSubstr("from 1 to 50"));
    EXPECT_EQ(GetFocus(), Control(IDC_CONTACT_ROWS));

    // What cannot be taken is told, and neither saved around nor lost by closing.
    type(IDC_CONTACT_ROWS, "99");
    document().SetModifiedFlag(true);
    for (const unsigned command : {ID_FILE_SAVE, ID_APP_EXIT}) {
        host.message_box_answers = {IDOK};
        Command(command);
        EXPECT_THAT(Messages().back(), HasSubstr("from 1 to 50"));
        EXPECT_TRUE(document().IsModified());
    }
    host.message_box_answers = {IDOK};
    frame().SendMessage(WM_CLOSE);
    Settle();
    EXPECT_EQ(TextOf(IDC_CONTACT_ROWS), "99");

    type(IDC_CONTACT_ROWS, "7");
    Choose(IDC_ALBUM_TYPE, "Prints of one size");
    app().GetPreferences().SetMeasurementUnits(0);
    type(IDC_PHOTO_WIDTH, "42");
    Command(ID_FILE_SAVE);
    EXPECT_DOUBLE_EQ(settings().GetPhotoSize().width, 42);
}

TEST_F(SettingsPages, WhatAPrinterLacksIsLeftOut) {
    StartWithPrinter("Photo");
    EXPECT_TRUE(Control(IDC_FREE_BORDERLESS));
    const int lower_top = GetWindowRect(Control(IDC_FREE_MARGINS)).top;
    Choose(IDC_PRINTER, "Lab 10");
    EXPECT_FALSE(Control(IDC_FREE_BORDERLESS));
    EXPECT_LT(GetWindowRect(Control(IDC_FREE_MARGINS)).top, lower_top);

    Choose(IDC_PRINTER, "PDF file");
    Click(IDC_PRINT_TAB);
    EXPECT_FALSE(CanUse(IDC_PRINT_COPIES)); // It makes one.
    Click(IDC_PAPER_TAB);
    EXPECT_EQ(TextOf(IDC_PRINTER), "PDF file");
    for (unsigned id : {IDC_CARTRIDGE, IDC_MEDIA_TYPE, IDC_PAPER_SOURCE, IDC_MIDDLE_LINE})
        EXPECT_FALSE(Control(id)) << id;
}

TEST_F(SettingsPages, OnlyAChangeOfDevicesBringsTheNewListOfPrinters) {
    StartWithPrinter("Photo");
    const int count = GetComboCount(Control(IDC_PRINTER));
    document().SetModifiedFlag(false);
    printers.Remove("Card");
    frame().SendMessage(WM_SETTINGCHANGE, 0, AsLParam("Devices"));
    EXPECT_EQ(GetComboCount(Control(IDC_PRINTER)), count);
    frame().SendMessage(WM_SETTINGCHANGE, 0, AsLParam("devices"));
    EXPECT_EQ(GetComboCount(Control(IDC_PRINTER)), count - 1);
    EXPECT_EQ(app().core().printer().GetPrinterName(), "Photo");
    EXPECT_FALSE(document().IsModified());
}

TEST_F(SettingsPages, AnAlbumKeepsAPrinterThatIsAwayAndTheSettingsForItRest) {
    StartWithPrinter("Photo");
    AddPhotos(2);
    document().SetModifiedFlag(false);
    const std::string bytes = SavedBytes();
    const std::string description = printers.Text("Photo");
    const auto tell = [&] { frame().SendMessage(WM_SETTINGCHANGE, 0, AsLParam("devices")); };
    for (bool away : {true, false}) {
        if (away)
            printers.Remove("Photo");
        else
            printers.Describe("Photo", description);
        tell();
        EXPECT_FALSE(document().IsModified());
        EXPECT_EQ(SavedBytes(), bytes);
        Click(IDC_PRINT_TAB);
        EXPECT_EQ(TextOf(IDC_PRINTER), away ? "Photo (not available)" : "Photo");
        EXPECT_EQ(CanUse(IDC_NORMAL_QUALITY), !away);
        EXPECT_TRUE(CanUse(ID_FILE_PRINT));
        Click(IDC_PAPER_TAB);
        EXPECT_EQ(CanUse(IDC_PAPER_SIZE), !away);
        Click(IDC_ALBUM_TAB);
        EXPECT_EQ(Chosen(IDC_PRINTER), "Photo");
        EXPECT_EQ(CanUse(IDC_FREE_MARGINS), !away);
    }

    printers.Remove("Photo");
    tell();
    Click(IDC_PRINT_TAB);
    host.message_box_answers = {IDYES};
    Click(ID_FILE_PRINT);
    EXPECT_EQ(GetFocus(), Control(IDC_PRINTER)); // Where another is chosen.
}

TEST_F(SettingsPages, APrinterThatDoesNotAnswerCanBeGivenUp) {
    PrivatePrintService service;
    ASSERT_TRUE(WaitForPrinter(service.printer));
    StartWithPrinter("Photo");
    Click(IDC_ALBUM_TAB);
    service.Stop();
    const File silent = SilentPrintService(getenv("CUPS_SERVER"));
    host.Then([&] { ClickWithoutWaiting(IDCANCEL); });
    Choose(IDC_PRINTER, service.printer);
    EXPECT_EQ(Chosen(IDC_PRINTER), "Photo");
    EXPECT_EQ(settings().application_printer().GetPrinterName(), "Photo");
}

TEST_F(SettingsPages, AnAlbumThatCameWithoutItsPrinterTakesItUpWhenThatIsBack) {
    StartWithPrinter("Photo");
    AddPhotos(2);
    const std::string path = folders.home() + "Lake.album";
    ASSERT_TRUE(document().DoSave(path));
    Choose(IDC_PRINTER, "Lab 10");
    const std::string description = printers.Text("Photo");
    printers.Remove("Photo");
    ASSERT_TRUE(app().Open(path));
    Settle();
    const auto printer = [&] {
        Click(IDC_ALBUM_TAB);
        return Chosen(IDC_PRINTER);
    };
    EXPECT_EQ(printer(), "Lab 10");

    const auto bring_it_back = [&] {
        printers.Describe("Photo", description);
        frame().SendMessage(WM_SETTINGCHANGE, 0, AsLParam("devices"));
        EXPECT_EQ(printer(), "Photo");
    };
    bring_it_back();
    EXPECT_FALSE(document().IsModified());
    EXPECT_FALSE(document().IsUndoAvailable());

    // Also between two changes, which stay the only steps.
    Choose(IDC_PRINTER, "Lab 10");
    printers.Remove("Photo");
    ASSERT_TRUE(app().Open(path));
    Settle();
    AddPhotos(1);
    EXPECT_EQ(printer(), "Lab 10");
    const int steps = document().GetUndoIndex();
    bring_it_back();
    EXPECT_TRUE(document().IsModified());
    EXPECT_EQ(document().GetUndoIndex(), steps);
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(printer(), "Photo");
    EXPECT_FALSE(document().IsUndoAvailable());
    Command(ID_EDIT_REDO);
    EXPECT_EQ(document().GetUndoIndex(), steps);
    EXPECT_EQ(printer(), "Photo");
}

TEST_F(SettingsPages, TheMarginsDialogIsOneStepOrNone) {
    Start();
    Click(IDC_ALBUM_TAB);
    const int steps = document().GetUndoIndex();
    for (const unsigned answer : {IDCANCEL, IDOK}) {
        host.Then([&] { settings().SetTopMargin(33); });
        host.Then([&] { ClickWithoutWaiting(answer); });
        Click(IDC_FREE_MARGINS);
        EXPECT_EQ(document().GetUndoIndex(), steps + (answer == IDOK));
        EXPECT_EQ(settings().GetMargins()[ASG_top] == 33, answer == IDOK);
    }
}

TEST_F(SettingsPages, ABindingChangesNoPages) {
    Start();
    AddPhotos(1);
    Click(IDC_ALBUM_TAB);
    const int steps = document().GetUndoIndex();
    host.Then([&] { ClickWithoutWaiting(IDOK); });
    Click(IDC_BINDING_OPTIONS);
    EXPECT_EQ(document().GetUndoIndex(), steps);

    Command(ID_ADD_PAGE);
    const int pages = document().printing().GetNumPrintablePages();
    host.Then([&] { settings().SetBindingIndex(1); });
    host.Then([&] { ClickWithoutWaiting(IDOK); });
    Click(IDC_BINDING_OPTIONS);
    EXPECT_EQ(settings().GetBookletBinding(), ASG_Binding::left);
    EXPECT_EQ(document().printing().GetNumPrintablePages(), pages);
}

TEST_F(SettingsPages, ThePrintPageHandsItsChoicesToThePrinter) {
    StartWithPrinter("Photo");
    AddPhotos(6);
    const AB_SpecialPrinterPixie& printer = app().core().printer();
    Command(ID_SHOW_PRINT_PAGE);
    EXPECT_TRUE(CanUse(ID_FILE_PRINT));
    EXPECT_EQ(GetFocus(), Control(ID_FILE_PRINT)); // Enter prints.
    EXPECT_FALSE(CanUse(ID_STOP_PRINTING));
    EXPECT_FALSE(CanUse(IDC_PRINT_SHEETS));

    Click(IDC_BEST_QUALITY);
    EXPECT_EQ(settings().GetQuality(), PP_best_quality);
    Click(IDC_PRINTER_OPTION);
    EXPECT_EQ(printer.GetOption26(), IsChecked(Control(IDC_PRINTER_OPTION)));
    Enter(IDC_PRINT_COPIES, "12");
    Enter(IDC_PRINT_COPIES, "0");
    EXPECT_EQ(printer.GetCopies(), 12);
    EXPECT_EQ(TextOf(IDC_PRINT_COPIES), "12");

    Click(IDC_PRINT_CHOSEN);
    const Window sheets = Control(IDC_PRINT_SHEETS);
    const auto turn_over = [&](int row) {
        host.Click(CornerOfRow(sheets, row) + Point{30, 5});
        host.AdvanceClock(1000);
        Settle();
    };
    ASSERT_EQ(GetListCount(sheets), document().printing().GetNumPrintablePages());
    EXPECT_FALSE(CanUse(ID_FILE_PRINT));
    turn_over(1);
    EXPECT_TRUE(CanUse(ID_FILE_PRINT));
    EXPECT_THAT(printer.GetSelectedPages(), ElementsAre(1));
}

TEST_F(SettingsPages, TheNextAlbumBeginsWithOneCopy) {
    StartWithPrinter("Photo");
    settings().SetCopies(3);
    document().SetModifiedFlag(false);
    Command(ID_FILE_NEW);
    Command(ID_SHOW_PRINT_PAGE);
    EXPECT_EQ(TextOf(IDC_PRINT_COPIES), "1");
    EXPECT_EQ(app().core().printer().GetCopies(), 1);
}

} // namespace
