// show_paths DESCRIPTION [PICTURE.png]
//
// Draws a list of paths as a picture and prints the runs of pixels that each one covers.
#include "rxapi11/ssc/clip.h"
#include "rxapi11/ssc/glyph.h"
#include "tools/paths/description.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <png.h>
#include <stdexcept>

namespace {

constexpr int samples = 4; // lines a row under clips

class Picture {
public:
    Picture(int width, int height)
        : width(width), height(height), pixels(size_t(width) * size_t(height) * 3, 255) {}

    void paint(int x, int y, int count, unsigned colour, float opacity) {
        for (int end = std::min(x + count, width), i = std::max(x, 0); i < end; i++)
            for (int channel = 0; channel < 3; channel++) {
                uint8_t& value =
                    pixels[(size_t(y) * size_t(width) + size_t(i)) * 3 + size_t(channel)];
                const auto wanted = float(colour >> (16 - 8 * channel) & 255);
                value = uint8_t(float(value) + (wanted - float(value)) * opacity + 0.5f);
            }
    }

    void save(const char* name) const {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = png_uint_32(width);
        image.height = png_uint_32(height);
        image.format = PNG_FORMAT_RGB;
        if (!png_image_write_to_file(&image, name, 0, pixels.data(), 0, nullptr))
            throw std::runtime_error(std::string(name) + ": " + image.message);
    }

    const int width;
    const int height;

private:
    std::vector<uint8_t> pixels;
};

// The clips of a drawing, stepped and pushed together.
class Clips {
public:
    Clips(Core& core, const Drawing& drawing) : stack(ssc_clip_stack_new(samples)) {
        tables.reserve(drawing.clips.size());
        for (const Clip& clip : drawing.clips) {
            if (clip.box) {
                clips.push_back(ssc_box_clip_new(*clip.box, samples, 0, clip.outside));
                continue;
            }
            tables.push_back(ssc_cull_edges(*clip.path, 0));
            ssc_path_shape shape;
            shape.edges = &tables.back();
            shape.flatness = drawing.flatness;
            clips.push_back(ssc_path_clip_new(core, shape, samples, clip.outside));
        }
    }

    void begin_row() {
        for (const auto& clip : clips) {
            ssc_clip_next(*clip);
            ssc_clip_stack_push(*stack, *clip);
        }
    }
    void end_row() {
        for (size_t i = 0; i < clips.size(); i++)
            ssc_clip_stack_pop(*stack);
    }
    const ssc_clip_stack* used() const { return clips.empty() ? nullptr : stack.get(); }

private:
    ssc_clip_stack_ptr stack;
    std::vector<ssc_clip_ptr> clips;
    std::vector<ssc_edge_table> tables;
};

void draw_runs(Picture& picture, const Drawing& drawing, int row, int list, ssc_runs runs) {
    if (runs.empty())
        return;
    std::printf("row %d", row);
    if (list > 0)
        std::printf(" layer %d", list);
    for (const ssc_run& run : runs) {
        std::printf("  %d+%d", run.x, run.count);
        if (drawing.smooth)
            std::printf(":%g", run.coverage);
        else if (run.level != 1)
            std::printf(":%d", run.level);
        // Layers of winding darken each other.
        const float opacity =
            drawing.style->draw_style == rip_draw_style::winding_counting ? 0.4f : 1;
        for (int level = drawing.smooth ? 1 : run.level; level > 0; level--)
            picture.paint(run.x, row, run.count, drawing.colour,
                          opacity * (drawing.smooth ? run.coverage : 1));
    }
    std::printf("\n");
}

void draw_path(Core& core, Picture& picture, const Drawing& drawing) {
    Clips clips(core, drawing);
    const bool stroked = drawing.style->draw_style == rip_draw_style::stroked;
    const double extent = stroked ? ssc_stroke_extent(drawing.style.get()) : 0;
    const auto edges = ssc_cull_edges(*drawing.path, float(extent));
    ssc_path_shape shape;
    shape.edges = &edges;
    shape.draw_style = drawing.style->draw_style;
    shape.stroke = drawing.style.get();
    shape.flatness = drawing.flatness;
    shape.clips = clips.used();

    ssc_aa_path_scanner_ptr smooth;
    ssc_path_scanner_ptr sampled;
    if (drawing.smooth)
        smooth = ssc_aa_path_scanner_new(core, shape, {0, picture.width, picture.height});
    else
        sampled = ssc_path_scanner_new(core, shape);
    if (!smooth && !sampled)
        throw std::runtime_error("the stroke's matrix cannot be inverted");
    for (int row = 0; row < picture.height; row++) {
        clips.begin_row();
        if (smooth)
            for (int list = 0, lists = ssc_path_scanner_next(*smooth); list < lists; list++)
                draw_runs(picture, drawing, row, list, ssc_row_runs(*smooth, list));
        else
            draw_runs(picture, drawing, row, 0, ssc_scanner_first_runs(*sampled));
        clips.end_row();
    }
}

void draw_raster(Core& core, Picture& picture, const Drawing& drawing) {
    const rip_stroke_style& style = *drawing.style;
    const bool stroked = style.draw_style == rip_draw_style::stroked;
    const rip_stroke_style* stroke = stroked ? &style : nullptr;
    const auto raster =
        drawing.alpha_map
            ? ssc_path_alphamap(core, *drawing.path, style.draw_style, stroke, drawing.flatness)
            : ssc_path_bitmap(core, *drawing.path, style.draw_style, stroke,
                              ssc_dropout(*drawing.bitmap_mode), drawing.flatness, 0);
    if (!raster)
        throw std::runtime_error("the stroke's matrix cannot be inverted");
    const size_t row_bytes =
        drawing.alpha_map ? size_t(raster->width) : (size_t(raster->width) + 7) / 8;
    for (int y = 0; y < raster->height; y++) {
        const int row = y - raster->y_offset;
        for (int x = 0; x < raster->width; x++) {
            const uint8_t* bytes = &raster->data[size_t(y) * row_bytes];
            const int value =
                drawing.alpha_map ? bytes[x] : (bytes[x / 8] << (x & 7) & 128 ? 255 : 0);
            std::putchar(" .:-=+*%#@"[value * 9 / 255]);
            if (0 <= row && row < picture.height)
                picture.paint(x - raster->x_offset, row, 1, drawing.colour, float(value) / 255);
        }
        std::putchar('\n');
    }
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2 || count > 3) {
        std::fputs("usage: show_paths DESCRIPTION [PICTURE.png]\n", stderr);
        return 2;
    }
    try {
        std::ifstream input(arguments[1]);
        if (!input)
            throw std::runtime_error(std::string("cannot open ") + arguments[1]);
        const Description description = read_description(input);
        Core core;
        Picture picture(description.width, description.height);
        for (const Drawing& drawing : description.drawings) {
            std::printf("%s\n", drawing.text.c_str());
            if (drawing.bitmap_mode || drawing.alpha_map)
                draw_raster(core, picture, drawing);
            else
                draw_path(core, picture, drawing);
        }
        if (count == 3)
            picture.save(arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "paths: %s\n", error.what());
        return 1;
    }
}
