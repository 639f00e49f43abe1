#include "albumist/gob/typeset/rtf_reader.h"

#include <algorithm>
#include <map>
#include <span>
#include <utility>

#include "albumist/gob/typeset/rtf_tokens.h"
#include "platform/base/text.h"
#include "platform/fonts/code_page.h"

namespace typeset {
namespace {

constexpr size_t deepest_group = 1'000;
constexpr size_t longest_face = 999;
constexpr double millimetres_in_a_twip = 0.017650487;

using Meaning = std::pair<std::string_view, int>;

constexpr Meaning style_words[] = {{"b", bold},
                                   {"i", italic},
                                   {"ul", underline},
                                   {"strike", strike_through},
                                   {"super", superscript},
                                   {"sub", subscript}};
constexpr Meaning alignment_words[] = {{"ql", ParagraphFormat::left},
                                       {"qr", ParagraphFormat::right},
                                       {"qj", ParagraphFormat::justified},
                                       {"qc", ParagraphFormat::centred}};
constexpr Meaning tab_words[] = {
    {"tqc", TabStop::centred}, {"tqr", TabStop::right}, {"tqdec", TabStop::decimal}};
constexpr Meaning family_words[] = {{"fnil", 0x00},    {"froman", 0x10},  {"fswiss", 0x20},
                                    {"fmodern", 0x30}, {"fscript", 0x40}, {"fdecor", 0x50}};
constexpr std::string_view other_tables[] = {"filetbl", "colortbl", "stylesheet", "revtbl", "info"};

std::optional<int> MeaningOf(const Token& token, std::span<const Meaning> words) {
    const auto found = std::ranges::find(words, token.bytes, &Meaning::first);
    return found == words.end() ? std::nullopt : std::optional(found->second);
}

int Within16Bits(int number) {
    return std::clamp(number, INT16_MIN, INT16_MAX);
}

void Require(bool holds) {
    if (!holds)
        throw Failure();
}

std::string FaceNameOf(const std::string& bytes) {
    std::string face(platform::CutText(platform::SoundText(bytes), longest_face));
    face.erase(0, face.find_first_not_of(' '));
    face.erase(face.find_last_not_of(' ') + 1);
    return face;
}

class RtfReader {
public:
    RtfReader(std::string_view rtf, Document& document) : tokens_(rtf), document_(document) {}
    void Read();

private:
    // What a group gives back at its end. The format of the paragraph is not among it.
    struct Outer {
        CharacterFormat format;
        size_t stand_in_length;
    };

    Token Next();
    void Open();
    void Close();
    void SkipGroup();
    void Control(const Token& token, bool begins_group);
    void CharacterWord(const Token& token);
    void ParagraphWord(const Token& token);
    void ReadFontTable();
    void ReadFont(const Token& first);
    void Bytes(std::string_view bytes);
    void Flush();
    void Unicode(int number);
    void Add(char32_t code);

    Tokens tokens_;
    Document& document_;
    std::vector<Outer> outer_;
    std::map<int, int> fonts_; // From the text's numbers to the document's.
    int code_page_ = 1252;
    TabStop::Kind next_tab_ = TabStop::left;

