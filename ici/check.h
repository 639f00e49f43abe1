// Finds mistakes in scripts without running them. The language looks a name up when it is used, so
// a misspelt one in a rare branch would otherwise wait for the person who comes that way.
#pragma once

#include "ici/ici.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace ici {

struct Findings {
    // "pages.ici, 12: \"widht\" undefined": names that nothing defines, methods that no struct has,
    // and externs and statics that were defined twice.
    std::vector<std::string> mistakes;
    // The keys under which structs hold functions or are given something by a script.
    std::set<std::string> methods;
    // The keys that scripts read and name nowhere else, each with such a place. They are misspelt,
    // unless the host or a file gives them.
    std::map<std::string, std::string> never_given;
};

// Looks at all functions that can be reached from the default scope, so load everything first.
Findings check_scripts(Interpreter& ici);

} // namespace ici
