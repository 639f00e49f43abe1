#include "rxapi11/csc/spaces.h"

#include "rxapi11/csc/build.h"
#include "rxapi11/csc/map_record.h"
#include "rxapi11/general/core.h"

namespace {

struct StandardSpace {
    std::string_view name;
    std::array<float, 3> black;
    std::array<float, 3> white;
    std::array<csc_range, 3> ranges;
};

constexpr std::array<csc_range, 3> unit = {{{0, 1}, {0, 1}, {0, 1}}};
constexpr std::array<csc_range, 3> bytes = {{{0, 255}, {0, 255}, {0, 255}}};
constexpr std::array<csc_range, 3> signed_chroma = {{{0, 255}, {-128, 127}, {-128, 127}}};
constexpr std::array<float, 3> xyz_white = {0.9504f, 1, 1.0889f};

constexpr auto spaces = std::to_array<StandardSpace>({
    {"", {}, {}, {}},
    {"XYZ", {0, 0, 0}, xyz_white, {{{0, 0.9504f}, {0, 1}, {0, 1.0889f}}}},
    {"Lab", {0, 0, 0}, {100, 0, 0}, {{{0, 100}, {-128, 127}, {-128, 127}}}},
    {"RX_Lab", {0, 0, 0}, {100, 0, 0}, {{{0, 100}, {-90.921f, 97.574f}, {-94.313f, 92.12f}}}},
    {"sRGB", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_linear", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_709", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_709_22", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_709_18", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_709_14", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_NIF", {0, 0, 0}, {1, 1, 1}, unit},
    {"RGB_Adobe", {0, 0, 0}, {1, 1, 1}, unit},
    {"YC1C2", {0, 156, 137}, {182, 156, 137}, bytes},
    {"YCbCr", {0, 0, 0}, {255, 0, 0}, signed_chroma},
    {"CMY", {1, 1, 1}, {0, 0, 0}, unit},
    {"mono", {0, 0, 0}, {1, 0, 0}, {{{0, 1}, {-128, 127}, {-128, 127}}}},
    {"mono_YCbCr", {0, 0, 0}, {255, 0, 0}, signed_chroma},
    {"mono_YC1C2", {0, 156, 137}, {182, 156, 137}, bytes},
    {"mono_NIF", {0, 0, 0}, {1, 1, 1}, unit},
    {"BGRA", {0, 0, 0}, {1, 1, 1}, unit},
    {"CMYK_image_setter", {0, 0, 0}, {1, 1, 1}, unit},
});

enum Space {
    xyz = 1,
    lab,
    rx_lab,
    srgb,
    rgb,
    rgb_linear,
    rgb_709,
    rgb_709_22,
    rgb_709_18,
    rgb_709_14,
    rgb_nif,
    rgb_adobe,
    yc1c2,
    ycbcr,
    cmy,
    mono,
    mono_ycbcr,
    mono_yc1c2,
    mono_nif,
    bgra,
    cmyk_image_setter,
    space_count
};
static_assert(spaces.size() == space_count);

// Lightness coordinates of XYZ values start at this offset.
constexpr std::array<csc_range, 3> lightness_ranges = {
    {{0.13793103f, 1}, {0.13793103f, 1}, {0.13793103f, 1}}};

using Ranges = std::span<const csc_range, 3>;

class StepWriter {
public:
    explicit StepWriter(csc_step_list& list) : list(list) {}

    void from_xyz(int space);
    void to_xyz(int space);

private:
    void add(csc_step step) { list.push_back(std::make_shared<const csc_step>(std::move(step))); }

