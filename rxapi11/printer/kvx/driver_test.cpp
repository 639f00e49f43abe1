#include "rxapi11/printer/kvx/driver.h"

#include "platform/testing/private_folders.h"
#include "rxapi11/general/file_system.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <random>

namespace {

using namespace std::string_literals;

template <typename Work>
int code_of(Work work) {
    try {
        work();
    } catch (const kvx_failure& failure) {
        return int(failure.code());
    }
    return 0;
}

class PhotoPrinter : public testing::Test {
protected:
    PhotoPrinter() { std::filesystem::current_path(folders.system_home()); }
    ~PhotoPrinter() override { std::filesystem::current_path("/"); }

    platform::PrivateFolders folders;
    kvx_files files{current_core(), {}, {w32_module_directory()}};
};

TEST_F(PhotoPrinter, SendsOnlyRowsWithDots) {
    struct : kvx_output {
        void write(std::string_view more) override { bytes += more; }
        void close() override {}
        std::string bytes;
    } output;
    kvx_code_stage codes(output, {});
    const uint8_t row[] = {0xFF, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0x12}, blank[8] = {};
    for (const uint8_t* dots : {row, blank, blank, blank, row}) {
        codes.write_ink(0, {dots, 8});
        codes.next_row();
    }
    codes.feed();
    const std::string raster = "\033(A\7\0C\xFD\xFF\xFE\0\0\x12\r"s;
    EXPECT_EQ(output.bytes, raster + "\033(e\2\0\0\4"s + raster + "\f");

    std::vector<uint8_t> packed;
    kvx_pack_by_three(std::array<uint8_t, 2>{0x44, 0x31}, packed);
    EXPECT_THAT(packed, testing::ElementsAre(163, 32));
}

TEST_F(PhotoPrinter, SharesTheRangeAmongItsLevels) {
    kvx_mode mode;
    mode.bits = 4;
    mode.levels = 5;
    const kvx_diffusion_table table = kvx_make_diffusion_table(mode);
    const int cases[][3] = {{31, 0, 31},  {32, 1, -32}, {96, 2, -32}, {223, 3, 31}, {224, 4, -31},
                            {286, 4, 31}, {287, 0, 0},  {479, 0, 0},  {480, 0, -32}};
    for (const auto& [sum, dot, error] : cases) {
        EXPECT_EQ(table[size_t(sum)].level, dot) << sum;
        EXPECT_EQ(table[size_t(sum)].ahead, 7 * error) << sum;
    }
}

// What one ink gives by the rule, dot by dot.
class PlainDiffusion {
public:
    PlainDiffusion(const kvx_mode& mode, size_t ink, size_t width)
        : table(kvx_make_diffusion_table(mode)), ink(ink % 4), shares(width + 2) {}

