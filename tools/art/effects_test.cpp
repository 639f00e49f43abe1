// Every effect of the art folder, drawn by the engine. ALBUMIST_PICTURES names a folder to see them
// in.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/LustraEffects/Lfx/packer.h"
#include "albumist/artwork/effects/effect_file.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/testing/window_test.h"

namespace {

// A frame's band for the effects of frames, and the words for those of texts.
RC_Ptr<LFX_Outline> OutlineFor(const std::filesystem::path& file,
                               const std::string& words = "Holiday 26") {
    const auto outline = RC_Make<LFX_Outline>();
    std::vector<LFX_Edge_s> edges(2);
    if (file.extension() == ".xml") {
        outline->SetFont({.face = "Arial", .weight = 700});
        outline->SetText(words);
        edges = outline->GetCurrentSource()->edges();
    } else {
        for (const LFX_Point p : {LFX_Point{-7, -7}, {127, -7}, {127, 87}, {-7, 87}})
            edges[0].AppendVertex({p, p, p});
        for (const LFX_Point p : {LFX_Point{3, 3}, {3, 77}, {117, 77}, {117, 3}})
            edges[1].AppendVertex({p, p, p});
    }
    outline->SetSource(LFX_Outline::stock, LFX_EdgeShape(edges), "shape");
    outline->SetKind(LFX_Outline::stock);
    return outline;
}

std::vector<std::string> LinesOf(const std::filesystem::path& file) {
    std::error_code error;
    const std::string bytes =
        platform::ReadFile(platform::ProgramPath(file.string()), error).value();
    EXPECT_EQ(bytes.starts_with(L4A_stored_effect_head), file.extension() == ".eff");
    std::istringstream text(L4A_UnpackEffect(bytes).value());
    std::vector<std::string> lines;
    for (std::string line; std::getline(text, line);) {
        EXPECT_LT(line.size(), 255u);
        lines.push_back(line);
    }
    return lines;
}

void Keep(const LFX_Pixels& pixels, const std::filesystem::path& file) {
    const char* folder = std::getenv("ALBUMIST_PICTURES");
    if (!folder)
        return;
    std::ofstream picture(folder / file.stem() += ".ppm", std::ios::binary);
    picture << "P6\n" << pixels.width << " " << pixels.height << "\n255\n";
    for (int y = 0; y < pixels.height; y++)
        for (int i = 0; i < 3 * pixels.width; i++) // Blue comes first in memory.
            picture.put(char(pixels.bytes[y * pixels.row_bytes() + i + 2 - 2 * (i % 3)]));
}

const LFX_ParticleParams* ParticlesOf(const LFX_EffectDocument& document, int layer) {
    return dynamic_cast<const LFX_ParticleParams*>(
        document.GetLayerSet()->GetLayer(layer)->GetEffectParams(0));
}

class ArtEffects : public platform::WindowTest {
protected:
    ArtEffects() { LFX_Library::Instance()->Initialise(); }
    ~ArtEffects() override { LFX_Library::Instance()->Shutdown(); }

    static std::vector<std::filesystem::path> Files() {
        std::vector<std::filesystem::path> files;
        for (const char* folder : {EFFECTS_FOLDER "/text", EFFECTS_FOLDER "/frames"})
            for (const auto& entry : std::filesystem::directory_iterator(folder))
                files.push_back(entry.path());
        return files;
    }
    static void Read(const std::filesystem::path& file, LFX_EffectDocument& document) {
        document.EnsureLayerSet();
        ASSERT_TRUE(document.ReadStream(LinesOf(file), platform::ProgramPath(EFFECTS_FOLDER)));
    }

    void ExpectPicture(const std::filesystem::path& file) {
        LFX_EffectDocument document;
        Read(file, document);
        for (int layer = 0; layer < document.GetLayerCount(); layer++)
            if (const LFX_ParticleParams* particles = ParticlesOf(document, layer)) {
                for (const LFX_ParticleGraphic& graphic : particles->graphics)
                    EXPECT_THAT(graphic.image.GetPicture()->file_name(),
                                testing::HasSubstr("\\particles\\"));
            }
        document.SetOutline(OutlineFor(file));
        const auto expect_done = [](LFX_RenderJob&, LFX_State state) {
            EXPECT_EQ(state, LFX_State::done) << LFX_Errors().GetMessage();
            return true;
        };
        LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
        thread.QueueGenerate(nullptr, document, LFX_all_layers, expect_done);
        thread.QueueRender(document, LFX_all_layers, LFX_JobKind::picture,
                           {.area = {{0, 0}, {100, 100}}, .x_resolution = 4, .y_resolution = 4},
                           false, expect_done);
        thread.WaitUntilIdle();
        const LFX_RenderedImage* image = document.GetLayerPicture(LFX_all_layers);
        ASSERT_TRUE(image);
        EXPECT_GT(std::ranges::count_if(image->pixels().bytes, [](int b) { return b < 240; }),
                  1000);
        Keep(image->pixels(), file);
    }
};

TEST_F(ArtEffects, AllDrawSomething) {
    EXPECT_EQ(Files().size(), 15u);
    for (const std::filesystem::path& file : Files()) {
        SCOPED_TRACE(file.string());
        ExpectPicture(file);
    }
}

// How far the two that are closest reach into each other.
double WorstOverlap(const std::vector<LFX_Particle>& particles) {
    double worst = 0;
    for (const LFX_Particle& p : particles)
        for (const LFX_Particle* q = particles.data(); q != &p; q++)
            worst = std::max(worst, p.radius + q->radius - (p.centre - q->centre).Length());
    return worst;
}

TEST_F(ArtEffects, ParticlesLieBesideEachOther) {
    std::vector<std::string> texts = {"Merry", "Happy Birthday"};
    for (char letter = 'A'; letter <= 'Z'; letter++)
        texts.push_back({letter});
    int layers = 0;
    for (const std::filesystem::path& file : Files()) {
        LFX_EffectDocument document;
        Read(file, document);
        for (int layer = 0; layer < document.GetLayerCount(); layer++) {
            const LFX_ParticleParams* params = ParticlesOf(document, layer);
            for (size_t text = 0; params && text < (file.extension() == ".xml" ? texts.size() : 1);
                 text++) {
                LFX_EdgeShape shape = *OutlineFor(file, texts[text])->GetCurrentSource();
                shape.Scale(LFX_page_units, LFX_page_units);
                LFX_Packer packer([](int, std::string_view) { return true; });
                ASSERT_EQ(packer.Pack(shape, *params), LFX_State::done);
                EXPECT_GT(packer.particles().size(), 3u) << file << " " << texts[text];
                EXPECT_LT(WorstOverlap(packer.particles()), 0.01 * shape.GetBounds().height())
                    << file << " " << texts[text];
                layers++;
            }
        }
    }
    EXPECT_EQ(layers, 2 * 28 + 4);
}

} // namespace
