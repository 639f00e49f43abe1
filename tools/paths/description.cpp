#include "tools/paths/description.h"

#include <istream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace {

class Reader {
public:
    Description read(std::istream& input) {
        std::string line;
        for (int number = 1; std::getline(input, line); number++) {
            words = std::istringstream(line);
            std::string word;
            if (!(words >> word) || word[0] == '#')
                continue;
            try {
                instruction(word, line);
            } catch (const std::runtime_error& error) {
                throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
            }
        }
        return std::move(description);
    }

private:
    template <typename T>
    T next() {
        T value;
        if (!(words >> value))
            throw std::runtime_error("a value is missing or wrong");
        return value;
    }

    template <typename T>
    T one_of(const std::map<std::string, T>& names) {
        const auto found = names.find(next<std::string>());
        if (found == names.end())
            throw std::runtime_error("unknown word");
        return found->second;
    }

    void instruction(const std::string& word, const std::string& line) {
        if (word == "size") {
            description.width = next<int>();
            description.height = next<int>();
            if (description.width < 1 || description.width > 10000 || description.height < 1 ||
                description.height > 10000)
                throw std::runtime_error("the size must be 1 to 10000");
        } else if (word == "edges") {
            now.smooth = one_of<bool>({{"smooth", true}, {"sampled", false}});
        } else if (word == "flatness") {
            now.flatness = next<float>();
        } else if (word == "colour") {
            words >> std::hex;
            now.colour = next<unsigned>();
        } else if (word == "fill") {
            now.style = make_counted<rip_stroke_style>();
            now.style->draw_style =
                one_of<rip_draw_style>({{"odd_even", rip_draw_style::odd_even},
                                        {"nonzero_winding", rip_draw_style::nonzero_winding},
                                        {"winding_counting", rip_draw_style::winding_counting}});
        } else if (word == "stroke") {
            stroke();
        } else if (word == "clip") {
            clip();
        } else if (word == "unclip") {
            if (now.clips.empty())
                throw std::runtime_error("there is no clip");
            now.clips.pop_back();
        } else if (word == "path" || word == "raster") {
            Drawing drawing = now;
            if (word == "raster") {
                constexpr int smooth = -1;
                const int mode = one_of<int>({{"smooth", smooth},
                                              {"0", 0},
                                              {"1", 1},
                                              {"2", 2},
                                              {"3", 3},
                                              {"4", 4},
                                              {"5", 5},
                                              {"6", 6}});
                drawing.alpha_map = mode == smooth;
                if (mode != smooth)
                    drawing.bitmap_mode = mode;
            }
            drawing.text = line;
            drawing.path = path();
            description.drawings.push_back(drawing);
        } else {
            throw std::runtime_error("unknown instruction " + word);
        }
    }

    void stroke() {
        now.style = make_counted<rip_stroke_style>();
        rip_stroke_style& style = *now.style;
        style.draw_style = rip_draw_style::stroked;
        for (std::string word; words >> word;) {
            if (word == "width")
                style.width = next<float>();
            else if (word == "join")
                style.join = one_of<rip_join>({{"round", rip_join::round},
                                               {"miter", rip_join::miter},
                                               {"bevel", rip_join::bevel}});
            else if (word == "cap")
                style.cap = one_of<rip_cap>({{"round", rip_cap::round},
                                             {"butt", rip_cap::butt},
                                             {"projected", rip_cap::projected}});
            else if (word == "miter")
                style.miter_limit = next<float>();
            else if (word == "dash")
                style.dashes.push_back(next<float>());
            else if (word == "offset")
                style.dash_offset = next<float>();
            else if (word == "matrix")
                for (double* value :
                     {&style.matrix.a, &style.matrix.b, &style.matrix.c, &style.matrix.d})
                    *value = next<double>();
            else
                throw std::runtime_error("unknown word " + word);
        }
    }

    void clip() {
        Clip clip;
        const auto start = words.tellg();
        const auto word = next<std::string>();
        if (word == "box") {
            clip.box = rip_box{next<float>(), next<float>(), next<float>(), next<float>()};
        } else {
            clip.outside = word == "outside";
            if (!clip.outside)
                words.seekg(start);
            clip.path = path();
        }
        now.clips.push_back(clip);
    }

    Ref<rip_path> path() {
        auto path = make_counted<rip_path>();
        std::vector<rip_point> points;
        std::vector<rip_segment> segments;
        const auto finish = [&](bool closed) {
            if (points.empty())
                return;
            // As the path builder does: areas are always closed, open lines remember it.
            const bool added = points.back() != points.front();
            if (added) {
                points.push_back(points.front());
                segments.push_back(rip_segment::line);
            }
            path->edges.push_back(rip_edge::make(points, segments, !closed, added));
            points.clear();
            segments.clear();
        };
        const auto point = [&] {
            const auto x = next<float>();
            points.push_back({x, next<float>()});
        };
        for (char letter; words >> letter;) {
            if (letter == 'M') {
                finish(false);
                point();
            } else if (points.empty()) {
                throw std::runtime_error("an outline begins with M");
            } else if (letter == 'L') {
                segments.push_back(rip_segment::line);
                point();
            } else if (letter == 'C') {
                segments.push_back(rip_segment::cubic);
                point();
                point();
                point();
            } else if (letter == 'Z') {
                finish(true);
            } else {
                throw std::runtime_error("expected M, L, C or Z");
            }
        }
        finish(false);
        return path;
    }

    Description description;
    Drawing now;
    std::istringstream words;
};

} // namespace

Description read_description(std::istream& input) {
    return Reader().read(input);
}
