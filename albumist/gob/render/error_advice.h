// What a person is told when a render has failed.
#pragma once

#include <string>

// The composition library's pending error on this thread; empty without one.
std::string BGD_GetErrorText();

struct BGD_Failure {
    std::string text;       // With what can be done about it, where that is known.
    bool is_damage = false; // Of a photo or a piece of artwork, which no room on the disk mends.
};
BGD_Failure BGD_GetFailure();         // The same error.
BGD_Failure BGD_GetFailureInMemory(); // The same for whoever renders into a file in memory.
BGD_Failure BGD_OutOfMemory();
