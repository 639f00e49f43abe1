#include "albumist/screen/pixel_formats.h"

#include <algorithm>
#include <cstring>

#include "albumist/screen/palette.h"
#include "albumist/screen/vwd_int.h"

// ---- Reading surfaces

namespace {

uint32_t Pack(const int32_t values[4]) {
    constexpr int32_t half = 1 << (vwd_ramp_bits - 1);
    const auto byte = [](int32_t value) { return static_cast<uint32_t>(value >> vwd_ramp_bits); };
    return byte(values[3] + half) << 24 | byte(values[2]) << 16 | byte(values[1]) << 8 |
           byte(values[0]);
}

void Step(int32_t& value, int32_t by) {
    value = static_cast<int32_t>(static_cast<uint32_t>(value) + static_cast<uint32_t>(by));
}

// The run starts at the first pixel.
void Render(const vwd_any_run& run, int count, uint32_t* pixels) {
    switch (run.run.kind) {
    case VWD_RUN_FLAT:
        std::fill_n(pixels, count, run.flat.pixel);
        break;
    case VWD_RUN_LINEAR: {
        vwd_linear_run ramp = run.linear;
        for (int x = 0; x < count; ++x) {
            pixels[x] = Pack(ramp.values);
            for (int i = 0; i < 4; ++i)
                Step(ramp.values[i], ramp.increments[i]);
        }
        break;
    }
    case VWD_RUN_QUADRATIC: {
        vwd_quadratic_run ramp = run.quadratic;
        for (int x = 0; x < count; ++x) {
            pixels[x] = Pack(ramp.values);
            for (int i = 0; i < 4; ++i)
                Step(ramp.values[i], ramp.firsts[i]);
            for (int i = 0; i < 3; ++i)
                Step(ramp.firsts[i], ramp.seconds[i]);
        }
        break;
    }
    case VWD_RUN_PIXELS:
        std::memcpy(pixels, run.pixels.pixels, static_cast<size_t>(count) * sizeof *pixels);
        break;
    case VWD_RUN_EMPTY:
    case VWD_RUN_END:
        std::fill_n(pixels, count, 0u);
        break;
    }
}

// A part of a row, run by run.
class RowReader {
public:
    RowReader(const vwd_command_surface& surface, int x, int y)
        : run_(surface.has_row(y) ? &surface.row(y) : nullptr), x_(x) {}

    void Read(int count, uint32_t* pixels) {
        const int x1 = x_ + count;
        while (x_ < x1 && run_) {
            while (run_->next && run_->next->x <= x_)
                run_ = run_->next;
            const int end = run_->next ? std::min<int>(run_->next->x, x1) : x1;
            Render(run_->kind == VWD_RUN_END ? vwd_any_run() : vwd_run_advance(*run_, x_), end - x_,
                   pixels);
            pixels += end - x_;
            x_ = end;
        }
        std::fill_n(pixels, x1 - x_, 0u);
        x_ = x1;
    }

private:
    const vwd_run* run_;
    int x_;
};

} // namespace

void vwd_get_surface_pixels(const vwd_surface* surface, int x, int y, int count, uint32_t* pixels) {
    switch (surface->kind) {
    case VWD_SURFACE_IMAGE:
        std::memcpy(pixels, vwd_as_image(*surface).at(x, y),
                    static_cast<size_t>(count) * sizeof *pixels);
        break;
    case VWD_SURFACE_PAINT:
        std::fill_n(pixels, count, vwd_premultiply_paint(vwd_as_paint(*surface)));
        break;
    case VWD_SURFACE_COMMANDS:
        RowReader(vwd_as_commands(*surface), x, y).Read(count, pixels);
        break;
    }
}

// ---- Formats. Each says how a colour 0xAARRGGBB is stored.

