// Page text that is still being put together: a table of expressions, each of which may use earlier
// ones. When it is printed, an expression that only the very next one uses stands inside that one.
// Any other that is used is assigned to objs["number"], so it is evaluated at its place, under the
// matrix and state that hold there.
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

class LFX_Expressions {
public:
    enum Form {
        call,  // name(a,b)
        infix, // a name b
        boxed, // [name a]
        plain, // a, and no end of a statement after it
    };
    using Argument = std::variant<std::string, int>; // A text, or the number of an expression.

    // Answers its number. The name must last, and the expressions among the arguments must exist.
    int Add(Form form, std::string_view name, std::vector<Argument> arguments);
    bool Has(int number) const { return number >= 0 && number < std::ssize(records_); }
    // Counts a use by a text of the caller's, and answers the name for it.
    std::string UseByName(int number);
    std::string Print() const;

private:
    struct Record {
        Form form;
        std::string_view name;
        std::vector<Argument> arguments;
        int uses = 0;
        bool used_by_next = false;

        bool IsInline() const { return used_by_next && uses == 1; }
    };

    void Print(const Record& record, std::string& text) const;
    void Print(const Argument& argument, bool is_operand, std::string& text) const;

    std::vector<Record> records_;
};
