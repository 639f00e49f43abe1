// One picture in the making. What is drawn later lies on top. All measures are those of a plain
// screen: the same drawing serves every density.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "albumist/skins/colours.h"
#include "platform/draw/geometry.h"
#include "tools/skins/bitmap.h"
#include "tools/skins/shape.h"

namespace skins {

using platform::Size;

// How a box or a disc is painted. The line is inside it.
struct Paint {
    std::optional<Colour> fill = {};
    std::optional<Colour> line = {};
    double line_width = 1;
};

class Easel {
public:
    // It starts out transparent.
    Easel(Size size, int density);
    ~Easel();
    Easel(const Easel&) = delete;
    Easel& operator=(const Easel&) = delete;

    Box bounds() const;

    // Where contours overlap, they leave a hole.
    void Fill(const Shape& shape, Colour colour, int alpha = 255);
    // With round ends and joins.
    void Stroke(const Shape& shape, Colour colour, double width);
    void Cover(Colour colour);
    void PaintBox(const Box& box, double radius, const Paint& paint);
    void PaintDisc(vwd_point centre, double diameter, const Paint& paint);
    // Fills the box with the photo's middle. The photo must outlive the easel.
    void Photo(const Bitmap& photo, const Box& box);
    // One line of plain letters, centred on a point of its baseline.
    void BoldText(const std::string& text, vwd_point middle, double size, Colour colour);

    // What `draw` draws is moved, turned or scaled, lines and all.
    void Placed(const vwd_matrix& placement, const std::function<void()>& draw);

    Bitmap Finish();

private:
    vwd_node* NewPath(const Shape& shape);
    vwd_node* Put(vwd_node* leaf);
    void SetColour(vwd_node* leaf, Colour colour);
    void Check(bool done) const;

    Size size_;
    vwd_rect output_;
    vwd_matrix placement_;
    vwd_context* context_ = nullptr;
    vwd_node* root_ = nullptr;
};

} // namespace skins
