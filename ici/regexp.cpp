#include "ici/regexp.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <string>

namespace ici {

struct Pattern {
    std::string text; // in PCRE2's syntax: equal texts are equal expressions
    pcre2_code* code;
    pcre2_match_data* data;
    pcre2_match_context* context;
    bool looks_back; // at what stands in front of the place to begin at
};

namespace {

// Rewrites the core syntax for PCRE2 while it checks the rules that PCRE2 doesn't have.
class Translator {
public:
    explicit Translator(std::string_view pattern) : pattern_(pattern) {}

    std::string run() {
        alternation(false);
        if (at_ < pattern_.size())
            throw Error(pattern_[at_] == ')' ? "unmatched ()" : "junk on end");
        if (size_ + 4 >= 32767)
            throw Error("regexp too big");
        return std::move(out_);
    }

private:
    struct Item {
        bool has_width; // never matches the empty text
        bool simple;    // matches exactly one character
    };
    static constexpr size_t Node = 3;

    bool more() const { return at_ < pattern_.size(); }
    static bool is_repeat(char c) { return c == '*' || c == '+' || c == '?'; }

    bool alternation(bool group) {
        bool has_width = true;
        for (;;) {
            has_width &= branch();
            if (!more() || pattern_[at_] != '|')
                break;
            out_ += '|';
            at_++;
        }
        if (group) {
            if (!more() || pattern_[at_] != ')')
                throw Error("unmatched ()");
            at_++;
        }
        return has_width;
    }

    bool branch() {
        bool has_width = false;
        size_ += Node;
        while (more() && pattern_[at_] != '|' && pattern_[at_] != ')')
            has_width |= piece();
        return has_width;
    }

    bool piece() {
        size_t start = out_.size();
        Item item = atom();
        if (!more() || !is_repeat(pattern_[at_]))
            return item.has_width;
        char repeat = pattern_[at_++];
        if (!item.has_width && repeat != '?')
            throw Error("*+ operand could be empty");
        if (more() && is_repeat(pattern_[at_]))
            throw Error("nested *?+");
        size_ += item.simple && repeat != '?' ? Node : 3 * Node;
        if (!item.has_width) { // an anchor, which PCRE2 doesn't repeat by itself
            out_.insert(start, "(?:");
            out_ += ')';
        }
        out_ += repeat;
        return item.has_width && repeat == '+';
    }

    Item atom() {
        char c = pattern_[at_++];
        switch (c) {
        case '^':
            size_ += Node;
            out_ += '^';
            return {false, false};
        case '$':
            size_ += Node;
            out_ += '$';
            return {false, false};
        case '.':
            size_ += Node;
            out_ += '.';
            return {true, true};
        case '[':
            return set();
        case '(': {
            if (++groups_ > 9)
                throw Error("too many ()");
            size_ += 2 * Node;
            out_ += '(';
            bool has_width = alternation(true);
            out_ += ')';
            return {has_width, false};
        }
        case '*':
        case '+':
        case '?':
            throw Error("?+* follows nothing");
        case '\\':
            if (!more())
                throw Error("trailing \\");
            size_ += Node + 2;
            literal(pattern_[at_++]);
            return {true, true};
        default:
            break;
        }
        at_--;
        size_t end = std::min(pattern_.find_first_of("^$.[()|?+*\\", at_), pattern_.size());
        if (end - at_ > 1 && end < pattern_.size() && is_repeat(pattern_[end]))
            end--; // the last character is repeated alone
        size_t length = end - at_;
        size_ += Node + length + 1;
        while (at_ < end)
            literal(pattern_[at_++]);
        return {true, length == 1};
    }

    Item set() {
        out_ += '[';
        if (more() && pattern_[at_] == '^') {
            out_ += '^';
            at_++;
        }
        size_ += Node + 1;
        bool first = true;
        for (; first || (more() && pattern_[at_] != ']'); first = false) {
            if (!more())
                throw Error("unmatched []");
            unsigned char from = uint8_t(pattern_[at_++]), to = from;
            bool range =
                at_ + 1 < pattern_.size() && pattern_[at_] == '-' && pattern_[at_ + 1] != ']';
            if (range) {
                to = uint8_t(pattern_[at_ + 1]);
                at_ += 2;
                if (to < from)
                    throw Error("invalid [] range");
            }
            size_ += size_t(to - from) + 1;
            literal(char(from));
            if (range) {
                out_ += '-';
                literal(char(to));
            }
        }
        if (!more())
            throw Error("unmatched []");
        at_++;
        out_ += ']';
        return {true, true};
    }

