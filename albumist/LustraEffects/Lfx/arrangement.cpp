#include "albumist/LustraEffects/Lfx/arrangement.h"

namespace {

using Particles = std::vector<LFX_Particle>;

// Parameters count degrees with the clock from straight up.
double CompassAngle(double degrees) {
    return LFX_Radians(-(std::fmod(degrees, 360) - 90));
}

// Measures how far points lie behind the outline's foremost point in a direction.
class DepthGauge {
public:
    DepthGauge(const LFX_PolygonSet& outline, double degrees)
        : direction_(LFX_Vector::FromAngle(CompassAngle(degrees))) {
        for (const LFX_Polygon& polygon : outline.polygons())
            for (const LFX_Point point : polygon.points()) {
                front_ = std::max(front_, point.Dot(direction_));
                back_ = std::min(back_, point.Dot(direction_));
            }
    }
    double Depth(LFX_Point point) const { return std::abs(front_ - point.Dot(direction_)); }
    double range() const { return front_ - back_; }

private:
    LFX_Vector direction_;
    double front_ = -LFX_Bounds::far;
    double back_ = LFX_Bounds::far;
};

// 1 where a particle keeps its size, 0 where it vanishes. `inwardness` is 0 for a particle at the
// outline and 1 for the innermost.
double Favour(const LFX_Placement& placement, const LFX_Particle& particle, double inwardness,
              const DepthGauge& gauge) {
    switch (placement.bias) {
    case LFX_Placement::direction:
        return 1 - std::min(gauge.Depth(particle.centre), gauge.range()) / gauge.range();
    case LFX_Placement::face: {
        const double off = LFX_Geometry::NormaliseAngle(
            particle.edge_direction - CompassAngle(placement.direction_angle), -LFX_pi, LFX_pi);
        return (1 - std::abs(off) / LFX_pi) * (1 - inwardness);
    }
    case LFX_Placement::to_edge:
        return 1 - inwardness;
    case LFX_Placement::from_edge:
        return inwardness;
    default:
        return 1;
    }
}

void ScaleByPlacement(Particles& particles, const LFX_Arrangement& how) {
    const LFX_Placement& placement = how.params.placement;
    const double exponent = std::pow(placement.strength / 100, 2.5) * 4;
    if (!(exponent >= 0.0001))
        return;
    const DepthGauge gauge(how.outline, placement.direction_angle);
    double deepest = 0;
    for (const LFX_Particle& particle : particles)
        deepest = std::max(deepest, particle.edge_distance - particle.radius);
    for (LFX_Particle& particle : particles) {
        // In thin letters every particle may touch the outline.
        const double gap = particle.edge_distance - particle.radius;
        const double inwardness = deepest > LFX_tolerance ? gap / deepest : 0;
        const double favour = std::abs(Favour(placement, particle, inwardness, gauge));
        particle.radius *= std::min(1.0, std::pow(favour, exponent));
    }
    const double least =
        (how.measures.min_radius - how.measures.spacing) * placement.trim_size / 100;
    if (placement.trim)
        std::erase_if(particles, [&](const LFX_Particle& p) { return p.radius < least; });
}

double OrderKey(const LFX_Particle& particle, const DepthGauge& gauge, const LFX_Arrangement& how) {
    const double from_centre = LFX_Geometry::Distance(particle.centre, how.measures.centre);
    switch (how.params.render_order.order) {
    case LFX_RenderOrder::direction:
        return -gauge.Depth(particle.centre);
    case LFX_RenderOrder::smallest_first:
        return particle.radius;
    case LFX_RenderOrder::largest_first:
        return -particle.radius;
    case LFX_RenderOrder::to_edge:
        return -particle.edge_distance;
    case LFX_RenderOrder::from_edge:
        return particle.edge_distance;
    case LFX_RenderOrder::to_centre:
        return -from_centre;
    case LFX_RenderOrder::from_centre:
        return from_centre;
    default:
        return how.random.Fraction();
    }
}

void SeparateBySize(Particles& particles, int graphics) {
    const auto [smallest, largest] = std::ranges::minmax(particles, {}, &LFX_Particle::radius);
    const double band = (largest.radius - smallest.radius) / graphics;
    if (band > LFX_tolerance)
        for (LFX_Particle& particle : particles)
            particle.graphic =
                std::min(int((particle.radius - smallest.radius) / band), graphics - 1);
}

void AssignGraphics(Particles& particles, const LFX_Arrangement& how) {
    const LFX_GraphicCollection& graphics = how.params.graphics;
    if (how.params.placement.separate_by_size)
        SeparateBySize(particles, static_cast<int>(graphics.size()));
    else
        for (LFX_Particle& particle : particles)
            particle.graphic = static_cast<int>(how.random.Below(graphics.size()));
    LFX_Shuffle(particles, how.random);

    std::vector<int> uses(graphics.size());
    std::erase_if(particles, [&](const LFX_Particle& particle) {
        const LFX_ParticleGraphic& graphic = graphics[particle.graphic];
        return graphic.limited && ++uses[particle.graphic] > graphic.max;
    });
}

double TotalStrength(const LFX_ParticleGraphic& g) {
    double total = 0;
    for (const LFX_Influence& influence :
         {g.towards, g.tilt, g.random, g.to_edge, g.centre, g.swirl})
        total += std::abs(influence.strength);
    return total;
}

double Rotation(const LFX_Particle& particle, const LFX_ParticleGraphic& graphic,
                const LFX_Arrangement& how) {
    const double total = TotalStrength(graphic);
    const LFX_Vector outwards = particle.centre - how.measures.centre;
    const double twist = std::min(1.0, 2 * outwards.Length() / how.measures.height) * LFX_pi / 2;
    const std::pair<double, LFX_Vector> pulls[] = {
        {graphic.towards.strength, LFX_Vector::FromAngle(CompassAngle(graphic.towards.angle))},
        {graphic.to_edge.strength, LFX_Vector::FromAngle(particle.edge_direction)},
        {graphic.centre.strength, outwards.Normalise()},
        {graphic.swirl.strength, LFX_Vector::FromAngle(outwards.Angle() + twist)},
    };
    std::optional<LFX_Vector> top;
    for (const auto& [strength, direction] : pulls)
        if (strength != 0)
            top = top.value_or(LFX_Vector{}) + direction * (strength / total);

    double rotation = top ? top->Angle() - LFX_pi / 2 : 0;
    rotation -= graphic.tilt.strength / total * LFX_Radians(graphic.tilt.angle);
    if (graphic.random.strength != 0)
        rotation += graphic.random.strength / total * (2 * how.random.Fraction() - 1) *
                    std::abs(LFX_Radians(graphic.random.angle));
    return rotation;
}

// The first graphic without any influence ends this for all later ones, too.
void AssignRotations(Particles& particles, const LFX_Arrangement& how) {
    const LFX_GraphicCollection& graphics = how.params.graphics;
    for (int index = 0; index < std::ssize(graphics) && TotalStrength(graphics[index]) > 0;
         index++) {
        how.effort.Spend(particles.size());
        if (how.effort.cancelled())
            return;
        for (LFX_Particle& particle : particles)
            if (particle.graphic == index)
                particle.rotation = Rotation(particle, graphics[index], how);
    }
}

// A shell sort that exchanges equal keys: which of two equals lies on top is part of the look.
void SortByKey(Particles& particles, LFX_Effort& effort) {
    std::vector<std::pair<double, size_t>> keys;
    for (const LFX_Particle& particle : particles)
        keys.emplace_back(particle.order_key, keys.size());
    size_t gap = 1;
    while (3 * gap + 1 < keys.size())
        gap = 3 * gap + 1;
    for (; gap > 0; gap /= 3)
        for (size_t next = gap; next < keys.size() && !effort.cancelled(); next++) {
            const auto moving = keys[next];
            size_t at = next;
            for (; at >= gap && !(keys[at - gap].first < moving.first); at -= gap)
                keys[at] = keys[at - gap];
            keys[at] = moving;
            effort.Spend((next - at) / gap);
        }
    Particles sorted;
    for (const auto& [key, index] : keys)
        sorted.push_back(particles[index]);
    particles = std::move(sorted);
}

} // namespace

