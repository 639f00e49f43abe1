// A sheet of handmade paper, computed: cloudy pulp with fibres in it.
#pragma once

#include <string>

namespace art {

// The bytes of a JPEG file of 300 x 300 mm.
std::string PaperPicture();

} // namespace art
