#include "platform/base/path.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <set>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

#include "platform/base/file_reader.h"
#include "platform/base/last_resort.h"
#include "platform/base/patience.h"
#include "platform/base/temporary.h"
#include "platform/base/test_folder.h"
#include "platform/testing/no_new_threads.h"

namespace platform {
namespace {

TEST(Path, ChangesBetweenTheTwoForms) {
    const char* cases[][3] = {
        // Either form, the program's, the system's.
        {"/home/me/a.jpg", "C:\\home\\me\\a.jpg", "/home/me/a.jpg"},
        {"C:\\home\\me", "C:\\home\\me", "/home/me"},
        {"c:/home//me", "c:\\home\\me", "/home/me"},
        {"a/b.jpg", "a\\b.jpg", "a/b.jpg"},
        {"/tmp/12:30.jpg", "C:\\tmp\\12\uF03A30.jpg", "/tmp/12:30.jpg"},
        {"/tmp/a\\b", "C:\\tmp\\a\uF05Cb", "/tmp/a\\b"},
        {"x:y.jpg", "x\uF03Ay.jpg", "x:y.jpg"},
        {"/", "C:\\", "/"},
        {"D:\\album\\a.jpg", "D:\\album\\a.jpg", "D:\\album\\a.jpg"},
    };
    for (auto& [path, program, system] : cases) {
        EXPECT_EQ(ProgramPath(path), program);
        EXPECT_EQ(DisplayPath(ProgramPath(path)), system);
    }
    EXPECT_EQ(SystemPath("D:\\a"), "");
    EXPECT_EQ(SystemPath("C:\\a:stream"), "");
}

TEST(Path, FindsNamesWithoutRegardToCaseButPrefersTheExactOne) {
    TestFolder folder;
    namespace fs = std::filesystem;
    fs::create_directories(folder.system() + "/Photos/Été");
    fs::create_directories(folder.system() + "/both");
    for (const char* name : {"/Photos/Été/Beach.JPG", "/both/b.jpg", "/both/B.jpg"})
        fclose(fopen((folder.system() + name).c_str(), "w"));
    EXPECT_EQ(SystemPath(folder.path() + "PHOTOS\\éTÉ\\beach.jpg"),
              folder.system() + "/Photos/Été/Beach.JPG");
    EXPECT_EQ(SystemPath(folder.path() + "both\\b.jpg"), folder.system() + "/both/b.jpg");
    EXPECT_EQ(SystemPath(folder.path() + "both\\b.JPG"), folder.system() + "/both/B.jpg");
    // A new file goes into the folder that is there and keeps the spelling given.
    EXPECT_EQ(SystemPath(folder.path() + "photos\\New\\a.jpg"),
              folder.system() + "/Photos/New/a.jpg");
}

TEST(Path, TakesPathsApartAndPutsThemTogether) {
    EXPECT_EQ(PathStripPath("C:\\a\\b.tar.gz"), "b.tar.gz");
    EXPECT_EQ(PathRemoveFileSpec("C:\\a\\b.jpg"), "C:\\a");
    EXPECT_EQ(PathRemoveFileSpec("C:\\a"), "C:\\");
    EXPECT_EQ(PathFindExtension("C:\\a.b\\c"), "");
    EXPECT_EQ(PathFindExtension("C:\\a.b\\c.jpg"), ".jpg");
    EXPECT_EQ(PathAppend("C:\\a\\", "..\\b\\.\\c"), "C:\\b\\c");
    EXPECT_EQ(PathAppend("C:\\", "..\\.."), "C:\\");
    EXPECT_EQ(PathCombine("C:\\a", "b"), "C:\\a\\b");
    EXPECT_EQ(PathCombine("C:\\a", "\\b"), "\\b");
    EXPECT_TRUE(PathIsRoot("C:\\"));
    EXPECT_FALSE(PathIsRoot("C:"));
    EXPECT_EQ(PathCompactPathEx("/home/me/photos/At 12:30.jpg", 24), "/home/me.../At 12:30.jpg");
    EXPECT_EQ(PathCompactPathEx("/a.jpg", 18), "/a.jpg");
}

TEST(Path, MatchesPatterns) {
    EXPECT_TRUE(PathMatchSpec("Beach.JPG", "*.tif; *.jpg"));
    EXPECT_TRUE(PathMatchSpec("été.jpg", "?T?.*"));
    EXPECT_TRUE(PathMatchSpec("README", "*.*"));
    EXPECT_FALSE(PathMatchSpec("a.jpeg", "*.jpg;*.png"));
    EXPECT_FALSE(PathMatchSpec("a", ""));
}

TEST(File, ReplacesAWholeFileOrLeavesItAsItWas) {
    TestFolder folder;
    std::string path = folder.path() + "a.txt";
    std::error_code error;
    ASSERT_TRUE(WriteFile(path, "old", error));
    {
        FileReplacement half(path, error);
        half.file().Write("ne", 2, error);
    }
    EXPECT_EQ(ReadFile(path, error), "old");
    ASSERT_TRUE(WriteFile(path, "new", error));
    EXPECT_EQ(ReadFile(path, error), "new");
    EXPECT_EQ(ListFolder(folder.path(), "*.*", error).size(), 1u) << "A temporary file was left";
    EXPECT_TRUE(WriteFile(folder.path() + std::string(255, 'n'), "", error)) << error.message();
    EXPECT_FALSE(WriteFile("C:\\dev\\null", "", error)) << "A device became a file";
    EXPECT_FALSE(ReadFile(folder.path() + "missing", error));
    EXPECT_EQ(error, std::errc::no_such_file_or_directory);
    File full("C:\\dev\\full", Open::writing, error);
    EXPECT_FALSE(full.Write("x", 1, error));
    EXPECT_EQ(error, std::errc::no_space_on_device);
}

TEST(File, ReadsNoPipe) {
    TestFolder folder;
    ASSERT_EQ(mkfifo((folder.system() + "/a.jpg").c_str(), 0600), 0);
    std::error_code error;
    EXPECT_FALSE(ReadFile(folder.path() + "a.jpg", error));
    EXPECT_EQ(error, std::errc::operation_not_supported);
}

TEST(File, SweepsUpWhatASuddenEndHasLeft) {
    using namespace std::chrono_literals;
    namespace fs = std::filesystem;
    TestFolder folder;
    const fs::path old = folder.system() + "/.albumist-unfinished-00000001";
    const fs::path young = folder.system() + "/.albumist-unfinished-00000002";
    const fs::path other = folder.system() + "/.albumist";
    std::error_code error;
    for (const fs::path& path : {old, young, other}) {
        std::ofstream(path) << "x";
        fs::last_write_time(path, fs::file_time_type::clock::now() - (path == young ? 23h : 25h));
    }
    ASSERT_TRUE(WriteFile(folder.path() + "a.album", "", error));
    EXPECT_FALSE(fs::exists(old));
    EXPECT_TRUE(fs::exists(young) && fs::exists(other));
}

TEST(Patience, LeavesASilentFolderBehind) {
    using namespace std::chrono_literals;
    SetDiskPatience(1s);
    const auto answer = std::make_shared<std::promise<void>>();
    const auto asked = std::make_shared<std::atomic<int>>(0);
    const auto question = [asked, answer = answer->get_future().share()] {
        ++*asked;
        answer.wait();
    };
    EXPECT_FALSE(AskDisk("C:\\silent", question));
    EXPECT_FALSE(AskDisk("C:\\silent", question)) << "It still owes an answer";
    EXPECT_FALSE(AskDisk("C:\\silent\\photos\\a.jpg", question)) << "Nor does what is in it";
    EXPECT_EQ(*asked, 1);
    // It may be a drive that is mounted beside an album.
    EXPECT_TRUE(PathFileExists("C:\\dev"));
    answer->set_value();
    while (!AskDisk("C:\\silent", question)) {
    }
    SetDiskPatience(0ms);
}

TEST(Patience, GivesUpReadingWhereNothingAnswers) {
    using namespace std::chrono_literals;
    TestFolder folder;
    const std::string path = folder.path() + "a.jpg";
    std::ofstream(SystemPath(path)) << std::string(1 << 20, 'x');
    std::error_code error;
    SetDiskPatience(500ms);
    FileReader opened(path, error);
    std::string all(1 << 20, ' ');
    EXPECT_EQ(opened.Read(all.data(), 3, error), 3);
    EXPECT_EQ(opened.Seek(1, SEEK_CUR, error), 4);
    EXPECT_EQ(opened.Read(all.data(), all.size(), error), all.size() - 4);
    EXPECT_EQ(all, std::string(all.size() - 4, 'x') + "    ");
    EXPECT_EQ(opened.Seek(0, SEEK_SET, error), 0);

    std::promise<void> answer;
    AskDisk(PathRemoveFileSpec(path), [until = answer.get_future().share()] { until.wait(); });
    char byte;
    EXPECT_EQ(opened.Read(&byte, 1, error), 0);
    EXPECT_EQ(error, std::errc::timed_out);
    EXPECT_FALSE(FileReader(path, error));
    EXPECT_EQ(error, std::errc::timed_out);
    EXPECT_FALSE(GetFileInfo(path, error));
    EXPECT_EQ(error, std::errc::timed_out);
    answer.set_value();
    SetDiskPatience(0ms);
}

// Each part in time, all of them not.
TEST(Patience, ASlowDiskIsNotSilent) {
    using namespace std::chrono_literals;
    SetDiskPatience(250ms);
    EXPECT_TRUE(AskDisk("C:\\slow", [] {
        for (int i = 0; i < 30; ++i) {
            std::this_thread::sleep_for(20ms);
            NoteDiskAnswer();
        }
    }));
    SetDiskPatience(0ms);
}

TEST(Patience, OnlyASlowDiskIsAskedSeveralThingsAtOnce) {
    using namespace std::chrono_literals;
    for (const auto answer_time : {0ms, 20ms}) {
        std::vector<std::thread::id> askers(20);
        std::thread::id asker;
        SetDiskPatience(250ms);
        EXPECT_TRUE(AskDisk("C:\\slow", [&] {
            asker = std::this_thread::get_id();
            AskAboutEach(askers.size(), [&](size_t i) {
                std::this_thread::sleep_for(answer_time);
                askers[i] = std::this_thread::get_id();
            });
        }));
        SetDiskPatience(0ms);
        const std::set<std::thread::id> different(askers.begin(), askers.end());
        EXPECT_FALSE(different.contains({})) << "Nobody has asked one of the questions";
        if (answer_time == 0ms)
            EXPECT_EQ(different, std::set{asker});
        else
            EXPECT_GT(different.size(), 2u);
    }
}

TEST(Patience, SurveysManyFolders) {
    TestFolder folder;
    std::vector<std::string> paths;
    for (int i = 0; i < 60; ++i) {
        const std::string name = std::to_string(i % 3) + "\\" + std::to_string(i);
        std::filesystem::create_directories(folder.system() + "/" + std::to_string(i % 3));
        if (i % 2 == 0)
            std::ofstream(SystemPath(folder.path() + name)) << std::string(size_t(i), 'x');
        paths.push_back(folder.path() + name);
    }
    const auto answers = FileSurvey(paths).Wait(DiskPatience(0));
    for (size_t i = 0; i < answers.size(); ++i) {
        EXPECT_FALSE(answers[i].is_silent);
        EXPECT_EQ(answers[i].info ? answers[i].info->size : 1, i % 2 == 0 ? i : 1);
    }
}

TEST(Patience, DoesItsWorkAlsoWhereNoThreadCanBegin) {
    using namespace std::chrono_literals;
    TestFolder folder;
    const std::string path = folder.path() + "a.jpg";
    std::ofstream(SystemPath(path)) << "abc";
    const auto work = [&path] {
        const NoNewThreads limit;
        SetDiskPatience(250ms);
        std::error_code error;
        char text[3];
        EXPECT_EQ(FileReader(path, error).Read(text, 3, error), 3);
        EXPECT_EQ(FileSurvey({path}).Wait(DiskPatience(0)).at(0).info->size, 3);
        std::vector<int> answers(20);
        AskAboutEach(answers.size(), [&](size_t i) {
            std::this_thread::sleep_for(5ms);
            ++answers[i];
        });
        EXPECT_EQ(answers, std::vector<int>(20, 1));
        bool is_done = false;
        StartDiskWork(path, [&is_done] { is_done = true; }).get();
        EXPECT_TRUE(is_done);
    };
    std::thread(work).join(); // The thread of the tests has another to ask for it.
}

TEST(LastResort, LetsTheProcessEndAlsoWhereNoThreadCanBegin) {
    const NoNewThreads limit;
    EXPECT_NO_THROW(LastResort(EXIT_FAILURE));
}

TEST(File, ListsReachableNamesInOrderAndChangesCaseOnMove) {
    TestFolder folder;
    std::error_code error;
    for (const char* name : {"b.jpg", "A.jpg", "c.txt"}) {
        std::filesystem::path path = folder.system() + "/" + name;
        fclose(fopen(path.c_str(), "w"));
    }
    auto names = [&] {
        std::string all;
        for (const FolderEntry& entry : ListFolder(folder.path(), "*.jpg", error))
            all += entry.name + " ";
        return all;
    };
    EXPECT_EQ(names(), "A.jpg b.jpg ");
    std::filesystem::last_write_time(folder.system() + "/c.txt", {});
    EXPECT_TRUE(CopyFile(folder.path() + "C.TXT", folder.path() + "d.txt", true, error));
    EXPECT_EQ(GetFileInfo(folder.path() + "d.txt")->modified,
              GetFileInfo(folder.path() + "c.txt")->modified);
    EXPECT_FALSE(CopyFile(folder.path() + "c.txt", folder.path() + "D.txt", true, error));
    EXPECT_TRUE(MoveFile(folder.path() + "b.jpg", folder.path() + "B.jpg", error));
    EXPECT_EQ(names(), "A.jpg B.jpg ");
}

TEST(TemporaryFolder, IsPrivate) {
    std::error_code error;
    std::string name = GetTempFileName("ab", error);
    ASSERT_FALSE(name.empty()) << error.message();
    auto permissions = std::filesystem::status(SystemPath(GetTempPath())).permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_all);
    EXPECT_TRUE(PathStripPath(name).starts_with("ab"));
    EXPECT_TRUE(DeleteFile(name, error));
    File file = CreateTemporaryFile(error);
    EXPECT_TRUE(file.Write("abc", 3, error));
    EXPECT_EQ(file.Seek(1, SEEK_SET, error), 1);
    char rest[4];
    EXPECT_EQ(file.Read(rest, 4, error), 2u);
}

TEST(TemporaryFolder, IsMadeAgainAfterItWasTidiedAway) {
    const TestFolder folder;
    const char* const before = getenv("TMPDIR");
    const std::string usual = before ? before : "";
    setenv("TMPDIR", folder.system().c_str(), true);
    std::error_code error;
    const auto tidy_away = [] { std::filesystem::remove_all(SystemPath(GetTempPath())); };
    tidy_away();
    EXPECT_TRUE(PathFileExists(GetTempFileName("ab", error))) << error.message();
    tidy_away();
    EXPECT_TRUE(CreateTemporaryFile(error)) << error.message();
    before ? setenv("TMPDIR", usual.c_str(), true) : unsetenv("TMPDIR");
}

TEST(Path, NamesWithColonsAndBackslashesAreListedReadAndMoved) {
    TestFolder folder;
    // The last one came from another system and really holds the stand-in.
    for (const char* name : {"/12:30.jpg", "/a\\b.jpg", "/c\uF03Ad.jpg"})
        std::ofstream(folder.system() + name) << name;
    std::error_code error;
    std::string contents;
    for (const FolderEntry& entry : ListFolder(folder.path(), "*.jpg", error)) {
        EXPECT_TRUE(PathIsFileSpec(entry.name));
        contents += ReadFile(PathAppend(folder.path(), entry.name), error).value_or("?");
    }
    EXPECT_EQ(contents, "/12:30.jpg/a\\b.jpg/c\uF03Ad.jpg");
    EXPECT_TRUE(MoveFile(folder.path() + ProgramName("12:30.jpg"),
                         folder.path() + ProgramName("12:30.JPG"), error));
    EXPECT_TRUE(std::filesystem::exists(folder.system() + "/12:30.JPG"));
}

} // namespace
} // namespace platform
