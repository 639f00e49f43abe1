#include "rxapi11/ssc/clip.h"

#include "rxapi11/ssc/clip_stack.h"
#include "rxapi11/ssc/path_scanner.h"

#include <algorithm>

struct ssc_clip : PoolObject {
    virtual ~ssc_clip() = default;
    virtual void next() = 0;

    ssc_span_buffer spans; // the current row
    bool outside = false;
};

namespace {

struct path_clip final : ssc_clip {
    void next() override {
        ssc_edges_step(*scanner, spans);
        // Levels toggle at each crossing, which is the odd-even rule already.
        if (scanner->shape.draw_style != rip_draw_style::odd_even)
            for (ssc_span_list& list : spans.in_use())
                ssc_fill_nonzero(list);
    }

    ssc_path_scanner_ptr scanner;
};

struct box_clip final : ssc_clip {
    // Rows inside the box are all the same, so they are written once.
    void next() override {
        const Rows wanted = row < first_row || row > last_row     ? Rows::none
                            : row == first_row || row == last_row ? Rows::partial
                                                                  : Rows::full;
        if (wanted != written || wanted == Rows::partial) {
            const auto lists = spans.make_room(samples);
            for (size_t k = 0; k < samples && wanted != Rows::none; k++) {
                const double y = row + (double(k) + 0.5) / double(samples);
                if (wanted == Rows::full || (box.y0 < y && y <= box.y1))
                    lists[k].assign({{box.x0, 1}, {box.x1, 0}});
            }
            written = wanted;
        }
        row++;
    }

    enum class Rows { none, partial, full };
    rip_box box;
    size_t samples;
    int32_t first_row;
    int32_t last_row;
    int32_t row;
    Rows written = Rows::none;
};

} // namespace

ssc_clip_ptr ssc_path_clip_new(Core& core, const ssc_path_shape& shape, int32_t samples,
                               bool outside) {
    auto scanner = ssc_path_scanner_new(core, shape, samples);
    if (!scanner)
        return nullptr;
    auto* clip = new path_clip;
    ssc_clip_ptr owner(clip);
    clip->scanner = std::move(scanner);
    clip->outside = outside;
    clip->spans.make_room(size_t(std::max(samples, 1)));
    return owner;
}

ssc_clip_ptr ssc_box_clip_new(const rip_box& box, int32_t samples, int32_t start_row,
                              bool outside) {
    auto* clip = new box_clip;
    ssc_clip_ptr owner(clip);
    clip->outside = outside;
    clip->box = box;
    clip->samples = size_t(std::max(samples, 1));
    clip->first_row = ssc_floor(box.y0);
    clip->last_row = box.x0 <= box.x1 ? ssc_floor(box.y1) : clip->first_row - 1;
    clip->row = start_row;
    clip->spans.make_room(clip->samples);
    return owner;
}

void ssc_clip_next(ssc_clip& clip) {
    clip.next();
}
void ssc_clip_free(ssc_clip* clip) {
    delete clip;
}

ssc_clip_stack_ptr ssc_clip_stack_new(int32_t samples) {
    return ssc_clip_stack_ptr(new ssc_clip_stack(size_t(std::max(samples, 1))));
}
void ssc_clip_stack_free(ssc_clip_stack* stack) {
    delete stack;
}

// Where one shape ends at the x at which the other begins, no empty range is left; where both begin
// at the same x, one position is.
void ssc_clip_list_intersect(const ssc_clip_list& below, bool below_inside,
                             const ssc_span_list& clip, bool clip_inside, ssc_clip_list& both) {
    both.clear();
    bool in_below = below_inside;
    bool in_clip = clip_inside;
    size_t a = 0;
    size_t b = 0;
    while (a < below.size() && b < clip.size()) {
        const bool below_first = in_below ? below[a] <= clip[b].x : below[a] < clip[b].x;
        if (below_first) {
            if (in_clip)
                both.push_back(below[a]);
            in_below = !in_below;
            a++;
        } else {
            if (in_below)
                both.push_back(clip[b].x);
            in_clip = !in_clip;
            b++;
        }
    }
    if (a == below.size() && below_inside)
        for (; b < clip.size(); b++)
            both.push_back(clip[b].x);
    else if (b == clip.size() && clip_inside)
        both.insert(both.end(), below.begin() + ptrdiff_t(a), below.end());
}

void ssc_clip_stack_push(ssc_clip_stack& stack, const ssc_clip& clip) {
    if (stack.top + 1 == stack.levels.size())
        stack.levels.emplace_back();
    const ssc_clip_level& below = stack.levels[stack.top];
    ssc_clip_level& level = stack.levels[stack.top + 1];
    level.lists.resize(stack.samples);
    const auto rows = clip.spans.in_use();
    for (size_t i = 0; i < stack.samples; i++)
        ssc_clip_list_intersect(below.lists[i], below.inside, rows[i], clip.outside,
                                level.lists[i]);
    level.inside = below.inside && clip.outside;
    stack.top++;
}

void ssc_clip_stack_pop(ssc_clip_stack& stack) {
    stack.top--;
}
