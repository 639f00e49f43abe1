// How the tests of all rooms ask the running script host for a value.
#pragma once

#include <string>

#include "albumist/foundation/script_host.h"

inline ici::Value Evaluate(const std::string& expression) {
    Scripting().run_text("static answer = " + expression + ";", "test");
    ici::Value answer;
    Scripting().look_up("answer", answer);
    return answer;
}
