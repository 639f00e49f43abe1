// The kinds of artwork. Each adds the nodes that the program looks for, so that a design is only
// what one sees. Borders are drawn on A4 across, frames round a photo of 120 x 80 and text frames
// round a text of 60 x 10, all with the origin at the lower left. Clip-art is drawn round the
// origin.
#pragma once

#include "tools/art/drawing.h"

namespace art {

constexpr Point page_size = {297, 210}, photo_size = {120, 80}, text_size = {60, 10};
constexpr double page_width = page_size.real(), page_height = page_size.imag();

struct Kit {
    std::string folder, type, name;
    Drawing drawing;
    std::string members = {}; // Of the document.
};
using Kits = std::vector<Kit>;

// Two corners of the place that a border leaves for photos.
struct Area {
    Point low = {16, 16}, high = page_size - Point(16, 16);
    Rule rule = Rule::outer;
};

// The square of a border that its thumbnail shows.
struct Detail {
    Point low = 0;
    double side = 130;
};

Path Page(double inset = 0);
Drawing Ground(Colour top, Colour bottom);
Kit Border(std::string name, Drawing drawing, Area area = {}, Detail detail = {});

Path Mat(double margin, double foot = 0);
Path RoundedMat(double margin, double radius);
Path MatSides(double margin); // Four lines, so that dashes start anew at each corner.
Drawing Photo(Point size = photo_size);
Drawing PhotoOn(Colour paper); // With a clean edge, also where it lies askew.
Drawing Shadow(const Path& outline, Colour colour, double radius = 2.6);
Drawing Card(Colour paper, Colour shade, double margin = 2.8); // With its photo.
// The ornament is drawn for the lower left corner, round the origin.
Drawing AtCorners(Point low, Point high, const Drawing& ornament);
Kit Frame(std::string name, Drawing drawing, Path bounds);

Path Plate(double side, double margin, double radius = 0);
Drawing Words(Colour ink);
Kit TextFrame(std::string name, Colour ink, Drawing behind, Path bounds);
Kit BareText(std::string name, Colour ink);
// On paper of the same colour the veil is not seen. On a photo it keeps the words readable.
Kit VeiledText(std::string name, Colour ink, Colour veil);
Kit Caption(std::string name, Colour ink, Colour plate);

Kit ClipArt(std::string name, Drawing drawing);
// The point by which a piece is dragged, and which says what it is dropped on.
Drawing Hotspot(Point at);

// The colour must not be near grey: those stay as they are.
Kit Recolourable(Colour base, Kit kit);
Kit WithEffect(std::string_view file, Kit kit);

std::string FileName(std::string_view name);
std::string KitPath(const Kit& kit, std::string_view group); // Below the art folder.
std::string KitFile(const Kit& kit, std::string_view group);

} // namespace art
