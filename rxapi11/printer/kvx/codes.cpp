#include "rxapi11/printer/kvx/codes.h"

#include "rxapi11/printer/kvx/colour.h"

#include <algorithm>

namespace {

constexpr int largest_field = 0xFFFF;

// Such a mode has nine levels in its six inks, which do not fit three in a byte.
bool has_nine_levels(const kvx_mode& mode) {
    const std::vector<uint8_t>& bytes = mode.depth_bytes;
    return bytes.size() == 30 && std::ranges::all_of(std::array{5u, 8u, 11u, 14u, 17u, 20u},
                                                     [&](size_t at) { return bytes[at] == 9; });
}

// The printer counts paper in sixtieths of an inch.
int64_t sixtieths_at_least(int64_t dots, int dots_per_inch) {
    return (dots * 15360 / dots_per_inch + 255) / 256;
}

// Where three equal bytes begin, or the end. Two places on either side of a change can be left out.
size_t next_run(kvx_bytes bytes, size_t at) {
    while (at + 2 < bytes.size()) {
        if (bytes[at + 1] != bytes[at + 2])
            at += 2;
        else if (bytes[at] != bytes[at + 1])
            at++;
        else
            return at;
    }
    return bytes.size();
}

} // namespace

void kvx_pack_by_three(kvx_bytes dots, std::vector<uint8_t>& packed) {
    const auto dot = [&](size_t i) {
        return i / 2 < dots.size() ? dots[i / 2] >> (i % 2 ? 0 : 4) & 15 : 0;
    };
    packed.resize((dots.size() + 2) / 3 * 2);
    for (size_t i = 0; i < packed.size(); i++) {
        const int p = dot(3 * i), q = dot(3 * i + 1);
        const int pair = p == 4 ? 16 + q : q == 4 ? 24 + p : p * 4 + q;
        packed[i] = uint8_t(pair * 8 + dot(3 * i + 2));
    }
}

void kvx_pack_bits(kvx_bytes bytes, std::vector<uint8_t>& packed) {
    constexpr size_t longest_run = 128, longest_literal = 127;
    packed.clear();
    for (size_t at = 0, count; at < bytes.size(); at += count) {
        const size_t run = next_run(bytes, at);
        for (; at < run; at += count) {
            count = std::min(run - at, longest_literal);
            packed.push_back(uint8_t(count - 1));
            packed.resize(packed.size() + count);
            std::copy_backward(&bytes[at], &bytes[at] + count, packed.end());
        }
        count = 0;
        while (count < std::min(bytes.size() - at, longest_run) && bytes[at + count] == bytes[at])
            count++;
        if (count > 0)
            packed.insert(packed.end(), {uint8_t(1 - count), bytes[at]});
    }
}

kvx_code_stage::kvx_code_stage(kvx_output& output, const kvx_mode& mode)
    : output(output), mode(mode), packs_by_three(mode.bits >= 4 && !has_nine_levels(mode)) {}

void kvx_code_stage::send() {
    output.write(waiting.view());
    waiting.clear();
}

void kvx_code_stage::start_page(const kvx_area& area, int paper_height, uint8_t medium_code) {
    const int64_t left = int64_t(area.x) * 60 / mode.print_x;
    waiting.text(ink_jet_reset);
    waiting.command('b', 1).bytes({1});
    waiting.command('d', 4).high_first(mode.print_y).high_first(mode.print_x);
    waiting.command('p', 8)
        .high_first(sixtieths_at_least(paper_height, mode.print_y))
        .high_first(left);
    waiting.high_first(left + sixtieths_at_least(area.width, mode.print_x)).high_first(0);
    waiting.command('c', 3).data(mode.method_bytes);
    waiting.command('t', mode.depth_bytes.size()).data(mode.depth_bytes);
    waiting.command('l', 2).bytes({'4', medium_code});
    for (int down = area.y; down > 0; down -= largest_field)
        waiting.command('e', 2).high_first(std::min(down, largest_field));
    send();
}

void kvx_code_stage::write_ink(size_t ink, kvx_bytes dots) {
    constexpr size_t worth_sending = 32 << 10;
    if (std::ranges::all_of(dots, [](uint8_t byte) { return byte == 0; }))
        return;
    for (; rows_passed > 0; rows_passed -= std::min(rows_passed, largest_field))
        waiting.command('e', 2).high_first(std::min(rows_passed, largest_field));
    if (packs_by_three)
        kvx_pack_by_three(dots, by_three);
    kvx_pack_bits(packs_by_three ? by_three : dots, compressed);
    if (compressed.size() >= largest_field)
        throw kvx_failure(kvx_code::unsupported);
    waiting.command('A', compressed.size() + 1)
        .bytes({kvx_ink_letters[ink]})
        .data(compressed)
        .text("\r");
    if (waiting.view().size() >= worth_sending)
        send();
}

void kvx_code_stage::feed() {
    rows_passed = 0;
    waiting.text("\f");
    send();
}

void kvx_code_stage::end_job() {
    waiting.command('b', 1).bytes({1}).text("\033@");
    send();
}
