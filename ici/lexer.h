// Turns characters into tokens. It takes them one at a time from a File and never looks further
// than a token needs, because a statement runs before what follows it is read.
#pragma once

#include "ici/core.h"

#include <string>

namespace ici {

// Operators with two operands, numbered as in the language's table.
namespace op {
enum : uint8_t {
    Multiply = 1,
    Divide,
    Modulo,
    Add,
    Subtract,
    ShiftRight,
    ShiftLeft,
    In,
    Rin,
    Out,
    Rout,
    Atop,
    Ratop,
    Xor,
    Over,
    Rover,
    Plusw,
    Plusc,
    Less,
    Greater,
    LessEqual,
    GreaterEqual,
    Equal,
    NotEqual,
    Match,
    NoMatch,
    MatchText,
    MatchTexts,
    BitAnd,
    BitXor,
    BitOr,
    And,
    Or,
    Colon,
    Question,
    Assign,
    AddTo,
    SubtractTo,
    MultiplyTo,
    DivideTo,
    ModuloTo,
    ShiftRightTo,
    ShiftLeftTo,
    BitAndTo,
    BitXorTo,
    BitOrTo,
    MatchTo,
    Swap,
    InTo,
    RinTo,
    OutTo,
    RoutTo,
    AtopTo,
    RatopTo,
    XorTo,
    OverTo,
    RoverTo,
    PluswTo,
    PluscTo,
    Comma
};
}
static_assert(op::BitOr == uint8_t(Operator::BitOr)); // the part that clients know

struct BinaryOperator {
    const char* text;
    uint8_t precedence; // lower binds tighter
    uint8_t plain = 0;  // what an assignment form applies: + for +=
};
constexpr BinaryOperator BinaryOperators[] = {
    {"binary operator", 0},
    {"*", 0},
    {"/", 0},
    {"%", 0},
    {"+", 1},
    {"-", 1},
    {">>", 2},
    {"<<", 2},
    {"in", 3},
    {"rin", 3},
    {"out", 3},
    {"rout", 3},
    {"atop", 3},
    {"ratop", 3},
    {"xor", 3},
    {"over", 4},
    {"rover", 4},
    {"plusw", 4},
    {"plusc", 4},
    {"<", 5},
    {">", 5},
    {"<=", 5},
    {">=", 5},
    {"==", 6},
    {"!=", 6},
    {"~", 6},
    {"!~", 6},
    {"~~", 6},
    {"~~~", 6},
    {"&", 7},
    {"^", 8},
    {"|", 9},
    {"&&", 10},
    {"||", 11},
    {":", 12},
    {"?", 13},
    {"=", 14},
    {"+=", 14, op::Add},
    {"-=", 14, op::Subtract},
    {"*=", 14, op::Multiply},
    {"/=", 14, op::Divide},
    {"%=", 14, op::Modulo},
    {">>=", 14, op::ShiftRight},
    {"<<=", 14, op::ShiftLeft},
    {"&=", 14, op::BitAnd},
    {"^=", 14, op::BitXor},
    {"|=", 14, op::BitOr},
    {"~~=", 14, op::MatchText},
    {"binary operator", 14},
    {"in=", 14, op::In},
    {"rin=", 14, op::Rin},
    {"out=", 14, op::Out},
    {"rout=", 14, op::Rout},
    {"atop=", 14, op::Atop},
    {"ratop=", 14, op::Ratop},
    {"xor=", 14, op::Xor},
    {"over=", 14, op::Over},
    {"rover=", 14, op::Rover},
    {"plusw=", 14, op::Plusw},
    {"plusc=", 14, op::Plusc},
    {",", 15},
};
static_assert(std::size(BinaryOperators) == op::Comma + 1);

// The operator that an assignment form applies; others stand for themselves.
constexpr uint8_t plain_operator(uint8_t op) {
    return BinaryOperators[op].plain ? BinaryOperators[op].plain : op;
}

enum class Token : uint8_t {
    End,
    Error,
    Name,
    Integer,
    Real,
    String,
    Regexp,
    Binary,
    Semicolon,
    OpenRound,
    CloseRound,
    OpenCurly,
    CloseCurly,
    OpenSquare,
    CloseSquare,
    Dot,
    Arrow,
    Not,
    Increment,
    Decrement,
    Dollar,
    At,
};

// Words with a meaning of their own in some places; names everywhere else.
enum class Keyword : uint8_t {
    None,
    Array,
    Set,
    Struct,
    Func,
    Null,
    In,
    OnError,
    Else,
    Auto,
    Break,
    Case,
    Continue,
    Default,
    Do,
    Extern,
    For,
    ForAll,
    If,
    Return,
    Static,
    Switch,
    While,
    Try,
    Count
};

class Lexer {
public:
    Lexer(Core& core, File& file);

    void next() { // reads a token, or takes back the one put back
        if (put_back_)
            put_back_ = false;
        else
            read();
    }
    void put_back() { put_back_ = true; }

    bool is(Token wanted) const { return token == wanted; }
    bool is_operator(uint8_t wanted) const { return token == Token::Binary && op == wanted; }
    Keyword keyword() const;

    Token token = Token::End;
    uint8_t op = 0; // of a Binary
    int32_t integer = 0;
    double real = 0;
    StringObject* name = nullptr; // of a Name
    std::string text;             // of a String, Regexp or Error

    File& file() { return file_; }
    int line() const { return file_.line(); }

private:
    int get() {
        int c = file_.get();
        if (c <= '\r') [[unlikely]]
            return get_line_end(c);
        line_start_ = after_return_ = false;
        return c;
    }
    int get_line_end(int c);
    void unget(int c);
    void read();
    void read_word(int c);
    void read_text(char quote);
    bool read_escape();
    void read_regexp();
    void read_operator(int c);
    bool follows(char c);
    void error(const char* message);
    void line_end_in(const char* message);
    void binary(uint8_t index) {
        token = Token::Binary;
        op = index;
    }

    Core& core_;
    File& file_;
    bool put_back_ = false;
    bool line_start_ = true;
    bool after_return_ = false;
};

} // namespace ici
