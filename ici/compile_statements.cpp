#include "ici/compiler.h"
#include "ici/lexer.h"
#include "ici/table.h"

namespace ici {

void Compiler::text_statement(const Node* node) {
    statement(node);
    Register at = take();
    emit_wide(Op::Load, at, 0, constant(Value()));
    emit(Op::End, at);
}

void Compiler::text_value(const Node* expression) {
    emit(Op::End, operand(expression));
}

void Compiler::function_body(const Node* body) {
    const Table& table = variables_->table;
    for (uint32_t i = 0; i < table.used; i++) {
        const Entry& entry = table.entries[i];
        code_.slot_names.push_back(entry.key);
        code_.slot_values.push_back(entry.value);
        if (entry.key.object() == core_.vargs_name)
            code_.vargs = int(i);
        if (entry.key.object() == core_.this_name)
            code_.self = int(i);
    }
    statement(body);
    Register at = take();
    emit_wide(Op::Load, at, 0, constant(Value()));
    emit(Op::Return, at);
}

void Compiler::statements(const Node* first) {
    for (const Node* node = first; node; node = node->next)
        statement(node);
}

void Compiler::statement(const Node* node) {
    core_.check_native_stack();
    Register kept = next_;
    line(node);
    switch (node->kind) {
    case Node::Expression:
        effect(node->left);
        break;
    case Node::Block:
        statements(node->left);
        break;
    case Node::If: {
        Jumps otherwise;
        branch(node->left, false, otherwise);
        statement(node->right);
        if (node->third) {
            Jumps end = {jump(Op::Jump)};
            land(otherwise);
            statement(node->third);
            land(end);
        } else {
            land(otherwise);
        }
        break;
    }
    case Node::While:
    case Node::Do:
    case Node::For:
        loop(node);
        break;
    case Node::ForAll:
        forall(node);
        break;
    case Node::Switch:
        switch_statement(node);
        break;
    case Node::Break:
    case Node::Continue:
        leave(node->kind == Node::Break);
        break;
    case Node::Return: {
        if (!variables_) {
            emit_wide(
                Op::Fail, 0, 0,
                constant(value_of(core_.heap.intern(core_.heap.string("return not in function")))));
            break;
        }
        Register at = take();
        if (node->left)
            at = operand(node->left);
        else
            emit_wide(Op::Load, at, 0, constant(Value()));
        if (tries_)
            emit(Op::EndTry, 0, tries_);
        emit(Op::Return, at);
        break;
    }
    case Node::Try:
        try_statement(node);
        break;
    default:
        break;
    }
    next_ = kept;
}

// The condition stands at the end of the code, so that a turn takes one jump.
void Compiler::loop(const Node* node) {
    if (node->third)
        effect(node->third);
    Jumps to_condition;
    if (node->kind != Node::Do && node->left)
        to_condition.push_back(jump(Op::Jump));
    size_t body = here();
    loops_.push_back({{}, {}, false, tries_});
    statement(node->right);
    Loop loop = std::move(loops_.back());
    loops_.pop_back();
    // `continue` in a do loop starts the body again without looking at the condition.
    land(loop.continues, node->kind == Node::Do ? body : here());
    line(node);
    if (node->fourth)
        effect(node->fourth);
    land(to_condition);
    Jumps again;
    if (node->left)
        branch(node->left, true, again);
    else
        again.push_back(jump(Op::Jump));
    land(again, body);
    land(loop.breaks);
}

void Compiler::forall(const Node* node) {
    // Where the values go is worked out once, before the aggregate.
    Target value = target(node->third, node);
    Target key = node->fourth ? target(node->fourth, node) : Target{};
    Register state = take(4);
    to(node->left, state);
    emit_wide(Op::Load, state + 1, 0, constant(Value(0)));
    size_t turn = here();
    Jumps end = {jump(Op::ForAll, state, node->fourth ? 1 : 0)};
    store(value, state + 2);
    if (node->fourth)
        store(key, state + 3);
    loops_.push_back({{}, {}, false, tries_});
    statement(node->right);
    Loop loop = std::move(loops_.back());
    loops_.pop_back();
    land(loop.continues);
    land({jump(Op::Jump)}, turn);
    land(end);
    land(loop.breaks);
}

void Compiler::switch_statement(const Node* node) {
    StructObject* labels = core_.heap.structure();
    uint32_t table = uint32_t(code_.constants.size());
    code_.constants.push_back(value_of(labels));
    emit_wide(Op::Switch, operand(node->left), 0, table);
    size_t from = here();
    Jumps otherwise = {jump(Op::Jump)};
    size_t default_at = 0;
    loops_.push_back({{}, {}, true, tries_});
    for (const Node* one = node->right->left; one; one = one->next) {
        if (one->kind != Node::Case)
            statement(one);
        else if (one->third)
            default_at = here();
        else
            put(core_, labels->table, one->value, Value(int32_t(here() - from)));
    }
    Loop loop = std::move(loops_.back());
    loops_.pop_back();
    land(otherwise, default_at ? default_at : here());
    land(loop.breaks);
    // Turns of a loop around the switch go on with that loop.
    if (!loop.continues.empty())
        loops_.back().continues.insert(loops_.back().continues.end(), loop.continues.begin(),
                                       loop.continues.end());
}

void Compiler::try_statement(const Node* node) {
    Jumps on_error = {jump(Op::Try)};
    tries_++;
    statement(node->left);
    tries_--;
    emit(Op::EndTry, 0, 1);
    Jumps end = {jump(Op::Jump)};
    land(on_error);
    statement(node->right);
    land(end);
}

void Compiler::leave(bool is_break) {
    size_t i = loops_.size();
    while (i > 0 && !is_break && loops_[i - 1].is_switch)
        i--;
    if (i == 0) {
        const char* message =
            is_break ? "break not within loop or switch" : "continue not within loop";
        emit_wide(Op::Fail, 0, 0,
                  constant(value_of(core_.heap.intern(core_.heap.string(message)))));
        return;
    }
    Loop& loop = loops_[i - 1];
    if (tries_ > loop.tries)
        emit(Op::EndTry, 0, tries_ - loop.tries);
    (is_break ? loop.breaks : loop.continues).push_back(jump(Op::Jump));
}

int Code::line_at(const Instruction* next) const {
    // `next` is behind the instruction in question.
    size_t at = size_t(next - instructions.data());
    int line = 0;
    for (const LineMark& mark : lines)
        if (mark.first < std::max<size_t>(at, 1))
            line = mark.line;
    return line;
}

} // namespace ici
