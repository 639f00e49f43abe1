#include "albumist/LustraEffects/Lfx/packer.h"

#include <numeric>

#include "albumist/LustraEffects/Lfx/arrangement.h"

namespace {

// Sides may stray this far from the curves, and less in a long line of text, whose letters would
// lose their bowls: by no more than a part of its height.
constexpr double packing_tolerance = 1;
constexpr double tolerance_of_height = 0.03;
constexpr double finest_tolerance = packing_tolerance / 100;

// The parameters are percents. At the middle of their scales particles are as wide as high, and
// touch.
constexpr double percent = 100;
constexpr double middle = 50;
constexpr double narrowest = 0.1; // The outline is stretched from this part of its width...
constexpr double narrowing = 0.9;
constexpr double widening = 1.8; // ... to this much more than its width.
constexpr double largest_eccentricity = 1000;
constexpr double least_spacing = -100;
constexpr double largest_size = 1e4;

// Parts of a letter's size.
constexpr double largest_radius = 0.25; // That of a particle of 100 percent.
constexpr double smallest_radius = 0.0025;
constexpr double widest_spacing = 6; // Percents, halved where particles overlap, else doubled.
constexpr double least_glyph_size = 0.00001; // A part of the width: below it there are no letters.

// How closely circles keep to what is around them.
constexpr double room_at_side = 0.95;  // The part of a radius that the sides have to leave.
constexpr double forgiven_lap = 0.005; // Of a line's height, on another circle.
constexpr double forgiven_gap = 0.001; // At a corner.
constexpr double corner_range = 0.5;   // Of the range of radii, where a corner juts in.
constexpr int most_third_circles = 2;  // That are tried between a pair.

// The interior is expected to take half its area in circles a quarter up the range of radii.
constexpr double typical_radius = 0.25;
constexpr double typical_filling = 0.5;

constexpr double seed_distance = 0.65;  // In smallest radii,
constexpr double seed_variation = 0.25; // give or take this part.
constexpr double most_seeds = 200'000;
constexpr size_t longest_front = 2'000'000;
constexpr int pairs_between_reports = 20;
constexpr size_t cost_of_candidate = 50; // In steps of effort.
constexpr size_t moved_for_a_step = 32;  // Entries of a list.
constexpr int progress_packed = 99;

double StretchOf(double eccentricity) {
    eccentricity = std::clamp(eccentricity, 0.0, largest_eccentricity);
    if (std::abs(eccentricity - middle) <= LFX_tolerance)
        return 1;
    return eccentricity < middle ? eccentricity / middle * narrowing + narrowest
                                 : (eccentricity - middle) / middle * widening + 1;
}

// A place on the outline where a circle will be tried.
struct Seed {
    const LFX_Polygon* polygon;
    double position;
    int circle = -1;
};

void SowSeeds(const LFX_Polygon& polygon, double distance, LFX_Random& random,
              std::vector<Seed>& seeds) {
    const auto step = [&] {
        return distance * (1 - seed_variation) + random.Fraction() * distance * 2 * seed_variation;
    };
    double ahead = step();
    for (int side = 0; side < polygon.GetPointCount(); side++) {
        const double length = polygon.GetSideLength(side);
        for (; ahead < length; ahead += step())
            seeds.push_back({&polygon, side + ahead / length});
        ahead -= length;
    }
}

} // namespace

LFX_State LFX_Packer::Pack(const LFX_EdgeShape& shape, const LFX_ParticleValues& params) {
    circles_.clear();
    front_.clear();
    particles_.clear();
    effort_.Renew();
    if (!effort_.Report(0, "Packing particles..."))
        return LFX_State::cancelled;
    random_ = LFX_Random(params.packing.randomiser);
    Measure(shape, params.packing);
    if (!(measures_.reference >= measures_.min_radius && measures_.min_radius > 0)) {
        LFX_Errors().Set(LFX_error_outline_too_small);
        return LFX_State::failed;
    }
    grid_ = LFX_CellGrid(polygons_.GetBounds(), 2 * measures_.max_radius);
    sides_.emplace(polygons_, grid_.side(), effort_);
    if (effort_.ended() && !effort_.cancelled()) {
        LFX_Errors().Set(LFX_error_outline_packing);
        return LFX_State::failed;
    }

    for (const LFX_Polygon& polygon : polygons_.polygons())
        PackCorners(polygon);
    listing_.resize(circles_.size());
    std::iota(listing_.begin(), listing_.end(), 0);
    if (ReportCount(progress_packed))
        PackSides();
    if (ReportCount(progress_packed))
        PackInterior();

    for (const int index : listing_)
        particles_.push_back({circles_[index]});
    LFX_Shuffle(particles_, random_);
    effort_.Renew();
    if (effort_.Report(progress_packed))
        MeasureParticles(LFX_NeedsEdges(params));
    LFX_Arrange(particles_, {params, outline_, measures_, random_, effort_});
    return effort_.Report(LFX_progress_end) ? LFX_State::done : LFX_State::cancelled;
}

