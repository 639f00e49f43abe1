// Scopes, running further text, and ending a script.
#include "ici/library.h"
#include "ici/machine.h"
#include "ici/table.h"

namespace ici {

namespace {

Value scope(Call& call) {
    Core& core = call.ici.core();
    if (call.count())
        call.take("d");
    else
        call.take("");
    Frame* frame = current_frame(core);
    Value old = value_of(scope_of(core, frame));
    if (call.count())
        frame->names = struct_of(call[0]);
    return old;
}

Value scopes(Call& call) {
    call.take("");
    Core& core = call.ici.core();
    ArrayObject* all = core.heap.array(0);
    for (Frame* frame = core.frame; frame; frame = frame->below)
        if (frame->names)
            core.heap.append(all, value_of(scope_of(core, frame)));
    std::reverse(all->elements, all->elements + all->count);
    return value_of(all);
}

Value current_file(Call& call) {
    call.take("");
    return call.ici.current_file();
}

Value parse(Call& call) {
    Value source, into;
    if (call.count() < 2)
        call.take("o", source);
    else
        call.take("od", source, into);
    if (into.is_null()) {
        Value around = value_of(current_frame(call.ici.core())->names);
        if (!current_frame(call.ici.core())->function || current_frame(call.ici.core())->named)
            around = call.ici.super(around);
        into = call.ici.new_scope(around);
    }
    if (source.is(Kind::String))
        source = call.ici.make_text_file(std::string(source.text()));
    else if (!source.is(Kind::File))
        call.bad_argument(0);
    call.ici.run(source, into);
    return into;
}

Value call_named(Call& call, const char* name, const Value& argument) {
    return call.ici.call(name, {argument});
}

Value include(Call& call) {
    Value name, into;
    if (call.count() > 2)
        call.bad_count(2);
    if (call.count() == 2)
        call.take("od", name, into);
    else
        call.take("o", name);
    if (into.is_null())
        into = call.ici.scope();
    if (!name.is(Kind::String))
        call.bad_argument(0);
    Value file = call_named(call, "fopen", name);
    if (!file.is(Kind::File))
        call.bad_argument(0);
    try {
        call.ici.run(file, into);
    } catch (const Error&) {
        call_named(call, "close", file);
        throw;
    }
    call_named(call, "close", file);
    return into;
}

// call(function, array) is no native function but two instructions, so that what it calls runs as
// if it had been called by its name.
Value make_call(Core& core) {
    auto code = std::make_unique<Code>();
    code->name = core.heap.string("call");
    code->slots = 1;
    code->vargs = 0;
    code->slot_names = {value_of(core.vargs_name)};
    code->slot_values = {Value()};
    code->registers = 2;
    code->instructions = {Instruction::make(Op::CallList, 1, 0, 0),
                          Instruction::make(Op::Return, 1, 0, 0)};
    core.heap.charge(code->bytes());
    auto* function = core.heap.make<FunctionObject>(Kind::Function);
    function->code = code.release();
    return value_of(function);
}

Value fail(Call& call) {
    std::string_view text;
    call.take("s", text);
    throw Error(std::string(text));
}

Value exit(Call& call) {
    if (call.count() > 1)
        call.bad_count(1);
    Value value = call.count() ? call[0] : Value();
    if (!value.is_null() && !value.is(Kind::Int) && !value.is(Kind::String))
        call.bad_argument(0);
    bool quiet = !value.is_true() || (value.is(Kind::String) && value.size() == 0);
    Error error(quiet ? "" : value.is(Kind::String) ? std::string(value.text()) : "program exit");
    error.ending = quiet ? Error::Ending::Quiet : Error::Ending::Loud;
    throw error;
}

Value collect(Call& call) {
    call.take("");
    call.ici.collect();
    return {};
}

constexpr Native table[] = {
    {"scope", scope}, {"vstack", scopes},           {"currentfile", current_file},
    {"parse", parse}, {"include", include},         {"fail", fail},
    {"exit", exit},   {"garbage_collect", collect},
};

} // namespace

constinit const std::span<const Native> script_functions = table;

void define_library(Core& core) {
    Value globals = value_of(core.globals);
    for (auto functions : {value_functions, number_functions, text_functions, script_functions,
                           file_functions, token_functions, format_functions})
        core.face.define_functions(globals, functions);
    core.face.define(globals, "call", make_call(core));
    bool files = core.options.file_functions;
    if (files)
        core.face.define_functions(globals, open_functions);
    if (core.options.dialect == Dialect::Album) {
        core.face.define_functions(globals, album_functions);
        Value arguments = core.face.make_array();
        for (const std::string& argument : core.options.arguments)
            core.face.push(arguments, core.face.make_string(argument));
        core.face.define(globals, "argv", arguments);
        if (files) {
            core.face.define_functions(globals, folder_functions);
            core.face.define_standard_files();
        }
    }
    core.pins.clear();
}

} // namespace ici
