#include "albumist/foundation/script_call.h"

namespace script {

void RefuseResult(std::string_view function) {
    ThrowScriptError(ici::Error("incorrect return type"), function);
}

ici::Value Run(std::string_view name, Values arguments) {
    ici::Interpreter& ici = Scripting();
    try {
        // The variables of a script that is running just now must not hide the function.
        const ici::Value function = ici.fetch(ici.default_scope(), name);
        if (function.is_null())
            throw ici::Error("\"" + std::string(name) + "\" undefined");
        return ici.call(function, arguments);
    } catch (const ici::Error& error) {
        ThrowScriptError(error, name);
    }
}

ici::Value Run(const ici::Value& function, Values arguments) {
    try {
        return Scripting().call(function, arguments);
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}

ici::Value RunMethod(const ici::Value& item, std::string_view method, Values arguments) {
    ici::Interpreter& ici = Scripting();
    try {
        return ici.call(ici.fetch(item, method), arguments, item);
    } catch (const ici::Error& error) {
        ThrowScriptError(error, method);
    }
}

} // namespace script
