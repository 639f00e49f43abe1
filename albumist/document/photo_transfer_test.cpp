#include "albumist/document/photo_transfer.h"

#include <cstring>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::Field;

const AB_PhotoToAdd turned_photo = {.path = "C:\\p\\a.jpg", .time_stamp = 38091.5, .rotation = 90};

auto HasPhotoPath(const std::string& path) {
    return Field(&AB_PhotoToAdd::path, path);
}

TEST(PhotoList, HasItsFieldsWhereOtherProgramsLookForThem) {
    const std::string block = WritePhotoList({&turned_photo, 1});
    ASSERT_EQ(block.size(), 812u);
    EXPECT_EQ(block.substr(0, 12), std::string("\x0C\x01\0\0\x0C\0\0\0\x01\0\0\0", 12));
    EXPECT_STREQ(&block[12], "as standalone for Albumist");
    EXPECT_EQ(block.substr(268, 12), std::string("\x20\x02\0\0\x20\0\0\0\x20\x01\0\0", 12));
    EXPECT_EQ(block.substr(284, 16),
              std::string("\0\0\0\0\x70\x99\xE2\x40\0\0\0\0\0\x80\x56\x40", 16));
    EXPECT_STREQ(&block[300], "C:\\p\\a.jpg");
}

TEST(PhotoList, LongTextsAreNeverCut) {
    const AB_PhotoToAdd photos[] = {{"C:\\" + std::string(253, 'p'), std::string(700, 'c')},
                                    turned_photo};
    const std::vector<AB_PhotoToAdd> read = ReadPhotoList(WritePhotoList(photos));
    ASSERT_THAT(read, ElementsAre(HasPhotoPath(photos[0].path), HasPhotoPath(photos[1].path)));
    EXPECT_EQ(read[0].caption, photos[0].caption);
    EXPECT_TRUE(read[1].has_details);
    EXPECT_EQ(read[1].time_stamp, 38091.5);
    EXPECT_EQ(read[1].rotation, 90);
}

TEST(PhotoList, NothingOutsideADamagedBlockIsRead) {
    const struct {
        size_t at;
        uint32_t value;
        size_t photos;
    } cases[] = {
        {8, 1000, 1},         // The count.
        {0, 813, 0},          // The header's size.
        {0, 0, 0},            //
        {268, 545, 0},        // The entry's size.
        {268, 0, 0},          //
        {268, 36, 0},         // It ends within the path.
        {272, 544, 0},        // The path's offset.
        {276, 0xFFFFFFFF, 0}, // The caption's.
    };
    for (const auto& [at, value, photos] : cases) {
        const std::string whole = WritePhotoList({&turned_photo, 1});
        std::vector<char> block(whole.begin(), whole.end());
        std::memcpy(&block[at], &value, sizeof value);
        EXPECT_EQ(ReadPhotoList({block.data(), block.size()}).size(), photos) << at << " " << value;
    }
    EXPECT_THAT(ReadPhotoList("short"), testing::IsEmpty());
}

TEST(PhotoList, TheRichestFormatIsRead) {
    const AB_PhotoToAdd photos[] = {turned_photo, {"C:\\" + std::string(400, 'b')}};
    platform::DataObject data = WritePhotos(photos);
    ASSERT_THAT(FormatsInData(data),
                ElementsAre(FileNameFormat(), platform::CF_HDROP, PhotoListFormat()));
    EXPECT_EQ(ReadPhotos(data).at(0).rotation, 90);
    data.blocks.pop_back();
    EXPECT_THAT(ReadPhotos(data),
                ElementsAre(HasPhotoPath(photos[0].path), HasPhotoPath(photos[1].path)));
    data.blocks.pop_back();
    EXPECT_THAT(ReadPhotos(data), ElementsAre(HasPhotoPath(photos[0].path)));
}

TEST(PhotoList, IsSortedWithoutRegardToCase) {
    std::vector<AB_PhotoToAdd> photos = {{"b.jpg"}, {"A.jpg"}, {"C.jpg"}, {"a.jpg"}};
    SortPhotosByPath(photos);
    EXPECT_THAT(photos, ElementsAre(HasPhotoPath("A.jpg"), HasPhotoPath("a.jpg"),
                                    HasPhotoPath("b.jpg"), HasPhotoPath("C.jpg")));
}

} // namespace
