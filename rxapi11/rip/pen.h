// The path that a client or a script is drawing: its edges and the current point.
//
// Coordinates are the page's own and go through the current matrix at once, so the current point is
// a place on the device. A move only says where the next edge begins. Functions answer false with
// error 1202009 when they need a current point and there is none.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/matrix.h"
#include "rxapi11/general/path.h"

struct rip_pen {
    rip_path_builder builder;
    rip_double_point point{}; // on the device
    bool has_point = false;
    bool edge_started = false;
};

// The pen of the core. Scripts put another in its place while they draw a subpage.
rip_pen& rip_current_pen(Core& core);

// `relative` measures from the current point; in a curve all three points are measured from there.
bool rip_move(Core& core, double x, double y, bool relative = false);
bool rip_line(Core& core, double x, double y, bool relative = false);
struct rip_curve_points {
    rip_double_point control1, control2, end;
};
bool rip_curve(Core& core, const rip_curve_points& points, bool relative = false);

// A circular arc from one angle on to the other, in radians. The other direction runs through
// falling angles. A line leads to its start from a current point elsewhere.
struct rip_arc {
    double x, y, radius, start, end;
    bool falling = false;
};
void rip_draw_arc(Core& core, const rip_arc& arc);
// A closed rectangle from the current point; there is no current point afterwards.
bool rip_rect(Core& core, double width, double height);

// Ends the edge; there is no current point afterwards. False when there was none, with no error.
bool rip_end_edge(Core& core, bool open);
// All edges since the last path; one that was not ended stays open.
Ref<const rip_path> rip_take_path(Core& core);
