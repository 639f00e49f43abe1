// "selex": a roll printer that starts in HP-GL/2 and takes PCL rasters.
#include "rxapi11/pri/registry.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/printer/screened_printer.h"

namespace {

// Black comes in only in the darker half, and never fully. The colours share out the light that it
// leaves.
std::array<float, 4> roll_printer_inks(float red, float green, float blue) {
    constexpr float most_black = 0.75f;
    const float black = most_black * std::max(1 - 2 * std::max({red, green, blue}), 0.0f);
    const float rest = 1 - black;
    return {1 - red / rest, 1 - green / rest, 1 - blue / rest, black};
}

// The sheet is cut to the picture, which lies across the roll if it can.
pri_paper paper_for(const pri_area& area, bool to_fit) {
    constexpr float longest_across = 880, roll_width = 890;
    auto width = float(area.max_x - area.min_x), height = float(area.max_y - area.min_y);
    if (width < height && height < longest_across)
        std::swap(width, height);
    if (to_fit) {
        height *= roll_width / width;
        width = roll_width;
    }
    return {width, height, 0, 0, width, height, "A0"};
}

class pcl_device final : public screened_printer {
public:
    explicit pcl_device(Core& of) : screened_printer(of, roll_printer_inks, "KCMY") {}

    bool open() {
        constexpr int dots_per_inch = 360;
        name = "selex";
        if (asked_dots_per_inch(core) != dots_per_inch)
            return error_issue(core, 702060, "resolution_x");
        pri_area area;
        return pri_image_area(core, area) &&
               open_on(paper_for(area, pri_number_param(core, "scale_to_fit", 0) == 1),
                       dots_per_inch);
    }

private:
    void write_header(byte_sink& out) const override {
        out.text("\033%-1B\033%1A\033*r-4U\033*t360R\033*p" + std::to_string(x_offset) + "X\033*p" +
                 std::to_string(y_offset) + "Y\033*b0M");
    }
    void write_plane(byte_sink& out, char, bool is_last,
                     std::span<const uint8_t> plane) const override {
        out.text("\033*b" + std::to_string(plane.size()) + (is_last ? "W" : "V")).data(plane);
    }
    void write_trailer(byte_sink& out) const override { out.text("\033*rC\033%0BPG;"); }
};

} // namespace

bool pri_selex_register(Core& core) {
    return pri_register_device(core, {"selex", "printer", pri_opener<pcl_device>});
}
