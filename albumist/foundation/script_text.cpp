#include "albumist/foundation/script_text.h"

#include <cmath>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_value.h"
#include "albumist/foundation/text.h"
#include "platform/base/number.h"

namespace {

constexpr int deepest = 100; // Only a value that contains itself gets there.

bool CanBeWritten(const ici::Value& value) {
    return value.kind() <= ici::Kind::String || value.is(ici::Kind::Array) ||
           value.is(ici::Kind::Struct) || value.is(ici::Kind::Set);
}

std::string Quote(std::string_view text) {
    UT_StringBuffer buffer;
    buffer.AppendBytes(text.data(), text.size());
    return '"' + buffer.EscapeControlChars() + '"';
}

// Always with a point or an exponent, or it would be read as an int.
std::string FloatText(double number) {
    if (!std::isfinite(number))
        return "0.0";
    std::string text = platform::NumberExact(number);
    if (text.find_first_of(".e") == text.npos)
        text += ".0";
    return text;
}

void Write(std::string& text, const ici::Value& value, int depth);

void WriteElements(std::string& text, const ici::Value& aggregate, int depth) {
    const bool is_struct = aggregate.is(ici::Kind::Struct);
    const char* separator = " ";
    size_t position = 0;
    for (ici::Value key, value; Scripting().next(aggregate, position, key, value);) {
        if (!CanBeWritten(key) || (is_struct && !CanBeWritten(value)))
            continue;
        text += std::exchange(separator, ", ");
        if (!is_struct) {
            Write(text, key, depth);
            continue;
        }
        text += '(';
        Write(text, key, depth);
        text += ") = ";
        Write(text, value, depth);
    }
}

void Write(std::string& text, const ici::Value& value, int depth) {
    if (depth > deepest)
        ThrowAppError("A value that contains itself cannot be saved.");
    switch (value.kind()) {
    case ici::Kind::Int:
        text += std::to_string(value.integer());
        return;
    case ici::Kind::Float:
        text += FloatText(value.real());
        return;
    case ici::Kind::String:
        text += Quote(value.text());
        return;
    case ici::Kind::Array:
        text += "[array";
        for (size_t i = 0; i < value.size(); i++) {
            text += i ? ", " : " ";
            Write(text, value.at(i), depth + 1);
        }
        break;
    case ici::Kind::Struct:
    case ici::Kind::Set:
        text += value.is(ici::Kind::Struct) ? "[struct" : "[set";
        WriteElements(text, value, depth + 1);
        break;
    default:
        text += "NULL";
        return;
    }
    text += ']';
}

} // namespace

std::string UT_ScriptText(const ici::Value& value) {
    std::string text;
    Write(text, value, 0);
    return text;
}

ici::Value UT_ParseScriptText(std::string_view text) {
    ici::Interpreter& ici = Scripting();
    try {
        const ici::Value file =
            ici.make_text_file("static value = " + std::string(text) + ";", "settings");
        return ici.fetch(ici.run_data(file), "value");
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}
