// Columns that lean and step up or down, with photos that overlap a little.
#include "albumist/document/layout/columns.h"

#include <cmath>

namespace {

// What a variation stands for. The first two are -1, 0 or 1.
struct Variant {
    int step;       // columns fall, stay level or rise from the left to the right
    int lean;       // of each column
    bool fillFirst; // left-over photos go into the first columns, else into the last
    int tilt;       // which photos of the tilted layout lean to the left

    explicit Variant(int v)
        : step((v + 1) % 3 - 1), lean(v / 3 % 3 - 1), fillFirst(v / 9 % 2 == 1), tilt(v / 18 % 2) {}
};

// How far the photos lean with their column is taken off before they are sorted into columns.
Columns presentColumns(PhotoOrder& order, int lean, double pageHeight) {
    auto x = [=](const AL_Rect& photo) { return photo.x - lean * (photo.y - pageHeight / 2) / 6; };
    auto near = [](const AL_Rect& a, const AL_Rect& b) { return (a.width + b.width) / 8; };
    insertionSort(std::span(order), [&](const AL_Rect* photo, const AL_Rect* before) {
        const double difference = x(*photo) - x(*before), limit = near(*photo, *before);
        return difference < -limit || (difference < limit && photo->y > before->y);
    });
    return columnsOf(order, [&](const AL_Rect& photo, const AL_Rect& before) {
        return !(std::abs(x(photo) - x(before)) < near(photo, before));
    });
}

// How much to add to a variation so that the next variant doesn't look like this one: few photos
// don't show a lean or which column took the left-over ones.
int skipAlike(int variation, size_t columns, size_t rows, size_t leftOver) {
    if (rows == 1)
        return columns == 1 ? 18 : variation % 18 > 2 ? 15 : 0;
    return columns == 1 ? 3 : leftOver == 0 && variation % 18 > 8 ? 9 : 0;
}

Columns newColumns(AL_PageArea& area, size_t photos) {
    size_t count = 1;
    while ((count + 1) * (count + 1) <= photos)
        ++count;
    if (area.height <= area.width && count * count < photos)
        ++count;
    const size_t each = photos / count, leftOver = photos % count;
    if (area.variationChanged)
        area.variation += skipAlike(area.variation, count, each + (leftOver > 0 ? 1 : 0), leftOver);
    const bool fillFirst = Variant(area.variation).fillFirst;
    Columns columns;
    for (size_t i = 0, first = 0; i < count; ++i) {
        const bool takesOneMore = fillFirst ? i < leftOver : i >= count - leftOver;
        columns.push_back({first, each + (takesOneMore ? 1 : 0)});
        first += columns.back().count;
    }
    return columns;
}

Columns chooseCasualColumns(AL_PageArea& area, PhotoOrder& order, bool keepArrangement) {
    if (keepArrangement)
        return presentColumns(order, Variant(area.variation).lean, area.height);
    Columns columns = distributedColumns(area.distribution, order.size());
    return columns.empty() ? newColumns(area, order.size()) : columns;
}

} // namespace

void AL_LayoutCasual(AL_PageArea& area, CameraTurn, Rectangles photos, bool keepArrangement) {
    area.variation = ordinaryVariation(area.variation);
    PhotoOrder order = orderOf(photos);
    Columns columns = chooseCasualColumns(area, order, keepArrangement && hasArrangement(photos));
    const Variant variant(area.variation);

    constexpr double used = 0.85, enlarged = 1.1;
    const double width = area.width, height = area.height, size = sizeScale(area);
    const ColumnBand band = fitColumns(order, columns, used * width, used * height);
    const double freeWidth = band.freeWidth + (1 - used) * width;
    const double gap =
        (freeWidth + (width - freeWidth) * (1 - size)) / static_cast<double>(columns.size() + 1);
    const double lean = gap * variant.lean;
    const double freeHeight = height - band.height;
    const double span = height - freeHeight / 3;

    double left = gap;
    for (Column& column : columns) {
        column.width *= size;
        column.height *= size;
        const double centre = left + column.width / 2;
        const double step = variant.step * (1 - centre / (width / 2)) * freeHeight / 4;
        const double columnTop = height - freeHeight / 6 - step;
        const double photoGap = (span - column.height) / static_cast<double>(column.count + 1);
        double top = columnTop - photoGap;
        for (size_t i = column.first; i < column.first + column.count; ++i) {
            AL_Rect& photo = *order[i];
            fitToColumn(photo, column);
            photo.y = top - photo.height / 2;
            photo.x = centre + lean - 2 * lean * (columnTop - photo.y) / span;
            photo.rotation = 0;
            scale(photo, enlarged);
            top = photo.y - photoGap - photo.height / 2;
        }
        left += column.width + gap;
    }
}

void AL_LayoutTilted(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
                     bool keepArrangement) {
    AL_LayoutCasual(area, cameraTurn, photos, keepArrangement);
    constexpr double closer = 0.95, enlarged = 1.1, toTheLeft = 0.087, toTheRight = -0.13;
    const AL_Point middle{area.width / 2, area.height / 2};
    const int tilt = Variant(area.variation).tilt;
    bool oddColumn = false;
    int place = 0;
    for (size_t i = 0; i < photos.size(); ++i) {
        AL_Rect& photo = photos[i];
        photo.x = middle.x + closer * (photo.x - middle.x);
        photo.y = middle.y + closer * (photo.y - middle.y);
        scale(photo, enlarged);
        // Neighbours lean to different sides, down a column and from one column to the next.
        if (i > 0 && photo.y > photos[i - 1].y) {
            oddColumn = !oddColumn;
            place = oddColumn ? -1 : 0;
        }
        photo.rotation = (tilt + place + 1) % 2 == 0 ? toTheLeft : toTheRight;
        ++place;
    }
}
