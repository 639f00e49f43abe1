// Every outline is a shape of edges, and an edge is a chain of cubic curves: from a vertex's anchor
// by its out-handle and the next vertex's in-handle to that vertex's anchor.
//
// In an oriented shape the material lies right of every edge (y upwards): boundaries run with the
// clock and holes against it.
#pragma once

#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "albumist/LustraEffects/Lfx/geometry/box.h"

struct LFX_Vertex {
    LFX_Point in;
    LFX_Point anchor;
    LFX_Point out;

    bool operator==(const LFX_Vertex&) const = default;
};

struct LFX_Edge_s {
    int line_key = 0;  // The line of a text.
    int glyph_key = 0; // The letter of a text.
    bool open = false;
    std::vector<LFX_Vertex> vertices = {};

    bool operator==(const LFX_Edge_s&) const = default;
    void AppendVertex(const LFX_Vertex& vertex) { vertices.push_back(vertex); }
    // An open edge has none from its end back to its start, unless it is a single point.
    size_t GetCurveCount() const { return vertices.size() - (open && vertices.size() > 1); }
    // The vertex after the last is the first.
    const LFX_Vertex& Next(size_t index) const { return vertices[(index + 1) % vertices.size()]; }
    void Reverse();
    bool IsPositive() const; // Whether the anchors run against the clock.
    LFX_Bounds GetBounds() const;
};

enum class LFX_Alignment { none, left, centre, right };

// For points as rows (x, y, 1), multiplied from the left.
using LFX_Matrix = std::array<std::array<double, 3>, 3>;

class LFX_EdgeShape {
public:
    static constexpr int all_lines = -1;

    LFX_EdgeShape() = default;
    // The edges in the unit square, merged and oriented. The box gets their bounds as they came.
    explicit LFX_EdgeShape(std::span<const LFX_Edge_s> edges, LFX_Box* box = nullptr);
    // A plain copy keeps the scale; these two leave it behind.
    static LFX_EdgeShape CopyFrom(const LFX_EdgeShape& other);
    void Assign(const LFX_EdgeShape& other);

    void AddEdge(LFX_Edge_s edge) { edges_.push_back(std::move(edge)); }
    void ClearEdges();
    const std::vector<LFX_Edge_s>& edges() const { return edges_; }
    int GetEdgeCount() const { return static_cast<int>(edges_.size()); }
    const LFX_Edge_s& GetEdge(int index) const { return edges_[index]; }

    // As last measured, handles included. Normalising leaves them as they were before.
    double width() const { return width_; }
    double height() const { return height_; }
    // The longer side before the shape was normalised.
    double scale() const { return scale_; }
    void SetHeight(double height) { height_ = height; }
    void SetScale(double scale) { scale_ = scale; }
    bool UpdateSize();

    LFX_Bounds GetBounds(int line_key = all_lines) const;
    // The part of the height that one line of a text takes. Effects measure by that, so that many
    // lines look like one.
    double line_share() const { return line_share_; }
    void SetLineShare(double share) { line_share_ = share; }
    void GetBox(LFX_Box& box) const;
    LFX_Point GetCentroid() const;
    int GetGlyphCount() const;
    // Half the side of the square that each letter has for itself, as a part of the width.
    double GetAverageGlyphSize() const;

    // Replaces each anchor and handle by what the function makes of it.
    template <class Function>
    void MapPoints(Function map, int line_key = all_lines) {
        for (LFX_Edge_s& edge : edges_)
            if (line_key == all_lines || edge.line_key == line_key)
                for (LFX_Vertex& vertex : edge.vertices)
                    vertex = {map(vertex.in), map(vertex.anchor), map(vertex.out)};
    }
    void Translate(double dx, double dy, int line_key = all_lines);
    void Scale(double sx, double sy);
    void ApplyAspect(double aspect); // Never enlarges.
    void Transform(const LFX_Matrix& matrix);
    // Brings every coordinate within ±limit; one that is no number becomes 0.
    void Confine(double limit);
    void Normalise();

    void BuildFromEdges(std::span<const LFX_Edge_s> edges, LFX_Box* box);
    // Where an edge ends on its own start, the two vertices become one, and it is closed.
    void MergeClosingVertices();
    // Edges of one letter or figure that cross each other keep their directions.
    void Orient();
    void ReverseAllEdges();
    void AlignLines(LFX_Alignment alignment, double line_spacing);
    // Adds the edges of every element named "LFX:..." in a file of script structures.
    bool ReadShapeText(std::string_view path);

private:
    std::vector<LFX_Edge_s> edges_;
    double width_ = 0;
    double height_ = 0;
    double scale_ = 1;
    double line_share_ = 1;
};

// What an aspect ratio makes of a point: y shrinks when it is above 1, x when it is below.
inline LFX_Point LFX_WithAspect(LFX_Point p, double aspect) {
    return aspect >= 1 ? LFX_Point{p.x, p.y / aspect} : LFX_Point{p.x * aspect, p.y};
}
