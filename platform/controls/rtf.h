// Rich Text Format, as far as RichText can hold it. What this writes, this reads again into the
// same text, and writing that gives the same bytes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/controls/rich_text.h"

namespace platform {

// Other programs read letters by the character set of their font, so `for_others` writes their
// numbers.
std::string WriteRtf(const RichText& text, bool for_others = false);

// Takes any bytes: what cannot be shown is left out, a text that ends early is complete as it is.
// Nothing when it is no Rich Text Format at all, or with `must_be_whole` when it is damaged.
// `otherwise` is the format of a text that asks for none.
std::optional<RichText> ReadRtf(std::string_view rtf, const TextFormat& otherwise = {},
                                bool must_be_whole = false);

} // namespace platform
