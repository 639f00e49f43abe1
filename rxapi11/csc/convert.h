// Compiled maps: how pixels are converted.
//
// On its first pixels a map is compiled into a few integer operations on 12-bit values: 0 stands
// for the least and 4080 for the greatest value of a channel's range, so a byte b is 16 b.
// Operations work on blocks of pixels, one plane for each of the eight channel slots, and write to
// spare planes that then trade places with the old ones; so no operation overwrites what it still
// has to read.
#pragma once

#include "rxapi11/csc/step.h"

#include <optional>

inline constexpr int csc_full = 4080;

struct csc_block {
    static constexpr int capacity = 256;

    csc_block() {
        for (size_t i = 0; i < csc_max_channels; i++) {
            plane[i] = store[i];
            spare[i] = store[csc_max_channels + i];
        }
    }
    csc_block(const csc_block&) = delete;

    int count = 0;
    int16_t* plane[csc_max_channels];
    int16_t* spare[csc_max_channels];
    alignas(16) int16_t store[2 * csc_max_channels][capacity] = {};
};

class csc_operation : public PoolObject {
public:
    virtual ~csc_operation() = default;
    virtual void run(csc_block& block) const = 0;

protected:
    // Puts the spare planes in the places of the channels that were computed into them.
    static void deliver(csc_block& block, const csc_channels& outputs) {
        for (size_t j = 0; j < outputs.size(); j++)
            std::swap(block.plane[outputs[j]], block.spare[j]);
    }
};

using csc_operation_list = std::vector<std::unique_ptr<csc_operation>>;

// Nothing with an error pending when a client function fails.
std::optional<csc_operation_list> csc_compile_map(Core& core, const csc_map& map);

class csc_converter : public PoolObject {
public:
    csc_converter(const csc_map& map, csc_operation_list operations);

    // In place, each channel has to stay in its own.
    void convert(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                 int32_t input_step, int32_t output_step);

private:
    struct Slot {
        uint32_t key;
        uint32_t value;
    };

    void fill_tables();
    void look_up(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                 int32_t input_step, int32_t output_step) const;
    void resize_cache(size_t slots);
    Slot& slot_of(uint32_t key);
    void run();
    void convert_directly(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                          int32_t input_step, int32_t output_step);
    void convert_cached(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                        int32_t input_step, int32_t output_step);

    int input_count;
    int output_count;
    csc_operation_list operations;
    pool_vector<std::array<uint8_t, 256>> tables; // one a channel, when each is mapped alone
    pool_vector<Slot> cache; // remembers what recent colours became, and grows as more are computed
    int cache_shift = 0;     // from a colour's hash to its slot
    size_t computed_colors = 0; // since the cache got its size
    csc_block block;
};
