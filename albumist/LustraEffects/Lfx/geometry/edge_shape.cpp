#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"

namespace {

// Differences and squares of such coordinates are still numbers.
constexpr double largest_source_coordinate = 1e100;

// Of the polygon through all anchors and handles; the origin when that has no area.
LFX_Point CentroidOf(const LFX_Edge_s& edge) {
    if (edge.vertices.empty())
        return {};
    LFX_Point previous = edge.vertices.back().out;
    LFX_Vector moment;
    double weight = 0;
    for (const LFX_Vertex& vertex : edge.vertices)
        for (const LFX_Point point : {vertex.in, vertex.anchor, vertex.out}) {
            const double cross = point.Cross(previous);
            moment = moment + (point + previous) * cross;
            weight += cross;
            previous = point;
        }
    return weight == 0 ? LFX_Point{} : moment / (3 * weight);
}

} // namespace

void LFX_Edge_s::Reverse() {
    std::ranges::reverse(vertices);
    for (LFX_Vertex& vertex : vertices)
        std::swap(vertex.in, vertex.out);
}

bool LFX_Edge_s::IsPositive() const {
    double area = 0;
    for (size_t i = 0; i < vertices.size(); i++)
        area += vertices[i].anchor.Cross(Next(i).anchor);
    return area > 0;
}

LFX_Bounds LFX_Edge_s::GetBounds() const {
    LFX_Bounds bounds;
    for (const LFX_Vertex& vertex : vertices)
        for (const LFX_Point point : {vertex.in, vertex.anchor, vertex.out})
            bounds.Widen(point);
    return bounds;
}

LFX_EdgeShape::LFX_EdgeShape(std::span<const LFX_Edge_s> edges, LFX_Box* box) {
    BuildFromEdges(edges, box);
    MergeClosingVertices();
    Orient();
}

LFX_EdgeShape LFX_EdgeShape::CopyFrom(const LFX_EdgeShape& other) {
    LFX_EdgeShape copy;
    copy.Assign(other);
    return copy;
}

void LFX_EdgeShape::Assign(const LFX_EdgeShape& other) {
    edges_ = other.edges_;
    width_ = other.width_;
    height_ = other.height_;
    line_share_ = other.line_share_;
}

void LFX_EdgeShape::ClearEdges() {
    edges_.clear();
    width_ = height_ = 0;
}

bool LFX_EdgeShape::UpdateSize() {
    const LFX_Bounds bounds = GetBounds();
    width_ = bounds.width();
    height_ = bounds.height();
    return !bounds.empty();
}

LFX_Bounds LFX_EdgeShape::GetBounds(int line_key) const {
    LFX_Bounds bounds;
    for (const LFX_Edge_s& edge : edges_)
        if (line_key == all_lines || edge.line_key == line_key)
            bounds.Widen(edge.GetBounds());
    return bounds;
}

void LFX_EdgeShape::GetBox(LFX_Box& box) const {
    if (const LFX_Bounds bounds = GetBounds(); !bounds.empty())
        box.SetFromPoints(bounds.min, bounds.max);
}

LFX_Point LFX_EdgeShape::GetCentroid() const {
    LFX_Point sum;
    for (const LFX_Edge_s& edge : edges_)
        sum = sum + CentroidOf(edge);
    return edges_.empty() ? sum : sum / GetEdgeCount();
}

int LFX_EdgeShape::GetGlyphCount() const {
    int last = -1;
    for (const LFX_Edge_s& edge : edges_)
        last = std::max(last, edge.glyph_key);
    return last + 1;
}

double LFX_EdgeShape::GetAverageGlyphSize() const {
    const int glyphs = GetGlyphCount();
    if (glyphs == 0 || width_ == 0)
        return 0;
    return std::sqrt(width_ * height_ / glyphs) * 0.5 / width_;
}

void LFX_EdgeShape::Translate(double dx, double dy, int line_key) {
    MapPoints([&](LFX_Point p) { return p + LFX_Vector{dx, dy}; }, line_key);
    UpdateSize();
}

void LFX_EdgeShape::Scale(double sx, double sy) {
    MapPoints([&](LFX_Point p) { return LFX_Point{p.x * sx, p.y * sy}; });
    width_ *= sx;
    height_ *= sy;
}

void LFX_EdgeShape::ApplyAspect(double aspect) {
    MapPoints([&](LFX_Point p) { return LFX_WithAspect(p, aspect); });
    const LFX_Vector size = LFX_WithAspect({width_, height_}, aspect);
    width_ = size.x;
    height_ = size.y;
}

void LFX_EdgeShape::Transform(const LFX_Matrix& m) {
    MapPoints([&](LFX_Point p) {
        return LFX_Point{m[0][0] * p.x + m[1][0] * p.y + m[2][0],
                         m[0][1] * p.x + m[1][1] * p.y + m[2][1]};
    });
    UpdateSize();
}

void LFX_EdgeShape::Confine(double limit) {
    const auto confine = [&](double value) {
        return std::isnan(value) ? 0 : std::clamp(value, -limit, limit);
    };
    MapPoints([&](LFX_Point p) { return LFX_Point{confine(p.x), confine(p.y)}; });
}

void LFX_EdgeShape::Normalise() {
    Confine(largest_source_coordinate);
    if (!UpdateSize())
        return;
    const LFX_Point corner = GetBounds().min;
    scale_ = std::max(width_, height_);
    MapPoints([&](LFX_Point p) { return scale_ > 0 ? (p - corner) / scale_ : LFX_Point{}; });
}

void LFX_EdgeShape::BuildFromEdges(std::span<const LFX_Edge_s> edges, LFX_Box* box) {
    ClearEdges();
    scale_ = 0;
    if (edges.empty() || edges.front().vertices.empty())
        return;
    edges_.assign(edges.begin(), edges.end());
    if (box)
        GetBox(*box);
    Normalise();
}

void LFX_EdgeShape::MergeClosingVertices() {
    for (LFX_Edge_s& edge : edges_) {
        if (edge.vertices.size() < 2)
            continue;
        LFX_Vertex& first = edge.vertices.front();
        const LFX_Vertex& last = edge.vertices.back();
        if (first.in.IsNear(first.anchor) && last.anchor.IsNear(first.anchor) &&
            last.out.IsNear(first.anchor)) {
            first.in = last.in;
            edge.vertices.pop_back();
            edge.open = false;
        }
    }
}

void LFX_EdgeShape::ReverseAllEdges() {
    for (LFX_Edge_s& edge : edges_)
        edge.Reverse();
}

void LFX_EdgeShape::AlignLines(LFX_Alignment alignment, double line_spacing) {
    const LFX_Bounds whole = GetBounds();
    for (int key = 0;; key++) {
        const LFX_Bounds line = GetBounds(key);
        if (line.empty())
            break;
        LFX_Vector move = {0, -key * line_spacing};
        if (alignment == LFX_Alignment::left)
            move.x = whole.min.x - line.min.x;
        else if (alignment == LFX_Alignment::centre)
            move.x = whole.min.x - line.min.x + (whole.width() - line.width()) / 2;
        else if (alignment == LFX_Alignment::right)
            move.x = whole.max.x - line.max.x;
        MapPoints([&](LFX_Point p) { return p + move; }, key);
    }
    UpdateSize();
}
