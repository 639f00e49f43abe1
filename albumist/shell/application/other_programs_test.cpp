// The program among others: later starts, clients that supply photos, and a camera service.
#include "albumist/document/photo_transfer.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/commands.h"
#include "albumist/shell/application/camera.h"
#include "albumist/shell/application/hand_over.h"
#include "albumist/shell/application/photo_supply.h"
#include "albumist/shell/application/supply_interfaces.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/windows/foreground.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class OtherPrograms : public ProgramTest {
protected:
    template <class Interface>
    static std::shared_ptr<Interface> Make(const Guid& class_id) {
        ObjectRef object;
        EXPECT_EQ(CreateObject(class_id, object), S_OK);
        return QueryInterface<Interface>(object);
    }
    static std::shared_ptr<IAB_NewPhoto> NewPhoto(size_t sample) {
        const auto photo = Make<IAB_NewPhoto>(new_photo_class);
        photo->set_photopath(SystemPath(SamplePhoto(sample)));
        return photo;
    }
    static bool IsStartLocked() {
        return !NamedMutex(AB_StartTurn::MutexName()).LockWithin(std::chrono::milliseconds(0));
    }
};

TEST_F(OtherPrograms, AClientStartsTheInterfaceAndSuppliesPhotos) {
    ASSERT_TRUE(running.emplace(AB_AppOptions()).Start({"-Embedding"}));
    EXPECT_EQ(GetMainFrame(), nullptr);
    EXPECT_TRUE(IsStartLocked());

    const auto supply = Make<IAB_SupplyPhotos>(supply_photos_class);
    EXPECT_EQ(supply->End(false, ""), E_FAIL);
    EXPECT_EQ(supply->GetLastError(), "Could not create album");

    ASSERT_EQ(supply->Begin("As helper of a test", 1), S_OK);
    EXPECT_FALSE(IsStartLocked());
    EXPECT_EQ(ReadRegistryText("HKEY_CLASSES_ROOT\\.album", ""), std::nullopt);
    EXPECT_EQ(supply->End(false, ""), S_OK);
    EXPECT_FALSE(document().IsUndoAvailable());

    const auto photo = NewPhoto(0);
    photo->set_caption("Alps");
    photo->set_datetime(
        ToDate({.year = 2004, .month = 4, .day = 14, .hour = 17, .minute = 28, .second = 29}));
    photo->set_rotation(90);
    EXPECT_EQ(supply->AddPhoto(photo), S_OK);
    EXPECT_EQ(supply->AddPhoto(nullptr), E_FAIL);
    EXPECT_EQ(supply->End(false, ""), S_OK);
    EXPECT_EQ(supply->End(false, ""), S_OK); // It has nothing left to add.
    Settle();
    const std::vector<AB_PhotoToAdd> added = ReadPhotos(document().BeginPhotoDrag(Photos()));
    ASSERT_EQ(added.size(), 1u);
    EXPECT_EQ(added[0].caption, "Alps\n2004:04:14 05:28:29");
    EXPECT_EQ(added[0].rotation, 90);
}

TEST_F(OtherPrograms, AnIndexSupplyMakesAContactSheet) {
    ASSERT_TRUE(running.emplace().Start({"-Embedding"}));
    const auto supply = Make<IAB_SupplyPhotos>(index_supply_photos_class);
    supply->Begin("a test", 1);
    supply->AddPhoto(NewPhoto(0));
    supply->End(false, "");
    Settle();
    EXPECT_TRUE(script::call<bool>("APP_exec_mode_is_index"));
    EXPECT_FALSE(document().IsModeLayout());
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
}

TEST_F(OtherPrograms, AnAlbumThatSomebodyWorksAtKeepsItsKind) {
    ASSERT_TRUE(running.emplace().Start({"-Embedding"}));
    const auto plain = Make<IAB_SupplyPhotos>(supply_photos_class);
    plain->Begin("a test", 1);
    plain->AddPhoto(NewPhoto(0));
    EXPECT_EQ(plain->End(false, ""), S_OK);
    Settle();

    const auto index = Make<IAB_SupplyPhotos>(index_supply_photos_class);
    index->Begin("a test", 1);
    EXPECT_EQ(index->End(false, ""), S_OK); // Without photos nothing happens.
    index->AddPhoto(NewPhoto(1));
    host.message_box_answers = {IDCANCEL, IDNO};
    EXPECT_EQ(index->End(false, ""), E_FAIL);
    EXPECT_EQ(index->GetLastError(), "The open album is kept as it is");
    Settle();
    EXPECT_TRUE(document().IsModeLayout());
    EXPECT_FALSE(script::call<bool>("APP_exec_mode_is_index"));
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));

    EXPECT_EQ(index->End(false, ""), S_OK);
    Settle();
    EXPECT_FALSE(document().IsModeLayout());
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg"));
}

