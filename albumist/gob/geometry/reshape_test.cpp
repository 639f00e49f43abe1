#include "albumist/gob/geometry/reshape.h"

#include <random>

#include "albumist/gob/gob_test.h"
#include "platform/testing/seed.h"

namespace {

using Rule = O_ReshapeRule;
using Function = O_ReshapeMapFunction;

const UT_Rect drawn_for = Box(10, 20, 110, 70);

UT_Point Reshaped(UT_Point position, Rule rule, double t) {
    O_ReshapeablePoint point(position);
    point.PrepareReshape(drawn_for, {rule, rule});
    point.Reshape(t);
    return point.GetPosition();
}

TEST(Reshaping, Rules) {
    const struct {
        Rule rule;
        UT_Point from;
        double t;
        UT_Point to;
    } cases[] = {
        // At 50 the rectangle is 50 x 100, at 10 it is 10 x 500, and at 1000 it is 1000 x 5.
        {Rule::stretch, {30, 30}, 50, {10, 20}},
        {Rule::outer, {30, 30}, 50, {20, 10}},
        {Rule::outer, {100, 65}, 50, {40, 95}},
        {Rule::outer, {115, 15}, 10, {15, -5}},
        {Rule::outer, {100, 65}, 10, {5, 495}},
        {Rule::outer, {30, 30}, 1000, {20, 2.5}},
        {Rule::inner, {70, 40}, 50, {35, 45}},
        {Rule::inner, {70, 45}, 10, {10, 250}},
        {Rule::inner, {60, 40}, 1000, {500, 0}},
        {Rule::left_or_top, {90, 30}, 50, {50, 60}},
        {Rule::left_or_top, {90, 30}, 1000, {80, 0}},
        {Rule::right_or_bottom, {30, 60}, 50, {0, 40}},
        {Rule::right_or_bottom, {30, 60}, 1000, {920, 5}},
    };
    for (const auto& [rule, from, t, to] : cases) {
        SCOPED_TRACE(testing::Message() << int(rule) << ": " << from.x << ", " << from.y);
        EXPECT_NEAR(Reshaped(from, rule, t).x, to.x, 1e-9);
        EXPECT_NEAR(Reshaped(from, rule, t).y, to.y, 1e-9);
        EXPECT_NEAR(Reshaped(from, rule, drawn_for.Width()).x, from.x - drawn_for.xmin, 1e-9);
        EXPECT_NEAR(Reshaped(from, rule, drawn_for.Width()).y, from.y - drawn_for.ymin, 1e-9);
    }
    EXPECT_THROW(Reshaped({}, Rule::stretch, 0), O_GobException);
    EXPECT_THROW(O_ReshapeablePoint().Reshape(1), O_GobException);
}

TEST(Reshaping, EnvelopesChangeWherePiecesCross) {
    const Function rising({.a = 1}), falling({.a = -1, .b = 10});
    const Function lower = Function::Minimum(rising, falling);
    ASSERT_EQ(lower.intervals().size(), 2u);
    EXPECT_EQ(lower.intervals()[0].end, 5);
    EXPECT_EQ(lower.Evaluate(7), 3);
    EXPECT_EQ(Function::Maximum(rising, falling).Evaluate(2), 8);
    EXPECT_EQ(Function::Minimum(lower, lower).intervals().size(), 2u);

    const Function one({.b = 1});
    EXPECT_EQ(Function::SolveRatio(falling, one, 4)->t, 6);
    const auto nearest = Function::SolveRatio(lower, one, 6);
    EXPECT_EQ(nearest->t, 5);
    EXPECT_FALSE(nearest->exact);
    EXPECT_FALSE(Function::SolveRatio(one, one, 2));
}

// The bounds as functions say what reshaping then does, whatever the rules and restrictions.
TEST(Reshaping, BoundsAreForeseen) {
    std::mt19937 random(platform::TestSeed());
    const auto up_to = [&](int last) { return std::uniform_int_distribution(0, last)(random); };
    for (int trial = 0; trial < 300; trial++) {
        const double t = 20 + up_to(300);
        std::optional<O_ReshapeMapFuncBounds> foreseen;
        std::optional<UT_Rect> reached;
        for (int part = 0; part < 4; part++) {
            const O_ReshapeSettings settings = {
                {Rule(up_to(5)), Rule(up_to(5))}, O_ReshapeRestriction(1 + up_to(3)), up_to(8)};
            const double x = up_to(100), y = 10 + up_to(50);
            O_ReshapeableBox box;
            box.SetFromRect(Box(x, y, x + 1 + up_to(30), y + 1 + up_to(30)));
            box.PrepareReshape(drawn_for, settings.rules);
            const O_ReshapeMapFuncBounds bounds = box.GetReshapeMapBounds(settings);
            box.Reshape(t, settings);
            foreseen = foreseen ? foreseen->Union(bounds) : bounds;
            reached = reached ? reached->Union(box.GetBounds()) : box.GetBounds();
        }
        ASSERT_THAT(Box(foreseen->xmin.Evaluate(t), foreseen->ymin.Evaluate(t),
                        foreseen->xmax.Evaluate(t), foreseen->ymax.Evaluate(t)),
                    IsRectNear(*reached, 0.05))
            << "trial " << trial;
    }
}

TEST(Reshaping, ProportionsAreKeptAtTheAnchor) {
    using Restriction = O_ReshapeRestriction;
    const std::tuple<Restriction, int, UT_Rect> cases[] = {
        {Restriction::by_bounds, 0, Box(0, 0, 10, 40)},
        {Restriction::aspect_grow, 0, Box(0, 0, 40, 40)},
        {Restriction::aspect_shrink, 0, Box(0, 30, 10, 40)},
        {Restriction::aspect_shrink, 7, Box(0, 0, 10, 10)},
        {Restriction::aspect_average, 5, Box(-15, 7.5, 10, 32.5)},
    };
    for (const auto& [restriction, anchor, bounds] : cases) {
        O_ReshapeableBox box;
        box.SetFromRect(Box(10, 20, 30, 40));
        box.PrepareReshape(drawn_for, {});
        box.Reshape(50, {{}, restriction, anchor});
        EXPECT_EQ(box.GetBounds(), bounds);
    }
}

} // namespace
