#include "albumist/settings/printer/values.h"

#include <algorithm>

#include "albumist/foundation/script_value.h"

bool IsNearlyEqual(const ASG_Size& a, const ASG_Size& b) {
    return IsNearlyEqual(a.height, b.height) && IsNearlyEqual(a.width, b.width);
}

bool IsNearlyEqual(const ASG_Margins& a, const ASG_Margins& b) {
    return std::ranges::equal(a, b, [](double x, double y) { return IsNearlyEqual(x, y); });
}

bool IsNearlyEqualEitherWay(const ASG_Size& a, const ASG_Size& b) {
    return IsNearlyEqual(a, b) || IsNearlyEqual(a, b.Turned());
}

ASG_Size ASG_Inside(const ASG_Size& page, const ASG_Margins& margins) {
    return {page.height - (margins[ASG_top] + margins[ASG_bottom]),
            page.width - (margins[ASG_left] + margins[ASG_right])};
}

ASG_Size ASG_Oriented(const ASG_Size& size, PP_Orientation orientation) {
    const ASG_Size upright = size.height < size.width ? size.Turned() : size;
    return orientation == PP_Orientation::portrait ? upright : upright.Turned();
}
