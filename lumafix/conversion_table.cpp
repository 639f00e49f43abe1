// Runs every node of the caller's lattice through the correction.
#include "lumafix/hue.h"
#include "lumafix/lattice.h"
#include "lumafix/lookup_engine.h"
#include "lumafix/photo_record.h"

#include <cstring>
#include <functional>
#include <new>

namespace lumafix {
namespace {

struct YCbCr {
    int y, cb, cr; // no chroma is 0
};

// How much of a chroma correction a luminance gets, in units of 1/1024.
using LuminanceWeights = std::array<int, 256>;

LuminanceWeights luminance_weights(const TonixResult& correction) {
    auto weight_of = [](int hue) {
        return is_hue(hue) ? hue_weights[static_cast<size_t>(hue)] * 1024 / 255 : 0;
    };
    const int dark = weight_of(correction.hueDark);
    const int middle = weight_of(correction.hueSpan);
    const int bright = weight_of(correction.hueBright);
    LuminanceWeights weights;
    for (int y = 0; y <= 128; ++y)
        weights[static_cast<size_t>(y)] = dark + y * (middle - dark) / 128;
    for (int y = 129; y <= 255; ++y)
        weights[static_cast<size_t>(y)] = (bright * (y - 128) + middle * (255 - y)) / 128;
    return weights;
}

YCbCr ycbcr_from_rgb(int r, int g, int b) {
    return {(299 * r + 587 * g + 114 * b) / 1000, (5000 * b - 1687 * r - 3312 * g) / 10000,
            (5000 * r - 4187 * g - 813 * b) / 10000};
}

class Corrector {
public:
    Corrector(const TonixResult& correction, const ToneCurve* curve)
        : correction_(correction), curve_(curve), weights_(luminance_weights(correction)) {}

    YCbCr operator()(YCbCr colour) const {
        // White stays white, whatever the photo's cast.
        if (colour.y < 255)
            colour = correct(colour);
        colour.y = to_byte(colour.y);
        if (curve_)
            colour.y = (*curve_)[static_cast<size_t>(colour.y)];
        return colour;
    }

private:
    YCbCr correct(YCbCr colour) const {
        const int y = colour.y - correction_.darkLevel;
        const int cb = colour.cb - correction_.darkCb;
        const int cr = colour.cr - correction_.darkCr;
        const int weight = weights_[static_cast<size_t>(colour.y)];
        auto row = [&](int number) {
            const int32_t* m = correction_.matrix + 3 * number;
            return (m[0] * y + m[1] * cb + m[2] * cr) >> 10;
        };
        auto chroma = [&](int corrected, int original, int added) {
            const int mixed = ((corrected - original + added) * weight + original * 1024) >> 10;
            return static_cast<int>((int64_t(mixed) * correction_.gain) >> 10);
        };
        return {row(0) + correction_.targetLevel, chroma(row(1), cb, correction_.addCb),
                chroma(row(2), cr, correction_.addCr)};
    }

