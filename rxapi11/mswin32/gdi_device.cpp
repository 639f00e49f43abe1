#include "rxapi11/mswin32/gdi_device.h"

#include "platform/base/profile.h"
#include "platform/base/text.h"
#include "rxapi11/mswin32/printer_choice.h"
#include "rxapi11/pri/host.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/place_image.h"
#include "rxapi11/pri/registry.h"

#include <algorithm>
#include <span>
#include <utility>

namespace {

using field = gdi_device_mode::field;

constexpr double inches_per_millimetre = 0.03937007874015748;
// The section of the user's profile that names a colour map for a printer.
constexpr const char* colour_maps = "RXCOLORMAP";

// How many of the printer's dots one rendered pixel covers.
struct replication {
    double across = 1;
    int down = 1;
    bool by_printer = false; // otherwise pixels are repeated, a whole number of times
};

replication choose_replication(Core& core, double dots_x, double dots_y, int rows_per_band) {
    // Whatever a job asks for, a pixel is no smaller than a dot and no larger than a page.
    const auto bounded = [](double factor) { return factor >= 1 ? std::min(factor, 1e4) : 1; };
    const auto whole = [&](double factor) { return int(bounded(factor + 0.95)); };
    replication factors;
    double wanted = 0;
    if (pri_get_param(core, "resolution_limit", nullptr, &wanted)) {
        if (wanted >= 1)
            factors = {double(whole(dots_x / wanted)), whole(dots_y / wanted)};
    } else {
        factors.by_printer = pri_number_param(core, "device_replicate", rows_per_band > 1) != 0;
        if (pri_get_param(core, "render_resolution_x", nullptr, &wanted) && wanted > 0)
            factors.across = factors.by_printer ? bounded(dots_x / wanted) : whole(dots_x / wanted);
        if (pri_get_param(core, "render_resolution_y", nullptr, &wanted) && wanted > 0)
            factors.down = whole(dots_y / wanted);
    }
    if (!factors.by_printer && rows_per_band > 1)
        factors.down = 1;
    return factors;
}

// The library turns pages itself, so the printer always gets upright sheets.
void offer_orientation(Core& core, gdi_printer_choice& choice) {
    gdi_device_mode& mode = choice.mode;
    const int wider_by = mode.get(field::paper_width) - mode.get(field::paper_length);
    bool landscape = mode.has(gdi_device_mode::has_orientation) && wider_by > 0;
    if (mode.has(gdi_device_mode::has_orientation) &&
        mode.get(field::orientation) == gdi_device_mode::landscape) {
        // These drivers exchange width and length of a landscape mode.
        const bool exchanged = platform::StartsWithNoCase(choice.driver, "wpsc");
        landscape = (exchanged ? -wider_by : wider_by) <= 0;
        mode.set(field::orientation, gdi_device_mode::portrait);
    }
    pri_set_param(core, "paper_orientation", landscape ? "landscape" : "portrait");
}

void offer_quality(Core& core, const gdi_device_mode& mode) {
    // The named resolutions are -1 (draft), -2 (low), -3 (medium) and -4 (high).
    const int named = -mode.get(field::print_quality);
    if (mode.has(gdi_device_mode::has_print_quality))
        pri_set_param(core, "quality", nullptr, named >= 1 && named <= 3 ? 18.75 * named : 75);
}

// A row without the pixels at its ends that are white or nearly so.
std::span<const uint32_t> without_white_ends(std::span<const uint32_t> row) {
    constexpr uint32_t nearly_white = 0xFCFCFC;
    const auto is_white = [](uint32_t pixel) { return (pixel & nearly_white) == nearly_white; };
    while (!row.empty() && is_white(row.front()))
        row = row.subspan(1);
    while (!row.empty() && is_white(row.back()))
        row = row.first(row.size() - 1);
    return row;
}

class gdi_device final : public pri_device {
public:
    gdi_device(Core& core, const RX_Printers& printers, RX_PrinterContext* context, int copies)
        : core(core), printers(printers), context(context, printers.delete_context), copies(copies),
          copies_left(copies) {}

    bool open(const RX_PrinterCaps& caps, const std::string& printer_name);

    bool begin_page(bool, std::string_view) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override;
    int pages_printed() const override { return pages_ended; }
    bool abort_page() override;
    bool close() override;

private:
    bool place(const RX_PrinterCaps& caps, double dots_x, double dots_y);
    bool choose_colour(const std::string& printer_name);
    bool fail();