    // Twelve coefficients bring a constant with each row.
    void matrix(std::vector<float> coefficients, Ranges ranges, int precision) {
        const bool offset = coefficients.size() == 12;
        add(csc_step_new({0, 1, 2}, {0, 1, 2}, ranges, precision,
                         csc_matrix_step{offset, false, std::move(coefficients)}));
    }
    // All three channels from the first one.
    void spread(std::vector<float> coefficients, Ranges ranges) {
        const bool offset = coefficients.size() == 6;
        add(csc_step_new({0}, {0, 1, 2}, ranges, 8,
                         csc_matrix_step{offset, false, std::move(coefficients)}));
    }
    void law(csc_law law, bool inverse, double parameter, Ranges ranges, int precision) {
        add(csc_step_new({0, 1, 2}, {0, 1, 2}, ranges, precision,
                         csc_function_step{law, inverse, parameter, {}}));
    }
    void power(double exponent) { law(csc_law::power, false, exponent, unit, 11); }
    void power_inverse(double exponent) { law(csc_law::power, true, exponent, unit, 8); }
    void rescale(Ranges from, Ranges to) {
        csc_ranges current{};
        std::copy(from.begin(), from.end(), current.begin());
        add(csc_rescale_step({0, 1, 2}, to, current));
    }
    void swap_red_and_blue(csc_channels from, csc_channels to) {
        add(csc_step_new(std::move(from), std::move(to), unit, 8, csc_copy_step{}));
    }
    void invert() { matrix({-1, 0, 0, 1, 0, -1, 0, 1, 0, 0, -1, 1}, unit, 8); }
    void compress_highlights();

