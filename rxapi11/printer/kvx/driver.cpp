#include "rxapi11/printer/kvx/driver.h"

#include <algorithm>
#include <cstring>

namespace {

// Empty when the printer does not say.
std::string model_at(const std::string& output) {
    try {
        return kvx_identify_printer(output);
    } catch (const kvx_failure&) {
        return {};
    }
}

// In place: narrow pixels from the row's end on, wide ones from its start.
void make_three_bytes(uint8_t* row, size_t width, size_t pixel_size) {
    // The fourth byte lands where the next pixel goes.
    if (pixel_size == 4)
        for (size_t i = 0; i < width; i++)
            std::memmove(row + i * 3, row + i * 4, 4);
    for (size_t i = width; pixel_size < 3 && i-- > 0;) {
        const int pixel = pixel_size == 1 ? row[i] : row[i * 2] | row[i * 2 + 1] << 8;
        for (size_t c = 0; c < 3; c++)
            row[i * 3 + c] = uint8_t(pixel_size == 1 ? pixel : pixel >> 5 * c << 3);
    }
}

} // namespace

kvx_driver::kvx_driver(kvx_files where)
    : files(std::move(where)), printers_(kvx_read_printer_list(files.load("kvxprint.dat"))),
      settings_(files.load_settings()) {
    choose_first_output();
}

// ---- Choices

const kvx_listed_printer* kvx_driver::find_printer(const std::string& model) const {
    for (const kvx_listed_printer& printer : printers_)
        for (const std::string& name : printer.models)
            if (!model.empty() && name.find(model) != name.npos)
                return &printer;
    return nullptr;
}

void kvx_driver::choose_first_output() {
    if (!settings_.output.empty() && find_printer(settings_.model))
        return set_output(settings_.output, settings_.model);
    for (const std::string& output : kvx_usb_outputs())
        if (find_printer(model_at(output)))
            return set_output(output, {});
    set_output("inkvocodes.inkvo", printers_[0].models[0]);
}

void kvx_driver::refuse_during_page() const {
    if (page)
        throw kvx_failure(kvx_code::page_started);
}

void kvx_driver::set_output(const std::string& name, const std::string& given_model) {
    refuse_during_page();
    if (name.size() > kvx_files::longest_output_name)
        throw kvx_failure(kvx_code::bad_parameter);
    std::string model = kvx_is_port(name) ? model_at(name) : "";
    if (model.empty())
        model = given_model.empty() ? settings_.model : given_model;
    const kvx_listed_printer* printer = find_printer(model);
    if (!printer)
        throw kvx_failure(kvx_code::unknown_model, model.empty() ? "unknown" : model);
    if (printer->file != definition_file) {
        definition_ = kvx_read_definition(files.load(printer->file), printer->file);
        definition_file = printer->file;
    }
    settings_.output = name;
    settings_.model = model;
    files.save_settings(settings_);
}

void kvx_driver::select(int8_t kvx_selection::*what, int value) {
    refuse_during_page();
    settings_.selection.*what = int8_t(std::clamp(value, -1, 127));
    files.save_settings(settings_);
}

void kvx_driver::set_paper_type(int medium_id) {
    const auto medium = std::ranges::find(definition_.media, medium_id, &kvx_medium::id);
    if (medium == definition_.media.end())
        throw kvx_failure(kvx_code::unsupported);
    set_paper_type_index(int(medium - definition_.media.begin()));
}

// ---- Sizes

kvx_area kvx_driver::paper_area() const {
    const kvx_paper& paper = kvx_chosen_paper(definition_, settings_.selection);
    const auto pixels = [](int64_t tenths, int dots_per_inch) {
        return int(tenths * dots_per_inch / 254);
    };
    return {0, 0, pixels(paper.width, mode().render_x), pixels(paper.height, mode().render_y)};
}

void kvx_driver::set_render_area(const kvx_area& area) {
    refuse_during_page();
    if (std::min({area.x, area.y, area.width, area.height}) < 0)
        throw kvx_failure(kvx_code::negative_area);
    asked_area = area;
}

kvx_area kvx_driver::render_area() const {
    const kvx_area paper = paper_area();
    kvx_area area = asked_area;
    area.width = std::clamp(paper.width - area.x, 0, area.width);
    area.height = std::clamp(paper.height - area.y, 0, area.height);
    if (alignment) {
        area.x = (*alignment)[0] * ((paper.width - area.width) / 2);
        area.y = (*alignment)[1] * ((paper.height - area.height) / 2);
    }
    return area;
}

