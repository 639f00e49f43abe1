// The frames of running code, and the ways into the machine.
#include "ici/calls.h"
#include "ici/parser.h"
#include "ici/table.h"

#include <algorithm>

namespace ici {

Visit::Visit(Core& core)
    : core_(core), frame_(core.frame), pins_(core.pins.size()), handlers_(core.handlers.size()) {
    core.check_native_stack();
    if (core.entries++ == 0)
        core.stack_base = static_cast<const char*>(__builtin_frame_address(0));
}

Visit::~Visit() {
    core_.frame = frame_;
    core_.pins.resize(pins_);
    core_.handlers.resize(handlers_);
    if (--core_.entries == 0) {
        core_.stack_base = nullptr;
        core_.pins.clear();
    }
}

// Registers behind those of the newest frame. Older ones never move.
static Value* find_room(Core& core, size_t count, Value*& limit) {
    Frame* top = core.frame;
    Value* free = top->registers + top->size;
    limit = top->limit;
    if (free + count <= limit)
        return free;
    auto& stacks = core.stacks;
    size_t at = 0;
    while (at < stacks.size() && stacks[at].second != limit)
        at++;
    at++;
    if (at < stacks.size() && size_t(stacks[at].second - stacks[at].first) < count) {
        // Nothing is on the stacks above.
        for (size_t i = at; i < stacks.size(); i++)
            core.heap.release(stacks[i].first,
                              size_t(stacks[i].second - stacks[i].first) * sizeof(Value));
        stacks.resize(at);
    }
    if (at >= stacks.size()) {
        size_t size = std::max<size_t>(count * 2, 4096u << std::min<size_t>(stacks.size(), 8));
        auto* first = static_cast<Value*>(core.heap.allocate(size * sizeof(Value)));
        std::fill(first, first + size, Value());
        stacks.push_back({first, first + size});
        at = stacks.size() - 1;
    }
    limit = stacks[at].second;
    return stacks[at].first;
}

Frame* push_frame(Core& core, size_t registers) {
    constexpr int MostFrames = 200'000;
    Value* limit;
    Value* base = find_room(core, registers, limit);
    Frame* frame = core.frame->above;
    if (!frame) {
        if (core.frames_made >= MostFrames)
            throw Error("too deeply nested");
        frame = static_cast<Frame*>(core.heap.allocate(sizeof(Frame)));
        core.frames_made++;
        *frame = {};
        frame->below = core.frame;
        core.frame->above = frame;
    }
    frame->next = nullptr;
    frame->registers = base;
    frame->limit = limit;
    frame->code = nullptr;
    frame->function = nullptr;
    frame->names = nullptr;
    frame->result = nullptr;
    frame->size = uint32_t(registers);
    frame->named = frame->entry = false;
    core.frame = frame;
    return frame;
}

// What stands beyond the frames may refer to objects that are about to go.
void clear_unused_stack(Core& core) {
    Frame* frame = core.frame;
    for (size_t i = core.stacks.size(); i-- > 0;) {
        auto [first, last] = core.stacks[i];
        Value* top = first;
        if (frame->limit == last) {
            top = frame->registers + frame->size;
            while (frame->below && frame->limit == last)
                frame = frame->below;
        }
        std::fill(top, last, Value());
    }
}

Frame* current_frame(Core& core) {
    Frame* frame = core.frame;
    while (!frame->names)
        frame = frame->below;
    return frame;
}

StructObject* scope_of(Core& core, Frame* frame) {
    if (frame->function && !frame->named) {
        StructObject* scope = core.heap.structure(frame->function->statics);
        const Code& code = *frame->code;
        for (uint32_t i = 0; i < code.slots; i++)
            put(core, scope->table, code.slot_names[i], frame->registers[i]);
        frame->names = scope;
        frame->named = true;
    }
    return frame->names;
}

std::string position(const StringObject* file, int line) {
    std::string text(file ? file->view() : std::string_view());
    if (line)
        text += (text.empty() ? "" : ", ") + std::to_string(line);
    return text;
}

void add_calls(Error& error, const Frame* innermost) {
    constexpr int MostCalls = 24;
    if (!error.calls.empty() || error.ending != Error::Ending::None)
        return;
    int count = 0;
    for (const Frame* frame = innermost; frame; frame = frame->below) {
        if (!frame->function || !frame->names) // a text, a fence or call()
            continue;
        if (++count > MostCalls) {
            error.calls += "\n  ...";
            return;
        }
        const Code& code = *frame->code;
        error.calls += "\n  in " + std::string(code.name->length ? code.name->view() : "[func]") +
                       " (" + position(code.file, code.line_at(frame->next)) + ")";
    }
}

void add_position(Error& error, const StringObject* file, int line) {
    std::string& text = error.text;
    size_t colon = text.find(':');
    bool has_position =
        colon != text.npos && colon > 0 && text[colon - 1] >= '0' && text[colon - 1] <= '9';
    if (has_position || error.ending != Error::Ending::None)
        return;
    if (std::string where = position(file, line); !where.empty())
        text.insert(0, where + ": ");
}

void run_text(Core& core, FileObject* file, StructObject* scope) {
    if (!file->file->is_open())
        throw Error("attempt to use closed file");
    Visit visit(core);
    Frame* frame = push_frame(core, 0);
    frame->names = scope;
    Parser(core, file, frame).run();
}

void refuse_call(const Value& value) {
    throw Error("attempt to call " + describe(value));
}

Frame* make_room(Core& core, Value*& registers, uint32_t count, uint32_t size) {
    Frame* frame = push_frame(core, size);
    std::copy(registers, registers + count, frame->registers);
    registers = frame->registers;
    return frame;
}

void fill_slots_with_rest(Core& core, const Code& code, Value* registers, uint32_t count) {
    Value rest;
    if (count > code.parameters) {
        ArrayObject* array = core.heap.array(count - code.parameters);
        for (uint32_t i = code.parameters; i < count; i++)
            array->elements[array->count++] = registers[i];
        rest = value_of(array);
    }
    for (uint32_t i = std::min(count, code.parameters); i < code.slots; i++)
        registers[i] = code.slot_values[i];
    if (!rest.is_null())
        registers[code.vargs] = rest;
}

int spread(Core& core, Value* place, const Value& given) {
    static constexpr Native named{"call", nullptr};
    bool any = given.is(Kind::Array);
    Call call(core.face, named, {}, any ? array_of(given)->elements : nullptr,
              any ? given.size() : 0);
    call.take("oo");
    const Value &function = call[0], &list = call[1];
    if (!function.is(Kind::Function))
        call.bad_argument(0);
    if (!list.is(Kind::Array) && !list.is_null())
        call.bad_argument(1);
    size_t count = list.is_null() ? 0 : list.size();
    Frame* frame = core.frame;
    if (count > 0xFFFF || place + 1 + count > frame->limit) {
        *place = ici::call(core, function, {array_of(list)->elements, count}, {});
        return -1;
    }
    *place = function;
    if (count)
        std::copy_n(array_of(list)->elements, count, place + 1);
    frame->size = std::max(frame->size, uint32_t(place + 1 + count - frame->registers));
    return int(count);
}

// Ways into the machine

Value execute(Core& core, Frame* frame, const Code& code) {
    if (frame->registers + code.registers > frame->limit) {
        core.frame = frame->below;
        StructObject* names = frame->names;
        push_frame(core, code.registers);
        frame->names = names;
    }
    core.frame = frame;
    frame->size = code.registers;
    frame->code = &code;
    frame->next = code.instructions.data();
    Value result = run(core);
    frame->size = 0;
    return result;
}

// The fence keeps the function, the item and the arguments where the collector sees them.
static Value* put_up_fence(Core& core, const Value& function, size_t count, const Value& self) {
    Frame* fence = push_frame(core, count + 2);
    std::fill(fence->registers, fence->registers + count + 2, Value());
    fence->registers[0] = self;
    fence->registers[1] = function;
    return &fence->registers[1];
}

static Value call_at(Core& core, Value* place, size_t count, const Value& self) {
    if (place->is(Kind::Function) && !place->is_native_function()) {
        enter(core, as<FunctionObject>(*place), place, uint32_t(count), self)->entry = true;
        return run(core);
    }
    Value function = *place;
    call_native(core, function, place, uint32_t(count), self);
    return *place;
}

Value call(Core& core, const Value& function, std::span<const Value> arguments, const Value& self) {
    Value result;
    {
        Visit visit(core);
        Value* place = put_up_fence(core, function, arguments.size(), self);
        std::copy(arguments.begin(), arguments.end(), place + 1);
        result = call_at(core, place, arguments.size(), self);
    }
    return core.pin(result);
}

Caller::Caller(Core& core, const Value& function)
    : core_(core), visit_(core), function_(function), place_(put_up_fence(core, function, 2, {})) {}

Value Caller::call(const Value& a, const Value& b) {
    place_[0] = function_;
    place_[1] = a;
    place_[2] = b;
    return call_at(core_, place_, 2, {});
}

// Roots

void Core::mark_roots() {
    clear_unused_stack(*this);
    for (Frame* one = frame; one; one = one->below) {
        for (uint32_t i = 0; i < one->size; i++)
            heap.mark(one->registers[i]);
        heap.mark(one->function);
        heap.mark(one->names);
    }
    for (const Value& value : pins)
        heap.mark(value);
    for (Parser* one = parser; one; one = one->outer())
        one->mark();
    RootList::mark(roots, heap);
    heap.mark(globals);
    heap.mark(scope);
    for (StringObject* word : {error_name, this_name, vargs_name, empty})
        heap.mark(word);
    for (StringObject* word : letters)
        heap.mark(word);
    for (StringObject* word : keywords)
        heap.mark(word);
    for (StringObject* word : operator_words)
        heap.mark(word);
}

} // namespace ici
