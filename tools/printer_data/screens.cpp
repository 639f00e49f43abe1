// Two screen sets: fine irregular dots, and the round dots of a printing press at three angles.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <random>
#include <span>

#include "tools/printer_data/printer_data.h"

namespace {

constexpr int sizes[] = {1, 2, 3, 4, 5, 6, 7, 8, 10, 12, 15, 18, 20};

// Each dot goes where the others are farthest away. A little noise keeps them from forming a grid.
std::vector<int> MakeBlueNoise() {
    constexpr int count = noise_side * noise_side, mask = noise_side - 1;
    std::vector<double> push(count), crowding(count);
    std::mt19937 random(1);
    for (int i = 0; i < count; ++i) {
        const double dx = std::min(i & mask, -i & mask);
        const double dy = std::min(i / noise_side, -(i / noise_side) & mask);
        const double squared = dx * dx + dy * dy;
        push[i] = std::exp(-squared / 4.5) + 0.02 * std::exp(-squared / 40);
        crowding[i] = static_cast<double>(random() % 1000) * 2e-5;
    }
    std::vector<int> ranks(count);
    for (int rank = 0; rank < count; ++rank) {
        const auto place = static_cast<int>(std::ranges::min_element(crowding) - crowding.begin());
        ranks[place] = rank;
        crowding[place] = INFINITY;
        for (int i = 0; i < count; ++i)
            crowding[i] += push[((i / noise_side - place / noise_side) & mask) * noise_side +
                                ((i - place) & mask)];
    }
    return ranks;
}

// From 0 to 254, so that 0 has no dots and 255 has all.
std::string Thresholds(const std::vector<int>& ranks) {
    std::string bytes;
    for (const int rank : ranks)
        bytes += static_cast<char>(rank * 255 / std::ssize(ranks));
    return bytes;
}

struct ScreenSet {
    void Line(const std::string& text) { header += text + "\n"; }
    void Cell(int side, const std::vector<int>& ranks) {
        Line("sep def " + std::to_string(side) + " " + std::to_string(side) + " " +
             std::to_string(data.size()) + " x0");
        data += Thresholds(ranks);
    }
    std::string File() const { return header + "endheader\n\f" + data; }

    std::string header = "##ss\nscreens " + std::to_string(std::size(sizes)) + "\n";
    std::string data;
};

void AddIrregularScreen(ScreenSet& set) {
    set.Line("screen def 1 4\nscreentransform 17");
    set.Cell(noise_side, BlueNoise());
    set.Line("sep rel 0 r\nsep rel 0 rr\nsep rel 0 rrr");
}

// Dots that grow from the points of a square lattice with the step (across, down). The cell holds
// several of them, which take turns: so even the smallest dots have all shades.
void AddRoundDots(ScreenSet& set, int across, int down) {
    const int area = across * across + down * down;
    const int period = area / std::gcd(across, down);
    const int side = period * ((16 + period - 1) / period);
    const auto growth = [&](int place) {
        const double x = place % side + 0.5, y = place / side + 0.5,
                     turn = 2 * std::numbers::pi / area;
        const double height =
            std::cos((x * across + y * down) * turn) + std::cos((y * across - x * down) * turn);
        return std::pair(
            std::lround(-height * 1e6),
            BlueNoise()[place / side % noise_side * noise_side + place % side % noise_side]);
    };
    std::vector<int> order(side * side), ranks(side * side);
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, growth);
    for (int rank = 0; rank < side * side; ++rank)
        ranks[order[rank]] = rank;
    set.Cell(side, ranks);
}

} // namespace

const std::vector<int>& BlueNoise() {
    static const std::vector<int> ranks = MakeBlueNoise();
    return ranks;
}

void AddScreenSets(Files& files) {
    ScreenSet irregular, round;
    AddIrregularScreen(irregular);
    AddIrregularScreen(round); // A dot of size 1 has no shape.
    for (const int size : std::span(sizes).subspan(1)) {
        irregular.Line("screen rel 0 " + std::to_string(size));
        const auto steps = [&](double length) {
            return std::max(1, static_cast<int>(std::lround(size / length)));
        };
        round.Line("screen def " + std::to_string(size) + " 4\nscreentransform 1");
        AddRoundDots(round, steps(std::sqrt(2)), steps(std::sqrt(2)));
        AddRoundDots(round, 3 * steps(std::sqrt(10)), steps(std::sqrt(10)));
        round.Line("sep rel 1 m");
        AddRoundDots(round, size, 0);
    }
    files["stoc.ss"] = irregular.File();
    files["trad.ss"] = round.File();
}
