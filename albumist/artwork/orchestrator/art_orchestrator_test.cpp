#include "albumist/artwork/orchestrator/art_orchestrator.h"

#include "albumist/document/album_pages.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/services.h"
#include "albumist/shell/unattended_album.h"
#include "platform/testing/window_test.h"

using namespace testing;

namespace {

constexpr std::string_view small_cache = R"(
    extern cache = [struct art_type = [struct
        ("photo frame") = [struct Classic = [struct
            group_lang = [struct german = "Klassisch", japanese = ""],
            Gold = [struct
                kit_file = "frames\\gold.kit", lustra_file = "frames\\glitter.xml",
                recolour_base_Lab = [array 80.0, 5.0, 60.0],
                recolour_recommended = [array [struct L = 50.0, a = 60.0, b = 40.0]],
            ],
        ]],
    ]];
    static get_cache() { return cache; }
    ART_cache_get = get_cache;
)";

class ArtOrchestrator : public platform::WindowTest, public STG_ControlSet {
protected:
    ArtOrchestrator() {
        Scripting().run_text(small_cache);
        art.RegisterControlSet(this);
    }
    ~ArtOrchestrator() override { O_GetServices().language_key.clear(); }
    void OnSettingsChanged(STG_Orchestrator*) override { notices++; }

    UnattendedAlbum program;
    AO_ArtOrchestrator art;
    int notices = 0;
};

TEST_F(ArtOrchestrator, ListsGroupsInThePersonsLanguageAndEndsWithNone) {
    const std::pair<std::string, std::string> names[] = {
        {"", "Classic"}, {"german", "Klassisch"}, {"japanese", "Classic"}};
    for (const auto& [language, group] : names) {
        O_GetServices().language_key = language;
        art.Reload();
        EXPECT_THAT(art.GetArtworkNames(ArtKind::photo_frame), ElementsAre(group, " No frame"));
        EXPECT_THAT(art.FindArtworkEntry(ArtKind::photo_frame, group), ElementsAre("Gold"));
    }
    EXPECT_THAT(art.GetArtworkNames(ArtKind::clipart), IsEmpty());
    EXPECT_FALSE(art.GetCurrentArtwork(ArtKind::clipart));
    EXPECT_FALSE(art.GetArtwork(ArtKind::photo_frame, "Classic", "Silver"));
    EXPECT_EQ(art.GetCurrentArtwork(ArtKind::page_border)->kit_path, "");
}

TEST_F(ArtOrchestrator, FindsArtworkByItsPathAndByWhoWearsIt) {
    const RC_Ptr<AO_Artwork> gold = art.FindArtworkByPath(ArtKind::photo_frame, "Frames\\GOLD.kit");
    ASSERT_TRUE(gold);
    EXPECT_EQ(gold->effect_file, "frames\\glitter.xml");
    EXPECT_THAT(gold->thumbnail_path, EndsWith("frames\\gold_f.jpg"));
    EXPECT_THAT(gold->recommended_colours, ElementsAre(UT_LabToRGB(50, 60, 40)));
    EXPECT_EQ(gold->colour, UT_LabToRGB(80, 5, 60));

    const auto worn_by_photo = [&](const auto&... members) {
        return art.MakeArtwork(script::call<ici::Root>("struct", "type", "photo", members...));
    };
    EXPECT_EQ(worn_by_photo()->name, " No frame");
    EXPECT_FALSE(worn_by_photo("phrame_art_path", "frames\\lost.kit"));
    EXPECT_EQ(worn_by_photo("save_mode_phrame_art_path", "frames\\gold.kit")->colour, gold->colour);
    EXPECT_EQ(worn_by_photo("phrame_art_path", "frames\\gold.kit", "phrame_L", 30.0, "phrame_a",
                            20.0, "phrame_b", -50.0)
                  ->colour,
              UT_LabToRGB(30, 20, -50));
}

TEST_F(ArtOrchestrator, TellsItsControlSetsOfAChoiceUnlessAskedNotTo) {
    const ici::Root pages[] = {ICI_Hold(program.document().pages().GetPages()->at(0))};
    const RC_Ptr<AO_Artwork> none = art.GetCurrentArtwork(ArtKind::page_border);
    art.ApplyArtwork(*none, pages, {}, false);
    EXPECT_EQ(notices, 0);
    art.ApplyArtwork(*none, pages);
    art.SetTheme(art.GetThemeNames().front(), false, false);
    EXPECT_EQ(notices, 2);
    EXPECT_EQ(art.ReadThemeFromAlbum(), art.GetThemeNames().front());
}

} // namespace
