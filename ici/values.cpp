// The public face of values, roots and calls.
#include "ici/core.h"
#include "ici/operators.h"

namespace ici {

std::string_view Value::text() const {
    return string_of(*this)->view();
}

size_t Value::size() const {
    switch (kind_) {
    case Kind::String:
        return string_of(*this)->length;
    case Kind::Array:
        return array_of(*this)->count;
    case Kind::Struct:
        return struct_of(*this)->table.live;
    case Kind::Set:
        return as<SetObject>(*this)->table.live;
    case Kind::Memory:
        return as<MemoryObject>(*this)->count;
    default:
        return 1;
    }
}

const Value& Value::at(size_t index) const {
    return array_of(*this)->elements[index];
}

std::span<unsigned char> Value::bytes() const {
    auto* memory = as<MemoryObject>(*this);
    return {memory->base, memory->count * memory->unit};
}

unsigned Value::unit() const {
    return as<MemoryObject>(*this)->unit;
}
File& Value::file() const {
    return *as<FileObject>(*this)->file;
}

void* Value::native(const Type& type) const {
    bool fits = kind_ == Kind::Handle && as<HandleObject>(*this)->type == &type;
    return fits ? as<HandleObject>(*this)->native : nullptr;
}

const Type* Value::type() const {
    return kind_ == Kind::Handle ? as<HandleObject>(*this)->type : nullptr;
}

uint32_t Value::serial() const {
    return kind_ == Kind::Handle ? as<HandleObject>(*this)->serial : 0;
}

bool Value::is_atomic() const {
    bool changes = kind_ == Kind::Array || kind_ == Kind::Struct || kind_ == Kind::Set;
    return !changes || object_->has(Object::Atomic);
}

bool Value::is_native_function() const {
    return kind_ == Kind::Function && object_->has(Object::IsNative);
}

bool same(const Value& a, const Value& b) {
    if (identical(a, b))
        return true;
    if (!a.is(Kind::String) || !b.is(Kind::String))
        return false;
    bool once = a.object()->has(Object::Interned) && b.object()->has(Object::Interned);
    return !once && a.text() == b.text();
}

// Roots

Root::Root(Interpreter& ici, const Value& value) : value_(value) {
    link(&ici);
}
Root::Root(const Root& other) : value_(other.value_) {
    link(other.ici_);
}
Root::Root(Root&& other) noexcept : value_(other.value_) {
    link(other.ici_);
    other.reset();
}
Root::~Root() {
    unlink();
}

Root& Root::operator=(const Root& other) {
    if (this != &other) {
        unlink();
        value_ = other.value_;
        link(other.ici_);
    }
    return *this;
}

Root& Root::operator=(Root&& other) noexcept {
    if (this != &other) {
        *this = other;
        other.reset();
    }
    return *this;
}

void Root::reset() {
    unlink();
    value_ = Value();
}

void Root::link(Interpreter* ici) {
    ici_ = ici;
    if (!ici)
        return;
    Root*& first = ici->core().roots;
    before_ = nullptr;
    after_ = first;
    if (first)
        first->before_ = this;
    first = this;
}

void Root::unlink() {
    if (!ici_)
        return;
    (before_ ? before_->after_ : ici_->core().roots) = after_;
    if (after_)
        after_->before_ = before_;
    ici_ = nullptr;
}

void RootList::mark(Root* first, Heap& heap) {
    for (Root* root = first; root; root = root->after_)
        heap.mark(root->value_);
}

void RootList::orphan(Root* first) {
    while (first) {
        Root* next = first->after_;
        first->ici_ = nullptr;
        first->value_ = Value();
        first = next;
    }
}

// Calls

void Call::bad_argument(size_t index) const {
    std::string given = index < count_ ? describe(arguments_[index]) : "a NULL";
    throw Error("argument " + std::to_string(index + 1) + " of " + native.name +
                "() incorrectly supplied as " + given);
}

void Call::bad_count(int takes) const {
    throw Error(std::to_string(count_) + " arguments given to " + native.name + ", but it takes " +
                std::to_string(takes));
}

static bool fits(char letter, const Value& value) {
    switch (letter) {
    case 'a':
        return value.is(Kind::Array);
    case 'd':
        return value.is(Kind::Struct);
    case 'f':
        return value.is(Kind::Float);
    case 'h':
        return value.is(Kind::Handle);
    case 'i':
        return value.is(Kind::Int);
    case 'm':
        return value.is(Kind::Memory);
    case 'n':
        return value.is_number();
    case 'p':
        return value.is(Kind::Pointer);
    case 's':
        return value.is(Kind::String);
    case 'u':
        return value.is(Kind::File);
    default:
        return true;
    }
}

void Call::check(const char* letters, const Taken* taken, size_t count) {
    size_t index = 0;
    for (const char* letter = letters; *letter && *letter != '*'; letter++, index++) {
        if (index >= count_)
            bad_count(int(std::strlen(letters)));
        if (*letter == '-')
            continue;
        Value value = arguments_[index];
        char kind = *letter;
        if (kind >= 'A' && kind <= 'Z') {
            if (!value.is(Kind::Pointer))
                bad_argument(index);
            try {
                value = ici.fetch(value, Value(0));
            } catch (const Error&) {
                bad_argument(index);
            }
            kind = char(kind - 'A' + 'a');
        }
        if (!fits(kind, value))
            bad_argument(index);
        if (count == 0)
            continue;
        // A host that asks for the text of anything gets strings only.
        if ((taken->as == Taken::Text && !value.is(Kind::String)) ||
            (taken->as == Taken::OpenFile && !value.is(Kind::File)))
            bad_argument(index);
        switch (taken->as) {
        case Taken::Integer:
            *static_cast<int32_t*>(taken->to) = value.integer();
            break;
        case Taken::Real:
            *static_cast<double*>(taken->to) = value.number();
            break;
        case Taken::Text:
            *static_cast<std::string_view*>(taken->to) = value.text();
            break;
        case Taken::OpenFile:
            *static_cast<File**>(taken->to) = &value.file();
            break;
        case Taken::Any:
            *static_cast<Value*>(taken->to) = value;
            break;
        }
        taken++;
        count--;
    }
    if (index < count_ && letters[index] != '*')
        bad_count(int(index));
}

void* Call::handle(size_t index, const Type& type) const {
    void* native_object = index < count_ ? arguments_[index].native(type) : nullptr;
    if (!native_object)
        bad_argument(index);
    return native_object;
}

void Call::store(size_t index, const Value& value) {
    if (index >= count_ || !arguments_[index].is(Kind::Pointer))
        bad_argument(index);
    ici.assign(arguments_[index], Value(0), value);
}

} // namespace ici
