// How functions are entered. Both the machine and native code do this, the machine all the time, so
// it is compiled into either.
#pragma once

#include "ici/machine.h"
#include "ici/operators.h"

#include <algorithm>

namespace ici {

[[noreturn]] void refuse_call(const Value& value);

// The parts of entering a function that few calls need: more stack, and the array `vargs`.
Frame* make_room(Core& core, Value*& registers, uint32_t count, uint32_t size);
void fill_slots_with_rest(Core& core, const Code& code, Value* registers, uint32_t count);
// Makes a call ready from the arguments of call(), a function and an array. Answers how many
// arguments it has, or -1 when they were too many for the stack and the call is done already.
int spread(Core& core, Value* place, const Value& given);

// Makes the frame of a function whose arguments stand ready behind `place`, which takes the result.
[[gnu::always_inline]] inline Frame* enter(Core& core, FunctionObject* function, Value* place,
                                           uint32_t count, const Value& self) {
    const Code* code = function->code;
    if (!code) [[unlikely]]
        refuse_call(value_of(function));
    Frame* frame = core.frame->above;
    Value* registers = place + 1;
    Value* limit = core.frame->limit;
    uint32_t size = std::max(code->registers, count);
    if (!frame || registers + size > limit) [[unlikely]] {
        frame = make_room(core, registers, count, size);
        limit = frame->limit;
    }
    if (code->vargs >= 0) [[unlikely]]
        fill_slots_with_rest(core, *code, registers, count);
    else
        for (uint32_t i = std::min(count, code->parameters); i < code->slots; i++)
            registers[i] = code->slot_values[i];
    if (code->self >= 0)
        registers[code->self] = self;
    frame->next = code->instructions.data();
    frame->registers = registers;
    frame->limit = limit;
    frame->code = code;
    frame->function = function;
    frame->names = function->statics;
    frame->result = place;
    frame->size = code->registers;
    frame->named = frame->entry = false;
    core.frame = frame;
    if (code->scoped) [[unlikely]]
        scope_of(core, frame);
    return frame;
}

// Calls what is not a script function.
inline void call_native(Core& core, const Value& function, Value* place, uint32_t count,
                        const Value& self) {
    core.steps_left -= StepsOfNative;
    size_t pins = core.pins.size();
    if (self.kind() >= Kind::String)
        core.pins.push_back(self);
    if (function.is(Kind::Function)) [[likely]] {
        const Native& native = as<NativeObject>(function)->native;
        Call call(core.face, native, self, place + 1, count);
        *place = native.run(call);
    } else if (function.is(Kind::Handle)) {
        static constexpr Native unnamed{"", nullptr};
        Call call(core.face, unnamed, self, place + 1, count);
        Value result;
        if (!function.type()->call(call, as<HandleObject>(function)->native, result))
            refuse_call(function);
        *place = result;
    } else {
        refuse_call(function);
    }
    if (core.pins.size() != pins)
        core.pins.resize(pins);
}

} // namespace ici