    const TonixResult& correction_;
    const ToneCurve* curve_;
    LuminanceWeights weights_;
};

// Calls visit with the three node positions, the third axis fastest.
template <class Visit>
void for_each_node(const TonixLutDesc& lattice, Visit visit) {
    for (int i = 0; i < lattice.grid[0]; ++i)
        for (int j = 0; j < lattice.grid[1]; ++j)
            for (int k = 0; k < lattice.grid[2]; ++k)
                visit(lattice.nodes[0][i], lattice.nodes[1][j], lattice.nodes[2][k]);
}

template <class Sample>
void fill_table(const TonixLutDesc& lattice, const Corrector& correct) {
    auto* entry = static_cast<Sample*>(lattice.data);
    const int offset = lattice.chromaOffset;
    const bool ycbcr_nodes = lattice.flags & TonixNodesYCbCr;
    const bool ycbcr_entries = lattice.flags & TonixEntriesYCbCr;
    for_each_node(lattice, [&](int a, int b, int c) {
        const YCbCr colour =
            correct(ycbcr_nodes ? YCbCr{a, b - offset, c - offset} : ycbcr_from_rgb(a, b, c));
        const uint8_t cb = to_byte(colour.cb + offset), cr = to_byte(colour.cr + offset);
        const Colour result = ycbcr_entries ? Colour{{static_cast<uint8_t>(colour.y), cb, cr}}
                                            : rgb_from_ycbcr(colour.y, cb, cr);
        entry = std::copy(std::begin(result.samples), std::end(result.samples), entry);
    });
}

bool is_complete(const TonixLutDesc& lattice) {
    return takes_every_colour(lattice) && (lattice.flags & (TonixNodesYCbCr | TonixNodesRGB)) &&
           (lattice.flags & (TonixEntriesYCbCr | TonixEntriesRGB));
}

size_t table_size(const TonixLutDesc& lattice) {
    return node_count(lattice) * 3 * static_cast<size_t>(lattice.outBits / 8);
}

// Makes the record's lattice a copy of the caller's, with node arrays and a table of its own.
void adopt_lattice(TonixHandle& photo, const TonixLutDesc& lattice) {
    photo.lattice = lattice;
    photo.lattice.next = nullptr;
    for (int axis = 0; axis < 3; ++axis) {
        photo.nodes[axis].assign(lattice.nodes[axis], lattice.nodes[axis] + lattice.grid[axis]);
        photo.lattice.nodes[axis] = photo.nodes[axis].data();
    }
    photo.table.resize(table_size(photo.lattice));
    photo.lattice.data = photo.table.data();
}

// Runs the entries of the record's table through one member of an output chain.
int16_t convert_entries(TonixHandle& photo, const TonixLutDesc& member) {
    TonixLutTables tables;
    if (const int16_t status = TonixBuildLutTables(member, tables))
        return status;
    TonixLutDesc converted = photo.lattice;
    converted.outBits = member.outBits;
    std::vector<uint8_t> table(table_size(converted));
    const int16_t status = TonixInterpolateLut(photo.table.data(), table.data(),
                                               node_count(photo.lattice), 3, 3, tables, member);
    photo.table = std::move(table);
    const int entries = TonixEntriesYCbCr | TonixEntriesRGB;
    converted.flags =
        static_cast<uint16_t>((converted.flags & ~entries) | (member.flags & entries));
    converted.data = photo.table.data();
    photo.lattice = converted;
    return status;
}

int16_t build_table(TonixHandle& photo, const TonixParam& param, const TonixResult& correction) {
    const TonixLutDesc* member = param.outputChain;
    if (!param.lut.nodes[0]) {
        if (member && member->next)
            return TonixRefused;
        photo.outputChain = member;
        return TonixSuccess;
    }

    TonixLutDesc lattice = param.lut;
    const int members = member ? param.chainIndex : 0;
    if (members > 0) {
        // The table is first built in the colours that the chain takes.
        lattice.outBits = 8;
        lattice.flags = static_cast<uint16_t>(
            (lattice.flags & (TonixNodesYCbCr | TonixNodesRGB)) |
            (member->flags & TonixNodesYCbCr ? TonixEntriesYCbCr : TonixEntriesRGB));
    }
    if (!is_complete(lattice))
        return TonixRefused;
    adopt_lattice(photo, lattice);
    photo.curve_in_table = param.applyCurve != 0;
    const Corrector correct(correction, photo.curve_in_table ? &photo.curve : nullptr);
    if (lattice.outBits == 8)
        fill_table<uint8_t>(photo.lattice, correct);
    else
        fill_table<int16_t>(photo.lattice, correct);

    for (int i = 0; i < members; ++i, member = member->next) {
        if (!member || !member->data || !is_complete(*member) || photo.lattice.outBits != 8)
            return TonixRefused;
        if (const int16_t status = convert_entries(photo, *member))
            return status;
    }
    photo.outputChain = member;
    return TonixSuccess;
}

} // namespace
} // namespace lumafix

int16_t TonixMakeConvesionTBL(TonixHandle* handle, const TonixParam* param,
                              const TonixResult* correction) {
    if (!lumafix::is_photo(handle) || !param || !correction)
        return TonixRefused;
    handle->forget_table();
    int16_t status;
    try {
        status = lumafix::build_table(*handle, *param, *correction);
    } catch (const std::bad_alloc&) {
        status = TonixOutOfMemory;
    }
    if (status == TonixSuccess)
        handle->status |= TonixHandle::calculated;
    else
        handle->forget_table();
    return status;
}
