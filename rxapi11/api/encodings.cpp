// Strings in other encodings.
#include "rxapi11/ros/encodings.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/rip/text_state.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

constexpr ros_encoding utf_8 = {ros_utf_8, 0};

// A length of -1 reaches to the text's zero.
std::string_view text_of(const char* text, int length) {
    return length < 0 ? std::string_view(text) : std::string_view(text, size_t(length));
}

const char16_t* units(const RX_Unit* text) {
    return reinterpret_cast<const char16_t*>(text);
}

// Writes text into a client's buffer, with a zero behind it where there is room. Answers how many
// bytes it took.
int write_text(std::u16string_view text, ros_encoding encoding, char* buffer, int room) {
    const size_t bytes = size_t(std::max(room, 0));
    const size_t written =
        ros_from_utf16(text, encoding, ros_unmappable::substitute, buffer, bytes);
    if (buffer && written < bytes)
        buffer[written] = 0;
    return int(written);
}

} // namespace

int RX_local_encoding() {
    return ros_local_encoding;
}
const char* RX_string_encoding(int encoding) {
    return ros_encoding_name(encoding);
}
const char* RX_string_local_encoding() {
    return ros_encoding_name(ros_local_encoding);
}

int RX_to_utf(int length, const char* text, int encoding, int* count, char* buffer) {
    return exported([&](Core& core) {
        const std::u16string converted =
            ros_to_utf16(text_of(text, length), rip_text_encoding(core, encoding));
        *count = write_text(converted, utf_8, buffer, *count);
        return true;
    });
}
int RX_utf(const char* text, int length, char* buffer, int* count, int encoding) {
    return RX_to_utf(length, text, encoding, count, buffer);
}

int RX_from_utf(int length, const char* utf, int encoding, int* count, char* buffer) {
    return exported([&](Core&) {
        const std::string_view text = text_of(utf, length);
        const int room = count ? *count : int(2 * text.size());
        const int written =
            write_text(ros_to_utf16(text, utf_8), ros_numbered_encoding(encoding), buffer, room);
        if (count)
            *count = written + 1;
        return true;
    });
}

int RX_unicode_from_utf(int length, const char* utf, int* count, RX_Unit* buffer) {
    return exported([&](Core&) {
        const size_t room = buffer ? size_t(std::max(*count, 0)) : ros_no_limit;
        *count = int(
            ros_to_utf16(text_of(utf, length), utf_8, reinterpret_cast<char16_t*>(buffer), room));
        return true;
    });
}
int RX_utf_from_unicode(int count, const RX_Unit* text, int* byte_count, char* buffer) {
    return exported([&](Core&) {
        const size_t room = buffer ? size_t(std::max(*byte_count, 0)) : ros_no_limit;
        *byte_count = int(ros_from_utf16({units(text), size_t(std::max(count, 0))}, utf_8,
                                         ros_unmappable::substitute, buffer, room));
        return true;
    });
}
