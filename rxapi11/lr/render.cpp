#include "rxapi11/lr/render.h"

#include "rxapi11/lr/painter.h"
#include "rxapi11/rip/progress.h"
#include "rxapi11/sur/images.h"

#include <algorithm>
#include <cstdio>

namespace {

enum class Operation { idle, starting, rendering, ending, count };

// What the status text tells of the render that is going on.
struct RenderStatus {
    Operation operation = Operation::idle;
    int32_t rows = 0;
    int32_t width = 0;
    int32_t row = 0;
    int32_t first_row = 0;
};

// Tells the client each percentage at the scanline on which it is reached.
class Progress {
public:
    // A tile is a small part of its page, whose progress is told later.
    Progress(Core& core, const pri_device& device, int32_t rows, const char* text)
        : core(core), rows(rows), text(text),
          wanted(rip_reports_progress(core) && device.colour_mode != pri_colour_mode::tile) {}

    bool at_row(int32_t rows_done) {
        if (!wanted || --rows_to_go > 0)
            return true;
        if (!rip_report_progress(core, percent, text))
            return false;
        do {
            percent++;
            rows_to_go = int32_t(int64_t(rows) * percent / 100) - rows_done;
        } while (rows_to_go <= 0);
        return true;
    }

    bool finished() { return !wanted || rip_report_progress(core, 100, text); }

private:
    Core& core;
    const int32_t rows;
    const char* text;
    const bool wanted;
    int percent = 0;
    int32_t rows_to_go = 1;
};

// The objects that paint on the current scanline, in paint order.
class ActiveList {
public:
    void retire(int32_t row) {
        std::erase_if(active, [row](const Active& object) { return row >= object.end_row; });
    }

    bool activate(lr_scene& scene, std::span<sur_object* const> starting) {
        for (const sur_object* object : starting) {
            fresh.push_back({lr_make_painter(scene, *object), object->sequence,
                             object->end_row - object->lead_rows});
            if (!fresh.back().painter)
                return false;
        }
        merge_fresh();
        return true;
    }

    bool paint_row(lr_scene& scene) {
        for (const Active& object : active) {
            if (!object.painter->paint_row(scene))
                return false;
        }
        return true;
    }

private:
    // What each row asks for stands here, so that it need not be fetched from all over the memory.
    struct Active {
        lr_painter_ptr painter;
        int32_t sequence;
        int32_t end_row;
    };

    // From the last one on, so that only those behind a fresh one move.
    void merge_fresh() {
        size_t standing = active.size(), place = standing + fresh.size();
        active.resize(place);
        while (!fresh.empty()) {
            const bool behind =
                standing > 0 && active[standing - 1].sequence > fresh.back().sequence;
            active[--place] = std::move(behind ? active[--standing] : fresh.back());
            if (!behind)
                fresh.pop_back();
        }
    }

    pool_vector<Active> active;
    pool_vector<Active> fresh; // those that begin on this row
};

// An object that is known by its operation alone.
template <sur_operation operation>
const sur_object& plain_object() {
    static const sur_object object = [] {
        sur_object plain;
        plain.operation = operation;
        return plain;
    }();
    return object;
}

bool render_rows(lr_scene& scene, const sur_render_list& list, RenderStatus& status,
                 Progress& progress) {
    scene.eraser.object = &plain_object<sur_clear>();
    scene.masked.object = &plain_object<sur_over>();
    scene.masked.opacity_class = lr_opacity::flat_bytes;
    if (!scene.page.prepare_object(scene.eraser) || !scene.page.prepare_object(scene.masked))
        return false;

    ActiveList active;
    status.operation = Operation::rendering;
    for (int32_t row = -list.lead_rows; row < list.rows; row++) {
        scene.row = status.row = row;
        if (!progress.at_row(row + list.lead_rows))
            return false;
        active.retire(row);
        if (!active.activate(scene, list.starting_on(row)) || !active.paint_row(scene))
            return false;
        if (row >= 0 && !scene.page.end_scanline())
            return false;
        if (scene.core.aborted())
            return error_aborted(scene.core);
    }
    status.operation = Operation::ending;
    status.row = list.rows;
    return true;
}

// One pass over the page; the device may want another.
bool render_pass(Core& core, const sur_render_list& list, pri_device& device, bool converted,
                 const std::string& page_name, RenderStatus& status, bool& again) {
    status.operation = Operation::starting;
    if (!sur_prepare_images(core, list, device))
        return false;
    swdil_page page(core);
    if (!page.begin_page(device, converted, page_name))
        return false;

    Progress progress(core, device, list.rows + list.lead_rows, page_name.c_str());
    {
        lr_scene scene{core, device, page, 0, {}, {}, {}, {}};
        if (list.clip_count > 0) {
            scene.clip_stack = ssc_clip_stack_new(device.antialias_samples);
            scene.clips.resize(size_t(list.clip_count));
        }
        if (!render_rows(scene, list, status, progress)) {
            page.abort_page();
            return false;
        }
    }
    return page.end_page(again) && progress.finished();
}

} // namespace

bool lr_render_page(Core& core, const sur_render_list& list, pri_device& device, bool converted,
                    const std::string& page_name) {
    auto& status = core.state<RenderStatus>();
    struct BackToIdle {
        RenderStatus& status;
        ~BackToIdle() { status = {}; }
    } back_to_idle{status};

    status.rows = list.rows;
    status.width = device.width;
    status.first_row = -list.lead_rows;
    swdil_prepare_list(list.all());
    bool again = false;
    do {
        if (!render_pass(core, list, device, converted, page_name, status, again))
            return false;
    } while (again);
    return true;
}

std::string lr_status_text(Core& core, int detail) {
    if (detail < 5)
        return {};
    const auto& status = core.state<RenderStatus>();
    static constexpr const char* names[] = {"idle", "starting-render", "rendering",
                                            "ending-render"};
    static_assert(std::size(names) == size_t(Operation::count));
    std::string text = "rendering: current-op ";
    text += names[int(status.operation)];
    text += "\n";
    if (status.operation == Operation::idle)
        return text;

    int32_t row = status.operation == Operation::starting ? 0 : status.row;
    int32_t all = status.rows - status.first_row;
    double done = all > 0 ? (row - status.first_row) * 100.0 / all : 0;
    char line[160];
    std::snprintf(line, sizeof line,
                  "image-dimensions: scanlines %d pixels-per-scanline %d done %.1f%%,%d\n",
                  status.rows, status.width, done, row);
    return text + line;
}