    csc_step_list& list;
};

void StepWriter::from_xyz(int space) {
    const Ranges ranges = spaces[size_t(space)].ranges;
    switch (space) {
    case lab:
        rescale(spaces[xyz].ranges, unit);
        law(csc_law::lightness, true, 3, lightness_ranges, 10);
        matrix({0, 116, 0, -16, 500, -500, 0, 0, 0, 200, -200, 0}, ranges, 8);
        break;
    case rx_lab:
        from_xyz(lab);
        matrix({1, 0, 0, 0, 0.992546141f, -0.121869341f, 0, 0.121869341f, 0.992546141f}, ranges, 8);
        break;
    case srgb:
    case rgb_nif:
        from_xyz(rgb_709);
        law(csc_law::srgb, true, 0, unit, 8);
        break;
    case rgb:
        from_xyz(rgb_linear);
        power_inverse(2.2);
        break;
    case rgb_linear:
        matrix({3.50643539f, -1.74015343f, -0.544051111f, -1.06924653f, 1.97782075f, 0.0352599993f,
                0.056437429f, -0.197012395f, 1.05012333f},
               unit, 12);
        break;
    case rgb_709:
        matrix({3.24047899f, -1.53715003f, -0.498535007f, -0.969255984f, 1.87599194f, 0.0415560007f,
                0.055647999f, -0.204043001f, 1.05731106f},
               unit, 11);
        break;
    case rgb_709_22:
    case rgb_709_18:
    case rgb_709_14:
        from_xyz(rgb_709);
        power_inverse(space == rgb_709_22 ? 2.2 : space == rgb_709_18 ? 1.8 : 1.4);
        break;
    case rgb_adobe:
        matrix({2.04148006f, -0.56497699f, -0.344713002f, -0.96925801f, 1.87599003f, 0.041555699f,
                0.0134455003f, -0.118372999f, 1.01526999f},
               unit, 12);
        power_inverse(2.2);
        break;
    case yc1c2:
        from_xyz(rgb_709);
        law(csc_law::rec709, true, 0, unit, 8);
        matrix({54.3830185f, 106.765343f, 20.7346592f, 0, -33.3086014f, -65.3917999f, 98.7004013f,
                156, 95.0836411f, -79.6206818f, -15.4629602f, 137},
               ranges, 8);
        break;
    case ycbcr:
        from_xyz(rgb);
        matrix({76.2450027f, 149.684998f, 29.0699997f, -42.8589172f, -84.1410828f, 127, 127,
                -106.346649f, -20.6533527f},
               ranges, 8);
        break;
    case cmy:
        from_xyz(rgb);
        invert();
        break;
    case mono:
        from_xyz(lab);
        spread({0.01f, 0, 0}, ranges);
        break;
    case mono_ycbcr:
        from_xyz(ycbcr);
        spread({1, 0, 0}, ranges);
        break;
    case mono_yc1c2:
        from_xyz(yc1c2);
        spread({1, 0, 0, 156, 0, 137}, ranges);
        break;
    case mono_nif:
        from_xyz(srgb);
        matrix({0.298999995f, 0.587000012f, 0.114f, 0.298999995f, 0.587000012f, 0.114f,
                0.298999995f, 0.587000012f, 0.114f},
               ranges, 8);
        break;
    case bgra:
        from_xyz(srgb);
        swap_red_and_blue({0, 1, 2}, {2, 1, 0});
        break;
    }
}

void StepWriter::to_xyz(int space) {
    const Ranges xyz_ranges = spaces[xyz].ranges, lab_ranges = spaces[lab].ranges;
    switch (space) {
    case lab:
        matrix({0.00862068962f, 0.00200000009f, 0, 0.137931034f, 0.00862068962f, 0, 0, 0.137931034f,
                0.00862068962f, 0, -0.00499999989f, 0.137931034f},
               lightness_ranges, 10);
        law(csc_law::lightness, false, 3, unit, 12);
        rescale(unit, xyz_ranges);
        break;
    case rx_lab:
        matrix({1, 0, 0, 0, 0.992546141f, 0.121869341f, 0, -0.121869341f, 0.992546141f}, lab_ranges,
               10);
        to_xyz(lab);
        break;
    case srgb:
    case rgb_nif:
        law(csc_law::srgb, false, 0, unit, 10);
        to_xyz(rgb_709);
        break;
    case rgb:
        power(2.2);
        to_xyz(rgb_linear);
        break;
    case rgb_linear:
        matrix({0.3935f, 0.3653f, 0.191599995f, 0.212400004f, 0.701099992f, 0.0864999965f,
                0.0186999999f, 0.111900002f, 0.958199978f},
               xyz_ranges, 12);
        break;
    case rgb_709:
        matrix({0.412453234f, 0.357579589f, 0.180422589f, 0.212671116f, 0.715159178f, 0.0721687749f,
                0.0193338171f, 0.119193539f, 0.950226903f},
               xyz_ranges, 12);
        break;
    case rgb_709_22:
    case rgb_709_18:
    case rgb_709_14:
        power(space == rgb_709_22 ? 2.2 : space == rgb_709_18 ? 1.8 : 1.4);
        to_xyz(rgb_709);
        break;
    case rgb_adobe:
        power(2.2);
        matrix({0.576699972f, 0.185555995f, 0.188212007f, 0.297360986f, 0.62735498f, 0.0752846971f,
                0.0270328f, 0.0706878975f, 0.991248012f},
               xyz_ranges, 12);
        break;
    case yc1c2:
        compress_highlights();
        matrix({0.00549803907f, 0, 0.0073724566f, -1.01002657f, 0.00549803907f, -0.00174333784f,
                -0.00375530589f, 0.786437571f, 0.00549803907f, 0.00897666067f, 0, -1.40035903f},
               unit, 8);
        law(csc_law::rec709, false, 0, unit, 11);
        to_xyz(rgb_709);
        break;
    case ycbcr:
        matrix({0.00392156839f, 0, 0.00551968487f, 0.00392156839f, -0.00135486724f, -0.00281156017f,
                0.00392156839f, 0.00697637815f, 0},
               unit, 8);
        to_xyz(rgb);
        break;
    case cmy:
        invert();
        to_xyz(rgb);
        break;
    case mono:
        spread({100, 0, 0}, lab_ranges);
        to_xyz(lab);
        break;
    case mono_ycbcr:
        spread({0.00392156886f, 0.00392156886f, 0.00392156886f}, unit);
        to_xyz(rgb);
        break;
    case mono_yc1c2:
        spread({1, 0, 0, 156, 0, 137}, bytes);
        to_xyz(yc1c2);
        break;
    case mono_nif:
        spread({1, 1, 1}, unit);
        to_xyz(srgb);
        break;
    case bgra:
        swap_red_and_blue({2, 1, 0}, {0, 1, 2});
        to_xyz(srgb);
        break;
    }
}

// YC1C2 keeps room above white. Lightness beyond it is squeezed into what the other spaces have,
// and colours lose their chroma on the way up.
void StepWriter::compress_highlights() {
    const auto knee = [](float x) {
        return x > 182 ? (x - 182) * 0.9315069f + 187 : float(x * 1.0274725274725276);
    };
    add(csc_step_new({0}, {0}, bytes, 8, csc_function_step{csc_law::free, false, 0, knee}));

    const auto compress = [](const float* in, float* out) {
        const float lightness = in[0];
        const float fade = lightness > 187 ? (lightness - 187) * 0.014705882352941176f : 0;
        out[0] = lightness > 187 ? 182 : lightness * 0.973262f;
        out[1] = (1 - fade) * in[1] + fade * 156;
        out[2] = (1 - fade) * in[2] + fade * 137;
        return true;
    };
    csc_step step = csc_step_new({0, 1, 2}, {0, 1, 2}, bytes, 8, csc_callback_step{compress, {}});
    step.anchors[1] = 156;
    step.anchors[2] = 137;
    add(std::move(step));
}

struct SpaceCache {
    std::array<csc_space_steps, spaces.size()> steps;
    std::array<std::array<Ref<csc_map>, spaces.size()>, spaces.size()> maps;
};

} // namespace

