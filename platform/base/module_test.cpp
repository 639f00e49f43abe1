#include "platform/base/module.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/resource_records.h"
#include "platform/base/test_folder.h"

namespace platform {
namespace {

TEST(Module, FindsResourcesUnderTheNameOfALibrary) {
    TestFolder folder;
    ResourceWriter writer;
    EXPECT_TRUE(writer.Add(resource_type::string, 57344, "Albumist"));
    EXPECT_FALSE(writer.Add(resource_type::string, 57344, "again"));
    std::error_code error;
    ASSERT_TRUE(WriteFile(folder.path() + "Albumist_9.res", writer.Contents(), error));

    auto module = Module::Load(folder.path() + "albumist_9.dll", error);
    ASSERT_TRUE(module) << error.message();
    EXPECT_EQ(module->resources()->FindString(57344), "Albumist");
    EXPECT_EQ(module->Symbol("DllGetClassObject"), nullptr);
    EXPECT_FALSE(Module::Load(folder.path() + "Albumist_40C.dll", error));
    EXPECT_EQ(error, std::errc::no_such_file_or_directory);
    EXPECT_EQ(PathStripPath(GetModuleFileName()), "platform_base_test");
}

TEST(Resources, RefusesDamagedContainers) {
    ResourceWriter writer;
    writer.Add("ICI", "a", "data of a");
    writer.Add(resource_type::menu, 1, WriteMenu({MenuItem{"text", 1, 0, {}}}));
    const std::string sound = writer.Contents();
    std::error_code error;
    ASSERT_TRUE(Resources::FromMemory(sound, error));
    for (size_t length = 0; length < sound.size(); ++length)
        EXPECT_FALSE(Resources::FromMemory(sound.substr(0, length), error)) << length;
    // No single wrong byte may lead outside of the container.
    for (size_t i = 0; i < sound.size(); ++i) {
        std::string damaged = sound;
        damaged[i] = '\xFF';
        if (auto resources = Resources::FromMemory(damaged, error))
            LoadMenu(*resources, 1);
    }
}

TEST(Locale, KnowsLanguagesByNumberAndName) {
    EXPECT_EQ(LanguageFromName("fr_FR.UTF-8"), 0x040C);
    EXPECT_EQ(LanguageFromName("de"), 0x0407);
    EXPECT_EQ(LanguageFromName("fr_SN"), 0x000C);
    EXPECT_EQ(LanguageFromName("C"), 0);
    EXPECT_EQ(LanguageName(0x0009), "en");
    EXPECT_EQ(LanguageName(0x0C09), "en-AU");
}

TEST(Locale, NumbersInNamesStandAsPeopleCount) {
    const std::vector<std::string> names = {"IMG_9999.jpg",
                                            "IMG_10000.jpg",
                                            "Scan.jpg",
                                            "Scan 01.jpg",
                                            "Scan 1.jpg",
                                            "Scan 1 b.jpg",
                                            "Scan 2.jpg",
                                            "Scan 010.jpg",
                                            "Scan 10.jpg",
                                            "trip 2024-5-31",
                                            "trip 2024-12-01",
                                            "x" + std::string(40, '9'),
                                            "x1" + std::string(40, '0'),
                                            "Day 1\\9.jpg",
                                            "Day 2\\1.jpg",
                                            "Day 10\\1.jpg"};
    std::vector<std::string> sorted(names.rbegin(), names.rend());
    std::ranges::sort(sorted, {}, NameOrderKey);
    EXPECT_EQ(sorted, names);
}

// The locale is read once, so this takes a process of its own. It ends without the usual look for
// leaks, since the C library keeps what it has read of LOCPATH.
TEST(LocaleDeathTest, NamesStandAsTheUsersLanguageHasThem) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto are_in_order = [](std::initializer_list<const char*> names) {
        const TestFolder folder;
        const std::string german = folder.system() + "/de_DE.UTF-8";
        std::error_code error;
        Process::Start({"localedef", "-i", "de_DE", "-f", "UTF-8", german}, error)
            .WaitWithin(std::chrono::minutes(1));
        setenv("LOCPATH", folder.system().c_str(), 1);
        setenv("LC_ALL", "de_DE.UTF-8", 1);
        return std::ranges::is_sorted(names, {}, NameOrderKey);
    };
    EXPECT_EXIT(
        std::_Exit(!are_in_order({"Apfel", "Ärger", "birne", "Foto 1.jpg", "Foto 10.jpg", "Öl",
                                  "Österreich", "Zebra", "Tag\\b.jpg", "Tag am See\\a.jpg"})),
        testing::ExitedWithCode(0), "");
}

TEST(Process, HasItsOwnVariablesBesideThoseOfThisOne) {
    std::error_code error;
    setenv("ALBUMIST_TEST_KEPT", "1", 1);
    setenv("ALBUMIST_TEST_OWN", "1", 1);
    setenv("ALBUMIST_TEST_FILE", "/proc/self/fd/9", 1); // One of this process.
    const std::string check =
        "test \"$ALBUMIST_TEST_KEPT$ALBUMIST_TEST_OWN$ALBUMIST_TEST_FILE\" = 12";
    const Process process = Process::Start({"sh", "-c", check}, error, {"ALBUMIST_TEST_OWN=2"});
    EXPECT_EQ(process.WaitWithin(std::chrono::minutes(1)), 0);
}

} // namespace
} // namespace platform