    void literal(char c) {
        constexpr char digits[] = "0123456789abcdef";
        bool plain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
        if (plain || c == ' ' || c == '_') {
            out_ += c;
        } else {
            out_ += "\\x";
            out_ += digits[uint8_t(c) >> 4];
            out_ += digits[uint8_t(c) & 15];
        }
    }

    std::string_view pattern_;
    std::string out_;
    size_t at_ = 0;
    size_t size_ = 0; // that the expression would take as a program of nodes
    int groups_ = 0;
};

[[noreturn]] void refuse(const std::string& message, std::string_view pattern) {
    throw Error(message + " in regular expression \"" + std::string(pattern) + "\"");
}

} // namespace

RegexpObject* compile_regexp(Core& core, std::string_view pattern) {
    bool whole_syntax = core.options.dialect == Dialect::Album;
    auto compiled = std::make_unique<Pattern>();
    compiled->looks_back = whole_syntax;
    if (whole_syntax) {
        compiled->text = pattern;
    } else {
        try {
            compiled->text = Translator(pattern.substr(0, pattern.find('\0'))).run();
        } catch (const Error& error) {
            refuse(error.text, pattern);
        }
    }
    int error = 0;
    size_t offset = 0;
    uint32_t options = PCRE2_DOLLAR_ENDONLY | PCRE2_DOTALL | PCRE2_NEVER_UTF;
    compiled->code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(compiled->text.data()),
                                   compiled->text.size(), options, &error, &offset, nullptr);
    if (!compiled->code) {
        char message[160] = "";
        pcre2_get_error_message(error, reinterpret_cast<PCRE2_UCHAR*>(message), sizeof message);
        refuse(message, pattern);
    }
    compiled->data = pcre2_match_data_create_from_pattern(compiled->code, nullptr);
    compiled->context = pcre2_match_context_create(nullptr);
    // An expression that tries too many ways ends in an error, not in a program that stands still.
    pcre2_set_match_limit(compiled->context, 5'000'000);
    pcre2_set_heap_limit(compiled->context, 64 * 1024);
    auto* regexp = core.heap.make<RegexpObject>(Kind::Regexp);
    regexp->pattern = compiled.release();
    return static_cast<RegexpObject*>(core.heap.atom(regexp));
}

bool match(const RegexpObject* regexp, std::string_view text, size_t from, Match& match) {
    const Pattern& pattern = *regexp->pattern;
    text = text.substr(0, text.find('\0', from));
    size_t start = pattern.looks_back ? 0 : from;
    int count = pcre2_match(pattern.code, reinterpret_cast<PCRE2_SPTR>(text.data()) + start,
                            text.size() - start, from - start, 0, pattern.data, pattern.context);
    if (count == PCRE2_ERROR_NOMATCH)
        return false;
    if (count < 0)
        throw Error("regular expression takes too long");
    const size_t* places = pcre2_get_ovector_pointer(pattern.data);
    for (int i = 0; i < 10; i++) {
        bool took_part = i < count && places[2 * i] != PCRE2_UNSET;
        match.groups[i] =
            took_part ? Span{int(start + places[2 * i]), int(start + places[2 * i + 1])} : Span{};
    }
    return true;
}

uint32_t pattern_hash(const Pattern& pattern) {
    return hash_bytes(pattern.text.data(), pattern.text.size());
}
bool same_pattern(const Pattern& a, const Pattern& b) {
    return a.text == b.text;
}

void delete_pattern(Pattern* pattern) {
    if (!pattern)
        return;
    pcre2_match_context_free(pattern->context);
    pcre2_match_data_free(pattern->data);
    pcre2_code_free(pattern->code);
    delete pattern;
}

} // namespace ici
