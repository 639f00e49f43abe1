#include "bench/paths/scenes.h"

#include <cmath>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <numbers>
#include <random>
#include <stdexcept>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace {

// Collects one path, outline by outline.
class Pen {
public:
    void move(rip_point p) {
        close();
        points = {p};
    }
    void line(rip_point p) {
        points.push_back(p);
        segments.push_back(rip_segment::line);
    }
    void curve(rip_point a, rip_point b, rip_point p) {
        points.insert(points.end(), {a, b, p});
        segments.push_back(rip_segment::cubic);
    }
    void quadratic(rip_point a, rip_point p) {
        const auto towards = [&](rip_point from) {
            return rip_point{from.x + (a.x - from.x) * 2 / 3, from.y + (a.y - from.y) * 2 / 3};
        };
        curve(towards(points.back()), towards(p), p);
    }
    void close(bool open = false) {
        const bool added = !segments.empty() && !(points.back() == points.front());
        if (added)
            line(points.front());
        if (!segments.empty())
            path->edges.push_back(rip_edge::make(points, segments, open, added));
        points.clear();
        segments.clear();
    }
    Ref<rip_path> take() {
        close();
        return std::exchange(path, make_counted<rip_path>());
    }

private:
    Ref<rip_path> path = make_counted<rip_path>();
    std::vector<rip_point> points;
    std::vector<rip_segment> segments;
};

constexpr float turn = 2 * std::numbers::pi_v<float>;

} // namespace

Scene blob() {
    Scene scene{1000, 1000, {}, {}};
    std::mt19937 random(1);
    std::uniform_real_distribution<float> radius(330, 480);
    const auto at = [&](float i) {
        const float r = radius(random);
        return rip_point{500 + r * std::cos(i * turn / 1000), 500 + r * std::sin(i * turn / 1000)};
    };
    Pen pen;
    pen.move(at(0));
    for (int i = 1; i < 1000; i++) {
        const auto place = float(i);
        if (i % 2)
            pen.line(at(place));
        else
            pen.curve(at(place - 0.7f), at(place - 0.3f), at(place));
    }
    scene.paths.push_back(pen.take());
    return scene;
}

Scene small_shapes() {
    Scene scene{1000, 1000, {}, {}};
    std::mt19937 random(2);
    std::uniform_real_distribution<float> place(0, 990);
    std::uniform_real_distribution<float> size(4, 12);
    Pen pen;
    for (int i = 0; i < 10000; i++) {
        const float x = place(random);
        const float y = place(random);
        const float s = size(random);
        pen.move({x, y});
        if (i % 3 == 0) {
            pen.line({x + s, y + s / 3});
            pen.line({x + s / 4, y + s});
        } else if (i % 3 == 1) {
            pen.line({x + s, y});
            pen.line({x + s, y + s});
            pen.line({x, y + s});
        } else {
            pen.curve({x + s, y}, {x + s, y + s}, {x, y + s});
            pen.curve({x - s / 2, y + s}, {x - s / 2, y}, {x, y});
        }
        scene.paths.push_back(pen.take());
    }
    return scene;
}

static std::string font_file() {
    FcPattern* pattern = FcNameParse(reinterpret_cast<const FcChar8*>("serif"));
    FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
    FcDefaultSubstitute(pattern);
    FcResult result;
    FcPattern* font = FcFontMatch(nullptr, pattern, &result);
    FcPatternDestroy(pattern);
    FcChar8* file = nullptr;
    if (!font || FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch)
        throw std::runtime_error("no font is installed");
    const std::string name = reinterpret_cast<const char*>(file);
    FcPatternDestroy(font);
    return name;
}

Scene glyphs() {
    Scene scene{1000, 1400, {}, {}};
    FT_Library library;
    FT_Face face;
    if (FT_Init_FreeType(&library) || FT_New_Face(library, font_file().c_str(), 0, &face))
        throw std::runtime_error("the font cannot be opened");
    FT_Set_Pixel_Sizes(face, 0, 18);

    struct Target {
        Pen pen;
        float x, y;
        rip_point at(const FT_Vector* v) const {
            return {x + float(v->x) / 64, y - float(v->y) / 64};
        }
    } target{{}, 20, 30};
    FT_Outline_Funcs functions{};
    functions.move_to = [](const FT_Vector* to, void* user) {
        auto& t = *static_cast<Target*>(user);
        t.pen.move(t.at(to));
        return 0;
    };
    functions.line_to = [](const FT_Vector* to, void* user) {
        auto& t = *static_cast<Target*>(user);
        t.pen.line(t.at(to));
        return 0;
    };
    functions.conic_to = [](const FT_Vector* a, const FT_Vector* to, void* user) {
        auto& t = *static_cast<Target*>(user);
        t.pen.quadratic(t.at(a), t.at(to));
        return 0;
    };
    functions.cubic_to = [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* to,
                            void* user) {
        auto& t = *static_cast<Target*>(user);
        t.pen.curve(t.at(a), t.at(b), t.at(to));
        return 0;
    };
    const std::string text = "The quick brown fox jumps over 13 lazy dogs & sleeps. ";
    for (size_t i = 0; target.y < 1380; i++) {
        FT_Load_Char(face, FT_ULong(text[i % text.size()]), FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
        FT_Outline_Decompose(&face->glyph->outline, &functions, &target);
        scene.paths.push_back(target.pen.take());
        if (scene.paths.back()->edges.empty())
            scene.paths.pop_back();
        target.x += float(face->glyph->advance.x) / 64;
        if (target.x > 970) {
            target.x = 20;
            target.y += 22;
        }
    }
    FT_Done_Face(face);
    FT_Done_FreeType(library);
    return scene;
}

Scene hairlines() {
    Scene scene{1000, 1000, {}, make_counted<rip_stroke_style>()};
    scene.stroke->draw_style = rip_draw_style::stroked;
    scene.stroke->width = 1;
    std::mt19937 random(3);
    std::uniform_real_distribution<float> place(10, 990);
    Pen pen;
    for (int i = 0; i < 300; i++) {
        pen.move({place(random), place(random)});
        pen.line({place(random), place(random)});
        pen.curve({place(random), place(random)}, {place(random), place(random)},
                  {place(random), place(random)});
        pen.close(true);
        scene.paths.push_back(pen.take());
    }
    return scene;
}
