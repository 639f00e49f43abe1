#include "rxapi11/icc/load.h"

#include "rxapi11/csc/build.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/general/stream.h"

#include <array>
#include <gtest/gtest.h>
#include <map>

namespace {

using Bytes = std::string;

Bytes big_endian(uint32_t value, int size) {
    Bytes bytes;
    for (int i = size - 1; i >= 0; i--)
        bytes += char(value >> (8 * i));
    return bytes;
}
Bytes fixed(double value) {
    return big_endian(uint32_t(int32_t(value * 65536 + (value < 0 ? -0.5 : 0.5))), 4);
}
Bytes xyz(double x, double y, double z) {
    return "XYZ " + Bytes(4, '\0') + fixed(x) + fixed(y) + fixed(z);
}
Bytes curve(const std::vector<uint16_t>& entries) {
    Bytes tag = "curv" + Bytes(4, '\0') + big_endian(uint32_t(entries.size()), 4);
    for (const uint16_t entry : entries)
        tag += big_endian(entry, 2);
    return tag;
}
// A 16-bit table with straight curves and two nodes to a side, which hold `grid`.
Bytes table(int inputs, int outputs, const std::vector<uint16_t>& grid) {
    Bytes tag = "mft2" + Bytes(4, '\0') + char(inputs) + char(outputs) + char(2) + '\0';
    for (int i = 0; i < 9; i++)
        tag += fixed(i % 4 == 0);
    tag += big_endian(2, 2) + big_endian(2, 2);
    const auto straight = [&](int count) {
        for (int i = 0; i < count; i++)
            tag += big_endian(0x0000ffff, 4);
    };
    straight(inputs);
    for (const uint16_t value : grid)
        tag += big_endian(value, 2);
    straight(outputs);
    return tag;
}

struct Profile {
    Bytes device_class = "mntr", connection = "XYZ ", version = {2, 0x20};
    double illuminant_x = 0.9642;
    std::map<Bytes, Bytes> tags;

    Bytes bytes() const {
        Bytes header(128, '\0');
        header.replace(8, 2, version);
        header.replace(12, 4, device_class);
        header.replace(16, 4, "RGB ");
        header.replace(20, 4, connection);
        header.replace(36, 4, "acsp");
        header.replace(68, 12, fixed(illuminant_x) + fixed(1) + fixed(0.8249));
        Bytes list = big_endian(uint32_t(tags.size()), 4), data;
        const size_t start = 132 + 12 * tags.size();
        for (const auto& [signature, tag] : tags) {
            list += signature + big_endian(uint32_t(start + data.size()), 4) +
                    big_endian(uint32_t(tag.size()), 4);
            data += tag;
        }
        return header + list + data;
    }
};

Profile camera() {
    Profile profile;
    profile.device_class = "scnr";
    profile.tags = {{"rXYZ", xyz(0.4361, 0.2225, 0.0139)},
                    {"gXYZ", xyz(0.3851, 0.7169, 0.0971)},
                    {"bXYZ", xyz(0.1431, 0.0606, 0.7141)},
                    {"rTRC", curve({0x0233})},
                    {"gTRC", curve({0x0233})},
                    {"bTRC", curve({0x0233})}};
    return profile;
}

Profile display() {
    Profile profile = camera();
    profile.device_class = "mntr";
    return profile;
}

struct IccProfiles : testing::Test {
    Core core;
    icc_outcome outcome;

