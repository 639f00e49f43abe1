// Encapsulated PostScript that holds the page as one image: grey, RGB or CMYK, with 1 to 8 bits a
// sample or screened, in one file or in one for each colour.
#include "platform/base/number.h"
#include "rxapi11/general/samples.h"
#include "rxapi11/general/version.h"
#include "rxapi11/pri/file_page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/printer/inks.h"
#include "rxapi11/printer/output_file.h"
#include "rxapi11/scr/screen.h"

#include <algorithm>
#include <cmath>

namespace {

// A line break would end the comment, and the rest would be run as PostScript.
std::string one_line(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return text;
}

std::string as_hex(std::span<const uint8_t> bytes) {
    constexpr size_t bytes_a_line = 40;
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(bytes.size() * 2 + bytes.size() / bytes_a_line + 1);
    for (size_t i = 0; i < bytes.size(); i++) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
        if ((i + 1) % bytes_a_line == 0 || i + 1 == bytes.size())
            text += '\n';
    }
    return text;
}

// In points.
struct bounding_box {
    explicit bounding_box(const pri_area& area) {
        constexpr double points = 2.8346456692913384, slack = 0.05;
        const auto whole = [](double value) { return int64_t(std::clamp(value, -2e9, 2e9)); };
        left = whole(std::floor(area.min_x * points + slack));
        bottom = whole(std::floor(area.min_y * points + slack));
        right = std::max(whole(std::ceil(area.max_x * points - slack)), left + 1);
        top = std::max(whole(std::ceil(area.max_y * points - slack)), bottom + 1);
    }
    int64_t left, bottom, right, top;
};

class eps_device final : public pri_device {
public:
    explicit eps_device(Core& core) : core(core) {}

    bool open();
    bool begin_page(bool converted, std::string_view page_name) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override;
    bool abort_page() override { return files.clear(), true; }

private:
    bool choose_colours();
    bool choose_samples();
    bool choose_screen(const char* file, double index);
    bool choose_files();
    bool set_reduction();
    std::string text_param(const char* parameter, const std::string& otherwise) const;
    std::string header() const;
    bool write_rows();

    Core& core;
    std::string_view letters = "RGB"; // one for each component
    int bits = 8;
    bool hex = true, separated = false, append = false;
    bool as_light = false; // a file of one ink is a grey picture of the paper that it leaves
    std::string pattern, comments;
    pri_area area = {};
    std::unique_ptr<scr_screen> screen;
    int reduction = 1; // dots a pixel, across and down
    std::optional<ink_converter> inks;

    std::vector<output_file> files;
    int rows_written = 0;
    pool_vector<uint8_t> ink_row, planes, together;
    std::vector<uint8_t*> plane_starts;
};

std::string eps_device::text_param(const char* parameter, const std::string& otherwise) const {
    const char* text = nullptr;
    return pri_get_param(core, parameter, &text, nullptr) ? text : otherwise;
}

bool eps_device::open() {
    if (!pri_image_area(core, area) || !pri_set_file_page(core, *this) || !choose_colours() ||
        !choose_samples() || !choose_files())
        return false;
    name = "eps";
    dot_gain = float(pri_number_param(core, "dot_gain", 0) / reduction);
    colour_quantum = screen ? 1.0f / 256 : 1.0f / float(1 << bits);
    pri_set_fineness(core, *this, !screen);

    const size_t row_bits = size_t(width) * size_t(reduction) * size_t(bits);
    planes.resize((row_bits + 7) / 8 * letters.size());
    together.resize((row_bits * letters.size() + 7) / 8);
    ink_row.resize(inks ? size_t(width) * 4 : 0);
    for (size_t i = 0; i < letters.size(); i++)
        plane_starts.push_back(&planes[i * planes.size() / letters.size()]);
    return true;
}