void kvx_driver::set_pixel_size(int bytes) {
    refuse_during_page();
    if (bytes < 1 || bytes > 4)
        throw kvx_failure(kvx_code::bad_pixel_size);
    pixel_size = size_t(bytes);
}

size_t kvx_driver::row_stride() const {
    const int width = page ? page->area.width : render_area().width;
    return (std::max<size_t>(pixel_size, 3) * size_t(width) + 3) / 4 * 4;
}

void kvx_driver::set_band_buffer_size(size_t bytes) {
    if (bytes < row_stride())
        throw kvx_failure(kvx_code::no_band_memory);
    band_bytes = bytes;
}

void kvx_driver::set_band_height(int rows) {
    if (rows <= 0)
        throw kvx_failure(kvx_code::bad_band_height);
    if (row_stride() == 0)
        throw kvx_failure(kvx_code::band_height_not_set);
    set_band_buffer_size(size_t(rows) * row_stride());
}

// ---- Pages

kvx_driver::stages::stages(const kvx_driver& driver, const kvx_area& on_paper)
    : area(on_paper), inks(driver.mode()), colour(driver.files, driver.mode(), driver.adjustments),
      halftone(driver.files, driver.mode(), size_t(area.width)),
      output(kvx_output::open(driver.files.core, driver.settings_.output)),
      codes(*output, driver.mode()), ink_row(size_t(area.width) * inks.places) {}

void kvx_driver::start_page() {
    refuse_during_page();
    if (render_area().width == 0)
        throw kvx_failure(kvx_code::zero_width);
    auto started = std::make_unique<stages>(*this, render_area());
    started->codes.start_page(started->area, paper_area().height,
                              kvx_chosen_medium(definition_, settings_.selection).code);
    page = std::move(started);
    band.state = kvx_band::state::free;
}

kvx_driver::stages& kvx_driver::started_page() {
    if (!page)
        throw kvx_failure(kvx_code::page_not_set_up);
    return *page;
}

kvx_band& kvx_driver::get_band() {
    const stages& now = started_page();
    if (band.state == kvx_band::state::in_use)
        throw kvx_failure(kvx_code::no_bands);
    if (band_bytes < row_stride())
        throw kvx_failure(kvx_code::no_band_memory);
    band.rows = int(std::min(band_bytes / row_stride(), size_t(now.area.height - now.row)));
    band.data.resize(size_t(band.rows) * row_stride());
    band.state = kvx_band::state::in_use;
    return band;
}

void kvx_driver::submit_band(kvx_band& submitted) {
    const stages& now = started_page();
    if (submitted.state == kvx_band::state::printed)
        throw kvx_failure(kvx_code::band_queued);
    if (submitted.state == kvx_band::state::free)
        throw kvx_failure(kvx_code::band_not_rendered);
    if (submitted.rows == 0)
        throw kvx_failure(kvx_code::bands_complete);
    submitted.state = kvx_band::state::printed;
    for (size_t row = 0; row < size_t(submitted.rows); row++)
        print_row(&submitted.data[row * row_stride()]);
    if (now.row == now.area.height)
        end_page();
}

void kvx_driver::print_row(uint8_t* row) {
    stages& now = *page;
    const auto width = size_t(now.area.width);
    make_three_bytes(row, width, pixel_size);
    now.colour.convert({row, width * 3}, now.ink_row.data());
    now.halftone.convert(now.ink_row.data(), size_t(now.row));
    for (size_t ink = now.inks.first; ink < now.inks.first + now.inks.count; ink++)
        now.codes.write_ink(ink, now.halftone.dots_of(ink));
    now.codes.next_row();
    now.row++;
}

void kvx_driver::end_page() {
    started_page().codes.feed();
    page->row = 0;
}

void kvx_driver::end_job() {
    started_page();
    const std::unique_ptr<stages> ending = std::move(page);
    ending->codes.end_job();
    ending->output->close();
}

// The printer gets an end all the same, so that it lets go of the sheet.
void kvx_driver::cancel() {
    band.state = kvx_band::state::free;
    end_job();
}
