// Reads the files of other people: albums, kits, themes. Such a file looks like a script, but it is
// never run. This reader knows declarations, literals, arithmetic and the file's own variables, and
// nothing else exists for it.
//
// What it gives is a plain tree. A variable is copied wherever it is used, and every copy is paid
// for from an allowance that grows with what has been read, so a short file cannot mean a large
// tree.
#include "ici/library.h"
#include "ici/machine.h"
#include "ici/operators.h"
#include "ici/table.h"

#include <algorithm>
#include <cmath>

namespace ici {

namespace {

constexpr size_t FirstAllowance = size_t(4) << 20; // in bytes, as all allowances
constexpr size_t AllowancePerToken = 16 * sizeof(Entry);
constexpr size_t AllowancePerCharacter = 8;

bool is_arithmetic(uint8_t which) {
    return (which >= op::Multiply && which <= op::ShiftLeft) ||
           (which >= op::BitAnd && which <= op::BitOr);
}

class DataReader {
public:
    DataReader(Core& core, File& file)
        : core_(core), lexer_(core, file), variables_(core.heap.structure()) {}

    Value read() {
        for (next(); !lexer_.is(Token::End); next()) {
            if (lexer_.keyword() == Keyword::Auto || lexer_.keyword() == Keyword::Static)
                declarations();
            else if (!lexer_.is(Token::Semicolon))
                assignment();
        }
        return value_of(variables_);
    }

private:
    // Every function starts on its first token and ends on the first one that is not its own.
    void next() {
        lexer_.next();
        if (lexer_.is(Token::Error))
            throw Error(lexer_.text);
        allowance_ += AllowancePerToken;
        if (lexer_.is(Token::String))
            allowance_ += lexer_.text.size() * AllowancePerCharacter;
    }
    bool take(Token token) { return lexer_.is(token) && (next(), true); }
    bool take_operator(uint8_t which) { return lexer_.is_operator(which) && (next(), true); }
    static void expect(bool found, const char* what) {
        if (!found)
            throw Error(std::string("data needs ") + what + " here");
    }
    void pay(size_t bytes) {
        if (bytes > allowance_)
            throw Error("data repeats itself too often");
        allowance_ -= bytes;
    }

    Value name() {
        expect(lexer_.is(Token::Name), "a name");
        Value name = value_of(lexer_.name);
        next();
        return name;
    }

    void declarations() {
        next();
        do {
            Value variable = name();
            if (take_operator(op::Assign))
                define(core_, variables_, variable, expression(0));
            else if (!find(variables_->table, variable))
                define(core_, variables_, variable, Value());
        } while (take_operator(op::Comma));
        expect(lexer_.is(Token::Semicolon), "\";\"");
    }

    void assignment() {
        Value variable = name();
        expect(find(variables_->table, variable) && take_operator(op::Assign), "a declaration");
        define(core_, variables_, variable, expression(0));
        expect(lexer_.is(Token::Semicolon), "\";\"");
    }

    // With the operators that bind tighter than `looser`.
    Value expression(int depth, int looser = INT32_MAX) {
        Value left = operand(depth);
        while (lexer_.is(Token::Binary) && is_arithmetic(lexer_.op) &&
               BinaryOperators[lexer_.op].precedence < looser) {
            uint8_t which = lexer_.op;
            next();
            left = calculate(which, left, expression(depth, BinaryOperators[which].precedence));
        }
        return left;
    }

    Value calculate(uint8_t which, const Value& left, const Value& right) {
        if (which == op::Add && left.is(Kind::String) && right.is(Kind::String))
            pay(left.size() + right.size());
        else
            expect(left.is_number() && right.is_number(), "numbers");
        return finite(binary(core_, which, left, right));
    }

    static Value finite(const Value& value) {
        expect(!value.is(Kind::Float) || std::isfinite(value.real()), "a finite number");
        return value;
    }

    Value number(int depth) {
        Value value = operand(depth + 1);
        expect(value.is_number(), "a number");
        return value;
    }

    Value operand(int depth) {
        check_data_depth(depth);
        if (take_operator(op::Subtract))
            return negate(core_, number(depth));
        if (take_operator(op::Add))
            return number(depth);
        if (take_operator(op::Match))
            return complement(core_, number(depth));
        if (take(Token::OpenRound))
            return in_brackets(depth);
        if (take(Token::OpenSquare))
            return literal(depth + 1);
        if (lexer_.is(Token::String))
            return text();
        if (lexer_.is(Token::Name) && lexer_.keyword() != Keyword::Null)
            return named(depth);
        expect(lexer_.is(Token::Name) || lexer_.is(Token::Integer) || lexer_.is(Token::Real),
               "a value");
        Value value = lexer_.is(Token::Integer) ? Value(lexer_.integer)
                      : lexer_.is(Token::Real)  ? finite(lexer_.real)
                                                : Value();
        next();
        return value;
    }

