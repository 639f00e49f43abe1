// The things that are drawn. Each serves as ornament, as clip-art and as particle. A `reach` is
// the way from a motif's foot to its tip, so it gives both size and direction.
#pragma once

#include "tools/art/drawing.h"

namespace art {

// ---- Plants

struct Foliage {
    Colour colour;
    int leaves = 9;
    double size = 14;
    double width = 0.24;
    bool round = false; // Round leaves grow in pairs.
    Colour rib = white;
};
Drawing Leaf(Point at, Point reach, const Foliage& kind, double bend = 0.07);
Drawing Sprig(Point at, Point reach, double curl, const Foliage& kind, int seed);
Drawing Fern(Point at, Point reach, double curl, Colour colour, int fronds = 16);
Drawing Berries(Point at, Point reach, Colour berry, Colour stem, int seed, double radius);
Drawing Rose(Point at, double radius, Colour petal, Colour root, int seed);
Drawing Daisy(Point at, double radius, Colour petal, Colour eye, int petals = 13);
Drawing Fir(Point at, double height, Colour colour, bool near); // A near one has light and snow.
Drawing Bouquet(int seed);                                      // For a lower left corner.

// ---- Sky and sea

Path Heart();
Path Sparkle(Point at, double radius);
Drawing SoftStar(Point at, double radius, Colour colour, double angle = 90);
Drawing Snowflake(Point at, double radius, Colour colour, int seed);
Drawing Cloud(Point at, double radius, Colour top, Colour bottom);
Drawing Moon(Point at, double radius, Colour colour); // Asleep.
Drawing Rainbow(Point at, double radius);
Drawing Sun(Point at, double radius);
Drawing Gull(Point at, double radius, Colour colour);
Drawing Boat(Point at, double size);
Drawing Lighthouse(Point at, double height);
Drawing Shell(Point at, Point reach, Colour colour);
Drawing Starfish(Point at, Point reach, Colour colour);
Path Wave(double level, double height, int crests, double phase); // All of the page below it.

// ---- Things

Drawing Balloon(Point at, Point reach, Colour colour, Point hand);
Drawing Bunting(Point from, Point to, double sag, int flags, const Colours& colours, double size);
Drawing Confetto(Point at, Colour colour, Random& random);
Drawing Cabin(Point at, double width); // Snowed in, with a light in its window.
Drawing Compass(Point at, double radius, Colour ink, Colour north, Colour paper);
Drawing Plane(Point at, Point reach, Colour colour);
Drawing Postmark(Point at, Point reach, Colour ink);
enum class Print { stripes, dots, plain };
Drawing Tape(Point at, double angle, Point size, Colour colour, Print print);
Drawing Fan(double radius, Colour colour, double width, int ribs);
Points Torn(Point from, Point to, int seed, double roughness = 1.6);
Drawing Gingham(Colour colour, double period); // A tile, like the next.
Drawing PolkaDots(Colour colour, double period, double radius);

// Places on the page, at least `gap` apart, each as likely as `density` says.
Points Scatter(int seed, int count, double gap, const std::function<double(Point)>& density);

} // namespace art
