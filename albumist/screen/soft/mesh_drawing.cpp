// Meshes and grids: triangles whose colours run from corner to corner.
#include <array>

#include "albumist/screen/soft/leaf_drawing.h"
#include "albumist/screen/soft/run_writer.h"

namespace {

using Channels = std::array<double, 4>; // Blue, green, red and alpha, multiplied.

struct Vertex {
    vwd_point at;
    Channels colour;
};

struct Triangle {
    const Vertex* top;
    const Vertex* middle;
    const Vertex* bottom;
    int first_row;
    int last_row;   // Without this one.
    size_t order;   // Later triangles lie over earlier ones.
    Channels steps; // From pixel to pixel along a row.
};

// What a triangle has of a row.
struct Piece {
    int x0;
    int x1;
    const Triangle* triangle;
    Channels values; // At the middle of the first pixel.
};

Channels Multiplied(uint32_t colour) {
    const auto byte = [colour](int shift) { return colour >> shift & 255; };
    const auto multiplied = [&](int shift) {
        return static_cast<double>(vwd_multiply_bytes(byte(shift), byte(24)));
    };
    return {multiplied(16), multiplied(8), multiplied(0), static_cast<double>(byte(24))};
}

class Triangles {
public:
    Triangles(std::span<const vwd_point> points, std::span<const uint32_t> colours,
              const vwd_matrix& matrix) {
        for (size_t i = 0; i < std::min(points.size(), colours.size()); ++i)
            vertices_.push_back({vwd_mx_apply(matrix, points[i]), Multiplied(colours[i])});
    }

    void Add(int a, int b, int c) {
        const auto count = static_cast<int>(vertices_.size());
        if (std::min({a, b, c}) < 0 || std::max({a, b, c}) >= count)
            return;
        const Vertex* corners[] = {At(a), At(b), At(c)};
        std::stable_sort(corners, corners + 3,
                         [](const Vertex* p, const Vertex* q) { return p->at.y < q->at.y; });
        const auto [top, middle, bottom] = corners;
        triangles_.push_back({top, middle, bottom, 0, 0, triangles_.size(), {}});
    }

    // The box of all corners; false when they are too far away for whole numbers.
    bool FindBox(vwd_rect& box) const {
        constexpr double farthest = 1 << 30;
        double x0 = farthest, y0 = farthest, x1 = -farthest, y1 = -farthest;
        for (const Vertex& vertex : vertices_) {
            if (!(std::fabs(vertex.at.x) < farthest && std::fabs(vertex.at.y) < farthest))
                return false;
            x0 = std::min(x0, vertex.at.x);
            y0 = std::min(y0, vertex.at.y);
            x1 = std::max(x1, vertex.at.x);
            y1 = std::max(y1, vertex.at.y);
        }
        box = {vwd_floor_to_int(x0), vwd_floor_to_int(y0), vwd_ceil_to_int(x1),
               vwd_ceil_to_int(y1)};
        return true;
    }

    // From the top down, ready to be drawn.
    std::span<const Triangle> Prepare() {
        for (Triangle& triangle : triangles_) {
            triangle.first_row = vwd_round_to_int(triangle.top->at.y);
            triangle.last_row = vwd_round_to_int(triangle.bottom->at.y);
            triangle.steps = StepsOf(triangle);
        }
        std::erase_if(triangles_, [](const Triangle& t) { return t.first_row == t.last_row; });
        std::stable_sort(
            triangles_.begin(), triangles_.end(),
            [](const Triangle& a, const Triangle& b) { return a.first_row < b.first_row; });
        return triangles_;
    }

private:
    const Vertex* At(int index) const { return &vertices_[static_cast<size_t>(index)]; }

    static Channels StepsOf(const Triangle& triangle) {
        const vwd_point& d = triangle.top->at;
        const vwd_point& e = triangle.middle->at;
        const vwd_point& f = triangle.bottom->at;
        const double area = (d.y - e.y) * f.x + (f.y - d.y) * e.x + (e.y - f.y) * d.x;
        Channels steps = {};
        if (std::fabs(area) >= 0.0001)
            for (size_t i = 0; i < 4; ++i)
                steps[i] = std::clamp(((d.y - e.y) * triangle.bottom->colour[i] +
                                       (f.y - d.y) * triangle.middle->colour[i] +
                                       (e.y - f.y) * triangle.top->colour[i]) /
                                          area,
                                      -255.0, 255.0);
        return steps;
    }

