// Text frames that belong to no theme.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour dark = 0x2A2C30, red = 0xC8452F, kraft = 0xD4B48A, teal = 0x1E968B,
                 yellow = 0xF2CB72;

// The shapes of the next ones have points at half height, which must stay there.
Drawing Tall(Drawing drawing) {
    return Follow(Rule::outer, Rule::stretch, std::move(drawing));
}

Kit Ribbon() {
    const Drawing end = Group({Fill(Svg("M-3 -5 -16 -5 -12 2 -16 9 -3 9 Z"), Mix(red, black, 0.16)),
                               Fill(Svg("M-7 -1.4 -3 -1.4 -3 -5 Z"), Mix(red, black, 0.42))});
    return TextFrame("Ribbon", white,
                     Tall(Group({end, Mirrored(end, text_size.real()), Fill(Plate(7, 2.2), red)})),
                     Rectangle({-16, -5}, {76, 13}));
}

Kit Tag() {
    const Drawing hole = Pin(Rule::low, Rule::inner, Stroke(Circle({-8, 5.8}, 1.5), 0xFAF4E6, 1));
    return TextFrame(
        "Tag", 0x4A3A2C,
        Group({Tall(Fill(Svg("M-7 -2.2 65 -2.2 65 13.8 -7 13.8 -13 9 -13 2.6 Z"), kraft)), hole}),
        Rectangle({-13, -2.2}, {65, 13.8}));
}

Kit Bubble() {
    const Drawing tail =
        Follow(Rule::low, Rule::low, Fill(Svg("M2 -2 C2 -5 1 -7 -2 -9 C4 -9 9 -6 11 -2 Z"), teal));
    return TextFrame(
        "Bubble", white,
        Group({Fill(Plate(6, 4, 5), teal), tail, Follow(Rule::low, Rule::low, Hotspot({-1, -8}))}),
        Rectangle({-6, -9}, {66, 14.8}));
}

} // namespace

Kit Ticket(std::string name, Colour ink, Colour paper) {
    return TextFrame(
        std::move(name), ink,
        Group({Shadow(Plate(5, 3.4), {0x20160C, 0.35}, 1.4), Fill(Plate(5, 3.4), paper),
               Dashed(Plate(3.7, 2.1), ink.Faded(0.6), 0.2, 0.9, 0.9)}),
        Plate(5, 3.4));
}

Kits LooseTextFrames() {
    return {BareText("Dark", dark),
            BareText("Light", white),
            TextFrame("White Plate", dark, Fill(Plate(4, 2.5, 1.5), white), Plate(4, 2.5)),
            TextFrame("Dark Plate", white, Fill(Plate(4, 2.5, 1.5), dark), Plate(4, 2.5)),
            TextFrame("Glass", dark,
                      Outlined(Fill(Plate(4, 2.5, 2), white.Faded(0.65)), white, 1, Rim::outside),
                      Plate(4.5, 3)),
            Caption("White Caption", dark, white.Faded(0.92)),
            Ticket("Ticket", 0x4A3A2C, 0xFAF4E6),
            Recolourable(red, Ribbon()),
            Recolourable(kraft, Tag()),
            Recolourable(teal, Bubble()),
            Recolourable(yellow, TextFrame("Tape", dark,
                                           Tall(Tape({30, 5.8}, 0, {72, 15}, yellow, Print::plain)),
                                           Plate(7, 2.5)))};
}

} // namespace art
