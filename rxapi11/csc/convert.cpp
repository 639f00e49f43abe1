#include "rxapi11/csc/convert.h"

#include "rxapi11/csc/map_record.h"

#include <algorithm>

namespace {

constexpr uint32_t cache_slots = 16384;
constexpr uint32_t used_key = 1u << 24;    // in every key, so that an empty slot matches none
constexpr uint32_t waiting_key = 1u << 25; // the colour is being computed; the value is its number

uint8_t to_byte(int value) {
    return uint8_t(std::clamp((value + 8) >> 4, 0, 255));
}

// Spreads colours over the cache; neighbours in colour get different slots.
uint32_t slot_index(uint32_t key) {
    return (key * 0x9e3779b1u) >> 18;
}

} // namespace

csc_converter::csc_converter(const csc_map& map, csc_operation_list operations)
    : input_count(map.input.count), output_count(map.output.count),
      operations(std::move(operations)) {
    if (!this->operations.empty() && input_count == 3 && output_count <= 4)
        cache.resize(cache_slots);
}

void csc_converter::run() {
    for (const auto& operation : operations)
        operation->run(block);
}

void csc_converter::convert(int32_t count, const uint8_t* const* inputs, uint8_t* const* outputs,
                            int32_t input_step, int32_t output_step) {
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

// Looks up what is known, computes the rest in one go and hands everything out at the end.
void csc_converter::convert_cached(int32_t count, const uint8_t* const* inputs,
                                   uint8_t* const* outputs, int32_t input_step,
                                   int32_t output_step) {
    uint32_t colors[csc_block::capacity];    // the results, output 0 in the lowest byte
    uint32_t keys[csc_block::capacity];      // of the colours to compute
    int16_t waiting[2][csc_block::capacity]; // pixels, and which computed colour they get
    int computed = 0, waiters = 0;
    for (int32_t p = 0; p < count; p++) {
        const ptrdiff_t at = ptrdiff_t(p) * input_step;
        const uint32_t key =
            used_key | uint32_t(inputs[2][at] << 16) | uint32_t(inputs[1][at] << 8) | inputs[0][at];
        Slot& slot = cache[slot_index(key)];
        colors[p] = slot.value;
        if (slot.key == key)
            continue;
        if (slot.key != (key | waiting_key)) {
            slot = {key | waiting_key, uint32_t(computed)};
            keys[computed++] = key;
        }
        waiting[0][waiters] = int16_t(p);
        waiting[1][waiters++] = int16_t(slot.value);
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
            Slot& slot = cache[slot_index(keys[k])];
            if (slot.key == (keys[k] | waiting_key) && slot.value == uint32_t(k))
                slot = {keys[k], results[k]};
        }
        for (int w = 0; w < waiters; w++)
            colors[waiting[0][w]] = results[waiting[1][w]];
    }
    for (int j = 0; j < output_count; j++)
        for (int32_t p = 0; p < count; p++)
            outputs[j][ptrdiff_t(p) * output_step] = uint8_t(colors[p] >> (8 * j));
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
