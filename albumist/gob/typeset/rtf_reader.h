// Reads the part of Rich Text Format that a page can show: text, fonts, sizes and styles, and the
// alignment, spacing and tab stops of paragraphs. All else is passed over.
#pragma once

#include <string_view>

#include "albumist/gob/typeset/document.h"

namespace typeset {

// Throws a Failure when the text is damaged.
void ReadRtf(std::string_view rtf, Document& document);

} // namespace typeset
