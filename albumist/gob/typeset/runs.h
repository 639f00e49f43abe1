// Gathers the characters of laid-out lines into runs and rules, in millimetres.
#pragma once

#include <span>

#include "albumist/gob/typeset/lines.h"

namespace typeset {

Setting GatherRunsAndRules(const Document& document, std::span<const Line> lines, double scale,
                           bool one_character_per_run);

} // namespace typeset
