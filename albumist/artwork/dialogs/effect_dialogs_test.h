// For tests of the effect dialogs: the whole program with two photos, of which the first is
// selected and wears a frame of three kinds of leaves.
#pragma once

#include <gmock/gmock.h>

#include "albumist/artwork/effects/effect_info.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/language/application.h"
#include "albumist/language/artwork.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/panel_test.h"

class EffectDialogsTest : public PanelTest {
protected:
    using PanelTest::PanelTest;
    using Step = std::function<void()>;

    void SetUp() override {
        PanelTest::SetUp();
        Start();
        AddPhotos(2);
        Dress(0, "leaves");
        Select({Photos()[0]});
        ShowArt(IDC_PHOTO_FRAMES_TAB);
    }

    static AO_ArtOrchestrator& art() { return *AO_ArtOrchestrator::Current(); }
    void ShowArt(unsigned tab) {
        dynamic_cast<AB_ControlBarFrame&>(frame()).ShowArtPage(tab);
        Settle();
    }
    void Dress(size_t photo, const std::string& name) {
        const std::string kit = "frames\\classic\\" + name + ".kit";
        art().ApplyArtwork(*art().FindArtworkByPath(ArtKind::photo_frame, kit),
                           {&Photos()[photo], 1});
        Settle();
    }

    // What the album has.
    static L4A_EffectInfoArray InfosOf(const ici::Value& item) {
        return L4A_ReadEffectInfoArray(ICI_Fetch(item, "lustra_info"_key));
    }
    L4A_EffectInfo Info() { return InfosOf(Photos()[0]).at(0); }
    PAR_ParticleInfo Particle(size_t slot) { return Info().particles.at(slot); }

    // Of the dialog in front, since the ids of its buttons are those of the dialogs behind it.
    static void Close(unsigned button) {
        platform::SendMessage(platform::GetActiveWindow(), platform::WM_COMMAND, button, 0);
    }
    // Opens the dialog that edits artwork, does something in it and leaves it.
    void Edit(const Step& step, unsigned button, unsigned opener = IDC_EDIT_FRAME_EFFECT) {
        host.Then([&] {
            step();
            Close(button);
        });
        Click(opener);
    }
    // The same for the dialog of an item in the menu of "Replace".
    void Replace(int item, const Step& step, unsigned button) {
        host.Then([&] {
            const platform::Rect opener = platform::GetWindowRect(Control(IDC_REPLACE_PARTICLE));
            host.Click({opener.left + 40, opener.bottom + 18 + 28 * item});
        });
        const Step act = [&] {
            if (Control(IDC_PROGRESS_TITLE))
                return host.Then(act); // A slow disk is still being waited for.
            step();
            Close(button);
        };
        host.Then(act);
        Click(IDC_REPLACE_PARTICLE);
    }
};
