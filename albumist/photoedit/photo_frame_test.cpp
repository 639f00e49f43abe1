#include "albumist/photoedit/photo_frame.h"

#include "albumist/foundation/script_host.h"
#include "albumist/foundation/script_value.h"
#include "albumist/language/commands.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_view.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/views/view_shell.h"

using namespace platform;

class PhotoEditorTest : public ProgramTest {
protected:
    void SetUp() override {
        ProgramTest::SetUp();
        Start();
        AddPhotos(1);
        GetAlbumViewShell().CreatePhotoEditor(frame(), document(), Photos()[0]);
        Settle();
        ASSERT_TRUE(editor());
    }
    PV_Frame* editor() { return dynamic_cast<PV_Frame*>(frame().GetPhotoEditFrame()); }
    void Do(uint32_t command) {
        editor()->SendMessage(WM_COMMAND, command);
        Settle();
    }
    void Mouse(uint32_t message, Point point) {
        editor()->view()->SendMessage(message, 0, point.y << 16 | point.x);
    }
    bool IsCropped() {
        const ici::Root info = document().PhotoGetPhotoViewInfo(Photos()[0]);
        return !ICI_Fetch(info, "crop_bounds"_key).is_null();
    }
};

TEST_F(PhotoEditorTest, TurningAndCroppingBecomeOneStep) {
    EXPECT_FALSE(IsWindowEnabled(frame()));
    const Size before = editor()->view()->viewport().PhotoSize();
    EXPECT_EQ(editor()->view()->image().pixels().width(), before.width);
    Do(ID_TURN_LEFT);
    EXPECT_EQ(editor()->view()->image().pixels().width(), before.height);
    Do(ID_CROP);
    Mouse(WM_LBUTTONDOWN, {100, 100});
    Mouse(WM_MOUSEMOVE, {160, 180});
    Mouse(WM_LBUTTONUP, {160, 180});
    Do(ID_PHOTO_DONE);
    EXPECT_FALSE(editor());
    EXPECT_TRUE(IsWindowEnabled(frame()));
    EXPECT_TRUE(IsCropped());

    Command(ID_EDIT_UNDO);
    EXPECT_FALSE(IsCropped());
    Command(ID_EDIT_UNDO);
    EXPECT_TRUE(Photos().empty());
}