bool eps_device::choose_colours() {
    const std::string space = text_param("color_space", "rgb");
    if (space != "gray" && space != "rgb" && space != "cmyk")
        return error_issue(core, 702019, "color_space", space);
    letters = space == "gray" ? "K" : space == "rgb" ? "RGB" : "CMYK";
    if (space == "cmyk") {
        colour_mode = pri_colour_mode::separates_itself;
        if (!inks.emplace(core, press_ink_map(core)).is_sound())
            return false;
    }
    const std::string tag = text_param("output_color_tag", "");
    if (!text_param("output_color_map", "").empty() || (inks && tag.empty()))
        return set_linear_colours(core, *this);
    colour_space = !tag.empty()      ? csc_standard_space_index(tag)
                   : space == "gray" ? csc_mono
                                     : csc_rgb;
    return colour_space || error_issue(core, 702041, "EPS", "output_color_tag", tag);
}

bool eps_device::choose_samples() {
    const char* cells = nullptr;
    double index = 0;
    const bool screened = pri_get_param(core, "halftone_cells", &cells, &index);
    const double asked = pri_number_param(core, "bits_per_sample", screened ? 1 : 8);
    if (asked != 1 && asked != 2 && asked != 4 && asked != 8)
        return error_issue(core, 702018, "bits_per_sample", asked);
    bits = int(asked);
    if (screened && bits != 1)
        return error_issue(core, 702042, "bits_per_sample", "halftone_cells");
    return !screened || (choose_screen(cells, index) && set_reduction());
}

bool eps_device::choose_screen(const char* file, double index) {
    if (std::fabs(x_resolution - y_resolution) > 0.001)
        return error_issue(core, 702020, "'resolution_x', 'resolution_y'", x_resolution,
                           y_resolution);
    const double frequency = pri_number_param(core, "halftone_freq", x_resolution / 2);
    if (!(frequency > 0))
        return error_issue(core, 702021, "halftone_freq", frequency);
    std::unique_ptr<scr_set> set;
    if (file)
        set = scr_read_default(core, file);
    else if (const auto built_in = scr_get_screen(core, std::fabs(index) < 1e9 ? int(index) : -1))
        set = scr_read(core, *built_in);
    if (set)
        screen = scr_screen_new(core, *set, frequency, x_resolution, int(letters.size()));
    return bool(screen);
}

// The page is rendered more coarsely than it is screened.
bool eps_device::set_reduction() {
    const double asked = pri_number_param(core, "halftone_reduction_factor", 1);
    if (!(asked >= 1 && asked <= width))
        return error_issue(core, 702022, "halftone_reduction_factor", asked, width);
    reduction = int(asked);
    width = (width - 1) / reduction + 1;
    height = (height - 1) / reduction + 1;
    const double x = matrix.a / reduction, y = -matrix.d / reduction;
    x_resolution = float(x);
    y_resolution = float(y);
    matrix = {x, 0, 0, -y, -area.min_x * x, area.min_y * y + height};
    return true;
}

bool eps_device::choose_files() {
    const std::string encoding = text_param("data_encoding", "hex");
    if (encoding != "hex" && encoding != "binary")
        return error_issue(core, 702023, "data_encoding", encoding);
    hex = encoding == "hex";
    append = pri_number_param(core, "append_output", 0) != 0;
    separated = pri_number_param(core, "separated", 0) != 0 && letters.size() > 1;
    as_light = separated && inks;
    pattern = text_param("render_filename", "rxn%s.%X");
    if (separated && pattern.find("%X") == pattern.npos)
        pattern += ".%X";
    const std::string library = std::string("Rendrix [") + library_version.platform_name + ", " +
                                platform::NumberF(library_version.platform_number) + "]";
    comments = "%%Creator: " + one_line(text_param("creator", library)) + "\n";
    if (const char* title = nullptr; pri_get_param(core, "title", &title, nullptr))
        comments += "%%Title: " + one_line(title) + "\n";
    return true;
}

