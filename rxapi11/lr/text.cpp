// Texts. Small letters are painted from the pixels that the fonts keep for them, large ones from
// their outlines, like any path.
#include "rxapi11/rip/text.h"
#include "rxapi11/fh/raster.h"
#include "rxapi11/lr/brush.h"
#include "rxapi11/lr/painter.h"
#include "rxapi11/lr/text_mask.h"

#include <algorithm>
#include <cmath>

namespace {

// Boxes, in pixels, above which keeping the pixels of a letter does not pay.
constexpr float largest_smooth_raster = 2000;
constexpr float largest_raster = 8000;

// Rows whose letters are put together at a time. Going down each letter is quicker than going along
// the rows.
constexpr int32_t rows_at_once = 16;
static_assert(rows_at_once <= lr_text_mask::most_rows);

// A letter that is painted from its pixels.
struct RasterLetter {
    const fh_raster* raster;
    int32_t x;
    int32_t y; // of its first row
};

// A letter that waits for another mask on the lines of the band on which it touches others.
struct TouchingLetter {
    lr_letter letter;
    int32_t first_line; // of the letter
    uint32_t lines;     // a bit each, where it waits

    lr_letter row(int32_t line) const {
        lr_letter part = letter;
        part.coverage += ptrdiff_t(line - first_line) * letter.pitch;
        return part;
    }
};

// A letter that is painted as a path, with the object that describes it.
struct OutlineLetter {
    sur_object object;
    Ref<const rip_path> path;
    Ref<const rip_stroke_style> stroke;
    lr_painter_ptr painter;
};

class Text final : public lr_painter {
public:
    Text(lr_scene& scene, const sur_object& o)
        : lr_painter(o), brush(*o.paint, o, scene.device.colour_quantum),
          clearing(clears_outside()), smooth(antialiased(scene)), row(o.first_row),
          band_end(o.first_row), mask(o.first_column, o.end_column) {
        target.object = &object;
        if (const ssc_clip_stack* stack = clips(scene))
            clip = ssc_box_scanner_new(scene.core, pixel_box(),
                                       smooth ? scene.device.antialias_samples : 0, row, stack);
        sort_letters();
    }

    bool prepare(lr_scene& scene) {
        brush.load(target, lr_cover::bytes);
        return scene.page.prepare_object(target);
    }

    bool paint_row(lr_scene& scene) override {
        if (row == band_end && !next_band(scene))
            return false;
        if (!paint_rasters(scene) || !paint_outlines(scene))
            return false;
        row++;
        brush.next_row();
        return true;
    }

private:
    // Letters wait in a list for each band in which some begin.
    void sort_letters() {
        const auto& characters = object.text->characters;
        const int32_t rows = object.end_row - object.first_row;
        waiting.assign(size_t(rows / rows_at_once + 1), none);
        following.resize(characters.size());
        rasters.reserve(characters.size());
        const rip_box own = pixel_box();
        for (size_t i = characters.size(); i-- > 0;) {
            const rip_box& box = characters[i].box;
            const bool visible = !box.empty() && box.x0 < own.x1 && box.x1 > own.x0 &&
                                 box.y0 < own.y1 && box.y1 > own.y0;
            if (!visible)
                continue;
            const auto top = size_t(std::max(box.y0, own.y0) - own.y0);
            following[i] = std::exchange(waiting[top / rows_at_once], int32_t(i));
        }
    }

    bool next_band(lr_scene& scene) {
        band_end = std::min(row + rows_at_once, object.end_row);
        std::erase_if(rasters, [&](const RasterLetter& letter) {
            return letter.y + letter.raster->height <= row;
        });
        std::erase_if(outlines, [&](const auto& letter) { return letter->object.end_row <= row; });
        for (int32_t i = waiting[size_t((row - object.first_row) / rows_at_once)]; i != none;
             i = following[size_t(i)])
            if (!start(scene, object.text->characters[size_t(i)]))
                return false;
        mask.restart(band_end - row);
        touching.clear();
        for (const RasterLetter& letter : rasters)
            add_to_mask(letter);
        return true;
    }

    bool start(lr_scene& scene, const rip_character& character) {
        const fh_char& glyph = fh_char_of(*character.glyph);
        const rip_box& box = character.box;
        const float area = (box.x1 - box.x0) * (box.y1 - box.y0);
        if (area > (smooth ? largest_smooth_raster : largest_raster))
            return start_outline(scene, character, glyph);
        const fh_raster* raster = fh_cache_get_glyph(scene.core, glyph, object.stroke, smooth);
        if (raster && raster->planes > 0)
            rasters.push_back({raster, character.x + raster->left, character.y + raster->top});
        return raster != nullptr;
    }