    std::string bytes_; // They are decoded together, since a character may have several.
    // A character that is given by its number is followed by others for readers that know no such.
    size_t stand_in_length_ = 1;
    size_t stand_ins_left_ = 0;
    char32_t high_half_ = 0;
};

// The text must not end before its last group does.
Token RtfReader::Next() {
    const Token token = tokens_.Next();
    Require(token.kind != Token::end);
    return token;
}

void RtfReader::Read() {
    Require(Next().kind == Token::open && Next().Is("rtf"));
    Open();
    for (bool begins_group = false; !outer_.empty();) {
        const Token token = Next();
        if (token.kind == Token::open)
            Open();
        else if (token.kind == Token::close)
            Close();
        else if (token.kind == Token::control)
            Control(token, begins_group);
        else
            Bytes(token.bytes);
        begins_group = token.kind == Token::open;
    }
}

// ---- Groups

void RtfReader::Open() {
    Flush();
    Require(outer_.size() < deepest_group);
    outer_.push_back({document_.format, stand_in_length_});
    stand_ins_left_ = 0;
}

void RtfReader::Close() {
    Flush();
    document_.format = outer_.back().format;
    stand_in_length_ = outer_.back().stand_in_length;
    outer_.pop_back();
    stand_ins_left_ = 0;
}

// Up to and with the brace that ends it.
void RtfReader::SkipGroup() {
    for (size_t depth = 1; depth > 0;) {
        const Token::Kind kind = Next().kind;
        if (kind == Token::open)
            depth++;
        else if (kind == Token::close)
            depth--;
    }
}

// ---- Words

void RtfReader::Control(const Token& token, bool begins_group) {
    Flush();
    stand_ins_left_ = 0;
    if (token.Is("fonttbl")) {
        Require(begins_group);
        ReadFontTable();
        Close();
    } else if (std::ranges::count(other_tables, token.bytes) || (begins_group && token.Is("*"))) {
        Require(begins_group);
        SkipGroup();
        Close();
    } else if (token.Is("ansicpg")) {
        code_page_ = token.number.value_or(code_page_);
    } else if (token.Is("uc")) {
        stand_in_length_ = size_t(std::max(token.number.value_or(1), 0));
    } else if (token.Is("u") && token.number) {
        Unicode(*token.number);
    } else if (token.Is("tab")) {
        document_.Add('\t');
    } else {
        CharacterWord(token);
    }
}

void RtfReader::CharacterWord(const Token& token) {
    CharacterFormat& format = document_.format;
    if (const std::optional<int> style = MeaningOf(token, style_words)) {
        format.style = token.number == 0 ? format.style & ~*style : format.style | *style;
    } else if (token.Is("plain")) {
        format.style = 0;
    } else if (token.Is("fs") && token.number) {
        format.SetSize(*token.number);
    } else if (token.Is("track") && token.number) {
        format.tracking = Within16Bits(*token.number);
    } else if (token.Is("f") && token.number && fonts_.contains(*token.number)) {
        format.font = fonts_[*token.number];
    } else {
        ParagraphWord(token);
    }
}

void RtfReader::ParagraphWord(const Token& token) {
    ParagraphFormat& paragraph = document_.paragraph;
    if (const std::optional<int> alignment = MeaningOf(token, alignment_words)) {
        paragraph.alignment = ParagraphFormat::Alignment(*alignment);
    } else if (const std::optional<int> kind = MeaningOf(token, tab_words)) {
        next_tab_ = TabStop::Kind(*kind);
    } else if (token.Is("par")) {
        document_.EndParagraph();
        next_tab_ = TabStop::left;
    } else if (token.Is("pard")) {
        paragraph = {};
        next_tab_ = TabStop::left;
    } else if (token.Is("sl")) {
        paragraph.line_spacing =
            Within16Bits(token.number.value_or(ParagraphFormat::automatic_spacing));
    } else if (token.Is("tx") || token.Is("tb")) {
        if (token.Is("tb"))
            next_tab_ = TabStop::bar;
        const int tenths = int(token.number.value_or(0) * millimetres_in_a_twip * 10 + 0.5);
        paragraph.InsertTabStop({tenths * 0.1, next_tab_});
    }
}

// ---- Fonts

void RtfReader::ReadFontTable() {
    for (Token token = Next(); token.kind != Token::close; token = Next()) {
        if (token.kind == Token::text && token.bytes.find_first_not_of(' ') == token.bytes.npos)
            continue;
        const bool has_group = token.kind == Token::open;
        ReadFont(has_group ? Next() : token);
        if (has_group)
            Require(Next().kind == Token::close);
    }
}

void RtfReader::ReadFont(const Token& first) {
    Require(first.Is("f") && first.number);
    FontEntry font;
    int family = 0, pitch = 0;
    for (Token token = Next(); token.kind != Token::semicolon; token = Next()) {
        Require(token.kind != Token::close);
        if (token.kind == Token::open)
            SkipGroup();
        else if (token.kind != Token::control)
            font.face += token.bytes;
        else if (token.Is("fcharset"))
            font.character_set = token.number.value_or(font.character_set) & 0xFF;
        else if (token.Is("fprq"))
            pitch = token.number.value_or(0) & 3;
        else
            family = MeaningOf(token, family_words).value_or(family);
    }
    font.face = FaceNameOf(font.face);
    font.pitch_and_family = family | pitch;
    fonts_[*first.number] = document_.AddFont(font);
}

// ---- Text

void RtfReader::Bytes(std::string_view bytes) {
    const size_t skipped = std::min(stand_ins_left_, bytes.size());
    stand_ins_left_ -= skipped;
    bytes_ += bytes.substr(skipped);
}

void RtfReader::Flush() {
    if (bytes_.empty())
        return;
    const int character_set = document_.FontOf(document_.format).character_set;
    const std::string text = platform::DecodeText(bytes_, code_page_, character_set);
    bytes_.clear();
    for (size_t at = 0; at < text.size();)
        Add(platform::NextCharacter(text, at));
}

// Most writers give the number as 16 bits with a sign, and larger characters in two halves.
void RtfReader::Unicode(int number) {
    constexpr char32_t high_halves = 0xD800, low_halves = 0xDC00, after_halves = 0xE000;
    constexpr char32_t last_character = 0x10FFFF;
    stand_ins_left_ = stand_in_length_;
    const char32_t code = char32_t(number < 0 ? number & 0xFFFF : number);
    const char32_t high = std::exchange(high_half_, 0);
    if (code < high_halves || (code >= after_halves && code <= last_character))
        Add(code);
    else if (code < low_halves)
        high_half_ = code;
    else if (code < after_halves && high != 0)
        Add(0x10000 + ((high - high_halves) << 10) + (code - low_halves));
}

void RtfReader::Add(char32_t code) {
    if (code != '\r' && code != '\n')
        document_.Add(code);
}

} // namespace

void ReadRtf(std::string_view rtf, Document& document) {
    Require(rtf.starts_with("{\\rtf"));
    RtfReader(rtf, document).Read();
}

} // namespace typeset
