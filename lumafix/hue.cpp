#include "lumafix/hue.h"

namespace lumafix {

int hue_angle(double red, double blue) {
    if (blue == 0)
        return red == 0 ? no_hue : red > 0 ? 90 : 270;
    constexpr double degrees_per_radian = 57.29582790879778;
    int angle = static_cast<int>(std::atan2(red, blue) * degrees_per_radian);
    if (angle < 0)
        angle += 360;
    return is_hue(angle) ? angle : 0;
}

} // namespace lumafix
