// A reader for text that word processors write. It knows the words that matter here and passes over
// the rest, group by group.

#include <algorithm>
#include <cstring>
#include <map>
#include <span>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/rtf.h"
#include "platform/fonts/code_page.h"

namespace platform {
namespace {

constexpr size_t deepest_group = 200;
constexpr int largest_size = 3276; // In half points.
constexpr size_t longest_face = 255;
constexpr size_t longest_text = 1'000'000; // More than anyone could lay out.

// Groups that hold no text of the document.
constexpr std::string_view hidden_groups[] = {"author",
                                              "buptim",
                                              "colorschememapping",
                                              "comment",
                                              "creatim",
                                              "datafield",
                                              "datastore",
                                              "fldinst",
                                              "filetbl",
                                              "footer",
                                              "footerf",
                                              "footerl",
                                              "footerr",
                                              "footnote",
                                              "generator",
                                              "header",
                                              "headerf",
                                              "headerl",
                                              "headerr",
                                              "info",
                                              "latentstyles",
                                              "listtable",
                                              "listoverridetable",
                                              "object",
                                              "operator",
                                              "pict",
                                              "printim",
                                              "revtbl",
                                              "revtim",
                                              "rsidtbl",
                                              "stylesheet",
                                              "subject",
                                              "themedata",
                                              "title",
                                              "xmlnstbl"};

struct NamedCharacter {
    std::string_view word;
    char32_t character;
};
constexpr NamedCharacter named_characters[] = {
    {"bullet", 0x2022},    {"cell", '\t'},     {"column", '\n'},   {"emdash", 0x2014},
    {"emspace", ' '},      {"endash", 0x2013}, {"enspace", ' '},   {"ldblquote", 0x201C},
    {"line", '\n'},        {"lquote", 0x2018}, {"page", '\n'},     {"par", '\n'},
    {"rdblquote", 0x201D}, {"row", '\n'},      {"rquote", 0x2019}, {"sect", '\n'},
    {"tab", '\t'}};

using Meaning = std::pair<std::string_view, int>;
constexpr Meaning alignments[] = {{"ql", ParagraphFormat::left},
                                  {"qr", ParagraphFormat::right},
                                  {"qc", ParagraphFormat::centre},
                                  {"qj", ParagraphFormat::justified}};
// A kind holds for all stops of the paragraph that follow it. Others know no word for the first.
constexpr Meaning tab_kinds[] = {{"tql", TabStop::left},
                                 {"tqc", TabStop::centre},
                                 {"tqr", TabStop::right},
                                 {"tqdec", TabStop::decimal}};
constexpr Meaning families[] = {
    {"froman", 0x10}, {"fswiss", 0x20}, {"fmodern", 0x30}, {"fscript", 0x40}, {"fdecor", 0x50}};

std::optional<int> MeaningOf(std::string_view word, std::span<const Meaning> words) {
    const auto found = std::ranges::find(words, word, &Meaning::first);
    return found == words.end() ? std::nullopt : std::optional(found->second);
}

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

int HexDigit(char c) {
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                  : 0;
}

class Reader {
public:
    Reader(std::string_view rtf, const TextFormat& otherwise) : rtf_(rtf) {
        now_.format = otherwise;
    }
    std::optional<RichText> Read();
    bool is_damaged() const { return damaged_; }

private:
    enum class Place { text, fonts, colours, hidden };
    struct State {
        TextFormat format;
        Place place = Place::text;
        size_t unicode_skip = 1; // Letters that stand in for a character given by its number.
        bool invisible = false;
    };
    struct Font {
        std::optional<int> number;
        std::string face;
        int character_set = 1; // Any.
        int family = 0;
        int pitch = 0;
    };

    void Open();
    void Close();
    void Control();
    void Word(std::string_view word, std::optional<int> number);
    void DocumentWord(std::string_view word, std::optional<int> number);
    void BeginTable(Place place);
    void FormatWord(std::string_view word, std::optional<int> number);
    bool StyleWord(std::string_view word, bool on);
    void ParagraphWord(std::string_view word, std::optional<int> number);
    void FontWord(std::string_view word, int number);
    void EndFont();
    void ColourWord(std::string_view word, int number);
    void Byte(char byte, bool escaped = false);
    void Character(char32_t character);
    void Unicode(int number);
    void DecodeBytes();
    void Flush();
    void UseFont(int number);
    void Finish();

