// Chooses and builds the tone curve of a photo.
//
// Each correction mode has a rule program: a few bytes that lead from the photo's histogram to a
// curve record. Its layout, after two bytes of length (low byte first):
//
//   k, lo, hi           weight of the black share in tenths, upper levels of black and of dark
//   N, N sizes          the groups and how many entries each has
//   a count an entry    how many curve records it has
//   N thresholds        a group serves photos whose highlights end below its threshold
//   two bytes an entry  threshold on the share of dark samples in percent, curve parameter
//   records             threshold on the share of black samples in percent, kind, payload
//   checksum            the sum of all bytes before it
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace lumafix {

using ToneCurve = std::array<uint8_t, 256>;
using ToneHistogram = std::array<int64_t, 256>;

ToneCurve identity_curve();

struct CurveRecord {
    enum Kind : uint8_t { power = 1, knee = 2, polynomial = 3 };

    uint8_t threshold;
    uint8_t kind;
    const uint8_t* payload;
    int parameter; // of the entry it belongs to, in percent
};

// Reads a rule program.
class ToneRules {
public:
    explicit ToneRules(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    bool is_intact() const;
    int black_weight() const { return bytes_[2]; }
    int black_level() const { return bytes_[3]; }
    int darkLevel() const { return bytes_[4]; }

    int groups() const { return bytes_[5]; }
    int group_size(int group) const { return at(6 + group); }
    int highlight_threshold(int group) const { return at(6 + groups() + entries() + group); }

    int entries() const;
    int record_count(int entry) const { return at(6 + groups() + entry); }
    int dark_threshold(int entry) const { return at(entry_at(entry)); }
    int parameter(int entry) const { return at(entry_at(entry) + 1); }

    // Nothing when the record is of an unknown kind.
    std::optional<CurveRecord> record(int entry, int number) const;

private:
    int at(int position) const { return bytes_[static_cast<size_t>(position)]; }
    int entry_at(int entry) const { return 6 + 2 * groups() + entries() + 2 * entry; }

    std::span<const uint8_t> bytes_;
};

// The rules of a mode from 1 to 16.
ToneRules tone_rules(int mode);

// Nothing when the record leaves tones as they are.
std::optional<ToneCurve> curve_of(const CurveRecord& record);

// The levels from dark to bright spread over the whole range, as the correction will leave them.
ToneHistogram stretched_histogram(const ToneHistogram& counts, int dark, int bright);

struct ToneRequest {
    int mode;
    bool stretched; // the range from dark to bright is going to be stretched
    int dark;
    int bright;
    ToneHistogram counts;
};

// Nothing when the photo needs no curve, or when its mode or histogram gives none.
std::optional<ToneCurve> build_tone_curve(const ToneRequest& request);

} // namespace lumafix
