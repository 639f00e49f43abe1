// Writes the thresholds with which the screen renderer shows colours on displays that have few of
// them: a square of values in which neighbours differ as much as they can, so that the eye finds no
// pattern. The beginning of the first two rows is given.
//
//     dither_matrix > albumist/screen/dither_matrix.cpp
//
// The composition library has a matrix of its own, with another beginning and values from 0:
//
//     dither_matrix library > rxapi11/scr/threshold_matrix.cpp

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <numeric>
#include <vector>

namespace {

constexpr int side = 32;
constexpr int count = side * side;
constexpr int reach = 6; // Pixels further apart do not disturb each other.

struct Wanted {
    const char* header;
    const char* name;
    int least;
    std::vector<std::vector<int>> given; // The beginnings of the first rows.
};

const Wanted for_screen = {
    "albumist/screen/pixel_formats.h",
    "vwd_dither_matrix",
    1,
    {{124, 152, 63, 203, 116, 22, 179, 36, 75, 228, 106, 172, 60, 157, 112, 24},
     {222, 33, 243, 8, 156, 239, 86, 213, 119, 149, 30, 125, 241, 87, 193, 129}}};
const Wanted for_library = {
    "rxapi11/scr/dither.h",
    "scr_threshold_matrix",
    0,
    {{123, 151, 62, 202, 115, 21,  178, 35,  74, 227, 105, 171, 59, 156, 111, 23,
      196, 142, 8,  179, 83,  198, 11,  191, 26, 146, 40,  208, 29, 135, 254, 18}}};
const Wanted* wanted = &for_screen;

using Matrix = std::array<int, count>;

// The same numbers on every machine.
class Random {
public:
    uint32_t Below(uint32_t limit) {
        state_ = state_ * 6364136223846793005u + 1442695040888963407u;
        return static_cast<uint32_t>((state_ >> 33) % limit);
    }

private:
    uint64_t state_ = 1;
};

bool IsGiven(int place) {
    const auto row = static_cast<size_t>(place / side);
    return row < wanted->given.size() && place % side < std::ssize(wanted->given[row]);
}

// Each of 255 thresholds as often as the others, up to one.
Matrix Start(Random& random) {
    std::vector<int> values;
    for (int i = 0; i < count; ++i)
        values.push_back(wanted->least + (i * 255 + 127) / count);
    Matrix matrix = {};
    for (int i = 0; i < count; ++i)
        if (IsGiven(i)) {
            matrix[i] = wanted->given[i / side][i % side];
            values.erase(std::find(values.begin(), values.end(), matrix[i]));
        }
    for (int i = 0; i < count; ++i)
        if (!IsGiven(i)) {
            const auto pick = values.begin() + random.Below(static_cast<uint32_t>(values.size()));
            matrix[i] = *pick;
            values.erase(pick);
        }
    return matrix;
}

// How much a value at a place has in common with what is around it. The square repeats.
double Likeness(const Matrix& matrix, int place, int value) {
    static const auto nearness = [] {
        std::array<double, (2 * reach + 1) * (2 * reach + 1)> table = {};
        for (int i = 0; i < static_cast<int>(table.size()); ++i) {
            const int dx = i % (2 * reach + 1) - reach;
            const int dy = i / (2 * reach + 1) - reach;
            table[i] = dx == 0 && dy == 0 ? 0 : std::exp(-(dx * dx + dy * dy) / (2.1 * 2.1));
        }
        return table;
    }();
    static const auto likeness = [] {
        std::array<double, 256> table = {};
        for (int i = 0; i < 256; ++i)
            table[i] = std::exp(-std::sqrt(i / 255.0));
        return table;
    }();
    double sum = 0;
    int i = 0;
    for (int dy = -reach; dy <= reach; ++dy)
        for (int dx = -reach; dx <= reach; ++dx) {
            const int other =
                ((place / side + dy) & (side - 1)) * side + ((place % side + dx) & (side - 1));
            sum += nearness[i++] * likeness[std::abs(matrix[other] - value)];
        }
    return sum;
}

void SwapWhatHelps(Matrix& matrix, Random& random) {
    constexpr int attempts = 3000000;
    for (int i = 0; i < attempts; ++i) {
        const int a = static_cast<int>(random.Below(count));
        const int b = static_cast<int>(random.Below(count));
        if (IsGiven(a) || IsGiven(b) || matrix[a] == matrix[b])
            continue;
        const double before = Likeness(matrix, a, matrix[a]) + Likeness(matrix, b, matrix[b]);
        std::swap(matrix[a], matrix[b]);
        if (Likeness(matrix, a, matrix[a]) + Likeness(matrix, b, matrix[b]) > before)
            std::swap(matrix[a], matrix[b]);
    }
}

} // namespace

int main(int argument_count, char**) {
    if (argument_count > 1)
        wanted = &for_library;
    Random random;
    Matrix matrix = Start(random);
    SwapWhatHelps(matrix, random);
    std::printf("// Written by tools/dither.\n"
                "#include \"%s\"\n\n"
                "// clang-format off\n"
                "const uint8_t %s[32][32] = {\n",
                wanted->header, wanted->name);
    for (int y = 0; y < side; ++y) {
        std::printf("    {");
        for (int x = 0; x < side; ++x)
            std::printf("%s%d",
                        x == 0          ? ""
                        : x == side / 2 ? ",\n     "
                                        : ", ",
                        matrix[y * side + x]);
        std::printf("},\n");
    }
    std::printf("};\n");
}
