#include "rxapi11/printer/screened_printer.h"

namespace {

constexpr float dots_360 = 14.173228f; // a millimetre
constexpr std::string_view ink_letters = "CMYK";

} // namespace

screened_printer::screened_printer(Core& core, ink_formula formula, std::string_view order)
    : core(core), order(order), copies(core), inks(core, ink_map(core, formula)), file(core) {}

int screened_printer::asked_dots_per_inch(Core& core) {
    const double asked = pri_number_param(core, "resolution_x", 360 / 25.4) * 25.4;
    return std::fabs(asked) < 1e6 ? int(std::floor(asked + 0.5)) : 0;
}

bool screened_printer::open_on(const pri_paper& paper, int dots_per_inch, int widest) {
    x_resolution = y_resolution = dots_360;
    flatness = 1;
    quality = pri_quality(core);
    colour_mode = pri_colour_mode::separates_itself;
    if (const char* text = nullptr; pri_get_param(core, "output_filename", &text, nullptr))
        pattern = text;
    pri_placement placement;
    if (!inks.is_sound() || !set_linear_colours(core, *this) || !make_screen(dots_per_inch) ||
        !pri_place_image(core, placement, x_resolution, y_resolution, {&paper, 1}))
        return false;
    if (placement.paper < 0)
        return pri_placement_error(core);
    width = std::min(placement.width, widest);
    height = placement.height;
    matrix = placement.matrix;
    x_offset = placement.x_offset;
    y_offset = placement.y_offset;
    planes.resize(size_t(width) * ink_letters.size());
    dots.resize((size_t(width) + 7) / 8);
    return true;
}

bool screened_printer::make_screen(int dots_per_inch) {
    std::unique_ptr<scr_set> set;
    if (const char* own = nullptr; pri_get_param(core, "halftone_screen_set", &own, nullptr))
        set = scr_read_default(core, own);
    else if (const std::string built_in = *scr_get_screen(core, 0); !built_in.empty())
        set = scr_read(core, built_in);
    else
        return error_issue(core, 1301035);
    const double frequency = pri_number_param(core, "halftone_freq", dots_per_inch / 2.0);
    if (set)
        screen = scr_screen_new(core, *set, frequency, dots_per_inch, int(order.size()));
    return bool(screen);
}

bool screened_printer::send() {
    const bool sent = file.write(waiting.view());
    waiting.clear();
    return sent;
}

bool screened_printer::begin_page(bool converted, std::string_view page_name) {
    constexpr size_t longest_name = 259;
    if (pattern.size() + page_name.size() > longest_name)
        return error_issue(core, 1301088, pattern);
    if (!inks.begin_page(converted) || !file.open(pri_format_name(pattern, page_name)))
        return false;
    row = y_offset;
    write_header(waiting);
    return send();
}

bool screened_printer::write_band(img_buffer band) {
    if (!inks.convert(band, width, planes.data(), size_t(width), 1))
        return false;
    for (size_t i = 0; i < order.size(); i++) {
        const uint8_t* plane = planes.data() + ink_letters.find(order[i]) * size_t(width);
        scr_halftone_scanline(*screen, int(i), 0, row, {plane, width}, dots.data());
        write_plane(waiting, order[i], i + 1 == order.size(), dots);
    }
    row++;
    return send();
}

bool screened_printer::finish_file() {
    if (!file.is_open())
        return true;
    write_trailer(waiting);
    const bool sent = send();
    return file.close() && sent;
}

bool screened_printer::end_page(bool& again) {
    again = copies.end_page();
    return finish_file();
}

// The printer gets an end all the same, so that it lets go of the sheet.
bool screened_printer::abort_page() {
    copies.end_page();
    copies.give_up_page();
    return finish_file();
}
