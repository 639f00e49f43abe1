#include "lumafix/tone_curve.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace lumafix {
namespace {

TEST(ToneCurve, EveryReachableCurveRisesFromBlackToWhite) {
    const int lengths[] = {509, 564, 509, 462, 243, 272};
    const int modes[] = {1, 3, 5, 9, 13, 15};
    for (int i = 0; i < 6; ++i) {
        const ToneRules rules = tone_rules(modes[i]);
        ASSERT_TRUE(rules.is_intact());
        int bytes = 7 + 2 * rules.groups() + 3 * rules.entries();
        for (int entry = 0; entry < rules.entries(); ++entry)
            for (int number = 0; number < rules.record_count(entry); ++number) {
                SCOPED_TRACE(testing::Message()
                             << "mode " << modes[i] << " entry " << entry << " record " << number);
                const auto record = rules.record(entry, number);
                ASSERT_TRUE(record);
                bytes += record->kind == CurveRecord::power  ? 2
                         : record->kind == CurveRecord::knee ? 3
                                                             : 26;
                EXPECT_EQ(record->threshold == 101, number + 1 == rules.record_count(entry));
                const ToneCurve curve = curve_of(*record).value_or(identity_curve());
                EXPECT_TRUE(std::is_sorted(curve.begin(), curve.end()));
                EXPECT_EQ(curve[0], 0);
                EXPECT_EQ(curve[255], 255);
            }
        EXPECT_EQ(bytes, lengths[i]);
    }
}

TEST(ToneCurve, PowerCurvesFollowTheirExponent) {
    for (const int parameter : {85, 110}) {
        const auto curve = curve_of({101, CurveRecord::power, nullptr, parameter});
        const double exponent = (10000 / parameter - 1) / 100.0;
        // The roots have four digits, so the curve strays a little near white.
        for (size_t i = 1; i < 255; ++i)
            ASSERT_NEAR((*curve)[i], 255 * std::pow(double(i) / 255, exponent), 5) << i;
    }
    EXPECT_FALSE(curve_of({101, CurveRecord::power, nullptr, 100}));
}

TEST(ToneCurve, PolynomialsAreReadAsDecimals) {
    // 1.5 i - 0.002 i^2
    const uint8_t coefficients[24] = {0, 0, 0, 0, 0, 0, 15, 0xFF, 0xFF, 0xFF, 0xFE, 0xFD};
    const auto curve = curve_of({101, CurveRecord::polynomial, coefficients, 100});
    for (const int i : {1, 50, 100, 200, 254})
        EXPECT_NEAR((*curve)[static_cast<size_t>(i)], std::min(255.0, 1.5 * i - 0.002 * i * i),
                    0.6);
}

TEST(ToneCurve, StretchedHistogramSpreadsTheUsedRange) {
    ToneHistogram counts{};
    for (size_t i = 0; i < counts.size(); ++i)
        counts[i] = static_cast<int64_t>(1000 * i);
    const ToneHistogram stretched = stretched_histogram(counts, 20, 200);
    EXPECT_EQ(stretched[0], 20000);
    EXPECT_EQ(stretched[254], 200000);
    EXPECT_EQ(stretched[255], 200000);
    EXPECT_TRUE(std::is_sorted(stretched.begin(), stretched.end())); // gaps are bridged
}

ToneRequest request_with(int mode, std::initializer_list<std::pair<size_t, int64_t>> counts) {
    ToneRequest request{mode, false, 0, 0, {}};
    for (const auto& [level, count] : counts)
        request.counts[level] = count;
    return request;
}

TEST(ToneCurve, HighlightsAndDarkSharesChooseTheCurve) {
    // Plenty of pure white: the photo reaches all the way up and keeps its tones.
    EXPECT_FALSE(build_tone_curve(request_with(1, {{60, 500}, {255, 500}})));
    EXPECT_FALSE(build_tone_curve(request_with(1, {})));
    EXPECT_FALSE(build_tone_curve(request_with(0, {{60, 500}})));
    EXPECT_FALSE(build_tone_curve(request_with(17, {{60, 500}})));

    const auto dark = build_tone_curve(request_with(1, {{20, 300}, {60, 500}, {90, 200}}));
    const auto bright = build_tone_curve(request_with(1, {{100, 100}, {170, 500}, {210, 400}}));
    ASSERT_TRUE(dark && bright);
    EXPECT_GT((*dark)[64], 80);
    EXPECT_LT((*bright)[128], 128);

    // A few reflections above an ordinary photo don't count as its highlights.
    auto plain = request_with(1, {{60, 500}, {100, 490}});
    auto glints = plain;
    glints.counts[254] = 15;
    EXPECT_EQ(build_tone_curve(plain), build_tone_curve(glints));
}

} // namespace
} // namespace lumafix
