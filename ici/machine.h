// Runs compiled code. Script functions call each other without using the thread's stack; only
// native functions and running texts nest there.
#pragma once

#include "ici/core.h"

namespace ici {

// At every call and every turn of a loop, when `steps_left` runs out: nothing is half done here, so
// unused objects can go.
void pause(Core& core);
// A native function may take long, so the host is asked sooner after calls of such.
constexpr int StepsOfNative = 25;

// Runs the newest frame until it is done.
Value run(Core& core);

// Runs code of a text in the text's own frame and gives its value.
Value execute(Core& core, Frame* frame, const Code& code);

Value call(Core& core, const Value& function, std::span<const Value> arguments, const Value& self);

// Reads and runs a file in a scope.
void run_text(Core& core, FileObject* file, StructObject* scope);

// The frame that native code was called from, and the struct with its variables. A function's
// variables move to a struct only when this is asked for.
Frame* current_frame(Core& core);
StructObject* scope_of(Core& core, Frame* frame);

std::string position(const StringObject* file, int line); // "pages.ici, 12"
void add_calls(Error& error, const Frame* innermost);
void add_position(Error& error, const StringObject* file, int line);

Frame* push_frame(Core& core, size_t registers);
void clear_unused_stack(Core& core);

// Puts everything back when native code leaves the machine, however it leaves.
class Visit {
public:
    explicit Visit(Core& core);
    ~Visit();

private:
    Core& core_;
    Frame* frame_;
    size_t pins_;
    size_t handlers_;
};

// Calls one function of two arguments again and again.
class Caller {
public:
    Caller(Core& core, const Value& function);
    Value call(const Value& a, const Value& b);

private:
    Core& core_;
    Visit visit_;
    Value function_;
    Value* place_;
};

} // namespace ici
