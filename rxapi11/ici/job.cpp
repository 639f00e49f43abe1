#include "rxapi11/ici/job.h"

#include "platform/base/number.h"
#include "rxapi11/general/local_files.h"
#include "rxapi11/lr/page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/rip/draw.h"
#include "rxapi11/rip/progress.h"

rx_job& rx_current_job(Core& core) {
    return core.state<rx_job>();
}

bool rx_start_job(Core& core) {
    rip_start_progress(core, "");
    if (rip_current_device(core))
        return true; // the client chose device and colours
    pri_clear_params(core);
    return csc_set_render_color_space(core, "Lab", nullptr, nullptr);
}

bool rx_end_job(Core& core) {
    // A job without pages opens its device too, so that it can do what it was set up for. Some have
    // nothing to do then, which is no error.
    const std::string device = rx_current_job(core).device;
    if (!device.empty() && !rip_current_device(core))
        rip_open_device(core, device, false, nullptr);
    return rx_drop_job(core) && !error_pending(core);
}

bool rx_drop_job(Core& core) {
    const bool complete = rip_close_device(core);
    rx_current_job(core) = {};
    pri_clear_params(core);
    lf_drop_level(core, 0);
    rip_purge_paints(core);
    return complete;
}

namespace {

// The one word of an argument.
bool read_name(Core& core, std::string_view argument, int32_t missing, int32_t several,
               std::string& name) {
    constexpr std::string_view blanks = " \t";
    argument.remove_prefix(std::min(argument.find_first_not_of(blanks), argument.size()));
    name = argument.substr(0, argument.find_first_of(blanks));
    if (name.empty())
        return error_issue(core, missing);
    return argument.find_first_not_of(blanks, name.size()) == argument.npos ||
           error_issue(core, several);
}

// Takes the first device of a class, or of all classes.
bool choose_first_device(Core& core, const char* device_class) {
    rx_job& job = rx_current_job(core);
    std::vector<std::string> names;
    if (!pri_device_names(core, device_class, names))
        return false;
    if (names.empty())
        return error_issue(core, 202008, job.wanted);
    job.device = names[0];
    return true;
}

bool read_area(Core& core, std::string_view text, pri_area& area) {
    for (double* number : {&area.min_x, &area.min_y, &area.max_x, &area.max_y}) {
        size_t used = 0;
        const auto value = platform::ReadNumber(text, &used);
        if (!value || (used < text.size() && text[used] != ' ' && text[used] != '\t'))
            return error_issue(core, 605191);
        *number = *value;
        text.remove_prefix(used);
    }
    if (text.find_first_not_of(" \t") != text.npos)
        return error_issue(core, 605191);
    return (area.min_x < area.max_x && area.min_y < area.max_y) || error_issue(core, 605192);
}

} // namespace

bool rx_choose_device(Core& core, const std::string& argument, bool& applies) {
    rx_job& job = rx_current_job(core);
    if (!read_name(core, argument, 605187, 605188, job.wanted))
        return false;
    job.level = 1;
    applies = pri_device_exists(core, job.wanted);
    job.device = applies ? job.wanted : "";
    return true;
}

bool rx_choose_device_class(Core& core, const std::string& argument, bool& applies) {
    rx_job& job = rx_current_job(core);
    std::string name;
    if (!read_name(core, argument, 605189, 605190, name))
        return false;
    job.level = 1;
    applies = true;
    if (!job.device.empty()) {
        applies = pri_class_has_device(core, name, job.device.c_str());
        return true;
    }
    if (job.wanted.empty())
        job.wanted = name;
    return choose_first_device(core,
                               pri_class_has_device(core, name, nullptr) ? name.c_str() : nullptr);
}

bool rx_open_job_device(Core& core, const std::string& argument) {
    pri_area area;
    if (!read_area(core, argument, area))
        return false;
    const bool recorded = pri_set_param(core, "image_area_min_x", nullptr, area.min_x) &&
                          pri_set_param(core, "image_area_min_y", nullptr, area.min_y) &&
                          pri_set_param(core, "image_area_max_x", nullptr, area.max_x) &&
                          pri_set_param(core, "image_area_max_y", nullptr, area.max_y);
    rx_job& job = rx_current_job(core);
    if (!recorded)
        return false;
    if (!rip_current_device(core)) {
        if (job.device.empty() && !choose_first_device(core, nullptr))
            return false;
        if (!rip_open_device(core, job.device, true, nullptr))
            return false;
    }
    job.level = 1;
    lf_drop_level(core, job.level);
    return true;
}

bool rx_begin_page(Core& core, const std::string& name) {
    rip_purge_paints(core);
    rip_clear_render_info(core);
    rx_current_job(core).level++;
    const int32_t number = rip_current_pages(core).page_number + 1;
    rip_set_page(core, number, name.empty() ? std::to_string(number) : name);
    return true;
}

bool rx_end_page(Core& core, const rip_node_ref& page) {
    if (!rx_render_page(core, page))
        return false;
    const rip_saves_matched saves = rip_render_info_free(core);
    if (!saves.states)
        return error_issue(core, 1301060);
    if (!saves.matrices)
        return error_issue(core, 1301059);
    lf_drop_level(core, rx_current_job(core).level--);
    rip_current_pen(core) = {};
    return true;
}

void rx_begin_subpage(Core& core) {
    rx_job& job = rx_current_job(core);
    rip_save_matrix(core);
    rip_gc_save(core);
    rip_gc_default(core, 0);
    job.outer_pens.push_back(std::exchange(rip_current_pen(core), {}));
    job.level++;
}

bool rx_end_subpage(Core& core) {
    rx_job& job = rx_current_job(core);
    lf_drop_level(core, job.level--);
    rip_current_pen(core) = std::move(job.outer_pens.back());
    job.outer_pens.pop_back();
    return rip_gc_restore(core) && rip_restore_matrix(core);
}

rip_node_ref rx_initial_page_gob(Core& core, float opacity) {
    const int32_t space = rip_current_gc(core).space.space;
    const auto white = csc_standard_space_white(space);
    rip_gc_save(core);
    rip_gc_set_color(core, {.first = {{white[0], white[1], white[2]}, 3}});
    rip_gc_set_opacity(core, {.first = opacity});
    rip_node_ref page = rip_draw_page(core);
    rip_gc_restore(core);
    return page;
}

bool rx_render_page(Core& core, const rip_node_ref& page) {
    if (page->not_colour_data)
        return error_issue(core, 1301154);
    return rx_render_page_gob(core, page);
}