void LFX_Packer::Measure(const LFX_EdgeShape& shape, const LFX_Packing& packing) {
    LFX_PackingMeasures& m = measures_;
    m.stretch = StretchOf(packing.eccentricity.value);
    const double fine = tolerance_of_height * shape.GetBounds().height() * shape.line_share();
    outline_.Build(shape, std::clamp(fine, finest_tolerance, packing_tolerance));
    polygons_ = outline_;
    polygons_.ApplyAspect(m.stretch);
    const LFX_Bounds bounds = outline_.GetBounds();
    m.centre = LFX_Geometry::Lerp(bounds.min, bounds.max, 0.5);
    m.width = bounds.width() * std::min(m.stretch, 1.0);
    m.height = bounds.height();
    m.line_height = m.height * shape.line_share();
    const double glyph_size = shape.GetAverageGlyphSize();
    m.reference =
        glyph_size > least_glyph_size ? glyph_size * bounds.width() : std::max(m.width, m.height);

    double area = 0;
    double perimeter = 0;
    outline_points_ = 0;
    for (const LFX_Polygon& polygon : polygons_.polygons()) {
        area += polygon.GetArea();
        perimeter += polygon.GetPerimeter();
        outline_points_ += polygon.points().size();
    }

    const auto radius_of = [&](double size) {
        return std::min(size, largest_size) / percent * m.reference * largest_radius;
    };
    const double spacing = std::max(packing.spacing.value, least_spacing);
    m.spacing = (spacing / middle - 1) * m.reference / percent * widest_spacing *
                (spacing < middle ? 0.5 : 2);
    const double smallest = std::max({m.reference * smallest_radius,
                                      std::sqrt(std::abs(area) / LFX_pi / most_particles),
                                      perimeter / seed_distance / most_seeds});
    m.min_radius = std::max(radius_of(packing.min_size) + m.spacing, smallest);
    m.max_radius = std::max(radius_of(packing.max_size), m.min_radius) + m.spacing;
    m.max_radius = std::max(m.max_radius, m.min_radius);
    const double typical = m.min_radius + (m.max_radius - m.min_radius) * typical_radius;
    expected_count_ =
        std::max(1.0, std::floor(area / (LFX_pi * typical * typical) * typical_filling));
}

void LFX_Packer::PackCorners(const LFX_Polygon& polygon) {
    for (int i = 0; i < polygon.GetPointCount() && !Stopped(); i++) {
        const double turn = polygon.GetCornerAngle(i);
        if (turn < -LFX_tolerance) {
            const double radius = measures_.min_radius;
            const LFX_Circle circle = {
                LFX_Geometry::OffsetPolygonVertex(polygon, i, radius - measures_.spacing), radius};
            if (FitsCorner(circle) && polygon.Contains(circle.centre))
                Add(circle);
        } else if (turn > LFX_tolerance) {
            // The corner juts into the material: one circle on either side of where it points.
            const LFX_Point previous = polygon.GetPoint(i - 1);
            const LFX_Point corner = polygon.GetPoint(i);
            const LFX_Point next = polygon.GetPoint(i + 1);
            const LFX_Point ahead = corner - ((next - corner) - (corner - previous));
            PackReflexCorner(ahead, corner, previous);
            PackReflexCorner(next, corner, ahead);
        }
    }
}

void LFX_Packer::PackReflexCorner(LFX_Point from, LFX_Point corner, LFX_Point to) {
    for (const double radius : {DrawRadius(corner_range), measures_.min_radius}) {
        const LFX_Circle circle = {
            LFX_Geometry::OffsetCorner(from, corner, to, radius - measures_.spacing), radius};
        if (FitsCorner(circle)) {
            Add(circle);
            return;
        }
    }
}

