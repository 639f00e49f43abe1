#include <gmock/gmock.h>
#include <zlib.h>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/effect_file_provider.h"
#include "albumist/artwork/effects/image_info_listener.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/services.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/testing/source_path.h"

namespace {

constexpr std::string_view fallback_text =
    "save_matrix();\nauto objs;\nobjs=struct();\nobjs[\"layer\"]=ng;\nrestore_matrix();\n";

class Lustrifier : public ProgramTest {
protected:
    // From (100, 50) to (300, 150), with a handle that reaches x = 340.
    O_Edge edge{{UT_Point{100, 50}, O_CtrlPt({300, 50}, {300, 50}, {340, 80}), UT_Point{300, 150},
                 UT_Point{100, 150}}};

    std::string Generate(const std::string& file, size_t edges = 1) {
        return O_GetServices()
            .effects->GenerateEffect({file, {&edge, edges}, 0, nullptr, {100, 300, 50, 150}})
            .text;
    }
    std::string WithOneLayerOf(const std::string& effect) {
        const std::string path = folders.home() + "own.xml";
        const std::string text = "<lustra-effect ver=\"1.0\">\n<layer name=\"a\" position=\"0\">\n"
                                 "<effectparams index=\"0\" type=\"fill\" effect=\"" +
                                 effect + "\">\n<" + effect + "-effect>\n</" + effect +
                                 "-effect>\n</effectparams>\n</layer>\n</lustra-effect>\n";
        std::error_code error;
        EXPECT_TRUE(platform::WriteFile(path, text, error));
        return path;
    }
};

TEST_F(Lustrifier, MovesTheEffectOntoItsShapeInEveryLocale) {
    struct DecimalComma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
    };
    Start();
    const std::locale before = std::locale::global({std::locale(), new DecimalComma});
    const std::string text = Generate("text\\Paper.xml");
    std::locale::global(before);
    EXPECT_THAT(text, testing::StartsWith("save_matrix();\nconcat_matrix([struct a=2.400000,"
                                          "b=0.000000,c=0.000000,d=2.400000,tx=100.000000,"
                                          "ty=50.000000,]);\nauto objs;\nobjs=struct();\n"));
    EXPECT_THAT(text, testing::EndsWith("restore_matrix();\n"));
}

TEST_F(Lustrifier, TheRectangleHoldsRimsAndShadows) {
    Start();
    const UT_Rect shape = {100, 340, 50, 150};
    const auto rect_of = [&](const std::string& file, double baseline_span = 0) {
        return O_GetServices()
            .effects->GenerateEffect({file, {&edge, 1}, 0, nullptr, shape, false, baseline_span})
            .rect;
    };
    EXPECT_EQ(rect_of("text\\Neon.xml"), (UT_Rect{87, 353, 37, 163}));
    EXPECT_EQ(rect_of("text\\Shadow.xml"), (UT_Rect{100, 344, 46, 150}));
    // They suit the letters, however many lines there are.
    EXPECT_EQ(rect_of("text\\Shadow.xml", 75), (UT_Rect{100, 341, 49, 150}));
}

TEST_F(Lustrifier, WhateverFailsEndsTheWaitAndDrawsNothing) {
    Start();
    EXPECT_EQ(Generate("missing.eff"), fallback_text);
    EXPECT_EQ(Generate("text\\Paper.xml", 0), fallback_text);
    // A layer that is skipped, and one that only moves the outline.
    for (const std::string effect : {"unknown", "transform"}) {
        const std::string file = WithOneLayerOf(effect);
        LFX_EffectDocument document;
        EXPECT_EQ(L4A_ReadEffectFile(file, document), effect != "unknown") << effect;
        EXPECT_EQ(Generate(file), fallback_text) << effect;
    }
    edge = {{UT_Point{100, 50}, UT_Point{200, 50}, UT_Point{300, 50}}}; // The engine fails on it.
    EXPECT_EQ(Generate("frames\\hearts.eff"), fallback_text);
}

