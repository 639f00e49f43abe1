#include "albumist/gob/typeset/typeset.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "albumist/foundation/text.h"
#include "albumist/gob/typeset/runs.h"
#include "albumist/language/typeset.h"
#include "platform/base/text.h"
#include "platform/controls/rtf.h"
#include "platform/dialogs/resource_module.h"
#include "platform/fonts/font_list.h"

namespace typeset {
namespace {

struct Engine {
    std::mutex lock;
    FontList fonts;
};

Engine& GetEngine() {
    static Engine engine;
    return engine;
}

// Measures come from albums. Within these bounds no sum of them overflows.
bool IsSound(const Layout& layout) {
    const auto is_measure = [](double number) { return std::fabs(number) <= 1e9; };
    const auto is_box = [&](const Box& box) {
        return is_measure(box.width) && is_measure(box.height);
    };
    return !layout.boxes.empty() && std::ranges::all_of(layout.boxes, is_box) &&
           std::ranges::all_of(layout.line_widths, is_measure) && is_measure(layout.tab_interval) &&
           is_measure(layout.line_spacing);
}

// In some scripts a line can end behind any letter.
bool IsWrittenWithoutBlanks(char32_t code) {
    constexpr std::pair<char32_t, char32_t> scripts[] = {
        {0x0E00, 0x0EFF}, {0x1000, 0x109F}, {0x1780, 0x17FF},  {0x2E80, 0xA4CF},
        {0xF900, 0xFAFF}, {0xFF00, 0xFFEF}, {0x20000, 0x3FFFF}};
    return std::ranges::any_of(
        scripts, [&](const auto& script) { return code >= script.first && code <= script.second; });
}

double WidestWord(const Document& document) {
    double widest = 0, width = 0;
    for (const Character& character : document.characters) {
        const bool is_in_word =
            character.kind == Character::letter && !IsWrittenWithoutBlanks(character.code);
        width = is_in_word ? width + character.advance : 0;
        widest = std::max(widest, width);
    }
    return widest;
}

// The way of every text: `read` fills a document, which is broken into lines and gathered into
// runs.
template <class Read>
std::optional<Setting> SetText(const Layout& layout, size_t length, Read read) {
    constexpr size_t most_reserved = 10'000;
    Engine& engine = GetEngine();
    const std::lock_guard turn(engine.lock);
    engine.fonts.ForgetIfCrowded();
    const double scale = engine.fonts.UnitScale();
    if (scale <= 0 || !IsSound(layout))
        return {};
    Document document(engine.fonts);
    document.characters.reserve(std::min(length + 1, most_reserved));
    try {
        read(document);
        document.Finish();
    } catch (const Failure&) {
        return {};
    }
    const std::vector<Line> lines = LayOutLines(document, layout, scale);
    Setting setting = GatherRunsAndRules(document, lines, scale, layout.one_character_per_run);
    setting.widest_word = WidestWord(document) / scale;
    return setting;
}

CharacterFormat FormatOf(const platform::TextFormat& text, Document& document) {
    return {.font = document.AddFont({text.face, text.character_set, text.pitch_and_family}),
            .half_points = text.size,
            .style = (text.bold ? bold : 0) | (text.italic ? italic : 0) |
                     (text.underline ? underline : 0) | (text.strike_through ? strike_through : 0) |
                     (text.script == platform::TextFormat::raised ? superscript : 0) |
                     (text.script == platform::TextFormat::lowered ? subscript : 0),
            .tracking = text.tracking};
}

// The last paragraph's mark is the document's own.
void ReadRichText(const platform::RichText& text, Document& document) {
    auto paragraph = text.paragraphs().begin();
    document.paragraph = *paragraph;
    size_t at = 0, run_end = 0;
    for (const platform::RichText::Run& run : text.runs()) {
        run_end += run.length;
        document.format = FormatOf(run.format, document);
        while (at < std::min(run_end, text.size())) {
            const char32_t code = platform::NextCharacter(text.text(), at);
            if (code != '\n') {
                document.Add(code);
                continue;
            }
            document.EndParagraph();
            document.paragraph = *++paragraph;
        }
    }
}

void ReadPlainText(std::string_view text, const PlainFont& font, Document& document) {
    document.format.font = document.AddFont({font.face, font.character_set, font.pitch_and_family});
    document.format.half_points = std::clamp(font.half_points, 2, 3276);
    document.format.style = (font.bold ? bold : 0) | (font.italic ? italic : 0);
    for (const char32_t code : platform::CodePoints(text)) {
        if (code == '\r')
            document.EndParagraph();
        else
            document.Add(code);
    }
}

Layout InOneBox(double width, double tab_interval, double line_spacing) {
    Layout layout;
    layout.boxes = {{.width = width}};
    layout.tab_interval = tab_interval;
    layout.line_spacing = line_spacing;
    return layout;
}

} // namespace

platform::TextFormat DefaultFormat() {
    return {.face = default_face, .character_set = 1, .pitch_and_family = 0, .size = 48};
}

std::optional<Setting> SetRichText(std::string_view rtf, const Layout& layout) {
    const auto text = platform::ReadRtf(rtf, DefaultFormat(), /*must_be_whole=*/true);
    if (!text)
        return {};
    return SetText(layout, text->size(),
                   [&](Document& document) { ReadRichText(*text, document); });
}

} // namespace typeset

std::optional<typeset::Setting> Typeset_TypesetRTF(std::string_view rtf, double width,
                                                   double tab_interval, double line_spacing) {
    return typeset::SetRichText(rtf, typeset::InOneBox(width, tab_interval, line_spacing));
}

std::optional<std::string> Typeset_TellTooLong(std::string_view rtf) {
    const auto text = platform::ReadRtf(rtf); // Of a very long one only the beginning.
    // The last mark takes a place too.
    if (!text || platform::CodePoints(text->text()).size() < typeset::most_characters)
        return {};
    return UT_SubstituteParams(platform::LoadText(IDS_TEXT_TOO_LONG),
                               std::to_string(typeset::most_characters - 1));
}

std::optional<typeset::Setting> Typeset_TypesetSimpleText(std::string_view text,
                                                          const typeset::PlainFont& font,
                                                          double width, double line_spacing) {
    using namespace typeset;
    return SetText(InOneBox(width, 0, line_spacing), text.size(),
                   [&](Document& document) { ReadPlainText(text, font, document); });
}

bool Typeset_FontExists(std::string_view name, bool need_bold) {
    return std::ranges::any_of(
        platform::InstalledFonts(), [&](const platform::InstalledFont& font) {
            const auto is_called = [&](std::string_view part) {
                return font.full_name.find(part) != std::string::npos ||
                       font.face.find(part) != std::string::npos;
            };
            // The styles of a font with a weight axis have no full names of their own.
            constexpr int bold_begins = 600;
            return is_called(name) &&
                   (!need_bold || font.weight >= bold_begins || is_called("Bold"));
        });
}

void Typeset_Init() {
    Typeset_Term();
}

void Typeset_Term() {
    typeset::Engine& engine = typeset::GetEngine();
    const std::lock_guard turn(engine.lock);
    engine.fonts = {};
}
