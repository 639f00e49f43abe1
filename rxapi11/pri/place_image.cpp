#include "rxapi11/pri/place_image.h"

#include "rxapi11/pri/parameters.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

enum class Centre { on, off, automatic };

// What was asked for.
struct Wishes {
    std::optional<double> width, height; // of the paper
    std::string type;                    // of the paper; empty for none
    bool typed = false;                  // a type was given, even "auto"
    bool landscape = false;
    Centre centre = Centre::automatic;
    bool demand_paper = false;
    bool scale_to_fit = false;
    rip_box area{};

    bool sized() const { return width && height; }
    bool any() const { return !type.empty() || width || height; }
};

// One paper, seen as the sheet for this picture.
struct Candidate {
    int paper = 0;
    float width = 0, height = 0; // the way it is turned
    rip_box area{};              // the picture on it
    bool rotated = false;
    bool centred = false;
    bool acceptable = false;
    bool requested = false;
    bool size_match = false;
    float score = 0;
};

// A text parameter that has to be one of a few words; its index, or nothing with an error pending.
std::optional<int> choice(Core& core, const char* name, int32_t error,
                          std::initializer_list<std::string_view> words, int otherwise) {
    const char* text = nullptr;
    double number = 0;
    if (!pri_get_param(core, name, &text, &number))
        return otherwise;
    if (!text) {
        error_issue(core, error, name, number);
        return std::nullopt;
    }
    auto found = std::ranges::find(words, text);
    if (found == words.end()) {
        error_issue(core, error, name, text);
        return std::nullopt;
    }
    return int(found - words.begin());
}

bool read_size(Core& core, const char* name, std::optional<double>& size) {
    const char* text = nullptr;
    double number = 0;
    if (!pri_get_param(core, name, &text, &number))
        return true;
    if (text)
        return error_issue(core, 702056, name, text);
    if (!(number > 0))
        return error_issue(core, 702056, name, number);
    size = number;
    return true;
}

bool read_switch(Core& core, const char* name, bool& on) {
    const char* text = nullptr;
    double number = 0;
    if (!pri_get_param(core, name, &text, &number))
        return true;
    if (text)
        return error_issue(core, 702015, name, text);
    if (number != 0 && number != 1)
        return error_issue(core, 702015, name, number);
    on = number == 1;
    return true;
}

bool read_wishes(Core& core, Wishes& wishes) {
    pri_area area;
    if (!pri_image_area(core, area) || !read_size(core, "paper_width", wishes.width) ||
        !read_size(core, "paper_height", wishes.height))
        return false;
    wishes.area = {float(area.min_x), float(area.min_y), float(area.max_x), float(area.max_y)};
    if (wishes.width && !wishes.height)
        return error_issue(core, 701003, "paper_height", "paper_width");
    if (wishes.height && !wishes.width)
        return error_issue(core, 701003, "paper_width", "paper_height");

    auto turn = choice(core, "paper_orientation", 702012, {"portrait", "landscape", "auto"}, 2);
    if (!turn)
        return false;
    bool wide = area.max_x - area.min_x > area.max_y - area.min_y;
    wishes.landscape = *turn == 1 || (*turn == 2 && wide);
    auto centre = choice(core, "center_image", 702013, {"on", "off", "auto"}, 2);
    if (!centre)
        return false;
    wishes.centre = Centre(*centre);

    const char* type = nullptr;
    double number = 0;
    if (pri_get_param(core, "paper_type", &type, &number)) {
        if (!type)
            return error_issue(core, 702014, "paper_type", number);
        wishes.typed = true;
        if (std::string_view(type) != "auto")
            wishes.type = type;
    }
    return read_switch(core, "demand_paper", wishes.demand_paper) &&
           read_switch(core, "scale_to_fit", wishes.scale_to_fit);
}

float area_of(const rip_box& box) {
    return box.empty() ? 0 : (box.x1 - box.x0) * (box.y1 - box.y0);
}

