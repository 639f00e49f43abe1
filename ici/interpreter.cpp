#include "ici/library.h"
#include "ici/machine.h"
#include "ici/operators.h"
#include "ici/table.h"

#include <cstdarg>

namespace ici {

namespace {

// What album scripts print is for whoever works on them. A program started from a desktop may have
// no output at all, and that must not stop a script.
class Remarks final : public Stream {
public:
    explicit Remarks(std::unique_ptr<Stream> to) : to_(std::move(to)) {}
    bool write(const void* from, size_t size) override {
        if (to_)
            to_->write(from, size);
        return true;
    }
    bool flush() override {
        if (to_)
            to_->flush();
        return true;
    }

private:
    std::unique_ptr<Stream> to_;
};

} // namespace

Core::Core(Interpreter& owner, Options&& chosen, Bare)
    : face(owner), options(std::move(chosen)), heap(*this, options.memory, options.memory_limit) {
    if (options.collect_always)
        heap.collect_always();
}

// What the bare core owns is given back when memory runs out on the way.
Core::Core(Interpreter& owner, Options&& chosen) : Core(owner, std::move(chosen), Bare()) {
    constexpr size_t FirstStack = 4096;
    stacks.reserve(1);
    auto* registers = static_cast<Value*>(heap.allocate(FirstStack * sizeof(Value)));
    std::fill(registers, registers + FirstStack, Value());
    stacks.push_back({registers, registers + FirstStack});
    frame = static_cast<Frame*>(heap.allocate(sizeof(Frame)));
    *frame = {};
    frame->registers = registers;
    frame->limit = registers + FirstStack;

    for (int c = 0; c < 256; c++) {
        char letter = char(c);
        letters[c] = heap.string({&letter, 1});
    }
    empty = heap.string("");
    error_name = heap.string("error");
    this_name = heap.string("this");
    vargs_name = heap.string("vargs");
    constexpr const char* words[] = {"array",   "set",    "struct", "func",  "NULL",   "in",
                                     "onerror", "else",   "auto",   "break", "case",   "continue",
                                     "default", "do",     "extern", "for",   "forall", "if",
                                     "return",  "static", "switch", "while", "try"};
    for (size_t i = 0; i < std::size(words); i++) {
        keywords[i + 1] = heap.string(words[i]);
        keywords[i + 1]->flags |= Object::Keyword;
    }
    for (size_t i = 0; options.compositing && i < std::size(operator_words); i++) {
        operator_words[i] = heap.string(BinaryOperators[op::In + i].text);
        operator_words[i]->flags |= Object::Operator;
    }
    globals = heap.structure();
    scope = heap.structure(heap.structure(globals));
    frame->names = scope;
}

Core::~Core() {
    RootList::orphan(roots);
    for (Frame* one = frame; one;) {
        Frame* above = one->above;
        heap.release(one, sizeof(Frame));
        one = above;
    }
    for (auto [first, last] : stacks)
        heap.release(first, size_t(last - first) * sizeof(Value));
}

Entry* Core::try_look_up(StructObject* from, StringObject* name) {
    StructObject* holder = from;
    return find_in_chain(holder, value_of(name));
}

Entry* Core::look_up_slowly(StructObject* from, StringObject* name, StructObject*& holder,
                            NameCache& cache) {
    holder = from;
    Entry* entry = find_in_chain(holder, value_of(name));
    if (!entry)
        throw Error("\"" + std::string(name->view()) + "\" undefined");
    for (StructObject* one = from; one != holder; one = one->super)
        one->flags |= Object::Watched;
    holder->flags |= Object::Watched;
    heap.kept_atoms.written(holder); // Variables are written without further questions.
    cache = {name, from, version, entry, holder};
    return entry;
}

Interpreter::Interpreter(Options options) : core_(new Core(*this, std::move(options))) {
    define_library(*core_);
}
Interpreter::~Interpreter() = default;

const Options& Interpreter::options() const {
    return core_->options;
}
size_t Interpreter::memory_used() const {
    return core_->heap.used();
}

void Interpreter::collect() {
    if (core_->entries == 0)
        core_->pins.clear();
    core_->heap.collect();
    core_->heap.free_spares();
}

void Interpreter::collect_if_worthwhile() {
    if (core_->heap.has_grown())
        collect();
}

Turn::Turn(Interpreter& ici) : ici_(ici), pins_(ici.core().pins.size()) {}
Turn::~Turn() {
    ici_.core().pins.resize(pins_);
}

// Scopes

Value Interpreter::globals() const {
    return value_of(core_->globals);
}
Value Interpreter::default_scope() const {
    return value_of(core_->scope);
}

Value Interpreter::new_scope(const Value& outer) {
    StructObject* around = outer.is(Kind::Struct) ? struct_of(outer) : nullptr;
    return core_->pin(core_->heap.structure(core_->heap.structure(around)));
}

Value Interpreter::scope() {
    return value_of(scope_of(*core_, current_frame(*core_)));
}

void Interpreter::define_functions(const Value& scope, std::span<const Native> table) {
    for (const Native& native : table)
        define(scope, native.name, make_function(native));
}

void Interpreter::define_standard_files() {
    constexpr const char* names[] = {"stdin", "stdout", "stderr"};
    for (int i = 0; i < 3; i++) {
        std::unique_ptr<Stream> stream = standard_stream(i);
        if (i == 1 && options().dialect == Dialect::Album)
            stream = std::make_unique<Remarks>(options().prints ? std::move(stream) : nullptr);
        define(globals(), names[i], make_file(std::move(stream), names[i]));
    }
}

bool Interpreter::look_up(std::string_view name, Value& value) {
    Frame* frame = current_frame(*core_);
    StringObject* key = core_->heap.intern(core_->heap.string(name));
    if (frame->function && !frame->named)
        for (uint32_t i = 0; i < frame->code->slots; i++)
            if (frame->code->slot_names[i].object() == key) {
                value = frame->registers[i];
                return true;
            }
    Entry* entry = core_->try_look_up(frame->names, key);
    if (entry)
        value = entry->value;
    return entry != nullptr;
}

// Running and calling

void Interpreter::run(const Value& file, const Value& scope) {
    ici::run_text(*core_, as<FileObject>(file),
                  scope.is(Kind::Struct) ? struct_of(scope) : core_->scope);
}

void Interpreter::run_text(std::string_view text, std::string name, const Value& scope) {
    Root file(*this, make_file(std::make_unique<TextStream>(text), std::move(name)));
    try {
        run(file, scope);
    } catch (...) {
        file->file().close(); // the text belongs to the caller
        throw;
    }
    file->file().close();
}

Value Interpreter::run_data(const Value& file) {
    return core_->pin(read_data(*core_, file.file()));
}

Value Interpreter::current_file() {
    return core_->parser ? value_of(core_->parser->file()) : Value();
}

Value Interpreter::call(const Value& function, std::span<const Value> arguments,
                        const Value& self) {
    return ici::call(*core_, function, arguments, self);
}

Value Interpreter::call(std::string_view name, std::initializer_list<Value> arguments) {
    Value function;
    if (!look_up(name, function))
        throw Error("\"" + std::string(name) + "\" undefined");
    return call(function, arguments);
}

// Values

Value Interpreter::make_string(std::string_view text) {
    return core_->pin(core_->heap.string(text));
}
Value Interpreter::make_array(size_t room) {
    return core_->pin(core_->heap.array(room));
}

Value Interpreter::make_array(std::initializer_list<Value> elements) {
    ArrayObject* array = core_->heap.array(elements.size());
    for (const Value& element : elements)
        core_->heap.append(array, element);
    return core_->pin(array);
}

Value Interpreter::make_struct(const Value& super) {
    return core_->pin(core_->heap.structure(super.is(Kind::Struct) ? struct_of(super) : nullptr));
}

Value Interpreter::make_set() {
    return core_->pin(core_->heap.set());
}

Value Interpreter::make_pointer(const Value& aggregate, const Value& key) {
    return core_->pin(ici::make_pointer(*core_, aggregate, key));
}

Value Interpreter::make_memory(size_t count, unsigned unit) {
    if (count > size_t(INT32_MAX))
        throw Error("ran out of memory");
    auto* memory = core_->heap.make<MemoryObject>(Kind::Memory);
    memory->unit = unit;
    memory->owned = true;
    if (count) {
        memory->base = static_cast<unsigned char*>(core_->heap.allocate(count * unit));
        memory->count = count;
        std::memset(memory->base, 0, count * unit);
    }
    return core_->pin(memory);
}

Value Interpreter::make_memory(void* base, size_t count, unsigned unit, void (*release)(void*)) {
    auto* memory = core_->heap.make<MemoryObject>(Kind::Memory);
    memory->unit = unit;
    memory->base = static_cast<unsigned char*>(base);
    memory->count = count;
    memory->release = release;
    return core_->pin(memory);
}

Value Interpreter::make_file(std::unique_ptr<Stream> stream, std::string name, int first_line) {
    auto* file = core_->heap.make<FileObject>(Kind::File);
    file->file = new File(std::move(stream), std::move(name), first_line);
    return core_->pin(file);
}

Value Interpreter::make_text_file(std::string text, std::string name) {
    return make_file(std::make_unique<TextStream>(std::move(text)), std::move(name));
}

Value Interpreter::make_function(const Native& native) {
    auto* function = core_->heap.make<NativeObject>(Kind::Function);
    function->flags |= Object::IsNative;
    function->name = core_->heap.intern(core_->heap.string(native.name));
    function->native = {function->name->characters, native.run, native.variant};
    return core_->pin(function);
}

Value Interpreter::make_regexp(std::string_view pattern) {
    return core_->pin(compile_regexp(*core_, pattern));
}

Value Interpreter::make_handle(const Type& type, void* native) {
    return core_->pin(core_->heap.handle(type, native));
}

Value Interpreter::find_handle(uint32_t serial) const {
    return value_of(core_->heap.find_handle(serial));
}

// Aggregates

Value Interpreter::fetch(const Value& aggregate, const Value& key) {
    return core_->pin(ici::fetch(*core_, aggregate, key));
}

Value Interpreter::fetch(const Value& aggregate, std::string_view key) {
    return fetch(aggregate, value_of(core_->heap.string(key)));
}

void Interpreter::assign(const Value& aggregate, const Value& key, const Value& value) {
    ici::assign(*core_, aggregate, key, value);
}

void Interpreter::assign(const Value& aggregate, std::string_view key, const Value& value) {
    assign(aggregate, value_of(core_->heap.string(key)), value);
}

void Interpreter::define(const Value& structure, std::string_view name, const Value& value) {
    ici::define(*core_, struct_of(structure), core_->heap.key(value_of(core_->heap.string(name))),
                value);
}

void Interpreter::remove(const Value& structure, const Value& key) {
    ici::remove(*core_, struct_of(structure), core_->heap.key(key));
}

Value Interpreter::super(const Value& structure) const {
    return value_of(struct_of(structure)->super);
}

void Interpreter::set_super(const Value& structure, const Value& super) {
    ici::set_super(*core_, struct_of(structure),
                   super.is(Kind::Struct) ? struct_of(super) : nullptr);
}

void Interpreter::push(const Value& array, const Value& element) {
    if (array.is_atomic())
        throw Error("attempt to push atomic array");
    core_->heap.kept_atoms.written(array.object());
    core_->heap.append(array_of(array), element);
}

bool Interpreter::next(const Value& aggregate, size_t& position, Value& key, Value& value) const {
    const Entry* entry = next_entry(aggregate.is(Kind::Struct) ? struct_of(aggregate)->table
                                                               : as<SetObject>(aggregate)->table,
                                    position);
    if (!entry)
        return false;
    key = entry->key;
    value = entry->value;
    return true;
}

Value Interpreter::atom(const Value& value) {
    return core_->pin(ici::atom(*core_, value));
}
Value Interpreter::deep_atom(const Value& value) {
    return core_->pin(ici::deep_atom(*core_, value));
}
Value Interpreter::deep_copy(const Value& value) {
    return core_->pin(ici::deep_copy(*core_, value));
}
std::string Interpreter::describe(const Value& value) const {
    return ici::describe(value);
}
const char* Interpreter::type_name(const Value& value) const {
    return ici::type_name(value);
}

// Types

bool Type::binary(Interpreter&, Operator, const Value&, const Value&, Value&) const {
    return false;
}
bool Type::fetch(Interpreter&, void*, const Value&, Value&) const {
    return false;
}
bool Type::assign(Interpreter&, void*, const Value&, const Value&) const {
    return false;
}
bool Type::call(Call&, void*, Value&) const {
    return false;
}
void Type::mark(void*, const std::function<void(const Value&)>&) const {}
Value Type::deep_copy(Interpreter&, const Value& handle) const {
    return handle;
}
size_t Type::size(void*) const {
    return 0;
}

} // namespace ici
