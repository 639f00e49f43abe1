// Artwork that an effect draws. The kit only has the outline that the effect decorates.
#include <algorithm>

#include "tools/art/theme.h"

namespace art {

namespace {

// The effect takes the place of the fill.
Drawing Decorated(Path outline, Colour plain) {
    return Marked("lustra=1", Fill(std::move(outline), plain));
}

// The inner edge runs the other way round, which makes it a hole by either rule of filling.
Path Band(const Path& outer, Path inner) {
    std::ranges::reverse(inner[0].vertices);
    return outer + inner;
}

Kit Garland(std::string name, Colour plain) {
    const std::string file = "frames\\" + FileName(name) + ".eff";
    return WithEffect(
        file,
        Frame(std::move(name), Group({Photo(), Decorated(Band(Mat(7), Mat(-3)), plain)}), Mat(7)));
}

} // namespace

Kits ParticleArt() {
    const Drawing leaves = Ground(0xFBF3E2, 0xF5E4C4) +=
        Decorated(Band(Page(-4), Page(18)), 0xE8B873);
    return {
        Garland("Leaves", 0xE08E2B),
        Garland("Hearts", 0xE2506A),
        Garland("Daisies", 0xF2A9C4),
        Garland("Snow", 0x8FB4DC),
        WithEffect("frames\\deckle.eff",
                   Frame("Deckle", Group({Decorated(Mat(5), 0xF7EFDD), Photo()}), Mat(5.5))),
        WithEffect("frames\\leaves.eff", Border("Falling Leaves", leaves, {{24, 24}, {273, 186}})),
        WithEffect("frames\\hearts.eff",
                   ClipArt("Heart of Hearts", Decorated(Put(Heart(), 0, 100), 0xE2506A)))};
}

} // namespace art
