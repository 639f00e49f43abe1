// Frames: boxes that are cut in nine and stretched. They are opaque, with their round corners
// painted on the ground they stand on, because opaque pictures are only copied.

#include <algorithm>

#include "albumist/skins/skins.h"
#include "tools/skins/families.h"

namespace skins {
namespace {

struct FrameStyle {
    Colour stands_on;
    int radius;
    Size inset;
    std::array<Paint, state_count> states;
};

constexpr Paint bare = {};

constexpr FrameStyle window_style = {line, 8, {}, {{{ground, line}}}};
constexpr FrameStyle menu_bar_style = {ground, 6, {0, 2}, {{{tint}}}};
constexpr FrameStyle menu_style = {line, 4, {}, {{{white, line}}}};
constexpr FrameStyle push_style = {
    ground, 6, {}, {{{white, line}, {accent}, {press}, bare, bare, bare, {ground, hair}}}};
constexpr FrameStyle combo_style = {
    ground,
    6,
    {},
    {{{white, line}, {white, accent}, {tint, accent}, bare, bare, bare, {ground, hair}}}};
constexpr FrameStyle tab_style = {
    ground, 8, {8, 0}, {{bare, {accent}, {press}, {tint}, {accent}, {press}}}};
constexpr FrameStyle narrow_tab_style = {
    ground, 8, {8, 0}, {{bare, {tint}, {press}, {tint}, {press}, {press}}}};
constexpr FrameStyle flat_style = {ground, 6, {}, {{bare, {tint}, {press}}}};
constexpr FrameStyle choice_style = {
    ground, 6, {}, {{bare, {tint}, {press}, {tint, accent}, {press, accent}, {press, accent}}}};
constexpr FrameStyle list_style = {
    ground, 4, {}, {{{white, hair}, bare, bare, bare, bare, bare, {ground, hair}}}};
constexpr FrameStyle header_style = {
    white, 4, {}, {{{mist}, {tint}, {press}, bare, bare, bare, {ground}}}};
constexpr FrameStyle cell_style = {white, 6, {}, {{bare, {tint}, {press}, {accent}}}};
constexpr FrameStyle action_style = {
    canvas, 13, {1, 8}, {{{slate}, {accent}, {press}, bare, bare, bare, {mist}}}};

struct StyledFrame {
    const FrameIds& ids;
    const FrameStyle& style;
};

constexpr StyledFrame styled_frames[] = {
    {window_border, window_style},
    {menu_bar_highlight, menu_bar_style},
    {menu_frame, menu_style},
    {push_frame, push_style},
    {combo_frame, combo_style},
    {tab_frame, tab_style},
    {second_tab_frame, tab_style},
    {narrow_tab_frame, narrow_tab_style},
    {second_narrow_tab_frame, narrow_tab_style},
    {command_frame, flat_style},
    {tab_bar_toggle_frame, flat_style},
    {panel_bar_toggle_frame, flat_style},
    {choice_frame, choice_style},
    {layout_choice_frame, choice_style},
    {list_frame, list_style},
    {category_header_frame, header_style},
    {category_item_frame, cell_style},
};

// A frame that several states share is drawn for the first of them.
void ForEachState(const FrameIds& ids, const std::function<void(int first, size_t state)>& add) {
    for (size_t state = 0; state < state_count; state++) {
        const auto first = ids.begin() + state * piece_count;
        if (*first && std::find(ids.begin(), first, *first) == first)
            add(*first, state);
    }
}

void AddStyledFrame(Collection& collection, const StyledFrame& frame, Size corner) {
    const FrameStyle& style = frame.style;
    ForEachState(frame.ids, [&](int first, size_t state) {
        collection.AddFrame(first, {corner}, [&](Easel& easel) {
            easel.Cover(style.stands_on);
            easel.PaintBox(easel.bounds().Inset(style.inset.width, style.inset.height),
                           style.radius, style.states[state]);
        });
    });
}

// The colour lies below and shows through the middle.
void AddSwatchFrame(Collection& collection) {
    static constexpr int radius = 4;
    static constexpr std::array<Paint, state_count> rims = {
        {{{}, line}, {{}, accent, 2}, {{}, accent, 2}, bare, bare, bare, {{}, hair}}};
    ForEachState(swatch_frame, [&](int first, size_t state) {
        collection.AddFrame(first, {{radius + 1, radius + 1}}, [&](Easel& easel) {
            const Box box = easel.bounds();
            easel.Fill({RoundedBox(box)[0], RoundedBox(box.Inset(0.5), radius - 0.5)[0]}, ground);
            easel.PaintBox(box, radius, rims[state]);
        });
    });
}

// A thin bar at rest, which swells under the mouse.
void AddThumbFrame(Collection& collection, const FrameIds& ids, Colour track, bool lying) {
    static constexpr int across = 16;
    static constexpr Colour colours[] = {off, slate, accent};
    const Cut cut = {{4, 4}, lying ? Size{1, 8} : Size{8, 1}};
    ForEachState(ids, [&](int first, size_t state) {
        collection.AddFrame(first, cut, [&](Easel& easel) {
            easel.Cover(track);
            if (state >= std::size(colours))
                return;
            const double thickness = state == 0 ? 4 : 8;
            const double side = (across - thickness) / 2;
            const Box box = lying ? easel.bounds().Inset(0, side) : easel.bounds().Inset(side, 0);
            easel.PaintBox(box, thickness / 2, {colours[state]});
        });
    });
}

void AddFlat(Collection& collection, Colour colour, int first, int count = 1) {
    for (int id = first; id < first + count; id++)
        collection.AddPicture(id, {1, 1}, [&](Easel& easel) { easel.Cover(colour); });
}

void AddFlats(Collection& collection) {
    for (int first : {IDB_TAB_BAR, IDB_COMMAND_BAR, IDB_DIALOG_BACKGROUND})
        AddFlat(collection, ground, first, piece_count);
    AddFlat(collection, ground, IDB_PANEL_BAR + 1, 8);
    AddFlat(collection, ground, IDB_MENU_BAR, 6);
    AddFlat(collection, canvas, IDB_ACTION_BAR + 4, 2);
    AddFlat(collection, canvas, IDB_SPLITTER_BACKGROUND + 4, 5);
    AddFlat(collection, canvas, IDB_VIEW_TRACK);
    AddFlat(collection, tray, IDB_TRAY_TRACK);
    AddFlat(collection, line, IDB_DROP_DOWN_EDGE);
    for (int id : {IDB_DROP_DOWN_GROUND, IDB_LIST_ITEM, IDB_LIST_TRACK})
        AddFlat(collection, white, id);
    for (int id : {IDB_MENU_HIGHLIGHT, IDB_DROP_DOWN_HIGHLIGHT, IDB_LIST_ITEM_SELECTED})
        AddFlat(collection, tint, id);
    for (int id : {IDB_SEPARATOR, IDB_LIST_ITEM_EDGE, IDB_LIST_ITEM_SELECTED_EDGE})
        AddFlat(collection, hair, id);
}

} // namespace

void AddFrames(Collection& collection) {
    for (const StyledFrame& frame : styled_frames) {
        const int round = frame.style.radius + 1;
        AddStyledFrame(collection, frame,
                       {round + frame.style.inset.width, round + frame.style.inset.height});
    }
    // Its ends are half circles, so its corners need no straight row.
    AddStyledFrame(collection, {action_frame, action_style}, {15, 21});
    AddSwatchFrame(collection);
    AddThumbFrame(collection, view_thumb_frame, canvas, false);
    AddThumbFrame(collection, tray_thumb_frame, tray, true);
    AddThumbFrame(collection, list_thumb_frame, white, false);
    AddFlats(collection);
}

} // namespace skins