    bool start_outline(lr_scene& scene, const rip_character& character, const fh_char& glyph) {
        auto letter = std::make_unique<OutlineLetter>();
        letter->path = fh_cache_char_path(glyph, float(character.x), float(character.y));
        letter->stroke = fh_char_stroke_style(scene.core, glyph, object.stroke);
        sur_object& path = letter->object;
        path = object;
        path.leaf = sur_leaf::path;
        path.path = letter->path.get();
        path.stroke = letter->stroke.get();
        path.text = nullptr;
        path.first_row = row;
        // A shape that clears what is beside it does so on all rows of its box.
        if (!clearing)
            path.end_row =
                int32_t(std::min(double(object.end_row), std::ceil(double(character.box.y1))));
        letter->painter = lr_make_path(scene, path);
        if (!letter->painter)
            return false;
        outlines.push_back(std::move(letter));
        return true;
    }

    void add_to_mask(const RasterLetter& letter) {
        const fh_raster& raster = *letter.raster;
        const int32_t first = std::max(row, letter.y);
        const int32_t last = std::min(band_end, letter.y + raster.height);
        for (int32_t plane = 0; plane < raster.planes; plane++) {
            const uint8_t* begin = raster.plane(plane) + ptrdiff_t(first - letter.y) * raster.pitch;
            const lr_letter part = {begin, raster.pitch, letter.x, raster.width};
            if (const uint32_t lines = mask.add(part, first - row, last - row))
                touching.push_back({part, first - row, lines});
        }
    }

    bool paint_rasters(lr_scene& scene) {
        const ssc_runs clip_runs = clip ? ssc_scanner_next_in_range(*clip) : ssc_runs();
        const int32_t line = (row - object.first_row) % rows_at_once;
        if (!paint_mask(scene, line, clip_runs, clearing && outlines.empty()))
            return false;
        // One mask after the other, until all letters have been in one.
        while (fill_mask_again(line))
            if (!paint_mask(scene, line, clip_runs, false))
                return false;
        return true;
    }

    bool fill_mask_again(int32_t line) {
        const uint32_t bit = 1u << line;
        bool filled = false;
        for (TouchingLetter& letter : touching) {
            if (!(letter.lines & bit))
                continue;
            if (!std::exchange(filled, true))
                mask.clear(line);
            if (!mask.add(letter.row(line), line, line + 1))
                letter.lines &= ~bit;
        }
        return filled;
    }

    bool paint_mask(lr_scene& scene, int32_t line, ssc_runs clip_runs, bool clear_gaps) {
        if (clip)
            mask.limit(line, clip_runs, smooth);
        const ssc_runs stretches = in_one_span ? mask.whole_stretch(line) : mask.stretches(line);
        if (clear_gaps && !scene.clear_gaps(object.first_column, object.end_column, stretches))
            return false;
        target.mask = mask.bytes(line);
        for (const ssc_run& run : stretches)
            if (!brush.draw(target, run.x, run.count, 1, object.first_column))
                return false;
        return true;
    }

    bool paint_outlines(lr_scene& scene) {
        for (const auto& letter : outlines)
            if (row < letter->object.end_row && !letter->painter->paint_row(scene))
                return false;
        return true;
    }

    static constexpr int32_t none = -1;

    lr_brush brush;
    lr_object target;
    const bool clearing;
    const bool smooth;
    // Whether a row is drawn in one span, with the gaps between its letters. A flat colour leaves
    // them as they are, but blends are rounded span by span.
    const bool in_one_span = !clearing && object.operation == sur_over && object.paint->flat();
    int32_t row;      // of the device
    int32_t band_end; // the row after those that are in the mask
    ssc_box_scanner_ptr clip;

    pool_vector<int32_t> waiting;   // by band: the first character that begins there
    pool_vector<int32_t> following; // by character: the next one of the same band
    std::vector<RasterLetter> rasters;
    std::vector<std::unique_ptr<OutlineLetter>> outlines;

    lr_text_mask mask;
    std::vector<TouchingLetter> touching; // of the band
};

} // namespace

lr_painter_ptr lr_make_text(lr_scene& scene, const sur_object& object) {
    auto text = std::make_unique<Text>(scene, object);
    if (!text->prepare(scene))
        return nullptr;
    return text;
}
