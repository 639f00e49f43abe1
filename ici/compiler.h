// Turns trees into instructions.
#pragma once

#include "ici/code.h"
#include "ici/core.h"
#include "ici/tree.h"

namespace ici {

class Compiler {
public:
    // `variables` maps the names of a function's variables to their slots; none for a text.
    Compiler(Core& core, Code& code, const StructObject* variables);

    void text_statement(const Node* statement);
    void text_value(const Node* expression);
    void function_body(const Node* statements);

private:
    using Register = uint32_t;
    using Jumps = std::vector<size_t>;

    // Something that can be assigned to, its aggregate and key already worked out.
    struct Target {
        enum { Slot, Name, Field, Element } kind;
        Register at;       // the slot or the aggregate
        Register key;      // of an Element
        uint32_t constant; // the name, or the key of a Field
    };
    struct Loop {
        Jumps breaks;
        Jumps continues;
        bool is_switch;
        uint32_t tries;
    };

    // expressions
    Register operand(const Node* node); // where its value is: a slot or a new register
    Register operand(const Node* node,
                     const Node* later); // stays right while `later` is worked out
    void to(const Node* node, Register at);
    void effect(const Node* node);
    void branch(const Node* node, bool when, Jumps& jumps);
    bool compare_and_branch(const Node* node, bool when, Jumps& jumps);
    void binary(const Node* node, Register at);
    void apply(uint8_t op, Register at, Register left, const Node* right);
    // These answer what they assigned to, ready to be assigned to again. `at` takes the value of
    // the expression, unless it is -1.
    Target assign(const Node* node, int at, const Node* later = nullptr);
    Target swap(const Node* node, int at);
    Target step(const Node* node, int at, const Node* later = nullptr);
    void call(const Node* node, Register at);
    void open_pointer(const Node* node, Register at);
    Target target(const Node* node, const Node* later);
    void load(const Target& target, Register at);
    void store(const Target& target, Register from);
    bool changes(const Node* node) const;

    // statements
    void statement(const Node* node);
    void statements(const Node* first);
    void loop(const Node* node);
    void forall(const Node* node);
    void switch_statement(const Node* node);
    void try_statement(const Node* node);
    void leave(bool is_break);

    Register take(uint32_t count = 1);
    int slot(const Value& name) const;
    uint32_t constant(const Value& value);
    bool small_constant(const Node* node, uint32_t& index);
    void emit(Op op, uint32_t a, uint32_t b = 0, uint32_t c = 0, uint32_t x = 0) {
        code_.instructions.push_back(Instruction::make(op, a, b, c, x));
    }
    void emit_wide(Op op, uint32_t a, uint32_t b, uint32_t wide);
    size_t jump(Op op, uint32_t a = 0, uint32_t b = 0) {
        code_.instructions.push_back(Instruction::make_wide(op, a, b, 0));
        return here() - 1;
    }
    void land(const Jumps& jumps, size_t at);
    void land(const Jumps& jumps) { land(jumps, here()); }
    size_t here() const { return code_.instructions.size(); }
    void line(const Node* node);

    Core& core_;
    Code& code_;
    const StructObject* variables_;
    Register next_;
    std::vector<Loop> loops_;
    uint32_t tries_ = 0;
};

} // namespace ici
