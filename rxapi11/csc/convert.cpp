#include "rxapi11/csc/convert.h"

#include "rxapi11/csc/map_record.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>

namespace {

constexpr size_t least_slots = 1024, most_slots = 65536;
constexpr uint32_t used_key = 1u << 24;    // in every key, so that an empty slot matches none
constexpr uint32_t waiting_key = 1u << 25; // the colour is being computed; the value is its number

uint8_t to_byte(int value) {
    return uint8_t(std::clamp((value + 8) >> 4, 0, 255));
}

// Whether the channels are the bytes of 32-bit pixels, the first in the lowest byte.
template <typename Byte>
bool are_whole_pixels(Byte* const* channels, int count, int32_t step) {
    for (int i = 1; i < count; i++)
        if (channels[i] != channels[0] + i)
            return false;
    return step == 4 && std::endian::native == std::endian::little;
}

// The colours of pixels as keys of the cache.
void read_keys(uint32_t* keys, int32_t count, const uint8_t* const* inputs, int32_t step) {
    if (are_whole_pixels(inputs, 3, step)) {
        std::memcpy(keys, inputs[0], size_t(count) * 4 - 1); // The last byte may be anybody's.
        for (int32_t p = 0; p < count; p++)
            keys[p] = used_key | (keys[p] & (used_key - 1));
        return;
    }
    for (int32_t p = 0; p < count; p++) {
        const ptrdiff_t at = ptrdiff_t(p) * step;
        keys[p] =
            used_key | uint32_t(inputs[2][at] << 16) | uint32_t(inputs[1][at] << 8) | inputs[0][at];
    }
}

// Each colour has its first channel in the lowest byte.
void write_colors(const uint32_t* colors, int32_t count, uint8_t* const* outputs, int output_count,
                  int32_t step) {
    if (output_count == 4 && are_whole_pixels(outputs, 4, step)) {
        std::memcpy(outputs[0], colors, size_t(count) * 4);
        return;
    }
    for (int j = 0; j < output_count; j++) {
        uint8_t* const to = outputs[j];
        for (int32_t p = 0; p < count; p++)
            to[ptrdiff_t(p) * step] = uint8_t(colors[p] >> (8 * j));
    }
}

} // namespace

csc_converter::csc_converter(const csc_map& map, csc_operation_list operations)
    : input_count(map.input.count), output_count(map.output.count),
      operations(std::move(operations)) {
    if (csc_maps_channels_alone(map))
        fill_tables();
    else if (!this->operations.empty() && input_count == 3 && output_count <= 4)
        resize_cache(least_slots);
}

// Converts all values of a byte once, in all channels side by side.
void csc_converter::fill_tables() {
    static_assert(csc_block::capacity == 256);
    std::array<uint8_t, 256> values;
    std::iota(values.begin(), values.end(), uint8_t(0));
    tables.resize(size_t(input_count));
    std::array<const uint8_t*, csc_max_channels> inputs;
    std::array<uint8_t*, csc_max_channels> outputs;
    inputs.fill(values.data());
    for (size_t i = 0; i < tables.size(); i++)
        outputs[i] = tables[i].data();
    convert_directly(256, inputs.data(), outputs.data(), 1, 1);
}

void csc_converter::resize_cache(size_t slots) {
    cache.assign(slots, {});
    cache_shift = 32 - std::countr_zero(slots);
    computed_colors = 0;
}

// Spreads colours over the cache. The factor was searched for: a photo's colours lie close
// together, and with this one those that share a slot of the largest cache lie 22 levels apart or
// more.
inline csc_converter::Slot& csc_converter::slot_of(uint32_t key) {
    return cache[(key * 0x30e33bdfu) >> cache_shift];
}

void csc_converter::run() {
    for (const auto& operation : operations)
        operation->run(block);
}

void csc_converter::convert(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                            int32_t input_step, int32_t output_step) {
    if (!tables.empty())
        return look_up(count, inputs, outputs, input_step, output_step);
    const uint8_t* from[csc_max_channels];
    uint8_t* to[csc_max_channels];
    std::copy_n(inputs, input_count, from);
    std::copy_n(outputs, output_count, to);
    while (count > 0) {
        const int32_t part = std::min<int32_t>(count, csc_block::capacity);
        if (cache.empty())
            convert_directly(part, from, to, input_step, output_step);
        else
            convert_cached(part, from, to, input_step, output_step);
        for (int i = 0; i < input_count; i++)
            from[i] += ptrdiff_t(part) * input_step;
        for (int j = 0; j < output_count; j++)
            to[j] += ptrdiff_t(part) * output_step;
        count -= part;
    }
}

