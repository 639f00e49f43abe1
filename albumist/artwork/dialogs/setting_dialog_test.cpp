#include "albumist/artwork/dialogs/window_delegate.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/language/artwork.h"
#include "albumist/shell/testing/program_fixture.h"

namespace {

using SettingDialogTest = ProgramTest;

TEST_F(SettingDialogTest, OkKeepsASizeAndCancelGivesItBack) {
    using namespace platform;
    Start();
    AddPhotos(1);
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    const auto leaves = art.FindArtworkByPath(ArtKind::photo_frame, "frames\\classic\\leaves.kit");
    ASSERT_TRUE(leaves);
    art.ApplyArtwork(*leaves, Photos());
    const auto size_factor = [&] {
        const auto infos = L4A_ReadEffectInfoArray(ICI_Fetch(Photos()[0], "lustra_info"_key));
        return infos.at(0).particles.at(0).size_factor;
    };
    const auto edit = [&](uint32_t key, double expected, unsigned button) {
        WindowHandle dialog = 0;
        host.Then([&] {
            dialog = GetActiveWindow();
            SetFocus(GetDlgItem(dialog, IDC_PARTICLE_SIZE_SLIDER));
            host.Key(key);
        });
        host.Then([&] {
            EXPECT_EQ(size_factor(), expected);
            SendMessage(dialog, WM_COMMAND, button, 0);
        });
        L4A_LEWndDelegate delegate(frame().window());
        delegate.SetSelection(Photos(), *leaves);
        delegate.EditParticleEffect();
        Settle();
    };
    edit(VK_HOME, 1, IDOK);
    edit(VK_END, 0.005, IDCANCEL);
    EXPECT_EQ(size_factor(), 1);
}

} // namespace
