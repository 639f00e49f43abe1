// Pictures: from files, from data that a script supplies, and what there is to know of them.
#include "rxapi11/formats/open.h"
#include "rxapi11/general/samples.h"
#include "rxapi11/ici/functions.h"
#include "rxapi11/ira/image.h"
#include "rxapi11/ira/runs.h"
#include "rxapi11/ira/size.h"
#include "rxapi11/rip/device.h"

#include <algorithm>
#include <cmath>

namespace {

using ici::Call;
using ici::Kind;
using ici::Value;

Value make_image(Call& call, Ref<img_source> source) {
    return rx_make_object(call.ici, need(call, std::move(source)));
}

Value image(Call& call) {
    std::string_view name;
    if (call.count() != 1 && call.count() != 2)
        call.bad_count(2);
    call.take("s*", name);
    img_given_colours colours;
    if (call.count() == 2 && call[1].is(Kind::String)) {
        colours.space = csc_standard_space_index(call[1].text());
        if (!colours.space)
            call.bad_argument(1);
    } else if (call.count() == 2) {
        colours.map = rx_argument<csc_map>(call, 1);
        if (!csc_map_output_space(*colours.map))
            rx_fail(core_of(call), 1301181);
    }
    return make_image(call, img_open(core_of(call), name, colours));
}

Value scan(Call& call) {
    std::string_view name;
    if (call.count() > 2)
        call.bad_count(2);
    if (call.count() == 2)
        call.take("-s", name);
    if (call.count() && call[0].is(Kind::String)) {
        if (!csc_standard_space_index(call[0].text()))
            call.bad_argument(0);
    } else if (call.count() && csc_map_output_space(*rx_argument<csc_map>(call, 0)) != csc_lab) {
        rx_fail(core_of(call), 1301155);
    }
    return make_image(call, img_open_scanner(core_of(call), name));
}

Value names(Call& call) {
    call.take("");
    const auto list = call.native.variant ? img_scanner_names() : img_format_names();
    const Value array = call.ici.make_array(list.size());
    for (const std::string& name : list)
        call.ici.push(array, call.ici.make_string(name));
    return array;
}

// ---- What a picture is like ---------------------------------------------------------------------

Value image_info(Call& call) {
    call.take("o");
    const Ref<img_source> source =
        call[0].is(Kind::String)
            ? need(call, img_open(core_of(call), call[0].text(), {nullptr, csc_rgb}))
            : rx_argument<img_source>(call, 0);
    img_info info;
    need(call, source->get_info(info));
    const img_size size = img_size_of(info);
    const Value result = call.ici.make_struct();
    const auto set = [&](const char* key, const char* text, double number) {
        call.ici.define(result, key, text ? call.ici.make_string(text) : Value(number));
        return true;
    };
    set("type", info.reader.c_str(), 0);
    set("width_mm", nullptr, size.width_mm);
    set("height_mm", nullptr, size.height_mm);
    set("width_pixels", nullptr, size.width);
    set("height_pixels", nullptr, size.height);
    set("pixels_per_mm_x", nullptr, size.x_resolution);
    set("pixels_per_mm_y", nullptr, size.y_resolution);
    set("fully_opaque", nullptr, !info.has_opacity);
    set("alpha", img_opacity_name(info), 0);
    set("color_space_tag", std::string(csc_standard_space_name(info.colour_space)).c_str(), 0);
    set("num_channels", nullptr, info.colour_channels);
    set("bits_per_pixel", nullptr, info.colour_channels * info.bits_per_sample);
    need(call, source->enum_properties(set));
    return result;
}

// ---- Pictures from data -------------------------------------------------------------------------

// How the data of load_image are coded.
struct Coding {
    std::string_view name;
    bool runs;
    bool differences; // to the previous pixel, instead of samples
    bool keeps_strips;
};
constexpr Coding codings[] = {
    {"", false, false, false}, {"r", true, false, false}, {"d", false, true, false},
    {"rd", true, true, false}, {"rdh", true, true, true}, {"rdf", true, true, true},
    {"rh", true, false, true},
};

enum Argument {
    width,
    height,
    x_resolution,
    y_resolution,
    opacity,
    channels,
    bits,
    layout,
    colour_space,
    data_source,
    data_argument
};

struct LoadedImage {
    img_info info;
    img_layout layout;
    const Coding* coding = nullptr;
    img_given_colours colours;
};

void expect(Call& call, bool right, Argument argument) {
    if (!right)
        call.bad_argument(argument);
}

void read_colours(Call& call, LoadedImage& image) {
    const Value& colours = call[colour_space];
    if (colours.is(Kind::String)) {
        image.colours.space = csc_standard_space_index(colours.text());
        expect(call, image.colours.space != 0, colour_space);
    } else {
        image.colours.map = rx_argument<csc_map>(call, colour_space);
    }
    const bool inks = image.colours.space == csc_cmyk_image_setter;
    if (inks != (image.layout.channels == 4))
        rx_fail(core_of(call), inks ? 1301205 : 1301204);
    image.info.colour_space = image.colours.space;
    if (inks) {
        // Inks are folded into the three colours, which makes them RGB here and "CMY" for scripts.
        image.colours.space = csc_rgb;
        image.info.colour_space = csc_standard_space_index("CMY");
        image.info.has_opacity = true;
        image.info.colour_channels = 3;
        image.info.bits_per_sample = 8;
    }
}

LoadedImage read_arguments(Call& call) {
    LoadedImage image;
    if (call.count() != 10 && call.count() != 11)
        call.bad_count(11);
    img_info& info = image.info;
    std::string_view coding;
    call.take("iinn-iis*", info.width, info.height, info.x_resolution, info.y_resolution,
              image.layout.channels, image.layout.bits, coding);
    expect(call, info.width > 0, width);
    expect(call, info.height > 0, height);
    expect(call, info.x_resolution > 0, x_resolution);
    expect(call, info.y_resolution > 0, y_resolution);

    constexpr std::string_view opacities[] = {"none", "nonpremultiplied", "premultiplied"};
    const int32_t kind = word_at(call, opacity, opacities);
    img_layout& samples = image.layout;
    samples.opacity = kind > 0;
    samples.extra = samples.opacity;
    samples.premultiplied = kind == 2;
    expect(call, samples.channels >= 0 && samples.channels <= 4, channels);
    expect(call, samples.samples() > 0, channels);
    constexpr int sizes[] = {1, 2, 4, 8, 12, 16};
    expect(call, std::ranges::count(sizes, samples.bits) > 0, bits);
    image.coding = std::ranges::find(codings, coding, &Coding::name);
    expect(call, image.coding != std::end(codings), layout);

    info.placement = img_upright(info.width, info.height);
    info.has_opacity = samples.opacity;
    info.premultiplied = samples.premultiplied;
    info.bits_per_sample = samples.bits;
    info.colour_channels = samples.channels;
    info.reader = "load_image";
    read_colours(call, image);
    expect(call, call[data_source].is(Kind::Function), data_source);
    return image;
}

// Takes the data as they come and puts them into the picture, row by row.
class ImageLoader {
public:
    ImageLoader(Call& call, const LoadedImage& image)
        : call(call), core(core_of(call)), coding(*image.coding),
          picture(
              need(call, ira_image::make(core, image.info.width, image.info.height, image.layout))),
          keeps_strips(coding.keeps_strips && picture->keeps_strips()),
          line(size_t(picture->row_bytes)) {}

