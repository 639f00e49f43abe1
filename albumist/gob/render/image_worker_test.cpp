#include "albumist/gob/render/rx_callback.h"
#include "albumist/gob/render/services_test.h"

namespace {

using testing::ElementsAre;

class Listener : public AS_MessageRequester, public BGD_ImageReplyListener {
public:
    void OnImage(VWDX_Pixels picture, const std::string& error_text) override {
        log.push_back(std::to_string(picture.width()) + "x" + std::to_string(picture.height()) +
                      (error_text.empty() ? "" : " " + error_text));
        last = std::move(picture);
    }
    void AskForFile(const std::string& path, double width, double height) {
        BGD_PixreadHandler::Current()->Post(std::make_unique<BGD_ImageFile2ImageRequest>(
            *this, path, UT_Rect{.xmax = width, .ymax = height}));
    }
    void AskForScript(const std::string& script, double side, double angle = 0) {
        BGD_PixreadHandler::Current()->Post(std::make_unique<BGD_Script2ImageRequest>(
            *this, script, angle, UT_Rect{.xmax = 10, .ymax = 10},
            UT_Rect{.xmax = side, .ymax = 2 * side}));
    }

    std::vector<std::string> log;
    VWDX_Pixels last;
};

using ImageWorker = ServicesTest;

TEST_F(ImageWorker, FitsFilesIntoTheirTargets) {
    Start(3);
    const std::string photo = MakePhoto("png", "photo.png", 400, 300);
    Listener listener;
    listener.AskForFile(photo, 0, 100);
    listener.AskForFile(PathOf("gone.jpg"), 100, 100);
    listener.AskForFile(photo, 1e6, 1e6);
    listener.AskForFile(photo, 100, 31);
    listener.AskForFile(photo, 100, 100);
    Settle();
    EXPECT_THAT(listener.log, ElementsAre("1x1", testing::ContainsRegex("0x0 File .*gone.jpg"),
                                          "0x0 There is not enough memory.", "41x31", "100x75"));
    for (int y = 0; y < listener.last.height(); y++)
        ASSERT_THAT(listener.last.row(y), testing::Each(blue)) << y;
}

TEST_F(ImageWorker, TurnsScriptsClockwise) {
    Start(1);
    Listener listener;
    listener.AskForScript("nonsense(;", 4);
    listener.AskForScript(corner, 2, std::numbers::pi / 2);
    Settle();
    EXPECT_THAT(listener.log, ElementsAre(testing::StartsWith("0x0 "), "2x2"));
    EXPECT_THAT(listener.last.row(0), ElementsAre(clear, clear));
    EXPECT_THAT(listener.last.row(1), ElementsAre(red, clear));
}

TEST_F(ImageWorker, WorksSideBySideAndAnswersInOrder) {
    Start(2);
    Listener listener, other;
    listener.AskForScript(WaitFor("go"), 1);
    listener.AskForScript(corner, 2);
    other.AskForScript(corner, 3);
    RunUntil([&] { return !other.log.empty(); });
    EXPECT_THAT(listener.log, ElementsAre());
    other.AskForScript(Touch("go"), 4);
    Settle();
    EXPECT_THAT(listener.log, ElementsAre("1x1", "2x2"));
}

TEST_F(ImageWorker, WithdrawnRequestsGetNoReply) {
    Start(1);
    Listener listener;
    listener.AskForScript(corner, 1); // Its reply is on the way, the next runs, the third waits.
    listener.AskForScript(Touch("running") + "for (;;) ;", 2);
    listener.AskForScript(Touch("queued"), 3);
    while (!Exists("running"))
        std::this_thread::yield();
    listener.WithdrawImageRequests();
    listener.AskForScript(corner, 4);
    Listener().AskForScript("for (;;) ;", 5);
    Settle();
    EXPECT_THAT(listener.log, ElementsAre("4x4"));
    EXPECT_FALSE(Exists("queued"));
}

// Work of another room, which reports its progress and makes way for more urgent work.
class Analysis : public AS_Message {
public:
    class Progress : public UT_ProgressClient {
    public:
        void Report(int percent, std::string_view, std::string_view own_text) override {
            percents.push_back(percent);
            text = own_text;
        }
        std::vector<int> percents;
        std::string text;
    };

    Analysis(std::string script, RC_Ptr<Progress> progress, std::string& end)
        : AS_Message(0), script_(std::move(script)), progress_(std::move(progress)), end_(end) {}

    void Process(AS_Handler& worker) override {
        BGD_RXCallback callback(worker, true);
        EXPECT_EQ(callback.SetProgressRange(progress_, 20, 70), 50);
        callback.SetProgressText("Looking");
        UT_ParseableString job;
        job.Append("#[device null\n#]device\n#[document 0 0 50 50\n#[page\n" + script_ +
                   "\n#]page\n#]document\n");
        const bool done = RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job, 0);
        end_ = done ? "done" : callback.interrupted() ? "interrupted" : "failed";
    }

private:
    const std::string script_;
    const RC_Ptr<Progress> progress_;
    std::string& end_;
};

TEST_F(ImageWorker, OtherWorkReportsProgressAndIsInterrupted) {
    Start(1);
    const auto progress = RC_Make<Analysis::Progress>();
    std::string end;
    services->image_worker.Post(std::make_unique<Analysis>("", progress, end));
    Settle();
    EXPECT_EQ(end, "done");
    EXPECT_EQ(progress->percents.front(), 20);
    EXPECT_EQ(progress->percents.back(), 70);
    EXPECT_EQ(progress->text, "Looking");

    services->image_worker.Post(
        std::make_unique<Analysis>(Touch("running") + "for (;;) ;", progress, end));
    RunUntil([&] { return Exists("running"); });
    Listener listener;
    listener.AskForScript(corner, 2);
    Settle();
    EXPECT_EQ(end, "interrupted");
    EXPECT_THAT(listener.log, ElementsAre("2x2"));
}

} // namespace