TEST_F(Lustrifier, AFrameIsGeneratedOnceAndNotAtEachRedraw) {
    struct Counter : O_EffectGenerator {
        RC_Ptr<const O_EffectLayers> ReadLayers(const ici::Value& array) override {
            return real->ReadLayers(array);
        }
        O_GeneratedEffect GenerateEffect(const O_EffectRequest& request) override {
            count++;
            return real->GenerateEffect(request);
        }
        O_EffectGenerator* real = O_GetServices().effects;
        int count = 0;
    };
    Start();
    AddPhotos(1);
    Counter counter;
    O_GetServices().effects = &counter;
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    art.ApplyArtwork(*art.FindArtworkByPath(ArtKind::photo_frame, "frames\\classic\\leaves.kit"),
                     Photos());
    Settle();
    EXPECT_EQ(counter.count, 1);
    platform::MoveWindow(frame(), {0, 0, 1200, 900});
    document().RefreshViews();
    document().photos().PhotoUserTransform(Photos()[0], UT_Matrix::Translation(3, 3), true, false,
                                           false);
    document().Checkpoint();
    Settle();
    EXPECT_EQ(counter.count, 1);
    O_GetServices().effects = counter.real;
}

TEST_F(Lustrifier, TheEngineGetsNoSizeOfWhatIsMissingOrRefused) {
    Start();
    L2AB_ImageInfoListener images;
    double width = 0;
    double height = 0;
    const std::string gif = platform::SourcePath("fuzz/pictures/gif/corpus/plain.gif");
    ASSERT_TRUE(platform::PathFileExists(platform::ProgramPath(gif)));
    for (const std::string& refused : {folders.home() + "gone.png", platform::ProgramPath(gif)}) {
        images.QueryImage(SamplePhoto(0));
        EXPECT_TRUE(images.GetPixelSize(width, height) && width > height && height > 0);
        images.QueryImage(refused);
        EXPECT_FALSE(images.GetPhysicalSize(width, height));
        EXPECT_EQ(width, 0);
    }
}

TEST_F(Lustrifier, TextEffectsAreFoundByTheirNames) {
    Start();
    const std::string art = folders.home() + "art";
    std::error_code error;
    for (const char* folder : {"", "\\lustra", "\\lustra\\text", "\\lustra\\text\\more"})
        platform::CreateDirectory(art + folder, error);
    const auto neon = platform::ReadFile(L4A_GetEffectsRoot() + "\\text\\Neon.xml", error);
    platform::WriteFile(art + "\\lustra\\text\\more\\glow.old.eff", neon.value(), error);
    for (const std::string name : {"damaged.xml", "LOUD.EFF", "._damaged.xml"})
        platform::WriteFile(art + "\\lustra\\text\\" + name, "no effect", error);
    const ici::Root art_before = ICI_Hold(ICI_Fetch(Scripting().default_scope(), "ART_dir"_key));
    ICI_Assign(Scripting().default_scope(), "ART_dir"_key, script::ToValue(art));

    L4A_EffectFileProvider effects;
    effects.Refresh();
    EXPECT_THAT(effects.files(),
                testing::ElementsAre(testing::Key("damaged"), testing::Key("glow")));
    EXPECT_EQ(effects.FindEffectFile("glow"), "text\\more\\glow.old.eff");
    EXPECT_EQ(effects.LoadInformation("glow").value().name, "Neon");
    EXPECT_FALSE(effects.LoadInformation("damaged"));
    ICI_Assign(Scripting().default_scope(), "ART_dir"_key, art_before);
}

TEST(StoredEffect, IsUnpackedUnlessDamaged) {
    const std::string text(100000, 'x');
    Bytef packed[1000];
    uLongf length = sizeof packed;
    compress(packed, &length, reinterpret_cast<const Bytef*>(text.data()), text.size());
    const auto file = std::string(L4A_stored_effect_head) + std::string(packed, packed + length);
    EXPECT_EQ(L4A_UnpackEffect(file), text);
    EXPECT_EQ(L4A_UnpackEffect(file.substr(0, 20)), std::nullopt);
}

} // namespace
