#include "tools/skins/shape.h"

#include <charconv>
#include <numbers>
#include <stdexcept>
#include <string>

namespace skins {
namespace {

// How far along its tangents the handles of a quarter circle lie.
constexpr double arc_handle = 0.5522847498;

vwd_point Between(vwd_point from, vwd_point to, double part) {
    return {from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part};
}

void LineTo(Contour& contour, vwd_point to) {
    if (contour.points.empty() || contour.points.back().at != to)
        contour.points.push_back(vwd_corner(to.x, to.y));
}

void CurveTo(Contour& contour, vwd_point leave, vwd_point arrive, vwd_point to) {
    contour.points.back().out = leave;
    contour.points.push_back({arrive, to, to});
}

// A curve that leaves towards the corner and arrives from it.
void BendTo(Contour& contour, vwd_point corner, vwd_point to, double pull) {
    const vwd_point from = contour.points.back().at;
    if (from != to)
        CurveTo(contour, Between(from, corner, pull), Between(to, corner, pull), to);
}

void Close(Contour& contour) {
    contour.closed = true;
    if (contour.points.size() > 1 && contour.points.back().at == contour.points.front().at) {
        contour.points.front().in = contour.points.back().in;
        contour.points.pop_back();
    }
}

class FigureParser {
public:
    explicit FigureParser(std::string_view text) : rest_(text) {}

    Figures Parse() {
        while (SkipBlanks()) {
            const char command = rest_.front();
            rest_.remove_prefix(1);
            if (command >= 'A' && command <= 'Z')
                ParsePathCommand(command);
            else
                ParseFigure(command);
        }
        return std::move(figures_);
    }

private:
    bool SkipBlanks() {
        rest_.remove_prefix(std::min(rest_.find_first_not_of(" ;"), rest_.size()));
        return !rest_.empty();
    }

    [[noreturn]] void Fail() const {
        throw std::invalid_argument("A figure is wrong before \"" + std::string(rest_) + "\".");
    }

    double Number() {
        SkipBlanks();
        double value = 0;
        const auto [end, error] = std::from_chars(rest_.begin(), rest_.end(), value);
        if (error != std::errc())
            Fail();
        rest_.remove_prefix(static_cast<size_t>(end - rest_.begin()));
        return value;
    }

    vwd_point Place() { return {Number(), Number()}; }

    void ParseFigure(char kind) {
        if (kind == 'r') {
            const Box box = {Number(), Number(), Number(), Number()};
            figures_.lines.push_back(RoundedBox(box, Number()).front());
        } else if (kind == 'o' || kind == 'd') {
            const vwd_point centre = Place();
            Shape& shape = kind == 'o' ? figures_.lines : figures_.dots;
            shape.push_back(Circle(centre, Number()).front());
        } else {
            Fail();
        }
    }

    void ParsePathCommand(char command) {
        if (command == 'M')
            figures_.lines.emplace_back();
        if (figures_.lines.empty())
            Fail();
        Contour& contour = figures_.lines.back();
        switch (command) {
        case 'M':
        case 'L':
            return LineTo(contour, Place());
        case 'H':
            return LineTo(contour, {Number(), contour.points.back().at.y});
        case 'V':
            return LineTo(contour, {contour.points.back().at.x, Number()});
        case 'C': {
            const vwd_point points[] = {Place(), Place(), Place()};
            return CurveTo(contour, points[0], points[1], points[2]);
        }
        case 'Q': {
            const vwd_point points[] = {Place(), Place()};
            return BendTo(contour, points[0], points[1], 2.0 / 3);
        }
        case 'Z':
            return Close(contour);
        default:
            Fail();
        }
    }

    std::string_view rest_;
    Figures figures_;
};

} // namespace

Shape RoundedBox(const Box& box, double radius) {
    const double left = box.x;
    const double top = box.y;
    const double right = left + box.width;
    const double bottom = top + box.height;
    Contour contour;
    LineTo(contour, {right - radius, top});
    BendTo(contour, {right, top}, {right, top + radius}, arc_handle);
    LineTo(contour, {right, bottom - radius});
    BendTo(contour, {right, bottom}, {right - radius, bottom}, arc_handle);
    LineTo(contour, {left + radius, bottom});
    BendTo(contour, {left, bottom}, {left, bottom - radius}, arc_handle);
    LineTo(contour, {left, top + radius});
    BendTo(contour, {left, top}, {left + radius, top}, arc_handle);
    Close(contour);
    return {contour};
}

Shape Circle(vwd_point centre, double radius) {
    return RoundedBox({centre.x - radius, centre.y - radius, 2 * radius, 2 * radius}, radius);
}

Figures ParseFigures(std::string_view text) {
    return FigureParser(text).Parse();
}

vwd_matrix Moved(double x, double y) {
    return {.tx = x, .ty = y};
}

vwd_matrix Scaled(double x, double y) {
    return {.a = x, .d = y};
}

vwd_matrix Turned(double degrees, vwd_point about) {
    vwd_matrix turn;
    vwd_set_rotation_matrix(&turn, degrees * std::numbers::pi / 180);
    return Moved(-about.x, -about.y) * turn * Moved(about.x, about.y);
}

vwd_matrix operator*(const vwd_matrix& first, const vwd_matrix& second) {
    vwd_matrix both;
    vwd_multiply_matrices(&first, &second, &both);
    return both;
}

} // namespace skins
