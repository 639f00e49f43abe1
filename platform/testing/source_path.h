// Where tests and benchmarks find the files of the checkout: samples, corpora and scripts.
//
// `__FILE__` cannot tell: the compiler cache makes it relative to the build folder.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The absolute path, in the system's form, of a name such as "data/samples/photos".
std::string SourcePath(std::string_view name);

} // namespace platform
