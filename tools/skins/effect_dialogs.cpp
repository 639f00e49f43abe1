// The pictures of the dialogs for decorative effects: the slots of particles, their buttons, and a
// slider that lies on the dialog's ground.

#include "albumist/skins/effect_dialogs.h"

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

constexpr Icon tilted_print = TurnedBy(20, {"r 7.5 6 9 12 1.5"});

void AddPictureChoice(Collection& collection) {
    const std::pair<int, Paint> states[] = {{IDB_PICTURE_CHOICE, {mist, line}},
                                            {IDB_PICTURE_CHOICE_HOVER, {tint, accent}},
                                            {IDB_PICTURE_CHOICE_CHECKED, {tint, accent, 2}},
                                            {IDB_PICTURE_CHOICE_DISABLED, {ground, hair}}};
    for (const auto& state : states)
        collection.AddFrame(state.first, {{7, 7}}, [&](Easel& easel) {
            easel.Cover(ground);
            easel.PaintBox(easel.bounds(), 6, state.second);
        });
}

// They stand on push buttons, which turn blue under the mouse.
void AddParticleButtons(Collection& collection) {
    int place = 0;
    for (const Colour colour : {ink, white, accent, off}) {
        collection.AddPicture(IDB_MENU_BUTTON + place, {17, 24}, [&](Easel& easel) {
            DrawIcon(easel, icons::down, colour, {5, 12}, 0.9);
        });
        collection.AddPicture(IDB_TILT + place++, {28, 24},
                              [&](Easel& easel) { DrawIcon(easel, tilted_print, colour); });
    }
}

void AddLyingSlider(Collection& collection) {
    const auto add = [&](int id, Size size, const Box& box, double radius, Colour colour) {
        collection.AddPicture(id, size, [&](Easel& easel) {
            easel.Cover(ground);
            easel.PaintBox(box, radius, {colour});
        });
    };
    int id = IDB_LYING_THUMB;
    for (const Colour colour : {accent, accent, slate, off})
        add(id++, {11, 21}, {0, 0, 11, 21}, 5.5, colour);
    // Three slices of one rod with round ends.
    add(IDB_LYING_CHANNEL_LEFT, {2, 4}, {0, 0, 5, 4}, 2, line);
    add(IDB_LYING_CHANNEL, {1, 4}, {-2, 0, 5, 4}, 2, line);
    add(IDB_LYING_CHANNEL_RIGHT, {2, 4}, {-3, 0, 5, 4}, 2, line);
}

} // namespace

void AddEffectDialogs(Collection& collection) {
    AddPictureChoice(collection);
    AddParticleButtons(collection);
    AddLyingSlider(collection);
    collection.AddPicture(IDB_TILT_MARK, particle_slot_size, [](Easel& easel) {
        constexpr vwd_point corner = {particle_slot_size.width - 11,
                                      particle_slot_size.height - 11};
        easel.PaintDisc(corner, 16, {white, line});
        DrawIcon(easel, tilted_print, ink, corner, 0.6);
    });
    collection.AddPicture(IDB_PARTICLES, {18, 18}, [](Easel& easel) {
        easel.Cover(ground);
        DrawIcon(easel, icons::themes, ink, easel.bounds().centre(), 0.8);
    });
}

} // namespace skins
