#include "tools/art/theme.h"

namespace art {

namespace {

constexpr int title_points = 48;

struct Layout {
    int id, photos;
    double size;
};
constexpr Layout calm_layouts[] = {{3, 5, 0.85}, {2, 3, 0.85}, {9, 1, 0.95}, {11, 4, 0.85}};
constexpr Layout playful_layouts[] = {{5, 4, 0.55}, {2, 3, 0.8}, {4, 3, 0.55}, {3, 5, 0.8}};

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
    Kits kits = {Border("Cover", theme.border({true, 1}), cover),
                 Border("First Page", theme.border({false, 20}), theme.page_area),
                 Border("Second Page", Mirrored(theme.border({false, 40}), page_width), mirrored),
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
    text += "  icon_path=" + Quoted("icons\\" + FileName(theme.name) + ".jpg") + ",\n";
    text += "  cover=[struct background=" + border("Cover") +
            ", photo_frame=" + path(theme.cover_frame);
    text +=
        ",\n    title_frame=" + path(theme.title) + ", title_size=" + std::to_string(title_points);
    text += ", title_location=[array 0.5, " + Real((theme.title_height - bottom) / (top - bottom));
    text += "],\n    " + LayoutMembers({9, 1, 1}) + "],\n";
    text += "  backgrounds=[array " + border("First Page") + ", " + border("Second Page") + "],\n";
    text += "  photo_frames=[array [array ";
    for (const Kit& frame : theme.frames.empty() ? Kits{theme.cover_frame} : theme.frames)
        text += path(frame) + ", ";
    text += "]],\n  layouts=[array\n";
    for (const Layout& layout : theme.playful ? playful_layouts : calm_layouts)
        text += "    [struct " + LayoutMembers(layout) + "],\n";
    text += "  ],\n  text_frame=" + path(theme.text) + ", caption_frame=" + path(theme.caption);
    return text + ",\n  clipart=" + path(theme.clip_art.front()) + "],\n";
}

} // namespace art