    Core& core;
    const RX_Printers& printers;
    const std::unique_ptr<RX_PrinterContext, void (*)(RX_PrinterContext*)> context;
    replication factors;
    int x_offset = 0; // of the first pixel from the printable area's corner, in pixels
    int y_offset = 0;
    int rows_done = 0;
    const int copies; // that are made by rendering a page again
    int copies_left;
    int pages_ended = 0;
    bool aborted = false;
};

bool gdi_device::open(const RX_PrinterCaps& caps, const std::string& printer_name) {
    name = "gdi_dev";
    decodes_ahead = true;
    const double rows = pri_number_param(core, "lines_per_strip", 0);
    const int usual_rows = std::string_view(caps.technology) == "QXR" ? 128 : 1;
    rows_per_band = rows >= 1 ? int(std::min<double>(rows, caps.paper_height)) : usual_rows;

    const double dots_x = caps.x_dots_per_inch * inches_per_millimetre;
    const double dots_y = caps.y_dots_per_inch * inches_per_millimetre;
    factors = choose_replication(core, dots_x, dots_y, rows_per_band);
    x_resolution = float(dots_x / factors.across);
    y_resolution = float(dots_y / factors.down);
    pri_set_fineness(core, *this, false);
    if (!place(caps, dots_x, dots_y) || !choose_colour(printer_name))
        return false;

    const char* document = nullptr;
    if (!pri_get_param(core, "document_name", &document, nullptr))
        document = "Rendrix Document";
    int cancelled = 0;
    return printers.start_document(context.get(), document) ||
           error_issue(core, 400004, printers.failure(context.get(), &cancelled));
}

bool gdi_device::place(const RX_PrinterCaps& caps, double dots_x, double dots_y) {
    const int top = caps.paper_height - caps.printable_y;
    const pri_paper paper = {float(caps.paper_width / dots_x),
                             float(caps.paper_height / dots_y),
                             float(caps.printable_x / dots_x),
                             float((top - caps.printable_height) / dots_y),
                             float((caps.printable_x + caps.printable_width) / dots_x),
                             float(top / dots_y),
                             ""};
    pri_placement placement;
    if (!pri_place_image(core, placement, x_resolution, y_resolution, {&paper, 1}))
        return false;
    if (placement.paper < 0)
        return pri_placement_error(core);
    // A page that misses the printable area is a blank sheet.
    width = std::max(placement.width, 1);
    height = std::max(placement.height, 1);
    matrix = placement.matrix;
    x_offset = std::max(placement.x_offset - int(caps.printable_x / factors.across + 0.5), 0);
    y_offset = std::max(placement.y_offset - int(double(caps.printable_y) / factors.down + 0.5), 0);
    return true;
}

bool gdi_device::choose_colour(const std::string& printer_name) {
    std::string map;
    const char* text = nullptr;
    if (pri_get_param(core, "output_color_map", &text, nullptr)) {
        map = text;
    } else if (pri_get_param(core, "output_color_tag", &text, nullptr)) {
        colour_space = csc_standard_space_index(text);
        return colour_space != csc_none || error_issue(core, 1301012, text);
    } else if (map = platform::GetProfileString(colour_maps, printer_name, ""); map.empty()) {
        colour_space = csc_rgb;
        return true;
    }
    {
        const ErrorsAside plain_reason(core);
        colour_map = csc_load_map(core, map);
    }
    return colour_map || error_issue(core, 1302010, map);
}

// Only a job that somebody cancelled in the printer's queue is 400007, of which nobody is told.
bool gdi_device::fail() {
    int cancelled = 0;
    const char* reason = printers.failure(context.get(), &cancelled);
    return error_issue(core, cancelled ? 400007 : 400005, reason);
}

bool gdi_device::begin_page(bool, std::string_view) {
    rows_done = 0;
    constexpr int to_the_right = 3;
    const int placed = matrix.a == 0 ? to_the_right : 0;
    // A job may have turned what it draws, as that of a folded sheet.
    const int drawn = pri_number_param(core, "drawn_turned", 0) != 0;
    return printers.start_page(context.get(), (placed + drawn) % 4) || fail();
}

bool gdi_device::write_band(img_buffer band) {
    const int rows = std::min(rows_per_band, height - rows_done);
    const int top = (y_offset + rows_done) * factors.down;
    rows_done += rows;
    std::span<const uint32_t> row(band.row(0), size_t(width));
    if (rows == 1 && !factors.by_printer)
        row = without_white_ends(row);
    if (row.empty() || rows <= 0)
        return true;
    const int left = int((x_offset + double(row.data() - band.row(0))) * factors.across);
    return printers.draw(context.get(), left, top, int(double(row.size()) * factors.across),
                         rows * factors.down, row.data(), int(row.size()), rows) ||
           fail();
}

bool gdi_device::end_page(bool& again) {
    again = false;
    if (!printers.end_page(context.get()))
        return fail();
    pages_ended++;
    again = --copies_left > 0;
    if (!again)
        copies_left = copies;
    return true;
}

bool gdi_device::abort_page() {
    printers.abort_document(context.get());
    aborted = true;
    return true;
}

bool gdi_device::close() {
    if (aborted)
        return true;
    // Between two pages nothing else tells the device that the job has failed.
    if (error_pending(core) || core.aborted())
        return abort_page() && error_aborted(core);
    return printers.end_document(context.get()) || fail();
}

// A job without pages says which colour map a printer gets from now on.
void remember_colour_map(Core& core, const std::string& printer_name) {
    const char* map = nullptr;
    std::error_code failure;
    if (pri_get_param(core, "output_color_map", &map, nullptr) && !printer_name.empty() &&
        !platform::WriteProfileString(colour_maps, printer_name, map, failure))
        error_issue(core, 604000);
}

std::unique_ptr<pri_device> open_gdi_device(Core& core, bool with_pages, void* dialog_record) {
    const RX_Printers* printers = pri_host().printers;
    auto choice = gdi_choose_printer(core, printers, dialog_record);
    if (choice && !with_pages)
        remember_colour_map(core, choice->device);
    if (!choice || !with_pages)
        return nullptr;

    gdi_device_mode& mode = choice->mode;
    if (!mode.bytes.empty())
        offer_orientation(core, *choice);
    offer_quality(core, mode);
    if (mode.has(gdi_device_mode::has_copies) && choice->copies > 1)
        mode.set(field::copies, int16_t(std::min(std::exchange(choice->copies, 1), INT16_MAX)));

    const RX_PrinterChoice asked = choice->for_host();
    RX_PrinterCaps caps = {};
    RX_PrinterContext* context = printers ? printers->create_context(&asked, &caps) : nullptr;
    if (!context) {
        error_issue(core, 1302019, choice->device, choice->driver, choice->port);
        return nullptr;
    }
    auto device = std::make_unique<gdi_device>(core, *printers, context, choice->copies);
    if (!device->open(caps, choice->device))
        return nullptr;
    return device;
}

} // namespace

bool gdipri_register(Core& core) {
    return pri_register_device(core, {"gdi_print", "printer", open_gdi_device});
}
