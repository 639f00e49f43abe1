#include <random>

#include "albumist/foundation/exception.h"
#include "albumist/gob/gob.h"
#include "albumist/gob/kits_test.h"
#include "albumist/gob/natives.h"
#include "albumist/gob/render/natives.h"
#include "albumist/gob/render/services_test.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// What a view keeps for one item.
class DisplayNode {
public:
    explicit DisplayNode(RC_Ptr<GOD_Gob> record) : record_(std::move(record)) {}
    ~DisplayNode() { record_->DetachNode(this); }

    // Answers the width of the picture that is there at once, or 0.
    int Ask(int side, bool interim = false, double rotation = 0,
            int priority = GOD_first_pictures) {
        const RC_Ptr<GOD_Proxy> best = record_->GetProxy(OnReady, this, record_->bounds(), side,
                                                         side, rotation, interim, priority);
        shown = best ? best : shown;
        return best ? best->width() : 0;
    }

    std::vector<int> arrived;
    RC_Ptr<GOD_Proxy> shown;
    std::function<void()> on_arrival = [] {};

private:
    static void OnReady(void* user, const RC_Ptr<GOD_Proxy>& proxy) {
        DisplayNode& node = *static_cast<DisplayNode*>(user);
        node.arrived.push_back(proxy->GetPixels()->width());
        node.shown = proxy;
        node.on_arrival();
    }

    const RC_Ptr<GOD_Gob> record_;
};

class Records : public ServicesTest, public GOD_GobClient, public GOD_BusyIndicator {
protected:
    RC_Ptr<GOD_RendrixGob> Add(const std::string& script, const UT_Rect& bounds = square) {
        const RC_Ptr<GOD_RendrixGob> record = GOD_Manager::AddScript(script, bounds);
        record->AddClient(*this);
        return record;
    }
    void OnRenderError(O_RenderRecord&, std::string_view text) override {
        errors.emplace_back(text);
    }
    void SetBackgroundBusy(bool is_busy) override { busy.push_back(is_busy); }

    static void OnSection(void* data, BGD_Outcome section) {
        static_cast<Records*>(data)->sections.push_back(std::move(section));
    }

    std::vector<std::string> errors;
    std::vector<bool> busy;
    std::vector<BGD_Outcome> sections;
};

TEST_F(Records, ShowWhatThereIsUntilTheExactPictureComes) {
    Start(1);
    const auto record = Add(IfThere("stall", Touch("running") + "for (;;) ;", "") + corner);
    DisplayNode a(record);
    std::optional<DisplayNode> b(record);
    EXPECT_EQ(a.Ask(100), 0);
    EXPECT_EQ(b->Ask(200, true), 0);
    Settle();
    EXPECT_THAT(a.arrived, ElementsAre(100));
    EXPECT_THAT(b->arrived, ElementsAre(100, 100, 200));

    MakeFile("stall");
    EXPECT_EQ(b->Ask(300), 200);
    RunUntil([&] { return Exists("running"); });
    b.reset();
    RunUntil([&] { return record->proxies().size() == 1; });
    EXPECT_THAT(a.arrived, ElementsAre(100));
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Records, SeveralThreadsShowWhatOneWouldHave) {
    Start(2);
    const auto record = Add(IfThere("first", "", Touch("first") + WaitFor("go")) + corner);
    DisplayNode a(record), b(record), elsewhere(Add(Touch("go")));
    a.Ask(100);
    RunUntil([&] { return Exists("first"); });
    b.Ask(200, true);
    elsewhere.Ask(10); // Begins when the larger picture is done, and lets the smaller one go on.
    Settle();
    EXPECT_THAT(a.arrived, ElementsAre(100));
    EXPECT_THAT(b.arrived, ElementsAre(100, 100, 200));
}

TEST_F(Records, TakeALaterPictureBehindTheOthers) {
    Start(1);
    const auto record = Add(corner);
    DisplayNode later(record), first(record);
    std::promise<void> gate = Gate::Close(services->renderer);
    later.Ask(10, false, 0, GOD_later_pictures);
    first.Ask(20);
    gate.set_value();
    Settle();
    EXPECT_THAT(first.arrived, ElementsAre(20));
    EXPECT_THAT(later.arrived, ElementsAre(20, 10)); // It shows the other one meanwhile.
}