int csc_standard_space_index(std::string_view name) {
    for (size_t i = 1; i < spaces.size(); i++)
        if (spaces[i].name == name)
            return int(i);
    return 0;
}

std::string_view csc_standard_space_name(int space) {
    return spaces[size_t(space)].name;
}
std::span<const float, 3> csc_standard_space_black(int space) {
    return spaces[size_t(space)].black;
}
std::span<const float, 3> csc_standard_space_white(int space) {
    return spaces[size_t(space)].white;
}
std::span<const csc_range, 3> csc_standard_space_ranges(int space) {
    return spaces[size_t(space)].ranges;
}
std::span<const float, 3> csc_xyz_white() {
    return xyz_white;
}

const csc_space_steps* csc_build_standard_space(Core& core, int space) {
    if (space < xyz || space > bgra) {
        error_issue(core, 1301217, csc_standard_space_name(space));
        return nullptr;
    }
    csc_space_steps& steps = core.state<SpaceCache>().steps[size_t(space)];
    if (steps.built)
        return &steps;
    csc_space_steps made;
    StepWriter(made.from_xyz).from_xyz(space);
    StepWriter(made.to_xyz).to_xyz(space);
    csc_ranges ranges{};
    std::ranges::copy(csc_standard_space_ranges(xyz), ranges.begin());
    if (!csc_propagate_ranges(core, made.from_xyz, 3, ranges))
        return nullptr;
    std::ranges::copy(csc_standard_space_ranges(space), ranges.begin());
    if (!csc_propagate_ranges(core, made.to_xyz, 3, ranges))
        return nullptr;
    made.built = true;
    steps = std::move(made);
    return &steps;
}

bool csc_steps_between(Core& core, int from, int to, csc_step_list& steps) {
    const csc_space_steps* source = csc_build_standard_space(core, from);
    const csc_space_steps* target = source ? csc_build_standard_space(core, to) : nullptr;
    if (!target)
        return false;
    steps = csc_join_steps(source->to_xyz, target->from_xyz);
    return true;
}

Ref<csc_map> csc_standard_map(Core& core, int from, int to) {
    const csc_space_steps* source = csc_build_standard_space(core, from);
    const csc_space_steps* target = source ? csc_build_standard_space(core, to) : nullptr;
    if (!target)
        return nullptr;
    Ref<csc_map>& cached = core.state<SpaceCache>().maps[size_t(from)][size_t(to)];
    if (cached)
        return cached;
    auto map = csc_new_map(core, 3, 3);
    if (!map)
        return nullptr;
    csc_set_input_space(*map, from);
    csc_set_output_space(*map, to);
    map->steps = csc_join_steps(source->to_xyz, target->from_xyz);
    if (!csc_finish_map(core, *map))
        return nullptr;
    map->standard = true;
    cached = map;
    return map;
}

void csc_clear_standard_maps(Core& core) {
    core.state<SpaceCache>() = SpaceCache();
}
