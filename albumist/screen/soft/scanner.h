// Turns polygons into rows of pixels, from the top down. A row is sampled along one line through
// the middle of its pixels, or along three lines with exact widths for smooth edges.
#pragma once

#include <optional>

#include "albumist/screen/soft/outline.h"

struct vwd_coverage_span {
    int x = 0;
    int length = 0;
    double coverage = 1; // Of each pixel.
};

class vwd_scanner {
public:
    vwd_scanner(std::span<const vwd_polygon> polygons, bool even_odd, bool antialias);

    // Everything that the polygons can touch. Its numbers are safe even where theirs are not.
    const vwd_rect& box() const { return box_; }
    // The pixels of an upright rectangle that fills each of them wholly.
    std::optional<vwd_rect> Block() const;

    // The spans of a row from x0 to x1. Rows are asked for in order.
    std::span<const vwd_coverage_span> Row(int y, int x0, int x1);

private:
    struct Edge {
        int first; // Of the lines of samples that it crosses,
        int last;  // without this one.
        double x;  // Where it begins.
        double y;
        double slope;
        int winding;
    };
    struct Active {
        const Edge* edge;
        double x;
    };
    // Where the picture begins (1) or ends (-1) on one of the lines.
    struct Toggle {
        double x;
        int step;
    };

    void AddEdges(const vwd_polygon& polygon);
    void SampleLine(int line, int y);
    void AddToggles();
    void AddSolidSpans();
    void AddCoverage();
    void Cover(double x0, double x1, double coverage);
    void EndPixel();
    void AddSpan(int x, int length, double coverage);

    bool even_odd_;
    int lines_; // Of samples in a row.
    vwd_rect box_;
    std::vector<Edge> edges_;
    size_t next_edge_ = 0;
    std::vector<Active> active_;
    std::vector<Toggle> toggles_;
    std::vector<vwd_coverage_span> spans_;
    int pixel_ = 0; // That is covered in part so far,
    double part_ = 0;
};
