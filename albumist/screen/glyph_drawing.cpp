#include <array>

#include "albumist/screen/glyph_run_record.h"
#include "albumist/screen/vwd_int.h"

uint32_t vwd_premultiply_paint(const vwd_paint& paint) {
    const uint32_t alpha = paint.alpha;
    const auto multiply = [alpha](uint32_t colour) {
        const uint32_t t = colour * alpha + 128;
        return (t + (t >> 8)) >> 8;
    };
    return alpha << 24 | multiply(paint.red) << 16 | multiply(paint.green) << 8 |
           multiply(paint.blue);
}

namespace {

// A part of the output that letters are drawn on.
struct Canvas {
    uint32_t* pixels;
    ptrdiff_t stride; // In pixels.
    vwd_rect box;

    uint32_t* row(int y) const { return pixels + (y - box.y0) * stride - box.x0; }
};

using LevelColours = std::array<uint32_t, vwd_full_level + 1>;

LevelColours MakeColours(const vwd_paint& paint) {
    LevelColours colours = {};
    vwd_paint part = paint;
    for (int level = 1; level <= vwd_full_level; ++level) {
        part.alpha = static_cast<uint8_t>(paint.alpha * level / vwd_full_level);
        colours[static_cast<size_t>(level)] = vwd_premultiply_paint(part);
    }
    return colours;
}

// Where letters touch, the faint edge of one must not eat into the other.
void Put(uint32_t& pixel, uint32_t colour) {
    if (colour >> 24 >= pixel >> 24)
        pixel = colour;
}

void DrawGlyph(const Canvas& canvas, const vwd_glyph& glyph, const vwd_glyph_place& place,
               const LevelColours& colours) {
    const int left = place.x + glyph.left;
    const int top = place.y + glyph.top;
    const int x0 = std::max(left, canvas.box.x0);
    const int x1 = std::min(left + glyph.width, canvas.box.x1);
    const int y1 = std::min(top + glyph.height, canvas.box.y1);
    for (int y = std::max(top, canvas.box.y0); y < y1; ++y) {
        const uint8_t* levels = glyph.levels.data() + static_cast<ptrdiff_t>(y - top) * glyph.width;
        uint32_t* row = canvas.row(y);
        for (int x = x0; x < x1; ++x)
            if (const uint8_t level = levels[x - left])
                Put(row[x], colours[level]);
    }
}

// A line along the baseline. Lengths are in the font's pixels, `below` counts down from the
// baseline.
struct Bar {
    double length;
    int below;
    int thickness;
};

void DrawBar(const Canvas& canvas, const vwd_matrix2& transform, const vwd_glyph_place& place,
             const Bar& bar, uint32_t colour) {
    vwd_rect box = {INT_MAX, INT_MAX, INT_MIN, INT_MIN};
    for (const double x : {0.0, bar.length})
        for (const int y : {bar.below, bar.below + bar.thickness}) {
            const vwd_point p = vwd_mx_apply2(transform, {x, -static_cast<double>(y)});
            box = {std::min(box.x0, vwd_floor_to_int(p.x)), std::min(box.y0, vwd_floor_to_int(p.y)),
                   std::max(box.x1, vwd_ceil_to_int(p.x)), std::max(box.y1, vwd_ceil_to_int(p.y))};
        }
    const vwd_matrix2 inverse = vwd_mx_invert2(transform);
    const int x1 = std::min(box.x1 + place.x, canvas.box.x1);
    const int y1 = std::min(box.y1 + place.y, canvas.box.y1);
    for (int y = std::max(box.y0 + place.y, canvas.box.y0); y < y1; ++y)
        for (int x = std::max(box.x0 + place.x, canvas.box.x0); x < x1; ++x) {
            const vwd_point p = vwd_mx_apply2(inverse, {x + 0.5 - place.x, y + 0.5 - place.y});
            if (p.x >= 0 && p.x < bar.length && -p.y >= bar.below &&
                -p.y < bar.below + bar.thickness)
                Put(canvas.row(y)[x], colour);
        }
}

// Under or through one character, up to the next one of its line.
void DrawBars(const Canvas& canvas, const vwd_glyph_run& run, const vwd_text& text, size_t i,
              uint32_t colour) {
    const vwd_text_char& character = text.characters[i];
    const vwd_run_font& font = run.fonts[static_cast<size_t>(character.font)];
    const auto code = static_cast<char32_t>(character.code);
    const platform::SizedFont* sized = font.set->font->SizedFontOf(code);
    if (!sized)
        return;
    Bar bar = {static_cast<double>(font.set->font->Width(code)), 0,
               sized->metrics().underline_width};
    if (i + 1 < run.places.size() && text.characters[i + 1].font == character.font) {
        const vwd_point step = {static_cast<double>(run.places[i + 1].x - run.places[i].x),
                                static_cast<double>(run.places[i + 1].y - run.places[i].y)};
        const vwd_point next = vwd_mx_apply2(vwd_mx_invert2(font.set->transform), step);
        if (next.x > 0 && next.x < 3 * bar.length && std::fabs(next.y) < 1)
            bar.length = next.x;
    }
    if (font.style & VWD_FONT_UNDERLINE) {
        bar.below = std::max(1, -sized->metrics().underline_position);
        DrawBar(canvas, font.set->transform, run.places[i], bar, colour);
    }
    if (font.style & VWD_FONT_STRIKE_OUT) {
        const platform::FontMetrics& units = sized->font().metrics();
        bar.below = -units.strikeout_position * sized->pixels() / units.units_per_em;
        DrawBar(canvas, font.set->transform, run.places[i], bar, colour);
    }
}

void DrawText(const Canvas& canvas, const vwd_glyph_run& run, const vwd_text& text) {
    std::vector<LevelColours> colours;
    for (const vwd_text_paint& each : text.paints)
        colours.push_back(MakeColours(each.paint));
    for (size_t i = 0; i < run.places.size(); ++i) {
        const vwd_text_char& character = text.characters[i];
        const vwd_run_font& font = run.fonts[static_cast<size_t>(character.font)];
        if (!font.set)
            continue;
        const LevelColours& paint = colours[static_cast<size_t>(character.paint)];
        DrawGlyph(canvas, vwd_get_glyph(*font.set, static_cast<char32_t>(character.code)),
                  run.places[i], paint);
        if (font.style & (VWD_FONT_UNDERLINE | VWD_FONT_STRIKE_OUT))
            DrawBars(canvas, run, text, i, paint.back());
    }
}

// ---- Rows of runs

// Shorter gaps between letters are not worth a run of their own.
constexpr int shortest_gap = 8;

int EndOfGap(const uint32_t* row, int x, int x1) {
    while (x < x1 && row[x] == 0)
        ++x;
    return x;
}

int EndOfPixels(const uint32_t* row, int x, int x1) {
    for (;;) {
        while (x < x1 && row[x] != 0)
            ++x;
        const int gap = EndOfGap(row, x, std::min(x1, x + shortest_gap));
        if (gap == x1 || gap - x == shortest_gap)
            return x;
        x = gap;
    }
}

// Makes one segment of the pixels from x0 to x1.
void WriteRow(vwd_command_surface& surface, vwd_row_head& head, const uint32_t* row, int x0,
              int x1) {
    vwd_run* last = &head;
    const auto link = [&last](vwd_run* run) {
        last->next = run;
        last = run;
    };
    for (int x = x0; x < x1;) {
        const int gap_end = EndOfGap(row, x, x1);
        if (gap_end > x)
            link(vwd_run_add_empty(surface, x, 0));
        x = gap_end;
        if (x == x1)
            break;
        const int end = EndOfPixels(row, x, x1);
        const auto count = static_cast<size_t>(end - x);
        uint32_t* pixels = vwd_span_list_reserve(surface, count);
        std::copy(row + x, row + end, pixels);
        link(vwd_run_add_pixels(surface, x, pixels, 0));
        x = end;
    }
    head.last = last;
    last->next = vwd_run_add_end(surface, x1, 0);
    head.unchanged = false;
}

} // namespace

