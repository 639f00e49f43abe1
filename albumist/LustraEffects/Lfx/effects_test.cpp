// Effects from their files to their pixels.
#include "albumist/LustraEffects/Lfx/effects_test.h"

#include <filesystem>
#include <future>

#include "albumist/LustraEffects/Lfx/fill.h"
#include "albumist/LustraEffects/Lfx/geometry/polygon.h"
#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"
#include "albumist/LustraEffects/Lfx/image.h"
#include "albumist/LustraEffects/Lfx/packer.h"
#include "albumist/LustraEffects/Lfx/ripple.h"
#include "albumist/LustraEffects/Lfx/transform.h"
#include "platform/base/path.h"
#include "platform/draw/device_context.h"
#include "rxapi11/rxapi11.h"

namespace lfx_test {
namespace {

TEST_F(Effects, FillWritesItsPathAndRenders) {
    auto& fill = Add<LFX_FillParams>("Fill");
    fill.fill_style.style = LFX_FillStyle::nonzero_winding;
    fill.colour.first.components = {255, 0, 0};
    Add<LFX_EffectParams>("Knotwork");
    EXPECT_THAT(Generate(),
                testing::AllOf(HasSubstr("gc_opacity(1.000000);\nmove(0.000,100.000);\n"),
                               HasSubstr("close_edge();\nobjs[\"layer\"]=(draw(path()));\n"),
                               testing::EndsWith("objs[\"layer\"]=objs[\"layer1\"];\n")));
    EXPECT_EQ(ColourAt(50, 50), 0xFF0000u);
}

TEST_F(Effects, RipplesCountAndRepeat) {
    Add<LFX_FillParams>("Fill");
    auto& ripple = Add<LFX_RippleParams>("Ripple", false);
    ripple.shape.stock = 5;
    LFX_LayerWork work = {Square()};
    LFX_RippleModule.generate(ripple, work);
    ASSERT_EQ(work.shape.GetEdgeCount(), 1);
    EXPECT_EQ(work.shape.GetEdge(0).vertices.size(), 41u);

    ripple.shape.stock = 0;
    ripple.placement.amp = 25;
    ripple.modulation = {.noise = 10, .seed = 7};
    const std::string first = Generate();
    EXPECT_EQ(Generate(), first);
    ripple.modulation.seed = 8;
    EXPECT_NE(Generate(), first);
}

TEST_F(Effects, TransformTurnsWithTheClockAndMovesByTheHeight) {
    LFX_TransformParams params;
    params.settings = {.tx = 50, .rot = 90};
    LFX_LayerWork work = {Square()};
    LFX_TransformModule.generate(params, work);
    EXPECT_TRUE(work.shape.GetEdge(0).vertices[0].anchor.IsNear({1.5, 1})); // It was (0, 1).
}

TEST_F(Effects, ParticlesFillASquare) {
    LFX_EdgeShape shape = Square();
    shape.Scale(100, 100);
    LFX_Packer packer([](int, std::string_view) { return true; });
    ASSERT_EQ(packer.Pack(shape, AddParticles()), LFX_State::done);
    double covered = 0;
    double worst_overlap = 0;
    for (const LFX_Particle& p : packer.particles()) {
        EXPECT_NEAR(p.radius, (1.25 + 3.125) / 2, (3.125 - 1.25) / 2 + 1e-7);
        EXPECT_LT(std::max(std::abs(p.centre.x - 50), std::abs(p.centre.y - 50)), 50);
        covered += LFX_pi * p.radius * p.radius;
        for (const LFX_Particle* q = packer.particles().data(); q != &p; q++)
            worst_overlap =
                std::max(worst_overlap, p.radius + q->radius - (p.centre - q->centre).Length());
    }
    EXPECT_LE(worst_overlap, 0.5);
    EXPECT_GT(covered, 7000);
    const std::string text = Generate();
    for (const std::string at : {"1.250,1.250", "1.250,98.750", "98.750,1.250", "98.750,98.750"})
        EXPECT_THAT(text, HasSubstr("translate(" + at + ");"));
    EXPECT_EQ(Generate(), text);
    EXPECT_EQ(ColourAt(1, 1), 0xFF0000u);
}

TEST_F(Effects, ParticlesFormTheLettersOfManyLines) {
    constexpr int lines = 8;
    LFX_Outline outline;
    outline.SetFont({.face = "League Spartan", .weight = 700});
    std::string words = "harbour";
    for (int line = 1; line < lines; line++)
        words += "\nharbour";
    outline.SetText(words);
    LFX_EdgeShape shape(outline.GetShape(LFX_Outline::text)->edges());
    shape.SetLineShare(1.0 / lines);
    shape.Scale(100, 100);
    LFX_ParticleParams& params = AddParticles();
    params.packing = {.min_size = 26, .max_size = 36, .spacing = {48}};
    LFX_Packer packer([](int, std::string_view) { return true; });
    ASSERT_EQ(packer.Pack(shape, params), LFX_State::done);

    LFX_PolygonSet letters;
    letters.Build(shape, 0.01);
    int strayed = 0, hidden = 0;
    for (const LFX_Particle& p : packer.particles()) {
        strayed += !letters.Contains(p.centre);
        for (const LFX_Particle& q : packer.particles())
            hidden += &p != &q && (p.centre - q.centre).Length() < std::max(p.radius, q.radius);
    }
    EXPECT_GT(packer.particles().size(), 1000u);
    EXPECT_EQ(strayed, 0);
    EXPECT_EQ(hidden, 0);
}

TEST_F(Effects, ParticlesThatReachBeyondTheirOutlineShowWhole) {
    AddParticles().graphics[0].scale = 0.5; // Now each is twice as large as its circle.
    Generate();
    EXPECT_EQ(ColourAt(0, 0), 0xFFFFFFu); // The smallest are in the corners.
    EXPECT_EQ(ColourAt(5, 5), 0xFF0000u);
}

TEST_F(Effects, AnImageShowsOverALayerWithoutText) {
    Add<LFX_ImageParams>("Image");
    Add<LFX_ImageParams>("Image").path = picture;
    Generate();
    EXPECT_EQ(ColourAt(50, 50), 0xFF0000u);
}

TEST_F(Effects, WildParametersAndOutlinesEnd) {
    auto& particles = AddParticles();
    auto& ripple = Add<LFX_RippleParams>("Ripple", false);
    auto& transform = Add<LFX_TransformParams>("Transform", false);
    for (const double wild : {1e308, -1e308, 0.0}) {
        ripple.modulation = {wild, wild, wild, 1, wild, wild};
        transform.settings = {wild, 0, wild, 1, wild, wild, 0};
        particles.packing = {wild, wild, 0, 0, {wild}, {wild}};
        thread.QueueGenerate(nullptr, document, 0, note);
        EXPECT_THAT(Wait(), testing::AnyOf(LFX_State::done, LFX_State::failed));
        document.SetLayerText(0, nullptr);
    }
    UseShape({});
    Generate(LFX_State::failed);
}

TEST_F(Effects, ADocumentSurvivesItsFile) {
    document.info.name = "Tom & \"Jerry\" <1>";
    LFX_ParticleParams& particles = AddParticles();
    particles.render_order.order = LFX_RenderOrder::from_centre;
    particles.graphics[0].image.Load("\\a \"b\".bmp", 0, 0, folders.home());
    EXPECT_TRUE(platform::PathFileExists(particles.graphics[0].image.GetPicture()->file_name()));
    Add<LFX_RippleParams>("Ripple", false).modulation.seed = 10;
    Add<LFX_TransformParams>("Transform", false).settings.rot = 12.3456;
    Add<LFX_FillParams>("Fill").colour.second.components[1] = 7;
    Add<LFX_ImageParams>("Image").path = picture;
    Add<LFX_EffectParams>("Knotwork");
    ASSERT_TRUE(document.MakeThumbnail());
    thread.WaitUntilIdle();
    EXPECT_EQ(LFX_Errors().GetMessage(), "");
    ASSERT_TRUE(document.WriteFile(folders.home() + "e.xml"));

    LFX_EffectDocument read;
    read.EnsureLayerSet();
    ASSERT_TRUE(read.ReadFile(folders.home() + "e.xml")) << LFX_Errors().GetMessage();
    EXPECT_EQ(read.info.name, document.info.name);
    EXPECT_EQ(read.GetPicture()->Width(), 64);
    EXPECT_EQ(read.FileText(), document.FileText());
    EXPECT_THAT(read.FileText(), testing::AllOf(HasSubstr("seed=\"10l\"/>"), HasSubstr("12.346"),
                                                HasSubstr("file=\"\\a "), HasSubstr("b2=\"7")));
}

TEST_F(Effects, DamagedFilesSayWhatIsWrong) {
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"<lustra-effect>", "</lustra-effect>"}, "string array \n\nError loading layers"},
        {{"<lustra-effect>\n", "</layer>\n"}, "Parsing error : mismatched tag at line 2"},
        {{"<lustra-effect>", "<thumbnail>", "<image x='4097' y='1'>", "<data>", "</data></image>",
          "</thumbnail></lustra-effect>"},
         "Error loading thumbnail"},
        {{"<lustra-effect>", "<layer name='a' position='0'>",
          "<effectparams index='0' effect='Fire' type='fill'/>", "</layer></lustra-effect>"},
         "Error loading Fire layer"},
    };
    for (const auto& [lines, message] : cases) {
        LFX_Errors().Clear();
        EXPECT_FALSE(document.ReadStream(lines));
        EXPECT_EQ(LFX_Errors().GetCode(), 7100006);
        EXPECT_THAT(LFX_Errors().GetMessage(), HasSubstr(message));
    }
}

