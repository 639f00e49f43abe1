// The encodings that the library's interface knows by number and name.
#pragma once

#include "rxapi11/ros/convert.h"

#include <optional>

inline constexpr int32_t ros_encoding_count = 35;

// The encoding of all texts of the system, UTF-8.
inline constexpr int32_t ros_local_encoding = 1;

// What a number stands for; 0 and numbers that there are not stand for the local encoding.
ros_encoding ros_numbered_encoding(int32_t number);
// The same by the name that scripts use. To them "Unicode" is 16-bit units, the low byte first.
std::optional<ros_encoding> ros_named_encoding(std::string_view name);
// Nullptr for 0 and for numbers that there are not.
const char* ros_encoding_name(int32_t number);
