#include "albumist/foundation/scaled_value.h"

#include <algorithm>
#include <cmath>

#include "platform/base/locale.h"
#include "platform/base/number.h"

namespace {

constexpr double tolerance = 0.0001;
// A measure in inches is rarely exact; this much of the last decimal is the machine's, not ours.
constexpr double noise = 1e-6;

// "89,5" is 89.5 in each country, and "1.000,5" is 1000.5. The locale tells what "1,000" is.
std::optional<double> ReadTypedNumber(std::string text) {
    constexpr std::string_view marks = ".,";
    constexpr std::string_view persian_point = "٫";
    if (const size_t at = text.find(persian_point); at != text.npos)
        text.replace(at, persian_point.size(), ".");
    for (size_t at = 0; (at = text.find_first_of(marks, at)) != text.npos;) {
        const size_t end = std::min(text.find_first_not_of("0123456789", at + 1), text.size());
        const bool parts_thousands =
            end - at == 4 && platform::ReadNumber(text.substr(0, at)).value_or(0) != 0 &&
            (text.find_first_of(marks, end) == end ||
             text.substr(at, 1) == platform::GetUserLocale().thousands_separator);
        if (!parts_thousands) {
            text[at] = '.';
            break;
        }
        text.erase(at, 1);
    }
    return platform::ReadNumber(text);
}

} // namespace

void UT_ScaledValue::SetValue(double value) {
    if (maximum_)
        value = std::min(value, *maximum_);
    if (minimum_)
        value = std::max(value, *minimum_);
    value_ = value;
}

void UT_ScaledValue::SetMinimum(double minimum) {
    minimum_ = minimum;
    if (maximum_)
        maximum_ = std::max(*maximum_, minimum);
    SetValue(value_);
}

void UT_ScaledValue::SetMaximum(double maximum) {
    maximum_ = maximum;
    if (minimum_)
        minimum_ = std::min(*minimum_, maximum);
    SetValue(value_);
}

UT_ScaledValue::Reading UT_ScaledValue::SetFromText(std::string_view text) {
    const std::optional<double> number = ReadTypedNumber(std::string(text));
    if (!number || !std::isfinite(*number))
        return no_number;
    const double shown = *number;
    if (minimum_ && shown < ShownMinimum() - tolerance)
        return below_minimum;
    if (maximum_ && shown > ShownMaximum() + tolerance)
        return above_maximum;
    // The shown number is rounded: a person who leaves it alone keeps the exact value.
    if (std::fabs(shown - ShownValue()) >= tolerance)
        SetValue(shown / scale_);
    return taken;
}

double UT_ScaledValue::ShownValue() const {
    const double unit = std::pow(10, decimals_);
    double shown = std::round(value_ * scale_ * unit) / unit;
    if (maximum_)
        shown = std::min(shown, ShownMaximum());
    if (minimum_)
        shown = std::max(shown, ShownMinimum());
    return shown;
}

double UT_ScaledValue::ShownMinimum() const {
    const double unit = std::pow(10, decimals_);
    return std::ceil(minimum_.value_or(0) * scale_ * unit - noise) / unit;
}

double UT_ScaledValue::ShownMaximum() const {
    const double unit = std::pow(10, decimals_);
    return std::floor(maximum_.value_or(0) * scale_ * unit + noise) / unit;
}

std::string UT_ScaledValue::Text(double shown) const {
    std::string text = platform::NumberF(shown + 0.0, decimals_); // Never "-0.00".
    if (const size_t point = text.find('.'); point != text.npos)
        text.replace(point, 1, platform::GetUserLocale().decimal_point);
    return text;
}