    std::vector<Vertex> vertices_;
    std::vector<Triangle> triangles_;
};

// Where an edge crosses the middle of a row. Triangles that share an edge get the same number.
struct Crossing {
    double x;
    Channels colour;
};
Crossing Cross(const Vertex& upper, const Vertex& lower, int row) {
    const double height = lower.at.y - upper.at.y;
    const double part = height < 1e-8 ? 0.5 : (row + 0.5 - upper.at.y) / height;
    Crossing crossing = {upper.at.x + part * (lower.at.x - upper.at.x), {}};
    for (size_t i = 0; i < 4; ++i)
        crossing.colour[i] = upper.colour[i] + part * (lower.colour[i] - upper.colour[i]);
    return crossing;
}

Piece PieceOf(const Triangle& triangle, int row, const vwd_rect& box) {
    const bool above = row < vwd_round_to_int(triangle.middle->at.y);
    Crossing left = Cross(*triangle.top, *triangle.bottom, row);
    Crossing right = above ? Cross(*triangle.top, *triangle.middle, row)
                           : Cross(*triangle.middle, *triangle.bottom, row);
    if (right.x < left.x)
        std::swap(left, right);
    Piece piece = {std::max(vwd_round_to_int(left.x), box.x0),
                   std::min(vwd_round_to_int(right.x), box.x1), &triangle, left.colour};
    for (size_t i = 0; i < 4; ++i)
        piece.values[i] =
            std::clamp(piece.values[i] + triangle.steps[i] * (piece.x0 + 0.5 - left.x), 0.0, 255.0);
    return piece;
}

vwd_ramp RampOf(const Piece& piece) {
    vwd_ramp ramp;
    constexpr double unit = int64_t{1} << vwd_ramp_bits;
    const int count = piece.x1 - piece.x0;
    for (size_t i = 0; i < 4; ++i) {
        // The last pixel must not leave the range either.
        const double last =
            std::clamp(piece.values[i] + (count - 1) * piece.triangle->steps[i], 0.0, 255.0);
        const double step = count > 1 ? (last - piece.values[i]) / (count - 1) : 0;
        ramp.values[i] = static_cast<int64_t>(std::floor(piece.values[i] * unit + 0.5));
        ramp.firsts[i] = static_cast<int64_t>(step * unit);
        if (i < 3) // Colours are cut when they become bytes.
            ramp.values[i] += int64_t{1} << (vwd_ramp_bits - 1);
    }
    return ramp;
}

// Pixels of triangles that lie over each other.
void DrawTogether(std::span<Piece> pieces, bool add, int x0, int count, uint32_t* pixels) {
    std::fill_n(pixels, count, 0u);
    if (!add)
        std::sort(pieces.begin(), pieces.end(), [](const Piece& a, const Piece& b) {
            return a.triangle->order < b.triangle->order;
        });
    const vwd_factors factors = vwd_factors_of(add ? VWD_COMPOSE_PLUS : VWD_COMPOSE_OVER);
    for (const Piece& piece : pieces) {
        vwd_ramp ramp = RampOf(piece);
        for (int x = piece.x0; x < piece.x1; ++x) {
            uint32_t& pixel = pixels[x - x0];
            pixel = vwd_blend_pixel(factors, vwd_pack_ramp(ramp), pixel);
            for (size_t i = 0; i < 4; ++i)
                ramp.values[i] += ramp.firsts[i];
        }
    }
}

// Writes the pieces of a row, which are in order of their left ends.
void WriteRow(vwd_run_writer& row, std::span<Piece> pieces, bool add, const vwd_rect& box,
              int origin_x) {
    int x = box.x0;
    for (size_t i = 0; i < pieces.size();) {
        size_t end = i + 1;
        int x1 = pieces[i].x1;
        for (; end < pieces.size() && pieces[end].x0 < x1; ++end)
            x1 = std::max(x1, pieces[end].x1);
        const int x0 = pieces[i].x0;
        if (x0 > x)
            row.Empty(x + origin_x);
        if (end == i + 1) {
            const vwd_ramp ramp = RampOf(pieces[i]);
            row.Ramp(x0 + origin_x, ramp, ramp.values[3] == vwd_ramp_full && ramp.firsts[3] == 0);
        } else {
            DrawTogether(pieces.subspan(i, end - i), add, x0, x1 - x0,
                         row.Pixels(x0 + origin_x, x1 - x0));
        }
        x = x1;
        i = end;
    }
    if (x < box.x1)
        row.Empty(x + origin_x);
    row.EndSegment(box.x1 + origin_x);
}

vwd_leaf_picture Draw(vwd_context& context, Triangles& shape, const vwd_origin& origin, bool add,
                      vwd_rect& reach) {
    vwd_rect box;
    if (!shape.FindBox(box))
        vwd_fail_out_of_range(context, true);
    const std::span<const Triangle> triangles = shape.Prepare();
    if (triangles.empty())
        return {};
    const vwd_rect on_output = vwd_part_within(vwd_moved(box, origin.x, origin.y), reach);
    if (on_output.empty())
        return {};
    box = vwd_moved(on_output, -origin.x, -origin.y);
    if (!vwd_is_within(on_output, vwd_farthest_pixel))
        vwd_fail_out_of_range(context, true);

    const auto words = std::max<size_t>(static_cast<size_t>(box.y1 - box.y0) * 40, 100);
    auto surface = vwd_surface_create_commands(on_output.y0, box.y1 - box.y0, words, words);
    vwd_row_bands bands(on_output);
    std::vector<const Triangle*> active;
    std::vector<Piece> pieces;
    size_t next = 0;
    for (int y = box.y0; y < box.y1; ++y) {
        std::erase_if(active, [y](const Triangle* each) { return each->last_row <= y; });
        for (; next < triangles.size() && triangles[next].first_row <= y; ++next)
            if (triangles[next].last_row > y)
                active.push_back(&triangles[next]);
        pieces.clear();
        for (const Triangle* each : active)
            if (const Piece piece = PieceOf(*each, y, box); piece.x0 < piece.x1)
                pieces.push_back(piece);
        std::sort(pieces.begin(), pieces.end(),
                  [](const Piece& a, const Piece& b) { return a.x0 < b.x0; });
        if (!pieces.empty()) {
            int x1 = pieces[0].x1;
            for (const Piece& piece : pieces)
                x1 = std::max(x1, piece.x1);
            bands.Add(y + origin.y, pieces[0].x0 + origin.x, x1 + origin.x);
        }
        vwd_run_writer row(*surface, y + origin.y);
        WriteRow(row, pieces, add, box, origin.x);
    }
    return {std::move(surface), {}, bands.Finish(context)};
}

} // namespace

vwd_leaf_picture vwd_draw_mesh(vwd_context& context, const vwd_mesh& mesh, const vwd_matrix& device,
                               vwd_rect& reach) {
    const vwd_origin origin(device);
    Triangles shape(mesh.vertices, mesh.colours, origin.rest);
    for (const vwd_triangle& each : mesh.triangles)
        shape.Add(each.corners[0], each.corners[1], each.corners[2]);
    return Draw(context, shape, origin, mesh.mode != 0, reach);
}

vwd_leaf_picture vwd_draw_grid(vwd_context& context, const vwd_grid& grid, const vwd_matrix& device,
                               vwd_rect& reach) {
    const vwd_origin origin(device);
    Triangles shape(grid.vertices, grid.colours, origin.rest);
    const int stride = grid.columns + 1;
    for (int row = 0; row < grid.rows; ++row)
        for (int column = 0; column < grid.columns; ++column) {
            const int corner = row * stride + column;
            shape.Add(corner, corner + stride, corner + 1);
            shape.Add(corner + 1, corner + stride + 1, corner + stride);
        }
    return Draw(context, shape, origin, grid.mode != 0, reach);
}
