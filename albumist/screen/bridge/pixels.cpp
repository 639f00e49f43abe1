#include "albumist/screen/bridge/pixels.h"

#include <algorithm>
#include <cstring>
#include <new>

VWDX_Pixels::VWDX_Pixels(int width, int height) {
    if (width <= 0 || height <= 0)
        return;
    image_.reset(vwd_create_image(VWD_PACK_NONE, width, height));
    // The first lock of an image that is never packed gives it its pixels for good.
    if (!image_ || !vwd_lock_image(image_.get(), true, 0, 0, width, height))
        throw std::bad_alloc();
    vwd_unlock_image(image_.get());
}

VWDX_Pixels::VWDX_Pixels(int width, int height, const void* rows) : VWDX_Pixels(width, height) {
    if (!empty())
        std::memcpy(data(), rows, byte_count());
}

VWDX_Pixels VWDX_Pixels::Copy() const {
    return {width(), height(), data()};
}

namespace {

// A splice along one axis, in rows or in columns.
struct Splice {
    int kept;
    int kept_from;
    int kept_to;
    int added;
    int added_from;
    int added_to;
};

// Either block may be the other one.
void MovePixels(uint32_t* to, const uint32_t* from, size_t count) {
    std::memmove(to, from, count * sizeof *to);
}

void SpliceRows(const VWDX_Pixels& to, const VWDX_Pixels& from, const VWDX_Pixels& strip,
                const Splice& splice) {
    const auto pixels = [&](int rows) {
        return static_cast<size_t>(rows) * static_cast<size_t>(to.width());
    };
    MovePixels(to.data() + pixels(splice.kept_to), from.data() + pixels(splice.kept_from),
               pixels(splice.kept));
    MovePixels(to.data() + pixels(splice.added_to), strip.data() + pixels(splice.added_from),
               pixels(splice.added));
}

void SpliceColumns(const VWDX_Pixels& to, const VWDX_Pixels& from, const VWDX_Pixels& strip,
                   const Splice& splice) {
    for (int y = 0; y < to.height(); ++y) {
        uint32_t* row = to.row(y).data();
        MovePixels(row + splice.kept_to, from.row(y).data() + splice.kept_from,
                   static_cast<size_t>(splice.kept));
        MovePixels(row + splice.added_to, strip.row(y).data() + splice.added_from,
                   static_cast<size_t>(splice.added));
    }
}

} // namespace

bool VWDX_SpliceStrip(VWDX_Pixels& buffer, int dropped, VWDX_Direction direction,
                      const VWDX_Pixels& strip, int added, VWDX_Edge edge) {
    const bool rows = direction == VWDX_Direction::up || direction == VWDX_Direction::down;
    if (buffer.empty() || strip.empty() || added <= 0 || dropped < 0 ||
        rows != (edge == VWDX_Edge::top || edge == VWDX_Edge::bottom) ||
        (rows ? buffer.width() != strip.width() : buffer.height() != strip.height()))
        return false;
    const int length = rows ? buffer.height() : buffer.width();
    const int strip_length = rows ? strip.height() : strip.width();
    if (dropped > length)
        return false;
    added = std::min(added, strip_length);
    const int kept = length - dropped;
    const bool to_start = direction == VWDX_Direction::up || direction == VWDX_Direction::left;
    const bool strip_end = edge == VWDX_Edge::top || edge == VWDX_Edge::left;
    const Splice splice = {.kept = kept,
                           .kept_from = to_start ? dropped : 0,
                           .kept_to = to_start ? 0 : added,
                           .added = added,
                           .added_from = strip_end ? strip_length - added : 0,
                           .added_to = to_start ? kept : 0};
    VWDX_Pixels resized;
    try {
        if (added != dropped)
            resized = rows ? VWDX_Pixels(buffer.width(), kept + added)
                           : VWDX_Pixels(kept + added, buffer.height());
    } catch (const std::bad_alloc&) {
        return false;
    }
    (rows ? SpliceRows : SpliceColumns)(resized.empty() ? buffer : resized, buffer, strip, splice);
    if (!resized.empty())
        buffer = std::move(resized);
    return true;
}
