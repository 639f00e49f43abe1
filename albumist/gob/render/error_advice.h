// What a person is told when a render into a file has failed.
#pragma once

#include <string>

// The composition library's pending error on this thread, and what can be done about it where that
// is known. Empty without an error.
std::string BGD_GetErrorWithAdvice();
