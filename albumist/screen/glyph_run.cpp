#include "albumist/screen/glyph_run.h"

#include <cmath>
#include <numbers>

#include "albumist/screen/glyph_run_record.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/vwd_int.h"

// Without antialiasing a font is drawn at a whole number of pixels and turned by tenths of a
// degree; letters then stand on whole pixels along their baseline. Everything else is drawn through
// an exact transform.
namespace {

// A far away text must not overflow anything before the back end refuses it.
double Bounded(double x) {
    constexpr double farthest = 1e8;
    return x > -farthest ? std::min(x, farthest) : -farthest;
}

vwd_matrix2 Rotation(int tenths) {
    constexpr int quarter = 900;
    if (tenths % quarter == 0) {
        constexpr int sines[] = {0, 1, 0, -1};
        const int turns = (tenths / quarter % 4 + 4) % 4;
        const double sine = sines[turns];
        const double cosine = sines[(turns + 1) % 4];
        return {cosine, -sine, -sine, -cosine};
    }
    const double angle = tenths * std::numbers::pi / 1800;
    return {std::cos(angle), -std::sin(angle), -std::sin(angle), -std::cos(angle)};
}

vwd_matrix2 Rounded(const vwd_matrix2& m) {
    const auto round = [](double x) { return std::floor(x * 65536 + 0.5) / 65536; };
    return {round(m.a), round(m.b), round(m.c), round(m.d)};
}

vwd_run_font SetUpFont(vwd_context& context, const vwd_text_font& given, const vwd_matrix2& device,
                       bool grey) {
    vwd_run_font font;
    vwd_matrix2& m = font.matrix;
    vwd_multiply_matrices2(&given.matrix, &device, &m);
    const double determinant = vwd_get_matrix2_determinant(&m);
    if (!(std::fabs(determinant) > 1e-10))
        return font;
    font.scale_along = vwd_hypot(m.a, m.b);
    const double across = determinant / font.scale_along;
    const double shear = (m.a * m.c + m.b * m.d) / determinant;
    const int pixels = vwd_font_pixels(std::fabs(across));
    // Whole tenths, but a right angle must not become a tenth less by a rounding error.
    const double tenths = std::atan2(m.b, m.a) * (-1800 / std::numbers::pi);
    const int escapement = static_cast<int>(tenths + std::copysign(1e-6, tenths));
    font.style = given.style;
    font.transformed = std::fabs(shear) > 0.00001 ||
                       std::fabs(font.scale_along + across) > 0.00001 ||
                       std::fabs(across) > vwd_largest_font;
    font.baseline = escapement % 1800 == 0  ? vwd_run_font::level
                    : escapement % 900 == 0 ? vwd_run_font::upright
                                            : vwd_run_font::slanted;
    const vwd_matrix2 exact = {m.a / pixels, m.b / pixels, m.c / pixels, m.d / pixels};
    font.set = vwd_get_glyph_set(context, given.face, pixels, given.style, grey,
                                 grey || font.transformed ? Rounded(exact) : Rotation(escapement));
    return font;
}

// Puts letters on whole pixels along a baseline. Each one goes to the side that keeps the error of
// the one before, so that equal distances stay equal.
class Baseline {
public:
    void Start(const vwd_text_char& character, const vwd_glyph_place& place) {
        first_ = place;
        font_ = character.font;
        paint_ = character.paint;
        position_ = 0;
        error_ = 0;
    }

