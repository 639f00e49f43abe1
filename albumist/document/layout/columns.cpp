#include "albumist/document/layout/columns.h"

#include <numeric>

namespace {

void scale(Column& column, double factor) {
    column.width *= factor;
    column.height *= factor;
}

// Reading order: down one column, then down the next. Photos count as standing in one column while
// their centres are less than a quarter of their mean width apart.
void sortIntoColumns(PhotoOrder& order) {
    insertionSort(std::span(order), [](const AL_Rect* photo, const AL_Rect* before) {
        const double near = (photo->width + before->width) / 8;
        return before->x - near > photo->x || (photo->x < before->x + near && photo->y > before->y);
    });
}

Columns evenColumns(const AL_PageArea& area, size_t photos) {
    const bool isLandscape = area.height < area.width;
    size_t count = 1;
    while ((count + 1) * (count + 1) <= photos)
        ++count;
    if ((isLandscape && photos == 2) || photos == 3)
        ++count;
    if (isLandscape && photos > 4)
        ++count;
    Columns columns;
    for (size_t i = 0, first = 0; i < count; ++i) {
        size_t size = photos / count + (i < photos % count ? 1 : 0);
        if (photos == 3)
            size = i + 1;
        columns.push_back({first, size});
        first += size;
    }
    return columns;
}

Columns chooseColumns(const AL_PageArea& area, PhotoOrder& order, bool keepArrangement) {
    if (keepArrangement) {
        sortIntoColumns(order);
        return columnsOf(order, [](const AL_Rect& photo, const AL_Rect& before) {
            return photo.x > before.x + before.width / 4;
        });
    }
    Columns columns = distributedColumns(area.distribution, order.size());
    return columns.empty() ? evenColumns(area, order.size()) : columns;
}

} // namespace

Columns distributedColumns(const std::vector<int>& distribution, size_t photos) {
    if (std::accumulate(distribution.begin(), distribution.end(), size_t(0)) != photos)
        return {};
    Columns columns;
    size_t first = 0;
    for (const int count : distribution) {
        columns.push_back({first, static_cast<size_t>(count)});
        first += static_cast<size_t>(count);
    }
    return columns;
}

ColumnBand fitColumns(const PhotoOrder& order, Columns& columns, double width, double height) {
    double freeWidth = width;
    for (Column& column : columns) {
        column.width = width / static_cast<double>(columns.size());
        column.height = 0;
        for (size_t i = column.first; i < column.first + column.count; ++i)
            column.height += column.width * order[i]->height / order[i]->width;
        if (column.height > height)
            scale(column, height / column.height);
        freeWidth -= column.width;
    }
    auto rescale = [&freeWidth](Column& column, double factor) {
        freeWidth += column.width;
        scale(column, factor);
        freeWidth -= column.width;
    };

    // Columns that could be taller take the width that others left. A column of a few flat photos
    // stays low whatever happens and doesn't count as the shortest.
    double shortest = height, tallest = 0;
    for (Column& column : columns) {
        if (height / column.height > 1.001)
            rescale(column,
                    std::min((freeWidth + column.width) / column.width, height / column.height));
        if (column.height > 0.2 * height)
            shortest = std::min(shortest, column.height);
        tallest = std::max(tallest, column.height);
    }

    double band = tallest;
    if (shortest < tallest - 0.5) {
        band = shortest;
        for (Column& column : columns)
            if (column.height >= shortest)
                rescale(column, shortest / column.height);
    }
    if (height - 0.5 > band && freeWidth > 0) {
        const double factor = std::min(width / (width - freeWidth), height / band);
        for (Column& column : columns)
            rescale(column, factor);
        band *= factor;
    }
    return {freeWidth, band};
}

void fitToColumn(AL_Rect& photo, const Column& column) {
    scale(photo, column.width / photo.width);
}

void AL_LayoutColumns(AL_PageArea& area, CameraTurn, Rectangles photos, bool keepArrangement) {
    PhotoOrder order = orderOf(photos);
    Columns columns = chooseColumns(area, order, keepArrangement && hasArrangement(photos));
    const ColumnBand band = fitColumns(order, columns, area.width, area.height);

    const double size = sizeScale(area);
    const double freeWidth = band.freeWidth + (area.width - band.freeWidth) * (1 - size);
    const auto count = static_cast<double>(columns.size());
    // Between columns twice the room that their photos have above each other, if there is so much.
    double halfGap = 0;
    for (const Column& column : columns)
        halfGap += (band.height - size * column.height) / (count * double(column.count + 1));
    halfGap = std::min(halfGap, freeWidth / (2 * count));

    double left = (freeWidth - 2 * count * halfGap) / 2 + halfGap;
    for (Column& column : columns) {
        scale(column, size);
        const double gap = (band.height - column.height) / double(column.count + 1);
        double top = (area.height + band.height) / 2 - gap;
        for (size_t i = column.first; i < column.first + column.count; ++i) {
            AL_Rect& photo = *order[i];
            fitToColumn(photo, column);
            photo.x = left + column.width / 2;
            photo.y = top - photo.height / 2;
            photo.rotation = 0;
            top -= photo.height + gap;
        }
        left += column.width + 2 * halfGap;
    }
}

// Rows are columns on a page that lies on its side.
void AL_LayoutRows(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
                   bool keepArrangement) {
    const double height = area.height;
    std::swap(area.width, area.height);
    for (AL_Rect& photo : photos) {
        std::swap(photo.width, photo.height);
        std::swap(photo.x, photo.y);
        photo.x = height - photo.x;
    }
    AL_LayoutColumns(area, cameraTurn, photos, keepArrangement);
    std::swap(area.width, area.height);
    for (AL_Rect& photo : photos) {
        std::swap(photo.width, photo.height);
        std::swap(photo.x, photo.y);
        photo.y = height - photo.y;
    }
}