    std::vector<int> row(const std::vector<uint8_t>& amounts, size_t number) {
        constexpr const char* ways[] = {"<<>>", "<>><", "><<>", ">><<"};
        const int step = ways[ink][number % 4] == '>' ? 1 : -1;
        const int width = int(amounts.size());
        std::vector<int> dots(amounts.size()), next(shares.size());
        int ahead = 0, rest = 0, older_rest = 0;
        for (int x = step > 0 ? 0 : width - 1; x >= 0 && x < width; x += step) {
            const int sum = amounts[size_t(x)] * 16 + shares[size_t(x + 1)] + ahead + older_rest;
            const kvx_dot& dot = table[size_t(sum >> 4 & 511)];
            const int error = dot.ahead / 7;
            dots[size_t(x)] = dot.level;
            ahead = dot.ahead;
            older_rest = std::exchange(rest, sum & 15);
            next[size_t(x + 1 - step)] += 3 * error & ~1;
            next[size_t(x + 1)] += 5 * error;
            next[size_t(x + 1 + step)] += error;
        }
        shares = next;
        return dots;
    }

private:
    kvx_diffusion_table table;
    size_t ink;
    std::vector<int> shares;
};

TEST_F(PhotoPrinter, PassesErrorsOnDotByDot) {
    constexpr size_t width = 37;
    kvx_mode mode = kvx_driver(files).mode();
    for (const auto& [ink_count, bits, levels] : {std::array{4, 1, 2}, {6, 4, 5}, {1, 2, 3}}) {
        mode.inks = ink_count, mode.bits = bits, mode.levels = levels;
        const kvx_inks inks(mode);
        kvx_halftone_stage stage(files, mode, width);
        std::vector<PlainDiffusion> plain;
        for (size_t i = 0; i < inks.count; i++)
            plain.emplace_back(mode, inks.first + i, width);
        std::minstd_rand random;
        for (size_t row = 0; row < 30; row++) {
            std::vector<uint8_t> all(width * inks.places), amounts(width);
            if (row % 10 < 7) // Then errors run out into white paper.
                std::ranges::generate(all, [&] { return uint8_t(random() >> 8); });
            stage.convert(all.data(), row);
            for (size_t i = 0; i < inks.count; i++) {
                for (size_t x = 0; x < width; x++)
                    amounts[x] = all[x * inks.places + inks.first + i];
                const kvx_bytes packed = stage.dots_of(inks.first + i);
                std::vector<int> dots;
                for (size_t at = 0; at < width * size_t(bits); at += size_t(bits))
                    dots.push_back(packed[at / 8] >> (8 - bits - int(at % 8)) & ((1 << bits) - 1));
                ASSERT_EQ(dots, plain[i].row(amounts, row)) << ink_count << " " << row << " " << i;
            }
        }
    }
}

TEST_F(PhotoPrinter, TakesAPageInBands) {
    kvx_driver driver(files);
    EXPECT_EQ(driver.settings().output, "inkvocodes.inkvo");
    driver.set_render_area({0, 0, 3000, 100});
    driver.set_band_buffer_size(524288);
    EXPECT_EQ(code_of([&] { driver.get_band(); }), -32766);
    driver.start_page();
    EXPECT_EQ(code_of([&] { driver.start_page(); }), -32722);
    for (const int rows : {58, 42}) {
        kvx_band& band = driver.get_band();
        EXPECT_EQ(band.rows, rows);
        EXPECT_EQ(code_of([&] { driver.get_band(); }), -32723);
        std::ranges::fill(band.data, 255);
        driver.submit_band(band);
        EXPECT_EQ(code_of([&] { driver.submit_band(band); }), -32721);
    }
    driver.end_job();
    const std::vector<uint8_t> code = files.load("inkvocodes.inkvo");
    EXPECT_EQ(std::string(code.begin(), code.end()),
              "\033[K\2\0\0\x0F\033(b\1\0\1\033(d\4\0\2\x58\2\x58\033(p\x08\0\2\xBE\0\0\1\x2C\0\0"
              "\033(c\3\0\x10\0\2\033(t\2\0\1\2\033(l\2\0004\0\f\033(b\1\0\1\033@"s);

    driver.set_paper_type(1);
    driver.set_quality(3);
    EXPECT_EQ(kvx_driver(files).mode().inks, 6);
    EXPECT_EQ(files.load("kvx.nv").size(), 1287u);
}

TEST_F(PhotoPrinter, AlignsItsAreaAndTakesABandHeight) {
    kvx_driver driver(files);
    const kvx_area paper = driver.render_area();
    driver.set_render_area({0, 0, 3000, 100});
    driver.set_alignment(2, 1);
    EXPECT_EQ(driver.render_area().x, paper.width - 3000);
    EXPECT_EQ(driver.render_area().y, (paper.height - 100) / 2);
    EXPECT_EQ(code_of([&] { driver.set_band_height(0); }), -32762);
    driver.set_band_height(7);
    driver.start_page();
    EXPECT_EQ(driver.get_band().rows, 7);
    driver.cancel();
}

TEST_F(PhotoPrinter, AdjustsColoursByItsCurves) {
    const kvx_mode mode = kvx_driver(files).mode();
    const auto black_ink = [&](const kvx_adjustments& adjustments) {
        uint8_t grey[] = {100, 100, 100}, inks[4];
        kvx_colour_stage(files, mode, adjustments).convert(grey, inks);
        return inks[3];
    };
    EXPECT_NEAR(black_ink({}), 155 * 155 / 255, 1);
    EXPECT_LT(black_ink({.bright = true}), black_ink({}));
    EXPECT_NEAR(black_ink({.curves = {0, 0, 0, 25}}), 231 * 231 / 255, 1);
}

// No single wrong byte may lead outside a file.
TEST_F(PhotoPrinter, ChecksItsFiles) {
    const std::vector<uint8_t> definition = files.load("kvxphoto.def");
    for (size_t at = 0; at < definition.size(); at++) {
        std::vector<uint8_t> damaged = definition;
        damaged[at] ^= 0xF0;
        EXPECT_THAT(code_of([&] { kvx_read_definition(damaged, "a"); }), testing::AnyOf(0, -32743));
        EXPECT_EQ(code_of([&] { kvx_read_definition({definition.data(), at}, "a"); }), -32743);
    }
    std::vector<uint8_t> table = files.load("kvxink4.lut");
    table[27] = 1; // The first node.
    EXPECT_EQ(code_of([&] { kvx_colour_table(table, 0); }), -32716);
    table.pop_back();
    EXPECT_EQ(code_of([&] { kvx_colour_table(table, 0); }), -32755);
}

} // namespace
