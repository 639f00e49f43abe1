// Scitex CT: a header of two blocks, then each row as four planes in which 255 means no ink.
#include "rxapi11/general/samples.h"
#include "rxapi11/pri/file_page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/printer/inks.h"
#include "rxapi11/printer/output_file.h"

#include <algorithm>
#include <charconv>

namespace {

std::string whole_field(int32_t value) {
    const std::string digits = std::to_string(value);
    return "+" + std::string(11 - digits.size(), '0') + digits;
}

// "+.12345678E+02"
std::string real_field(double value) {
    char text[32];
    char* end =
        std::to_chars(text, std::end(text), value * 10, std::chars_format::scientific, 7).ptr;
    const std::string digits(text, end); // "1.2345678e+02"
    return "+." + digits.substr(0, 1) + digits.substr(2, 7) + "E" + digits[10] +
           digits.substr(digits.size() - 2);
}

std::string name_field(std::string_view path) {
    constexpr size_t length = 80;
    std::string name;
    for (const char c : path.substr(path.find_last_of("/\\") + 1)) {
        if (c >= 'a' && c <= 'z')
            name += char(c - 'a' + 'A');
        else if ((c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'))
            name += c;
    }
    name.resize(length, ' ');
    return name;
}

class scitex_device final : public pri_device {
public:
    explicit scitex_device(Core& core) : core(core), inks(core, press_ink_map(core)), file(core) {}

    bool open();
    bool begin_page(bool converted, std::string_view page_name) override {
        const std::string file_name = pri_format_name(pattern, page_name);
        return inks.begin_page(converted) && file.open(file_name) && file.write(header(file_name));
    }
    bool write_band(img_buffer band) override {
        std::ranges::fill(planes, 0);
        if (!inks.convert(band, width, planes.data(), planes.size() / 4, 1))
            return false;
        gen_invert_bytes(planes);
        return file.write(planes);
    }
    bool end_page(bool& again) override {
        again = false;
        return file.close();
    }
    bool abort_page() override { return file.abandon(), true; }

private:
    bool choose_colours();
    std::string header(std::string_view file_name) const;

    Core& core;
    std::string pattern = "rxn%s.sct";
    ink_converter inks;
    pool_vector<uint8_t> planes;
    output_file file;
};

bool scitex_device::open() {
    const char* text = nullptr;
    double number;
    if (pri_get_param(core, "organization", &text, &number) &&
        (!text || std::string_view(text) != "ct"))
        return error_issue(core, 702052, "organization");
    if (!inks.is_sound() || !pri_set_file_page(core, *this) || !choose_colours())
        return false;
    if (pri_get_param(core, "render_filename", &text, nullptr))
        pattern = text;
    name = "scitex";
    colour_mode = pri_colour_mode::separates_itself;
    dot_gain = float(pri_number_param(core, "dot_gain", 0));
    pri_set_fineness(core, *this, true);
    planes.resize(4 * (size_t(width) + size_t(width) % 2));
    return true;
}

bool scitex_device::choose_colours() {
    const char* tag = nullptr;
    if (pri_get_param(core, "output_color_map", &tag, nullptr) ||
        !pri_get_param(core, "output_color_tag", &tag, nullptr))
        return set_linear_colours(core, *this);
    colour_space = csc_standard_space_index(tag);
    return colour_space || error_issue(core, 702053, "output_color_tag", tag);
}

std::string scitex_device::header(std::string_view file_name) const {
    constexpr size_t block = 1024;
    constexpr int32_t bytes_at_once = 20480;
    std::string text = name_field(file_name) + "CT" + whole_field(bytes_at_once);
    text.resize(block);
    text += {0, 4, 0, 0x0F}; // millimetres; four inks; which ones
    text += real_field(height / double(y_resolution)) + real_field(width / double(x_resolution));
    text += whole_field(height) + whole_field(width);
    text.resize(2 * block);
    return text;
}

} // namespace

bool pri_scitex_register(Core& core) {
    return pri_register_device(core, {"scitex", "file", pri_opener<scitex_device>});
}
