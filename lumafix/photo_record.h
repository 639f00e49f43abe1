// The work record behind a handle.
#pragma once

#include "lumafix/lumafix.h"
#include "lumafix/photo_statistics.h"
#include "lumafix/tone_curve.h"

#include <vector>

struct TonixHandle {
    static constexpr uint16_t photo_tag = 0x5A50;
    enum Status : uint16_t { allocated = 1, calculated = 4 };

    uint16_t tag = photo_tag;
    uint16_t status = allocated;
    lumafix::PhotoStatistics statistics;
    int16_t mean_chroma = 0;
    lumafix::ToneCurve curve = lumafix::identity_curve();
    bool curve_in_table = false;

    // The conversion table and the caller's lattice that it was built for. The description points
    // to the record's own copies, so the caller's arrays may go.
    TonixLutDesc lattice{};
    std::vector<int16_t> nodes[3];
    std::vector<uint8_t> table;

    const TonixLutDesc* outputChain = nullptr; // the caller's own

    bool has_table() const { return !table.empty(); }
    void forget_table() {
        lattice = {};
        table.clear();
        outputChain = nullptr;
        status = allocated;
    }
};

namespace lumafix {

inline bool is_photo(const TonixHandle* handle) {
    return handle && handle->tag == TonixHandle::photo_tag &&
           (handle->status & TonixHandle::allocated);
}

} // namespace lumafix
