// Regular expressions of the language. The core syntax is small and has messages of its own; it is
// checked here and handed on to PCRE2, which does the matching. The album dialect takes all of
// PCRE2's syntax.
#pragma once

#include "ici/core.h"

namespace ici {

struct Pattern;

// Throws "... in regular expression ...".
RegexpObject* compile_regexp(Core& core, std::string_view pattern);

struct Span {
    int start = -1; // -1 when the group took no part
    int end = -1;
};
struct Match {
    Span groups[10]; // 0 is the whole match
};
// Looks for the first match in the text behind `from`. In the core syntax the text starts there, so
// "^" matches anew behind each replacement; album scripts see what stands before.
bool match(const RegexpObject* regexp, std::string_view text, size_t from, Match& match);

uint32_t pattern_hash(const Pattern& pattern);
bool same_pattern(const Pattern& a, const Pattern& b);
void delete_pattern(Pattern* pattern);

} // namespace ici
