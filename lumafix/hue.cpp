#include "lumafix/hue.h"

namespace lumafix {

int hueAngle(double red, double blue) {
    if (blue == 0)
        return red == 0 ? noHue : red > 0 ? 90 : 270;
    constexpr double degreesPerRadian = 57.29582790879778;
    int angle = static_cast<int>(std::atan2(red, blue) * degreesPerRadian);
    if (angle < 0)
        angle += 360;
    return isHue(angle) ? angle : 0;
}

} // namespace lumafix
