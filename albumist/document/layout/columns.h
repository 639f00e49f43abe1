// Photos in columns of one width each, as the column, row, casual and tilted layouts have them.
#pragma once

#include "albumist/document/layout/photos.h"

struct Column {
    size_t first; // place of its first photo in the photo order
    size_t count;
    double width = 0;
    double height = 0; // of its photos together
};

struct ColumnBand {
    double freeWidth; // that no column takes
    double height;    // of the tallest column
};

using Columns = std::vector<Column>;

// Columns with the given numbers of photos; empty unless they add up to the number there is.
Columns distributedColumns(const std::vector<int>& distribution, size_t photos);

// The columns that photos in reading order stand in: a new one begins where startsColumn says so of
// a photo and the one before it.
template <class StartsColumn>
Columns columnsOf(const PhotoOrder& order, StartsColumn startsColumn) {
    Columns columns;
    for (size_t i = 0; i < order.size(); ++i) {
        if (i == 0 || startsColumn(*order[i], *order[i - 1]))
            columns.push_back({i, 0});
        ++columns.back().count;
    }
    return columns;
}

// Makes the columns as wide and as even in height as a box allows.
ColumnBand fitColumns(const PhotoOrder& order, Columns& columns, double width, double height);

// Gives a photo the width of its column.
void fitToColumn(AL_Rect& photo, const Column& column);
