// What settings need around them in a test or a benchmark: scripts, texts, the test printers with
// the rules of "Card", preferences, and an album that only keeps what it is given.
#pragma once

#include <string>
#include <vector>

#include "albumist/foundation/preferences.h"
#include "albumist/settings/album.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/record.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/base/test_folder.h"
#include "platform/print/testing/test_printers.h"

class ASG_TestAlbum : public ASG_Album {
public:
    ici::Root GetFixedSettings() override { return Get("fixed_options"); }
    ici::Root GetBookletSettings() override { return Get("booklet_settings"); }
    ici::Root GetContactSheetSettings() override { return Get("contact_sheet_settings"); }
    ici::Root GetPrinterSettings() override { return Get("printer_settings"); }
    ici::Root GetMarginSettings() override { return Get("margins"); }
    bool SetFixedSettings(const ici::Value& s) override { return Set("fixed_options", s); }
    bool SetBookletSettings(const ici::Value& s) override { return Set("booklet_settings", s); }
    bool SetContactSheetSettings(const ici::Value& s) override {
        return Set("contact_sheet_settings", s);
    }
    bool SetPrinterSettings(const ici::Value& s) override { return Set("printer_settings", s); }
    bool SetMarginSettings(const ici::Value& s) override { return Set("margins", s); }

    ASG_ItemState GetFrontCoverState() override { return State("front_cover"); }
    ASG_ItemState GetBackCoverState() override { return State("back_cover"); }
    ASG_ItemState GetPageNumberingState() override { return State("page_numbering"); }
    void SetCovers(ASG_ItemState front, ASG_ItemState back) override;
    void SetPageNumbering(ASG_ItemState state) override { SetState("page_numbering", state); }
    void UpdateToNewSettings() override { updates++; }

    ASG_Record operator[](std::string_view key) const { return ASG_Record(root_).Record(key); }
    // As in a file: the album's structure as text, and back.
    std::string Save() const;
    void Load(std::string_view text);

    int updates = 0;
    std::vector<std::string> changed; // The keys that were given another value.
    std::string failing_key;

private:
    ici::Root Get(std::string_view key) const { return ICI_Hold((*this)[key].ToScript()); }
    bool Set(std::string_view key, const ici::Value& value);
    ASG_ItemState State(std::string_view key) const;
    void SetState(std::string_view key, ASG_ItemState state);

    ici::Root root_ = ICI_Hold(Scripting().make_struct());
};

// Scripts, texts, printers and data files, for as long as it lives.
class ASG_TestSurroundings {
public:
    ASG_TestSurroundings();
    ASG_TestSurroundings(const ASG_TestSurroundings&) = delete;
    ~ASG_TestSurroundings();

    void WriteDataFile(const std::string& name, std::string_view text);

    platform::TestPrinters printers;

private:
    platform::TestFolder data_folder_;
};

// The application with its one album.
class ASG_TestApplication : public ASG_TestSurroundings {
public:
    // `at_start_up` also stands for a new run of the program, with the preferences of the last.
    bool NewAlbum(bool at_start_up = true);
    bool OpenAlbum(std::string_view text, bool at_start_up = true);
    void ChoosePrinter(std::string_view name);
    void ChoosePaper(std::string_view name);
    ASG_Record Preferences() const;

    APP_Prefs preferences{"HKEY_CURRENT_USER\\test"};
    AB_SpecialPrinterPixie printer;
    ASG_TestAlbum album;
    ASG_Orchestrator settings;

private:
    void Begin(std::string_view text, bool at_start_up);
};

// Asks for all that a control panel shows.
class ASG_TestPanel : public STG_ControlSet {
public:
    void OnSettingsChanged(STG_Orchestrator* orchestrator) override;
    void OnSettingsFailed(STG_Orchestrator*) override { failures++; }

    std::string shown;
    int refreshes = 0;
    int failures = 0;
};