    Value in_brackets(int depth) {
        Value value = expression(depth + 1);
        expect(take(Token::CloseRound), "\")\"");
        return value;
    }

    // Strings that stand side by side are one.
    Value text() {
        std::string joined;
        for (; lexer_.is(Token::String); next())
            joined += lexer_.text;
        return value_of(core_.heap.string(joined));
    }

    // A variable, a part of one, or the one function that data may call.
    Value named(int depth) {
        Value word = name();
        if (word.text() == base64_decode.name && take(Token::OpenRound)) {
            Value encoded = in_brackets(depth);
            Call call(core_.face, base64_decode, {}, &encoded, 1);
            return base64_decode.run(call);
        }
        const Entry* variable = find(variables_->table, word);
        if (!variable)
            throw Error("\"" + std::string(word.text()) + "\" undefined");
        Value value = variable->value;
        for (;;) {
            if (take(Token::Dot)) {
                value = fetch(core_, value, name());
            } else if (take(Token::OpenSquare)) {
                value = fetch(core_, value, expression(depth + 1));
                expect(take(Token::CloseSquare), "\"]\"");
            } else {
                return copy(value, depth);
            }
        }
    }

    Value literal(int depth) {
        Keyword kind = lexer_.keyword();
        expect(kind == Keyword::Array || kind == Keyword::Struct || kind == Keyword::Set,
               "\"array\", \"struct\" or \"set\"");
        next();
        Value made = kind == Keyword::Array ? value_of(core_.heap.array(0))
                     : kind == Keyword::Set ? value_of(core_.heap.set())
                                            : value_of(core_.heap.structure());
        if (kind == Keyword::Struct)
            take_operator(op::Comma); // [struct, a = 1]
        while (!lexer_.is(Token::CloseSquare)) {
            if (kind == Keyword::Array)
                core_.heap.append(array_of(made), expression(depth));
            else if (kind == Keyword::Set)
                put_in_set(core_, as<SetObject>(made), key(expression(depth)), 1);
            else
                member(struct_of(made), depth);
            if (!take_operator(op::Comma))
                break;
        }
        expect(take(Token::CloseSquare), "\",\" or \"]\"");
        return made;
    }

    void member(StructObject* structure, int depth) {
        Value which = take(Token::OpenRound) ? key(in_brackets(depth)) : name();
        expect(take_operator(op::Assign), "\"=\"");
        define(core_, structure, which, expression(depth));
    }

    Value key(const Value& value) {
        expect(value.is_number() || value.is(Kind::String), "a number or a string as key");
        return core_.heap.key(value);
    }

    // Strings are shared but cost their length, since whoever writes the tree writes each one.
    Value copy(const Value& value, int depth) {
        check_data_depth(depth);
        pay(sizeof(Entry));
        switch (value.kind()) {
        case Kind::String:
            pay(value.size());
            return value;
        case Kind::Memory: {
            pay(value.size());
            Value made = core_.face.make_memory(value.size());
            std::ranges::copy(value.bytes(), made.bytes().begin());
            return made;
        }
        case Kind::Array: {
            ArrayObject* made = core_.heap.array(value.size());
            for (size_t i = 0; i < value.size(); i++)
                core_.heap.append(made, copy(value.at(i), depth + 1));
            return value_of(made);
        }
        case Kind::Struct: {
            StructObject* made = core_.heap.structure();
            copy_entries(struct_of(value)->table, made->table, depth + 1);
            return value_of(made);
        }
        case Kind::Set: {
            SetObject* made = core_.heap.set();
            copy_entries(as<SetObject>(value)->table, made->table, depth + 1);
            return value_of(made);
        }
        default:
            return value;
        }
    }

    void copy_entries(const Table& from, Table& to, int depth) {
        size_t at = 0;
        while (const Entry* entry = next_entry(from, at))
            put(core_, to, copy(entry->key, depth), copy(entry->value, depth));
    }

    Core& core_;
    Lexer lexer_;
    StructObject* variables_;
    size_t allowance_ = FirstAllowance;
};

} // namespace

// Nothing here needs a root: the collector runs only between the instructions of a script.
Value read_data(Core& core, File& file) {
    if (!file.is_open())
        throw Error("attempt to use closed file");
    PinScope pins(core);
    try {
        return DataReader(core, file).read();
    } catch (Error& error) {
        add_position(error, core.heap.string(file.name()), file.line());
        throw;
    }
}

} // namespace ici