TEST_F(Effects, FilesAndScriptsAreRendered) {
    Add<LFX_FillParams>("Fill").fill_style.style = LFX_FillStyle::odd_even;
    Generate();
    LFX_RenderParameters file = {"png", folders.home() + "e.png", nullptr, {{0, 0}, {10, 10}}};
    thread.QueueRender(document, 0, LFX_JobKind::file, file, true, note);
    EXPECT_EQ(Wait(), LFX_State::done) << LFX_Errors().GetMessage();
    EXPECT_TRUE(platform::PathFileExists(file.file_name));
    file.file_name = folders.home() + "missing\\e.png";
    thread.QueueRender(document, 0, LFX_JobKind::file, file, false, note);
    EXPECT_EQ(Wait(), LFX_State::failed);

    uint8_t pixel[4] = {};
    RX_MemoryImage image = {1, 1, 1, 1, 3, 8, 4, RX_ALPHA_NONE, "RGB", pixel};
    const auto red = RC_Make<LFX_TextBuffer>(
        "gc_cspace(\"RGB\");gc_color(1,0,0);objs[\"layer\"]=page_fill();\n");
    thread.QueueScript(red, {.device_record = &image, .area = {{0, 0}, {1, 1}}}, note);
    EXPECT_EQ(Wait(), LFX_State::done);
    EXPECT_THAT(pixel, testing::ElementsAre(0, 0, 255, 0));
}