rip_box intersection(const rip_box& a, const rip_box& b) {
    return {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
}

void move(rip_box& box, float dx, float dy) {
    box = {box.x0 + dx, box.y0 + dy, box.x1 + dx, box.y1 + dy};
}

void centre(Candidate& sheet) {
    move(sheet.area, (sheet.width - sheet.area.x1 - sheet.area.x0) / 2,
         (sheet.height - sheet.area.y1 - sheet.area.y0) / 2);
    sheet.centred = true;
}

// The larger, the more of the picture shows, and the less paper stays empty when a paper was asked
// for.
float score(const Wishes& wishes, const Candidate& sheet, const pri_paper& paper, bool fits) {
    rip_box printable = {paper.left, paper.bottom, paper.right, paper.top};
    float visible = area_of(intersection(sheet.area, printable));
    float lost = fits ? 0 : area_of(sheet.area) - visible;
    float empty = area_of(printable) - visible;
    float points = visible;
    if (wishes.any())
        points = visible - lost - empty;
    else if (lost > 0.1f)
        points = -lost;
    return points / (sheet.width * sheet.height);
}

Candidate evaluate(const Wishes& wishes, const pri_paper& paper, int index) {
    Candidate sheet;
    sheet.paper = index;
    sheet.area = wishes.area;
    sheet.rotated = paper.width != paper.height && (paper.width > paper.height) != wishes.landscape;
    sheet.width = sheet.rotated ? paper.height : paper.width;
    sheet.height = sheet.rotated ? paper.width : paper.height;
    if (wishes.centre == Centre::on)
        centre(sheet);

    bool exact = false;
    if (wishes.sized()) {
        auto near = [](double a, float b) { return std::abs(a - double(b)) <= 0.5; };
        exact = near(*wishes.width, paper.width) && near(*wishes.height, paper.height);
        sheet.size_match =
            exact || (near(*wishes.width, paper.height) && near(*wishes.height, paper.width));
    }
    bool same_type = !wishes.type.empty() && paper.type == wishes.type;
    if (!wishes.type.empty())
        sheet.acceptable = same_type || !wishes.demand_paper;
    else
        sheet.acceptable = exact || !wishes.sized() || !wishes.demand_paper;
    sheet.requested = wishes.typed ? same_type : exact;

    const rip_box& area = sheet.area;
    bool fits = area.x0 >= 0 && area.y0 >= 0 && area.x1 <= sheet.width && area.y1 <= sheet.height;
    if (wishes.centre == Centre::automatic && (!fits || !sheet.requested))
        centre(sheet);
    sheet.score = score(wishes, sheet, paper, fits);
    return sheet;
}

bool scores_better(const Candidate& sheet, const Candidate& best) {
    if (sheet.size_match != best.size_match)
        return sheet.size_match;
    if (sheet.score != best.score)
        return sheet.score > best.score;
    return !sheet.rotated && best.rotated;
}

bool is_better(const Wishes& wishes, const Candidate& sheet, const Candidate& best,
               std::span<const bool> avoid, std::span<const bool> present) {
    auto marked = [](std::span<const bool> list, const Candidate& of) {
        return size_t(of.paper) < list.size() && list[size_t(of.paper)];
    };
    if (!best.acceptable)
        return true;
    if (!present.empty() && marked(present, sheet) && !marked(present, best))
        return true;
    bool best_avoided = marked(avoid, best) && !marked(avoid, sheet);
    bool sheet_avoided = marked(avoid, sheet) && !marked(avoid, best);
    if (sheet.requested && best.requested)
        return best_avoided || scores_better(sheet, best);
    if (sheet.requested)
        return !(sheet_avoided && best.size_match && !wishes.demand_paper);
    if (best.requested)
        return best_avoided && sheet.size_match && !wishes.demand_paper;
    return scores_better(sheet, best);
}

// Scales the picture until it fills the printable area one way, and brings it inside.
double scale_to_fit(Candidate& sheet, rip_box printable) {
    if (sheet.centred) {
        printable.x0 = std::max(printable.x0, sheet.width - printable.x1);
        printable.x1 = sheet.width - printable.x0;
        printable.y0 = std::max(printable.y0, sheet.height - printable.y1);
        printable.y1 = sheet.height - printable.y0;
    }
    rip_box& area = sheet.area;
    float width = area.x1 - area.x0;
    float height = area.y1 - area.y0;
    float scale =
        std::min((printable.x1 - printable.x0) / width, (printable.y1 - printable.y0) / height);
    float x = (area.x0 + area.x1) / 2;
    float y = (area.y0 + area.y1) / 2;
    area = {x - width * scale / 2, y - height * scale / 2, x + width * scale / 2,
            y + height * scale / 2};

    auto inside = [](float low, float high, float from, float to) {
        return low < from ? from - low : high > to ? to - high : 0;
    };
    move(area, inside(area.x0, area.x1, printable.x0, printable.x1),
         inside(area.y0, area.y1, printable.y0, printable.y1));
    return double(scale);
}

void place(const Wishes& wishes, Candidate sheet, const pri_paper& paper, double x_resolution,
           double y_resolution, pri_placement& placement) {
    rip_box printable = {paper.left, paper.bottom, paper.right, paper.top};
    if (sheet.rotated)
        printable = {paper.height - paper.top, paper.left, paper.height - paper.bottom,
                     paper.right};

    double scale = 1;
    if (wishes.scale_to_fit)
        scale = scale_to_fit(sheet, printable);
    // How far the page's origin moves on its way to the paper.
    double dx = double(sheet.area.x0) - double(wishes.area.x0) * scale;
    double dy = double(sheet.area.y0) - double(wishes.area.y0) * scale;
    rip_box area = wishes.scale_to_fit ? sheet.area : intersection(sheet.area, printable);

    double paper_height = double(paper.height);
    if (area.empty()) {
        placement.matrix =
            sheet.rotated
                ? rip_matrix{0, y_resolution, x_resolution, 0, 0, 0}
                : rip_matrix{x_resolution, 0, 0, -y_resolution, 0, y_resolution * paper_height};
        return;
    }

    auto pixels = [](double resolution, float millimetres) {
        return std::max(int(std::floor(resolution * double(millimetres) + 0.01)), 1);
    };
    auto offset = [](double resolution, double millimetres) {
        return int(resolution * millimetres + 0.5);
    };
    float wide = area.x1 - area.x0;
    float high = area.y1 - area.y0;
    if (sheet.rotated) {
        placement.x_offset = offset(x_resolution, double(area.y0));
        placement.y_offset = offset(y_resolution, double(area.x0));
        placement.width = pixels(x_resolution, high);
        placement.height = pixels(y_resolution, wide);
        placement.matrix = {0,
                            y_resolution * scale,
                            x_resolution * scale,
                            0,
                            x_resolution * dy - placement.x_offset,
                            y_resolution * dx - placement.y_offset};
    } else {
        placement.x_offset = offset(x_resolution, double(area.x0));
        placement.y_offset = offset(y_resolution, paper_height - double(area.y1));
        placement.width = pixels(x_resolution, wide);
        placement.height = pixels(y_resolution, high);
        placement.matrix = {x_resolution * scale,
                            0,
                            0,
                            -y_resolution * scale,
                            x_resolution * dx - placement.x_offset,
                            y_resolution * (paper_height - dy) - placement.y_offset};
    }
}

} // namespace

