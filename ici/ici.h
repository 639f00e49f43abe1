// The script language `ici`, ready to be built into a program.
//
// An Interpreter owns everything: values, scopes, open files, settings. There are no globals, so
// any number of interpreters live side by side, each used by one thread at a time.
//
//     ici::Interpreter script({.dialect = ici::Dialect::Page});
//     script.define_functions(script.globals(), {{"twice", [](ici::Call& call) {
//                                 int n;
//                                 call.take("i", n);
//                                 return ici::Value(n * 2);
//                             }}});
//     script.run_text("static answer; answer = twice(21);", "example");
//
// A Value is a small copyable thing. Numbers live in it; everything else is an object that the
// interpreter's collector frees when nothing refers to it. Two rules keep native code safe:
//   - inside a native function, everything it is given, makes or gets back stays until it returns;
//   - anywhere else a Value lives until a script has run; a Root keeps it for as long as needed.
// Every failure is an ici::Error; scripts turn std::bad_alloc into one. Other C++ exceptions thrown
// by native code pass through running scripts to whoever started them; no script can catch them.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <functional>
#include <initializer_list>
#include <memory>
#include <memory_resource>
#include <span>
#include <string>
#include <string_view>

namespace ici {

class Call;
class File;
class Interpreter;
class Stream;
class Type;
struct Object;

enum class Kind : uint8_t {
    Null,
    Int,
    Float,
    String,
    Regexp,
    Array,
    Struct,
    Set,
    Function,
    Pointer, // to the element of an aggregate under a key
    Memory,  // a block of bytes, words or double words
    File,
    Handle, // an object of the host, see Type
};

class Value {
public:
    Value() : bits_(0), kind_(Kind::Null) {}
    Value(int32_t integer) : bits_(uint32_t(integer)), kind_(Kind::Int) {}
    Value(double real) : real_(real), kind_(Kind::Float) {}
    template <std::same_as<bool> Bool>
    Value(Bool) = delete; // truth is the int 1 or 0
    Value(Kind kind, Object* object) : object_(object), kind_(kind) {}
    Value& operator=(int32_t integer) {
        bits_ = uint32_t(integer);
        kind_ = Kind::Int;
        return *this;
    }
    Value& operator=(double real) {
        real_ = real;
        kind_ = Kind::Float;
        return *this;
    }

    Kind kind() const { return kind_; }
    bool is(Kind kind) const { return kind_ == kind; }
    bool is_null() const { return kind_ == Kind::Null; }
    bool is_number() const { return kind_ == Kind::Int || kind_ == Kind::Float; }
    // Only the int 0 and NULL are false.
    bool is_true() const {
        return kind_ > Kind::Int || (kind_ == Kind::Int && uint32_t(bits_) != 0);
    }

    // What is asked for must fit the kind; check it first.
    int32_t integer() const { return int32_t(uint32_t(bits_)); }
    double real() const { return real_; }
    double number() const { return kind_ == Kind::Int ? double(integer()) : real_; }
    std::string_view text() const; // a String; a zero byte follows the characters
    Object* object() const { return object_; }

