// For tests of what people hear who have the windows read out to them.
#pragma once

#include <string>
#include <vector>

// The texts that can be read in the program's windows, but are not in what a screen reader is told.
std::vector<std::string> FindTextsNotReadOut();