    Ref<csc_map> load(const Bytes& bytes, uint32_t selection = 0, int64_t offset = 0) {
        const std::array pieces = {std::as_bytes(std::span(bytes))};
        const std::string name = register_memory_file(core, pieces);
        auto map = icc_load_profile(core, name, offset, selection, outcome);
        remove_memory_file(core, name);
        return map;
    }
    int problem(const Bytes& bytes, uint32_t selection = 0) {
        EXPECT_FALSE(load(bytes, selection));
        const int number = core.errors.number;
        error_clear(core);
        return number;
    }
    std::array<float, 3> convert(csc_map& map, std::array<float, 3> color) {
        std::array<float, 3> result;
        EXPECT_TRUE(csc_convert_color(core, map, color.data(), result.data()));
        return result;
    }
};

TEST_F(IccProfiles, a_camera_grey_is_neutral) {
    for (const size_t offset : {size_t(0), size_t(1000)}) {
        auto map = load(Bytes(offset, 'x') + camera().bytes(), 0, int64_t(offset));
        ASSERT_TRUE(map) << error_text(core);
        const auto lab = convert(*csc_map_to_standard(core, *map, csc_lab), {0.5f, 0.5f, 0.5f});
        EXPECT_NEAR(lab[0], 53.79, 0.01);
        EXPECT_NEAR(lab[1], 0, 0.02);
        EXPECT_NEAR(lab[2], 0, 0.02);
    }
}

TEST_F(IccProfiles, displays_convert_both_ways) {
    Profile profile = display();
    // A curve that reaches white early, and none.
    profile.tags["rTRC"] = curve({0, 20000, 65535, 65535, 65535});
    profile.tags["gTRC"] = curve({});
    auto to_device = load(profile.bytes());
    ASSERT_TRUE(to_device);
    EXPECT_TRUE(outcome.exact);
    auto from_device = load(profile.bytes(), icc_reverse_direction);
    ASSERT_TRUE(from_device);
    EXPECT_TRUE(outcome.exact);
    const auto white = convert(*to_device, convert(*from_device, {1, 1, 1}));
    const auto color = convert(*to_device, convert(*from_device, {0.3f, 0.6f, 0.8f}));
    const float expected[] = {0.3f, 0.6f, 0.8f};
    for (size_t c = 0; c < 3; c++) {
        EXPECT_NEAR(white[c], 1, 0.003);
        EXPECT_NEAR(color[c], expected[c], 0.01);
    }
    EXPECT_TRUE(load(profile.bytes(), icc_reverse_direction | icc_expect_input));
    EXPECT_FALSE(outcome.exact);
}

TEST_F(IccProfiles, printers_choose_their_table) {
    // Lab to one ink: the darker, the more.
    const std::vector<uint16_t> darkness = {65535, 65535, 65535, 65535, 0, 0, 0, 0};
    Profile profile;
    profile.device_class = "prtr";
    profile.connection = "Lab ";
    profile.tags = {{"B2A1", table(3, 1, darkness)}, {"wtpt", xyz(0.9, 0.95, 0.8)}};
    auto relative = load(profile.bytes());
    ASSERT_TRUE(relative);
    EXPECT_FALSE(outcome.exact);
    EXPECT_NEAR(convert(*relative, {25, 0, 0})[0], 0.75, 0.001);
    // Paper white needs no ink in absolute colours.
    auto absolute = load(profile.bytes(), icc_absolute_colorimetric);
    ASSERT_TRUE(absolute) << error_text(core);
    EXPECT_TRUE(outcome.exact);
    EXPECT_NEAR(convert(*absolute, {98.03f, 0, 0})[0], 0, 0.001);
    EXPECT_EQ(problem(profile.bytes(), icc_from_device), 605216);
}

TEST_F(IccProfiles, refuses_what_it_cannot_use) {
    const std::vector<uint16_t> grid(24);
    const auto changed = [](Profile profile, auto change) {
        change(profile);
        return profile.bytes();
    };
    const auto with_table = [&](Bytes tag) {
        return changed(camera(), [&](Profile& p) { p.tags["A2B0"] = tag; });
    };
    const auto with_channels = [&](int inputs) {
        Bytes tag = table(3, 3, grid);
        tag[8] = char(inputs);
        return with_table(tag);
    };
    EXPECT_TRUE(load(with_table(table(3, 3, grid))));
    Bytes one_node = table(3, 3, grid);
    one_node[10] = 1;
    Bytes many_nodes = table(3, 3, grid);
    many_nodes[10] = char(255);
    const struct {
        Bytes bytes;
        int error;
    } cases[] = {
        {camera().bytes().substr(0, 131), 605223},
        {camera().bytes().substr(0, 150), 605223},
        {camera().bytes().substr(0, 300), 605223},
        {with_channels(9), 605231},
        {with_channels(0), 605231},
        {with_channels(8), 605223},
        {with_table(one_node), 605231},
        {with_table(many_nodes), 605223},
        {changed(camera(), [](Profile& p) { p.connection = "YCbr"; }), 605224},
        {changed(camera(), [](Profile& p) { p.illuminant_x = 0; }), 605224},
        {changed(camera(),
                 [](Profile& p) {
                     p.version = "\x04";
                     p.version += '\0';
                 }),
         605235},
        {changed(camera(), [](Profile& p) { p.device_class = "link"; }), 605213},
        {changed(camera(), [](Profile& p) { p.tags.erase("gTRC"); }), 605228},
        {changed(camera(), [](Profile& p) { p.tags["gXYZ"] = curve({}); }), 605226},
        {changed(display(), [](Profile& p) { p.tags["gXYZ"] = p.tags["rXYZ"]; }), 605227},
        {changed(display(),
                 [](Profile& p) {
                     p.tags = {{"kTRC", curve({})}};
                 }),
         605211},
    };
    for (const auto& [bytes, error] : cases)
        EXPECT_EQ(problem(bytes), error);

    EXPECT_EQ(problem(Bytes(200, ' ')), 0);
    EXPECT_FALSE(outcome.is_profile);
}

} // namespace