    Ref<ira_image> load();

private:
    Value next_piece();
    std::span<const uint8_t> bytes_of(const Value& piece);
    bool take_row(std::span<const uint8_t>& input);
    void finish_row();
    void keep(std::span<const uint8_t> coded);

    Call& call;
    Core& core;
    const Coding& coding;
    const Ref<ira_image> picture;
    const bool keeps_strips;
    pool_vector<uint8_t> line;
    size_t filled = 0; // bytes of the line, when they come as they are
    img_run_reader runs;
    pool_vector<uint8_t> strip; // coded bytes since the last one
    int32_t rows = 0;
};

Value ImageLoader::next_piece() {
    const Value argument = call.count() > data_argument ? call[data_argument] : Value();
    return call.ici.call(call[data_source], {argument});
}

std::span<const uint8_t> ImageLoader::bytes_of(const Value& piece) {
    if (piece.is_null())
        rx_fail(core, 1301178);
    if (piece.is(Kind::Memory))
        return piece.bytes();
    if (!piece.is(Kind::String))
        rx_fail(core, 1301179);
    return {reinterpret_cast<const uint8_t*>(piece.text().data()), piece.size()};
}

// Goes on with the current row; false when there are too few bytes for it.
bool ImageLoader::take_row(std::span<const uint8_t>& input) {
    if (coding.runs) {
        const auto result = runs.expand(input, line);
        if (result == img_run_reader::Result::too_long)
            rx_fail(core, 1301180);
        return result == img_run_reader::Result::row_complete;
    }
    const size_t count = std::min(input.size(), line.size() - filled);
    std::copy_n(input.begin(), count, line.begin() + ptrdiff_t(filled));
    input = input.subspan(count);
    filled += count;
    if (filled < line.size())
        return false;
    filled = 0;
    return true;
}

void ImageLoader::finish_row() {
    rows++;
    if (keeps_strips)
        return;
    if (coding.differences)
        gen_undo_predictor(line.data(), picture->layout.samples(), picture->width,
                           picture->layout.bits);
    std::ranges::copy(line, picture->next_row());
}

Ref<ira_image> ImageLoader::load() {
    std::span<const uint8_t> input;
    while (rows < picture->height) {
        const Value piece = next_piece();
        input = bytes_of(piece);
        while (rows < picture->height) {
            const auto before = input;
            const bool complete = take_row(input);
            if (keeps_strips)
                strip.insert(strip.end(), before.begin(), input.begin());
            if (!complete)
                break;
            finish_row();
            if (keeps_strips && (rows % ira_image::strip_rows == 0 || rows == picture->height)) {
                picture->add_raw_strip(strip, coding.differences);
                strip.clear();
            }
        }
    }
    if (!input.empty() || !next_piece().is_null())
        rx_fail(core, 1301161);
    return picture;
}

// Pictures that are drawn enlarged are worth more care than the page on the whole.
float quality_of(Core& core) {
    const pri_device* device = rip_current_device(core);
    const double quality = device ? double(device->quality) : 75;
    const rip_matrix m = rip_current_matrix(core);
    const double area = std::fabs(m.a * m.d - m.b * m.c);
    return float(area < 1 ? quality : 100 * std::pow(quality * 0.01, 1 / std::sqrt(area)));
}

Value load_image(Call& call) {
    LoadedImage image = read_arguments(call);
    image.info.quality = quality_of(core_of(call));
    Ref<ira_image> picture = ImageLoader(call, image).load();
    if (picture->keeps_strips())
        image.info.strip_rows = ira_image::strip_rows;
    return make_image(call, img_new_raw_source(core_of(call), image.info, image.layout,
                                               image.colours, std::move(picture)));
}

constexpr rx_function table[] = {
    {"image", image},
    {"scan", scan},
    {"image_file_types", names, 0, in_device_class | where_pages_are_drawn},
    {"scanner_names", names, 1, in_device_class | in_document | where_pages_are_drawn},
    {"image_info", image_info, 0, in_device_class | in_document | where_pages_are_drawn},
    {"load_image", load_image, 0, in_document | where_pages_are_drawn},
};

} // namespace

constinit const std::span<const rx_function> image_functions = table;
