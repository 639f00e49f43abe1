// The icons on buttons, which are transparent. A picture's size sets that of its button, so most
// have room around them. Icons are ink, accent when pressed or checked, and pale when disabled.

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

struct Version {
    int id;
    Colour colour;
};

void AddVersions(Collection& collection, const Icon& icon, Size size,
                 std::initializer_list<Version> versions) {
    for (const Version& version : versions)
        collection.AddPicture(version.id, size,
                              [&](Easel& easel) { DrawIcon(easel, icon, version.colour); });
}

struct IconRun {
    int first;
    Icon icon;
};

// The pictures of a run have consecutive numbers, one for each colour.
void AddRuns(Collection& collection, Size size, std::initializer_list<Colour> colours,
             std::initializer_list<IconRun> runs) {
    for (const IconRun& run : runs) {
        int id = run.first;
        for (Colour colour : colours)
            AddVersions(collection, run.icon, size, {{id++, colour}});
    }
}

// At rest a tab's icon is ink. Else it is white on a blue tile, which reads on light and on blue.
void AddTabs(Collection& collection) {
    struct Tab {
        int first;
        int last;
        Icon icon;
    };
    constexpr Tab tabs[] = {
        {IDB_PHOTOS_TAB, IDB_PHOTOS_TAB_CHECKED, icons::photos},
        {IDB_ALBUM_TAB, IDB_ALBUM_TAB_CHECKED, icons::album},
        {IDB_PAPER_TAB, IDB_PAPER_TAB_CHECKED, icons::paper},
        {IDB_ART_TAB, IDB_ART_TAB_HOVER, icons::art},
        {IDB_TEXT_TAB, IDB_TEXT_TAB_HOVER, icons::text},
        {IDB_PRINT_TAB, IDB_PRINT_TAB_CHECKED, icons::print},
    };
    static constexpr Box tile = {17, 5, 30, 30};
    for (const Tab& tab : tabs) {
        for (int id = tab.first; id <= tab.last; id++) {
            collection.AddPicture(id, {47, 40}, [&](Easel& easel) {
                if (id != tab.first)
                    easel.PaintBox(tile, 7, {accent});
                DrawIcon(easel, tab.icon, id == tab.first ? ink : white, tile.centre());
            });
        }
    }
}

void AddTextStyles(Collection& collection) {
    struct Style {
        Icon icon;
        int normal;
        int checked;
        int disabled;
    };
    constexpr Style styles[] = {
        {icons::bold, IDB_BOLD, IDB_BOLD_CHECKED, IDB_BOLD_DISABLED},
        {icons::italic, IDB_ITALIC, IDB_ITALIC_CHECKED, IDB_ITALIC_DISABLED},
        {icons::underline, IDB_UNDERLINE, IDB_UNDERLINE_CHECKED, IDB_UNDERLINE_DISABLED},
        {icons::left, IDB_ALIGN_LEFT, IDB_ALIGN_LEFT_CHECKED, IDB_ALIGN_LEFT_DISABLED},
        {icons::centre, IDB_ALIGN_CENTRE, IDB_ALIGN_CENTRE_CHECKED, IDB_ALIGN_CENTRE_DISABLED},
        {icons::right, IDB_ALIGN_RIGHT, IDB_ALIGN_RIGHT_CHECKED, IDB_ALIGN_RIGHT_DISABLED},
    };
    for (const Style& style : styles)
        AddVersions(collection, style.icon, {28, 28},
                    {{style.normal, ink}, {style.checked, accent}, {style.disabled, off}});
}

void AddPhotoTools(Collection& collection) {
    constexpr IconRun tools[] = {
        {IDB_TOOL_CROP, icons::crop},
        {IDB_TOOL_TURN_LEFT, icons::turn_left},
        {IDB_TOOL_TURN_RIGHT, icons::turn_right},
        {IDB_TOOL_OTHER_PROGRAM, icons::pencil},
        {IDB_TOOL_UNDO, icons::undo},
        {IDB_TOOL_REDO, icons::redo},
    };
    for (const auto& [first, icon] : tools)
        AddVersions(
            collection, icon, {32, 32},
            {{first, ink}, {first + to_pressed_tool, accent}, {first + to_disabled_tool, off}});
}

// It follows the colour of the button's text, and its height makes the action bar.
void AddActionArrow(Collection& collection) {
    int id = IDB_ACTION_ARROW;
    for (Colour colour : {white, white, pressed_text, off})
        collection.AddPicture(id++, {20, 44}, [&](Easel& easel) {
            DrawIcon(easel, icons::down, colour, {5, 22});
        });
}

} // namespace

void AddButtonIcons(Collection& collection) {
    AddTabs(collection);
    AddTextStyles(collection);
    AddPhotoTools(collection);
    AddActionArrow(collection);
    AddRuns(collection, {28, 28}, {ink, accent, off},
            {{IDB_UNDO, icons::undo}, {IDB_REDO, icons::redo}, {IDB_SAVE, icons::save}});
    AddRuns(collection, {28, 28}, {ink, accent}, {{IDB_HELP, icons::help}});
    AddRuns(collection, {28, 32}, {slate, accent},
            {{IDB_EXPAND, icons::expand}, {IDB_COLLAPSE, icons::collapse}});
    // Five of these side by side make the panel's width.
    AddRuns(collection, {46, 36}, {ink},
            {{IDB_THEMES_TAB, icons::themes},
             {IDB_PAGE_BORDERS_TAB, icons::border},
             {IDB_PHOTO_FRAMES_TAB, icons::frame},
             {IDB_TEXT_FRAMES_TAB, icons::label},
             {IDB_CLIP_ART_TAB, icons::star}});
    AddRuns(collection, {20, 24}, {ink, ink, accent, off}, {{IDB_COMBO_ARROW, icons::down}});
    AddRuns(collection, {24, 24}, {ink, ink},
            {{IDB_CATEGORY_CLOSED, icons::arrow_right}, {IDB_CATEGORY_OPEN, icons::down}});
    // These stand on push buttons, which turn blue under the mouse.
    AddRuns(collection, {28, 24}, {ink, white, accent, off},
            {{IDB_FOLDER_BACK, icons::back},
             {IDB_FOLDER_UP, icons::up},
             {IDB_FILES_DETAILS, icons::details},
             {IDB_FILES_SMALL, icons::small},
             {IDB_FILES_MEDIUM, icons::medium},
             {IDB_FILES_LARGE, icons::large}});
    AddRuns(collection, {12, 9}, {accent}, {{IDB_MENU_CHECK, icons::tick}});
    AddRuns(collection, {11, 12}, {ink}, {{IDB_MENU_ARROW, icons::arrow_right}});
}

} // namespace skins