TEST_F(OtherPrograms, AClientThatNeverBeginsLocksStartsForAMinuteAtMost) {
    ASSERT_TRUE(running.emplace(AB_AppOptions()).Start({"-Embedding"}));
    const auto supply = Make<IAB_SupplyPhotos>(supply_photos_class);
    host.AdvanceClock(59'000);
    EXPECT_TRUE(IsStartLocked());
    host.AdvanceClock(1'000);
    EXPECT_FALSE(IsStartLocked());
}

TEST_F(OtherPrograms, ALaterStartHandsOverUnlessADialogIsOpen) {
    const std::string photos[] = {SamplePhoto(1), SamplePhoto(2)};
    EXPECT_EQ(ForwardToRunningInstance("", photos), HandOver::failed);

    Start({SamplePhoto(0)});
    const std::string album = folders.home() + "summer.album";
    document().DoSave(album);
    Command(ID_FILE_NEW);
    const OfferedClasses offered = OfferClassesOfRunningInstance();

    host.Then([&] {
        EXPECT_EQ(ForwardToRunningInstance(album, photos), HandOver::dialog_open);
        host.Key(VK_ESCAPE);
    });
    Command(ID_PREFERENCES);
    EXPECT_THAT(PhotoNames(), IsEmpty());

    ShowWindow(frame(), SW_MAXIMIZE);
    ShowWindow(frame(), SW_MINIMIZE);
    setenv("XDG_ACTIVATION_TOKEN", "started by a person", true);
    EXPECT_EQ(ForwardToRunningInstance(album, photos), HandOver::done);
    unsetenv("XDG_ACTIVATION_TOKEN");
    EXPECT_EQ(TakeForegroundPermission(), "started by a person");
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg", "dawn.jpg", "dunes.jpg"));
    EXPECT_TRUE(IsZoomed(frame()) && !IsIconic(frame()));
}

TEST_F(OtherPrograms, HandedOverPhotosWaitUntilTheMainWindowIsFree) {
    Start({SamplePhoto(0)});
    const OfferedClasses offered = OfferClassesOfRunningInstance();
    const auto hand_over = [](size_t sample) {
        const std::string photos[] = {SamplePhoto(sample)};
        EXPECT_EQ(ForwardToRunningInstance("", photos), HandOver::done);
    };
    // They go into the new album, not into the one that is given up.
    host.Then([&] {
        hand_over(1);
        EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
        host.Key(VK_RIGHT); // From Yes to No.
        host.Key(VK_SPACE);
    });
    Command(ID_FILE_NEW);
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg"));

    SelectScriptObjects(view(), Photos());
    Settle();
    Command(ID_EDIT_PHOTO);
    ASSERT_TRUE(frame().GetPhotoEditFrame());
    hand_over(2);
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg"));
    frame().GetPhotoEditFrame()->SendMessage(WM_CLOSE);
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg", "dunes.jpg"));
}

TEST_F(OtherPrograms, PhotosForAnAlbumThatDoesNotOpenGoNowhere) {
    Start({SamplePhoto(0)});
    const std::string album = folders.home() + "summer.album";
    document().DoSave(album);
    Command(ID_FILE_NEW);
    AddPhotos(1);
    const OfferedClasses offered = OfferClassesOfRunningInstance();
    const auto supply = Make<IAB_SupplyPhotosV2>(supply_photos_v2_class);
    supply->Begin("a test", 1);
    supply->AddPhoto(NewPhoto(1));
    supply->OpenAlbum(SystemPath(album));
    host.message_box_answers = {IDCANCEL, IDCANCEL, IDNO};
    EXPECT_EQ(supply->End(false, ""), E_ABORT);
    EXPECT_EQ(supply->GetLastError(), "The album was not opened");
    const std::string photos[] = {SamplePhoto(2)};
    EXPECT_EQ(ForwardToRunningInstance(album, photos), HandOver::done); // Nobody else opens it.
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));

    EXPECT_EQ(supply->End(false, ""), S_OK); // The client may try again.
    Settle();
    EXPECT_EQ(document().path_name(), album);
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg", "dawn.jpg"));
}

TEST_F(OtherPrograms, RegisteringEndsAtOnceAndCanBeTakenBack) {
    EXPECT_FALSE(running.emplace(AB_AppOptions()).Start({"/Regserver"}));
    EXPECT_FALSE(IsStartLocked());
    EXPECT_EQ(ClassFromProgID("Albumist.ABSupplyPhotos"), supply_photos_class);
    EXPECT_FALSE(running.emplace(AB_AppOptions()).Start({"/unregister"}));
    EXPECT_FALSE(ClassFromProgID("Albumist.ABSupplyPhotos"));
    EXPECT_THAT(EnumWindows(), IsEmpty());
}

struct TestCameraService : Implements<ISE_DeviceDetection, EventSource> {
    HRESULT ShowCameraWindow() override { return answer; }
    int32_t Advise(const ObjectRef& sink) override {
        album = Dispatch<ISE_DetectedPhotos>(sink);
        return 7;
    }
    void Unadvise(int32_t cookie) override { was_left = cookie == 7; }

    std::shared_ptr<ISE_DetectedPhotos> album;
    HRESULT answer = S_OK;
    bool was_left = false;
};

TEST_F(OtherPrograms, ACameraServiceReportsPhotos) {
    const auto camera = std::make_shared<TestCameraService>();
    const ClassRegistration offered(device_detection_class, [&] { return camera; });
    Start();
    camera->album->PhotosDetected(5, {SamplePhoto(0)});
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    host.Then([&] {
        camera->album->PhotosDetected(1, {SamplePhoto(1)});
        host.Key(VK_RIGHT);
        host.Key(VK_SPACE);
    });
    Command(ID_FILE_NEW);
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg"));

    Command(ID_CAMERA_PHOTOS);
    camera->answer = E_FAIL;
    host.message_box_answers = {IDOK};
    Command(ID_CAMERA_PHOTOS);
    End();
    EXPECT_TRUE(camera->was_left);
}

} // namespace
