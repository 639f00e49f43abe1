// Edge blends row by row: colour and opacity change from the outline of a shape to a line inside.
#pragma once

#include "rxapi11/eb/mesh.h"
#include "rxapi11/ssc/scanner.h"
#include "rxapi11/sweb/shade.h"

struct eb_blend {
    bool colour; // which of the two changes; the other one's bytes are not used
    bool opacity;
    std::array<uint8_t, 4> outline; // three colour channels and the opacity
    std::array<uint8_t, 4> inside;
};

// What a rasteriser needs to know of its place on the device.
struct eb_place {
    int32_t first_column, first_row, width, height;
    float flatness;
    float resolution; // pixels a millimetre
    const ssc_clip_stack* clips = nullptr;
};

class eb_rasteriser : public PoolObject {
public:
    eb_rasteriser(Core& core, const rip_path& path, const eb_blend& blend, const eb_place& place);

    struct Row {
        img_buffer pixels; // from the first column on; what does not change is 0
        ssc_runs runs;     // that the shape covers; valid until the next row
    };
    Row next_scanline();

private:
    void activate(const eb_triangle& triangle);
    static constexpr double one_level = 128; // in which triangles count a step of a byte
    double difference(size_t channel) const {
        return (blend.inside[channel] - blend.outline[channel]) * one_level;
    }
    sweb_values levels(double part) const;
    sweb_values change(double part) const;

    const eb_blend blend;
    const int32_t first_column;
    const int32_t end_row;
    const eb_mesh mesh;
    size_t next = 0; // triangle that has not been reached
    sweb_shade shade;

    ssc_edge_table region;
    ssc_path_scanner_ptr scanner;
};