TEST_F(Effects, AJobForAnotherDocumentCancelsAndEveryJobReports) {
    struct Gate : LFX_ImageInfoInterface {
        std::promise<void> reached, opened;
        int QueryImage(const std::string&) override {
            reached.set_value();
            opened.get_future().wait();
            return 1;
        }
        bool GetPhysicalSize(double&, double&) override { return false; }
        bool GetPixelSize(double&, double&) override { return false; }
        void OnImageInfo(double, double, double, double, double) override {}
        void OnImageError(std::string_view) override {}
    } gate;
    AddParticles();
    LFX_EffectDocument empty;
    thread.QueueGenerate(&gate, document, LFX_all_layers, note);
    gate.reached.get_future().wait();
    thread.QueueGenerate(nullptr, empty, LFX_all_layers, note);
    thread.Cancel(thread.QueueGenerate(nullptr, document, 0, note));
    thread.QueueRender(empty, 0, LFX_JobKind{6}, {}, false, note);
    gate.opened.set_value();
    Wait();
    using enum LFX_State;
    EXPECT_THAT(states, testing::ElementsAre(cancelled, running, cancelled, failed));
    EXPECT_FALSE(document.GetLayerScript(0));
}

TEST_F(Effects, ARenderThatIsCancelledRaisesNoError) {
    AddParticles();
    Generate();
    LFX_RenderJob job;
    job.kind = LFX_JobKind::picture;
    job.document = &document;
    job.parameters.area = {{0, 0}, {10, 10}};
    RX_init(0);
    EXPECT_EQ(LFX_Render(job, [](int, std::string_view) { return false; }), LFX_State::cancelled);
    RX_exit();
    EXPECT_FALSE(LFX_Errors().IsSet() || document.GetLayerPicture(LFX_all_layers));
}

