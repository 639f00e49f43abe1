#include "albumist/foundation/script_host.h"

#include <cassert>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <thread>
#include <utility>

#include "albumist/foundation/exception.h"
#include "platform/base/module.h"
#include "platform/base/path.h"

namespace {

std::unique_ptr<ici::Interpreter> interpreter;
std::thread::id script_thread;

} // namespace

// All keys of the program. They come to be before main or when a module is loaded.
struct ScriptKeys {
    static inline constinit ScriptKey* first = nullptr;

    static void Intern(ScriptKey& key) {
        key.value_ = ici::Root(*interpreter, interpreter->make_string(key.text_));
    }
    static void InternAll() {
        for (ScriptKey* key = first; key; key = key->next_)
            Intern(*key);
    }
    static void ReleaseAll() {
        for (ScriptKey* key = first; key; key = key->next_)
            key->value_.reset();
    }
    static ScriptKey* Add(ScriptKey* key) { return std::exchange(first, key); }
};

ScriptKey::ScriptKey(const char* text) : text_(text), next_(ScriptKeys::Add(this)) {
    if (interpreter)
        ScriptKeys::Intern(*this);
}

void StartScripting(std::span<const std::string> arguments, ScriptOutput output) {
    ici::Options options;
    options.dialect = ici::Dialect::Album;
    options.system_path = [](const std::string& path) { return platform::SystemPath(path); };
    options.script_path = [](const std::string& path) { return platform::ProgramPath(path); };
    options.arguments = arguments;
    options.collect_always = std::getenv("ALBUMIST_COLLECT_ALWAYS") != nullptr;
    const bool debugging = std::getenv("ALBUMIST_DEBUG") != nullptr;
    options.prints = debugging || output == ScriptOutput::shown;
    if (debugging)
        options.error_caught = [](const ici::Error& error) {
            std::fprintf(stderr, "A script caught: %s%s\n", error.what(), error.calls.c_str());
        };
    interpreter = std::make_unique<ici::Interpreter>(std::move(options));
    script_thread = std::this_thread::get_id();
    ScriptKeys::InternAll();
    interpreter->define(interpreter->globals(), "APP_dir",
                        interpreter->make_string(platform::GetProgramFolder()));
}

void StopScripting() {
    ScriptKeys::ReleaseAll();
    interpreter.reset();
}

bool IsScripting() {
    return interpreter != nullptr;
}

ici::Interpreter& Scripting() {
    assert(interpreter && std::this_thread::get_id() == script_thread);
    return *interpreter;
}

ici::Value OpenScriptResource(const platform::ResourceName& name,
                              const platform::ResourceName& type,
                              const platform::Resources* module) {
    const platform::ResourceData data = UT_LoadResource(name, type, module);
    if (data.empty())
        ThrowAppError("Not an application resource\n");
    return Scripting().make_text_file(std::string(data.begin(), data.end()), name.text());
}

void RunScriptResource(const platform::ResourceName& name, const platform::Resources* module) {
    const ici::Value file = OpenScriptResource(name, "ICI", module);
    try {
        Scripting().run(file, Scripting().default_scope());
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}
