#include "albumist/artwork/dialogs/effect_dialogs_test.h"
#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/files.h"
#include "albumist/gob/gob.h"
#include "albumist/gob/render/manager.h"
#include "albumist/gob/render/requests.h"
#include "albumist/toolkit/controls/image_button.h"
#include "albumist/toolkit/lists/image_category_list.h"

using namespace platform;

namespace {

class SettingDialog : public EffectDialogsTest {
protected:
    static constexpr const char* balloon = "clipart\\birthday\\balloon.kit";

    static VQK_ImageButton& Slot(unsigned id) {
        return dynamic_cast<VQK_ImageButton&>(*CWnd::FromHandle(Control(id)));
    }
    void ReplaceByBalloon(unsigned button) {
        const Step choose = [&] {
            const Window window = Control(IDC_PARTICLE_CLIP_ART);
            auto& list = dynamic_cast<VQK_ImageCategoryList&>(*CWnd::FromHandle(window));
            const VQK_CategoryEntry entry = list.FindItemByData(balloon);
            list.SelectItem(entry);
            SendMessage(GetParent(window), WM_COMMAND,
                        MakeLong(IDC_PARTICLE_CLIP_ART, VQK_ITEM_CLICKED), window);
            Settle();
            EXPECT_TRUE(entry.item->thumbnail);
            EXPECT_TRUE(Particle(1).As<PAR_ClipartParInfo>());
        };
        Click(IDC_SLOT_2);
        Replace(0, choose, button);
    }
    std::string PageTextOf(const RC_Ptr<O_Gob>& gob) {
        return std::string(gob->GenerateScript()->GetText());
    }
};

TEST_F(SettingDialog, NumbersAreCheckedAndReachTheAlbumAtOnce) {
    const Step type = [&] {
        EXPECT_EQ(TextOf(IDC_PARTICLE_SIZE), "50");
        Enter(IDC_PARTICLE_SIZE, "100");
        EXPECT_EQ(Particle(2).size_factor, 0.005);
        Enter(IDC_PARTICLE_STRENGTH, "29");
        Choose(IDC_PARTICLE_BIAS, 2);
        Enter(IDC_PARTICLE_ANGLE, "360");
        for (const char* refused : {"361", "-1", "1.5"}) {
            host.AdvanceClock(1000); // Or it would be a double click.
            Enter(IDC_PARTICLE_ANGLE, refused);
            EXPECT_EQ(TextOf(IDC_PARTICLE_ANGLE), "360");
        }
        Click(IDC_PARTICLE_STRENGTH);
        host.Type("1");
        host.Key(VK_ESCAPE);
        Settle();
        EXPECT_EQ(TextOf(IDC_PARTICLE_STRENGTH), "29");
        Choose(IDC_PARTICLE_BIAS, 1);
        EXPECT_FALSE(Control(IDC_PARTICLE_ANGLE));
    };
    Edit(type, IDOK);
    EXPECT_EQ(Info().layer.bias_option, 3);
    EXPECT_EQ(Info().layer.bias_direction, 360);
    EXPECT_DOUBLE_EQ(Info().layer.bias_strength, 29);

    const Step slide_and_restore = [&] {
        SetFocus(Control(IDC_PARTICLE_SIZE_SLIDER));
        host.Key(VK_HOME);
        Settle();
        EXPECT_EQ(Particle(0).size_factor, 1);
        Click(IDC_RESTORE_PLACEMENT);
        EXPECT_EQ(Particle(0).size_factor, 0.005);
        Enter(IDC_PARTICLE_SIZE, "50");
    };
    Edit(slide_and_restore, IDOK);
}

TEST_F(SettingDialog, OkIsOneUndoStepAndCancelNoneAlsoWithAFullHistory) {
    Dress(1, "black");
    const Step change = [&] {
        Enter(IDC_PARTICLE_SIZE, "60");
        Click(IDC_REMOVE_PARTICLE);
        EXPECT_FALSE(InfosOf(Photos()[1]).at(0).particles.at(0).HasFile());
    };
    for (const int earlier_steps : {0, 120}) {
        for (int step = 0; step < earlier_steps; step++)
            document().photos().PhotoSetBrightness(Photos()[1], step % 2 ? 0.1 : 0.2, true);
        Select(Photos());
        const std::string before = SavedBytes();
        const int steps = document().GetUndoIndex();
        document().SetModifiedFlag(earlier_steps > 0);
        Edit(change, IDCANCEL);
        EXPECT_EQ(document().IsModified(), earlier_steps > 0);
        EXPECT_EQ(document().GetUndoIndex(), steps);
        EXPECT_TRUE(SavedBytes() == before) << earlier_steps;
        EXPECT_FALSE(document().IsRedoAvailable());
        Edit(change, IDOK);
        Command(ID_EDIT_UNDO);
        EXPECT_TRUE(SavedBytes() == before) << earlier_steps;
    }
}

TEST_F(SettingDialog, EnlargedParticlesWidenThePictureButNotThePhotosPlace) {
    const auto drawn = [&] {
        const RC_Ptr<O_Gob> gob = document().photos().PhotoGetGob(Photos()[0]);
        gob->GenerateScript();
        return gob->GetDrawnBounds();
    };
    const auto place = [&] {
        return UT_Rect::FromScript(ICI_Fetch(Photos()[0], "_frame_bounds"_key));
    };
    const UT_Rect drawn_before = drawn();
    const UT_Rect place_before = place();
    Edit([&] { Enter(IDC_PARTICLE_SIZE, "80"); }, IDOK);
    EXPECT_GT(drawn().Width(), 1.1 * drawn_before.Width());
    EXPECT_EQ(place(), place_before);

    // Where the picture stops growing, so do the particles.
    const auto text_at = [&](const char* size) {
        Edit([&] { Enter(IDC_PARTICLE_SIZE, size); }, IDOK);
        return PageTextOf(document().photos().PhotoGetGob(Photos()[0]));
    };
    EXPECT_TRUE(text_at("100") == text_at("99"));
    EXPECT_TRUE(text_at("80") != text_at("79"));
}

TEST_F(SettingDialog, CancelGivesBackTheColourThatItOpenedWith) {
    Dress(0, "bevel");
    const auto colour = [&] { return art().MakeArtwork(Photos()[0])->colour; };
    const uint32_t base = colour();
    const Step recolour = [&] {
        EXPECT_FALSE(Control(IDC_SLOT_1) || Control(IDC_PARTICLE_SIZE));
        Click(IDC_ARTWORK_COLOUR_2);
    };
    Edit(recolour, IDOK);
    const uint32_t chosen = colour();
    EXPECT_NE(chosen, base);
    Edit([&] { Click(IDC_ARTWORK_COLOUR_3); }, IDCANCEL);
    EXPECT_EQ(colour(), chosen);
}

TEST_F(SettingDialog, TheButtonsFollowWhatTheSlotsHold) {
    const Step remove_second = [&] {
        EXPECT_FALSE(CanUse(IDC_SLOT_4) || CanUse(IDC_MORE_PARTICLE_COLOURS));
        Click(IDC_SLOT_2);
        Click(IDC_REMOVE_PARTICLE);
    };
    const Step remove_all = [&] {
        Settle();
        EXPECT_TRUE(Slot(IDC_SLOT_2).GetCheck() && Slot(IDC_SLOT_1).IsPictureShown());
        EXPECT_EQ(TextOf(IDC_REPLACE_PARTICLE), "Add");
        EXPECT_FALSE(CanUse(IDC_REMOVE_PARTICLE));
        Click(IDC_REMOVE_ALL_PARTICLES);
        EXPECT_TRUE(Slot(IDC_SLOT_1).GetCheck() && !Slot(IDC_SLOT_1).IsPictureShown());
        EXPECT_FALSE(CanUse(IDC_REMOVE_ALL_PARTICLES) || CanUse(IDC_PARTICLE_SIZE_SLIDER));
    };
    Edit(remove_second, IDOK);
    Edit(remove_all, IDOK);
    EXPECT_THAT(PageTextOf(document().photos().PhotoGetGob(Photos()[0])),
                testing::Not(testing::ContainsRegex("\\.png|\\.fpx")));
}

TEST_F(SettingDialog, StoredValuesDecideAboutTiltStrengthAndSize) {
    const auto store = [&](const std::function<void(L4A_EffectInfo&)>& change) {
        L4A_ParticleEffectDelegate effect;
        effect.LoadEffectFile("frames\\leaves.eff");
        effect.ReadUserLayers();
        L4A_EffectInfo info = *effect.GetCurrentInfo();
        change(info);
        art().ApplyArtwork(*art().MakeArtwork(Photos()[0]), {&Photos()[0], 1},
                           ICI_Hold(L4A_MakeEffectInfoScriptArray({info})));
    };
    store([](L4A_EffectInfo& info) {
        info.layer.bias_strength = 250;
        info.particles[0].tilt = 20;
        info.particles[0].is_tilted = false;
        info.particles[1].tilt = 0;
    });
    const Step tilt = [&] {
        EXPECT_EQ(TextOf(IDC_PARTICLE_STRENGTH), "100");
        Click(IDC_TILT_PARTICLE);
        Click(IDC_SLOT_2);
        EXPECT_FALSE(CanUse(IDC_TILT_PARTICLE));
    };
    Edit(tilt, IDOK);
    EXPECT_TRUE(Particle(0).is_tilted);
    EXPECT_EQ(Info().layer.bias_strength, 100);

    store([](L4A_EffectInfo& info) { info.particles.clear(); });
    const Step look = [&] {
        EXPECT_EQ(TextOf(IDC_PARTICLE_SIZE), "50");
        EXPECT_FALSE(CanUse(IDC_REPLACE_PARTICLE));
    };
    Edit(look, IDOK);
}

TEST_F(SettingDialog, ClipArtBecomesAParticleThatOutlivesTheProgram) {
    const Step replace = [&] {
        Enter(IDC_PARTICLE_SIZE, "75");
        const std::string leaf = Particle(1).particle_file_path;
        ReplaceByBalloon(IDCANCEL);
        EXPECT_EQ(Particle(1).particle_file_path, leaf);
        ReplaceByBalloon(IDOK);
        Click(IDC_PARTICLE_COLOUR_3);
    };
    Edit(replace, IDOK);
    EXPECT_EQ(Particle(1).size_factor, 0.25);
    EXPECT_EQ(Particle(1).As<PAR_ClipartParInfo>()->colour,
              art().FindArtworkByPath(ArtKind::clipart, balloon)->recommended_colours.at(2));

    const std::string file = Particle(1).GetFullPath();
    const std::string album = folders.home() + "leaves.album";
    ASSERT_TRUE(document().DoSave(album));
    End();
    std::error_code error;
    ASSERT_TRUE(DeleteFile(file, error)); // As a start beside no other program does.
    Start();
    ASSERT_TRUE(app().Open(album));
    Settle();
    EXPECT_TRUE(PathFileExists(file));
    EXPECT_THAT(PageTextOf(document().photos().PhotoGetGob(Photos()[0])),
                testing::HasSubstr(UT_PathFileName(file)));
}

TEST_F(SettingDialog, TheScreenDoesNotWaitForAStoredParticleButAPrintDoes) {
    Edit([&] { ReplaceByBalloon(IDOK); }, IDOK);
    const std::string file = Particle(1).GetFullPath();
    const auto has_balloon = testing::HasSubstr(UT_PathFileName(file));
    const auto gob = [&] { return document().photos().PhotoGetGob(Photos()[0]); };
    const auto on_screen = [&] {
        return dynamic_cast<GOD_RendrixGob&>(gob()->GetGodTag()->record()).script();
    };
    AS_ThreadHandler& renderer = GOD_Manager::Current()->worker();
    for (const bool prints_meanwhile : {false, true}) {
        std::error_code error;
        ASSERT_TRUE(DeleteFile(file, error));
        renderer.Stop(); // Whoever waits for it now waits for ever.
        L4A_EffectInfo info = Info();
        info.layer.bias_direction += 1;
        art().ApplyArtwork(*art().MakeArtwork(Photos()[0]), {&Photos()[0], 1},
                           ICI_Hold(L4A_MakeEffectInfoScriptArray({info})));
        EXPECT_THAT(on_screen(), testing::Not(has_balloon));
        renderer.Start();
        if (prints_meanwhile) {
            EXPECT_THAT(PageTextOf(gob()), has_balloon);
        }
        Settle();
        EXPECT_THAT(on_screen(), has_balloon);
    }
}

TEST_F(SettingDialog, OkWaitsForAPendingPictureThatComesOrFails) {
    Edit([&] { ReplaceByBalloon(IDOK); }, IDOK);
    AS_ThreadHandler& renderer = GOD_Manager::Current()->worker();
    for (const bool fails : {true, false}) {
        const std::string before = Particle(1).particle_file_path;
        host.Then([&] {
            Click(IDC_SLOT_2);
            renderer.Stop();
            Close(IDC_PARTICLE_COLOUR_2);
            Close(IDOK);
            EXPECT_TRUE(Control(IDC_SLOT_2));
            if (fails) {
                host.message_box_answers = {IDOK};
                renderer.CancelIf([](const AS_Message&) { return true; });
            }
            renderer.Start();
        });
        Click(IDC_EDIT_FRAME_EFFECT);
        EXPECT_EQ(Particle(1).particle_file_path == before, fails);
    }
    EXPECT_THAT(Messages(), testing::ElementsAre(testing::StartsWith("Could not make")));
}

TEST_F(SettingDialog, BordersAndClipArtKeepTheirEffectsToo) {
    const Step shrink = [&] { Enter(IDC_PARTICLE_SIZE, "25"); };
    const ScriptObjects page = {Page(0)};
    art().ApplyArtwork(
        *art().FindArtworkByPath(ArtKind::page_border, "borders\\classic\\falling_leaves.kit"),
        page);
    Select(page);
    ShowArt(IDC_PAGE_BORDERS_TAB);
    Edit(shrink, IDOK, IDC_EDIT_BORDER_EFFECT);
    EXPECT_EQ(InfosOf(page[0]).at(0).particles.at(0).size_factor, 0.75);

    const ici::Root heart = document().items().CreateClipartObject(
        page[0], 50, 50, {"clipart\\classic\\heart_of_hearts.kit"});
    Select({heart});
    ShowArt(IDC_CLIP_ART_TAB);
    const std::string before = PageTextOf(document().items().TextArtGetGob(heart));
    Edit(shrink, IDOK, IDC_EDIT_CLIP_ART_EFFECT);
    EXPECT_EQ(InfosOf(heart).at(0).particles.at(0).size_factor, 0.75);
    EXPECT_TRUE(PageTextOf(document().items().TextArtGetGob(heart)) != before);
}

} // namespace
