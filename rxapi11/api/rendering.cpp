// Opening devices and rendering pages.
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/general/local_files.h"
#include "rxapi11/lr/page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/rip/device.h"
#include "rxapi11/rip/draw.h"
#include "rxapi11/rip/progress.h"
#include "rxapi11/rip/text_state.h"

#include <charconv>

namespace {

struct Session {
    bool parameters_used = false; // the next device starts with none
    bool compact_later = false;
    int paused = 0;
    int hardware[3] = {0, 0, 1}; // mode and two parameters
};

void compact(Core& core) {
    rip_free_std_fonts(core);
    fh_compact(core);
    rip_purge_paints(core);
    csc_flush_caches(core);
}

bool close_device(Core& core) {
    Session& session = core.state<Session>();
    const bool complete = rip_close_device(core);
    lf_drop_level(core, 0);
    if (std::exchange(session.compact_later, false))
        compact(core);
    if (session.hardware[0] == 1)
        session.hardware[0] = 0;
    return complete;
}

void start_device(Core& core) {
    core.forget_aborts();
    core.state<Session>().paused = 0;
}

bool open_device(Core& core, const char* name, void* open_argument, const pri_area& area) {
    start_device(core);
    error_clear(core);
    Session& session = core.state<Session>();
    if (std::exchange(session.parameters_used, false))
        pri_clear_params(core);
    if (!close_device(core))
        return false;
    if (!(area.min_x < area.max_x && area.min_y < area.max_y))
        return error_issue(core, 1201002);

    const bool recorded = pri_set_param(core, "image_area_min_x", nullptr, area.min_x) &&
                          pri_set_param(core, "image_area_min_y", nullptr, area.min_y) &&
                          pri_set_param(core, "image_area_max_x", nullptr, area.max_x) &&
                          pri_set_param(core, "image_area_max_y", nullptr, area.max_y);
    if (!recorded || !rip_open_device(core, name, true, open_argument))
        return false;
    session.parameters_used = true;
    rip_set_page(core, 1, "1");
    return true;
}

struct PageRange {
    int first, last;
};

// Reads a list such as "1,3,5-9". Nothing with an error pending.
std::optional<std::vector<PageRange>> read_pages(Core& core, std::string_view text) {
    std::vector<PageRange> pages;
    const auto skip_spaces = [&] {
        text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    };
    const auto fail = [&](int number) {
        error_issue(core, number);
        return std::nullopt;
    };
    if (text.empty())
        return pages;
    for (bool in_range = false;; text.remove_prefix(1)) {
        skip_spaces();
        int page = 0;
        const auto end = std::from_chars(text.data(), text.data() + text.size(), page).ptr;
        text.remove_prefix(size_t(end - text.data()));
        skip_spaces();
        if (!text.empty() && text[0] != ',' && text[0] != '-')
            return fail(1201040);
        if (page <= 0)
            return fail(1201041);
        if (in_range && page < pages.back().last)
            return fail(1201042);
        if (in_range)
            pages.back().last = page;
        else
            pages.push_back({page, page});
        if (text.empty())
            return pages;
        in_range = text[0] == '-';
    }
}

} // namespace

int RX_device(const char* name, void* open_argument, double min_x, double min_y, double max_x,
              double max_y) {
    return exported([&](Core& core) {
        if (open_device(core, name, open_argument, {min_x, min_y, max_x, max_y}))
            return true;
        pri_clear_params(core);
        return false;
    });
}

int RX_device_class(const char* device_class, double min_x, double min_y, double max_x,
                    double max_y) {
    std::string device;
    const int found = exported([&](Core& core) {
        start_device(core);
        std::vector<std::string> names;
        if (!pri_device_names(core, device_class, names))
            return false;
        if (names.empty())
            return error_issue(core, 1201001, device_class);
        device = names[0];
        return true;
    });
    return found && RX_device(device.c_str(), nullptr, min_x, min_y, max_x, max_y);
}

int RX_close_device() {
    return exported(close_device);
}

int RX_set_dev_param(const char* name, const char* text, double number) {
    return exported([&](Core& core) {
        if (std::exchange(core.state<Session>().parameters_used, false))
            pri_clear_params(core);
        return pri_set_param(core, name, text, number);
    });
}

int RX_get_dev_param(const char* name, const char** text, double* number) {
    return exported([&](Core& core) { return pri_get_param(core, name, text, number); });
}

int RX_set_render_color_space(const char* name) {
    return exported(
        [&](Core& core) { return csc_set_render_color_space(core, name, nullptr, nullptr); });
}

int RX_set_render_hardware(int mode, int first, int second) {
    return exported([&](Core& core) {
        int* hardware = core.state<Session>().hardware;
        hardware[0] = mode;
        hardware[1] = first;
        hardware[2] = second;
        return true;
    });
}

int RX_clear_render_info() {
    return exported([](Core& core) {
        rip_clear_render_info(core);
        return true;
    });
}

int RX_render(RX_Gob* gob) {
    const auto material = Ref<RX_Gob>::adopt(gob);
    return exported([&](Core& core) {
        const rip_node_ref page = material ? rip_draw(core, material->payload) : nullptr;
        if (!page)
            return false;
        if (page->not_colour_data)
            return error_issue(core, 1202005);
        if (!rx_render_page_gob(core, page))
            return false;
        const int next = rip_current_pages(core).page_number + 1;
        rip_set_page(core, next, std::to_string(next));
        return true;
    });
}

int RX_only_render(const char* pages) {
    return exported([&](Core& core) {
        auto ranges = read_pages(core, pages);
        if (!ranges)
            return false;
        // A later list narrows the earlier ones.
        rip_current_pages(core).filters.push_back(
            [wanted = std::move(*ranges)](int32_t page, const std::string&) {
                return std::any_of(wanted.begin(), wanted.end(), [page](const PageRange& range) {
                    return page >= range.first && page <= range.last;
                });
            });
        return true;
    });
}

int RX_compact() {
    return exported([](Core& core) {
        if (rip_current_device(core))
            core.state<Session>().compact_later = true;
        else
            compact(core);
        return true;
    });
}

int RX_set_callback(RX_Progress progress) {
    return exported([&](Core& core) {
        rip_set_progress(core, progress);
        return true;
    });
}

int RX_pause(int on) {
    return exported([&](Core& core) { return core.state<Session>().paused = on; });
}