void vwd_text_draw_glyph_run(vwd_context&, const vwd_glyph_run& run, const vwd_text& text, int x0,
                             int x1, vwd_surface& surface) {
    if (surface.kind == VWD_SURFACE_IMAGE) {
        const vwd_image_surface& image = vwd_as_image(surface);
        const Canvas canvas = {
            image.pixels, image.stride / static_cast<ptrdiff_t>(sizeof(uint32_t)), image.box()};
        for (int y = canvas.box.y0; y < canvas.box.y1; ++y)
            std::fill_n(canvas.row(y) + canvas.box.x0, image.image->width, 0u);
        DrawText(canvas, run, text);
        return;
    }
    vwd_command_surface& commands = vwd_as_commands(surface);
    if (x0 >= x1)
        return;
    // A few rows at a time: a large text needs no picture of its full size.
    constexpr int most_pixels = 1 << 18;
    const int width = x1 - x0;
    const int last_row = commands.first_row + static_cast<int>(commands.rows.size());
    const int band_height = std::max(1, most_pixels / width);
    std::vector<uint32_t> pixels;
    for (int y = commands.first_row; y < last_row; y += band_height) {
        const vwd_rect band = {x0, y, x1, std::min(y + band_height, last_row)};
        pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(band.y1 - y), 0);
        const Canvas canvas = {pixels.data(), width, band};
        DrawText(canvas, run, text);
        for (int row = y; row < band.y1; ++row)
            WriteRow(commands, commands.row(row), canvas.row(row), x0, x1);
    }
}
