// "inkvop": an ink-jet printer for A4 whose commands are ESC, "(", a letter and a length.
#include "rxapi11/pri/registry.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/printer/screened_printer.h"

namespace {

std::array<float, 4> ink_jet_inks(float red, float green, float blue) {
    const float black = 0.85f * (1 - std::max({red, green, blue}));
    const float rest = 1 - black;
    return {1 - red / rest, 1 - green / rest, 1 - blue / rest, black};
}

class ink_jet_device final : public screened_printer {
public:
    explicit ink_jet_device(Core& of) : screened_printer(of, ink_jet_inks, "YMCK") {}

    bool open() {
        constexpr int widest = 2976;
        constexpr double inches = 0.03937007874015748; // a millimetre
        name = "inkvop";
        dots_per_inch = asked_dots_per_inch(core);
        if (dots_per_inch != 360 && dots_per_inch != 720)
            return error_issue(core, 1301089);
        coated = pri_number_param(core, "coated_paper", 1) != 0;
        if (!open_on({210, 297, 3.4f, 13, 211.7f, 294, "A4"}, dots_per_inch, widest))
            return false;
        left_margin = std::max(int(x_offset / double(x_resolution) * 10 * inches), 1);
        right_margin = std::max(1 + int((width + x_offset) * 10 / double(x_resolution) * inches),
                                left_margin + 10);
        return true;
    }

private:
    int quality_mode() const {
        constexpr int on_coated_paper = 16;
        const int mode = quality <= 33 ? 2 : quality <= 66 ? 0 : dots_per_inch <= 360 ? 1 : 3;
        return mode + (coated ? on_coated_paper : 0);
    }

    void write_header(byte_sink& out) const override {
        out.text(ink_jet_reset);
        out.command('a', 1).bytes({1});
        out.command('g', 3).bytes({110, left_margin, right_margin});
        out.command('b', 1).bytes({0});
        out.command('l', 2).bytes({20, 16});
        out.command('c', 3).bytes({16, quality_mode(), 0});
        out.command('d', 2).high_first(dots_per_inch);
        out.command('e', 2).high_first(y_offset);
    }
    void write_plane(byte_sink& out, char ink, bool is_last,
                     std::span<const uint8_t> plane) const override {
        out.command('A', plane.size() + 1).bytes({ink}).data(plane);
        out.command('e', 2).high_first(is_last ? 1 : 0);
    }
    void write_trailer(byte_sink& out) const override {
        out.text("\f").command('a', 1).bytes({0}).command('b', 1).bytes({0}).text("\033@");
    }

    int dots_per_inch = 360;
    bool coated = true;
    int left_margin = 1; // tenths of an inch
    int right_margin = 11;
};

} // namespace

bool pri_inkvop_register(Core& core) {
    return pri_register_device(core, {"inkvop", "printer", pri_opener<ink_jet_device>});
}
