#include "albumist/toolkit/look/text_run.h"

#include <cmath>

#include "albumist/screen/bridge/checked.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

struct ShownText {
    std::u32string codes;
    size_t underlined = std::string::npos;
};

ShownText ShownTextOf(std::string_view text, const VQK_TextFormat& format) {
    const bool marks = format.mnemonics == VQK_Mnemonics::underlined;
    const size_t mnemonic = marks ? VQK_FindMnemonic(text) : std::string::npos;
    ShownText shown;
    for (size_t at = 0; at < text.size();) {
        if (at == mnemonic)
            shown.underlined = shown.codes.size();
        const char32_t code = NextCharacter(text, at);
        if (code == '&' && marks) {
            if (!text.substr(at).starts_with('&'))
                continue;
            ++at;
        }
        if (code != '\t' || format.tabs == VQK_Tabs::kept)
            shown.codes += code;
        else if (format.tabs == VQK_Tabs::spaces)
            shown.codes += ' ';
    }
    return shown;
}

std::unique_ptr<VQK_TextRun::Fonts> MakeRunFonts(const LogFont& font, Colour colour) {
    auto fonts = std::make_unique<VQK_TextRun::Fonts>();
    fonts->face = font.face;
    vwd_font& normal = fonts->normal;
    normal.face = fonts->face.c_str();
    normal.matrix.a = std::abs(font.height);
    normal.matrix.d = -normal.matrix.a;
    normal.style = (font.weight > 400 ? VWD_FONT_BOLD : 0) | (font.italic ? VWD_FONT_ITALIC : 0) |
                   (font.underline ? VWD_FONT_UNDERLINE : 0) |
                   (font.strike_out ? VWD_FONT_STRIKE_OUT : 0);
    normal.paint.red = Red(colour);
    normal.paint.green = Green(colour);
    normal.paint.blue = Blue(colour);
    fonts->underlined = normal;
    fonts->underlined.style |= VWD_FONT_UNDERLINE;
    return fonts;
}

using TextLine = std::span<vwd_char>;

double LineWidth(std::span<const vwd_char> line) {
    double width = 0;
    for (const vwd_char& character : line)
        width += character.advance.x;
    return width;
}

// Breaks a text into lines no wider than a measure, unless a single character is.
class WordWrapper {
public:
    WordWrapper(const std::u32string& codes, TextLine characters, double measure)
        : codes_(codes), characters_(characters), measure_(measure) {}

    std::vector<TextLine> Lines() const {
        std::vector<TextLine> lines;
        for (size_t start = 0; start < codes_.size();) {
            size_t end = EndOfWords(start);
            if (end == start)
                end = EndOfCharacters(start);
            const bool ends_blank = end > 1 && IsBlank(end - 1);
            lines.push_back(characters_.subspan(start, end - start - (ends_blank ? 1 : 0)));
            start = end < codes_.size() && codes_[end] == ' ' ? end + 1 : end;
        }
        return lines;
    }

private:
    bool IsBlank(size_t at) const { return codes_[at] == ' ' || codes_[at] == '\n'; }

    // Each space and each line break is a word of its own.
    size_t EndOfWords(size_t at) const {
        double width = 0;
        while (at < codes_.size()) {
            if (codes_[at] == '\n')
                return at + 1;
            size_t end = at + 1;
            while (!IsBlank(at) && end < codes_.size() && !IsBlank(end))
                ++end;
            width += LineWidth(characters_.subspan(at, end - at));
            if (width > measure_)
                break;
            at = end;
        }
        return at;
    }

    size_t EndOfCharacters(size_t at) const {
        double width = characters_[at++].advance.x;
        while (at < codes_.size() && (width += characters_[at].advance.x) < measure_)
            ++at;
        return at;
    }

    const std::u32string& codes_;
    TextLine characters_;
    double measure_;
};

double ShareBefore(VQK_Align alignment) {
    return alignment == VQK_Align::start ? 0 : alignment == VQK_Align::centre ? 0.5 : 1;
}

void PlaceLines(const std::vector<TextLine>& lines, const VQK_TextRun& run,
                const VQK_TextFormat& format, const Rect& rect) {
    const double line_height = run.ascent + run.descent;
    const double spare_height = rect.height() - static_cast<double>(lines.size()) * line_height;
    double y = rect.top + run.ascent + spare_height * ShareBefore(format.vertical);
    for (const TextLine line : lines) {
        double x = rect.left + (rect.width() - LineWidth(line)) * ShareBefore(format.horizontal);
        for (vwd_char& character : line) {
            character.position = {x, y};
            x += character.advance.x;
        }
        y += line_height;
    }
}

} // namespace

double VQK_TextRun::Width() const {
    return LineWidth(characters);
}

size_t VQK_FindMnemonic(std::string_view text) {
    size_t found = std::string::npos;
    for (size_t at = 0; at + 1 < text.size(); ++at)
        if (text[at] == '&' && text[++at] != '&')
            found = at;
    return found;
}

VQK_TextRun VQK_LayoutText(vwd_context* display, std::string_view text, const LogFont& font,
                           Colour colour, const VQK_TextFormat& format, const Rect& rect) {
    VQK_TextRun run;
    const ShownText shown = ShownTextOf(text, format);
    if (rect.empty() || shown.codes.empty())
        return run;
    run.fonts = MakeRunFonts(font, colour);
    run.characters.resize(shown.codes.size());
    for (size_t i = 0; i < shown.codes.size(); ++i) {
        // Fonts have no glyph for the end of a line and would show a box.
        const bool ends_line = shown.codes[i] == '\n' || shown.codes[i] == '\r';
        run.characters[i].code = ends_line ? ' ' : static_cast<int>(shown.codes[i]);
        run.characters[i].font =
            i == shown.underlined ? &run.fonts->underlined : &run.fonts->normal;
    }
    VWDX_Check(display, vwd_layout_chars(display, static_cast<int>(run.characters.size()),
                                         run.characters.data(), false));
    vwd_font_metrics metrics;
    VWDX_Check(display, vwd_get_font_metrics(display, &run.fonts->normal, &metrics));
    run.ascent = std::abs(metrics.ascent.y);
    run.descent = std::abs(metrics.descent.y);
    if (format.lines == VQK_Lines::one)
        PlaceLines({run.characters}, run, format, rect);
    else if (format.lines == VQK_Lines::wrapped)
        PlaceLines(WordWrapper(shown.codes, run.characters, rect.width()).Lines(), run, format,
                   rect);
    return run;
}
