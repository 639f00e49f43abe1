// Breaks a document into lines, and gives each character its place in its line.
#pragma once

#include <vector>

#include "albumist/gob/typeset/document.h"
#include "albumist/gob/typeset/typeset.h"

namespace typeset {

// In engine points.
struct Line {
    size_t first = 0; // Of the document's characters.
    size_t last = 0;
    size_t box = 0;
    double top = 0;
    double ascent = 0;
    double descent = 0;
};

// `scale` is the engine points in a millimetre.
std::vector<Line> LayOutLines(Document& document, const Layout& layout, double scale);

} // namespace typeset
