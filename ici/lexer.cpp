#include "ici/lexer.h"

#include "ici/numbers.h"

#include <array>

namespace ici {

namespace {

constexpr std::array<uint8_t, 256> make_classes() {
    std::array<uint8_t, 256> classes{};
    for (int c = 0; c < 256; c++)
        if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_')
            classes[size_t(c)] = 1;
        else if (c >= '0' && c <= '9')
            classes[size_t(c)] = 2;
    return classes;
}
constexpr auto Classes = make_classes();
bool is_letter(int c) {
    return c >= 0 && Classes[size_t(c)] == 1;
}
bool is_digit(int c) {
    return c >= 0 && Classes[size_t(c)] == 2;
}
bool is_word(int c) {
    return c >= 0 && Classes[size_t(c)] != 0;
}

} // namespace

Lexer::Lexer(Core& core, File& file) : core_(core), file_(file) {}

Keyword Lexer::keyword() const {
    if (token != Token::Name || !name->has(Object::Keyword))
        return Keyword::None;
    for (uint8_t i = 1; i < uint8_t(Keyword::Count); i++)
        if (core_.keywords[i] == name)
            return Keyword(i);
    return Keyword::None;
}

void Lexer::error(const char* message) {
    token = Token::Error;
    text = message;
}

// The line that was read to its end is the one to look at.
void Lexer::line_end_in(const char* message) {
    unget('\n');
    error(message);
}

// Each of CR, LF and CR LF ends one line and comes as LF.
int Lexer::get_line_end(int c) {
    if (c == '\n' && after_return_) [[unlikely]] {
        file_.set_line(file_.line() - 1);
        c = file_.get();
    }
    after_return_ = false;
    if (c == '\r') [[unlikely]] {
        after_return_ = true;
        file_.set_line(file_.line() + 1);
        c = '\n';
    }
    line_start_ = c == '\n';
    return c;
}

void Lexer::unget(int c) {
    if (c < 0)
        return;
    if (c == '\n' && after_return_) {
        after_return_ = false;
        file_.set_line(file_.line() - 1);
        file_.unget('\r');
    } else {
        file_.unget(c);
    }
    line_start_ = false;
}

bool Lexer::follows(char wanted) {
    int c = get();
    if (c == wanted)
        return true;
    unget(c);
    return false;
}

void Lexer::read() {
    int c;
    for (;;) {
        bool line_start = line_start_;
        c = get();
        if (c == ' ' || c == '\t' || c == '\n')
            continue;
        if (c == '#' && line_start) {
            do
                c = get();
            while (c != '\n' && c >= 0);
            continue;
        }
        if (c != '/')
            break;
        if (!follows('*'))
            break;
        for (int before = 0; (c = get()) >= 0 && !(before == '*' && c == '/');)
            before = c;
    }
    if (is_word(c))
        return read_word(c);
    if (c < 0) {
        token = Token::End;
        return;
    }
    if (c == '.') {
        int after = get();
        unget(after);
        if (is_digit(after))
            return read_word(c);
        token = Token::Dot;
        return;
    }
    if (c == '"' || c == '\'')
        return read_text(char(c));
    if (c == '#')
        return read_regexp();
    read_operator(c);
}

// A word is a number when all of it reads as one, else a name: 1e5, 0x1F, .5 and 1abc are words.
void Lexer::read_word(int c) {
    enum {
        Word,
        Digits,
        Fraction,
        Exponent
    } state = c == '.'       ? Fraction
              : is_letter(c) ? Word
                             : Digits;
    bool begins_with_letter = state == Word;
    char short_word[64]; // most are
    size_t length = 0;
    text.clear();
    for (;;) {
        if (length == sizeof short_word) {
            text.append(short_word, length);
            length = 0;
        }
        short_word[length++] = char(c);
        c = get();
        if (is_letter(c))
            state =
                (state == Digits || state == Fraction) && (c == 'e' || c == 'E') ? Exponent : Word;
        else if (is_digit(c))
            state = state == Exponent ? Word : state;
        else if (c == '.' && state == Digits)
            state = Fraction;
        else if ((c == '+' || c == '-') && state == Exponent)
            state = Word;
        else
            break;
    }
    unget(c);
    std::string_view word(short_word, length);
    if (!text.empty()) {
        text.append(word);
        word = text;
    }
    if (!begins_with_letter) {
        if (whole_integer(word, integer)) {
            token = Token::Integer;
            return;
        }
        if (whole_real(word, real)) {
            token = Token::Real;
            return;
        }
    }
    token = Token::Name;
    name = core_.heap.intern(core_.heap.string(word));
    if (name->has(Object::Operator)) [[unlikely]]
        for (uint8_t i = 0; i < std::size(core_.operator_words); i++)
            if (core_.operator_words[i] == name)
                binary(uint8_t(follows('=') ? op::InTo + i : op::In + i));
}

void Lexer::read_text(char quote) {
    text.clear();
    for (int c = get(); c != quote && c >= 0; c = get()) {
        if (c == '\n')
            return line_end_in("newline in ' ' or \"...\"");
        if (c != '\\')
            text += char(c);
        else if (!read_escape())
            return error("unknown \\ escape");
    }
    token = Token::String;
    if (quote == '"')
        return;
    if (text.size() > 1)
        return error("too many chars in ' ' sequence");
    token = Token::Integer;
    integer = text.empty() ? 0 : uint8_t(text[0]);
}

bool Lexer::read_escape() {
    constexpr std::string_view letters = "abefnrtv", codes = "\a\b\x1B\f\n\r\t\v";
    int c = get();
    if (c == '\n')
        return true;
    if (c == '"' || c == '\'' || c == '?' || c == '\\') {
        text += char(c);
        return true;
    }
    if (c == 'c') {
        if (c = get(); c >= 0)
            text += char(c & 0x1F);
        return c >= 0;
    }
    unsigned value = 0;
    if (c == 'x') {
        for (c = get(); hex_digit(c) >= 0; c = get())
            value = value * 16 + unsigned(hex_digit(c));
    } else if (c >= '0' && c <= '7') {
        for (int i = 0; i < 3 && c >= '0' && c <= '7'; i++, c = get())
            value = value * 8 + unsigned(c - '0');
    } else {
        size_t at = c < 0 ? letters.npos : letters.find(char(c));
        if (at == letters.npos)
            return false;
        text += codes[at];
        return true;
    }
    unget(c);
    text += char(value & 0xFF);
    return true;
}

void Lexer::read_regexp() {
    text.clear();
    for (int c = get(); c != '#' && c >= 0; c = get()) {
        if (c == '\n')
            return line_end_in("newline in #...#");
        text += char(c);
    }
    token = Token::Regexp;
}

void Lexer::read_operator(int c) {
    switch (c) {
    case ';':
        token = Token::Semicolon;
        return;
    case '(':
        token = Token::OpenRound;
        return;
    case ')':
        token = Token::CloseRound;
        return;
    case '{':
        token = Token::OpenCurly;
        return;
    case '}':
        token = Token::CloseCurly;
        return;
    case '[':
        token = Token::OpenSquare;
        return;
    case ']':
        token = Token::CloseSquare;
        return;
    case '$':
        token = Token::Dollar;
        return;
    case '@':
        token = Token::At;
        return;
    case ',':
        return binary(op::Comma);
    case '?':
        return binary(op::Question);
    case ':':
        if (core_.options.compositing && follows('='))
            return binary(op::RoverTo);
        return binary(op::Colon);
    case '!':
        if (follows('='))
            return binary(op::NotEqual);
        if (follows('~'))
            return binary(op::NoMatch);
        token = Token::Not;
        return;
    case '+':
        if (follows('+')) {
            token = Token::Increment;
            return;
        }
        return binary(follows('=') ? op::AddTo : op::Add);
    case '-':
        if (follows('-')) {
            token = Token::Decrement;
            return;
        }
        if (follows('>')) {
            token = Token::Arrow;
            return;
        }
        return binary(follows('=') ? op::SubtractTo : op::Subtract);
    case '*':
        return binary(follows('=') ? op::MultiplyTo : op::Multiply);
    case '/':
        return binary(follows('=') ? op::DivideTo : op::Divide);
    case '%':
        return binary(follows('=') ? op::ModuloTo : op::Modulo);
    case '=':
        return binary(follows('=') ? op::Equal : op::Assign);
    case '^':
        return binary(follows('=') ? op::BitXorTo : op::BitXor);
    case '&':
        if (follows('&'))
            return binary(op::And);
        return binary(follows('=') ? op::BitAndTo : op::BitAnd);
    case '|':
        if (follows('|'))
            return binary(op::Or);
        return binary(follows('=') ? op::BitOrTo : op::BitOr);
    case '>':
        if (follows('>'))
            return binary(follows('=') ? op::ShiftRightTo : op::ShiftRight);
        return binary(follows('=') ? op::GreaterEqual : op::Greater);
    case '<':
        if (follows('<'))
            return binary(follows('=') ? op::ShiftLeftTo : op::ShiftLeft);
        if (follows('='))
            return binary(follows('>') ? op::Swap : op::LessEqual);
        return binary(op::Less);
    case '~':
        if (!follows('~'))
            return binary(op::Match);
        if (follows('='))
            return binary(op::MatchTo);
        return binary(follows('~') ? op::MatchTexts : op::MatchText);
    default:
        return error("lexical error");
    }
}

} // namespace ici
