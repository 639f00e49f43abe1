#include "albumist/foundation/preferences.h"

#include <sys/wait.h>
#include <unistd.h>

#include "albumist/foundation/foundation_test.h"
#include "albumist/foundation/message_requester.h"
#include "platform/base/registry.h"
#include "platform/base/test_folder.h"

namespace {

class Preferences : public Foundation {
protected:
    Preferences() {
        setenv("XDG_CONFIG_HOME", folder.system().c_str(), 1);
        platform::UserRegistry().RemoveTree(key, ignored);
    }
    ~Preferences() override { platform::UserRegistry().RemoveTree(key, ignored); }

    const std::string key = "HKEY_CURRENT_USER\\Software\\Albumist tests\\1.0\\album_gui";
    platform::TestFolder folder;
    std::error_code ignored;
};

TEST_F(Preferences, SurviveARestart) {
    {
        APP_Prefs preferences(key);
        preferences.Load();
        int columns = 4;
        EXPECT_FALSE(preferences.GetInt("num_columns", columns));
        EXPECT_EQ(preferences.GetCameraRotationDirection(), 1);
        EXPECT_EQ(preferences.GetEdgeToEdgeOverprint(), 3);
        EXPECT_EQ(preferences.GetFetchViewStyle(), 33026);
        preferences.SetInt("num_columns", -2147483647);
        preferences.SetString("export_dir", "C:\\a \"b\"\n\x01ä");
        preferences.SetUseExifPrintOnly(true);
        const ici::Value window =
            Evaluate("[struct sizes = [array 1.0, 2.5e-7, 1e300, -3.0, NULL], "
                     "call = sprintf, names = [set \"a\", 2]]");
        Scripting().assign(preferences.GetStructure(), "album settings", window);
        preferences.Save();
    }
    StopScripting();
    StartScripting();
    APP_Prefs preferences(key);
    preferences.Load();
    int columns = 0;
    std::string path;
    EXPECT_TRUE(preferences.GetInt("num_columns", columns));
    EXPECT_TRUE(preferences.GetString("export_dir", path));
    EXPECT_EQ(columns, -2147483647);
    EXPECT_EQ(path, "C:\\a \"b\"\n\x01ä");
    EXPECT_TRUE(preferences.GetUseExifPrintOnly());
    Scripting().define(Scripting().globals(), "saved",
                       Scripting().fetch(preferences.GetStructure(), "album settings"));
    EXPECT_EQ(Evaluate<int>("eq(ICI_deep_atom(saved), ICI_deep_atom([struct sizes = "
                            "[array 1.0, 2.5e-7, 1e300, -3.0, NULL], names = [set \"a\", 2]]))"),
              1);
}

TEST_F(Preferences, TwoProgramsKeepWhatEachHasChanged) {
    APP_Prefs first(key), second(key);
    first.SetString("export_dir", "C:\\old");
    first.SetInt("num_columns", 3);
    first.Save();
    second.Load();
    first.SetMeasurementUnits(1);
    first.SetString("export_dir", "C:\\new");
    first.Save();
    second.SetInt("num_columns", 4);
    second.Save();
    second.RenewChoices();
    EXPECT_EQ(second.GetMeasurementUnits(), 1); // So it can be set back there.
    second.SetMeasurementUnits(0);
    second.Save();
    first.Save();

    APP_Prefs next(key);
    next.Load();
    int columns = 0;
    std::string path;
    EXPECT_EQ(next.GetMeasurementUnits(), 0);
    EXPECT_TRUE(next.GetString("export_dir", path));
    EXPECT_EQ(path, "C:\\new");
    EXPECT_TRUE(next.GetInt("num_columns", columns));
    EXPECT_EQ(columns, 4);
}

TEST_F(Preferences, TwoProgramsKeepTheirPartsOfAGroup) {
    const auto choose = [](APP_Prefs& preferences, const char* name, int value) {
        const ici::Value group = Scripting().fetch(preferences.GetStructure(), "album_settings");
        Scripting().assign(group, name, value);
    };
    APP_Prefs first(key), second(key), next(key);
    Scripting().assign(first.GetStructure(), "album_settings", Evaluate("[struct rows = 1]"));
    first.Save();
    second.Load();
    choose(first, "rows", 2);
    choose(second, "columns", 3);
    first.Save();
    second.Save();
    next.Load();
    const ici::Value group = Scripting().fetch(next.GetStructure(), "album_settings");
    EXPECT_EQ(Scripting().fetch(group, "rows").integer(), 2);
    EXPECT_EQ(Scripting().fetch(group, "columns").integer(), 3);
}

TEST_F(Preferences, ProgramsThatEndTogetherKeepTheirChanges) {
    constexpr int programs = 4;
    std::vector<pid_t> ending;
    for (int i = 0; i < programs; i++) {
        ending.push_back(fork());
        if (ending.back() == 0) {
            APP_Prefs preferences(key);
            for (int round = 0; round < 10; round++) {
                preferences.SetInt(std::to_string(i) + " " + std::to_string(round), round);
                preferences.Save();
            }
            _exit(0);
        }
    }
    for (const pid_t program : ending)
        waitpid(program, nullptr, 0);
    APP_Prefs next(key);
    next.Load();
    int found = 0, value = 0;
    for (int i = 0; i < programs; i++)
        for (int round = 0; round < 10; round++)
            found += next.GetInt(std::to_string(i) + " " + std::to_string(round), value);
    EXPECT_EQ(found, programs * 10);
}

TEST_F(Preferences, DamagedOnesAreSetAside) {
    const std::string text = "[struct num_columns = 3, remove(\"C:\\\\x\")";
    platform::UserRegistry().Write(key, "preferences", text, ignored);
    APP_Prefs preferences(key);
    preferences.Load();
    EXPECT_EQ(preferences.GetFetchNumPhotos(9), 9);
    preferences.SetInt("num_columns", 2);
    preferences.Save();
    EXPECT_EQ(platform::ReadRegistryText(key, "damaged preferences"), text);
}

TEST_F(Preferences, WindowsComeBackOnlyWhereTheyCanBeSeen) {
    APP_Prefs preferences(key);
    const auto make = [](int x) {
        return platform::CreateWindow({.class_name = "AS_MessageRequester",
                                       .style = platform::WS_POPUP,
                                       .x = x,
                                       .y = 50,
                                       .width = 300,
                                       .height = 200});
    };
    const AS_MessageRequester registers_the_class;
    const platform::WindowHandle seen = make(100), lost = make(1275);
    preferences.SaveWindowPlacement("seen", seen);
    preferences.SaveWindowPlacement("lost", lost);
    platform::WindowCreation creation;
    EXPECT_FALSE(preferences.RestoreWindowPlacement("unknown", creation));
    EXPECT_FALSE(preferences.RestoreWindowPlacement("lost", creation));
    EXPECT_EQ(creation.width, 0);
    EXPECT_TRUE(preferences.RestoreWindowPlacement("seen", creation));
    EXPECT_EQ(creation.x, 100);
    EXPECT_EQ(creation.height, 200);
    platform::DestroyWindow(seen);
    platform::DestroyWindow(lost);
}

} // namespace