TEST_F(Effects, TheSmallestParticlesAreBoundedAndRender) {
    LFX_Packing& packing = AddParticles().packing;
    packing.min_size = packing.max_size = 0;
    const auto lines = std::ranges::count(Generate(), '\n');
    EXPECT_GT(lines, 6 * 10'000);
    EXPECT_LT(lines, 7 * LFX_Packer::most_particles);
    EXPECT_TRUE(Render());
}

TEST_F(Effects, BlocksOfLayersAreMovedCopiedAndRemoved) {
    LFX_LayerSet& layers = *document.GetLayerSet();
    for (const char* name : {"a", "b", "c", "d"})
        layers.AddLayer().name = name;
    const auto names = [&] {
        std::string all;
        for (int index = 0; index < layers.GetLayerCount(); index++)
            all += layers.GetLayer(index)->name;
        return all + std::to_string(layers.current_index());
    };
    EXPECT_FALSE(layers.MoveLayers(1, 2, 2));
    layers.MoveLayers(2, 3, 0);
    EXPECT_EQ(names(), "cdab1");
    layers.CopyLayers(2, 3, 4);
    EXPECT_EQ(names(), "cdabab1");
    layers.RemoveLayers(0, 0);
    EXPECT_EQ(names(), "dabab0");
    layers.RemoveLayers(0, 99);
    EXPECT_EQ(names(), "-1");
}

TEST_F(Effects, ColourAndOpacityBlendFromAnEdgeToItsHole) {
    LFX_EdgeShape ring;
    LFX_StockShapes::BuildOutline(ring, LFX_StockShapes::square, 1, 1, true, 20);
    UseShape(ring);
    auto& fill = Add<LFX_FillParams>("Fill");
    fill.fill_style.style = LFX_FillStyle::odd_even;
    fill.colour = {1, {{255, 0, 0}}, {{0, 0, 255}}};
    Generate();
    EXPECT_GT(ColourAt(1, 50) >> 16, 0xE0u);
    EXPECT_GT(ColourAt(38, 50) & 0xFF, 0xE0u);
    EXPECT_EQ(ColourAt(50, 50), 0xFFFFFFu);

    fill.colour = {};
    fill.opacity = {1, 100, 0};
    Generate();
    EXPECT_LT(ColourAt(1, 50) & 0xFF, 0x40u);
    EXPECT_GT(ColourAt(38, 50) & 0xFF, 0xE0u);

    // Layers that set no paint of their own find that of the blend.
    Add<LFX_ImageParams>("Image");
    Add<LFX_EffectParams>("Knotwork");
    Generate();
    EXPECT_LT(ColourAt(1, 50) & 0xFF, 0x40u);
    Add<LFX_ImageParams>("Image").path = picture;
    Generate();
    EXPECT_EQ(ColourAt(50, 50), 0xFF0000u);
}

// The letters have no hole, one, two, and one that their legs are far from.
TEST_F(Effects, EveryLetterBlendsFromItsEdgesToItsMiddle) {
    const auto outline = RC_Make<LFX_Outline>();
    outline->SetFont({.face = "Arial", .weight = 700});
    outline->SetText("LOVE BRAIN");
    document.SetOutline(outline);
    auto& fill = Add<LFX_FillParams>("Fill");
    fill.fill_style.style = LFX_FillStyle::nonzero_winding;
    const auto render = [&] {
        Generate();
        const LFX_Pixels* pixels = Render(800);
        return pixels ? pixels->bytes : std::vector<uint8_t>();
    };
    const std::vector<uint8_t> flat = render(); // Black on white.
    fill.colour = {1, {{255, 0, 0}}, {{0, 0, 255}}};
    const std::vector<uint8_t> blended = render();
    ASSERT_EQ(flat.size(), blended.size());
    int inked = 0, lost = 0, strayed = 0, red = 0, blue = 0;
    for (size_t at = 0; at + 2 < flat.size(); at += 3) {
        const uint8_t *was = &flat[at], *is = &blended[at];
        const bool is_white = std::min({is[0], is[1], is[2]}) > 250;
        inked += was[0] == 0;
        lost += was[0] == 0 && is[1] > 100;
        strayed += was[0] == 255 && !is_white;
        red += was[0] == 0 && is[2] > 200;
        blue += was[0] == 0 && is[0] > 200;
    }
    EXPECT_GT(inked, 20'000);
    EXPECT_LT(lost, inked / 200);
    EXPECT_LT(strayed, inked / 50); // The edge of a blend is not smoothed.
    EXPECT_GT(red, inked / 10);
    EXPECT_GT(blue, inked / 10);
}

TEST_F(Effects, ABlendEndsOnAnyOutline) {
    auto& fill = Add<LFX_FillParams>("Fill");
    fill.fill_style.style = LFX_FillStyle::odd_even;
    fill.colour.style = fill.opacity.style = 1;
    const std::vector<LFX_Point> outlines[] = {
        {},
        {{1, 1}},
        {{1, 1}, {1, 1}, {1, 1}, {1, 1}},
        {{0, 0}, {9, 0}, {3, 0}, {5, 0}},
        {{0, 0}, {9, 9}, {9, 0}, {0, 9}, {0, 0}, {9, 9}},
        {{0, 0}, {1e9, 0}, {1e9, 1e-9}, {NAN, 5}},
    };
    for (const std::vector<LFX_Point>& points : outlines) {
        LFX_Edge_s edge;
        for (const LFX_Point p : points)
            edge.AppendVertex({p, p, p});
        const LFX_Edge_s other = Square().GetEdge(0);
        UseShape(LFX_EdgeShape(std::vector{other, edge}));
        Generate();
        EXPECT_TRUE(Render()) << points.size();
    }
}

TEST_F(Effects, APictureShowsItsOutlineInTheMiddleAndAsLargeAsItCan) {
    const auto outline = RC_Make<LFX_Outline>();
    outline->SetFont({.face = "Arial"});
    outline->SetText("HHHH");
    document.SetOutline(outline);
    Add<LFX_FillParams>("Fill").fill_style.style = LFX_FillStyle::nonzero_winding;
    Generate();
    const LFX_Pixels& pixels = *Render(200);
    LFX_Bounds drawn;
    for (int y = 0; y < 200; y++)
        for (int x = 0; x < 200; x++)
            if (pixels.bytes[y * pixels.row_bytes() + 3 * x] < 128)
                drawn.Widen(LFX_Point{double(x), double(y)});
    EXPECT_LE(drawn.min.x, 1);
    EXPECT_GE(drawn.max.x, 198);
    EXPECT_NEAR(drawn.min.y + drawn.max.y, 199, 2);
}

TEST_F(Effects, AnOpenLineStaysOpen) {
    LFX_Edge_s corner = {.open = true};
    for (const LFX_Point p : {LFX_Point{0, 0}, {10, 0}, {10, 10}})
        corner.AppendVertex({p, p, p});
    UseShape(LFX_EdgeShape(std::vector{corner}));
    Add<LFX_FillParams>("Fill").fill_style.stroke_width = 40;
    Generate();
    EXPECT_EQ(ColourAt(50, 95), 0u);
    EXPECT_EQ(ColourAt(50, 50), 0xFFFFFFu);
    Add<LFX_RippleParams>("Ripple", false).placement.amp = 5;
    Generate();
    EXPECT_EQ(ColourAt(50, 95), 0u);
    EXPECT_EQ(ColourAt(50, 50), 0xFFFFFFu);
}

TEST_F(Effects, ARenderStacksItsLayersAndMakesRoomForAStroke) {
    Add<LFX_FillParams>("Fill").fill_style.stroke_width = 100;
    Add<LFX_EffectParams>("Knotwork");
    Add<LFX_ImageParams>("Image");
    Generate();
    LFX_RenderJob job;
    job.kind = LFX_JobKind::picture;
    job.document = &document;
    job.parameters.area = {{0, 0}, {175, 175}};
    std::string text;
    for (const auto& piece : LFX_JobText(job))
        text += piece->text;
    EXPECT_THAT(text, testing::StartsWith("#[unstructured 0.000 0.000 175.000 175.000\n"
                                          "scale(1, 1);\ntranslate(37.500, 37.500);\n"));
    EXPECT_THAT(text, testing::EndsWith(R"(objs["layer"]=page_fill();
objs["layer2"]=objs["layer"];
objs["layer1"]=composite(objs["layer1"], "over", objs["layer0"]);
render(composite(composite(objs["layer2"], "over", objs["layer1"]), "over", back));
#]unstructured
)"));
}

TEST_F(Effects, AMissingPictureHasAStandInAndKeepsItsName) {
    auto& particles = AddParticles();
    particles.graphics[0].image.Load("\\gone.png", 0, 0, folders.home());
    Generate();
    EXPECT_EQ(ColourAt(1, 1), 0xFFFFFFu);

    std::filesystem::create_directory(platform::DisplayPath(folders.home() + "Graphic"));
    std::filesystem::copy(platform::DisplayPath(picture),
                          platform::DisplayPath(folders.home() + "Graphic\\image-not-found.fpx"));
    particles.graphics[0].image.Load("\\gone.png", 0, 0, folders.home());
    Generate();
    EXPECT_EQ(ColourAt(1, 1), 0xFF0000u);
    EXPECT_THAT(document.FileText(), HasSubstr("file=\"\\gone.png\""));
}

TEST_F(Effects, AWindowHearsOfProgressAndOfTheNewestThumbnail) {
    WritePicture({0xFF0000, 0xFF0000, 0x0000FF, 0x0000FF});
    Add<LFX_ImageParams>("Image").path = picture;
    platform::RegisterClass({.name = "Listener"});
    const platform::WindowHandle window = platform::CreateWindow({.class_name = "Listener"});
    LFX_ProgressRecord record;
    thread.SetNotifyWindow(window);
    LFX_Library::Instance()->SetProgressSink(window, &record);
    ASSERT_TRUE(document.MakeThumbnail());
    thread.WaitUntilIdle();
    std::vector<uint32_t> heard;
    for (platform::Message message; platform::PeekMessage(message, true, window);)
        heard.push_back(message.message);
    EXPECT_THAT(heard, testing::Contains(LFX_WM_THUMBNAIL).Times(1));
    EXPECT_THAT(heard, testing::Contains(LFX_WM_PROGRESS));
    EXPECT_EQ(record.percent, LFX_progress_end);
    EXPECT_EQ(record.text, "Rendering image...");

    const auto context = platform::DeviceContext::CreateCompatible(8, 8, 1);
    document.Draw(*context, {0, 0, 8, 8});
    EXPECT_EQ(context->GetPixel({4, 1}), platform::RGB(255, 0, 0));
    EXPECT_EQ(context->GetPixel({4, 6}), platform::RGB(0, 0, 255));
}

} // namespace
} // namespace lfx_test
