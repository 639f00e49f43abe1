// The program's version, which stands in a module of its own in the program's folder.
#pragma once

#include <array>

using ProgramVersion = std::array<int, 4>; // Major, minor, build, revision.

bool HasVersionModule();
ProgramVersion GetProgramVersion(); // All 0 when it cannot be read.