    // Length of a string, count of an array, struct or set, length of a memory block; else 1.
    size_t size() const;
    const Value& at(size_t index) const;    // an element of an Array, index < size()
    std::span<unsigned char> bytes() const; // of a Memory block
    unsigned unit() const;                  // of a Memory block: 1, 2 or 4 bytes
    File& file() const;                     // of a File
    void* native(const Type& type) const;   // the host's object in a Handle of that type, or none
    const Type* type() const;               // of a Handle
    uint32_t serial() const;                // of a Handle: unique in its interpreter, never 0
    bool is_atomic() const;                 // false for an array, struct or set that can change
    bool is_native_function() const;
    uint64_t bits() const { return bits_; }

private:
    union {
        uint64_t bits_;
        double real_;
        Object* object_;
    };
    Kind kind_;
};

// The identity of the language: equal ints, floats and strings are one object.
bool same(const Value& a, const Value& b);

// Keeps a value alive. It may outlive its interpreter and is NULL from then on.
class Root {
public:
    Root() = default;
    Root(Interpreter& ici, const Value& value);
    Root(const Root& other);
    Root(Root&& other) noexcept;
    Root& operator=(const Root& other);
    Root& operator=(Root&& other) noexcept;
    ~Root();
    const Value& get() const { return value_; }
    operator const Value&() const { return value_; }
    const Value* operator->() const { return &value_; }
    void reset();

private:
    friend class Interpreter;
    friend struct RootList;
    void link(Interpreter* ici);
    void unlink();
    Value value_;
    Interpreter* ici_ = nullptr;
    Root* before_ = nullptr;
    Root* after_ = nullptr;
};

// For native functions that work in turns: what was made or got since its beginning is let go at
// its end.
class Turn {
public:
    explicit Turn(Interpreter& ici);
    ~Turn();
    Turn(const Turn&) = delete;

private:
    Interpreter& ici_;
    size_t pins_;
};

// A script error. When it leaves the interpreter the message has its position in front, as in
// "page.txt, 12: division by 0"; `onerror` in the same text sees it bare.
class Error : public std::exception {
public:
    explicit Error(std::string message) : text(std::move(message)) {}
    const char* what() const noexcept override { return text.c_str(); }
    // How a script ended itself with exit(): no error at all, or an error that nothing catches.
    enum class Ending { None, Quiet, Loud };
    std::string text;
    // Album dialect: the functions that ran, innermost first, each as "\n  in name (file, 12)".
    std::string calls;
    Ending ending = Ending::None;
    bool unstoppable = false; // passes every `onerror`, as when the host stops the script
};

// Where scripts and their files come from and go to. The destructor closes.
class Stream {
public:
    virtual ~Stream() = default;
    // Hands over 1 to `size` bytes, 0 at the end. The interpreter only asks again when it has used
    // up all that it got, so a stream that stops early decides what is read ahead.
    virtual size_t read(void* to, size_t size);
    virtual bool write(const void* from, size_t size);
    virtual bool flush() { return true; }
    virtual long seek(long offset, int whence); // as fseek; what the script gets, -1 for failure
    virtual int close() { return 0; }
};

// Files of the system; none when they cannot be opened.
std::unique_ptr<Stream> open_system_file(const std::string& path, const std::string& mode);
// The process's own input (0), output (1) and error output (2).
std::unique_ptr<Stream> standard_stream(int number);

// A file as scripts and natives see it: a stream with its read-ahead. The parser takes its
// characters here too, so a native that runs in the middle of a text goes on reading right behind
// the ";".
class File {
public:
    File(std::unique_ptr<Stream> stream, std::string name, int first_line = 1);
    ~File();
    int get() { // the next byte or -1
        int c = next_ != end_ ? uint8_t(*next_++) : refill();
        line_ += c == '\n';
        return c;
    }
    void unget(int c);                  // one byte can always be put back
    size_t read(void* to, size_t size); // lines in here are not counted
    bool write(const void* from, size_t size);
    bool flush();
    long seek(long offset, int whence);
    bool at_end();
    int close(); // 0 for success, which includes every write before
    bool is_open() const { return stream_ != nullptr; }
    Stream* stream() const { return stream_.get(); }
    const std::string& name() const { return name_; }
    int line() const { return line_; }
    void set_line(int line) { line_ = line; }

private:
    int refill();
    std::unique_ptr<Stream> stream_;
    std::string name_;
    std::unique_ptr<char[]> buffer_;
    const char* next_ = nullptr;
    const char* end_ = nullptr;
    int line_;
    bool met_end_ = false;
    bool write_failed_ = false;
};

// A native function. `variant` tells apart names that share one routine.
struct Native {
    const char* name;
    Value (*run)(Call& call);
    intptr_t variant = 0;
};

// Where Call::take puts an argument.
struct Taken {
    enum { Integer, Real, Text, OpenFile, Any } as;
    void* to;
    Taken(int32_t& out) : as(Integer), to(&out) {}
    Taken(double& out) : as(Real), to(&out) {}
    Taken(std::string_view& out) : as(Text), to(&out) {}
    Taken(File*& out) : as(OpenFile), to(&out) {}
    Taken(Value& out) : as(Any), to(&out) {}
};

// What a native function knows about being called.
class Call {
public:
    Interpreter& ici;
    const Native& native;
    const Value self; // the item of a method call, else NULL

    size_t count() const { return count_; }
    const Value& operator[](size_t index) const { return arguments_[index]; }
    std::span<const Value> arguments() const { return {arguments_, count_}; }

    // Checks the arguments against one letter each and stores them:
    //   i int    f float    n number    s string    a array    d struct    u file    p pointer
    //   m memory block    h handle    o anything    - anything, not stored    * all the rest
    // A capital asks for a pointer to such a thing and stores what it points to. Any letter can
    // fill a Value; i can fill an int32_t, f and n a double, s a std::string_view and u a File*.
    template <class... Outs>
    void take(const char* letters, Outs&... outs) {
        const Taken taken[] = {Taken(outs)..., Taken(unused_)};
        check(letters, taken, sizeof...(outs));
    }
    // The handle of that type at an argument; fails when it is anything else.
    void* handle(size_t index, const Type& type) const;
    // Stores a result through a pointer argument.
    void store(size_t index, const Value& value);

