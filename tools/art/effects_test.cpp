// Every effect of the art folder, drawn by the engine. ALBUMIST_PICTURES names a folder to see them
// in.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/effect_file.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/testing/window_test.h"

namespace {

// A frame's band for the effects of frames, and a word for those of texts.
RC_Ptr<LFX_Outline> OutlineFor(const std::filesystem::path& file) {
    const auto outline = RC_Make<LFX_Outline>();
    std::vector<LFX_Edge_s> edges(2);
    if (file.extension() == ".xml") {
        outline->SetFont({.face = "Arial", .weight = 700});
        outline->SetText("Holiday 26");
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

class ArtEffects : public platform::WindowTest {
protected:
    ArtEffects() { LFX_Library::Instance()->Initialise(); }
    ~ArtEffects() override { LFX_Library::Instance()->Shutdown(); }

    void ExpectPicture(const std::filesystem::path& file) {
        LFX_EffectDocument document;
        document.EnsureLayerSet();
        ASSERT_TRUE(document.ReadStream(LinesOf(file), platform::ProgramPath(EFFECTS_FOLDER)));
        const std::string read = document.FileText();
        EXPECT_EQ(read.find("file=\"\\particles"), read.npos) << "A picture is missing.";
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
    int effects = 0;
    for (const char* folder : {EFFECTS_FOLDER "/text", EFFECTS_FOLDER "/frames"}) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            SCOPED_TRACE(entry.path().string());
            ExpectPicture(entry.path());
            effects++;
        }
    }
    EXPECT_EQ(effects, 15);
}

} // namespace
