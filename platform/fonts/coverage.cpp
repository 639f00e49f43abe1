#include "platform/fonts/coverage.h"

#include <algorithm>
#include <fontconfig/fontconfig.h>
#include <map>
#include <memory>
#include <vector>

#include "platform/base/path.h"
#include "platform/fonts/font_list.h"

namespace platform {
namespace {

struct Coverage {
    const InstalledFont* font;
    std::shared_ptr<FcCharSet> characters;
};

// The lower, the better the face goes with any other.
int Plainness(const std::string& face) {
    if (face == "Arial")
        return 0;
    if (face == "DejaVu Sans")
        return 1;
    return face.find("Sans") != std::string::npos ? 2 : 3;
}

// One font of each face, the plainest first.
std::vector<Coverage> ReadCoverage() {
    const std::unique_ptr<FcConfig, void (*)(FcConfig*)> config(FcInitLoadConfigAndFonts(),
                                                                FcConfigDestroy);
    const FcFontSet* known = config ? FcConfigGetFonts(config.get(), FcSetSystem) : nullptr;
    std::map<std::pair<std::string, long>, FcCharSet*> by_file;
    for (int i = 0; known && i < known->nfont; ++i) {
        FcChar8* file = nullptr;
        int index = 0;
        FcCharSet* characters = nullptr;
        FcPatternGetString(known->fonts[i], FC_FILE, 0, &file);
        FcPatternGetInteger(known->fonts[i], FC_INDEX, 0, &index);
        FcPatternGetCharSet(known->fonts[i], FC_CHARSET, 0, &characters);
        if (file && characters)
            by_file[{ProgramPath(reinterpret_cast<const char*>(file)), index}] = characters;
    }

    std::vector<Coverage> coverage;
    for (const InstalledFont& font : InstalledFonts()) {
        const auto found = by_file.find({font.path, font.index});
        const std::optional<FontChoice> regular = ChooseFont({font.face});
        if (found != by_file.end() && regular && regular->font == &font)
            coverage.push_back({&font, {FcCharSetCopy(found->second), FcCharSetDestroy}});
    }
    std::ranges::stable_sort(coverage, {},
                             [](const Coverage& each) { return Plainness(each.font->face); });
    return coverage;
}

} // namespace

std::string FaceWithCharacter(char32_t character) {
    static const std::vector<Coverage> coverage = ReadCoverage();
    for (const Coverage& each : coverage)
        if (FcCharSetHasChar(each.characters.get(), character))
            return each.font->face;
    return {};
}

} // namespace platform
