#include "albumist/LustraEffects/Lfx/ripple.h"

#include "albumist/LustraEffects/Lfx/geometry/polygon.h"
#include "albumist/LustraEffects/Lfx/geometry/random.h"
#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr std::string_view ripple_errors[] = {
    "General particle module error.", "General geometry error.", "General packing error.",
    "General Rendrix error.", "NULL parameter set for Ripple."};

constexpr double ripple_tolerance = 0.01;
constexpr double shortest_ripple = 0.025;
constexpr double most_ripples = 10'000; // On a longer outline they become longer.

// A place on a polygon.
struct Walker {
    const LFX_Polygon& polygon;
    int side = 0;
    double fraction = 0;

    void Advance(double distance) {
        // No ripple is longer than its polygon; two rounds only guard against rounding.
        for (int sides = 0; sides <= 2 * polygon.GetPointCount(); sides++) {
            const double length = polygon.GetSideLength(side);
            const double rest = (1 - fraction) * length;
            if (length > 0 && rest >= distance) {
                fraction += distance / length;
                return;
            }
            distance -= rest;
            side = (side + 1) % polygon.GetPointCount();
            fraction = 0;
        }
    }
};

class LFX_Rippler {
public:
    LFX_Rippler(const LFX_RippleParams& params, const LFX_Progress& progress)
        : params_(params), progress_(progress), random_(params.modulation.seed) {
        LFX_EdgeShape profile = params.shape.Profile();
        profile.Scale(1, params.placement.amp / 50);
        if (params.placement.reverse)
            LFX_StockShapes::Mirror(profile);
        if (profile.GetEdgeCount() > 0)
            profile_ = profile.GetEdge(0).vertices;
    }

    bool Ripple(LFX_EdgeShape& shape) {
        LFX_PolygonSet flat;
        flat.Build(shape, ripple_tolerance);
        const std::vector<LFX_Edge_s> edges = shape.edges();
        double length = 0;
        for (size_t i = 0; i < edges.size(); i++)
            length += LengthOf(flat.polygons()[i], edges[i].open);
        const double height = flat.GetBounds().height() * shape.line_share();
        step_ = std::max(
            {params_.placement.freq * height / 100, shortest_ripple, length / most_ripples});
        for (size_t i = 0; i < edges.size(); i++)
            total_ += CountRipples(LengthOf(flat.polygons()[i], edges[i].open));

        shape.ClearEdges();
        for (size_t i = 0; i < edges.size(); i++) {
            LFX_Edge_s edge = {.open = edges[i].open};
            if (!RipplePolygon(flat.polygons()[i], edge))
                return false;
            shape.AddEdge(std::move(edge));
        }
        shape.UpdateSize();
        return true;
    }

private:
    static double LengthOf(const LFX_Polygon& polygon, bool open) {
        return polygon.GetLength(0, polygon.GetPointCount() - open);
    }
    int CountRipples(double perimeter) const { return static_cast<int>(perimeter / step_) + 1; }
    double Swing() { return 1 - 2 * random_.Fraction(); } // -1 to 1.

    bool RipplePolygon(const LFX_Polygon& polygon, LFX_Edge_s& edge) {
        const double perimeter = LengthOf(polygon, edge.open);
        const int count = CountRipples(perimeter);
        const double nominal = perimeter / count;
        Walker start = {polygon};
        double walked = 0;
        for (int index = 0; index < count && walked < perimeter; index++) {
            const double variation = 0.9 * params_.modulation.freq / 100 * Swing();
            double length = std::max(nominal * (1 + variation), 0.0);
            if (walked + std::max(length, nominal) > perimeter)
                length = perimeter - walked;
            LayRipple(index, length, start, edge);
            start.Advance(length);
            walked += length;
            if (!progress_(++laid_ * 100 / total_, {}))
                return false;
        }
        if (edge.open && polygon.GetPointCount() > 0) {
            const LFX_Point end = polygon.GetPoint(-1);
            edge.AppendVertex({end, end, end});
        }
        return true;
    }

