#include "albumist/LustraEffects/Lfx/xml.h"

#include <algorithm>
#include <cmath>
#include <expat.h>
#include <limits>

#include "albumist/LustraEffects/Lfx/error_state.h"
#include "platform/base/number.h"
#include "platform/base/text.h"

#if XML_MAJOR_VERSION == 2 && XML_MINOR_VERSION < 9
#define XML_GetCurrentLineNumber64 XML_GetCurrentLineNumber // Later versions warn about this name.
#endif

namespace {

constexpr size_t longest_piece = 255;
// Room for hundreds of layers. The parser looks at an unfinished tag again with every piece, so
// without a limit one endless tag would keep it busy for hours.
constexpr size_t most_xml_bytes = 1 << 20;

struct ValueReader {
    const LFX_Attribute& attribute;
    const std::string& text;

    long long Integer() const { return platform::ReadInteger(text).value_or(0); }

    void operator()(double* member) const {
        const double value = platform::ReadNumber(text).value_or(0);
        *member = std::isfinite(value) ? value : 0;
    }
    void operator()(int* member) const {
        using Limits = std::numeric_limits<int>;
        const auto words = attribute.words;
        const auto word = std::ranges::find_if(
            words, [&](std::string_view known) { return platform::EqualNoCase(known, text); });
        if (words.empty())
            *member = int(std::clamp<long long>(Integer(), Limits::min(), Limits::max()));
        else
            *member = word == words.end() ? 0 : int(word - words.begin());
    }
    void operator()(bool* member) const { *member = Integer() != 0; }
    void operator()(uint32_t* member) const { *member = static_cast<uint32_t>(Integer()); }
    void operator()(std::string* member) const { *member = text; }
};

std::string EscapeXml(std::string_view text) {
    std::string escaped;
    for (const char character : platform::SoundText(std::string(text))) {
        if (character == '&')
            escaped += "&amp;";
        else if (character == '<')
            escaped += "&lt;";
        else if (character == '>')
            escaped += "&gt;";
        else if (character == '"')
            escaped += "&quot;";
        else if (character == '\t' || character == '\n' || character == '\r')
            escaped += "&#" + std::to_string(character) + ";";
        else if (static_cast<unsigned char>(character) >= ' ') // XML has no other controls.
            escaped += character;
    }
    return escaped;
}

struct ValueWriter {
    const LFX_Attribute& attribute;

    std::string operator()(const double* member) const {
        if (attribute.notation == LFX_Notation::six_digits)
            return platform::NumberG(*member);
        return platform::NumberF(*member, attribute.notation == LFX_Notation::one_decimal ? 1 : 3);
    }
    std::string operator()(const int* member) const {
        const auto words = attribute.words;
        if (words.empty())
            return std::to_string(*member);
        return std::string(words[*member >= 0 && *member < std::ssize(words) ? *member : 0]);
    }
    std::string operator()(const bool* member) const { return *member ? "1" : "0"; }
    std::string operator()(const uint32_t* member) const {
        return std::to_string(*member) + (attribute.notation == LFX_Notation::with_l ? "l" : "");
    }
    std::string operator()(const std::string* member) const { return EscapeXml(*member); }
};

std::string StartOfTag(const LFX_Element& element) {
    std::string tag = "<" + std::string(element.name);
    for (const LFX_Attribute& attribute : element.attributes)
        tag += " " + std::string(attribute.name) + "=\"" +
               std::visit(ValueWriter{attribute}, attribute.member) + "\"";
    return tag;
}

} // namespace

LFX_LineSource::LFX_LineSource(std::span<const std::string> lines) {
    for (const std::string& line : lines)
        lines_.push_back(platform::SoundText(line));
}

LFX_LineSource LFX_LineSource::FromText(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        const size_t length = std::min(text.find('\n'), text.size() - 1) + 1;
        lines.emplace_back(text.substr(0, length));
        text.remove_prefix(length);
    }
    return LFX_LineSource(lines);
}

std::string_view LFX_LineSource::ReadLine() {
    if (AtEnd())
        return {};
    const std::string_view piece = std::string_view(lines_[line_]).substr(column_, longest_piece);
    column_ += piece.size();
    if (column_ == lines_[line_].size()) {
        line_++;
        column_ = 0;
    }
    return piece;
}

