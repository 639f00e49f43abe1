// The program's icon: two prints on a blue tile.

#include "tools/skins/families.h"

namespace skins {
namespace {

constexpr int icon_file_sizes[] = {16, 24, 32, 48, 64, 128, 256};

void DrawProgramIcon(Easel& easel, const Box& box) {
    static constexpr double grid = 64;
    static constexpr vwd_point middle = {grid / 2, grid / 2};
    static constexpr Colour sun = selected_outline;
    easel.Placed(Scaled(box.width / grid, box.height / grid) * Moved(box.x, box.y), [&] {
        easel.PaintBox({2, 2, 60, 60}, 14, {accent});
        easel.Placed(Turned(-12, middle), [&] { easel.PaintBox({13, 16, 38, 32}, 3, {press}); });
        easel.Placed(Turned(5, middle), [&] {
            easel.PaintBox({12, 17, 40, 32}, 3, {white});
            easel.PaintBox({15, 20, 34, 26}, 0, {tint});
            easel.Fill(Circle({40, 28}, 4.5), sun);
            easel.Fill(ParseFigures("M15 46 V40 L25 29 L34 39 L39 35 L49 43 V46 Z").lines, ink);
        });
    });
}

} // namespace

void AddProgramIcon(Collection& collection) {
    const Drawing alone = [](Easel& easel) { DrawProgramIcon(easel, easel.bounds()); };
    collection.AddPicture(IDB_CONTROL_MENU, {16, 16}, alone);
    collection.AddPicture(IDB_WINDOW_ICON, {32, 32}, [](Easel& easel) {
        easel.Cover(ground);
        DrawProgramIcon(easel, easel.bounds().Inset(4));
    });
    std::vector<Bitmap> sizes;
    for (int size : icon_file_sizes)
        sizes.push_back(Draw({size, size}, 1, alone));
    collection.AddFile(icon_type, IDB_PROGRAM_ICON, IconFile(sizes));
}

} // namespace skins
