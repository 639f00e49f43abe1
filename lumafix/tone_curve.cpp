#include "lumafix/tone_curve.h"

#include "lumafix/tone_rules.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace lumafix {
namespace {

constexpr int polynomial_terms = 6;

int payload_size(int kind) {
    return kind == CurveRecord::power        ? 0
           : kind == CurveRecord::knee       ? 1
           : kind == CurveRecord::polynomial ? 4 * polynomial_terms
                                             : -1;
}

// A few lamps and reflections at the top say nothing of the photo's tones: unless they are many,
// they are brought down to what surrounds them. False when the histogram is empty.
bool clip_highlights(ToneHistogram& histogram) {
    constexpr int first = 230, brightest = 7, others = 256 - first - brightest;
    std::array<int64_t, 256 - first> sorted;
    std::copy(histogram.begin() + first, histogram.end(), sorted.begin());
    std::sort(sorted.begin(), sorted.end());
    const int64_t rest = std::accumulate(sorted.begin(), sorted.begin() + others, int64_t(0));
    const int64_t top = std::accumulate(sorted.begin() + others, sorted.end(), int64_t(0));
    const int64_t total = std::accumulate(histogram.begin(), histogram.end(), int64_t(0));
    if (total <= 0)
        return false;
    if (top * 10000 / total >= 3000)
        return true;
    for (auto count = histogram.begin() + first; count != histogram.end(); ++count)
        if (*count * 2 * others > 3 * rest)
            *count = rest / others;
    return true;
}

// The figures a rule program asks for. Shares are in percent.
struct ToneFigures {
    int highlight;
    int64_t black;
    int64_t dark;
};

ToneFigures figures_of(const ToneHistogram& histogram, int64_t total, const ToneRules& rules,
                       int mode) {
    const bool night = mode == 13 || mode == 14;
    const int64_t enough = total * (night ? 50 : 100);
    int highlight = 255;
    for (int64_t above = histogram[255]; above * 10000 <= enough && highlight > 0;)
        above += histogram[static_cast<size_t>(--highlight)];

    const auto begin = histogram.begin();
    const auto black_end = begin + rules.black_level() + 1;
    const int64_t black = std::accumulate(begin, black_end, int64_t(0));
    const int64_t dark = std::accumulate(black_end, begin + rules.darkLevel() + 1, int64_t(0));
    const int64_t score = (10 * dark + rules.black_weight() * black) * 1000 / total;
    return {highlight, black * 10000 / total / 100, score / 100};
}

std::optional<CurveRecord> choose_record(const ToneRules& rules, const ToneFigures& figures) {
    int group = 0, entry = 0;
    while (group < rules.groups() && rules.highlight_threshold(group) <= figures.highlight)
        entry += rules.group_size(group++);
    if (group == rules.groups())
        return std::nullopt;
    const int group_end = entry + rules.group_size(group);
    while (entry < group_end && rules.dark_threshold(entry) <= figures.dark)
        ++entry;
    if (entry == group_end)
        return std::nullopt;
    for (int number = 0; number < rules.record_count(entry); ++number) {
        const std::optional<CurveRecord> record = rules.record(entry, number);
        if (!record || record->threshold > figures.black)
            return record;
    }
    return std::nullopt;
}

// Powers of a share in units of 1/10000: the root to the given exponent, rounded at each step.
int power(int root, int exponent) {
    int result = root;
    for (int i = 1; i < exponent; ++i)
        result = (result * root + 5000) / 10000;
    return result;
}

// The parameter in percent brightens above 100 and darkens below; roots are hundredth ones.
int exponent_of(int parameter) {
    return 10000 / parameter - 1;
}

ToneCurve power_curve(int parameter) {
    ToneCurve curve = identity_curve();
    for (size_t i = 1; i < 255; ++i) {
        const int root = (hundredth_roots[i] * 10000 + 5000) / hundredth_roots[255];
        curve[i] = static_cast<uint8_t>((power(root, exponent_of(parameter)) * 255 + 5000) / 10000);
    }
    return curve;
}

// Replaces the corner at the knee by a parabola from below it to above it.
void round_knee(ToneCurve& curve, int knee) {
    const int low = 8 * knee / 10, high = 12 * knee / 10;
    const int low_value = curve[static_cast<size_t>(low)];
    const int high_value = curve[static_cast<size_t>(high)];
    const int slope = 50000 / (2 * knee) * (high_value - low_value);
    const int squared = slope * slope / 10000;
    const int divisor = 10 * squared + 100000;
    const int middle = (9 * squared + 100000 + slope) * knee / divisor;
    const int middle_value = (slope + 10 * squared + 90000) * knee / divisor;

    if (middle <= low || middle >= high)
        return;
    auto term = [](int x, int own, int a, int b) {
        return (x - a) * (x - b) * 10000 / ((own - a) * (own - b));
    };
    for (int x = low; x <= high; ++x) {
        const int value = term(x, low, middle, high) * low_value +
                          term(x, middle, low, high) * middle_value +
                          term(x, high, low, middle) * high_value;
        curve[static_cast<size_t>(x)] = static_cast<uint8_t>(std::clamp(value / 10000, 0, 255));
    }
}

ToneCurve knee_curve(int parameter, int knee) {
    ToneCurve curve = identity_curve();
    const int whole = hundredth_roots[255 - knee];
    for (int i = knee + 1; i < 255; ++i) {
        const int root = hundredth_roots[i - knee] * 10000 / whole;
        const int share = power(root, exponent_of(parameter));
        curve[static_cast<size_t>(i)] =
            static_cast<uint8_t>(knee + ((255 - knee) * share + 5000) / 10000);
    }
    round_knee(curve, knee);
    return curve;
}

// A decimal number of four digits.
struct Decimal {
    int64_t mantissa;
    int exponent;

