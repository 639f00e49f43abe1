// The dialogs that are opened by buttons; those of the menus are looked at where these are tested.
#include "albumist/artwork/dialogs/effect_dialogs_test.h"
#include "albumist/language/export.h"
#include "albumist/language/toolkit.h"
#include "platform/controls/calls.h"

using namespace platform;
using testing::IsEmpty;

namespace {

class DialogsOfButtons : public EffectDialogsTest {
protected:
    void LookAt(const Step& open) {
        bool seen = false;
        host.Then([&] {
            seen = true;
            EXPECT_THAT(Unexplained(), IsEmpty()) << GetWindowText(GetActiveWindow());
            Close(IDCANCEL);
        });
        open();
        EXPECT_TRUE(seen);
    }
};

TEST_F(DialogsOfButtons, ExplainWhateverCanBeClicked) {
    const Step look = [] { EXPECT_THAT(Unexplained(), IsEmpty()); };
    Edit(look, IDCANCEL);
    for (const int kind_of_particle : {0, 1})
        Edit([&] { Replace(kind_of_particle, look, IDCANCEL); }, IDCANCEL);

    Click(IDC_ALBUM_TAB);
    for (const unsigned button : {IDC_PRINTER_PROPERTIES, IDC_BINDING_OPTIONS, IDC_FREE_MARGINS})
        LookAt([&] { Click(button); });
    for (int kind = 0; kind < GetComboCount(Control(IDC_ALBUM_TYPE)); kind++) {
        Choose(IDC_ALBUM_TYPE, kind);
        EXPECT_THAT(Unexplained(), IsEmpty()) << kind;
    }

    host.Then([&] {
        Click(IDC_WIZARD_NEXT);
        look();
        LookAt([&] { Click(IDC_EXPORT_BROWSE); });
        Close(IDCANCEL);
    });
    Command(ID_EXPORT);
}

TEST_F(DialogsOfButtons, SayWhatTheColoursAndPicturesOfAnEffectAreFor) {
    const auto tip_of = [](unsigned id) {
        Accessible object;
        SendMessage(Control(id), WM_GETOBJECT, 0, AsLParam(&object));
        return object.name;
    };
    const Step look = [&] {
        EXPECT_EQ(tip_of(IDC_SLOT_1), "Change this picture");
        Click(IDC_REMOVE_PARTICLE);
        EXPECT_EQ(tip_of(IDC_SLOT_1), "Add a picture here");
        EXPECT_EQ(tip_of(IDC_PARTICLE_COLOUR_1), "Use this colour");
        EXPECT_EQ(tip_of(IDC_PARTICLE_COLOUR), "The colour now");
    };
    Edit(look, IDCANCEL);
    const Step look_at_shapes = [&] {
        EXPECT_EQ(tip_of(IDC_FIRST_MASK), "Circle");
        EXPECT_EQ(tip_of(IDC_LAST_MASK), "Star");
    };
    Edit([&] { Replace(1, look_at_shapes, IDCANCEL); }, IDCANCEL);
}

} // namespace
