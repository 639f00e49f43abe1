#include "platform/base/set_aside.h"

#include <fstream>
#include <gmock/gmock.h>
#include <map>
#include <set>

#include "platform/base/test_folder.h"
#include "platform/testing/every_moment.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using Files = std::map<std::string, std::string>;

Files AllIn(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (!entry.is_directory())
            std::getline(std::ifstream(entry.path()),
                         files[entry.path().lexically_relative(folder)]);
    return files;
}

void Put(const fs::path& folder, const Files& files) {
    for (const auto& [name, contents] : files) {
        fs::create_directories((folder / name).parent_path());
        std::ofstream(folder / name) << contents;
    }
}

void Settle(const fs::path& folder) {
    SettleLeftovers(ProgramPath(folder.string()), {ProgramPath((folder / "sub").string())});
}

class SettingAside : public testing::Test {
protected:
    // How a folder may be found after a kill in the middle of the work in `place`.
    std::vector<fs::path> LeftByKills(const std::function<void()>& work) {
        std::vector<fs::path> left;
        AtEveryMomentOf(work, [&] {
            left.push_back(root / std::to_string(copies++));
            fs::copy(place, left.back(), fs::copy_options::recursive);
        });
        return left;
    }

    const TestFolder folder;
    const fs::path root = folder.system();
    fs::path place = root / "place";
    int copies = 0;
    const Files old_files = {{"a", "old"}, {"b", "old"}, {"sub/c", "old"}, {"sub/d", "old"}};
    const Files new_files = {{"a", "new"}, {"b", "new"}, {"sub/c", "new"}, {"sub/d", "new"}};
};

TEST_F(SettingAside, LeavesAllOldFilesOrAllNewOnesWheneverItIsKilled) {
    Put(place, old_files);
    const std::vector<fs::path> left = LeftByKills([&] {
        SetAside earlier;
        std::error_code error;
        for (const auto& [name, contents] : old_files)
            earlier.Take(ProgramPath((place / name).string()), error);
        Put(place, new_files);
        earlier.Drop(ProgramPath(place.string()));
    });
    EXPECT_EQ(AllIn(place), new_files);

    std::set<Files> outcomes;
    for (size_t moment = 0; moment < left.size(); moment++) {
        place = left[moment];
        // Whoever settles may be killed as well.
        const auto half_settled =
            moment % 40 == 0 ? LeftByKills([&] { Settle(place); }) : std::vector<fs::path>();
        Settle(place);
        const Files outcome = AllIn(place);
        for (const fs::path& half : half_settled) {
            Settle(half);
            ASSERT_EQ(AllIn(half), outcome) << moment;
        }
        outcomes.insert(outcome);
    }
    EXPECT_THAT(outcomes, testing::UnorderedElementsAre(old_files, new_files));
}

TEST_F(SettingAside, NamesWhatCannotComeBackAndTriesAgainLater) {
    Put(place, old_files);
    SetAside earlier;
    std::error_code error;
    for (const char* name : {"a", "b"})
        ASSERT_TRUE(earlier.Take(ProgramPath((place / name).string()), error));
    Settle(place); // Somebody still works with them.
    EXPECT_FALSE(fs::exists(place / "a"));

    fs::create_directories(place / "a" / "in the way");
    EXPECT_THAT(earlier.BringBack(), testing::ElementsAre(testing::HasSubstr("\\a.albumist-")));
    fs::remove_all(place / "a");
    Settle(place);
    EXPECT_EQ(AllIn(place), old_files);
}

} // namespace
} // namespace platform
