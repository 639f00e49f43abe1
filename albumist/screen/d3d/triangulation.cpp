// A line sweeps down the polygons and stops at each corner and crossing. Between two edges that
// have the inside between them lies a trapezoid, for as long as they stay neighbours.
#include "albumist/screen/d3d/polygons.h"

namespace {

struct SweptEdge {
    double x, top, bottom, slope;
    int direction;
    const SweptEdge* partner = nullptr; // The right side of the trapezoid whose left side this is,
    double since = 0;                   // and its top.

    double At(double y) const { return x + slope * (y - top); }
};

class Sweep {
public:
    Sweep(std::span<const vwd_polygon> polygons, bool even_odd) : even_odd_(even_odd) {
        for (const vwd_polygon& polygon : polygons)
            AddEdges(polygon);
        std::ranges::sort(edges_, {}, &SweptEdge::top);
        std::ranges::sort(heights_);
        heights_.erase(std::unique(heights_.begin(), heights_.end()), heights_.end());
    }

    std::vector<vwd_float_point> Run() {
        auto next = edges_.begin();
        for (size_t i = 0; i < heights_.size(); ++i) {
            const double y = heights_[i];
            for (SweptEdge* edge : active_)
                if (edge->bottom <= y)
                    SetPartner(*edge, nullptr, y);
            std::erase_if(active_, [y](const SweptEdge* edge) { return edge->bottom <= y; });
            for (; next != edges_.end() && next->top <= y; ++next)
                active_.push_back(&*next);
            if (i + 1 == heights_.size())
                break;
            const std::vector<double> stops = StopsBetween(y, heights_[i + 1]);
            for (size_t stop = 0; stop + 1 < stops.size(); ++stop)
                PairEdges(stops[stop], stops[stop + 1]);
        }
        return std::move(triangles_);
    }

private:
    void AddEdges(vwd_polygon polygon) {
        constexpr double level = 1e-6;
        for (size_t i = 0; i + 1 < polygon.size(); ++i) {
            const vwd_float_point p = polygon[i], q = polygon[i + 1];
            const double height = double{q.y} - p.y;
            if (std::fabs(height) < level) {
                polygon[i + 1].y = p.y;
                continue;
            }
            const auto [upper, lower] = height > 0 ? std::pair(p, q) : std::pair(q, p);
            edges_.push_back(
                {upper.x, upper.y, lower.y, (double{q.x} - p.x) / height, height > 0 ? 1 : -1});
            heights_.insert(heights_.end(), {p.y, q.y});
        }
    }

    // Both heights, and those where edges cross: they change places on the way from one order to
    // the other.
    std::vector<double> StopsBetween(double top, double bottom) {
        std::ranges::sort(active_, {}, [top](const SweptEdge* edge) {
            return std::pair(edge->At(top), edge->slope);
        });
        std::vector<double> stops = {top, bottom};
        for (size_t sorted = 1; sorted < active_.size(); ++sorted)
            for (size_t i = sorted; i > 0 && active_[i - 1]->At(bottom) > active_[i]->At(bottom);
                 --i) {
                const SweptEdge &a = *active_[i - 1], &b = *active_[i];
                if (const double y = top + (b.At(top) - a.At(top)) / (a.slope - b.slope);
                    y > top && y < bottom)
                    stops.push_back(y);
                std::swap(active_[i - 1], active_[i]);
            }
        std::ranges::sort(stops);
        stops.erase(std::unique(stops.begin(), stops.end()), stops.end());
        return stops;
    }

    void PairEdges(double top, double bottom) {
        std::ranges::stable_sort(
            active_, {}, [&](const SweptEdge* edge) { return edge->At((top + bottom) / 2); });
        int count = 0;
        SweptEdge* left = nullptr;
        for (SweptEdge* edge : active_) {
            count = even_odd_ ? !count : count + edge->direction;
            if (!left) {
                left = edge;
                continue;
            }
            SetPartner(*edge, nullptr, top);
            if (count == 0)
                SetPartner(*std::exchange(left, nullptr), edge, top);
        }
    }

    // The trapezoid with the old partner ends here.
    void SetPartner(SweptEdge& left, const SweptEdge* right, double y) {
        if (left.partner == right)
            return;
        if (left.partner && left.since < y) {
            const auto point = [](const SweptEdge& edge, double at) {
                return vwd_float_point{static_cast<float>(edge.At(at)), static_cast<float>(at)};
            };
            const vwd_float_point top_left = point(left, left.since),
                                  top_right = point(*left.partner, left.since);
            const vwd_float_point bottom_left = point(left, y),
                                  bottom_right = point(*left.partner, y);
            if (top_left.x < top_right.x)
                triangles_.insert(triangles_.end(), {top_left, top_right, bottom_right});
            if (bottom_left.x < bottom_right.x)
                triangles_.insert(triangles_.end(), {top_left, bottom_left, bottom_right});
        }
        left.partner = right;
        left.since = y;
    }

    const bool even_odd_;
    std::vector<SweptEdge> edges_;
    std::vector<double> heights_;
    std::vector<SweptEdge*> active_;
    std::vector<vwd_float_point> triangles_;
};

} // namespace

std::vector<vwd_float_point> vwd_soft_triangulate(std::span<const vwd_polygon> polygons,
                                                  bool even_odd) {
    return Sweep(polygons, even_odd).Run();
}
