// Registry, profile files and the locks below them.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "platform/base/lock.h"
#include "platform/base/profile.h"
#include "platform/base/registry.h"
#include "platform/base/temporary.h"
#include "platform/base/test_folder.h"

namespace platform {
namespace {

TEST(Profile, ChangesOneLineAndLeavesTheRest) {
    TestFolder folder;
    std::string path = folder.path() + "sub\\win.ini";
    ProfileFile profile(path);
    std::error_code error;
    EXPECT_FALSE(profile.Read("Rendrix RIP", "SCREEN_0"));
    ASSERT_TRUE(profile.Write("windows", "device", "Printer,driver,port", error))
        << error.message();

    std::string written = "; mine\r\n[ Rendrix RIP ]\r\nscreen_0 = a.ss \n\n[other]\nx=\" y \"\n";
    ASSERT_TRUE(WriteFile(path, written, error));
    EXPECT_EQ(profile.Read("rendrix rip", "SCREEN_0"), "a.ss");
    EXPECT_EQ(profile.Read("other", "x"), " y ");
    ASSERT_TRUE(profile.Write("Rendrix RIP", "SCREEN_1", "b\n[evil]", error));
    ASSERT_TRUE(profile.Write("other", "x", std::nullopt, error));
    EXPECT_EQ(ReadFile(path, error),
              "; mine\n[ Rendrix RIP ]\nscreen_0 = a.ss \nSCREEN_1=b [evil]\n\n[other]\n");
    EXPECT_EQ(profile.Keys("Rendrix RIP").size(), 2u);
}

TEST(Registry, KeepsValuesOfAllKinds) {
    TestFolder folder;
    std::string path = folder.path() + "registry";
    RegistryFile registry(path);
    const std::string key = "HKEY_CURRENT_USER\\Software\\Test";
    const std::pair<std::string, RegistryValue> values[] = {{"", "default"},
                                                            {"a \"b\"\\", "line\r\nnext\\"},
                                                            {"number", 0xFFFFFFFFu},
                                                            {"bytes", RegistryBytes{0, 255, 16}}};
    std::error_code error;
    for (auto& [name, value] : values)
        ASSERT_TRUE(registry.Write(key, name, value, error)) << error.message();
    RegistryFile other(path);
    for (auto& [name, value] : values)
        EXPECT_EQ(other.Read("hkey_current_user\\SOFTWARE\\test\\", name), value) << name;
    EXPECT_EQ(other.SubKeys("HKEY_CURRENT_USER"), std::vector<std::string>{"Software"});
    EXPECT_TRUE(registry.RemoveTree("HKEY_CURRENT_USER\\software", error));
    EXPECT_FALSE(other.Read(key, ""));
    EXPECT_FALSE(registry.RemoveTree("HKEY_CURRENT_USER\\software", error));
}

TEST(Registry, SetsADamagedFileAside) {
    TestFolder folder;
    std::string path = folder.path() + "registry";
    std::error_code error;
    const std::string damaged = "[A]\n\"good\"=\"1\"\n\"bad\"=\"2\n\xFF\xFE\n";
    ASSERT_TRUE(WriteFile(path, damaged, error));
    RegistryFile registry(path);
    EXPECT_EQ(registry.Read("A", "good"), RegistryValue("1"));
    ASSERT_TRUE(registry.Write("A", "new", 1u, error));
    EXPECT_EQ(ReadFile(path + ".damaged", error), damaged);
    EXPECT_EQ(registry.Read("A", "good"), RegistryValue("1"));
}

TEST(Registry, LosesNoChangeOfSeveralWriters) {
    TestFolder folder;
    std::string path = folder.path() + "registry";
    std::vector<std::thread> writers;
    for (int writer = 0; writer < 4; ++writer) {
        writers.emplace_back([&path, writer] {
            RegistryFile registry(path);
            std::error_code error;
            for (int i = 0; i < 10; ++i)
                registry.Write("K", std::to_string(writer * 10 + i), 1u, error);
        });
    }
    for (std::thread& writer : writers)
        writer.join();
    EXPECT_EQ(RegistryFile(path).ValueNames("K").size(), 40u);
}

TEST(NamedMutex, TellsOthersAndHasOneOwner) {
    std::string name = "test \\ " + std::to_string(getpid());
    std::optional<NamedMutex> first(name);
    ASSERT_TRUE(*first);
    EXPECT_FALSE(first->existed());
    NamedMutex second(name);
    EXPECT_TRUE(second.existed());
    EXPECT_TRUE(first->Lock());
    EXPECT_TRUE(first->Lock());
    EXPECT_FALSE(second.LockWithin(std::chrono::milliseconds(20)));
    first->Unlock();
    EXPECT_FALSE(second.LockWithin(std::chrono::milliseconds(0)));
    first.reset();
    EXPECT_TRUE(second.LockWithin(std::chrono::milliseconds(0)));
}

TEST(RuntimeFolder, WhatIsOfferedHasItsDisplayInTheName) {
    const auto named = [](const char* wayland, const char* x) {
        setenv("WAYLAND_DISPLAY", wayland, 1);
        setenv("DISPLAY", x, 1);
        return OnThisDisplay("a");
    };
    EXPECT_EQ(named("", ""), "a");
    EXPECT_EQ(named("", ":0.1"), named("", ":0"));
    EXPECT_NE(named("", ":0"), named("", ":1"));
    EXPECT_EQ(named("", "far.example:10.0"), "a-far.example:10");
    EXPECT_EQ(named("/run/wayland-1", ":0"), "a-_run_wayland-1");
    unsetenv("WAYLAND_DISPLAY");
    unsetenv("DISPLAY");
}

TEST(NamedMutex, IsFreeAgainWhenItsOwnerDies) {
    std::string name = "dying " + std::to_string(getpid());
    pid_t child = fork();
    if (child == 0) {
        NamedMutex mutex(name);
        mutex.Lock();
        _exit(0);
    }
    waitpid(child, nullptr, 0);
    NamedMutex mutex(name);
    EXPECT_FALSE(mutex.existed());
    EXPECT_TRUE(mutex.LockWithin(std::chrono::milliseconds(0)));
}

} // namespace
} // namespace platform