bool pri_place_image(Core& core, pri_placement& placement, float x_resolution, float y_resolution,
                     std::span<const pri_paper> papers, std::span<const bool> avoid,
                     std::span<const bool> present) {
    placement = {};
    Wishes wishes;
    if (!read_wishes(core, wishes))
        return false;

    Candidate best;
    for (size_t i = 0; i < papers.size(); i++) {
        Candidate sheet = evaluate(wishes, papers[i], int(i));
        if (i == 0 || (sheet.acceptable && is_better(wishes, sheet, best, avoid, present)))
            best = sheet;
    }
    if (!best.acceptable)
        return true;
    if (!present.empty() && !present[size_t(best.paper)]) {
        placement.paper = pri_placement::best_is_absent;
        return true;
    }
    if (wishes.scale_to_fit) {
        float width = wishes.area.x1 - wishes.area.x0;
        float height = wishes.area.y1 - wishes.area.y0;
        if (width < 1e-10f)
            return error_issue(core, 1301018, double(width));
        if (height < 1e-10f)
            return error_issue(core, 1301019, double(height));
    }
    placement.paper = best.paper;
    place(wishes, best, papers[size_t(best.paper)], double(x_resolution), double(y_resolution),
          placement);
    return true;
}

bool pri_placement_error(Core& core) {
    return error_issue(core, 201025);
}
