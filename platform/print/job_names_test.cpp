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
        {{"Lake - 2", "Hut - 1", "Lake - 2", "Lake - 1"}, "Lake - 1, 2, Hut - 1"},
        {{"Lake - 1, 2, 11, 12", "Lake - 3, 4, 9, 10"}, "Lake - 1–4, 9–12"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(platform::ListJobNames(c.names), c.list);
    EXPECT_EQ(platform::ListJobNames({"Lake - 1, 2", "Lake - 3, 4", "Hut - 1"},
                                     {{"Lake - 1", "Front cover"}, {"Lake - 4", "Back cover"}}),
              "Lake - Front cover, 2, 3, Back cover, Hut - 1");
}

} // namespace
