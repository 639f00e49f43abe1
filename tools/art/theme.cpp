#include "tools/art/theme.h"

#include "tools/art/names.h"

namespace art {

namespace {

constexpr int title_points = 42;

struct Layout {
    int id, photos;
    double size;
};
// By pace. Two or six photos fill upright and lying pages alike, whichever way the photos stand; of
// three, four or five some would be tiny, or leave half of the page empty.
constexpr Layout layouts[][3] = {
    {{3, 6, 0.88}, {2, 2, 0.88}, {3, 6, 0.88}},
    {{2, 2, 0.9}, {3, 6, 0.88}, {9, 1, 1}},
    {{5, 6, 0.8}, {3, 2, 0.88}, {4, 6, 1}},
};

std::string LayoutMembers(const Layout& layout) {
    const std::string photos = std::to_string(layout.photos);
    return "layout_id=" + std::to_string(layout.id) + ", variation=0, size=" + Real(layout.size) +
           ", num_photos=" + photos + ", distrib=[array]";
}

} // namespace

Kits ThemeKits(const Theme& theme) {
    const Area cover = {theme.cover_area.low, theme.cover_area.high, Rule::stretch};
    const auto [low, high, rule] = theme.page_area;
    const Area mirrored = {
        {page_width - high.real(), low.imag()}, {page_width - low.real(), high.imag()}, rule};
    const Detail detail = theme.detail;
    const Detail other_side = {page_width - detail.side - std::conj(detail.low), detail.side};
    Kits kits = {Border("Cover", theme.border({true, 1}), cover, detail),
                 Border("First Page", theme.border({false, 20}), theme.page_area, detail),
                 Border("Second Page", Mirrored(theme.border({false, 40}), page_width), mirrored,
                        other_side),
                 theme.cover_frame,
                 theme.title,
                 theme.text,
                 theme.caption};
    kits.insert(kits.end(), theme.frames.begin(), theme.frames.end());
    kits.insert(kits.end(), theme.clip_art.begin(), theme.clip_art.end());
    return kits;
}

std::string ThemeEntry(const Theme& theme) {
    const auto path = [&](const Kit& kit) { return Quoted(KitPath(kit, theme.name)); };
    const auto border = [&](const char* name) { return path({"borders", "", name, {}}); };
    const double bottom = theme.cover_area.low.imag(), top = theme.cover_area.high.imag();

    std::string text = "(" + Quoted(theme.name) + ")=[struct\n";
    text += "  " + Translations(theme.name) + "\n";
    text += "  page_number_colour=[array " + LabText(theme.page_number) + "],\n";
    text += "  page_number_foot=" + Real(theme.page_number_foot) + ",\n";
    text += "  icon_path=" + Quoted("icons\\" + FileName(theme.name) + ".jpg") + ",\n";
    text += "  cover=[struct background=" + border("Cover") +
            ", photo_frame=" + path(theme.cover_frame);
    text +=
        ",\n    title_frame=" + path(theme.title) + ", title_size=" + std::to_string(title_points);
    text += ", title_font=" + Quoted(theme.title_face);
    text += ", title_location=[array 0.5, " + Real((theme.title_height - bottom) / (top - bottom));
    text += "], title_margins=[array " + Real(theme.title_margins.real()) + ", " +
            Real(theme.title_margins.imag()) + "],\n    ";
    if (theme.cover_number_foot != 0)
        text += "page_number_foot=" + Real(theme.cover_number_foot) + ", ";
    text += LayoutMembers({9, 1, 1}) + "],\n";
    text += "  backgrounds=[array " + border("First Page") + ", " + border("Second Page") + "],\n";
    text += "  photo_frames=[array [array ";
    for (const Kit& frame : theme.frames.empty() ? Kits{theme.cover_frame} : theme.frames)
        text += path(frame) + ", ";
    text += "]],\n  layouts=[array\n";
    for (const Layout& layout : layouts[int(theme.pace)])
        text += "    [struct " + LayoutMembers(layout) + "],\n";
    text += "  ],\n  text_frame=" + path(theme.text) + ", caption_frame=" + path(theme.caption);
    text += ",\n  clipart=" + path(theme.clip_art.front());
    text += ",\n  example=[struct title=" + Quoted(theme.example.title) + ", photos=[array ";
    for (const int photo : theme.example.photos)
        text += std::to_string(photo) + ", ";
    return text + "]]],\n";
}

} // namespace art