namespace {

struct PaletteFormat {
    static constexpr int size = 1;
    static void Store(uint8_t* out, uint32_t colour, int x, int y) {
        const uint32_t threshold = vwd_dither_matrix[y & 31][x & 31];
        const auto level = [threshold](uint32_t byte, uint32_t highest) {
            const uint32_t t = byte * highest + threshold;
            return static_cast<int>((t + (t >> 8)) >> 8);
        };
        *out = static_cast<uint8_t>(
            vwd_palette_index(level(colour >> 16 & 0xFF, vwd_palette_red_levels - 1),
                              level(colour >> 8 & 0xFF, PFC_NUM_GREEN_LEVELS - 1),
                              level(colour & 0xFF, PFC_NUM_BLUE_LEVELS - 1)));
    }
};

template <int green_bits>
struct ShortFormat {
    static constexpr int size = 2;
    static void Store(uint8_t* out, uint32_t colour, int, int) {
        const uint32_t red = colour >> 19 & 0x1F;
        const uint32_t green = (colour >> 8 & 0xFF) >> (8 - green_bits);
        const uint32_t blue = colour >> 3 & 0x1F;
        const auto value = static_cast<uint16_t>(red << (5 + green_bits) | green << 5 | blue);
        std::memcpy(out, &value, sizeof value);
    }
};

struct RedFirstFormat {
    static constexpr int size = 3;
    static void Store(uint8_t* out, uint32_t colour, int, int) {
        out[0] = static_cast<uint8_t>(colour >> 16);
        out[1] = static_cast<uint8_t>(colour >> 8);
        out[2] = static_cast<uint8_t>(colour);
    }
};

struct BlueFirstFormat {
    static constexpr int size = 3;
    static void Store(uint8_t* out, uint32_t colour, int, int) {
        out[0] = static_cast<uint8_t>(colour);
        out[1] = static_cast<uint8_t>(colour >> 8);
        out[2] = static_cast<uint8_t>(colour >> 16);
    }
};

struct SwappedFormat {
    static constexpr int size = 4;
    static void Store(uint8_t* out, uint32_t colour, int, int) {
        const uint32_t value =
            (colour & 0xFF00FF00) | (colour >> 16 & 0xFF) | (colour & 0xFF) << 16;
        std::memcpy(out, &value, sizeof value);
    }
};

struct NativeFormat {
    static constexpr int size = 4;
};

template <typename Format>
void StoreRow(uint8_t* out, const uint32_t* pixels, int count, int x, int y) {
    if constexpr (std::is_same_v<Format, NativeFormat>)
        std::memcpy(out, pixels, static_cast<size_t>(count) * Format::size);
    else
        for (int i = 0; i < count; ++i)
            Format::Store(out + i * Format::size, pixels[i], x + i, y);
}

// Calls the action with the memory of each row: (first byte, x, y, pixel count).
template <typename Format, typename Action>
void ForRows(int rect_count, const vwd_rect* rects, int origin_x, int origin_y, void* target,
             Action action) {
    const auto& memory = *static_cast<const vwd_pixel_target*>(target);
    for (int i = 0; i < rect_count; ++i) {
        const vwd_rect& rect = rects[i];
        for (int y = rect.y0; y < rect.y1; ++y)
            action(memory.pixels + (y - origin_y) * memory.stride +
                       ptrdiff_t{rect.x0 - origin_x} * Format::size,
                   rect.x0, y, rect.x1 - rect.x0);
    }
}

template <typename Format>
void Copy(const vwd_surface* surface, int rect_count, const vwd_rect* rects, int origin_x,
          int origin_y, void* target) {
    const vwd_image_surface& image = vwd_as_image(*surface);
    ForRows<Format>(rect_count, rects, origin_x, origin_y, target,
                    [&](uint8_t* out, int x, int y, int count) {
                        StoreRow<Format>(out, image.at(x, y), count, x, y);
                    });
}

template <typename Format>
void Fill(uint32_t colour, int rect_count, const vwd_rect* rects, int origin_x, int origin_y,
          void* target) {
    ForRows<Format>(rect_count, rects, origin_x, origin_y, target,
                    [&](uint8_t* out, int x, int y, int count) {
                        if constexpr (std::is_same_v<Format, NativeFormat>)
                            std::fill_n(reinterpret_cast<uint32_t*>(out), count, colour);
                        else
                            for (int i = 0; i < count; ++i)
                                Format::Store(out + i * Format::size, colour, x + i, y);
                    });
}

template <typename Format>
void Commands(const vwd_surface* surface, int rect_count, const vwd_rect* rects, int origin_x,
              int origin_y, void* target) {
    const vwd_command_surface& commands = vwd_as_commands(*surface);
    ForRows<Format>(
        rect_count, rects, origin_x, origin_y, target, [&](uint8_t* out, int x, int y, int count) {
            RowReader reader(commands, x, y);
            if constexpr (std::is_same_v<Format, NativeFormat>) {
                reader.Read(count, reinterpret_cast<uint32_t*>(out));
            } else {
                uint32_t pixels[256];
                for (int done = 0; done < count;) {
                    const int part = std::min<int>(std::size(pixels), count - done);
                    reader.Read(part, pixels);
                    StoreRow<Format>(out + done * Format::size, pixels, part, x + done, y);
                    done += part;
                }
            }
        });
}

template <typename Format>
constexpr vwd_pixel_functions functions_of = {Copy<Format>, Fill<Format>, Commands<Format>};

} // namespace

std::array<vwd_pixel_functions, vwd_pixel_format_count> vwd_memory_pixel_functions() {
    return {
        vwd_pixel_functions(),        functions_of<PaletteFormat>,  functions_of<ShortFormat<6>>,
        functions_of<ShortFormat<5>>, functions_of<RedFirstFormat>, functions_of<BlueFirstFormat>,
        functions_of<SwappedFormat>,  functions_of<NativeFormat>,   vwd_pixel_functions()};
}

const vwd_pixel_functions& vwd_get_pixel_functions(vwd_context& context, int format) {
    return context.pixel_functions[static_cast<size_t>(format)];
}

void vwd_put_surface(const vwd_pixel_functions& functions, vwd_surface& surface,
                     const vwd_area& area, int origin_x, int origin_y, void* target) {
    std::vector<vwd_rect> rects;
    if (!vwd_area_get_rects(area, rects) || rects.empty())
        return;
    const vwd_surface_guard guard(surface, false, vwd_area_get_bounds(area));
    const int count = static_cast<int>(rects.size());
    switch (surface.kind) {
    case VWD_SURFACE_IMAGE:
        functions.copy(&surface, count, rects.data(), origin_x, origin_y, target);
        break;
    case VWD_SURFACE_PAINT:
        functions.fill(vwd_premultiply_paint(vwd_as_paint(surface)), count, rects.data(), origin_x,
                       origin_y, target);
        break;
    case VWD_SURFACE_COMMANDS:
        functions.commands(&surface, count, rects.data(), origin_x, origin_y, target);
        break;
    }
}
