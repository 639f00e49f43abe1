// What one interpreter consists of: the heap, the frames of running code, and the cache that makes
// names cheap.
#pragma once

#include "ici/code.h"
#include "ici/heap.h"

#include <chrono>
#include <map>
#include <set>

namespace ici {

class Parser;

// A running function or text, or a fence around the arguments that native code passes on.
struct Frame {
    const Instruction* next;
    Value* registers;
    Value* limit; // end of the memory that the registers are in
    const Code* code;
    FunctionObject* function;
    StructObject* names; // where names that are no slots are looked up
    Value* result;
    uint32_t size; // registers in use
    // The function's variables have moved from their slots to the struct `names`, because something
    // asked for that struct.
    bool named;
    bool entry; // native code called it: its return ends the run
    Frame* below;
    Frame* above; // kept for the next call
};

struct Handler { // of a `try`
    Frame* frame;
    const Instruction* next;
};

// Remembers where names were found, until a struct on the way changes its shape.
struct NameCache {
    StringObject* name;
    StructObject* from;
    uint64_t version;
    Entry* entry;
    StructObject* holder;
};

struct RootList {
    static void mark(Root* first, Heap& heap);
    static void orphan(Root* first);
};

struct Interpreter::Core {
    Core(Interpreter& owner, Options&& chosen);
    ~Core();

    struct Bare {};
    Core(Interpreter& owner, Options&& chosen, Bare); // without any values yet

    Interpreter& face;
    Options options;
    // Counts down at every call and every turn of a loop; at 0 the host is asked whether to go on.
    // The heap sets it to 0 when it wants a collection.
    int steps_left = 0;
    uint64_t version = 1;
    NameCache names[512] = {};

    Heap heap;
    Frame* frame = nullptr;
    std::vector<Handler> handlers;
    std::vector<std::pair<Value*, Value*>> stacks;
    std::vector<Value> pins; // what native code made or got, until it returns
    Root* roots = nullptr;
    Parser* parser = nullptr; // the innermost one
    int frames_made = 0;
    const char* stack_base = nullptr; // of the thread, where the host came in
    int entries = 0;                  // how often native code has entered the machine

    StructObject* globals = nullptr;
    StructObject* scope = nullptr; // the default one
    StringObject* error_name = nullptr;
    StringObject* this_name = nullptr;
    StringObject* vargs_name = nullptr;
    StringObject* empty = nullptr;
    StringObject* letters[256] = {}; // the strings of one character
    StringObject* keywords[24] = {}; // by Keyword of the lexer
    StringObject* operator_words[11] = {};
    // In the album dialect, by scope and name: "file, line".
    std::map<std::pair<const StructObject*, std::string>, std::string> definitions;
    std::set<std::string> defined_again;
    uint32_t random_state = 1;
    std::chrono::steady_clock::time_point started = std::chrono::steady_clock::now();

    Value pin(const Value& value) {
        if (value.kind() >= Kind::String)
            pins.push_back(value);
        return value;
    }
    template <class T>
    Value pin(T* object) {
        return pin(value_of(object));
    }

    // The entry of a name as seen from a struct; "... undefined" when no struct has it.
    Entry* look_up(StructObject* from, StringObject* name, StructObject*& holder) {
        NameCache& cache = names[(name->hash ^ uint32_t(uintptr_t(from) >> 5)) & 511];
        if (cache.name == name && cache.from == from && cache.version == version) [[likely]] {
            holder = cache.holder;
            return cache.entry;
        }
        return look_up_slowly(from, name, holder, cache);
    }
    Entry* look_up_slowly(StructObject* from, StringObject* name, StructObject*& holder,
                          NameCache& cache);
    Entry* try_look_up(StructObject* from, StringObject* name);

    void mark_roots();
    // Script code nests in memory, up to a fixed depth; native code and the parser nest on the
    // thread's own stack, which ends in an ordinary error long before it is full.
    void check_native_stack() {
        const char* here = static_cast<const char*>(__builtin_frame_address(0));
        if (stack_base && size_t(stack_base - here) > NativeStack) [[unlikely]]
            throw Error("too deeply nested");
    }
    static constexpr size_t NativeStack = size_t(1) << 20;
};

// What native code pinned meanwhile is let go.
class PinScope {
public:
    explicit PinScope(Core& core) : core_(core), pins_(core.pins.size()) {}
    ~PinScope() { core_.pins.resize(pins_); }

private:
    Core& core_;
    size_t pins_;
};

} // namespace ici
