// The two functions through which clients convert text.
#include "rxapi11/ros/convert.h"
#include "rxapi11/rxapi11.h"

#include <algorithm>

static_assert(sizeof(RX_Unit) == sizeof(char16_t));

static size_t not_negative(int number) {
    return size_t(std::max(number, 0));
}

void ROS_convert_to_UNICODE(const void* text, int max_characters, int length, int type, int code,
                            int* count, RX_Unit* buffer) {
    const ros_encoding encoding = {type, code};
    if (ros_can_read(encoding))
        *count = int(ros_to_utf16({static_cast<const char*>(text), not_negative(length)}, encoding,
                                  reinterpret_cast<char16_t*>(buffer), not_negative(*count),
                                  not_negative(max_characters)));
}

void ROS_convert_from_UNICODE(const RX_Unit* text, int length, int type, int code, int unmappable,
                              int* count, void* buffer) {
    const ros_encoding encoding = {type, code};
    const ros_unmappable handling = unmappable == ROS_SKIP_UNMAPPABLE ? ros_unmappable::skip
                                    : unmappable == ROS_SPELL_UNMAPPABLE
                                        ? ros_unmappable::spell
                                        : ros_unmappable::substitute;
    if (ros_can_write(encoding))
        *count = int(ros_from_utf16({reinterpret_cast<const char16_t*>(text), not_negative(length)},
                                    encoding, handling, static_cast<char*>(buffer),
                                    not_negative(*count)));
}