TEST_F(Records, ChooseTheNearestPictureThatIsLargeEnough) {
    const struct {
        std::vector<int> pictured; // Heights at a width of 100; negative ones have no picture.
        double rotation;
        int expected;
        bool is_exact;
    } cases[] = {
        {{5000, 20000}, 0, 20000, false},     {{15000, 12000}, 0, 12000, false},
        {{5000, 8000, 6000}, 0, 8000, false}, {{10000, 10001}, 0, 10000, true},
        {{20000, 9995}, 0, 9995, true},       {{-12000, 5000}, 0, 5000, false},
        {{10000}, 0.00005, 10000, true},      {{10000}, 0.0002, 0, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.pictured));
        const auto record = Add("");
        std::vector<RC_Ptr<GOD_Proxy>> held;
        for (const int height : c.pictured) {
            held.push_back(RC_Make<GOD_Proxy>(*record, square, 100, std::abs(height), 0));
            held.back()->SetPixels(VWDX_Pixels(height > 0, 1));
        }
        DisplayNode node(record);
        node.Ask(1000, false, c.rotation);
        EXPECT_EQ(node.shown ? node.shown->height() : 0, c.expected);
        EXPECT_EQ(record->proxies().size(), held.size() + !c.is_exact);
    }
}

TEST_F(Records, ShareOneRenderAndDoNotBeginItAgain) {
    Start(1);
    const auto record =
        Add(IfThere("once", Touch("twice"), Touch("once")) + WaitFor("go") + corner);
    DisplayNode a(record), b(record);
    a.Ask(20);
    RunUntil([&] { return Exists("once"); });
    a.Ask(20);
    b.Ask(20);
    DisplayNode(Add(Touch("never"))).Ask(20);
    MakeFile("go");
    Settle();
    EXPECT_EQ(a.shown, b.shown);
    EXPECT_THAT(a.arrived, ElementsAre(20));
    EXPECT_FALSE(Exists("twice"));
    EXPECT_FALSE(Exists("never"));
}

TEST_F(Records, TurnTheirPicturesAnticlockwise) {
    Start(1);
    DisplayNode node(Add(corner));
    node.Ask(2, false, std::numbers::pi / 2);
    Settle();
    ASSERT_TRUE(node.shown) << testing::PrintToString(errors);
    EXPECT_THAT(node.shown->GetPixels()->row(0), ElementsAre(clear, red));
    EXPECT_THAT(node.shown->GetPixels()->row(1), ElementsAre(clear, clear));
}

TEST_F(Records, ReportWhatFailsAndTryAgainWhenAsked) {
    Start(1);
    DisplayNode flat(Add(corner, {.xmax = 10})), huge(Add(corner)), wrong(Add("fail(\"no\");"));
    flat.Ask(10);
    huge.Ask(70000);
    wrong.Ask(10);
    Settle();
    wrong.Ask(10);
    huge.Ask(10);
    Settle();
    EXPECT_THAT(errors, ElementsAre("Render request error: gob width or height too small.",
                                    "There is not enough memory.", testing::EndsWith("no."),
                                    testing::EndsWith("no.")));
    EXPECT_THAT(wrong.arrived, IsEmpty());
    EXPECT_THAT(huge.arrived, ElementsAre(10));
}

TEST_F(Records, SurviveWhatTheirCallbacksDo) {
    Start(1);
    const auto record = Add(corner);
    DisplayNode asks(record), throws(record), missed(record);
    std::optional<DisplayNode> dies(record);
    asks.on_arrival = [&] {
        dies.reset();
        asks.Ask(20);
    };
    throws.on_arrival = [] { ThrowAppError("no room"); };
    for (DisplayNode* node : {&asks, &*dies, &throws, &missed})
        node->Ask(10);
    RunUntil([&] { return asks.shown && asks.shown->width() == 20; });
    EXPECT_THAT(throws.arrived, ElementsAre(10));
    EXPECT_THAT(missed.arrived, IsEmpty());
}

TEST_F(Records, SectionsComeOneAfterTheOther) {
    Start(3);
    const auto record = Add(corner);
    const auto endless = Add(Touch("running") + "for (;;) ;");
    const GOD_SectionId running = endless->RequestSection(OnSection, this, square, 5, 5);
    RunUntil([&] { return Exists("running"); });
    const GOD_SectionId queued = record->RequestSection(OnSection, this, square, 6, 6);
    record->RequestSection(OnSection, this, {.xmin = 4, .xmax = 6, .ymin = 4, .ymax = 5}, 2, 1);
    record->RequestSection(OnSection, this, {.xmax = 10}, 2, 1);
    record->CancelSection(queued);
    endless->CancelSection(running);
    RunUntil([&] { return sections.size() == 3; });
    EXPECT_EQ(sections[0].status, BGD_Outcome::Status::cancelled);
    EXPECT_EQ(sections[0].error_text, "");
    EXPECT_TRUE(sections[0].picture.empty());
    EXPECT_THAT(sections[1].picture.row(0), ElementsAre(clear, red));
    EXPECT_EQ(sections[2].error_text, "Render request error: gob width or height too small.");
}

