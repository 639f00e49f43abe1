#include "albumist/document/safe_write.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/patience.h"
#include "platform/base/test_folder.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/silent_disk.h"

namespace {

bool WaitForEver(const std::function<void()>& work) {
    work();
    return true;
}

// In a process of its own, which is not the administrator's and has room for ten bytes a file.
void WriteInClosedFolder(const std::string& folder) {
    constexpr uid_t nobody = 65534;
    if (chdir(folder.c_str()) != 0 || (geteuid() == 0 && seteuid(nobody) != 0))
        _exit(1);
    const platform::FullDisk full(10);

    std::error_code error;
    const bool as_promised =
        WriteWholeOrNotAtAll("file", "short", error, WaitForEver) == WriteResult::written &&
        WriteWholeOrNotAtAll("file", "far too long for it", error, WaitForEver) ==
            WriteResult::failed &&
        error == std::errc::file_too_large &&
        WriteWholeOrNotAtAll("other", "", error, WaitForEver) == WriteResult::cannot_open;
    _exit(as_promised ? 0 : 1);
}

TEST(SafeWriteDeathTest, AFolderThatTakesNoNewFile) {
    const platform::TestFolder folder;
    std::error_code error;
    platform::WriteFile(folder.path() + "file", "longer one", error);
    chmod((folder.system() + "/file").c_str(), 0666);
    chmod(folder.system().c_str(), 0555);
    EXPECT_EXIT(WriteInClosedFolder(folder.system()), testing::ExitedWithCode(0), "");
    chmod(folder.system().c_str(), 0700);
    EXPECT_EQ(platform::ReadFile(folder.path() + "file", error), "short");
}

// The late one comes back while a newer one has been written, or waits for its turn.
TEST(SafeWrite, WhatWasLeftBehindHarmsNoNewerFile) {
    using enum platform::SilentDisk::Call;
    for (const auto call : {flush, replace}) {
        const platform::TestFolder folder;
        const std::string path = folder.path() + "file";
        std::error_code error;
        platform::WriteFile(path, "old", error);

        std::optional<platform::SilentDisk> disk(call);
        std::future<void> late;
        const auto leave_behind = [&](const std::function<void()>& work) {
            late = platform::StartDiskWork(path, work);
            disk->AwaitCaller();
            return false;
        };
        EXPECT_EQ(WriteWholeOrNotAtAll(path, "late", error, leave_behind), WriteResult::failed);
        EXPECT_EQ(error, std::errc::operation_canceled);
        EXPECT_EQ(platform::ReadFile(path, error), "old");

        std::future<void> newer = platform::StartDiskWork(path, [path] {
            std::error_code trouble;
            WriteWholeOrNotAtAll(path, "newer", trouble, WaitForEver);
        });
        newer.wait_for(std::chrono::milliseconds(100));
        disk.reset();
        late.get();
        newer.get();
        EXPECT_EQ(platform::ReadFile(path, error), "newer");
        EXPECT_EQ(platform::ListFolder(folder.path(), "*", error).size(), 1u);
    }
}

TEST(SafeWrite, ADeviceIsNoPlaceForAnAlbum) {
    std::error_code error;
    EXPECT_EQ(WriteWholeOrNotAtAll("C:\\dev\\null", "album", error, WaitForEver),
              WriteResult::cannot_open);
}

} // namespace