    [[noreturn]] void bad_argument(size_t index) const; // counted from 0
    [[noreturn]] void bad_count(int takes) const;

    Call(Interpreter& owner, const Native& function, const Value& item, const Value* arguments,
         size_t count)
        : ici(owner), native(function), self(item), arguments_(arguments), count_(count) {}

private:
    void check(const char* letters, const Taken* taken, size_t count);
    const Value* arguments_;
    size_t count_;
    Value unused_;
};

enum class Operator : uint8_t { // in the order of the language's operator table, from 1
    Multiply = 1,
    Divide,
    Modulo,
    Add,
    Subtract,
    ShiftRight,
    ShiftLeft,
    In,
    Rin,
    Out,
    Rout,
    Atop,
    Ratop,
    Xor,
    Over,
    Rover,
    Plusw,
    Plusc,
    Less,
    Greater,
    LessEqual,
    GreaterEqual,
    Equal,
    NotEqual,
    Match,
    NoMatch,
    MatchText,
    MatchTexts,
    BitAnd,
    BitXor,
    BitOr,
};

// A kind of native object that scripts hold. Derive from it what the objects can do; the defaults
// refuse with the language's own messages. A type must outlive the interpreters that know it.
class Type {
public:
    explicit Type(const char* type_name) : name(type_name) {}
    virtual ~Type() = default;
    const char* const name; // what typeof() answers

    // Gives back the reference that make_handle took over.
    virtual void release(void* native) const = 0;
    // Answers false when it has no such operator. One operand at least is of this type. Assignment
    // forms come as their plain operator.
    virtual bool binary(Interpreter& ici, Operator op, const Value& left, const Value& right,
                        Value& result) const;
    virtual bool fetch(Interpreter& ici, void* native, const Value& key, Value& result) const;
    virtual bool assign(Interpreter& ici, void* native, const Value& key, const Value& value) const;
    virtual bool call(Call& call, void* native, Value& result) const;
    // Tells the collector which values the native object holds, by calling `mark` on each.
    virtual void mark(void* native, const std::function<void(const Value&)>& mark) const;
    virtual Value deep_copy(Interpreter& ici, const Value& handle) const; // the handle itself
    // The bytes that hang on the native object. They make the collector run sooner.
    virtual size_t size(void* native) const;
};

enum class Dialect {
    Page,  // page descriptions: the core language
    Album, // the core, method calls with `this`, look-behind in expressions, more built-in
           // functions
};

struct Options {
    Dialect dialect = Dialect::Page;
    // The eleven words "in", "over", "plusc" and so on are operators on drawables.
    bool compositing = false;
    // Bytes that values may take before a script fails with "ran out of memory".
    size_t memory_limit = size_t(2) << 30;
    // Where the memory comes from; by default the ordinary heap.
    std::pmr::memory_resource* memory = nullptr;
    // Asked after 20 calls of native functions, which may take long, and after some hundred steps
    // of script code; false ends the script with "aborted", which nothing catches.
    std::function<bool()> keep_going = {};
    // Opens a file for fopen() and include(), or answers none. By default, files of the system.
    std::function<std::unique_ptr<Stream>(const std::string& path, const std::string& mode)> open =
        {};
    // How the names that scripts use for files and folders become the system's own, and back. By
    // default they are the same.
    std::function<std::string(const std::string&)> system_path = {};
    std::function<std::string(const std::string&)> script_path = {};
    // Told when `onerror` catches an error, so that a host can drop its own pending one.
    std::function<void(const Error&)> error_caught = {};
    // Album dialect: whether what goes to `stdout` reaches the process's own. It never fails.
    bool prints = false;
    // Collects after every allocation, so that a value which native code holds without a Root goes
    // at once. Very slow.
    bool collect_always = false;
    // Whether the built-in functions can reach files and folders by name.
    bool file_functions = true;
    // What scripts see as the array `argv` (album dialect).
    std::span<const std::string> arguments = {};
};

class Interpreter {
public:
    explicit Interpreter(Options options = {});
    ~Interpreter();
    Interpreter(const Interpreter&) = delete;
    Interpreter& operator=(const Interpreter&) = delete;

