#include "ici/compiler.h"

#include "ici/lexer.h"
#include "ici/table.h"

namespace ici {

Compiler::Compiler(Core& core, Code& code, const StructObject* variables)
    : core_(core), code_(code), variables_(variables),
      next_(variables ? variables->table.used : 0) {
    if (variables && variables->table.used > Instruction::MostRegisters / 2)
        throw Error("too many variables");
    code_.slots = next_;
    code_.registers = next_ + 1;
}

Compiler::Register Compiler::take(uint32_t count) {
    Register first = next_;
    next_ += count;
    if (next_ > Instruction::MostRegisters)
        throw Error("expression too complex");
    code_.registers = std::max(code_.registers, next_);
    return first;
}

int Compiler::slot(const Value& name) const {
    if (!variables_)
        return -1;
    const Entry* entry = find(variables_->table, name);
    return entry ? int(entry - variables_->table.entries) : -1;
}

uint32_t Compiler::constant(const Value& value) {
    // The last few are looked through: a name or number often comes twice in a row.
    size_t count = code_.constants.size();
    for (size_t i = count; i > 0 && count - i < 8; i--)
        if (identical(code_.constants[i - 1], value))
            return uint32_t(i - 1);
    code_.constants.push_back(value);
    return uint32_t(count);
}

bool Compiler::small_constant(const Node* node, uint32_t& index) {
    if (node->kind != Node::Constant || !node->value.is_number())
        return false;
    index = constant(node->value);
    return index <= 0xFFFF;
}

void Compiler::emit_wide(Op op, uint32_t a, uint32_t b, uint32_t wide) {
    if (wide > uint32_t(Instruction::WidestNumber))
        throw Error("function too big");
    code_.instructions.push_back(Instruction::make_wide(op, a, b, int32_t(wide)));
}

// Jumps count from the instruction behind them.
void Compiler::land(const Jumps& jumps, size_t at) {
    for (size_t jump : jumps) {
        int64_t distance = int64_t(at) - int64_t(jump) - 1;
        if (std::abs(distance) > Instruction::WidestNumber)
            throw Error("function too big");
        code_.instructions[jump].set_wide(int32_t(distance));
    }
}

void Compiler::line(const Node* node) {
    if (node->line && (code_.lines.empty() || code_.lines.back().line != node->line))
        code_.lines.push_back({uint32_t(here()), node->line});
}

// Whether working out the node can change a variable that an operand was left in.
bool Compiler::changes(const Node* node) const {
    return node && (node->writes || (code_.scoped && node->calls));
}

// Expressions

Compiler::Register Compiler::operand(const Node* node) {
    if (node->kind == Node::Name)
        if (int at = slot(node->value); at >= 0)
            return Register(at);
    Register at = take();
    to(node, at);
    return at;
}

Compiler::Register Compiler::operand(const Node* node, const Node* later) {
    Register at = operand(node);
    if (at >= code_.slots || !changes(later))
        return at;
    Register copy = take();
    emit(Op::Move, copy, at);
    return copy;
}

void Compiler::to(const Node* node, Register at) {
    core_.check_native_stack();
    Register kept = next_;
    switch (node->kind) {
    case Node::Constant:
        emit_wide(Op::Load, at, 0, constant(node->value));
        break;
    case Node::Name:
        if (int from = slot(node->value); from >= 0)
            emit(Op::Move, at, uint32_t(from));
        else
            emit_wide(Op::GetName, at, 0, constant(node->value));
        break;
    case Node::Binary:
        binary(node, at);
        break;
    case Node::Not:
        emit(Op::Not, at, operand(node->left));
        break;
    case Node::Negate:
        emit(Op::Negate, at, operand(node->left));
        break;
    case Node::Complement:
        emit(Op::Complement, at, operand(node->left));
        break;
    case Node::Atomic:
        emit(Op::Atomic, at, operand(node->left));
        break;
    case Node::Follow:
    case Node::Index:
    case Node::Arrow:
        load(target(node, nullptr), at);
        break;
    case Node::PointTo: {
        Target place = target(node->left, nullptr);
        Register pair = take(2);
        switch (place.kind) {
        case Target::Slot:
        case Target::Name:
            emit_wide(Op::Holder, pair, 0,
                      constant(place.kind == Target::Name ? code_.constants[place.constant]
                                                          : node->left->value));
            emit(Op::MakePointer, at, pair, pair + 1);
            break;
        case Target::Field:
            emit_wide(Op::Load, pair, 0, place.constant);
            emit(Op::MakePointer, at, place.at, pair);
            break;
        case Target::Element:
            emit(Op::MakePointer, at, place.at, place.key);
            break;
        }
        break;
    }
    case Node::StepBefore:
    case Node::StepAfter:
        step(node, int(at));
        break;
    case Node::Call:
        call(node, at);
        break;
    default:
        throw Error("syntax error");
    }
    next_ = kept;
}

void Compiler::effect(const Node* node) {
    core_.check_native_stack();
    Register kept = next_;
    switch (node->kind) {
    case Node::Constant:
    case Node::Name:
        break;
    case Node::StepBefore:
    case Node::StepAfter:
        step(node, -1);
        break;
    case Node::Binary:
        if (node->op == op::Swap) {
            swap(node, -1);
        } else if (node->op >= op::Assign && node->op <= op::PluscTo) {
            assign(node, -1);
        } else if (node->op == op::And || node->op == op::Or || node->op == op::Question) {
            to(node, take());
        } else { // its operands are worked out, the operator is not
            effect(node->left);
            effect(node->right);
        }
        break;
    default:
        to(node, take());
        break;
    }
    next_ = kept;
}

void Compiler::binary(const Node* node, Register at) {
    uint8_t op = node->op;
    if (op == op::Swap) {
        swap(node, int(at));
        return;
    }
    if (op >= op::Assign && op <= op::PluscTo) {
        assign(node, int(at));
        return;
    }
    if (op == op::Comma) {
        effect(node->left);
        return to(node->right, at);
    }
    if (op == op::Colon)
        throw Error("syntax error in \"? :\" use");
    if (op == op::Question) {
        const Node* ways = node->right;
        if (ways->kind != Node::Binary || ways->op != op::Colon)
            throw Error("syntax error in \"? :\" use");
        Jumps otherwise;
        branch(node->left, false, otherwise);
        to(ways->left, at);
        Jumps end = {jump(Op::Jump)};
        land(otherwise);
        to(ways->right, at);
        return land(end);
    }
    if (op == op::And || op == op::Or) {
        Jumps decided;
        branch(node->left, op == op::Or, decided);
        to(node->right, at);
        Jumps end = {jump(Op::Jump)};
        land(decided);
        emit_wide(Op::Load, at, 0, constant(Value(op == op::Or ? 1 : 0)));
        return land(end);
    }
    apply(op, at, operand(node->left, node->right), node->right);
}

void Compiler::apply(uint8_t op, Register at, Register left, const Node* right) {
    Op plain = Op::Binary;
    switch (plain_operator(op)) {
    case op::Add:
        plain = Op::Add;
        break;
    case op::Subtract:
        plain = Op::Subtract;
        break;
    case op::Multiply:
        plain = Op::Multiply;
        break;
    case op::Divide:
        plain = Op::Divide;
        break;
    case op::Modulo:
        plain = Op::Modulo;
        break;
    case op::BitAnd:
        plain = Op::BitAnd;
        break;
    default:
        break;
    }
    uint32_t index;
    if (small_constant(right, index)) // the form with a constant follows each operation
        emit(Op(uint8_t(plain) + 1), at, left, index, op);
    else
        emit(plain, at, left, operand(right), op);
}

bool Compiler::compare_and_branch(const Node* node, bool when, Jumps& jumps) {
    if (node->kind != Node::Binary || node->op < op::Less || node->op > op::NotEqual)
        return false;
    constexpr Op first[] = {Op::IfLess,         Op::IfGreater, Op::IfLessEqual,
                            Op::IfGreaterEqual, Op::IfEqual,   Op::IfNotEqual};
    uint8_t operation = uint8_t(uint8_t(first[node->op - op::Less]) + (when ? 0 : 2));
    Register left = operand(node->left, node->right);
    uint32_t index;
    if (small_constant(node->right, index))
        jumps.push_back(jump(Op(operation + 1), left, index));
    else
        jumps.push_back(jump(Op(operation), left, operand(node->right)));
    return true;
}

// Jumps when the node's truth is `when`, else goes on.
void Compiler::branch(const Node* node, bool when, Jumps& jumps) {
    core_.check_native_stack();
    Register kept = next_;
    if (node->kind == Node::Not) {
        branch(node->left, !when, jumps);
    } else if (node->kind == Node::Binary && (node->op == op::And || node->op == op::Or)) {
        bool decides = node->op == op::Or; // this truth of the left decides alone
        if (decides == when) {
            branch(node->left, when, jumps);
            branch(node->right, when, jumps);
        } else {
            Jumps decided;
            branch(node->left, decides, decided);
            branch(node->right, when, jumps);
            land(decided);
        }
    } else if (node->kind == Node::Constant) {
        if (node->value.is_true() == when)
            jumps.push_back(jump(Op::Jump));
    } else if (!compare_and_branch(node, when, jumps)) {
        jumps.push_back(jump(when ? Op::If : Op::Unless, operand(node)));
    }
    next_ = kept;
}

void Compiler::call(const Node* node, Register at) {
    uint32_t count = 0;
    for (const Node* argument = node->right; argument; argument = argument->next)
        count++;
    // A fresh register at the top of the frame serves as the call's own.
    Register base = at + 1 == next_ && at >= code_.slots ? at : take();
    take(count);
    uint32_t number = count; // the last argument is worked out first
    for (const Node* argument = node->right; argument; argument = argument->next)
        to(argument, base + number--);
    const Node* function = node->left;
    if (function->kind == Node::Name && slot(function->value) < 0) {
        emit_wide(Op::CallName, base, count, constant(function->value));
    } else if (function->kind == Node::Index && core_.options.dialect == Dialect::Album) {
        const Node* key = function->right;
        to(function->left, base);
        if (key->kind == Node::Constant)
            emit_wide(Op::CallField, base, count, constant(key->value));
        else
            emit(Op::CallIndex, base, count, operand(key));
    } else {
        to(function, base);
        emit(Op::Call, base, count);
    }
    if (base != at)
        emit(Op::Move, at, base);
}

// Assignment

// Leaves the aggregate and the key of what a pointer points to.
void Compiler::open_pointer(const Node* node, Register at) {
    emit(Op::OpenPointer, at, operand(node));
}

Compiler::Target Compiler::target(const Node* node, const Node* later) {
    core_.check_native_stack();
    switch (node->kind) {
    case Node::Name:
        if (int at = slot(node->value); at >= 0)
            return {Target::Slot, Register(at), 0, 0};
        return {Target::Name, 0, 0, constant(node->value)};
    case Node::Follow: {
        Register pair = take(2);
        open_pointer(node->left, pair);
        return {Target::Element, pair, pair + 1, 0};
    }
    case Node::Index:
    case Node::Arrow: {
        Register aggregate;
        const Node* key = node->right;
        if (node->kind == Node::Index) {
            aggregate = operand(node->left, changes(key) ? key : later);
        } else {
            aggregate = take(2);
            open_pointer(node->left, aggregate);
            emit(Op::GetIndex, aggregate, aggregate, aggregate + 1);
        }
        if (key->kind == Node::Constant && key->value.is(Kind::String))
            return {Target::Field, aggregate, 0, constant(key->value)};
        return {Target::Element, aggregate, operand(key, later), 0};
    }
    case Node::Binary:
        if (node->op < op::Assign || node->op == op::Comma)
            throw Error("lvalue required");
        return node->op == op::Swap ? swap(node, -1) : assign(node, -1, later);
    case Node::StepBefore:
        return step(node, -1, later);
    default: {
        Register pair = take(2);
        emit(Op::Wrap, pair, operand(node));
        return {Target::Element, pair, pair + 1, 0};
    }
    }
}

void Compiler::load(const Target& target, Register at) {
    switch (target.kind) {
    case Target::Slot:
        return emit(Op::Move, at, target.at);
    case Target::Name:
        return emit_wide(Op::GetName, at, 0, target.constant);
    case Target::Field:
        return emit_wide(Op::GetField, at, target.at, target.constant);
    case Target::Element:
        return emit(Op::GetIndex, at, target.at, target.key);
    }
}

void Compiler::store(const Target& target, Register from) {
    switch (target.kind) {
    case Target::Slot:
        if (target.at != from)
            emit(Op::Move, target.at, from);
        return;
    case Target::Name:
        return emit_wide(Op::SetName, from, 0, target.constant);
    case Target::Field:
        return emit_wide(Op::SetField, target.at, from, target.constant);
    case Target::Element:
        return emit(Op::SetIndex, target.at, from, target.key);
    }
}

Compiler::Target Compiler::assign(const Node* node, int at, const Node* later) {
    const Node* right = node->right;
    Target place = target(node->left, changes(right) ? right : later);
    if (place.kind == Target::Name && right->calls) // before anything is called
        emit_wide(Op::NeedName, 0, 0, place.constant);
    if (place.kind == Target::Slot && !changes(right)) {
        if (node->op == op::Assign)
            to(right, place.at);
        else
            apply(node->op, place.at, place.at, right);
        if (at >= 0 && Register(at) != place.at)
            emit(Op::Move, Register(at), place.at);
        return place;
    }
    Register value;
    if (node->op == op::Assign) {
        value = operand(right);
    } else {
        value = take();
        load(place, value);
        apply(node->op, value, value, right);
    }
    store(place, value);
    if (at >= 0)
        emit(Op::Move, Register(at), value);
    return place;
}

Compiler::Target Compiler::swap(const Node* node, int at) {
    // Storing the one may change what the other was worked out from, as in "i <=> a[i]".
    Target left = target(node->left, node);
    Target right = target(node->right, node);
    Register values = take(2);
    load(left, values);
    load(right, values + 1);
    store(left, values + 1);
    store(right, values);
    if (at >= 0)
        emit(Op::Move, Register(at), values + 1);
    return left;
}

Compiler::Target Compiler::step(const Node* node, int at, const Node* later) {
    Target place = target(node->left, later);
    Op op = node->op == op::Add ? Op::AddK : Op::SubtractK;
    uint32_t one = constant(Value(1));
    if (one > 0xFFFF)
        throw Error("function too big");
    bool keep_old = at >= 0 && node->kind == Node::StepAfter;
    if (place.kind == Target::Slot && Register(at) != place.at) {
        if (keep_old)
            emit(Op::Move, Register(at), place.at);
        emit(op, place.at, place.at, one, node->op);
        if (at >= 0 && !keep_old)
            emit(Op::Move, Register(at), place.at);
        return place;
    }
    Register values = take(2);
    load(place, values);
    emit(op, values + 1, values, one, node->op);
    store(place, values + 1);
    if (at >= 0)
        emit(Op::Move, Register(at), keep_old ? values : values + 1);
    return place;
}

} // namespace ici
