// What the tests of the language share: a script is run and what it said with say() is compared.
#pragma once

#include "ici/ici.h"

#include <gtest/gtest.h>

#include <string>

namespace ici {

class Script {
public:
    explicit Script(Options options = {}) : ici(std::move(options)) {
        ici.define_functions(ici.globals(), {{"say", say}});
        ici.define(ici.globals(), "say_file", ici.make_file(std::make_unique<Into>(said), "said"));
    }

    // What the text said, with the error that ended it in angle brackets.
    std::string run(std::string_view text) {
        said.clear();
        try {
            ici.run_text(text, "test", ici.new_scope(ici.globals()));
        } catch (const Error& error) {
            said += "<" + std::string(error.what()) + ">";
        }
        return said;
    }

    std::string said;
    Interpreter ici;

private:
    struct Into : Stream {
        explicit Into(std::string& to) : text(to) {}
        bool write(const void* from, size_t size) override {
            text.append(static_cast<const char*>(from), size);
            return true;
        }
        std::string& text;
    };

    // say(value ...): as string() shows them, separated by blanks, arrays and structs spelled out.
    static Value say(Call& call) {
        Value file;
        call.ici.look_up("say_file", file);
        std::string line;
        for (const Value& value : call.arguments())
            line += (line.empty() ? "" : " ") + show(call.ici, value);
        line += ";";
        file.file().write(line.data(), line.size());
        return {};
    }

    static std::string show(Interpreter& ici, const Value& value) {
        std::string text;
        Value key, one;
        size_t at = 0;
        switch (value.kind()) {
        case Kind::String:
            return std::string(value.text());
        case Kind::Array:
            for (size_t i = 0; i < value.size(); i++)
                text += (i ? "," : "") + show(ici, value.at(i));
            return "[" + text + "]";
        case Kind::Struct:
        case Kind::Set:
            while (ici.next(value, at, key, one))
                text += (text.empty() ? "" : ",") + show(ici, key) +
                        (value.is(Kind::Struct) ? "=" + show(ici, one) : "");
            return "{" + text + "}";
        case Kind::Null:
            return "NULL";
        default:
            return ici.describe(value);
        }
    }
};

struct Case {
    const char* script;
    const char* said;
};

template <size_t Count>
void expect(const Case (&cases)[Count], Options options = {}) {
    for (const Case& one : cases) {
        Script script(options);
        EXPECT_EQ(script.run(one.script), one.said) << one.script;
    }
}

} // namespace ici