    std::string_view rtf_;
    size_t at_ = 0;
    bool first_in_group_ = false; // Of the word that is being read.
    bool damaged_ = false;

    // The document as far as it was read.
    std::string all_;
    std::vector<RichText::Run> runs_;
    std::vector<ParagraphFormat> paragraphs_;

    std::vector<State> outer_;
    State now_;
    size_t too_deep_ = 0;

    std::string bytes_; // Text that is not decoded yet,
    std::string text_;  // and that is not in the document yet.
    size_t skip_ = 0;   // Letters to leave out after a character by number.
    char32_t high_half_ = 0;

    std::map<int, Font> fonts_;
    Font font_;
    std::vector<std::optional<Colour>> colours_;
    std::optional<Colour> colour_;
    int code_page_ = 1252;

    ParagraphFormat paragraph_;
    TabStop::Kind next_tab_ = TabStop::left;
    bool after_mark_ = false; // Nothing has come since the last paragraph ended.
};

std::optional<RichText> Reader::Read() {
    constexpr std::string_view start = "{\\rtf";
    if (!rtf_.starts_with(start) || (rtf_.size() > start.size() && IsLetter(rtf_[start.size()])))
        return {};
    while (at_ < rtf_.size() && all_.size() < longest_text) {
        const char c = rtf_[at_++];
        if (c == '{')
            Open();
        else if (c == '}')
            Close();
        else if (c == '\\')
            Control();
        else if (c == '\0')
            damaged_ = true;
        else if (c != '\r' && c != '\n')
            Byte(c);
        if (outer_.empty())
            break; // The document's own group is closed.
    }
    damaged_ |= !outer_.empty();
    Finish();
    return RichText(std::move(all_), std::move(runs_), std::move(paragraphs_));
}

void Reader::Open() {
    Flush();
    if (outer_.size() >= deepest_group)
        too_deep_++;
    else
        outer_.push_back(now_);
    skip_ = 0;
}

void Reader::Close() {
    Flush();
    skip_ = 0;
    if (too_deep_ > 0) {
        too_deep_--;
        return;
    }
    if (now_.place == Place::fonts && !font_.face.empty()) {
        damaged_ = true; // An entry without its end.
        Byte(';');
    }
    // The format at the end of the document is that of its last mark.
    if (outer_.size() > 1)
        now_ = outer_.back();
    if (!outer_.empty())
        outer_.pop_back();
}

void Reader::Control() {
    if (at_ >= rtf_.size())
        return;
    const size_t before = rtf_.substr(0, at_ - 1).find_last_not_of(" \r\n");
    first_in_group_ = rtf_[before] == '{';
    const char c = rtf_[at_];
    if (c == '\'') {
        // An escape that is cut short gives nothing, and leaves what ends it alone.
        std::string_view digits = rtf_.substr(at_ + 1, 2);
        digits = digits.substr(0, digits.find_first_of("\\{};\r\n"));
        at_ += 1 + digits.size();
        if (digits.size() == 2)
            Byte(static_cast<char>(HexDigit(digits[0]) * 16 + HexDigit(digits[1])), true);
        return;
    }
    if (!IsLetter(c)) {
        at_++;
        if (c == '*')
            now_.place = Place::hidden; // Meant for those who know the group.
        else if (c == '~')
            Character(0xA0);
        else if (c == '_')
            Character(0x2011);
        else if (c == '\r' || c == '\n')
            Character('\n');
        else if (c == '\\' || c == '{' || c == '}')
            Byte(c);
        return;
    }
    const size_t start = at_;
    while (at_ < rtf_.size() && IsLetter(rtf_[at_]))
        at_++;
    const std::string_view word = rtf_.substr(start, at_ - start);
    std::optional<int> number;
    const bool negative = at_ < rtf_.size() && rtf_[at_] == '-';
    at_ += negative;
    while (at_ < rtf_.size() && rtf_[at_] >= '0' && rtf_[at_] <= '9')
        number = std::min(number.value_or(0), 100000000) * 10 + (rtf_[at_++] - '0');
    if (number && negative)
        number = -*number;
    if (at_ < rtf_.size() && rtf_[at_] == ' ')
        at_++;
    Word(word, number);
}

void Reader::Word(std::string_view word, std::optional<int> number) {
    if (word == "bin") { // Raw bytes, whatever they look like.
        at_ += std::min(static_cast<size_t>(std::max(number.value_or(0), 0)), rtf_.size() - at_);
        return;
    }
    if (now_.place == Place::hidden)
        return;
    if (word == "u")
        return Unicode(number.value_or('?'));
    if (skip_ > 0 && now_.place == Place::text) {
        skip_--;
        return;
    }
    Flush();
    if (now_.place == Place::fonts)
        FontWord(word, number.value_or(0));
    else if (now_.place == Place::colours)
        ColourWord(word, number.value_or(0));
    else
        DocumentWord(word, number);
}

void Reader::DocumentWord(std::string_view word, std::optional<int> number) {
    for (const NamedCharacter& one : named_characters)
        if (one.word == word)
            return Character(one.character);
    if (std::find(std::begin(hidden_groups), std::end(hidden_groups), word) !=
        std::end(hidden_groups))
        BeginTable(Place::hidden);
    else if (word == "fonttbl")
        BeginTable(Place::fonts);
    else if (word == "colortbl")
        BeginTable(Place::colours);
    else if (word == "ansicpg")
        code_page_ = number.value_or(1252);
    else if (word == "uc")
        now_.unicode_skip = static_cast<size_t>(std::clamp(number.value_or(1), 0, 16));
    else
        FormatWord(word, number);
}

// Behind anything else it would swallow the rest of the text.
void Reader::BeginTable(Place place) {
    if (first_in_group_)
        now_.place = place;
    else
        damaged_ = true;
}

void Reader::FormatWord(std::string_view word, std::optional<int> number) {
    TextFormat& format = now_.format;
    const bool on = number.value_or(1) != 0;
    if (word == "plain") { // The font, its size and the tracking stay.
        format.bold = format.italic = format.underline = format.strike_through = false;
        format.script = TextFormat::on_line;
        format.automatic_colour = true;
        format.colour = black;
        now_.invisible = false;
    } else if (StyleWord(word, on)) {
        return;
    } else if (word == "f") {
        UseFont(number.value_or(0));
    } else if (word == "fs") {
        if (number)
            format.size = std::clamp(*number, 2, largest_size);
    } else if (word == "track") {
        if (number)
            format.tracking = std::clamp(*number, INT16_MIN, INT16_MAX);
    } else if (word == "v") {
        now_.invisible = on;
    } else if (word == "cf") {
        const auto index = static_cast<size_t>(std::max(number.value_or(0), 0));
        const std::optional<Colour> colour =
            index < colours_.size() ? colours_[index] : std::nullopt;
        format.automatic_colour = !colour;
        format.colour = colour.value_or(black);
    } else {
        ParagraphWord(word, number);
    }
}

// False for any other word.
bool Reader::StyleWord(std::string_view word, bool on) {
    TextFormat& format = now_.format;
    const auto set_script = [&](TextFormat::Script script) {
        if (on || format.script == script)
            format.script = on ? script : TextFormat::on_line;
    };
    if (word == "b")
        format.bold = on;
    else if (word == "i")
        format.italic = on;
    else if (word == "ul" || word == "uldb" || word == "ulw" || word == "uld")
        format.underline = on;
    else if (word == "ulnone")
        format.underline = false;
    else if (word == "strike" || word == "striked")
        format.strike_through = on;
    else if (word == "super")
        set_script(TextFormat::raised);
    else if (word == "sub")
        set_script(TextFormat::lowered);
    else if (word == "nosupersub")
        format.script = TextFormat::on_line;
    else
        return false;
    return true;
}

void Reader::ParagraphWord(std::string_view word, std::optional<int> number) {
    if (const auto alignment = MeaningOf(word, alignments)) {
        paragraph_.alignment = ParagraphFormat::Alignment(*alignment);
    } else if (const auto kind = MeaningOf(word, tab_kinds)) {
        next_tab_ = TabStop::Kind(*kind);
    } else if (word == "pard") {
        paragraph_ = {};
        next_tab_ = TabStop::left;
        after_mark_ = false;
    } else if (word == "sl") {
        paragraph_.line_spacing =
            std::clamp(number.value_or(ParagraphFormat::automatic_spacing), INT16_MIN, INT16_MAX);
    } else if (word == "slmult") { // Word processors count lines, or twentieths of points.
        paragraph_.line_spacing = ParagraphFormat::automatic_spacing;
    } else if (word == "tx" || word == "tb") {
        if (word == "tb")
            next_tab_ = TabStop::bar;
        paragraph_.InsertTab({number.value_or(0), next_tab_});
    }
}

// ---- Tables

void Reader::FontWord(std::string_view word, int number) {
    if (word == "f")
        font_.number = number;
    else if (word == "fcharset")
        font_.character_set = std::clamp(number, 0, 255);
    else if (word == "fprq")
        font_.pitch = number & 3;
    else
        font_.family = MeaningOf(word, families).value_or(font_.family);
}

void Reader::EndFont() {
    font_.face = CutText(SoundText(font_.face), longest_face);
    font_.face.erase(font_.face.find_last_not_of(' ') + 1);
    if (!font_.number)
        damaged_ = true;
    else if (!font_.face.empty())
        fonts_[*font_.number] = font_;
    font_ = {};
}

void Reader::ColourWord(std::string_view word, int number) {
    const auto part = static_cast<unsigned>(std::clamp(number, 0, 255));
    const Colour old = colour_.value_or(0);
    if (word == "red")
        colour_ = (old & 0xFFFF00) | part;
    else if (word == "green")
        colour_ = (old & 0xFF00FF) | part << 8;
    else if (word == "blue")
        colour_ = (old & 0x00FFFF) | part << 16;
}

void Reader::UseFont(int number) {
    const auto found = fonts_.find(number);
    if (found == fonts_.end())
        return;
    now_.format.face = found->second.face;
    now_.format.character_set = found->second.character_set;
    now_.format.pitch_and_family = found->second.family | found->second.pitch;
}

// ---- Text

void Reader::Byte(char byte, bool escaped) {
    if (now_.place == Place::fonts) {
        if (byte != ';' || escaped) { // A name may hold one.
            if (byte != ' ' || !font_.face.empty())
                font_.face += byte;
            return;
        }
        EndFont();
        return;
    }
    if (now_.place == Place::colours && byte == ';') {
        colours_.push_back(std::exchange(colour_, {}));
        return;
    }
    if (now_.place != Place::text)
        return;
    if (skip_ > 0)
        skip_--;
    else if (byte != '\r' && byte != '\n')
        bytes_ += byte;
}

void Reader::Character(char32_t character) {
    if (now_.place != Place::text)
        return;
    DecodeBytes();
    AppendCharacter(text_, character);
    if (character == '\n')
        Flush();
}

// Most writers give 16 bits with a sign, and characters beyond the first 65,536 as two numbers.
void Reader::Unicode(int number) {
    constexpr char32_t last_character = 0x10FFFF;
    skip_ = now_.unicode_skip;
    const auto unit = static_cast<char32_t>(number < 0 ? number & 0xFFFF : number);
    if (unit >= 0xD800 && unit < 0xDC00) {
        high_half_ = unit;
        return;
    }
    const char32_t high = std::exchange(high_half_, 0);
    if (unit >= 0xDC00 && unit < 0xE000) {
        if (high != 0)
            Character(0x10000 + ((high - 0xD800) << 10) + (unit - 0xDC00));
    } else if (unit >= ' ' && unit <= last_character) {
        Character(unit);
    }
}

void Reader::DecodeBytes() {
    if (!bytes_.empty())
        text_ += DecodeText(std::exchange(bytes_, {}), code_page_, now_.format.character_set);
}

// Puts what was read so far into the document, in the format that held for it.
void Reader::Flush() {
    DecodeBytes();
    std::string text = std::exchange(text_, {});
    std::erase_if(
        text, [](char c) { return static_cast<unsigned char>(c) < ' ' && c != '\n' && c != '\t'; });
    if (text.empty() || now_.invisible)
        return;
    after_mark_ = text.back() == '\n';
    for (const char c : text) {
        if (c == '\n') {
            paragraphs_.push_back(paragraph_);
            next_tab_ = TabStop::left;
        }
    }
    all_ += text;
    runs_.push_back({text.size(), now_.format});
}

// Most programs end the last paragraph, too, and its mark is the document's last one. A word about
// a new paragraph behind it means that there really is an empty one.
void Reader::Finish() {
    Flush();
    if (after_mark_)
        return;
    all_ += '\n';
    runs_.push_back({1, now_.format});
    paragraphs_.push_back(paragraph_);
}

} // namespace

std::optional<RichText> ReadRtf(std::string_view rtf, const TextFormat& otherwise,
                                bool must_be_whole) {
    Reader reader(rtf, otherwise);
    std::optional<RichText> text = reader.Read();
    if (must_be_whole && reader.is_damaged())
        text.reset();
    return text;
}

} // namespace platform
