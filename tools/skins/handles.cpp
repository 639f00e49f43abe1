// The handles on photos. They are white with a dark rim, which shows on any photo.

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

constexpr Paint handle_paint = {white, ink};

// A pill or a disc, with a blue icon when one is given.
void AddHandle(Collection& collection, int id, Size size, const Box& body, const Icon& icon = {}) {
    collection.AddPicture(id, size, [&](Easel& easel) {
        easel.PaintBox(body, std::min(body.width, body.height) / 2, handle_paint);
        DrawIcon(easel, icon, accent, body.centre());
    });
}

} // namespace

void AddHandles(Collection& collection) {
    AddHandle(collection, IDB_HANDLE_RIGHT, {11, 18}, {2, 0, 7, 18});
    AddHandle(collection, IDB_HANDLE_BOTTOM, {18, 11}, {0, 2, 18, 7});
    AddHandle(collection, IDB_HANDLE_TURN, {14, 14}, {1, 1, 12, 12}, {"d 12 12 2"});

    // The left part of these two is cut off where they are shown.
    constexpr Box pill = {7, 1, 19, 12};
    AddHandle(collection, IDB_SWITCH_TO_RESIZING, {26, 14}, pill, icons::rising_arrows);
    AddHandle(collection, IDB_SWITCH_TO_TURNING, {26, 14}, pill, icons::bent_arrow);

    constexpr Box corner = {0, 0, 17, 17};
    constexpr Box turner = {0, 0, 16, 16};
    AddHandle(collection, IDB_CROP_FALLING_CORNER, {17, 17}, corner, icons::falling_arrows);
    AddHandle(collection, IDB_CROP_RISING_CORNER, {17, 17}, corner, icons::rising_arrows);
    AddHandle(collection, IDB_CROP_TO_LANDSCAPE, {16, 16}, turner, icons::lying_bar);
    AddHandle(collection, IDB_CROP_TO_PORTRAIT, {16, 16}, turner, icons::standing_bar);
}

} // namespace skins
