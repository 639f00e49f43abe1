// "kvx": hands the page's rows to the photo printer's driver, a band at a time.
#include "rxapi11/general/file_system.h"
#include "rxapi11/pri/place_image.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/printer/copies.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/printer/kvx/driver.h"

#include <charconv>
#include <cstring>

namespace {

class kvx_device final : public pri_device {
public:
    explicit kvx_device(Core& core) : core(core), copies(core) {}

    bool open() {
        return with_driver([&] {
            start_driver();
            return place();
        });
    }
    bool begin_page(bool, std::string_view page_name) override {
        return with_driver([&] {
            driver->set_output(pri_format_name(pattern, page_name), model);
            driver->start_page();
            band = nullptr;
            return true;
        });
    }
    bool write_band(img_buffer row) override;
    bool end_page(bool& again) override {
        again = copies.end_page();
        return with_driver([&] {
            if (band) {
                band->rows = rows_filled;
                driver->submit_band(*std::exchange(band, nullptr));
            }
            driver->end_page();
            driver->end_job();
            return true;
        });
    }
    int pages_printed() const override { return copies.pages_ended(); }
    bool abort_page() override {
        copies.give_up_page();
        return !driver->has_page() || with_driver([&] { return driver->cancel(), true; });
    }

private:
    template <typename Work>
    bool with_driver(Work work) {
        try {
            return work();
        } catch (const kvx_failure& failure) {
            return error_issue(core, 801000, failure.message());
        }
    }
    void start_driver();
    bool place();

    Core& core;
    page_copies copies;
    std::string pattern = "inkvo%s.dat";
    std::string model;
    std::optional<kvx_driver> driver;
    kvx_band* band = nullptr;
    int rows_filled = 0;
};

void kvx_device::start_driver() {
    const char* text = nullptr;
    std::vector<std::string> folders = {".", w32_module_directory()};
    if (pri_get_param(core, "search_path", &text, nullptr))
        folders.insert(folders.begin() + 1, text);
    if (pri_get_param(core, "render_filename", &text, nullptr))
        pattern = text;
    if (pri_get_param(core, "printer_model", &text, nullptr))
        model = text;
    driver.emplace(kvx_files(core, {}, std::move(folders)));
    // The printer decides the resolution, so it has to be known before the first page.
    driver->set_output(pri_format_name(pattern, ""), model);
    // A paper type is the name of a size, or the number of a medium.
    int medium = 0;
    if (pri_get_param(core, "paper_type", &text, nullptr) && *text &&
        std::from_chars(text, text + std::strlen(text), medium).ptr == text + std::strlen(text))
        driver->set_paper_type(medium);
}

bool kvx_device::place() {
    constexpr double inches = 0.03937008; // a millimetre
    constexpr size_t band_bytes = 512 << 10;
    name = "kvx";
    colour_space = csc_rgb;
    x_resolution = float(driver->mode().render_x * inches);
    y_resolution = float(driver->mode().render_y * inches);
    pri_set_fineness(core, *this, true);

    std::vector<pri_paper> papers;
    for (const kvx_paper& paper : driver->definition().papers) {
        const float across = float(paper.width) / 10, down = float(paper.height) / 10;
        papers.push_back({across, down, 0, 0, across, down, paper.name});
    }
    pri_placement placement;
    if (!pri_place_image(core, placement, x_resolution, y_resolution, papers))
        return false;
    if (placement.paper < 0)
        return pri_placement_error(core);
    driver->set_paper_size(placement.paper);
    driver->set_render_area(
        {placement.x_offset, placement.y_offset, placement.width, placement.height});
    width = driver->render_area().width;
    height = driver->render_area().height;
    matrix = placement.matrix;
    driver->set_pixel_size(4);
    driver->set_band_buffer_size(std::max(band_bytes, driver->row_stride()));
    return true;
}

bool kvx_device::write_band(img_buffer row) {
    return with_driver([&] {
        if (!band) {
            band = &driver->get_band();
            rows_filled = 0;
        }
        std::memcpy(band->data.data() + size_t(rows_filled) * driver->row_stride(), row.row(0),
                    size_t(width) * 4);
        if (++rows_filled == band->rows)
            driver->submit_band(*std::exchange(band, nullptr));
        return true;
    });
}

} // namespace

bool pri_kvx_register(Core& core) {
    return pri_register_device(core, {"kvx", "printer", pri_opener<kvx_device>});
}
