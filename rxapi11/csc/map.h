// Colour maps: conversions from one colour space to another.
//
// A map takes 1 to 8 input channels to 1 to 8 output channels. It is finished once and not changed
// afterwards. Single colours go through `csc_convert_color` in floating point, pixels through
// `csc_convert_8bit_runs`, which compiles the map on first use.
//
// Standard spaces have numbers from 1: XYZ, Lab, RX_Lab, sRGB, RGB, RGB_linear, RGB_709,
// RGB_709_22, RGB_709_18, RGB_709_14, RGB_NIF, RGB_Adobe, YC1C2, YCbCr, CMY, mono, mono_YCbCr,
// mono_YC1C2, mono_NIF, BGRA, CMYK_image_setter. Number 0 stands for none.
#pragma once

#include "rxapi11/general/counted.h"

#include <cstdint>
#include <span>
#include <string_view>

struct Core;

struct csc_range {
    float min, max;
};

enum csc_space : int32_t {
    csc_none = 0,
    csc_xyz = 1,
    csc_lab = 2,
    csc_srgb = 4,
    csc_rgb = 5,
    csc_mono = 16,
    csc_bgra = 20,
    csc_cmyk_image_setter = 21,
};

struct csc_map; // its inside belongs to rxapi11/csc

void csc_ref_map(const csc_map* map);
void csc_unref_map(const csc_map* map);

// csc_map is counted like everything else, but only rxapi11/csc sees that.
template <>
class Ref<csc_map> {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(csc_map* map) : map(map) { take(); }
    Ref(const Ref& other) : map(other.map) { take(); }
    Ref(Ref&& other) noexcept : map(std::exchange(other.map, nullptr)) {}
    ~Ref() {
        if (map)
            csc_unref_map(map);
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(map, other.map);
        return *this;
    }
    csc_map* get() const { return map; }
    csc_map* operator->() const { return map; }
    csc_map& operator*() const { return *map; }
    explicit operator bool() const { return map != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.map == b.map; }
    csc_map* release() { return std::exchange(map, nullptr); }
    static Ref adopt(csc_map* map) {
        Ref ref;
        ref.map = map;
        return ref;
    }

private:
    void take() {
        if (map)
            csc_ref_map(map);
    }
    csc_map* map = nullptr;
};

// What can be asked of any map.
int csc_map_input_count(const csc_map& map);
int csc_map_output_count(const csc_map& map);
int csc_map_input_space(const csc_map& map); // 0 when it is no standard space
int csc_map_output_space(const csc_map& map);
std::string_view csc_map_input_name(const csc_map& map);
std::string_view csc_map_output_name(const csc_map& map);
std::span<const csc_range> csc_map_input_ranges(const csc_map& map);
std::span<const csc_range> csc_map_output_ranges(const csc_map& map);
bool csc_map_is_identity(const csc_map& map);
uint32_t csc_used_inputs_mask(const csc_map& map);  // bit i: input i matters
uint32_t csc_used_outputs_mask(const csc_map& map); // bit j: output j depends on an input
bool csc_color_from_input4(const csc_map& map);     // the colour depends on the fourth input
bool csc_output4_from_color(const csc_map& map);    // the fourth output depends on the colour

bool csc_convert_color(Core& core, csc_map& map, const float* input, float* output);

// Makes the map ready for pixels, which the first conversion does otherwise. A client's function is
// called for all its samples here, so this is where it fails.
bool csc_prepare_map(Core& core, csc_map& map);

// Converts `count` pixels. There is one byte pointer for each channel; from pixel to pixel they
// advance by the given steps, so planes and interleaved pixels both work, also in place.
bool csc_convert_8bit_runs(Core& core, csc_map& map, int32_t count, const uint8_t* const* inputs,
                           uint8_t* const* outputs, int32_t input_step, int32_t output_step);

// The standard spaces.
int csc_standard_space_index(std::string_view name); // 0 when no space has the name
std::string_view csc_standard_space_name(int space);
std::span<const float, 3> csc_standard_space_black(int space);
std::span<const float, 3> csc_standard_space_white(int space);
std::span<const csc_range, 3> csc_standard_space_ranges(int space);

// Making maps. Failures are an empty reference with an error pending.
Ref<csc_map> csc_load_map(Core& core, std::string_view file);
Ref<csc_map> csc_standard_map(Core& core, int from, int to);
Ref<csc_map> csc_concat_maps(Core& core, csc_map& first, csc_map& second);

// The colours in which pages are rendered, and how they reach the device.
bool csc_set_render_color_space(Core& core, const char* name, Ref<csc_map> input,
                                Ref<csc_map> output);
int csc_render_space_index(Core& core);
bool csc_set_device_color_map(Core& core, int space, Ref<csc_map> map);
Ref<csc_map> csc_map_to_render_space(Core& core, int space, csc_map* map);
Ref<csc_map> csc_map_from_render_space(Core& core, int space, csc_map* map);
Ref<csc_map> csc_render_to_device_map(Core& core);
// The map that a page still needs on its way to the device (none when it needs none), and whether
// the page counts as converted.
bool csc_get_device_map(Core& core, Ref<csc_map>& map, bool& applies, bool want_map);
void csc_flush_caches(Core& core);
