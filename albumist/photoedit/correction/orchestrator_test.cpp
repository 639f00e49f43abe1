#include "albumist/photoedit/correction/orchestrator.h"

#include "albumist/gob/render/photos_test.h"
#include "albumist/gob/render/services_test.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/correction/render_request.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

class CorrectionTest : public ServicesTest {
protected:
    CorrectionTest() {
        std::error_code error;
        SetResourceModule(Resources::Load(FindModule("Albumist_9.dll"), error));
        Start(1);
        EXPECT_TRUE(service.LoadCorrectionLibrary(FindModule("lumafix.dll")));
    }

    std::string Photo(const std::string& name, const Words& drawing = dim_photo) {
        DrawPhoto(folders.system_home() + "/" + name, drawing);
        return PathOf(name);
    }

    int media = PZ_Analyser::no_media;
    int media_asked = 0;
    int told = 0;
    PZ_Orchestrator service{[this] {
                                media_asked++;
                                return media;
                            },
                            [this] { told++; }};
};

TEST_F(CorrectionTest, AnalysesAFileOnceUntilItChanges) {
    const std::string path = Photo("a.jpg");
    service.ConsiderPath(path, 1);
    Settle();
    const std::string table = service.GetAdjustment(path);
    EXPECT_THAT(table, testing::StartsWith("#csc\n"));

    Photo("a.jpg", {"-size", "60x40", "gradient:#90a0b0-#ffffff"});
    service.ConsiderPath(path, 1);
    EXPECT_TRUE(service.GetAdjustment(path) == table);
    service.ConsiderPath(path, 2);
    EXPECT_FALSE(service.GetAdjustment(path) == table);
}

TEST_F(CorrectionTest, TellsOnceThatPhotosHaveBeenAnalysed) {
    const std::string paths[] = {Photo("a.jpg"), Photo("b.jpg"), Photo("c.jpg")};
    std::promise<void> gate = Gate::Close(services->image_worker);
    for (const std::string& path : paths)
        service.ConsiderPath(path, 1);
    EXPECT_FALSE(service.IsAdjustmentKnown(paths[0]));
    gate.set_value();
    Settle();
    EXPECT_TRUE(service.IsAdjustmentKnown(paths[0]));
    EXPECT_EQ(told, 1);

    // One that somebody could not wait for is told of too.
    service.ConsiderPath(paths[0], 2);
    service.GetAdjustment(paths[0]);
    EXPECT_EQ(told, 1);
    Settle();
    EXPECT_EQ(told, 2);
}

TEST_F(CorrectionTest, AFileThatDoesNotAnswerStopsNobody) {
    const std::string path = Photo("a.jpg");
    std::promise<void> gate = Gate::Close(services->image_worker);
    service.ConsiderPath(path, 1);
    EXPECT_EQ(service.GetAdjustment(path), "");
    gate.set_value();
    Settle();
    EXPECT_NE(service.GetAdjustment(path), "");
}

TEST_F(CorrectionTest, KnowsWhichPhotosBringDataForPrinting) {
    const std::string path = Photo("a.jpg");
    for (const char* version : {"0210", "0220", "0231"}) {
        WriteExif(platform::SystemPath(path), {std::string("-ExifVersion=") + version});
        const TonixExifInfo info = PZ_Analyser::ReadExifInfo(path);
        EXPECT_EQ(info.exif22, version != std::string("0210"));
        EXPECT_EQ(info.flash, -1);
    }
}

TEST_F(CorrectionTest, AFileIsCorrectedForNoPaper) {
    const std::string path = Photo("a.jpg");
    service.ConsiderPath(path, 1);
    const std::string table = service.GetAdjustment(path);
    const int asked_before = std::exchange(media_asked, 0);
    EXPECT_GT(asked_before, 0);
    EXPECT_TRUE(service.GetAdjustmentForFile(path) == table);
    EXPECT_EQ(media_asked, 0);
}

TEST_F(CorrectionTest, KnowsAFileUntilAllHaveForgottenIt) {
    const std::string path = Photo("a.jpg");
    service.ConsiderPath(path, 1);
    service.ConsiderPath(path, 1);
    service.ForgetPath(path);
    EXPECT_NE(service.GetAdjustment(path), "");
    service.ForgetPath(path);

    host.message_box_answers = {IDOK};
    EXPECT_EQ(service.GetAdjustment(path), "");
    EXPECT_EQ(host.message_boxes.at(0).text, LoadString(IDS_CORRECTION_FAILED));
}

