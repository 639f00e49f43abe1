#include "lumafix/tone_curve.h"

#include "lumafix/tone_rules.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace lumafix {
namespace {

constexpr int polynomialTerms = 6;

int payloadSize(int kind) {
    return kind == CurveRecord::power        ? 0
           : kind == CurveRecord::knee       ? 1
           : kind == CurveRecord::polynomial ? 4 * polynomialTerms
                                             : -1;
}

// A few lamps and reflections at the top say nothing of the photo's tones: unless they are many,
// they are brought down to what surrounds them. False when the histogram is empty.
bool clipHighlights(ToneHistogram& histogram) {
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

ToneFigures figuresOf(const ToneHistogram& histogram, int64_t total, const ToneRules& rules,
                      int mode) {
    const bool night = mode == 13 || mode == 14;
    const int64_t enough = total * (night ? 50 : 100);
    int highlight = 255;
    for (int64_t above = histogram[255]; above * 10000 <= enough && highlight > 0;)
        above += histogram[static_cast<size_t>(--highlight)];

    const auto begin = histogram.begin();
    const auto blackEnd = begin + rules.blackLevel() + 1;
    const int64_t black = std::accumulate(begin, blackEnd, int64_t(0));
    const int64_t dark = std::accumulate(blackEnd, begin + rules.darkLevel() + 1, int64_t(0));
    const int64_t score = (10 * dark + rules.blackWeight() * black) * 1000 / total;
    return {highlight, black * 10000 / total / 100, score / 100};
}

std::optional<CurveRecord> chooseRecord(const ToneRules& rules, const ToneFigures& figures) {
    int group = 0, entry = 0;
    while (group < rules.groups() && rules.highlightThreshold(group) <= figures.highlight)
        entry += rules.groupSize(group++);
    if (group == rules.groups())
        return std::nullopt;
    const int groupEnd = entry + rules.groupSize(group);
    while (entry < groupEnd && rules.darkThreshold(entry) <= figures.dark)
        ++entry;
    if (entry == groupEnd)
        return std::nullopt;
    for (int number = 0; number < rules.recordCount(entry); ++number) {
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
int exponentOf(int parameter) {
    return 10000 / parameter - 1;
}

ToneCurve powerCurve(int parameter) {
    ToneCurve curve = identityCurve();
    for (size_t i = 1; i < 255; ++i) {
        const int root = (hundredthRoots[i] * 10000 + 5000) / hundredthRoots[255];
        curve[i] = static_cast<uint8_t>((power(root, exponentOf(parameter)) * 255 + 5000) / 10000);
    }
    return curve;
}

// Replaces the corner at the knee by a parabola from below it to above it.
void roundKnee(ToneCurve& curve, int knee) {
    const int low = 8 * knee / 10, high = 12 * knee / 10;
    const int lowValue = curve[static_cast<size_t>(low)];
    const int highValue = curve[static_cast<size_t>(high)];
    const int slope = 50000 / (2 * knee) * (highValue - lowValue);
    const int squared = slope * slope / 10000;
    const int divisor = 10 * squared + 100000;
    const int middle = (9 * squared + 100000 + slope) * knee / divisor;
    const int middleValue = (slope + 10 * squared + 90000) * knee / divisor;

    if (middle <= low || middle >= high)
        return;
    auto term = [](int x, int own, int a, int b) {
        return (x - a) * (x - b) * 10000 / ((own - a) * (own - b));
    };
    for (int x = low; x <= high; ++x) {
        const int value = term(x, low, middle, high) * lowValue +
                          term(x, middle, low, high) * middleValue +
                          term(x, high, low, middle) * highValue;
        curve[static_cast<size_t>(x)] = static_cast<uint8_t>(std::clamp(value / 10000, 0, 255));
    }
}

ToneCurve kneeCurve(int parameter, int knee) {
    ToneCurve curve = identityCurve();
    const int whole = hundredthRoots[255 - knee];
    for (int i = knee + 1; i < 255; ++i) {
        const int root = hundredthRoots[i - knee] * 10000 / whole;
        const int share = power(root, exponentOf(parameter));
        curve[static_cast<size_t>(i)] =
            static_cast<uint8_t>(knee + ((255 - knee) * share + 5000) / 10000);
    }
    roundKnee(curve, knee);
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
    int64_t tenThousandths() const {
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

Decimal readDecimal(const uint8_t* bytes) {
    const int32_t mantissa = bytes[0] << 16 | bytes[1] << 8 | bytes[2];
    return {bytes[0] & 0x80 ? mantissa - (1 << 24) : mantissa, static_cast<int8_t>(bytes[3])};
}

ToneCurve polynomialCurve(const uint8_t* coefficients) {
    ToneCurve curve = identityCurve();
    for (int i = 1; i < 255; ++i) {
        Decimal inputPower{1, 0};
        int64_t sum = 0;
        for (int term = 0; term < polynomialTerms; ++term) {
            sum += (readDecimal(coefficients + 4 * term) * inputPower).tenThousandths();
            inputPower = inputPower * Decimal{i, 0};
        }
        curve[static_cast<size_t>(i)] =
            static_cast<uint8_t>(std::clamp<int64_t>((sum + 5000) / 10000, 0, 255));
    }
    return curve;
}

} // namespace

ToneCurve identityCurve() {
    ToneCurve curve;
    std::iota(curve.begin(), curve.end(), uint8_t(0));
    return curve;
}

bool ToneRules::isIntact() const {
    const size_t length = bytes_.size();
    return length > 6 && static_cast<size_t>(bytes_[0] | bytes_[1] << 8) == length &&
           std::accumulate(bytes_.begin(), bytes_.end() - 1, 0) % 256 == bytes_.back();
}

int ToneRules::entries() const {
    return std::accumulate(bytes_.begin() + 6, bytes_.begin() + 6 + groups(), 0);
}

std::optional<CurveRecord> ToneRules::record(int entry, int number) const {
    for (int before = 0; before < entry; ++before)
        number += recordCount(before);
    const uint8_t* position = &bytes_[static_cast<size_t>(entryAt(entries()))];
    for (;; --number) {
        const int size = payloadSize(position[1]);
        if (size < 0)
            return std::nullopt;
        if (number == 0)
            return CurveRecord{position[0], position[1], position + 2, parameter(entry)};
        position += 2 + size;
    }
}

ToneRules toneRules(int mode) {
    return ToneRules(mode <= 2    ? std::span<const uint8_t>(standardRules)
                     : mode <= 4  ? std::span<const uint8_t>(standardFlashRules)
                     : mode <= 8  ? std::span<const uint8_t>(landscapeRules)
                     : mode <= 12 ? std::span<const uint8_t>(portraitRules)
                     : mode <= 14 ? std::span<const uint8_t>(nightRules)
                                  : std::span<const uint8_t>(nightFlashRules));
}

std::optional<ToneCurve> curveOf(const CurveRecord& record) {
    switch (record.kind) {
    case CurveRecord::power:
        if (record.parameter == 100)
            return std::nullopt;
        return powerCurve(record.parameter);
    case CurveRecord::knee:
        return kneeCurve(record.parameter, record.payload[0]);
    default:
        return polynomialCurve(record.payload);
    }
}

ToneHistogram stretchedHistogram(const ToneHistogram& counts, int dark, int bright) {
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

std::optional<ToneCurve> buildToneCurve(const ToneRequest& request) {
    if (request.mode < 1 || request.mode > 16)
        return std::nullopt;
    ToneHistogram histogram = request.counts;
    if (request.mode <= 8) {
        if (request.stretched)
            histogram = stretchedHistogram(histogram, request.dark, request.bright);
        if (!clipHighlights(histogram))
            return std::nullopt;
    }
    const int64_t total = std::accumulate(histogram.begin(), histogram.end(), int64_t(0));
    const ToneRules rules = toneRules(request.mode);
    if (total == 0 || !rules.isIntact())
        return std::nullopt;
    const std::optional<CurveRecord> record =
        chooseRecord(rules, figuresOf(histogram, total, rules, request.mode));
    return record ? curveOf(*record) : std::nullopt;
}

} // namespace lumafix
