#include "rxapi11/ici/script.h"

#include "rxapi11/general/stream.h"
#include "rxapi11/general/version.h"
#include "rxapi11/tile/device.h"

#include <numbers>

namespace {

// The script's values live in the pool like everything else.
class PoolMemory final : public std::pmr::memory_resource {
    void* do_allocate(size_t size, size_t) override {
        return pool_allocator<char>().allocate(size);
    }
    void do_deallocate(void* block, size_t size, size_t) override {
        pool_allocator<char>().deallocate(static_cast<char*>(block), size);
    }
    bool do_is_equal(const memory_resource& other) const noexcept override {
        return this == &other;
    }
};

// A stream of the library as scripts use it.
class ScriptStream final : public ici::Stream {
public:
    explicit ScriptStream(std::unique_ptr<stream> file) : file(std::move(file)) {}
    ~ScriptStream() override { close(); }

    size_t read(void* to, size_t size) override { return file ? file->read(to, size) : 0; }
    bool write(const void* from, size_t size) override {
        return file && file->write(from, size) == size;
    }
    bool flush() override { return file && file->flush(); }
    long seek(long offset, int whence) override {
        return file && file->seek(offset, whence) ? 0 : -1;
    }
    int close() override {
        const auto closed = std::move(file);
        return !closed || closed->close() ? 0 : -1;
    }

private:
    std::unique_ptr<stream> file;
};

std::unique_ptr<ici::Stream> open_file(Core& core, const std::string& name,
                                       const std::string& mode) {
    const bool writes = mode.find_first_of("wa+") != mode.npos;
    if (writes && !rx_script_of(core).may_write_files)
        return nullptr;
    ErrorsAside aside(core); // the script has a message of its own
    auto file = stream_open(core, name, mode);
    return file ? std::make_unique<ScriptStream>(std::move(file)) : nullptr;
}

ici::Options script_options(Core& core) {
    static PoolMemory memory;
    ici::Options options;
    options.compositing = true;
    options.memory = &memory;
    options.keep_going = [&core] { return !core.aborted(); };
    options.open = [&core](const std::string& name, const std::string& mode) {
        return open_file(core, name, mode);
    };
    options.error_caught = [&core](const ici::Error&) { error_clear(core); };
    return options;
}

} // namespace

rx_script::Keys::Keys(ici::Interpreter& ici)
    : a(ici, ici.make_string("a")), b(ici, ici.make_string("b")), c(ici, ici.make_string("c")),
      d(ici, ici.make_string("d")), tx(ici, ici.make_string("tx")), ty(ici, ici.make_string("ty")) {
}

rx_script::rx_script(::Core& library)
    : Interpreter(script_options(library)), library(library), keys(*this) {
    // Tiles that scripts hold are counted here until the end.
    tile_usage(library);
    define_variables();
}

void rx_script::define_variables() {
    const ici::Value scope = globals();
    constexpr const char* names[] = {"stdin", "stdout", "stderr"};
    for (int i = 0; i < 3; i++)
        if (auto file = stream_standard(i))
            define(scope, names[i],
                   make_file(std::make_unique<ScriptStream>(std::move(file)), names[i]));
    define(scope, "pi", std::numbers::pi);
    define(scope, "software_name", make_string(library_version.software_name));
    define(scope, "software_number", library_version.software_number);
    define(scope, "platform_name", make_string(library_version.platform_name));
    define(scope, "platform_number", library_version.platform_number);
}

rx_script& rx_script_of(Core& core) {
    return core.state<rx_script>();
}

void rx_fail(Core& core) {
    const char* text = error_text(core);
    ici::Error error(text ? text : "error");
    error.unstoppable = core.refused;
    error_clear(core);
    throw error;
}
