#include "albumist/views/frame_messages.h"

#include "platform/windows/message_queue.h"

namespace {

platform::WParam SignedHalf(double value) {
    return static_cast<uint16_t>(static_cast<int>(std::clamp<double>(value, INT16_MIN, INT16_MAX)));
}

} // namespace

const uint32_t AV_edit_text_message = platform::RegisterWindowMessage("WM_USER_EDIT_TEXT");

platform::WParam AV_PackTextPosition(UT_Point position) {
    return SignedHalf(position.y) << 16 | SignedHalf(position.x);
}

UT_Point AV_UnpackTextPosition(platform::WParam packed) {
    return {double(static_cast<int16_t>(packed)), double(static_cast<int16_t>(packed >> 16))};
}