bool LFX_LineSource::ReadChar(char& character) {
    for (; !AtEnd(); line_++, column_ = 0)
        if (column_ < lines_[line_].size()) {
            character = lines_[line_][column_++];
            return true;
        }
    return false;
}

void LFX_XmlReader::FreeParser::operator()(XML_ParserStruct* parser) const {
    XML_ParserFree(parser);
}

// The lines are UTF-8 by now, whatever the file says of itself.
LFX_XmlReader::LFX_XmlReader(LFX_LineSource source)
    : source_(std::move(source)), parser_(XML_ParserCreate("UTF-8")) {
    XML_SetUserData(parser_.get(), this);
    XML_SetElementHandler(parser_.get(), OnStart, OnEnd);
#ifdef LFX_EXPAT_DEFERS
    XML_SetReparseDeferralEnabled(parser_.get(), XML_FALSE);
#endif
}

void LFX_XmlReader::OnStart(void* user, const char* name, const char** attributes) {
    auto& reader = *static_cast<LFX_XmlReader*>(user);
    reader.name_ = name;
    reader.attributes_.clear();
    for (; *attributes; attributes += 2)
        reader.attributes_.emplace_back(attributes[0], attributes[1]);
    reader.tag_depth_ = ++reader.depth_;
}

void LFX_XmlReader::OnEnd(void* user, const char*) {
    static_cast<LFX_XmlReader*>(user)->depth_--;
}

bool LFX_XmlReader::NextIn(int depth) {
    name_.clear();
    attributes_.clear();
    if (ended_ || failed_ || depth_ < depth)
        return false;
    const std::string_view piece = source_.ReadLine();
    const bool root_has_ended = depth_ == 0 && tag_depth_ > 0;
    ended_ = source_.AtEnd() || (piece.empty() && root_has_ended);
    bytes_fed_ += piece.size();
    if (bytes_fed_ > most_xml_bytes)
        Fail("file too long");
    else if (XML_Parse(parser_.get(), piece.data(), int(piece.size()), ended_) == XML_STATUS_ERROR)
        Fail(XML_ErrorString(XML_GetErrorCode(parser_.get())));
    return !failed_;
}

void LFX_XmlReader::Fail(std::string_view reason) {
    failed_ = true;
    const std::string line = std::to_string(XML_GetCurrentLineNumber64(parser_.get()));
    LFX_Errors().Set(LFX_error_parsing, std::string(reason) + " at line " + line);
}

bool LFX_XmlReader::Is(std::string_view name) const {
    return platform::EqualNoCase(name_, name);
}

bool LFX_XmlReader::Has(std::string_view attribute) const {
    return std::ranges::any_of(attributes_, [&](const auto& pair) {
        return platform::EqualNoCase(pair.first, attribute);
    });
}

bool LFX_XmlReader::Read(const LFX_Element& element) const {
    if (!Is(element.name))
        return false;
    for (const auto& [name, text] : attributes_)
        for (const LFX_Attribute& attribute : element.attributes)
            if (platform::EqualNoCase(attribute.name, name))
                std::visit(ValueReader{attribute, text}, attribute.member);
    return true;
}

bool LFX_XmlReader::ReadEffect(std::string_view effect, std::vector<std::string_view> required,
                               const std::function<void()>& read_child) {
    bool in_effect = false;
    for (const int depth = tag_depth_; NextIn(depth);) {
        in_effect |= Is(effect) && tag_depth_ == depth + 1;
        if (in_effect) {
            std::erase_if(required, [&](std::string_view name) { return Is(name); });
            read_child();
        }
    }
    return in_effect && required.empty() && !failed_;
}

void LFX_XmlWriter::Open(const LFX_Element& element) {
    Line(StartOfTag(element) + ">");
    open_.push_back(element.name);
    indent_++;
}

void LFX_XmlWriter::OpenParameters(int index, std::string effect, std::string type) {
    Open({"effectparams", {{"index", &index}, {"effect", &effect}, {"type", &type}}});
}

void LFX_XmlWriter::Close(int elements) {
    for (; elements > 0; elements--) {
        indent_--;
        Line("</" + std::string(open_.back()) + ">");
        open_.pop_back();
    }
}

void LFX_XmlWriter::Empty(const LFX_Element& element, std::string_view end) {
    Line(StartOfTag(element).append(end));
}

void LFX_XmlWriter::Line(std::string_view line) {
    text_.append(2 * indent_, ' ').append(line) += '\n';
}