void LFX_Packer::PackSides() {
    std::vector<Seed> seeds;
    for (const LFX_Polygon& polygon : polygons_.polygons())
        SowSeeds(polygon, measures_.min_radius * seed_distance, random_, seeds);

    // Kept backwards: a draw never reaches far into a long list, so taking one out moves few.
    std::vector<int> pending(seeds.size());
    std::iota(pending.rbegin(), pending.rend(), 0);
    while (!pending.empty() && !Stopped()) {
        const size_t drawn = random_.Below(pending.size());
        const auto place = pending.end() - 1 - static_cast<ptrdiff_t>(drawn);
        Seed& seed = seeds[*place];
        pending.erase(place);
        effort_.Spend(cost_of_candidate + drawn / moved_for_a_step);
        if (const auto circle = FillSeed(*seed.polygon, seed.position))
            seed.circle = Add(*circle);
    }
    for (const Seed& seed : seeds)
        if (seed.circle != nobody)
            listing_.push_back(seed.circle);
}

std::optional<LFX_Circle> LFX_Packer::FillSeed(const LFX_Polygon& polygon, double position) {
    using namespace LFX_Geometry;
    const double spacing = measures_.spacing;
    const LFX_Line side = polygon.GetSide(static_cast<int>(position));
    const LFX_Point foot = polygon.PointAt(position);
    const double radius = DrawRadius();
    LFX_Circle circle = {foot - side.LeftNormal() * (radius - spacing), radius};

    if (!ClearsSides(circle)) {
        const LFX_Line other = sides_->Clearance({circle.centre, radius - spacing}).side;
        const auto between = CircleAtTwoLines(side, other, foot);
        if (!between)
            return {};
        circle = {between->centre, between->radius + spacing};
    }
    if (const int first = FindOverlap(circle); first != nobody) {
        const auto aside = CircleAtLineAndCircle(circles_[first], side, circle.centre,
                                                 circle.radius, circle.radius - spacing);
        if (!aside)
            return {};
        circle.centre = *aside;
        if (const int second = FindOverlap(circle, {first, nobody}); second != nobody)
            circle = CircleAtLineAndTwoCircles(side, circles_[first], circles_[second], spacing)
                         .value_or(circle);
    }
    const bool fits = circle.radius >= measures_.min_radius &&
                      circle.radius <= measures_.max_radius && !LiesOnAnother(circle) &&
                      ClearsSides(circle) && IsInside(circle.centre);
    return fits ? std::optional(circle) : std::nullopt;
}

// Each circle makes pairs with its two nearest neighbours.
void LFX_Packer::StartFront() {
    for (const int index : listing_) {
        const LFX_Point centre = circles_[index].centre;
        std::pair<double, int> nearest[2] = {{LFX_Bounds::far, nobody}, {LFX_Bounds::far, nobody}};
        effort_.Spend(grid_.At(centre).size() * 2);
        if (Stopped())
            return;
        for (const int other : grid_.At(centre)) {
            const double clearance =
                LFX_Geometry::Distance(centre, circles_[other].centre) - circles_[other].radius;
            if (other != index && clearance < nearest[1].first)
                nearest[1] = {clearance, other};
            if (nearest[1].first < nearest[0].first)
                std::swap(nearest[0], nearest[1]);
        }
        for (const auto& [clearance, other] : nearest)
            if (other != nobody)
                front_.insert(front_.end(), {{index, other}, {other, index}});
    }
}

void LFX_Packer::PackInterior() {
    StartFront();
    for (int taken = 0; !front_.empty() && !Stopped(); taken++) {
        if (taken % pairs_between_reports == 0)
            ReportCount(100);
        const auto circle = FillBeside(front_.front());
        front_.pop_front();
        if (!circle)
            continue;
        const int added = Add(*circle);
        listing_.push_back(added);
        for (const int other : grid_.At(circle->centre)) {
            const double gap = LFX_Geometry::Distance(circle->centre, circles_[other].centre) -
                               circle->radius - circles_[other].radius;
            if (other != added && gap < measures_.max_radius && front_.size() < longest_front)
                front_.insert(front_.end(), {{other, added}, {added, other}});
        }
    }
}

