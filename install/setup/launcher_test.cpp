#include "install/setup/launcher.h"

#include <gtest/gtest.h>

namespace {

constexpr platform::LanguageId english = 0x0409, german = 0x0407;

TEST(Launcher, TurnsItsCommandLineIntoProperties) {
    const struct {
        std::vector<std::string> arguments;
        platform::LanguageId language;
        const char* text;
    } cases[] = {
        {{"SOFTWARE\\HALVEX\\Suite", "C:\\Program Files\\Albumist"},
         german,
         "INSTALLDIR=\"C:\\Program Files\\Albumist\"  CAMVEX=1  "
         "IPRINTERKEY=SOFTWARE\\HALVEX\\Suite REBOOT=S TRANSFORMS=:german "},
        {{"Software\\Halvex\\My Suite"},
         english,
         " CAMVEX=1  IPRINTERKEY=\"Software\\Halvex\\My Suite\" REBOOT=S  "},
        {{"--quiet", "/opt/my album", "--folder", "/menu"},
         english,
         "INSTALLDIR=\"C:\\opt\\my album\"  CAMVEX=1 MENUDIR=\"C:\\menu\"   REBOOT=S  "},
        {{"--quiet", "/opt/12\" prints\" --folder x"},
         english,
         "INSTALLDIR=\"C:\\opt\\12\"\" prints\"\" --folder x\"  CAMVEX=1   REBOOT=S  "},
        {{}, 0x0804, "     TRANSFORMS=:schinese "},
        {{"anything"}, 0x0404, "      "}, // Traditional Chinese gets English.
    };
    for (const auto& c : cases)
        EXPECT_EQ(MakePropertyText(ReadSetupOptions(c.arguments), GetSetupLanguage(c.language)),
                  c.text);
}

TEST(Launcher, FindsWhatFollowsAnOption) {
    EXPECT_EQ(FindOptionValue({"--quiet", "a b", "c"}, "--quiet"), "a b");
    EXPECT_EQ(FindOptionValue({"--quiet", "--folder", "x"}, "--quiet"), "");
    EXPECT_EQ(FindOptionValue({"--quiet"}, "--quiet"), "");
    EXPECT_EQ(FindOptionValue({"--quiet"}, "--folder"), std::nullopt);
}

} // namespace
