#include <gmock/gmock.h>
#include <zlib.h>

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/particle_files.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/gob/services.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/file.h"

namespace {

using EffectsTest = ProgramTest;

TEST_F(EffectsTest, AnEffectIsMovedOntoItsShapeOrDrawsNothing) {
    Start();
    const O_Edge edge{{UT_Point{100, 50}, O_CtrlPt({300, 50}, {300, 50}, {340, 80}),
                       UT_Point{300, 150}, UT_Point{100, 150}}};
    const auto generate = [&](const std::string& file) {
        return O_GetServices().effects->GenerateEffect(
            {file, {&edge, 1}, 0, nullptr, {100, 300, 50, 150}});
    };
    EXPECT_THAT(generate("text\\Paper.xml").text,
                testing::StartsWith("save_matrix();\nconcat_matrix([struct a=2.400000,b=0.000000,"
                                    "c=0.000000,d=2.400000,tx=100.000000,ty=50.000000,]);\n"));
    EXPECT_EQ(generate("missing.eff").text, "save_matrix();\nauto objs;\nobjs=struct();\n"
                                            "objs[\"layer\"]=ng;\nrestore_matrix();\n");
}

TEST_F(EffectsTest, ParticlesAreRenderedApartAndOnlyIntoTheirFolder) {
    Start();
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    const std::string path = "C:\\elsewhere\\a.fpx";
    L4A_EffectInfoArray infos = {{"a.eff"}};
    infos[0].particles = {{.type = PAR_ParticleInfo::clipart,
                           .particle_file_path = path,
                           .artwork_file = art.GetCurrentArtwork(ArtKind::clipart)->kit_path},
                          {.type = PAR_ParticleInfo::masked_image,
                           .particle_file_path = path,
                           .image_file = SamplePhoto(0)},
                          {.type = PAR_ParticleInfo::clipart, .artwork_file = "not\\here.ici"}};
    infos = L4A_ReadEffectInfoArray(L4A_MakeEffectInfoScriptArray(infos));
    PAR_GenerateParticles(infos);

    const auto& made = infos[0].particles;
    EXPECT_EQ(made[0].GetFullPath(), L4A_GetParticleTempPath() + "\\a.fpx");
    EXPECT_NE(made[0].GetFullPath(), made[1].GetFullPath());
    EXPECT_TRUE(platform::PathFileExists(made[0].GetFullPath()));
    EXPECT_TRUE(platform::PathFileExists(made[1].GetFullPath()));
    EXPECT_FALSE(platform::PathFileExists(made[2].GetFullPath()));
}

TEST_F(EffectsTest, AFailedRenderEndsTheWaitAndLeavesNoFile) {
    Start();
    const std::string file = L4A_GetParticleTempPath() + "\\broken.fpx";
    AB_Script2ImageFileExporter exporter;
    exporter.RenderScriptToFile({file, "#[document 0 0 9 9\n#[page\n)(", {0, 9, 0, 9}, 1}).wait();
    EXPECT_FALSE(platform::PathFileExists(file));
    EXPECT_FALSE(platform::PathFileExists(file + ".part"));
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