std::string eps_device::header() const {
    const bounding_box box(area);
    const bool coloured = !separated && letters.size() > 1;
    const auto number = [](int64_t value) { return std::to_string(value); };
    const auto pair = [&](int64_t x, int64_t y) { return number(x) + " " + number(y); };
    return "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: " + pair(box.left, box.bottom) + " " +
           pair(box.right, box.top) + "\n" +
           (coloured ? "%%DocumentProcessColors: Cyan Magenta Yellow Black\n" : "") + comments +
           "\n20 dict begin\n/rows " + number(int64_t(height) * reduction) + " def\n/cols " +
           number(int64_t(width) * reduction) + " def\n/ncomponents " +
           number(coloured ? int64_t(letters.size()) : 1) + " def\n/bitdepth " + number(bits) +
           " def\n/read-proc {currentfile exch read" + (hex ? "hex" : "") +
           "string pop} def\n"
           "/image-str cols ncomponents mul bitdepth mul 7 add 8 idiv string def\ngsave\n" +
           pair(box.left, box.bottom) + " translate\n" +
           pair(box.right - box.left, box.top - box.bottom) +
           " scale\ncols rows bitdepth\n[cols 0 0 rows neg 0 rows]\n{image-str read-proc}" +
           (coloured ? " false ncomponents\ncolorimage\n" : "\nimage\n");
}

bool eps_device::begin_page(bool converted, std::string_view page_name) {
    if (inks && !inks->begin_page(converted))
        return false;
    rows_written = 0;
    files.clear();
    for (size_t i = 0; i < (separated ? letters.size() : 1); i++) {
        std::string own_pattern = pattern;
        if (const size_t at = pattern.find("%X"); at != pattern.npos)
            own_pattern.replace(at, 2, separated ? letters.substr(i, 1) : "eps");
        output_file& file = files.emplace_back(core);
        if (!file.open(pri_format_name(own_pattern, page_name), append ? "ab" : "wb") ||
            !file.write(header()))
            return false;
    }
    return true;
}

bool eps_device::write_band(img_buffer band) {
    if (inks && !inks->convert(band, width, ink_row.data(), 1, 4))
        return false;
    const uint8_t* source = inks ? ink_row.data() : reinterpret_cast<const uint8_t*>(band.row(0));
    uint8_t* const interleaved[] = {together.data()};
    if (!screen) {
        gen_pack_samples(
            {.source = source,
             .outputs = separated ? std::span<uint8_t* const>(plane_starts) : interleaved,
             .input_width = width,
             .output_width = width,
             .channels = int(letters.size()),
             .opacity = bool(inks), // Black stands where the opacity would.
             .bits = bits,
             .interleaved = !separated,
             .inverted = as_light});
        return write_rows();
    }
    for (int repeat = 0; repeat < reduction; repeat++) {
        gen_screen_scanline(*screen, {.source = source,
                                      .planes = plane_starts,
                                      .interleaved = separated ? nullptr : together.data(),
                                      .y = rows_written,
                                      .width = width,
                                      .padded_width = width,
                                      .dots_each = reduction,
                                      .inverted = as_light});
        if (!write_rows())
            return false;
    }
    return true;
}

bool eps_device::write_rows() {
    rows_written++;
    for (size_t i = 0; i < files.size(); i++) {
        const std::span<const uint8_t> row =
            separated ? std::span(plane_starts[i], planes.size() / files.size()) : together;
        if (!(hex ? files[i].write(as_hex(row)) : files[i].write(row)))
            return false;
    }
    return true;
}

bool eps_device::end_page(bool& again) {
    again = false;
    bool arrived = true;
    for (output_file& file : files)
        arrived &= file.write("\ngrestore\nend\n") && file.close();
    files.clear();
    return arrived;
}

} // namespace

bool pri_eps_register(Core& core) {
    return pri_register_device(core, {"eps", "file", pri_opener<eps_device>});
}
