#include "tools/skins/easel.h"

#include <algorithm>
#include <stdexcept>

namespace skins {
namespace {

// Pictures are drawn this much larger and then reduced, which also smooths the edges of turned
// photos and keeps letters free of hinting.
constexpr int oversampling = 2;

constexpr char font_face[] = "Noto Sans";

} // namespace

Easel::Easel(Size size, int density) : size_(size) {
    const int scale = density * oversampling;
    output_ = {0, 0, size.width * scale, size.height * scale};
    placement_ = Scaled(scale, scale);
    char error[vwd_error_text_size];
    context_ = vwd_create_callback_context(1, &output_, nullptr, nullptr, nullptr, nullptr, error);
    if (!context_)
        throw std::runtime_error(error);
    vwd_set_default_antialias(context_, VWD_RENDER_ANTIALIAS);
    vwd_set_default_image_smoothing(context_, VWD_RENDER_SMOOTH);
    vwd_set_default_precise_placement(context_, VWD_RENDER_PRECISE);
    root_ = vwd_create_group(context_, VWD_GROUP_OVER, true);
}

Easel::~Easel() {
    vwd_destroy_node(context_, root_);
    vwd_destroy_context(context_);
}

Box Easel::bounds() const {
    return {0, 0, static_cast<double>(size_.width), static_cast<double>(size_.height)};
}

void Easel::Fill(const Shape& shape, Colour colour, int alpha) {
    vwd_node* leaf = Put(NewPath(shape));
    Check(vwd_set_fill(context_, leaf, VWD_FILL_EVEN_ODD));
    Check(vwd_set_alpha(context_, leaf, alpha));
    SetColour(leaf, colour);
}

void Easel::Stroke(const Shape& shape, Colour colour, double width) {
    vwd_node* leaf = Put(NewPath(shape));
    Check(
        vwd_set_stroke(context_, leaf, width, VWD_JOIN_ROUND, VWD_CAP_ROUND, 1, 0, 0, nullptr, 0));
    SetColour(leaf, colour);
}

void Easel::Cover(Colour colour) {
    Fill(RoundedBox(bounds()), colour);
}

void Easel::PaintBox(const Box& box, double radius, const Paint& paint) {
    // The fill ends under the middle of the line, so that neither shows at the other's edge.
    const auto outline = [&](double inset) {
        return RoundedBox(box.Inset(inset), std::max(0.0, radius - inset)).front();
    };
    if (paint.fill)
        Fill({outline(paint.line ? paint.line_width / 2 : 0)}, *paint.fill);
    if (paint.line)
        Fill({outline(0), outline(paint.line_width)}, *paint.line);
}

void Easel::PaintDisc(vwd_point centre, double diameter, const Paint& paint) {
    const double radius = diameter / 2;
    PaintBox({centre.x - radius, centre.y - radius, diameter, diameter}, radius, paint);
}

void Easel::Photo(const Bitmap& photo, const Box& box) {
    const double scale = std::max(box.width / photo.width, box.height / photo.height);
    const int width = std::min(photo.width, static_cast<int>(box.width / scale + 0.5));
    const int height = std::min(photo.height, static_cast<int>(box.height / scale + 0.5));
    const uint32_t* first =
        photo.pixels.data() + (photo.height - height) / 2 * photo.width + (photo.width - width) / 2;
    const vwd_matrix placement =
        Scaled(box.width / width, box.height / height) * Moved(box.x, box.y);
    Put(vwd_create_image_node_from_pixels(context_, const_cast<uint32_t*>(first), width, height,
                                          photo.width * 4, &placement,
                                          VWD_IMAGE_OPAQUE | VWD_IMAGE_PYRAMID));
}

void Easel::BoldText(const std::string& text, vwd_point middle, double size, Colour colour) {
    // Advances are whole pixels, so the letters are set large and scaled down.
    constexpr double em = 200;
    vwd_font font;
    font.face = font_face;
    font.matrix = {em, 0, 0, -em};
    font.style = VWD_FONT_BOLD;
    std::vector<vwd_char> letters;
    for (char letter : text)
        letters.push_back({letter, {}, {}, &font});
    const int count = static_cast<int>(letters.size());
    Check(vwd_layout_chars(context_, count, letters.data(), true));
    double width = 0;
    for (vwd_char& letter : letters) {
        letter.position.x = width;
        width += letter.advance.x;
    }
    Placed(Moved(-width / 2, 0) * Scaled(size / em, size / em) * Moved(middle.x, middle.y),
           [&] { SetColour(Put(vwd_create_text_node(context_, count, letters.data())), colour); });
}

void Easel::Placed(const vwd_matrix& placement, const std::function<void()>& draw) {
    const vwd_matrix before = placement_;
    placement_ = placement * before;
    draw();
    placement_ = before;
}

Bitmap Easel::Finish() {
    Bitmap large = {output_.x1, output_.y1, {}};
    large.pixels.resize(static_cast<size_t>(large.width * large.height));
    Check(vwd_read_pixels(context_, root_, 1, &output_, large.pixels.data(), large.width * 4,
                          VWD_FORMAT_BGRA, nullptr));
    return large.Reduced(oversampling);
}

vwd_node* Easel::NewPath(const Shape& shape) {
    std::vector<vwd_contour> contours;
    for (const Contour& contour : shape)
        contours.push_back(contour.closed ? vwd_closed_contour(contour.points)
                                          : vwd_open_contour(contour.points));
    return vwd_create_path_node(context_, static_cast<int>(contours.size()), contours.data());
}

vwd_node* Easel::Put(vwd_node* leaf) {
    Check(leaf != nullptr);
    Check(vwd_set_transform_levels(context_, leaf, 1));
    Check(vwd_set_transform(context_, leaf, 0, &placement_));
    Check(vwd_insert_child_slots(context_, root_, 0, 1));
    Check(vwd_set_child(context_, root_, leaf, 0, true));
    return leaf;
}

void Easel::SetColour(vwd_node* leaf, Colour colour) {
    Check(vwd_set_colour(context_, leaf, platform::Red(colour), platform::Green(colour),
                         platform::Blue(colour)));
}

void Easel::Check(bool done) const {
    if (done)
        return;
    const char* text = nullptr;
    vwd_get_error(context_, &text);
    throw std::runtime_error(text ? text : "The renderer failed.");
}

} // namespace skins
