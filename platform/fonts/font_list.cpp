#include "platform/fonts/font_list.h"

#include <algorithm>
#include <cstdlib>
#include <fontconfig/fontconfig.h>
#include <memory>
#include <tuple>

#include "platform/base/path.h"
#include "platform/base/text.h"

namespace platform {
namespace {

using FontSet = std::unique_ptr<FcFontSet, void (*)(FcFontSet*)>;

// A font has a character set when it has these two characters, which others rarely have together.
struct SampleCharacters {
    int character_set;
    char32_t first;
    char32_t second;
};

constexpr SampleCharacters samples[] = {
    {ansi_charset, U'A', U'é'},
    {shift_jis_charset, U'あ', U'漢'},
    {hangul_charset, U'가', U'힝'},
    {chinese_simplified_charset, U'这', U'汉'},
    {chinese_traditional_charset, U'這', U'漢'},
    {greek_charset, U'α', U'Ω'},
    {turkish_charset, U'ğ', U'ş'},
    {vietnamese_charset, U'ơ', U'₫'},
    {hebrew_charset, U'א', U'ת'},
    {arabic_charset, U'\u0627', U'\u064A'},
    {baltic_charset, U'ā', U'ų'},
    {russian_charset, U'Ж', U'я'},
    {thai_charset, U'\u0E01', U'\u0E2E'},
    {east_europe_charset, U'ř', U'ő'},
};

// Fonts whose letters are as wide as those of the well-known ones, the best first.
struct StandIn {
    std::string_view face;
    std::string_view same_widths[2];
    bool fixed_pitch = false;
};

constexpr StandIn stand_ins[] = {
    {"Arial", {"Liberation Sans", "Arimo"}},
    {"Times New Roman", {"Liberation Serif", "Tinos"}},
    {"Courier New", {"Liberation Mono", "Cousine"}, true},
};

// Texts from East Asia name these faces, which hardly any machine here has.
struct AsianFaces {
    int character_set;
    std::string_view best; // When it is installed; otherwise any face with the characters serves.
    std::string_view names[6];
};

constexpr AsianFaces asian_faces[] = {
    {shift_jis_charset,
     "Noto Sans CJK JP",
     {"MS Gothic", "MS PGothic", "MS UI Gothic", "ＭＳ ゴシック", "ＭＳ Ｐゴシック"}},
    {shift_jis_charset,
     "Noto Serif CJK JP",
     {"MS Mincho", "MS PMincho", "ＭＳ 明朝", "ＭＳ Ｐ明朝"}},
    {chinese_simplified_charset, "Noto Serif CJK SC", {"SimSun", "NSimSun", "宋体", "新宋体"}},
    {chinese_simplified_charset, "Noto Sans CJK SC", {"SimHei", "黑体"}},
    {chinese_traditional_charset,
     "Noto Serif CJK TC",
     {"MingLiU", "PMingLiU", "細明體", "新細明體"}},
};

std::string Text(const FcPattern* font, const char* object, int index = 0) {
    FcChar8* value = nullptr;
    bool found = FcPatternGetString(font, object, index, &value) == FcResultMatch;
    return found ? reinterpret_cast<const char*>(value) : "";
}

int Number(const FcPattern* font, const char* object, int otherwise) {
    int value = 0;
    return FcPatternGetInteger(font, object, 0, &value) == FcResultMatch ? value : otherwise;
}

bool Flag(const FcPattern* font, const char* object) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, object, 0, &value) == FcResultMatch && value == FcTrue;
}

// A font names itself once for each language, and its English family often twice: first the whole
// family ("DejaVu Sans"), then the part with at most four styles ("DejaVu Sans Condensed"), which
// is the face that texts name.
std::string EnglishName(const FcPattern* font, const char* name, const char* language) {
    std::string best;
    for (int i = 0; !Text(font, name, i).empty(); ++i) {
        std::string spoken = Text(font, language, i);
        if (best.empty() || spoken.starts_with("en"))
            best = Text(font, name, i);
    }
    return best;
}

