#include "platform/print/job_names.h"

#include <gtest/gtest.h>

namespace {

TEST(JobNames, PagesOfOneAlbumShareItsTitle) {
    const struct {
        std::vector<std::string> names;
        const char* list;
    } cases[] = {
        {{"Lake - 4"}, "Lake - 4"},
        {{"Lake - 1", "Lake - 2", "Lake - 4", "Lake - 5", "Lake - 6"}, "Lake - 1, 2, 4–6"},
        {{"Lake - 9", "Hut - 10", "Hut", "Hut - 4 x"}, "Lake - 9, Hut - 10, Hut, Hut - 4 x"},
        {{"Lake - 2", "Lake - 2", "Lake - 1"}, "Lake - 2, 2, 1"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(platform::ListJobNames(c.names), c.list);
}

} // namespace
