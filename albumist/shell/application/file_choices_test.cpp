#include "albumist/document/album_photos.h"
#include "albumist/language/commands.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/command_ids.h"

using namespace platform;

TEST_F(ProgramTest, PhotosAndAlbumsAreChosenInTheFileDialog) {
    const auto type_at = [&](uint32_t command, const std::string& text) {
        host.Then([this, text] { host.Type(text + "\n"); });
        Command(command);
    };
    Start();
    type_at(ID_ADD_PHOTOS,
            '"' + DisplayPath(SamplePhoto(1)) + "\" \"" + DisplayPath(SamplePhoto(0)) + '"');
    const std::string first = document().photos().PhotoGetImagePath(Photos().at(0));
    EXPECT_EQ(PathStripPath(first), "dawn.jpg"); // As chosen, and not by name.
    type_at(ID_FILE_SAVE_AS, "~/At 12:30");
    EXPECT_TRUE(PathFileExists(ProgramPath(folders.system_home() + "/At 12:30.album")));
    Command(ID_FILE_NEW);
    EXPECT_THAT(PhotoNames(), testing::IsEmpty());
    type_at(ID_FILE_OPEN, "At 12:30");
    EXPECT_THAT(PhotoNames(), testing::ElementsAre("alps.jpg", "dawn.jpg"));
}