void LFX_Shuffle(std::vector<LFX_Particle>& particles, LFX_Random& random) {
    for (LFX_Particle& particle : particles)
        std::swap(particle, particles[random.Below(particles.size())]);
}

bool LFX_NeedsEdges(const LFX_ParticleValues& params) {
    const int order = params.render_order.order;
    return order == LFX_RenderOrder::to_edge || order == LFX_RenderOrder::from_edge ||
           (params.placement.strength > 0 && params.placement.bias != LFX_Placement::direction) ||
           std::ranges::any_of(params.graphics,
                               [](const auto& graphic) { return graphic.to_edge.strength != 0; });
}

void LFX_Arrange(std::vector<LFX_Particle>& particles, const LFX_Arrangement& how) {
    if (how.effort.cancelled())
        return;
    ScaleByPlacement(particles, how);
    const DepthGauge gauge(how.outline, how.params.render_order.direction_angle);
    for (LFX_Particle& particle : particles)
        particle.order_key = OrderKey(particle, gauge, how);
    if (!how.effort.Report(100))
        return;
    const double invisible = how.measures.reference / 10000;
    std::erase_if(particles, [&](const LFX_Particle& p) { return p.radius < invisible; });
    if (!particles.empty() && !how.params.graphics.empty()) {
        AssignGraphics(particles, how);
        AssignRotations(particles, how);
    }
    SortByKey(particles, how.effort);
}
