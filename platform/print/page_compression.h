// The two forms in which a page's picture goes into a PDF document. Both throw std::bad_alloc.
#pragma once

#include <string>

#include "platform/print/page_picture.h"

namespace platform {

// Deflated rows, each as its difference from the row above (the predictor "Up" of PNG).
std::string CompressLossless(const PagePicture& picture);

// Quality 95, with the colours at full resolution.
std::string CompressJpeg(const PagePicture& picture);

} // namespace platform
