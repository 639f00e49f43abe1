#include "platform/controls/typed_start.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/windows/message_queue.h"

namespace platform {

bool TypedStart::Add(char32_t character) {
    constexpr uint32_t pause = 1000;
    const uint32_t now = GetMessageTime();
    const bool goes_on = !text_.empty() && now - time_ < pause;
    if (character < ' ' || (character == ' ' && !goes_on))
        return false;
    time_ = now;
    is_longer_ = goes_on && (is_longer_ || character != first_);
    if (!is_longer_) {
        text_.clear();
        first_ = character;
    }
    AppendCharacter(text_, character);
    return true;
}

int TypedStart::SearchBehind(int current) const {
    return std::max(is_longer_ ? current - 1 : current, -1);
}

} // namespace platform