    // False when the character does not continue the line.
    bool Continue(const vwd_text_char& character, const vwd_run_font& font,
                  vwd_glyph_place& place) {
        if (character.font != font_ || character.paint != paint_)
            return false;
        const double dx = place.at.x - first_.at.x;
        const double dy = place.at.y - first_.at.y;
        const vwd_point direction = {font.matrix.a / font.scale_along,
                                     font.matrix.b / font.scale_along};
        const double along = dx * direction.x + dy * direction.y;
        if (std::fabs(dx * direction.y - dy * direction.x) >= 0.5 || std::floor(along) < position_)
            return false;
        const double floor_error = std::floor(along) - along;
        const double ceiling_error = std::ceil(along) - along;
        const bool down = std::fabs(ceiling_error - error_) > std::fabs(floor_error - error_);
        position_ = down ? std::floor(along) : std::ceil(along);
        error_ = down ? floor_error : ceiling_error;
        place.x = first_.x + vwd_round_to_int(direction.x * position_);
        place.y = first_.y + vwd_round_to_int(direction.y * position_);
        return true;
    }

private:
    vwd_glyph_place first_;
    int font_ = -1;
    int paint_ = -1;
    double position_ = 0;
    double error_ = 0;
};

void PlaceCharacters(vwd_glyph_run& run, const vwd_text& text, const vwd_matrix& device) {
    Baseline baseline;
    run.places.reserve(text.characters.size());
    for (const vwd_text_char& character : text.characters) {
        const vwd_run_font& font = run.fonts[static_cast<size_t>(character.font)];
        vwd_glyph_place place;
        place.at = vwd_mx_apply(device, character.position);
        place.at = {Bounded(place.at.x), Bounded(place.at.y)};
        place.x = vwd_round_to_int(place.at.x);
        place.y = vwd_round_to_int(place.at.y);
        if (!run.grey && !font.transformed && font.set &&
            !baseline.Continue(character, font, place))
            baseline.Start(character, place);
        run.places.push_back(place);
    }
}

vwd_rect ToCells(const vwd_rect& box) {
    return {vwd_cell_start(box.x0), vwd_cell_start(box.y0), vwd_cell_end(box.x1),
            vwd_cell_end(box.y1)};
}

// The boxes of all characters, with those on one line taken together.
vwd_area Cover(vwd_context& context, const vwd_glyph_run& run, const vwd_text& text) {
    std::vector<vwd_rect> cells;
    vwd_rect all;
    vwd_rect line;
    for (size_t i = 0; i < run.places.size(); ++i) {
        const vwd_text_char& character = text.characters[i];
        const vwd_run_font& font = run.fonts[static_cast<size_t>(character.font)];
        if (!font.set)
            continue;
        const vwd_glyph_place& place = run.places[i];
        const bool continues =
            i > 0 && text.characters[i - 1].font == character.font &&
            ((font.baseline == vwd_run_font::level && run.places[i - 1].y == place.y) ||
             (font.baseline == vwd_run_font::upright && run.places[i - 1].x == place.x));
        if (!continues) {
            if (!line.empty())
                cells.push_back(ToCells(line));
            line = {};
        }
        const vwd_rect box = vwd_get_glyph_box(*font.set, static_cast<char32_t>(character.code));
        line = vwd_around(line,
                          {box.x0 + place.x, box.y0 + place.y, box.x1 + place.x, box.y1 + place.y});
        all = vwd_around(all, line);
    }
    if (!line.empty())
        cells.push_back(ToCells(line));
    vwd_area whole;
    vwd_area_set_rect(whole, all);
    return vwd_area_intersect(context, vwd_area_from_rects(context, cells), whole);
}

} // namespace

void vwd_glyph_run_deleter::operator()(vwd_glyph_run* run) const {
    delete run;
}

vwd_glyph_run_ref vwd_text_build_glyph_run(vwd_context& context, const vwd_text& text,
                                           const vwd_matrix& device, bool antialias,
                                           vwd_area& coverage, bool& as_rows) {
    vwd_glyph_run_ref run(new vwd_glyph_run);
    run->grey = antialias;
    coverage = {};
    as_rows = true;
    if (text.characters.empty() || !vwd_is_matrix_invertible(&device))
        return run;
    for (const vwd_text_font& font : text.fonts)
        run->fonts.push_back(SetUpFont(context, font, vwd_mx_linear_part(device), antialias));
    PlaceCharacters(*run, text, device);
    coverage = Cover(context, *run, text);
    // Turned letters of several colours overlap in ways that suit pixels better.
    as_rows =
        antialias || (text.paints.size() == 1 &&
                      std::none_of(run->fonts.begin(), run->fonts.end(),
                                   [](const vwd_run_font& font) { return font.transformed; }));
    return run;
}

void vwd_text_get_glyph_run_memory_usage(const vwd_glyph_run& run, vwd_memory_usage& usage,
                                         bool with_record) {
    usage.fixed += run.places.size() * sizeof(vwd_glyph_place) +
                   run.fonts.size() * sizeof(vwd_run_font) + (with_record ? sizeof run : 0);
}
