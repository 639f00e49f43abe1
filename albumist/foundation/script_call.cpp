#include "albumist/foundation/script_call.h"

namespace script {

void RefuseResult(std::string_view function) {
    ThrowScriptError(ici::Error("incorrect return type"), function);
}

ici::Value Run(std::string_view name, Values arguments) {
    ici::Interpreter& ici = Scripting();
    try {
        ici::Value function;
        if (!ici.look_up(name, function))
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