TEST_F(CorrectionTest, APhotoThatIsNeededOvertakesOtherWork) {
    struct Waits : AS_Message {
        explicit Waits(std::future<void> until) : AS_Message(1), end(std::move(until)) {}
        void Process(AS_Handler&) override { end.wait(); }
        std::future<void> end;
    };
    const std::string paths[] = {Photo("a.jpg")};
    std::promise<void> gate = Gate::Close(services->image_worker);
    std::promise<void> later;
    services->image_worker.Post(std::make_unique<Waits>(later.get_future()));
    service.ConsiderPath(paths[0], 1);
    host.Then([&] { gate.set_value(); });
    EXPECT_TRUE(service.PreparePaths(paths));
    EXPECT_NE(service.GetAdjustment(paths[0]), "");
    later.set_value();
}

TEST_F(CorrectionTest, AnUnreadablePhotoIsSilentAndHoldsNobodyUp) {
    MakeFile("empty.jpg");
    const std::string paths[] = {PathOf("empty.jpg"), PathOf("gone.jpg"), Photo("a.jpg")};
    for (const std::string& path : paths)
        service.ConsiderPath(path, 1);
    EXPECT_TRUE(service.PreparePaths(paths));
    EXPECT_TRUE(service.PreparePaths(paths));
    EXPECT_EQ(service.GetAdjustment(paths[0]), "");
    EXPECT_NE(service.GetAdjustment(paths[2]), "");
    EXPECT_THAT(host.message_boxes, testing::IsEmpty());
}

TEST_F(CorrectionTest, AfterACancelledWaitTheWorkGoesOnInTheBackground) {
    const std::string paths[] = {Photo("a.jpg")};
    std::promise<void> gate = Gate::Close(services->image_worker);
    service.ConsiderPath(paths[0], 1);
    host.Then([&] { host.Key(VK_ESCAPE); });
    EXPECT_FALSE(service.PreparePaths(paths));

    gate.set_value();
    Settle();
    std::filesystem::remove(folders.system_home() + "/a.jpg");
    EXPECT_NE(service.GetAdjustment(paths[0]), "");
}

TEST_F(CorrectionTest, AnInterruptedRenderIsQueuedAgainAndAnswersOnce) {
    struct Counts : AS_Message {
        explicit Counts(int& counter) : AS_Message(0), count(counter) {}
        void Process(AS_Handler&) override { ++count; }
        int& count;
    };
    struct Interrupted : PZ_RenderRequest {
        using PZ_RenderRequest::PZ_RenderRequest;
        void Process(AS_Handler& worker) override {
            auto& threads = dynamic_cast<AS_ThreadHandler&>(worker);
            threads.InterruptCurrent();
            PZ_RenderRequest::Process(worker);
            int requests = 0; // This one, and its successor in the queue.
            threads.CancelIf([&](const AS_Message&) { return ++requests == 0; });
            EXPECT_EQ(requests, 2);
        }
    };
    int replies = 0;
    auto request = std::make_unique<Interrupted>(service.address(), Photo("a.jpg"), 1, false,
                                                 std::make_unique<Counts>(replies));
    std::future<PZ_Picture> picture = request->Picture();
    services->image_worker.Post(std::move(request));
    Settle();
    EXPECT_EQ(replies, 1);
    EXPECT_GT(picture.get().rgb.at(3 * 230 * 153 - 1), 0);
}

TEST_F(CorrectionTest, NoticesAnotherKindOfPaper) {
    const std::string path = Photo("a.jpg");
    service.ConsiderPath(path, 1);
    service.GetAdjustment(path);
    EXPECT_FALSE(service.CheckMediaTypeChanged());
    media = 2;
    EXPECT_TRUE(service.CheckMediaTypeChanged());
    EXPECT_FALSE(service.CheckMediaTypeChanged());
}

TEST_F(CorrectionTest, DoesNothingWithoutItsLibrary) {
    service.UnloadCorrectionLibrary();
    EXPECT_FALSE(service.LoadCorrectionLibrary(PathOf("none.dll")));
    EXPECT_FALSE(service.LoadCorrectionLibrary(FindModule("rxapi11.dll"))); // Other functions.
    const std::string paths[] = {Photo("a.jpg")};
    service.ConsiderPath(paths[0], 1);
    EXPECT_TRUE(service.PreparePaths(paths));
    EXPECT_EQ(service.GetAdjustment(paths[0]), "");
    service.ForgetPath(paths[0]);
    EXPECT_THAT(host.message_boxes, testing::IsEmpty());
}

TEST(AnalysisPicture, HasASizeThatTheLibraryCanCount) {
    EXPECT_EQ(PZ_PictureSize({600, 400}), (Size{230, 153}));
    EXPECT_EQ(PZ_PictureSize({60000, 10}), (Size{230, 1}));
    EXPECT_EQ(PZ_PictureSize({100, 60000}), (Size{54, 32767}));
    EXPECT_EQ(PZ_PictureSize({1, 60000}), (Size{1, 32767}));
}

} // namespace
