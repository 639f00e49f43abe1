#include "albumist/screen/soft/scanner.h"

namespace {

constexpr int smooth_lines = 3;
constexpr double least_coverage = 1.0 / 256;

int SafeInt(double x) {
    constexpr double farthest = 1e9;
    return x > -farthest ? static_cast<int>(std::min(x, farthest)) : -static_cast<int>(farthest);
}

} // namespace

vwd_scanner::vwd_scanner(std::span<const vwd_polygon> polygons, bool even_odd, bool antialias)
    : even_odd_(even_odd), lines_(antialias ? smooth_lines : 1) {
    float x0 = FLT_MAX;
    float y0 = FLT_MAX;
    float x1 = -FLT_MAX;
    float y1 = -FLT_MAX;
    for (const vwd_polygon& polygon : polygons)
        for (const vwd_float_point& p : polygon) {
            x0 = std::min(x0, p.x);
            y0 = std::min(y0, p.y);
            x1 = std::max(x1, p.x);
            y1 = std::max(y1, p.y);
        }
    if (!(x0 <= x1 && y0 <= y1))
        return;
    box_ = {SafeInt(std::floor(x0)), SafeInt(std::floor(y0)), SafeInt(std::ceil(x1)),
            SafeInt(std::ceil(y1))};
    constexpr int farthest = INT_MAX / smooth_lines; // Lines out there have no numbers.
    if (box_.y0 < -farthest || box_.y1 > farthest)
        return;
    for (const vwd_polygon& polygon : polygons)
        AddEdges(polygon);
    std::sort(edges_.begin(), edges_.end(),
              [](const Edge& a, const Edge& b) { return a.first < b.first; });
}

void vwd_scanner::AddEdges(const vwd_polygon& polygon) {
    const auto first_line = [this](const vwd_float_point& p) {
        return vwd_floor_to_int(double{p.y} * lines_ + 0.5);
    };
    for (size_t i = 0; i + 1 < polygon.size(); ++i) {
        const bool down = polygon[i].y < polygon[i + 1].y;
        const vwd_float_point& top = polygon[down ? i : i + 1];
        const vwd_float_point& bottom = polygon[down ? i + 1 : i];
        const int first = first_line(top);
        const int last = first_line(bottom);
        if (first >= last)
            continue;
        const double slope = (double{bottom.x} - top.x) / (double{bottom.y} - top.y);
        edges_.push_back({first, last, top.x, top.y, slope, down ? 1 : -1});
    }
}

std::optional<vwd_rect> vwd_scanner::Block() const {
    if (edges_.size() != 2)
        return {};
    const auto& [a, b] = std::minmax(
        edges_[0], edges_[1], [](const Edge& one, const Edge& other) { return one.x < other.x; });
    if (a.slope != 0 || b.slope != 0 || a.first != b.first || a.last != b.last)
        return {};
    const auto pixel = [this](double x) {
        return vwd_round_to_int(std::clamp<double>(x, box_.x0, box_.x1));
    };
    const vwd_rect block = {pixel(a.x), a.first / lines_, pixel(b.x), a.last / lines_};
    const bool whole = lines_ == 1 || (a.x == block.x0 && b.x == block.x1 &&
                                       a.first % lines_ == 0 && a.last % lines_ == 0);
    return whole ? std::optional(block) : std::nullopt;
}

std::span<const vwd_coverage_span> vwd_scanner::Row(int y, int x0, int x1) {
    toggles_.clear();
    spans_.clear();
    for (int i = 0; i < lines_; ++i)
        SampleLine(y * lines_ + i, y);
    for (Toggle& toggle : toggles_)
        toggle.x = std::clamp<double>(toggle.x, x0, x1);
    if (lines_ == 1)
        AddSolidSpans();
    else
        AddCoverage();
    return spans_;
}

// Finds where the edges cross a line. They hardly change places from one line to the next.
void vwd_scanner::SampleLine(int line, int y) {
    std::erase_if(active_, [line](const Active& each) { return each.edge->last <= line; });
    for (; next_edge_ < edges_.size() && edges_[next_edge_].first <= line; ++next_edge_)
        if (edges_[next_edge_].last > line)
            active_.push_back({&edges_[next_edge_], 0});
    const double in_row = (line - y * lines_ + 0.5) / lines_;
    for (size_t i = 0; i < active_.size(); ++i) {
        Active each = active_[i];
        // Counted from the row, so that the result is the same in every row.
        each.x = each.edge->x + each.edge->slope * (in_row - (each.edge->y - y));
        size_t place = i;
        for (; place > 0 && active_[place - 1].x > each.x; --place)
            active_[place] = active_[place - 1];
        active_[place] = each;
    }
    AddToggles();
}

void vwd_scanner::AddToggles() {
    int winding = 0;
    for (const Active& each : active_) {
        const bool was_inside = even_odd_ ? winding % 2 != 0 : winding != 0;
        winding += each.edge->winding;
        const bool is_inside = even_odd_ ? winding % 2 != 0 : winding != 0;
        if (was_inside != is_inside)
            toggles_.push_back({each.x, is_inside ? 1 : -1});
    }
}

// A pixel is inside when its middle is.
void vwd_scanner::AddSolidSpans() {
    for (size_t i = 0; i + 1 < toggles_.size(); i += 2) {
        const int x0 = vwd_round_to_int(toggles_[i].x);
        const int x1 = vwd_round_to_int(toggles_[i + 1].x);
        if (x0 < x1)
            AddSpan(x0, x1 - x0, 1);
    }
}

void vwd_scanner::AddCoverage() {
    std::sort(toggles_.begin(), toggles_.end(),
              [](const Toggle& a, const Toggle& b) { return a.x < b.x; });
    part_ = 0;
    int depth = 0;
    for (size_t i = 0; i < toggles_.size(); ++i) {
        if (depth > 0 && toggles_[i].x > toggles_[i - 1].x)
            Cover(toggles_[i - 1].x, toggles_[i].x, static_cast<double>(depth) / lines_);
        depth += toggles_[i].step;
    }
    EndPixel();
}

void vwd_scanner::Cover(double x0, double x1, double coverage) {
    const int first = vwd_floor_to_int(x0);
    const int last = vwd_floor_to_int(x1);
    if (first != pixel_) {
        EndPixel();
        pixel_ = first;
    }
    if (first == last) {
        part_ += coverage * (x1 - x0);
        return;
    }
    part_ += coverage * (first + 1 - x0);
    EndPixel();
    if (last > first + 1 && coverage >= least_coverage)
        AddSpan(first + 1, last - first - 1, coverage);
    pixel_ = last;
    part_ = coverage * (x1 - last);
}

void vwd_scanner::EndPixel() {
    if (part_ >= least_coverage)
        AddSpan(pixel_, 1, part_);
    part_ = 0;
}

void vwd_scanner::AddSpan(int x, int length, double coverage) {
    if (!spans_.empty() && spans_.back().coverage == coverage &&
        spans_.back().x + spans_.back().length == x)
        spans_.back().length += length;
    else
        spans_.push_back({x, length, coverage});
}
