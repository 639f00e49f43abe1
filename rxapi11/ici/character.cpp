#include "rxapi11/ici/character.h"

#include "rxapi11/rip/text_layout.h"
#include "rxapi11/ros/convert.h"

std::optional<fh_code> rx_char_code(const ici::Value& value) {
    if (value.is_null())
        return fh_missing_character;
    if (value.is(ici::Kind::Int) && value.integer() != fh_missing_character.value)
        return fh_code{value.integer()};
    if (value.is(ici::Kind::String))
        if (const auto codes = rip_text_codes(ros_to_utf16(value.text(), {ros_utf_8, 0}));
            codes.size() == 1)
            return codes[0];
    return std::nullopt;
}

fh_code rx_char_code_arg(ici::Call& call, size_t index) {
    const auto code = rx_char_code(call[index]);
    if (!code)
        call.bad_argument(index);
    return *code;
}