    // Scopes. A running text sees a chain of structs: its own variables (auto), those of its file
    // (static), then what it was given. globals() holds the built-in functions, and below it is the
    // pair of structs that texts run in by default.
    Value globals() const;
    Value default_scope() const;
    Value new_scope(const Value& outer); // the auto struct; its super is the static struct
    Value scope();                       // of whatever runs now, else default_scope()
    void define_functions(const Value& scope, std::span<const Native> table);
    void define_functions(const Value& scope, std::initializer_list<Native> table) {
        define_functions(scope, std::span(table.begin(), table.size()));
    }
    // The process's own `stdin`, `stdout` and `stderr`, which functions such as printf() look for.
    // Album scripts that can reach files have them; for pages the host decides.
    void define_standard_files();
    bool look_up(std::string_view name, Value& value); // from the scope of whatever runs now

    // Running text. One statement after another is read and run; the text is not read past the
    // ";" or "}" that ends a statement before that statement has run (only "if" looks for an
    // "else").
    void run(const Value& file, const Value& scope);
    void run_text(std::string_view text, std::string name = {}, const Value& scope = {});
    // Reads a file of someone else: declarations with literals, arithmetic, its own variables and
    // BASE64_decode. Gives a struct of its variables, a plain tree in which nothing is shared and
    // all numbers are finite. Time and memory follow the size of the file.
    Value run_data(const Value& file);
    Value current_file(); // the file that the innermost running text is read from, or NULL

    // Calling functions.
    Value call(const Value& function, std::span<const Value> arguments, const Value& self = {});
    Value call(const Value& function, std::initializer_list<Value> arguments) {
        return call(function, std::span(arguments.begin(), arguments.size()));
    }
    Value call(std::string_view name, std::initializer_list<Value> arguments);
    // Calls by a format of key letters, "o=sif": the result, then the arguments. o takes a Value*,
    // i an int, f a double, s a text; results go to Value*, int*, double*, std::string*. "q" keeps
    // the argument before it from being looked up: page dialect only, where the letter s and string
    // objects are names. "o@" makes the first argument the item whose method `function` names.
    void call_format(const Value& function, const char* format, ...);
    void call_format(std::string_view name, const char* format, ...);

    // Making values.
    Value make_string(std::string_view text);
    Value make_array(size_t room = 0);
    Value make_array(std::initializer_list<Value> elements);
    Value make_struct(const Value& super = {});
    Value make_set();
    Value make_pointer(const Value& aggregate, const Value& key);
    Value make_memory(size_t count, unsigned unit = 1); // zeroed
    // Around bytes of the host; `release` may be none.
    Value make_memory(void* base, size_t count, unsigned unit, void (*release)(void*));
    Value make_file(std::unique_ptr<Stream> stream, std::string name, int first_line = 1);
    Value make_text_file(std::string text, std::string name = {}); // reads the text
    Value make_function(const Native& native);
    Value make_regexp(std::string_view pattern);
    // One script object stands for one native object: asked again, the same handle comes back and
    // the reference that came with the call is released.
    Value make_handle(const Type& type, void* native);
    Value find_handle(uint32_t serial) const; // NULL when it is gone

    // Reading and changing aggregates with the rules of the language: fetch gives NULL for what is
    // not there; assign changes the super that holds the key, unless that one is atomic.
    Value fetch(const Value& aggregate, const Value& key);
    Value fetch(const Value& aggregate, std::string_view key);
    void assign(const Value& aggregate, const Value& key, const Value& value);
    void assign(const Value& aggregate, std::string_view key, const Value& value);
    // The same in the struct itself, whatever its supers hold.
    void define(const Value& structure, std::string_view name, const Value& value);
    void remove(const Value& structure, const Value& key);
    Value super(const Value& structure) const;
    void set_super(const Value& structure, const Value& super);
    void push(const Value& array, const Value& element);
    // Walks a struct (keys and values) or a set (keys) in its order, starting with position 0.
    // What was found may be removed on the way.
    bool next(const Value& aggregate, size_t& position, Value& key, Value& value) const;

    // The unchangeable value of that content: equal contents give the same value.
    Value atom(const Value& value);
    // Leaves out supers, keys that begin with "_", and array elements with a true
    // `_dont_store_in_undo`.
    Value deep_atom(const Value& value);
    Value deep_copy(const Value& value);

    std::string describe(const Value& value) const; // the short form that messages use
    const char* type_name(const Value& value) const;
    const Options& options() const;
    size_t memory_used() const;
    // Frees what nothing refers to; outside of natives that includes Values without a Root.
    void collect();
    // The same, unless little has been made since the last time. For a host with nothing to do.
    void collect_if_worthwhile();

    struct Core; // the parts inside
    Core& core() { return *core_; }

private:
    std::unique_ptr<Core> core_;
};

} // namespace ici
