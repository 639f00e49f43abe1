// What the placement, the order and the influences make of the particles in a square.
#include "albumist/LustraEffects/Lfx/effects_test.h"
#include "albumist/LustraEffects/Lfx/packer.h"

namespace lfx_test {
namespace {

class Arrangement : public Effects {
protected:
    Arrangement() { values.graphics.resize(1); }

    std::vector<LFX_Particle> Pack() const {
        LFX_EdgeShape shape = Square();
        shape.Scale(LFX_page_units, LFX_page_units);
        shape.Translate(offset.x, offset.y);
        LFX_Packer packer([](int, std::string_view) { return true; });
        EXPECT_EQ(packer.Pack(shape, values), LFX_State::done);
        return packer.particles();
    }
    // The sum of the radii of the particles near a place.
    double BulkAt(LFX_Point place) const {
        double bulk = 0;
        for (const LFX_Particle& particle : Pack())
            if ((particle.centre - place).Length() < 12)
                bulk += particle.radius;
        return bulk;
    }

    static constexpr LFX_Point middle = {50, 50}, top = {50, 88}, left = {12, 50}, right = {88, 50};
    LFX_ParticleValues values;
    LFX_Vector offset;
};

TEST_F(Arrangement, TheBiasKeepsSomeLargeAndShrinksTheOthers) {
    const std::tuple<LFX_Placement, LFX_Point, LFX_Point> cases[] = {
        {{.bias = LFX_Placement::direction}, top, left},
        {{.bias = LFX_Placement::direction, .direction_angle = 90}, right, top},
        {{.bias = LFX_Placement::face, .direction_angle = 270}, left, top},
        {{.bias = LFX_Placement::to_edge}, top, middle},
        {{.bias = LFX_Placement::from_edge}, middle, top},
    };
    for (const auto& [placement, large, small] : cases) {
        values.placement = placement;
        values.placement.strength = 100;
        EXPECT_GT(BulkAt(large), 3 * BulkAt(small)) << placement.bias;
    }
    values.placement.trim = true;
    EXPECT_THAT(Pack(), testing::Each(testing::Field(&LFX_Particle::radius, testing::Ge(0.625))));
}

// The packer squeezes the outline for the eccentricity, and a Transform may have moved it.
TEST_F(Arrangement, TheFrontAndTheMiddleAreThoseOfTheOutlineAsItCame) {
    values.placement = {.bias = LFX_Placement::direction, .strength = 100};
    values.render_order.order = LFX_RenderOrder::from_centre;
    for (const double eccentricity : {20, 80})
        for (const LFX_Vector moved : {LFX_Vector{}, {300, -200}}) {
            values.packing.eccentricity.value = eccentricity;
            offset = moved;
            const std::vector<LFX_Particle> particles = Pack();
            const auto largest = std::ranges::max(particles, {}, &LFX_Particle::radius);
            EXPECT_GT(largest.centre.y - moved.y, 85) << eccentricity;
            EXPECT_TRUE(std::ranges::is_sorted(particles, {}, [&](const LFX_Particle& p) {
                return (p.centre - moved - middle).Length();
            })) << eccentricity;
        }
}

TEST_F(Arrangement, EachOrderDrawsItsOwnFirst) {
    using Key = double (*)(const LFX_Particle&);
    const std::tuple<int, int, Key> cases[] = {
        {LFX_RenderOrder::smallest_first, LFX_RenderOrder::largest_first,
         [](const LFX_Particle& p) { return p.radius; }},
        {LFX_RenderOrder::from_edge, LFX_RenderOrder::to_edge,
         [](const LFX_Particle& p) { return p.edge_distance; }},
        {LFX_RenderOrder::from_centre, LFX_RenderOrder::to_centre,
         [](const LFX_Particle& p) { return (p.centre - middle).Length(); }},
    };
    for (const auto& [rising, falling, key] : cases) {
        values.render_order.order = rising;
        EXPECT_TRUE(std::ranges::is_sorted(Pack(), {}, key)) << rising;
        EXPECT_LT(key(Pack().front()), key(Pack().back())) << rising;
        values.render_order.order = falling;
        EXPECT_TRUE(std::ranges::is_sorted(Pack(), std::greater(), key)) << falling;
    }
    values.render_order = {LFX_RenderOrder::direction, 90};
    EXPECT_LT(Pack().front().centre.x, 2);
    EXPECT_GT(Pack().back().centre.x, 98);
}

TEST_F(Arrangement, GraphicsAreLimitedOrDealtOutBySize) {
    values.graphics.resize(2);
    values.placement.separate_by_size = true;
    values.graphics[1].limited = true;
    values.graphics[1].max = 2;
    const std::vector<LFX_Particle> particles = Pack();
    EXPECT_EQ(std::ranges::count(particles, 1, &LFX_Particle::graphic), 2);
    for (const LFX_Particle& particle : particles)
        EXPECT_NEAR(particle.radius, particle.graphic ? 2.65 : 1.72, 0.48);

    values.packing.max_size = values.packing.min_size;
    EXPECT_EQ(std::ranges::count(Pack(), 1, &LFX_Particle::graphic), 0);
}

TEST_F(Arrangement, InfluencesTurnTheTopOfAPicture) {
    const auto top_of = [](const LFX_Particle& p) {
        return LFX_Vector::FromAngle(p.rotation).TurnLeft();
    };
    values.graphics[0].centre.strength = 1;
    for (const LFX_Particle& particle : Pack())
        EXPECT_NEAR(top_of(particle).Dot((particle.centre - middle).Normalise()), 1, 1e-9);
    values.graphics[0] = {};
    values.graphics[0].to_edge.strength = 1;
    for (const LFX_Particle& particle : Pack())
        if (particle.centre.x < 5 && std::abs(particle.centre.y - 50) < 40) {
            EXPECT_NEAR(top_of(particle).x, -1, 1e-9);
        }

    // In the picture: red above blue, turned so that red is on the right.
    WritePicture({0xFF0000, 0xFF0000, 0x0000FF, 0x0000FF});
    LFX_ParticleParams& particles = AddParticles();
    particles.packing.min_size = particles.packing.max_size = 200;
    particles.graphics[0].towards = {.strength = 1, .angle = 90};
    Generate();
    EXPECT_EQ(ColourAt(8, 25), 0x0000FFu);
    EXPECT_EQ(ColourAt(42, 25), 0xFF0000u);
}

} // namespace
} // namespace lfx_test
