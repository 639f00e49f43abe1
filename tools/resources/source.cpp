#include "tools/resources/source.h"

#include <charconv>

#include "platform/base/text.h"

namespace resources {
namespace {

bool IsWordCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
           c == '+' || c == '-';
}

class Lexer {
public:
    Lexer(const std::string& name, std::string_view rest) : name_(name), rest_(rest) {}

    std::vector<Token> Tokens() {
        while (!rest_.empty()) {
            char c = rest_.front();
            if (c == '\n') {
                Add({Token::line_end, {}, 0, line_++});
                rest_.remove_prefix(1);
            } else if (c == ' ' || c == '\t' || c == '\r') {
                rest_.remove_prefix(1);
            } else if (c == '#') {
                rest_.remove_prefix(std::min(rest_.find('\n'), rest_.size()));
            } else if (c == '{' || c == '}' || c == '=') {
                Add({c == '{'   ? Token::open
                     : c == '}' ? Token::close
                                : Token::equals,
                     {},
                     0,
                     line_});
                rest_.remove_prefix(1);
            } else if (c == '"') {
                Text();
            } else {
                Word();
            }
        }
        Add({Token::line_end, {}, 0, line_});
        Add({Token::end, {}, 0, line_});
        return std::move(tokens_);
    }

private:
    [[noreturn]] void Fail(const std::string& message) const {
        throw SourceError(name_ + ":" + std::to_string(line_) + ": " + message);
    }

    void Add(Token token) { tokens_.push_back(std::move(token)); }

    void Word() {
        size_t length = 0;
        while (length < rest_.size() && IsWordCharacter(rest_[length]))
            ++length;
        if (length == 0) {
            Fail("Unexpected character \"" + std::string(platform::FirstCharacters(rest_, 1)) +
                 "\"");
        }
        std::string word(rest_.substr(0, length));
        rest_.remove_prefix(length);
        bool negative = word[0] == '-';
        bool hex = word.starts_with("0x");
        const char* end = word.data() + word.size();
        int64_t amount = 0;
        auto read = std::from_chars(word.data() + (hex ? 2 : 0), end, amount, hex ? 16 : 10);
        if (read.ec == std::errc() && read.ptr == end) {
            Add({Token::number, {}, amount, line_});
        } else if (negative || (word[0] >= '0' && word[0] <= '9')) {
            Fail("Not a number: " + word);
        } else {
            Add({Token::word, std::move(word), 0, line_});
        }
    }

    void Text() {
        std::string text;
        size_t i = 1;
        for (; i < rest_.size() && rest_[i] != '"' && rest_[i] != '\n'; ++i)
            text += rest_[i] == '\\' && i + 1 < rest_.size() ? Escape(rest_[++i]) : rest_[i];
        if (i == rest_.size() || rest_[i] == '\n')
            Fail("The text has no closing quote");
        rest_.remove_prefix(i + 1);
        if (!platform::IsValidUtf8(text))
            Fail("The text is not valid UTF-8");
        size_t before = tokens_.size();
        while (before > 0 && tokens_[before - 1].kind == Token::line_end)
            --before;
        if (before > 0 && tokens_[before - 1].kind == Token::text && before < tokens_.size()) {
            tokens_.resize(before);
            tokens_.back().value += text;
        } else {
            Add({Token::text, std::move(text), 0, line_});
        }
    }

    char Escape(char c) const {
        switch (c) {
        case 'n':
            return '\n';
        case 'r':
            return '\r';
        case 't':
            return '\t';
        case '"':
        case '\\':
            return c;
        default:
            Fail(std::string("Unknown escape \\") + c);
        }
    }

    const std::string& name_;
    std::string_view rest_;
    std::vector<Token> tokens_;
    int line_ = 1;
};

} // namespace

Source::Source(std::string name, std::string_view contents)
    : name_(std::move(name)), tokens_(Lexer(name_, contents).Tokens()) {}

Token Source::Next() {
    const Token& token = tokens_[at_];
    line_ = token.line;
    at_ += token.kind == Token::end ? 0 : 1;
    return token;
}

bool Source::Take(Token::Kind kind) {
    bool matches = Peek().kind == kind;
    if (matches)
        Next();
    return matches;
}

Token Source::Expect(Token::Kind kind, const char* what) {
    line_ = Peek().line;
    if (Peek().kind != kind)
        Fail(std::string("Expected ") + what);
    return Next();
}

void Source::SkipLineEnds() {
    while (Take(Token::line_end)) {
    }
}

void Source::Fail(const std::string& message) const {
    throw SourceError(name_ + ":" + std::to_string(line_) + ": " + message);
}

} // namespace resources
