#include "tools/art/kinds.h"

#include <algorithm>

#include "tools/art/names.h"

namespace art {

namespace {

Drawing Bounds(Path path) {
    return Marked("bounding_box=1", Invisible(std::move(path)));
}

Drawing ThumbRegion(Path path) {
    return Marked("thumb_region=1", Invisible(std::move(path)));
}

// Four of five hues, as pale as the base is, without the one that is most like it.
Colours OtherColours(Colour base) {
    const bool pale = (base.rgb >> 8 & 0xFF) > 0xB7;
    const auto unlikeness = [&](Colour colour) {
        int sum = 0;
        for (const int shift : {0, 8, 16})
            sum += std::abs(int(colour.rgb >> shift & 0xFF) - int(base.rgb >> shift & 0xFF));
        return sum;
    };
    Colours colours;
    for (const Colour hue : {0xD9604C, 0xE9B44C, 0x5FA37F, 0x5B86C9, 0x9A6FC0})
        colours.push_back(Mix(hue, white, pale ? 0.5 : 0));
    colours.erase(std::ranges::min_element(colours, {}, unlikeness));
    return colours;
}

Drawing Outer(std::vector<Drawing> parts) {
    return Follow(Rule::outer, Rule::outer, Group(std::move(parts)));
}

} // namespace

Path Page(double inset) {
    return Rectangle({inset, inset}, page_size - Point(inset, inset));
}

Drawing Ground(Colour top, Colour bottom) {
    if (top.rgb == bottom.rgb)
        return Group({Fill(Page(), top)});
    return Group({Blend(Page(), {top, bottom}, {up * page_height, 0})});
}

Kit Border(std::string name, Drawing drawing, Area area, Detail detail) {
    const Drawing photos = Marked("autolayout_area=1", Invisible(Rectangle(area.low, area.high)));
    return {"borders", "page border", std::move(name),
            Outer({Inside(Page(), std::move(drawing)), Bounds(Page()),
                   Follow(area.rule, area.rule, photos),
                   ThumbRegion(Put(Rectangle(0, {1, 1}), detail.low, detail.side))})};
}

Path Mat(double margin, double foot) {
    return Rectangle({-margin, -margin - foot}, photo_size + Point(margin, margin));
}

Path RoundedMat(double margin, double radius) {
    return Rounded({-margin, -margin}, photo_size + Point(margin, margin), radius);
}

Path MatSides(double margin) {
    const std::vector<Vertex> corners = Mat(margin)[0].vertices;
    Path sides;
    for (int i = 0; i < 4; i++)
        sides += Line({corners[i].at, corners[(i + 1) % 4].at});
    return sides;
}

Drawing Photo(Point size) {
    return Marked(R"(image_type="user photo")", Invisible(Rectangle(0, size)));
}

// The edge of a turned picture has steps, which a line of the paper's colour covers.
Drawing PhotoOn(Colour paper) {
    return Group({Photo(), Ruled(Mat(0), paper, 0.8)});
}

Drawing Shadow(const Path& outline, Colour colour, double radius) {
    return KeepsColour(Blur(radius, Fill(Put(outline, Point(0.14, -0.3) * radius), colour)));
}

Drawing Card(Colour paper, Colour shade, double margin) {
    return Group({Shadow(Mat(margin), shade), Fill(Mat(margin), paper), PhotoOn(paper)});
}

Drawing AtCorners(Point low, Point high, const Drawing& ornament) {
    return Group({Pin(Rule::low, Rule::low, At(low, 1, ornament)),
                  Pin(Rule::high, Rule::low, At({high.real(), low.imag()}, up, ornament)),
                  Pin(Rule::high, Rule::high, At(high, -1, ornament)),
                  Pin(Rule::low, Rule::high, At({low.real(), high.imag()}, -up, ornament))});
}

Kit Frame(std::string name, Drawing drawing, Path bounds) {
    return {"frames", "photo frame", std::move(name),
            Outer({std::move(drawing), Bounds(std::move(bounds))})};
}

// Where a frame's text is drawn. Text of any size stands in the middle of its own.
constexpr Point text_corner = {0, 1.1};

Path Plate(double side, double margin, double radius) {
    const Point low = text_corner - Point(side, margin);
    const Point high = text_corner + text_size + Point(side, margin);
    return radius > 0 ? Rounded(low, high, radius) : Rectangle(low, high);
}

Drawing Words(Colour ink) {
    return KeepsColour(
        Marked("user_text=1", Fill(Rectangle(text_corner, text_corner + text_size), ink)));
}

Kit TextFrame(std::string name, Colour ink, Drawing behind, Path bounds) {
    return {"textframes", "text frame", std::move(name),
            Outer({std::move(behind), Words(ink), Bounds(std::move(bounds))})};
}

Kit BareText(std::string name, Colour ink) {
    return {"textframes", "text frame", std::move(name), Outer({Words(ink), Bounds(Plate(1, 1))})};
}

Kit VeiledText(std::string name, Colour ink, Colour veil) {
    return TextFrame(std::move(name), ink, Fill(Plate(3, 2, 1.5), veil), Plate(3, 2));
}

// A caption is made a quarter as high as its photo, so most of its bounds are air.
Kit Caption(std::string name, Colour ink, Colour plate) {
    const Drawing air = Follow(Rule::outer, Rule::stretch, Bounds(Rectangle({-4, -8}, {73, 32})));
    return {"textframes", "text frame", std::move(name),
            Outer({Fill(Plate(4, 1.6, 1.6), plate), Words(ink), air, ThumbRegion(Plate(4, 1.6))})};
}

Kit ClipArt(std::string name, Drawing drawing) {
    return {"clipart", "clipart", std::move(name), Group({std::move(drawing)})};
}

Drawing Hotspot(Point at) {
    return Marked("hotspot=1", Invisible(Put(Rectangle({-1, -1}, {1, 1}), at)));
}

Kit Recolourable(Colour base, Kit kit) {
    std::string settings = "recolourable_overall=1,recolour_base_Lab=[array " + LabText(base) +
                           "],recolour_recommended=[array ";
    for (const Colour colour : OtherColours(base))
        settings += "[struct " + LabText(colour, true) + "],";
    kit.drawing = Marked(settings + R"(],recolouring="recolourable")", std::move(kit.drawing));
    return kit;
}

Kit WithEffect(std::string_view file, Kit kit) {
    kit.drawing = Marked("lustra_file=" + Quoted(file), std::move(kit.drawing));
    return kit;
}

std::string FileName(std::string_view name) {
    std::string file;
    for (const char letter : name)
        file += letter == ' ' ? '_' : char(std::tolower(letter));
    return file;
}

std::string KitPath(const Kit& kit, std::string_view group) {
    if (kit.name == "White Caption") // The program asks for this one by its path.
        return "textframes\\float\\01_wh.kit";
    return kit.folder + "\\" + FileName(group) + "\\" + FileName(kit.name) + ".kit";
}

std::string KitFile(const Kit& kit, std::string_view group) {
    Drawing document = Marked("complete=1,type=" + Quoted(kit.type) + ",group=" + Quoted(group) +
                                  "," + Translations(group) + "name=" + Quoted(kit.name),
                              kit.drawing);
    document.members += "fname=" + Quoted("C:\\art\\" + KitPath(kit, group)) + "," + kit.members;
    return "auto doc=" + KitText(document) + ";\n";
}

} // namespace art
