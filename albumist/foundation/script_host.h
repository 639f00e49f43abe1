// The album program's script interpreter. The album itself is a structure in it, so it runs from
// the start of the program to its end, on the program's thread and nowhere else.
//
// script_call.h calls scripts, script_native.h lets scripts call C++, script_value.h reads and
// makes their values.
#pragma once

#include <cstddef>
#include <span>
#include <string>

#include "albumist/foundation/resource.h"
#include "ici/ici.h"

// Starts the interpreter with the variable `APP_dir`, the program's folder, and interns the keys.
// Scripts see `arguments` as `argv`.
//
// Two variables of the environment help to find faults: ALBUMIST_DEBUG shows what scripts print and
// the errors that they catch; ALBUMIST_COLLECT_ALWAYS frees at once what C++ holds without a root.
enum class ScriptOutput { dropped, shown };
void StartScripting(std::span<const std::string> arguments = {},
                    ScriptOutput output = ScriptOutput::dropped);
void StopScripting();
bool IsScripting();
ici::Interpreter& Scripting(); // Only between the two.

// A script that the program carries, opened for reading. A missing one throws "Not an application
// resource".
ici::Value OpenScriptResource(const platform::ResourceName& name,
                              const platform::ResourceName& type = "ICI",
                              const platform::Resources* module = nullptr);
// Runs it in the scope that all album scripts share.
void RunScriptResource(const platform::ResourceName& name,
                       const platform::Resources* module = nullptr);

// The name of a member as scripts compare it: one string, made when scripting starts, so that
// looking it up hashes no text. Written `ICI_Fetch(page, "width"_key)`.
class ScriptKey {
public:
    explicit ScriptKey(const char* text);
    const ici::Value& value() const { return value_.get(); }

private:
    friend struct ScriptKeys;
    const char* text_;
    ScriptKey* next_;
    ici::Root value_;
};

template <size_t size>
struct KeyText {
    consteval KeyText(const char (&text)[size]) {
        for (size_t i = 0; i < size; i++)
            characters[i] = text[i];
    }
    char characters[size];
};

template <KeyText text>
inline ScriptKey script_key{text.characters};

template <KeyText text>
const ici::Value& operator""_key() {
    return script_key<text>.value();
}
