// In a field of text a third press takes the whole line, as it does on every desktop.
#pragma once

#include <cstdlib>
#include <utility>

#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"

namespace platform {

// No message tells a third press from a first: it comes soon after a double-click, at its place.
class ThirdPress {
public:
    void ExpectAt(Point place) {
        place_ = place;
        second_press_ = GetMessageTime();
        expected_ = true;
    }
    bool IsAt(Point place) {
        return std::exchange(expected_, false) &&
               GetMessageTime() - second_press_ <=
                   static_cast<uint32_t>(system_metrics.double_click) &&
               std::abs(place.x - place_.x) < system_metrics.drag_width &&
               std::abs(place.y - place_.y) < system_metrics.drag_height;
    }

private:
    Point place_;
    uint32_t second_press_ = 0;
    bool expected_ = false;
};

} // namespace platform