std::optional<LFX_Circle> LFX_Packer::FillBeside(LFX_ParticlePair pair) {
    using namespace LFX_Geometry;
    effort_.Spend(cost_of_candidate);
    const LFX_Circle& a = circles_[pair.first];
    const LFX_Circle& b = circles_[pair.second];
    const double gap = (Distance(a.centre, b.centre) - a.radius - b.radius) / 2;
    const double radius = std::max(DrawRadius(), gap);
    const auto centre = CircleAtTwoCircles(a, b, radius);
    if (!centre)
        return {};

    // What is in the way becomes the third circle to touch.
    LFX_Circle circle = {*centre, radius};
    for (int tries = 0, third; (third = FindOverlap(circle, pair)) != nobody; tries++) {
        if (tries == most_third_circles)
            return {};
        auto touching = CircleAtThreeCircles(a, b, circles_[third]);
        if (!touching)
            touching = CircleAtThreeCircles(b, a, circles_[third]);
        if (!touching)
            return {};
        circle = *touching;
    }
    const bool fits = circle.radius >= measures_.min_radius - LFX_tolerance &&
                      circle.radius <= measures_.max_radius + LFX_tolerance &&
                      ClearsSides(circle) && IsInside(circle.centre);
    return fits ? std::optional(circle) : std::nullopt;
}

// Takes the spacing and the stretch back, and finds the way from each particle to the outline.
void LFX_Packer::MeasureParticles(bool with_edges) {
    const double stretch = measures_.stretch;
    if (with_edges && stretch != 1)
        sides_.emplace(outline_, grid_.side(), effort_);
    for (LFX_Particle& particle : particles_) {
        particle.radius -= measures_.spacing;
        if (stretch < 1)
            particle.centre.x /= stretch;
        else
            particle.centre.y *= stretch;
        const auto near = with_edges && !effort_.ended() ? sides_->Nearest(particle.centre)
                                                         : LFX_SideIndex::Near{};
        particle.edge_distance = near.distance;
        if (near.distance < LFX_Bounds::far)
            particle.edge_direction =
                (LFX_Geometry::ClosestOnSegment(particle.centre, near.side) - particle.centre)
                    .Angle();
    }
    std::erase_if(particles_, [&](const LFX_Particle& particle) {
        return particle.radius < measures_.min_radius / 2 ||
               particle.radius > 2 * measures_.max_radius;
    });
}

double LFX_Packer::DrawRadius(double part_of_range) {
    const double range = measures_.max_radius - measures_.min_radius;
    return measures_.min_radius + random_.Fraction() * range * part_of_range;
}

bool LFX_Packer::ReportCount(int of_percent) {
    const double part = std::min(static_cast<double>(circles_.size()) / expected_count_, 0.99);
    return effort_.Report(static_cast<int>(part * of_percent));
}

int LFX_Packer::Add(const LFX_Circle& circle) {
    const int index = static_cast<int>(circles_.size());
    circles_.push_back(circle);
    grid_.EnterAround(grid_.CellOf(circle.centre), index);
    return index;
}

int LFX_Packer::FindOverlap(const LFX_Circle& circle, LFX_ParticlePair except, double slack) {
    const std::span<const int> listed = grid_.At(circle.centre);
    effort_.Spend(listed.size());
    int nearest = nobody;
    double least = LFX_Bounds::far;
    for (const int index : listed) {
        const double square = (circles_[index].centre - circle.centre).SquaredLength();
        const double reach = circles_[index].radius + circle.radius - slack;
        if (square < reach * reach && reach > 0 && square < least && index != except.first &&
            index != except.second) {
            least = square;
            nearest = index;
        }
    }
    return nearest;
}

double LFX_Packer::Room(const LFX_Circle& circle) const {
    return sides_->Clearance({circle.centre, circle.radius - measures_.spacing}).distance;
}

bool LFX_Packer::ClearsSides(const LFX_Circle& circle) const {
    return Room(circle) >= room_at_side * (circle.radius - measures_.spacing);
}

// By more than a sliver, which the eye forgives and a tight packing needs.
bool LFX_Packer::LiesOnAnother(const LFX_Circle& circle) {
    return FindOverlap(circle, {nobody, nobody}, measures_.line_height * forgiven_lap) != nobody;
}

bool LFX_Packer::FitsCorner(const LFX_Circle& circle) {
    return Room(circle) + forgiven_gap >= circle.radius - measures_.spacing &&
           !LiesOnAnother(circle) && IsInside(circle.centre);
}

bool LFX_Packer::IsInside(LFX_Point point) {
    effort_.Spend(outline_points_);
    return polygons_.Contains(point);
}
