#include "albumist/document/safe_write.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/testing/full_disk.h"

namespace {

// In a process of its own, which is not the administrator's and has room for ten bytes a file.
void WriteInClosedFolder(const std::string& folder) {
    constexpr uid_t nobody = 65534;
    if (chdir(folder.c_str()) != 0 || (geteuid() == 0 && seteuid(nobody) != 0))
        _exit(1);
    const platform::FullDisk full(10);

    std::error_code error;
    const bool as_promised =
        WriteWholeOrNotAtAll("file", "short", error) == WriteResult::written &&
        WriteWholeOrNotAtAll("file", "far too long for it", error) == WriteResult::failed &&
        error == std::errc::file_too_large &&
        WriteWholeOrNotAtAll("other", "", error) == WriteResult::cannot_open;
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

TEST(SafeWrite, ADeviceIsNoPlaceForAnAlbum) {
    std::error_code error;
    EXPECT_EQ(WriteWholeOrNotAtAll("C:\\dev\\null", "album", error), WriteResult::cannot_open);
}

} // namespace