    void LayRipple(int index, double length, const Walker& start, LFX_Edge_s& edge) {
        const LFX_Modulation& modulation = params_.modulation;
        const double amplitude = 1 - Swing() * modulation.amp / 100;
        const bool alternated = params_.placement.alternate && index % 2 == 1;
        const double sign = alternated != (params_.placement.invert != 0) ? -1 : 1;
        const LFX_Vector favoured = {-std::cos(modulation.dirn / 100),
                                     std::sin(modulation.dirn / 100)};
        for (const LFX_Vertex& vertex : profile_) {
            Walker place = start;
            place.Advance(length * vertex.anchor.x);
            const LFX_Line side = place.polygon.GetSide(place.side);
            const LFX_Vector along = side.Direction();
            const LFX_Vector across = along.TurnLeft();
            const double bias =
                1 + length * std::abs(across.Dot(favoured)) * 12 * modulation.bias / 100;
            const double height = sign * (amplitude != 0 ? amplitude : 1) * bias;
            const LFX_Vector jitter = {0.5 - random_.Fraction(), 0.5 - random_.Fraction()};
            const LFX_Point foot =
                side.At(place.fraction) + jitter * (length * modulation.noise / 100);
            const auto bend = [&](LFX_Point p) {
                return foot + along * (length * (p.x - vertex.anchor.x)) +
                       across * (length * p.y * height);
            };
            edge.AppendVertex({bend(vertex.in), bend(vertex.anchor), bend(vertex.out)});
        }
    }

    const LFX_RippleParams& params_;
    const LFX_Progress& progress_;
    LFX_Random random_;
    std::vector<LFX_Vertex> profile_;
    double step_ = shortest_ripple;
    int total_ = 0;
    int laid_ = 0;
};

LFX_State LFX_RippleGenerator(const LFX_EffectParams& params, LFX_LayerWork& work) {
    LFX_Rippler rippler(static_cast<const LFX_RippleParams&>(params), work.progress);
    const bool finished = work.progress(0, "Rippling outline particles...") &&
                          rippler.Ripple(work.shape) && work.progress(LFX_progress_end, {});
    return finished ? LFX_State::done : LFX_State::cancelled;
}

} // namespace

LFX_Element LFX_RipplePlacement::Element() {
    return {"placement",
            {{"freq", &freq},
             {"amp", &amp},
             {"fit", &fit},
             {"alternate", &alternate},
             {"reverse", &reverse},
             {"invert", &invert}}};
}

LFX_EdgeShape LFX_RippleShape::Profile() const {
    if (type != 0 && file_profile)
        return *file_profile;
    // The number comes from a file, and this runs on the render thread: no message for a wrong one.
    const bool known = stock >= 0 && stock < LFX_StockShapes::wave_count;
    LFX_EdgeShape profile;
    LFX_StockShapes::BuildWaveProfile(profile, known ? stock : LFX_StockShapes::straight_line);
    return profile;
}

LFX_Element LFX_RippleShape::Element() {
    return {"shape", {{"type", &type}, {"stock", &stock}, {"ps", &file_name}}};
}

LFX_Element LFX_Modulation::Element() {
    return {"modulation",
            {{"freq", &freq},
             {"amp", &amp},
             {"noise", &noise},
             {"bias", &bias},
             {"dirn", &dirn},
             {"seed", &seed, LFX_Notation::with_l}}};
}

bool LFX_RippleParams::Read(LFX_XmlReader& reader, std::string_view) {
    return reader.ReadEffect("ripple-effect", {"placement", "shape", "modulation"}, [&] {
        reader.ReadAnew(placement);
        reader.ReadAnew(shape);
        reader.ReadAnew(modulation);
    });
}

void LFX_RippleParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "ripple", "outline");
    writer.Open({"ripple-effect"});
    writer.Write(placement);
    writer.Write(shape);
    writer.Write(modulation);
    writer.Close(2);
}

constinit const LFX_EffectModule LFX_RippleModule = {"Ripple",
                                                     LFX_ModuleKind::outline,
                                                     LFX_RippleParams::Create,
                                                     LFX_RippleGenerator,
                                                     {LFX_error_ripple, ripple_errors}};
