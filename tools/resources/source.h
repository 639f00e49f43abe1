// A resource source as words, numbers and texts, one line after the other. A line that begins with
// a text continues the one above it, and neighbouring texts are one text.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace resources {

// Its text begins with the file and the line: "dialogs.txt:12: Unknown name left_margn".
struct SourceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Token {
    enum Kind { word, number, text, open, close, equals, line_end, end } kind = end;
    std::string value; // Of a word or text.
    int64_t amount = 0;
    int line = 0;
};

class Source {
public:
    Source(std::string name, std::string_view contents);

    const std::string& name() const { return name_; }
    const Token& Peek() const { return tokens_[at_]; }
    Token Next();

    bool Take(Token::Kind kind); // Skips the next token when it is of this kind.
    Token Expect(Token::Kind kind, const char* what);
    void SkipLineEnds();
    [[noreturn]] void
    Fail(const std::string& message) const; // At the line of the last token taken.

private:
    std::string name_;
    std::vector<Token> tokens_;
    size_t at_ = 0;
    int line_ = 1;
};

} // namespace resources