std::vector<int> CharacterSets(const FcPattern* font) {
    std::vector<int> sets;
    FcCharSet* characters = nullptr;
    if (Flag(font, FC_SYMBOL)) {
        sets.push_back(symbol_charset);
    } else if (FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch) {
        for (const SampleCharacters& sample : samples)
            if (FcCharSetHasChar(characters, sample.first) &&
                FcCharSetHasChar(characters, sample.second))
                sets.push_back(sample.character_set);
    }
    return sets;
}

InstalledFont Describe(const FcPattern* pattern) {
    InstalledFont font;
    font.face = EnglishName(pattern, FC_FAMILY, FC_FAMILYLANG);
    font.full_name = EnglishName(pattern, FC_FULLNAME, FC_FULLNAMELANG);
    if (font.full_name.empty())
        font.full_name = font.face;
    font.weight = FcWeightToOpenType(Number(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR));
    font.italic = Number(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
    font.fixed_pitch = Number(pattern, FC_SPACING, FC_PROPORTIONAL) >= FC_MONO;
    font.character_sets = CharacterSets(pattern);
    font.path = ProgramPath(Text(pattern, FC_FILE));
    font.index = Number(pattern, FC_INDEX, 0);
    return font;
}

FontSet ScalableFonts(FcConfig* config) {
    std::unique_ptr<FcPattern, void (*)(FcPattern*)> pattern(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddBool(pattern.get(), FC_OUTLINE, FcTrue);
    FcPatternAddBool(pattern.get(), FC_VARIABLE,
                     FcFalse); // Their named styles are listed one by one.
    std::unique_ptr<FcObjectSet, void (*)(FcObjectSet*)> wanted(
        FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_FULLNAME, FC_FULLNAMELANG, FC_WEIGHT,
                         FC_SLANT, FC_SPACING, FC_CHARSET, FC_SYMBOL, FC_FILE, FC_INDEX, nullptr),
        FcObjectSetDestroy);
    return FontSet(FcFontList(config, pattern.get(), wanted.get()), FcFontSetDestroy);
}

bool HasFace(const std::vector<InstalledFont>& fonts, std::string_view face) {
    return std::any_of(fonts.begin(), fonts.end(),
                       [face](const InstalledFont& font) { return EqualNoCase(font.face, face); });
}

bool HasCharacterSet(const InstalledFont& font, int character_set) {
    const std::vector<int>& sets = font.character_sets;
    return character_set == default_charset ||
           std::find(sets.begin(), sets.end(), character_set) != sets.end();
}

// The one that is nearest when none has the same widths. Empty when there are no fonts.
std::string NearestFace(const std::vector<InstalledFont>& fonts, const StandIn& stand_in) {
    const auto fit = [&stand_in](const InstalledFont& font) {
        return std::tuple(HasCharacterSet(font, ansi_charset),
                          font.fixed_pitch == stand_in.fixed_pitch);
    };
    const auto found = std::ranges::max_element(fonts, {}, fit);
    return found == fonts.end() ? "" : found->face;
}

void AddStandIns(std::vector<InstalledFont>& fonts) {
    for (const StandIn& stand_in : stand_ins) {
        const std::string nearest = NearestFace(fonts, stand_in);
        for (const std::string_view face :
             {stand_in.same_widths[0], stand_in.same_widths[1], std::string_view(nearest)}) {
            if (HasFace(fonts, stand_in.face))
                break;
            for (size_t i = 0, count = fonts.size(); i < count; ++i) {
                if (fonts[i].face == face) {
                    InstalledFont font = fonts[i];
                    font.face = stand_in.face;
                    if (font.full_name.starts_with(face))
                        font.full_name.replace(0, face.size(), stand_in.face);
                    fonts.push_back(std::move(font));
                }
            }
        }
    }
}

std::vector<InstalledFont> ReadInstalledFonts() {
    // The list is all that is needed, so the rest of fontconfig's knowledge is let go again.
    std::unique_ptr<FcConfig, void (*)(FcConfig*)> config(FcInitLoadConfigAndFonts(),
                                                          FcConfigDestroy);
    std::vector<InstalledFont> fonts;
    if (FontSet set = ScalableFonts(config.get())) {
        for (int i = 0; i < set->nfont; ++i) {
            InstalledFont font = Describe(set->fonts[i]);
            if (!font.face.empty() && !font.path.empty())
                fonts.push_back(std::move(font));
        }
    }
    AddStandIns(fonts);
    std::sort(fonts.begin(), fonts.end(), [](const InstalledFont& a, const InstalledFont& b) {
        int order = CompareNoCase(a.face, b.face);
        return order != 0
                   ? order < 0
                   : std::tie(a.weight, a.italic, a.path) < std::tie(b.weight, b.italic, b.path);
    });
    return fonts;
}

// How far a font is from a request; the parts weigh from left to right.
std::tuple<bool, bool, int> Distance(const InstalledFont& font, const FontRequest& request) {
    return {!HasCharacterSet(font, request.character_set), font.italic != request.italic,
            std::abs(font.weight - request.weight)};
}

// The installed face that stands in for one of the Asian faces. Empty when there is none.
std::string_view AsianStandIn(const std::vector<InstalledFont>& fonts, std::string_view face) {
    const auto is_named = [face](std::string_view name) { return EqualNoCase(name, face); };
    for (const AsianFaces& kin : asian_faces) {
        if (face.empty() || std::ranges::none_of(kin.names, is_named))
            continue;
        const auto fit = [&kin](const InstalledFont& font) {
            return std::tuple(HasCharacterSet(font, kin.character_set), font.face == kin.best,
                              HasCharacterSet(font, ansi_charset));
        };
        const auto found = std::ranges::max_element(fonts, {}, fit);
        if (found != fonts.end() && HasCharacterSet(*found, kin.character_set))
            return found->face;
    }
    return {};
}

} // namespace

