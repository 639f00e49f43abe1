// Strokes: a line drawn with a pen becomes closed outlines around all that the pen touches, which
// are then filled.
//
// The outlines are built in the pen's own space, where the pen is a circle, and mapped to the
// device at the end. Both kinds of path scanners take them from here.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/stroke.h"
#include "rxapi11/ssc/flatten.h"

#include <optional>
#include <span>

// Receives outlines in device space; they end where they begin.
struct ssc_outline_sink {
    virtual void outline(std::span<const rip_point> points) = 0;

protected:
    ~ssc_outline_sink() = default;
};

// What a stroke style means for the scanner that draws it.
struct ssc_stroke_params {
    const rip_stroke_style* style;
    rip_linear matrix;  // pen to device
    rip_linear inverse; // device to pen
    double tolerance;   // between a curve and the lines drawn for it, in the pen's space
    double half_width;
    int32_t arc_steps; // points of half a circle, an even number
    double arc_sin;    // of one step
    double arc_cos;
    bool miter_beyond_right_angle; // the limit bevels corners sharper than some acute angle
    double miter_test;             // squared cosine of the sharpest corner that is mitred
    double curve_ratio;            // turns with a smaller squared tangent need no join
    // In the pen's space: lines that run outside paint nothing that can be seen.
    std::optional<rip_box> reach = std::nullopt;
    // Asked at each dash whether to stop: under a wide pen there may be a million.
    Core* core = nullptr;
};

bool ssc_can_stroke(const rip_linear& matrix);
ssc_stroke_params ssc_stroke_setup(const rip_stroke_style& style, double flatness);
// Tells the pen which pixels are painted.
void ssc_limit_stroke(ssc_stroke_params& pen, const rip_box& painted);

// Points on their way to outlines. The memory serves one sub-path after the other.
struct ssc_stroke_work {
    // A line of points, and how many of them belong to each segment of the path: between segments
    // are joins, within a curve there are none. The last point belongs to no segment.
    struct Line {
        ssc_points points;
        pool_vector<int32_t> runs;
        // False where each curve is known to be wider than the pen.
        bool may_turn_back = true;
    };
    Line line;
    Line dash;
    ssc_points left;
    ssc_points right;
};

// Hands the outlines of one sub-path's stroke to the sink.
void ssc_stroke_edge(const rip_edge& edge, const ssc_stroke_params& pen, rip_point offset,
                     ssc_stroke_work& work, ssc_outline_sink& sink);

// Steps of stroking: one outline for an open line, two for a closed one.
void ssc_stroke_outline(ssc_stroke_work::Line& line, const ssc_stroke_params& pen, bool open,
                        ssc_stroke_work& work, ssc_outline_sink& sink);
// Whether the pen is wider than a curve of the line, whose inner side would then run backwards.
bool ssc_turns_back(const ssc_stroke_work::Line& line, const ssc_stroke_params& pen);
// Cuts work.line into dashes and strokes each. False when the style has no usable pattern.
bool ssc_dash_polyline(const ssc_stroke_params& pen, ssc_stroke_work& work, ssc_outline_sink& sink);
