#include "albumist/artwork/effects/particle_files.h"

#include <gmock/gmock.h>

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/effect_info.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/render/manager.h"
#include "albumist/language/export.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/file.h"
#include "platform/dialogs/resource_module.h"

using platform::PathFileExists;

namespace {

class ParticleFiles : public ProgramTest {
protected:
    void SetUp() override {
        ProgramTest::SetUp();
        Start();
        clipart.artwork_file =
            AO_ArtOrchestrator::Current()->GetCurrentArtwork(ArtKind::clipart)->kit_path;
    }

    // As they come back from an album.
    static std::vector<PAR_ParticleInfo> Stored(std::vector<PAR_ParticleInfo> particles) {
        const L4A_EffectInfoArray infos = {{"a.eff", {}, std::move(particles)}};
        return L4A_ReadEffectInfoArray(L4A_MakeEffectInfoScriptArray(infos))[0].particles;
    }
    static std::vector<PAR_ParticleInfo> Generated(std::vector<PAR_ParticleInfo> particles) {
        PAR_GenOrchestrator files;
        for (PAR_ParticleInfo& particle : particles)
            files.AddParticle(particle);
        files.WaitAll();
        return particles;
    }

    PAR_ClipartParInfo clipart;
};

TEST_F(ParticleFiles, AnAlbumKeepsWhatIsMissingAndSkipsWhatIsUnknown) {
    const PAR_MaskedImageParInfo part = {"C:\\gone.jpg", "gone.kit", {-3.7, 12.9, 1, 2}};
    const auto read = Stored({{PAR_ClipartParInfo{"gone.kit", 0x3060C0}},
                              {.picture = part, .is_tilted = true, .size = 0, .size_factor = 0}});
    EXPECT_EQ(read[0].As<PAR_ClipartParInfo>()->artwork_file, "gone.kit");
    EXPECT_EQ(read[0].As<PAR_ClipartParInfo>()->colour, 0x3060C0u);
    EXPECT_EQ(read[1].As<PAR_MaskedImageParInfo>()->crop, (UT_Rect{-3, 12, 1, 2}));
    EXPECT_EQ(std::tuple(read[1].is_tilted, read[1].size, read[1].size_factor),
              std::tuple(false, 0.1, 0.005));
    for (const PAR_ParticleInfo& particle : Generated(read))
        EXPECT_FALSE(PathFileExists(particle.GetFullPath()));

    const ici::Root structure = ICI_Hold(read[1].ToScript());
    ICI_Assign(structure, "xmin"_key, script::ToValue(12));
    EXPECT_ANY_THROW(PAR_ParticleInfo::FromScript(structure));
    ICI_Assign(structure, "type"_key, script::ToValue(3));
    EXPECT_FALSE(PAR_ParticleInfo::FromScript(structure));
}

TEST_F(ParticleFiles, AreWrittenApartAndOnlyIntoTheirFolder) {
    const std::string path = folders.home() + "a.fpx";
    const auto made = Generated(Stored({
        {.picture = clipart, .particle_file_path = path},
        {.picture = PAR_MaskedImageParInfo{SamplePhoto(0)}, .particle_file_path = path},
        {.picture = clipart, .particle_file_path = "..\\..\\a.fpx"},
    }));
    EXPECT_EQ(made[0].GetFullPath(), L4A_GetParticleTempPath() + "\\a.fpx");
    EXPECT_THAT(made[1].particle_file_path,
                testing::MatchesRegex(R"(\\par_page_[0-9]+_[0-9]+_export\.fpx)"));
    EXPECT_EQ(made[2].GetFullPath(), made[0].GetFullPath());
    EXPECT_TRUE(PathFileExists(made[0].GetFullPath()) && PathFileExists(made[1].GetFullPath()));
    EXPECT_FALSE(PathFileExists(path));

    PAR_ParticleInfo first = made[0];
    PAR_ParticleInfo second = made[0];
    RenameParticleFile(first);
    RenameParticleFile(second);
    EXPECT_NE(first.particle_file_path, second.particle_file_path);
}

// A frame of one pixel may come back from an album without width or height.
TEST_F(ParticleFiles, ACropWithoutWidthDoesNoHarm) {
    const PAR_MaskedImageParInfo part = {
        SamplePhoto(0), "frames\\mask\\heart.kit", {3.2, 3.8, 1, 9}};
    EXPECT_NO_THROW(Generated(Stored({{part}})));
}

class HeardExporter : public AB_Script2ImageFileExporter {
public:
    std::vector<std::string> errors;

private:
    void OnImageFileReady(const std::string&, const std::string& error) override {
        errors.push_back(error);
    }
};

// Keeps the background renderer's queue from moving for as long as it lives.
class StoppedRenderer {
public:
    StoppedRenderer() { worker.Stop(); }
    ~StoppedRenderer() { worker.Start(); }
    AS_ThreadHandler& worker = GOD_Manager::Current()->worker();
};

TEST_F(ParticleFiles, AFailedRenderEndsTheWaitSaysWhyAndLeavesNoFile) {
    const std::string file = L4A_GetParticleTempPath() + "\\broken.fpx";
    HeardExporter exporter;
    exporter.RenderScriptToFile({file, "#[document 0 0 9 9\n#[page\n)(", {0, 9, 0, 9}, 1}).wait();
    Settle();
    EXPECT_THAT(exporter.errors, testing::ElementsAre(testing::EndsWith(
                                     *platform::LoadString(IDS_EXPORT_BAD_PAGE))));
    EXPECT_FALSE(PathFileExists(file));
    EXPECT_THAT(UT_FileTraverser(L4A_GetParticleTempPath(), false, std::vector<std::string>{"part"})
                    .files(),
                testing::IsEmpty());
}

TEST_F(ParticleFiles, OnlyTheNewestRequestIsAnsweredAlsoWhenItIsDropped) {
    PAR_ParticleInfo particle = {clipart};
    RenameParticleFile(particle);
    const AB_ImageFileJob job = PAR_MakeParticleJob(particle).value();
    HeardExporter exporter;
    {
        const StoppedRenderer renderer;
        std::future<bool> replaced = exporter.RenderScriptToFile(job);
        std::future<bool> dropped = exporter.RenderScriptToFile(job);
        EXPECT_FALSE(replaced.get());
        renderer.worker.CancelIf([](const AS_Message&) { return true; });
        EXPECT_FALSE(dropped.get());
        HeardExporter().RenderScriptToFile(job);
    }
    Settle();
    EXPECT_THAT(exporter.errors, testing::ElementsAre(testing::Not("")));
    EXPECT_FALSE(PathFileExists(job.file));
}

} // namespace