const std::vector<InstalledFont>& InstalledFonts() {
    static const std::vector<InstalledFont> fonts = ReadInstalledFonts();
    return fonts;
}

std::optional<FontChoice> ChooseFont(const FontRequest& request) {
    std::string_view face = request.face;
    face.remove_prefix(face.starts_with('@') ? 1 : 0);
    const std::vector<InstalledFont>& fonts = InstalledFonts();
    auto first = std::lower_bound(fonts.begin(), fonts.end(), face,
                                  [](const InstalledFont& each, std::string_view wanted) {
                                      return CompareNoCase(each.face, wanted) < 0;
                                  });
    const InstalledFont* font = nullptr;
    for (auto each = first; each != fonts.end() && EqualNoCase(each->face, face); ++each)
        font = !font || Distance(*each, request) < Distance(*font, request) ? &*each : font;
    if (!font) {
        auto named = std::find_if(fonts.begin(), fonts.end(), [face](const InstalledFont& each) {
            return EqualNoCase(each.full_name, face);
        });
        font = named == fonts.end() ? nullptr : &*named;
    }
    if (!font) {
        FontRequest other = request;
        other.face = AsianStandIn(fonts, face);
        return other.face.empty() ? std::nullopt : ChooseFont(other);
    }
    constexpr int bold_begins = 600;
    return FontChoice{font, request.weight >= bold_begins && font->weight < bold_begins,
                      request.italic && !font->italic};
}

std::string SubstituteFace(int character_set) {
    const std::vector<InstalledFont>& fonts = InstalledFonts();
    const InstalledFont* other = nullptr;
    for (const InstalledFont& font : fonts) {
        if (HasCharacterSet(font, character_set)) {
            if (font.face == "Arial")
                return font.face;
            other = other ? other : &font;
        }
    }
    return other ? other->face : HasFace(fonts, "Arial") || fonts.empty() ? "Arial" : fonts[0].face;
}

} // namespace platform
