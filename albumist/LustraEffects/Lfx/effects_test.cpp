// Effects from their files to their pixels.
#include <future>

#include "albumist/LustraEffects/Lfx/fill.h"
#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/image.h"
#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/LustraEffects/Lfx/packer.h"
#include "albumist/LustraEffects/Lfx/ripple.h"
#include "albumist/LustraEffects/Lfx/transform.h"
#include "platform/testing/window_test.h"

namespace {

using testing::HasSubstr;

LFX_EdgeShape Square() {
    LFX_Edge_s edge;
    for (const LFX_Point p : {LFX_Point{10, 10}, {30, 10}, {30, 30}, {10, 30}})
        edge.AppendVertex({p, p, p});
    return LFX_EdgeShape(std::vector{edge});
}

class Effects : public platform::WindowTest {
protected:
    Effects() {
        LFX_Library::Instance()->Initialise();
        LFX_Errors().Clear();
        document.EnsureLayerSet();
        UseShape(Square());
        // A red bitmap of one pixel, under a name that has to be escaped.
        std::string bitmap(58, '\0');
        for (const auto& [at, byte] : {std::pair{0, int('B')},
                                       {1, 'M'},
                                       {2, 58},
                                       {10, 54},
                                       {14, 40},
                                       {18, 1},
                                       {22, 1},
                                       {26, 1},
                                       {28, 24},
                                       {56, 255}})
            bitmap[at] = static_cast<char>(byte);
        std::error_code error;
        platform::WriteFile(picture, bitmap, error);
    }
    ~Effects() override { LFX_Library::Instance()->Shutdown(); }

    void UseShape(LFX_EdgeShape shape) {
        const auto outline = RC_Make<LFX_Outline>();
        outline->SetSource(LFX_Outline::stock, std::move(shape), "shape");
        outline->SetKind(LFX_Outline::stock);
        document.SetOutline(outline);
    }
    template <class Params>
    Params& Add(std::string_view module, bool in_new_layer = true) {
        LFX_LayerSet& layers = *document.GetLayerSet();
        auto params = LFX_Modules().CreateEffectParameters(LFX_Modules().FindModule(module));
        auto& added = static_cast<Params&>(*params);
        (in_new_layer ? layers.AddLayer() : *layers.GetLayer(layers.current_index()))
            .AddEffectParams(std::move(params));
        return added;
    }
    LFX_ParticleParams& AddParticles() {
        auto& particles = Add<LFX_ParticleParams>("Particle");
        particles.graphics.emplace_back().image.Load(picture);
        return particles;
    }
    std::string Generate(LFX_State expected = LFX_State::done) {
        document.SetLayerText(LFX_all_layers, nullptr);
        thread.QueueGenerate(nullptr, document, LFX_all_layers, note);
        EXPECT_EQ(Wait(), expected) << LFX_Errors().GetMessage();
        return document.GetLayerScript(LFX_all_layers)->text;
    }
    const LFX_Pixels* Render(double side = 100) {
        const LFX_RenderParameters parameters = {
            .area = {{0, 0}, {100, 100}}, .x_resolution = side / 100, .y_resolution = side / 100};
        thread.QueueRender(document, LFX_all_layers, LFX_JobKind::picture, parameters, false, note);
        EXPECT_EQ(Wait(), LFX_State::done) << LFX_Errors().GetMessage();
        const LFX_RenderedImage* image = document.GetLayerPicture(LFX_all_layers);
        return image ? &image->pixels() : nullptr;
    }
    uint32_t ColourAt(int x, int y) {
        const LFX_Pixels* pixels = Render();
        const uint8_t* p = pixels ? &pixels->bytes[y * pixels->row_bytes() + 3 * x] : nullptr;
        return p ? p[2] << 16 | p[1] << 8 | p[0] : 1;
    }
    LFX_State Wait() {
        thread.WaitUntilIdle();
        return states.back();
    }

    const std::string picture = folders.home() + "a \"b\".bmp";
    LFX_EffectDocument document;
    LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
    std::vector<LFX_State> states;
    LFX_JobCallback note = [this](LFX_RenderJob&, LFX_State state) {
        states.push_back(state);
        return true;
    };
};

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
    AddParticles().render_order.order = LFX_RenderOrder::from_centre;
    Add<LFX_RippleParams>("Ripple", false).modulation.seed = 10;
    Add<LFX_TransformParams>("Transform", false).settings.rot = 12.3456;
    Add<LFX_FillParams>("Fill").colour.second.components[1] = 7;
    Add<LFX_ImageParams>("Image").path = picture;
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
    EXPECT_THAT(read.FileText(), testing::AllOf(HasSubstr("seed=\"10l\"/>"), HasSubstr("12.346")));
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

TEST_F(Effects, ExpressionsStandInlineOnlyInTheNextOne) {
    LFX_RendrixGeneration out;
    out.BeginMemory();
    const LFX_Value image = out.Image("c:\\dir\\a\n.jpg");
    const LFX_Value inner = out.Composite(image, RX_OP_IN, out.PageFill());
    out.Render(out.Composite(inner, RX_OP_OVER, image));
    out.Rotate(1e-10);
    EXPECT_EQ(out.EndMemory()->text,
              "objs[\"0\"]=image(\"c:/dir/a\\012.jpg\");\n"
              "objs[\"layer\"]=((objs[\"0\"] in page_fill()) over objs[\"0\"]);\n");
    out.BeginMemory();
    out.Move({NAN, 0});
    EXPECT_FALSE(out.EndMemory());
}

} // namespace
