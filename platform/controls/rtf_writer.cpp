#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/rtf.h"

namespace platform {
namespace {

struct Font {
    std::string_view face;
    int character_set;
    int pitch_and_family;
    bool operator==(const Font&) const = default;
};

Font FontOf(const TextFormat& format) {
    return {format.face, format.character_set, format.pitch_and_family};
}

const char* FamilyWord(int pitch_and_family) {
    switch (pitch_and_family & 0xF0) {
    case 0x10:
        return "\\froman";
    case 0x20:
        return "\\fswiss";
    case 0x30:
        return "\\fmodern";
    case 0x40:
        return "\\fscript";
    case 0x50:
        return "\\fdecor";
    default:
        return "\\fnil";
    }
}

template <typename T>
int NumberIn(std::vector<T>& list, const T& one) {
    const auto found = std::find(list.begin(), list.end(), one);
    const auto number = static_cast<int>(found - list.begin());
    if (found == list.end())
        list.push_back(one);
    return number;
}

class Writer {
public:
    explicit Writer(bool for_others) : for_others_(for_others) {}
    std::string Write(const RichText& text);

private:
    void Word(std::string_view word) {
        body_ += '\\';
        body_ += word;
        after_word_ = true;
    }
    void Word(std::string_view word, int number) {
        Word(word);
        body_ += std::to_string(number);
    }
    static void Escape(std::string& out, char c);
    void Text(char c);
    void Number(std::string_view letter);
    void Paragraph(const ParagraphFormat& format);
    void Format(const TextFormat& format);
    std::string Head() const;

    bool for_others_;
    std::string body_;
    bool after_word_ = false; // The next letter needs a blank before it.
    int tracking_ = 0;        // Which no other word takes back.
    std::vector<Font> fonts_;
    std::vector<Colour> colours_;
};

// A semicolon ends an entry of the tables, and some readers stop at it anywhere.
void Writer::Escape(std::string& out, char c) {
    static constexpr char digits[] = "0123456789abcdef";
    const auto byte = static_cast<unsigned char>(c);
    if (byte >= 32 && byte < 127 && std::string_view("\\{};").find(c) == std::string_view::npos) {
        out += c;
        return;
    }
    out += "\\'";
    out += digits[byte >> 4];
    out += digits[byte & 15];
}

void Writer::Text(char c) {
    if (c == '\t') {
        Word("tab");
        return;
    }
    if (after_word_)
        body_ += ' ';
    after_word_ = false;
    Escape(body_, c);
}

// In UTF-16, each part with a sign for those who know no numbers.
void Writer::Number(std::string_view letter) {
    for (const char16_t part : Utf16(letter)) {
        Word("u", static_cast<int16_t>(part));
        body_ += '?';
    }
    after_word_ = false;
}

void Writer::Paragraph(const ParagraphFormat& format) {
    Word("pard");
    constexpr std::string_view alignments[] = {"ql", "qr", "qc", "qj"};
    static_assert(std::size(alignments) == ParagraphFormat::justified - ParagraphFormat::left + 1);
    Word(alignments[format.alignment - ParagraphFormat::left]);
    if (format.line_spacing != ParagraphFormat::automatic_spacing)
        Word("sl", format.line_spacing);
    TabStop::Kind kind = TabStop::left;
    for (const TabStop& tab : format.tabs) {
        constexpr std::string_view kinds[] = {"tql", "tqc", "tqr", "tqdec"};
        static_assert(std::size(kinds) == TabStop::bar);
        // To some readers a kind holds for one stop, to this one for all that follow.
        if (tab.kind != TabStop::bar && (tab.kind != TabStop::left || kind != TabStop::left))
            Word(kinds[tab.kind]);
        Word(tab.kind == TabStop::bar ? "tb" : "tx", tab.place);
        kind = tab.kind;
    }
}

void Writer::Format(const TextFormat& format) {
    Word("plain");
    Word("f", NumberIn(fonts_, FontOf(format)));
    Word("fs", format.size);
    if (std::exchange(tracking_, format.tracking) != format.tracking)
        Word("track", format.tracking);
    if (format.bold)
        Word("b");
    if (format.italic)
        Word("i");
    if (format.underline)
        Word("ul");
    if (format.strike_through)
        Word("strike");
    if (format.script != TextFormat::on_line)
        Word(format.script == TextFormat::raised ? "super" : "sub");
    if (!format.automatic_colour)
        Word("cf", NumberIn(colours_, format.colour) + 1);
}

std::string Writer::Head() const {
    std::string head = "{\\rtf1\\ansi\\ansicpg65001\\deff0{\\fonttbl";
    for (size_t i = 0; i < fonts_.size(); i++) {
        const Font& font = fonts_[i];
        head += "{\\f" + std::to_string(i) + FamilyWord(font.pitch_and_family) + "\\fcharset" +
                std::to_string(font.character_set) + "\\fprq" +
                std::to_string(font.pitch_and_family & 3) + ' ';
        for (const char c : font.face)
            Escape(head, c);
        head += ";}";
    }
    head += '}';
    if (colours_.empty())
        return head;
    head += "{\\colortbl ;";
    for (const Colour colour : colours_)
        head += "\\red" + std::to_string(Red(colour)) + "\\green" + std::to_string(Green(colour)) +
                "\\blue" + std::to_string(Blue(colour)) + ';';
    return head + '}';
}

std::string Writer::Write(const RichText& text) {
    Paragraph(text.paragraphs().front());
    size_t at = 0;
    size_t paragraph = 0;
    for (const RichText::Run& run : text.runs()) {
        Format(run.format);
        for (const size_t end = at + run.length; at < end && at < text.size(); at++) {
            if (for_others_ && static_cast<unsigned char>(text.all()[at]) > 127) {
                const size_t length = CharacterLength(text.all(), at);
                Number(text.all().substr(at, length));
                at += length - 1;
                continue;
            }
            if (text.all()[at] != '\n') {
                Text(text.all()[at]);
                continue;
            }
            Word("par");
            Paragraph(text.paragraphs()[++paragraph]);
        }
    }
    return Head() + body_ + '}';
}

} // namespace

std::string WriteRtf(const RichText& text, bool for_others) {
    return Writer(for_others).Write(text);
}

} // namespace platform
