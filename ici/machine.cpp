#include "ici/calls.h"
#include "ici/lexer.h"
#include "ici/operators.h"
#include "ici/table.h"

namespace ici {

void pause(Core& core) {
    constexpr int Steps = 20 * StepsOfNative;
    if (core.heap.wants_collection())
        core.heap.collect();
    core.steps_left = Steps;
    if (core.options.keep_going && !core.options.keep_going()) {
        Error error("aborted");
        error.unstoppable = true;
        throw error;
    }
}

namespace {

[[noreturn, gnu::noinline]] void fail(const Value& message) {
    throw Error(std::string(message.text()));
}

// Copies a value that was written a moment ago. Reading it in one piece would make the processor
// wait until the pieces it was written in have arrived.
inline Value fresh(const Value& value) {
    return Value(value.kind(), value.object());
}

// A register; in a frame whose variables live in a struct, what that struct holds for a slot.
[[gnu::noinline]] Value& named_slot(Core& core, Frame* frame, uint32_t slot) {
    StructObject* holder;
    return core.look_up(frame->names, string_of(frame->code->slot_names[slot]), holder)->value;
}

// Neither an atom nor a part of a tree whose atom is kept.
inline bool is_free_to_write(const Value& aggregate) {
    return !(aggregate.object()->flags & (Object::Atomic | Object::Kept));
}

template <class Left, class Right>
inline bool holds(uint8_t op, Left left, Right right) {
    switch (op) {
    case op::Less:
        return left < right;
    case op::Greater:
        return left > right;
    case op::LessEqual:
        return left <= right;
    case op::GreaterEqual:
        return left >= right;
    case op::Equal:
        return left == right;
    default:
        return left != right;
    }
}

template <uint8_t Op>
inline bool compare(Core& core, const Value& left, const Value& right) {
    if (left.is(Kind::Int) && right.is(Kind::Int)) [[likely]]
        return holds(Op, left.integer(), right.integer());
    if (left.is(Kind::Float) && right.is(Kind::Float))
        return holds(Op, left.real(), right.real());
    return binary(core, Op, left, right).is_true();
}

// The three operators that never fail on numbers. The usual pairs are told apart first.
template <uint8_t Op, class Number>
inline Number calculate(Number a, Number b) {
    return Op == op::Add ? a + b : Op == op::Subtract ? a - b : a * b;
}

// One step of a `forall`; false at the end.
bool next_turn(Core& core, Value* state, bool both) {
    const Value& aggregate = state[0];
    uint32_t at = uint32_t(state[1].integer());
    size_t position = at;
    const Entry* entry = nullptr;
    switch (aggregate.kind()) {
    case Kind::Null:
        return false;
    case Kind::String:
    case Kind::Array:
        if (at >= aggregate.size())
            return false;
        state[2] = aggregate.is(Kind::Array)
                       ? array_of(aggregate)->elements[at]
                       : value_of(core.letters[uint8_t(aggregate.text()[at])]);
        state[3] = int32_t(at);
        position++;
        break;
    case Kind::Struct:
        entry = next_entry(struct_of(aggregate)->table, position);
        if (!entry)
            return false;
        state[2] = entry->value;
        state[3] = entry->key;
        break;
    case Kind::Set:
        entry = next_entry(as<SetObject>(aggregate)->table, position);
        if (!entry)
            return false;
        state[2] = both ? Value(1) : entry->key;
        state[3] = entry->key;
        break;
    default:
        throw Error("attempt to forall over " + describe(aggregate));
    }
    state[1] = int32_t(position);
    return true;
}

Value field(const Value& aggregate, const Value& key, Core& core) {
    if (aggregate.is(Kind::Struct)) [[likely]] {
        StructObject* holder = struct_of(aggregate);
        Entry* entry = find_in_chain(holder, key);
        return entry ? entry->value : Value();
    }
    return fetch(core, aggregate, key);
}

// How to read this function: it is one loop without a head. Each label is one instruction of code.h
// and can be read by itself. NOW is the instruction, A, B and C are the registers that it names
// (A usually takes the result), WIDE a constant with a long number. NEXT takes the following
// instruction and jumps straight to its label, which lets the processor guess each jump from the
// one before; a switch in a loop would send all of them through one place. PAUSE is NEXT for
// instructions that can go back: there scripts are stopped and memory is collected. The K at the
// end of a name means that the right operand is a constant. What is rare is done by a function
// outside, so that the usual way keeps its variables in the machine's registers.
//
// Runs the newest frame and what it calls. Answers true with the result when that frame is done,
// and false when the frame to go on with keeps its variables in the other way than `Named` says.
template <bool Named>
bool work(Core& core, Value& outcome) {
    static const void* const labels[] = {
#define ICI_LABEL(name) &&label_##name,
        ICI_OPERATIONS(ICI_LABEL)
#undef ICI_LABEL
    };
    // What each instruction needs stays in local variables; they are loaded anew when the frame
    // changes. The functions that use them are always inlined, else the variables lived in memory.
    Frame* frame = core.frame;
    const Instruction* next = frame->next;
    const Value* constants = frame->code->constants.data();
    Value* registers = frame->registers;
    uint32_t slots = Named ? frame->code->slots : 0;
    uint32_t arguments = 0;

    auto at = [&](uint32_t index) __attribute__((always_inline))->Value& {
        if (Named && index < slots)
            return named_slot(core, frame, index);
        return registers[index];
    };
    auto change_frame = [&]() __attribute__((always_inline)) {
        frame = core.frame;
        next = frame->next;
        constants = frame->code->constants.data();
        registers = frame->registers;
        slots = Named ? frame->code->slots : 0;
    };

#define NOW next[-1]
#define NEXT                                                                                       \
    next++;                                                                                        \
    goto* labels[uint8_t(NOW.op())]
#define A at(NOW.a())
#define B at(NOW.b())
#define C at(NOW.c())
#define WIDE constants[NOW.wide()]
#define PAUSE                                                                                      \
    if (--core.steps_left < 0) [[unlikely]]                                                        \
    pause(core)

    try {
        NEXT;
    label_End:
        outcome = A;
        return true;
    label_Load:
        A = WIDE;
        NEXT;
    label_Move:
        A = B;
        NEXT;
    label_GetName : {
        StructObject* holder;
        A = core.look_up(frame->names, string_of(WIDE), holder)->value;
        NEXT;
    }
    label_SetName : {
        StructObject* holder;
        Entry* entry = core.look_up(frame->names, string_of(WIDE), holder);
        if (holder->has(Object::Atomic)) [[unlikely]]
            throw Error("attempt to write on constant struct");
        entry->value = A;
        NEXT;
    }
    label_NeedName : {
        StructObject* holder;
        core.look_up(frame->names, string_of(WIDE), holder);
        NEXT;
    }
    label_Holder : {
        StructObject* holder;
        core.look_up(frame->names, string_of(WIDE), holder);
        registers[NOW.a()] = value_of(holder);
        registers[NOW.a() + 1] = WIDE;
        NEXT;
    }
    label_GetField : {
        const Value& aggregate = B;
        if (aggregate.is(Kind::Struct)) [[likely]]
            if (Entry* entry = find(struct_of(aggregate)->table, WIDE)) {
                A = entry->value;
                NEXT;
            }
        Value value = field(aggregate, WIDE, core);
        A = value;
        NEXT;
    }
    label_SetField : {
        const Value& aggregate = A;
        if (aggregate.is(Kind::Struct) && is_free_to_write(aggregate)) [[likely]]
            if (Entry* entry = find(struct_of(aggregate)->table, WIDE)) {
                entry->value = B;
                NEXT;
            }
        assign(core, aggregate, WIDE, B);
        NEXT;
    }
    label_GetIndex : {
        const Value &aggregate = B, &key = C;
        if (aggregate.is(Kind::Array) && key.is(Kind::Int) &&
            uint32_t(key.integer()) < array_of(aggregate)->count) [[likely]] {
            A = array_of(aggregate)->elements[uint32_t(key.integer())];
            NEXT;
        }
        Value value = fetch(core, aggregate, key);
        A = value;
        NEXT;
    }
    label_SetIndex : {
        const Value &aggregate = A, &key = C;
        if (aggregate.is(Kind::Array) && key.is(Kind::Int) &&
            uint32_t(key.integer()) < array_of(aggregate)->count && is_free_to_write(aggregate))
            [[likely]] {
            array_of(aggregate)->elements[uint32_t(key.integer())] = B;
            NEXT;
        }
        assign(core, aggregate, key, B);
        NEXT;
    }
#define CALCULATE(operation, right_operand)                                                        \
    {                                                                                              \
        const Value &left = B, &right = right_operand;                                             \
        if (left.is(Kind::Int) && right.is(Kind::Int)) [[likely]] {                                \
            A = int32_t(                                                                           \
                calculate<operation>(uint32_t(left.integer()), uint32_t(right.integer())));        \
            NEXT;                                                                                  \
        }                                                                                          \
        if (left.is(Kind::Float) && right.is(Kind::Float)) {                                       \
            A = calculate<operation>(left.real(), right.real());                                   \
            NEXT;                                                                                  \
        }                                                                                          \
        if (left.is_number() && right.is_number()) {                                               \
            A = calculate<operation>(left.number(), right.number());                               \
            NEXT;                                                                                  \
        }                                                                                          \
        Value value = binary(core, uint8_t(NOW.x()), left, right);                                 \
        A = value;                                                                                 \
        NEXT;                                                                                      \
    }
#define CALCULATION(name)                                                                          \
    label_##name : CALCULATE(op::name, C) label_##name##K : CALCULATE(op::name, constants[NOW.c()])
        CALCULATION(Add)
        CALCULATION(Subtract)
        CALCULATION(Multiply)
    label_Divide:
    label_Modulo:
    label_BitAnd:
    label_Binary : {
        Value value = binary(core, uint8_t(NOW.x()), B, C);
        A = value;
        NEXT;
    }
    label_DivideK:
    label_BinaryK : {
        Value value = binary(core, uint8_t(NOW.x()), B, constants[NOW.c()]);
        A = value;
        NEXT;
    }
    label_ModuloK : {
        const Value &left = B, &right = constants[NOW.c()];
        if (left.is(Kind::Int) && right.is(Kind::Int) && right.integer() > 0) [[likely]] {
            A = left.integer() % right.integer();
            NEXT;
        }
        Value value = binary(core, uint8_t(NOW.x()), left, right);
        A = value;
        NEXT;
    }
    label_BitAndK : {
        const Value &left = B, &right = constants[NOW.c()];
        if (left.is(Kind::Int) && right.is(Kind::Int)) [[likely]] {
            A = left.integer() & right.integer();
            NEXT;
        }
        Value value = binary(core, uint8_t(NOW.x()), left, right);
        A = value;
        NEXT;
    }
    label_Not:
        A = Value(B.is_true() ? 0 : 1);
        NEXT;
    label_Negate : {
        Value value = negate(core, B);
        A = value;
        NEXT;
    }
    label_Complement : {
        Value value = complement(core, B);
        A = value;
        NEXT;
    }
    label_Atomic : {
        Value value = atom(core, B);
        A = value;
        NEXT;
    }
    label_Jump:
        next += NOW.wide();
        PAUSE;
        NEXT;
    label_If:
        if (A.is_true()) {
            next += NOW.wide();
            PAUSE;
        }
        NEXT;
    label_Unless:
        if (!A.is_true())
            next += NOW.wide();
        NEXT;
#define COMPARISON(name)                                                                           \
    label_If##name : if (compare<op::name>(core, A, B)) {                                          \
        next += NOW.wide();                                                                        \
        PAUSE;                                                                                     \
    }                                                                                              \
    NEXT;                                                                                          \
    label_If##name##K : if (compare<op::name>(core, A, constants[NOW.b()])) {                      \
        next += NOW.wide();                                                                        \
        PAUSE;                                                                                     \
    }                                                                                              \
    NEXT;                                                                                          \
    label_Unless##name : if (!compare<op::name>(core, A, B)) next += NOW.wide();                   \
    NEXT;                                                                                          \
    label_Unless##name##K : if (!compare<op::name>(core, A, constants[NOW.b()])) next +=           \
                            NOW.wide();                                                            \
    NEXT;
        COMPARISON(Less)
        COMPARISON(Greater)
        COMPARISON(LessEqual)
        COMPARISON(GreaterEqual)
        COMPARISON(Equal)
        COMPARISON(NotEqual)
    label_CallField : {
        Value* place = &registers[NOW.a()];
        Value self = fresh(*place);
        *place = field(self, WIDE, core);
        if (place->is(Kind::Function) && !place->object()->has(Object::IsNative)) {
            frame->next = next;
            enter(core, as<FunctionObject>(*place), place, NOW.b(), self);
            goto entered;
        }
        frame->next = next;
        Value function = fresh(*place);
        call_native(core, function, place, NOW.b(), self);
        goto called_native;
    }
    label_CallIndex : {
        Value* place = &registers[NOW.a()];
        Value self = fresh(*place);
        Value function = fetch(core, self, C);
        frame->next = next;
        *place = function;
        if (function.is(Kind::Function) && !function.object()->has(Object::IsNative)) {
            enter(core, as<FunctionObject>(function), place, NOW.b(), self);
            goto entered;
        }
        call_native(core, function, place, NOW.b(), self);
        goto called_native;
    }
    label_CallList : {
        frame->next = next;
        int count = spread(core, &registers[NOW.a()], B);
        if (count < 0)
            goto called_native;
        arguments = uint32_t(count);
        goto call;
    }
    label_CallName : {
        StructObject* holder;
        registers[NOW.a()] = core.look_up(frame->names, string_of(WIDE), holder)->value;
    }
    label_Call:
        arguments = NOW.b();
    call : {
        Value* place = &registers[NOW.a()];
        frame->next = next;
        if (place->is(Kind::Function) && !place->object()->has(Object::IsNative)) {
            enter(core, as<FunctionObject>(*place), place, arguments, Value());
            goto entered;
        }
        Value function = fresh(*place);
        call_native(core, function, place, arguments, Value());
    }
    called_native:
        PAUSE;
        if (frame->named != Named) [[unlikely]]
            return false; // the function asked for its scope
        NEXT;
    entered:
        PAUSE;
        if (core.frame->named != Named) [[unlikely]]
            return false;
        change_frame();
        NEXT;
    label_Return : {
        Value value = fresh(A);
        core.frame = frame->below;
        if (frame->entry) {
            outcome = value;
            return true;
        }
        *frame->result = value;
        if (core.frame->named != Named) [[unlikely]]
            return false;
        change_frame();
        NEXT;
    }
    label_ForAll:
        if (!next_turn(core, &registers[NOW.a()], NOW.b()))
            next += NOW.wide();
        NEXT;
    label_Switch : {
        const Table& targets = struct_of(WIDE)->table;
        if (Entry* entry = find(targets, core.heap.key(A)))
            next += entry->value.integer();
        NEXT;
    }
    label_Try:
        core.handlers.push_back({frame, next + NOW.wide()});
        NEXT;
    label_EndTry:
        core.handlers.resize(core.handlers.size() - NOW.b());
        NEXT;
    label_Fail:
        fail(WIDE);
    label_MakePointer : {
        Value value = make_pointer(core, B, C);
        A = value;
        NEXT;
    }
    label_OpenPointer : {
        const PointerObject* pointer = need_pointer(core, B);
        registers[NOW.a()] = pointer->aggregate;
        registers[NOW.a() + 1] = pointer->key;
        NEXT;
    }
    label_Wrap : {
        ArrayObject* array = core.heap.array(1);
        core.heap.append(array, B);
        registers[NOW.a()] = value_of(array);
        registers[NOW.a() + 1] = Value(0);
        NEXT;
    }
    } catch (...) {
        // The frame may have called others since; they keep their own place.
        if (core.frame == frame)
            frame->next = next;
        throw;
    }
}

