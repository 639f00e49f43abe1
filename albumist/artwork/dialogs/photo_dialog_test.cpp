#include "albumist/artwork/dialogs/photo_dialog.h"

#include "albumist/artwork/dialogs/effect_dialogs_test.h"
#include "albumist/language/document.h"
#include "albumist/language/render.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"
#include "platform/testing/source_path.h"

using namespace platform;

namespace {

// A dialog with nothing but a previewer, which notes the frames that it is told of.
class PreviewerHolder : public VQK_Dialog {
public:
    PreviewerHolder() : VQK_Dialog(IDD_CLIP_ART_PARTICLE) {}

    PAR_CropPreViewer previewer;
    std::vector<UT_Rect> crops;

private:
    bool OnInitDialog() override {
        return previewer.Create(*this, {180, 180}, window(), IDC_CROP_PREVIEWER);
    }
    LResult WindowProc(uint32_t message, WParam wparam, LParam lparam) override {
        if (message == WM_NOTIFY && FromLParam<NotifyHeader>(lparam)->code == 2024)
            crops.push_back(previewer.GetCropRect());
        return VQK_Dialog::WindowProc(message, wparam, lparam);
    }
};

class PhotoDialog : public EffectDialogsTest {
protected:
    using EffectDialogsTest::EffectDialogsTest;
    ~PhotoDialog() override { FD_GetPlacements().clear(); }

    void DragOnPhoto(Point from, Point to) {
        const Point corner = GetWindowRect(Control(IDC_CROP_PREVIEWER)).corner();
        host.Drag(corner + from, corner + to);
        Settle();
    }
    void Wait() {
        host.AdvanceClock(200); // For the selection to settle.
        Settle();
    }
    void TypeName(const std::string& path) {
        Enter(IDC_FILES_NAME, DisplayPath(path));
        Wait();
    }
    PAR_MaskedImageParInfo Part() { return std::get<PAR_MaskedImageParInfo>(Particle(0).picture); }
};

TEST_F(PhotoDialog, ThePreviewerTellsOfEachNewFrameOnce) {
    PreviewerHolder holder;
    const auto show = [&](const std::string& path, double width, double height) {
        holder.previewer.SetPhoto(path, width, height);
        Settle();
        return holder.previewer.GetPreviewSize();
    };
    host.Then([&] {
        show(folders.home() + "gone.jpg", 100, 50);
        DragOnPhoto({10, 10}, {60, 60});
        EXPECT_EQ(show(SamplePhoto(0), 100, 50), (Size{180, 90}));
        DragOnPhoto({45, 27}, {135, 72});
        DragOnPhoto({90, 50}, {90, 50});
        DragOnPhoto({170, 80}, {170, 80}); // Beside the frame, which stays.
        EXPECT_THAT(holder.crops, testing::ElementsAre(
                                      UT_Rect{.xmin = -25, .xmax = 25, .ymin = -15, .ymax = 10}));

        DragOnPhoto({160, 9}, {175, 18}); // Beside the frame, and beyond the next photo.
        EXPECT_EQ(show(SamplePhoto(1), 30, 40), (Size{135, 180}));
        EXPECT_EQ(holder.crops.back(), (UT_Rect{.xmin = 12.5, .xmax = 15, .ymin = 15, .ymax = 20}));
        Close(IDOK);
    });
    holder.DoModal();
}

TEST_F(PhotoDialog, PhotoShapeAndFrameEachMakeAParticle) {
    const Step choose = [&] {
        EXPECT_FALSE(CanUse(IDC_FIRST_MASK) || Control(IDC_CROP_LABEL));
        TypeName(SamplePhoto(2));
        ASSERT_TRUE(Control(IDC_CROP_LABEL)); // A typed name is shown first.
        EXPECT_EQ(Part().artwork_file, "frames\\mask\\circle.kit");
        EXPECT_FALSE(Part().IsCropped());
        Click(IDC_FIRST_MASK + 2);
        const std::string file = Particle(0).particle_file_path;
        Click(IDC_FIRST_MASK + 2);
        EXPECT_EQ(Particle(0).particle_file_path, file);
        DragOnPhoto({20, 20}, {80, 80});
    };
    Edit([&] { Replace(1, choose, IDOK); }, IDOK);
    EXPECT_EQ(Part().image_file, SamplePhoto(2));
    EXPECT_EQ(Part().artwork_file, "frames\\mask\\heart.kit");
    EXPECT_TRUE(Part().IsCropped() && Part().crop.xmax < 0);
    EXPECT_TRUE(PathFileExists(Particle(0).GetFullPath()));

    const Step choose_another = [&] {
        TypeName(SamplePhoto(3));
        EXPECT_EQ(Part().image_file, SamplePhoto(3));
    };
    Edit([&] { Replace(1, choose_another, IDCANCEL); }, IDOK);
    EXPECT_EQ(Part().image_file, SamplePhoto(2));
}

class PhotoDialogOnASmallScreen : public PhotoDialog {
protected:
    PhotoDialogOnASmallScreen() : PhotoDialog(small.size()) {}
    static constexpr Rect small = {0, 0, 800, 600};
};

TEST_F(PhotoDialogOnASmallScreen, Fits) {
    const Step look = [&] {
        TypeName(SamplePhoto(2));
        for (const unsigned id : {IDC_LAST_MASK, IDC_CROP_HINT, IDC_FILES_NAME}) {
            const Rect control = GetWindowRect(Control(id));
            EXPECT_EQ(Intersect(control, small), control) << id;
        }
        const Rect dialog = GetWindowRect(GetActiveWindow());
        EXPECT_EQ(Intersect(dialog, small), dialog);
    };
    Edit([&] { Replace(1, look, IDCANCEL); }, IDCANCEL);
}

TEST_F(PhotoDialog, APictureThatCannotBeUsedIsRefused) {
    const std::string broken = folders.home() + "broken.jpg";
    std::error_code error;
    ASSERT_TRUE(WriteFile(broken, "No picture.", error));
    const Step choose = [&] {
        host.message_box_answers = {IDOK, IDOK};
        TypeName(ProgramPath(SourcePath("fuzz/pictures/gif/corpus/plain.gif")));
        EXPECT_FALSE(CanUse(IDC_FIRST_MASK));
        TypeName(broken);
        EXPECT_FALSE(CanUse(IDC_FIRST_MASK));
    };
    Edit([&] { Replace(1, choose, IDCANCEL); }, IDOK);
    EXPECT_THAT(
        Messages(),
        testing::ElementsAre(testing::EndsWith(*LoadString(IDS_GIF_REFUSED)),
                             UT_SubstituteParams(*LoadString(IDS_CANNOT_ADD_PHOTO),
                                                 DisplayPath(broken), *LoadString(IDS_NO_PHOTO))));
    EXPECT_TRUE(InfosOf(Photos()[0]).empty());
}

} // namespace