TEST_F(Records, ABurstIsBusyOnce) {
    Start(3);
    services->renderer.SetBusyIndicator(this);
    std::promise<void> gate = Gate::Close(services->renderer);
    std::list<DisplayNode> nodes;
    for (int side = 10; side < 30; side++)
        nodes.emplace_back(Add(corner)).Ask(side);
    gate.set_value();
    RunUntil([&] { return busy.size() >= 2; });
    Settle();
    EXPECT_THAT(busy, ElementsAre(true, false));
}

TEST_F(Records, ComeWithTheTagsOfGraphicObjects) {
    Start(1);
    O_RegisterScriptFunctions();
    Scripting().run_text(kit_makers);
    Scripting().run_text("static make() { return read(box(2, 2, 8, 8, flat(black))); }");
    const RC_Ptr<O_Gob> gob = ICI_GetHandle<O_Gob>(script::call<ici::Value>("make"));
    gob->EnsureGodTag();
    DisplayNode node(&dynamic_cast<GOD_RendrixGob&>(gob->GetGodTag()->record()));
    node.Ask(3);
    Settle();
    ASSERT_TRUE(node.shown);
    EXPECT_THAT(node.shown->GetPixels()->row(0), testing::Each(0xFF000000));
}

TEST_F(Records, AreValuesOfScripts) {
    Start(1);
    Scripting().run_text(R"(
        static make() { return GOD_add_rendrix("page = page_fill();", 9.0, 1.0, 2.0, 5.0); }
        static errors() {
            auto said = "";
            try GOD_add_rendrix(1, 0.0, 0.0, 1.0, 1.0); onerror said += error + "; ";
            try GOD_set_onerror_func(1); onerror said += error + "; ";
            GOD_set_onerror_func(make);
            return said + typeof(make());
        })");
    const GOD_Gob* record = GOD_GetGob(script::call<ici::Value>("make"));
    ASSERT_TRUE(record);
    EXPECT_EQ(record->bounds(), (UT_Rect{.xmin = 2, .xmax = 9, .ymin = 1, .ymax = 5}));
    EXPECT_EQ(script::call<std::string>("errors"),
              "argument 1 of GOD_add_rendrix() incorrectly supplied as 1; not a function; gob");
}

// A person zooms to and fro while a folder of thumbnails is scrolled, and then ends the program.
TEST_F(Records, EverythingAtOnce) {
    struct Thumbnails : AS_MessageRequester, BGD_ImageReplyListener {
        void OnImage(VWDX_Pixels picture, const std::string& text) override {
            EXPECT_FALSE(picture.empty()) << text;
        }
    } thumbnails;
    Start(4);
    const std::string photo = MakePhoto("jfif", "photo.jpg", 400, 300, 1000);
    const RC_Ptr<GOD_RendrixGob> records[] = {
        Add(corner), Add("page = d(image(\"" + platform::SystemPath(photo) + "\"));"),
        Add("gc_font(Serif, 4); m(1, 2); page = d(t(\"Sea\"));")};
    std::optional<DisplayNode> nodes[9];
    std::mt19937 random(platform::TestSeed());
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    for (int step = 0; step < 3000; step++) {
        const int at = below(9);
        if (!nodes[at] || below(8) == 0)
            nodes[at].emplace(records[at % 3]);
        nodes[at]->Ask(40 + 30 * below(6), below(2), below(2) * 0.3);
        if (below(4) == 0)
            services->image_worker.Post(std::make_unique<BGD_ImageFile2ImageRequest>(
                thumbnails, photo, UT_Rect{.xmax = 80, .ymax = 80}));
        if (below(20) == 0)
            thumbnails.WithdrawImageRequests();
        if (below(50) == 0)
            records[0]->CancelSection(records[0]->RequestSection(OnSection, this, square, 90, 90));
        platform::WaitMessage(1);
        host.RunUntilIdle();
    }
    for (auto& node : nodes)
        node->Ask(77);
    Settle();
    for (auto& node : nodes) {
        EXPECT_EQ(node->shown->width(), 77);
        node->Ask(500);
    }
    services.reset();
    for (auto& node : nodes)
        node.reset();
    for (const auto& record : records)
        EXPECT_THAT(record->proxies(), IsEmpty());
    EXPECT_THAT(errors, IsEmpty());
}

} // namespace
