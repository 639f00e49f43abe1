// What a person is told when a render has failed.
#pragma once

#include <string>

// The composition library's pending error on this thread; empty without one.
std::string BGD_GetErrorText();
// The same, and what can be done about it where that is known.
std::string BGD_GetErrorWithAdvice();
