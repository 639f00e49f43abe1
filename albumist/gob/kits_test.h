// Short ways to describe artwork in tests. They are script functions that make the structures which
// a kit would spell out.
#pragma once

constexpr const char* kit_makers = R"(
static red = [array 53.0, 70.0, 50.0, 100.0], green = [array 70.0, -50.0, 45.0, 100.0];
static blue = [array 40.0, 20.0, -65.0, 100.0], black = [array 0.0, 0.0, 0.0, 100.0];
static white = [array 100.0, 0.0, 0.0, 100.0];
static doc = [struct fname = "C:\\art\\old.kit"];

static fix_moved_path(written_at, now_at, name) { return name; }

static with(structure, more) { return structure + more; }
static faded(colour, percent) { return array(colour[0], colour[1], colour[2], float(percent)); }
static at(x, y) { return struct("mx", float(x), "my", float(y)); }
static matrix(a, b, c, d, x, y) {
    return struct("a", float(a), "b", float(b), "c", float(c), "d", float(d), "tx", float(x),
                  "ty", float(y));
}
static edge(x0, y0, x1, y1) {
    return struct("points", array(at(x0, y0), at(x1, y0), at(x1, y1), at(x0, y1)));
}
static ring(x, y, r) {
    auto points, i, c, s, k;
    points = array();
    for (i = 0; i < 4; ++i) {
        c = r * cos(i * 1.5707963);
        s = r * sin(i * 1.5707963);
        k = 0.5523;
        push(points, at(x + c, y + s) + struct("ix", x + c + k * s, "iy", y + s - k * c,
                                               "ox", x + c - k * s, "oy", y + s + k * c));
    }
    return struct("points", points);
}
static shape(edges, paint) { return struct("what", "shape", "edges", edges) + paint; }
static box(x0, y0, x1, y1, paint) { return shape(array(edge(x0, y0, x1, y1)), paint); }
static bare = [struct];
static flat(colour) { return struct("fill", "flat", "flabo", colour); }
static pen(kind, colours, width) {
    return struct("stroke", kind, "slabo", colours, "swidth", float(width), "scap", "butt",
                  "sjoin", "round");
}
static tiled(tile) { return struct("fill", "pattern", "fill_ptn", struct("gobs", array(tile))); }
static group(op, gobs) { return struct("what", "group", "op", op, "gobs", gobs); }
static filter(child, how) { return struct("what", "coladj", "gobs", array(child)) + how; }
static blur(kind, radius, angle) {
    return struct("type", "blur", "blur_type", kind, "radius", float(radius), "angle", angle);
}
static marked(node, settings) { return node + struct("ab_art", settings); }
static artwork(type, gobs, more) {
    return marked(group("over", gobs), struct("complete", 1, "type", type) + more);
}

static read(structure) { return og_CreateGobFromICIStruct(structure, doc, "C:\\new\\a.kit"); }
static prepared(structure) {
    auto gob;
    gob = read(structure);
    oag_PrepareArtworkForUse(gob);
    return gob;
}

/* A mat 10 wide round a photo of 120 x 80, with a shadow beyond its bounds and a square ornament
   in the upper left corner. */
static mat_frame() {
    return artwork("photo frame", array(
        box(-8, -14, 134, 88, flat(faded(black, 30))),
        marked(box(-10, -10, 130, 90, flat(red)), [struct bounding_box = 1]),
        marked(box(0, 0, 120, 80, bare), [struct image_type = "user photo"]),
        marked(box(-8, 82, -2, 88, flat(green)), [struct hmap = "left/bottom", vmap = "right/top",
               map_restrict = "aspect shrink", recolouring = "exclude", hotspot = 1])),
        [struct hmap = "outer", vmap = "outer", recolourable_overall = 1,
                recolour_base_Lab = [array 53.0, 70.0, 50.0],
                recolour_recommended = [array [struct L = 1.0, a = 2.0, b = 3.0]]]);
}
)";