void csc_converter::look_up(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                            int32_t input_step, int32_t output_step) const {
    for (size_t i = 0; i < tables.size(); i++) {
        const uint8_t* const table = tables[i].data();
        const uint8_t* const from = inputs[i];
        uint8_t* const to = outputs[i];
        for (ptrdiff_t p = 0; p < count; p++)
            to[p * output_step] = table[from[p * input_step]];
    }
}

void csc_converter::convert_directly(int32_t count, const uint8_t* const* inputs,
                                     uint8_t* const* outputs, int32_t input_step,
                                     int32_t output_step) {
    block.count = count;
    for (int i = 0; i < input_count; i++)
        for (int32_t p = 0; p < count; p++)
            block.plane[i][p] = int16_t(inputs[i][ptrdiff_t(p) * input_step] << 4);
    // Channels that no step writes are 0.
    for (int j = input_count; j < csc_max_channels; j++)
        std::fill_n(block.plane[j], count, int16_t(0));
    run();
    for (int j = 0; j < output_count; j++)
        for (int32_t p = 0; p < count; p++)
            outputs[j][ptrdiff_t(p) * output_step] = to_byte(block.plane[j][p]);
}

// Looks up what is known, computes the rest in one go and hands everything out at the end. Whether
// a colour is known is hard to foresee in a photo, so the first loop does without a branch.
void csc_converter::convert_cached(int32_t count, const uint8_t* const* inputs,
                                   uint8_t* const* outputs, int32_t input_step,
                                   int32_t output_step) {
    uint32_t colors[csc_block::capacity];    // the results, output 0 in the lowest byte
    uint32_t keys[csc_block::capacity];      // of all pixels, later of the colours to compute
    int16_t waiting[2][csc_block::capacity]; // pixels, and which computed colour they get
    int computed = 0, waiters = 0;
    read_keys(keys, count, inputs, input_step);
    for (int32_t p = 0; p < count; p++) {
        const Slot& slot = slot_of(keys[p]);
        colors[p] = slot.value;
        waiting[0][waiters] = int16_t(p);
        waiters += slot.key != keys[p];
    }
    for (int w = 0; w < waiters; w++) {
        const uint32_t key = keys[waiting[0][w]];
        Slot& slot = slot_of(key);
        if (slot.key != (key | waiting_key)) {
            slot = {key | waiting_key, uint32_t(computed)};
            keys[computed++] = key;
        }
        waiting[1][w] = int16_t(slot.value);
    }

    if (computed > 0) {
        block.count = computed;
        for (int i = 0; i < 3; i++)
            for (int k = 0; k < computed; k++)
                block.plane[i][k] = int16_t((keys[k] >> (8 * i) & 255) << 4);
        std::fill_n(block.plane[3], computed, int16_t(0));
        run();
        uint32_t results[csc_block::capacity];
        std::fill_n(results, computed, 0u);
        for (int j = 0; j < output_count; j++)
            for (int k = 0; k < computed; k++)
                results[k] |= uint32_t(to_byte(block.plane[j][k])) << (8 * j);
        for (int k = 0; k < computed; k++) {
            Slot& slot = slot_of(keys[k]);
            if (slot.key == (keys[k] | waiting_key) && slot.value == uint32_t(k))
                slot = {keys[k], results[k]};
        }
        for (int w = 0; w < waiters; w++)
            colors[waiting[0][w]] = results[waiting[1][w]];
        // What is forgotten here is soon computed again.
        computed_colors += size_t(computed);
        if (computed_colors > 2 * cache.size() && cache.size() < most_slots)
            resize_cache(4 * cache.size());
    }
    write_colors(colors, count, outputs, output_count, output_step);
}

bool csc_prepare_map(Core& core, csc_map& map) {
    if (map.converter)
        return true;
    auto operations = csc_compile_map(core, map);
    if (!operations)
        return false;
    map.converter = std::make_unique<csc_converter>(map, std::move(*operations));
    return true;
}

bool csc_convert_8bit_runs(Core& core, csc_map& map, int32_t count, const uint8_t* const* inputs,
                           uint8_t* const* outputs, int32_t input_step, int32_t output_step) {
    if (!csc_prepare_map(core, map))
        return false;
    map.converter->convert(count, inputs, outputs, input_step, output_step);
    return true;
}