// Continues at the innermost `onerror` of this run, if there is one.
bool recover(Core& core, const Error& error, size_t handlers, size_t pins) {
    if (core.handlers.size() <= handlers || error.unstoppable ||
        error.ending != Error::Ending::None)
        return false;
    Handler handler = core.handlers.back();
    core.handlers.pop_back();
    core.pins.resize(pins);
    core.frame = handler.frame;
    core.frame->next = handler.next;
    StructObject* scope = scope_of(core, core.frame);
    define(core, scope, value_of(core.error_name), value_of(core.heap.string(error.text)));
    if (core.options.error_caught)
        core.options.error_caught(error);
    return true;
}

} // namespace

Value run(Core& core) {
    size_t handlers = core.handlers.size();
    size_t pins = core.pins.size();
    Value result;
    auto recovered = [&](Error& error) {
        if (core.options.dialect == Dialect::Album)
            add_calls(error, core.frame);
        if (recover(core, error, handlers, pins))
            return true;
        const Frame* frame = core.frame;
        while (frame->code && !frame->names && !frame->entry) // call() has no place in a text
            frame = frame->below;
        if (frame->code)
            add_position(error, frame->code->file, frame->code->line_at(frame->next));
        return false;
    };
    for (;;) {
        try {
            while (!(core.frame->named ? work<true>(core, result) : work<false>(core, result)))
                ;
            return result;
        } catch (Error& error) {
            if (!recovered(error))
                throw;
        } catch (const std::bad_alloc&) {
            Error error("ran out of memory");
            if (!recovered(error))
                throw error;
        }
    }
}

} // namespace ici
