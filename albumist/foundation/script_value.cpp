#include "albumist/foundation/script_value.h"

#include "albumist/foundation/exception.h"

int32_t ICI_2int(const ici::Value& value) {
    if (!value.is(ici::Kind::Int))
        ThrowAppError("ICI_2int: object is not an int");
    return value.integer();
}

double ICI_2float(const ici::Value& value) {
    if (!value.is(ici::Kind::Float))
        ThrowAppError("ICI_2float: object is not a float");
    return value.real();
}

std::string_view ICI_2string(const ici::Value& value) {
    if (!value.is(ici::Kind::String))
        ThrowAppError("ICI_2string: object is not a string");
    return value.text();
}

ici::Value ICI_Fetch(const ici::Value& object, const ici::Value& key) {
    try {
        return Scripting().fetch(object, key);
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}

void ICI_Assign(const ici::Value& object, const ici::Value& key, const ici::Value& value) {
    try {
        Scripting().assign(object, key, value);
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}
