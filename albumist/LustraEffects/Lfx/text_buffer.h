// Generated page text, shared by layers, their copies and the jobs that render it. It does not
// change once it is shared, and whoever reads it keeps their own place in it.
#pragma once

#include <string>

#include "albumist/foundation/reference.h"

struct LFX_TextBuffer : RC_Base {
    explicit LFX_TextBuffer(std::string contents = {}) : text(std::move(contents)) {}

    std::string text;
    std::string name; // Of composed layers: the expression that holds what they draw.
    int result = -1;  // Of one generation: the number of the expression that it rendered last.
};

// Where the text of a layer leaves what it draws, and where that is kept while others follow.
constexpr std::string_view LFX_layer_result = "objs[\"layer\"]";
inline std::string LFX_LayerResult(int layer) {
    return "objs[\"layer" + std::to_string(layer) + "\"]";
}

inline std::string LFX_Over(const std::string& upper, const std::string& lower) {
    return "composite(" + upper + ", \"over\", " + lower + ")";
}