    void shorten() {
        mantissa = (mantissa + 5) / 10;
        ++exponent;
    }
    Decimal rounded() const {
        Decimal result = *this;
        while (std::abs(result.mantissa) > 10000)
            result.shorten();
        return result;
    }
    int64_t ten_thousandths() const {
        Decimal result = *this;
        while (result.exponent < -4)
            result.shorten();
        for (; result.exponent > -4; --result.exponent)
            result.mantissa *= 10;
        return result.mantissa;
    }
    friend Decimal operator*(Decimal a, Decimal b) {
        a = a.rounded(), b = b.rounded();
        return Decimal{a.mantissa * b.mantissa, a.exponent + b.exponent}.rounded();
    }
};

Decimal read_decimal(const uint8_t* bytes) {
    const int32_t mantissa = bytes[0] << 16 | bytes[1] << 8 | bytes[2];
    return {bytes[0] & 0x80 ? mantissa - (1 << 24) : mantissa, static_cast<int8_t>(bytes[3])};
}

ToneCurve polynomial_curve(const uint8_t* coefficients) {
    ToneCurve curve = identity_curve();
    for (int i = 1; i < 255; ++i) {
        Decimal input_power{1, 0};
        int64_t sum = 0;
        for (int term = 0; term < polynomial_terms; ++term) {
            sum += (read_decimal(coefficients + 4 * term) * input_power).ten_thousandths();
            input_power = input_power * Decimal{i, 0};
        }
        curve[static_cast<size_t>(i)] =
            static_cast<uint8_t>(std::clamp<int64_t>((sum + 5000) / 10000, 0, 255));
    }
    return curve;
}

} // namespace

ToneCurve identity_curve() {
    ToneCurve curve;
    std::iota(curve.begin(), curve.end(), uint8_t(0));
    return curve;
}

bool ToneRules::is_intact() const {
    const size_t length = bytes_.size();
    return length > 6 && static_cast<size_t>(bytes_[0] | bytes_[1] << 8) == length &&
           std::accumulate(bytes_.begin(), bytes_.end() - 1, 0) % 256 == bytes_.back();
}

int ToneRules::entries() const {
    return std::accumulate(bytes_.begin() + 6, bytes_.begin() + 6 + groups(), 0);
}

std::optional<CurveRecord> ToneRules::record(int entry, int number) const {
    for (int before = 0; before < entry; ++before)
        number += record_count(before);
    const uint8_t* position = &bytes_[static_cast<size_t>(entry_at(entries()))];
    for (;; --number) {
        const int size = payload_size(position[1]);
        if (size < 0)
            return std::nullopt;
        if (number == 0)
            return CurveRecord{position[0], position[1], position + 2, parameter(entry)};
        position += 2 + size;
    }
}

ToneRules tone_rules(int mode) {
    return ToneRules(mode <= 2    ? std::span<const uint8_t>(standard_rules)
                     : mode <= 4  ? std::span<const uint8_t>(standard_flash_rules)
                     : mode <= 8  ? std::span<const uint8_t>(landscape_rules)
                     : mode <= 12 ? std::span<const uint8_t>(portrait_rules)
                     : mode <= 14 ? std::span<const uint8_t>(night_rules)
                                  : std::span<const uint8_t>(night_flash_rules));
}

std::optional<ToneCurve> curve_of(const CurveRecord& record) {
    switch (record.kind) {
    case CurveRecord::power:
        if (record.parameter == 100)
            return std::nullopt;
        return power_curve(record.parameter);
    case CurveRecord::knee:
        return knee_curve(record.parameter, record.payload[0]);
    default:
        return polynomial_curve(record.payload);
    }
}

ToneHistogram stretched_histogram(const ToneHistogram& counts, int dark, int bright) {
    const int levels = bright - dark;
    const int step = 255000 / levels;
    ToneHistogram stretched{};
    int last = 0;
    for (int i = 0; i <= levels; ++i) {
        const int entry = i * step / 1000;
        // One more than the count, which comes off again at the end.
        const int64_t value = counts[static_cast<size_t>(dark + i)] + 1;
        stretched[static_cast<size_t>(entry)] = value;
        const int64_t left = stretched[static_cast<size_t>(last)];
        const int64_t rise = entry > last ? (value - left) / (entry - last) : 0;
        for (int between = last + 1; between < entry; ++between)
            stretched[static_cast<size_t>(between)] = left + rise * (between - last);
        last = entry;
    }
    std::fill(stretched.begin() + last, stretched.end(), stretched[static_cast<size_t>(last)]);
    for (int64_t& count : stretched)
        --count;
    return stretched;
}

std::optional<ToneCurve> build_tone_curve(const ToneRequest& request) {
    if (request.mode < 1 || request.mode > 16)
        return std::nullopt;
    ToneHistogram histogram = request.counts;
    if (request.mode <= 8) {
        if (request.stretched)
            histogram = stretched_histogram(histogram, request.dark, request.bright);
        if (!clip_highlights(histogram))
            return std::nullopt;
    }
    const int64_t total = std::accumulate(histogram.begin(), histogram.end(), int64_t(0));
    const ToneRules rules = tone_rules(request.mode);
    if (total == 0 || !rules.is_intact())
        return std::nullopt;
    const std::optional<CurveRecord> record =
        choose_record(rules, figures_of(histogram, total, rules, request.mode));
    return record ? curve_of(*record) : std::nullopt;
}

} // namespace lumafix
