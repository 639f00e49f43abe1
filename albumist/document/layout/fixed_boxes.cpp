// The boxes of the fixed layout types. The first box of a column is its topmost.
#include "albumist/document/layout/solvers.h"

namespace {

using Settings = std::optional<ContactSheetSettings>;

// Boxes and centres as shares of the area's width and height.
AL_FixedOptions boxes(float width, float height, AL_Point box, std::vector<AL_Point> centres) {
    for (AL_Point& centre : centres) {
        centre.x *= width;
        centre.y *= height;
    }
    return {box.x * width, box.y * height, std::move(centres)};
}

// The middle of the box with a number among count boxes that fill 0 to 1.
constexpr double middle(int number, int count) {
    return (2 * number + 1) / (2.0 * count);
}

// A band of boxes that fill the page along one direction: from the top down, in a third of variants
// each at the left, in the middle and at the right; or from the left, low, in the middle and high.
AL_FixedOptions band(float width, float height, int variation, int count) {
    const double across = (variation % 3 + 1) / 4.0;
    const bool isUpright = variation % 6 < 3;
    std::vector<AL_Point> centres;
    for (int i = 0; i < count; ++i)
        centres.push_back(isUpright ? AL_Point{across, middle(count - 1 - i, count)}
                                    : AL_Point{middle(i, count), across});
    const double share = 1.0 / count;
    return boxes(width, height, isUpright ? AL_Point{0.5, share} : AL_Point{share, 0.5}, centres);
}

// Boxes that reach across the whole page, with their centres on one side and the other in turn.
AL_FixedOptions zigzag(float width, float height, bool isUpright, bool startsLow, int count) {
    std::vector<AL_Point> centres;
    for (int i = 0; i < count; ++i) {
        const double across = startsLow == (i % 2 == 0) ? 1 / 3.0 : 2 / 3.0;
        centres.push_back(isUpright ? AL_Point{across, middle(count - 1 - i, count)}
                                    : AL_Point{middle(i, count), across});
    }
    const double share = 1.0 / count;
    return boxes(width, height, isUpright ? AL_Point{1, share} : AL_Point{share, 1}, centres);
}

// Pairs of boxes: side by side from the top down, or one above the other from the right.
AL_FixedOptions pairs(float width, float height, bool isUpright, int count) {
    std::vector<AL_Point> centres;
    for (int i = count - 1; i >= 0; --i)
        for (const double across : {0.25, 0.75})
            centres.push_back(isUpright ? AL_Point{across, middle(i, count)}
                                        : AL_Point{middle(i, count), across});
    const double share = 1.0 / count;
    return boxes(width, height, isUpright ? AL_Point{0.5, share} : AL_Point{share, 0.5}, centres);
}

constexpr bool isEven(int variation) {
    return variation % 2 == 0;
}

} // namespace

AL_FixedOptions AL_FixedFullPage(float width, float height, int, const Settings&) {
    return boxes(width, height, {1, 1}, {{0.5, 0.5}});
}

AL_FixedOptions AL_FixedTwo(float width, float height, int variation, const Settings&) {
    return isEven(variation) ? boxes(width, height, {1, 0.5}, {{0.5, 0.75}, {0.5, 0.25}})
                             : boxes(width, height, {0.5, 1}, {{0.25, 0.5}, {0.75, 0.5}});
}

AL_FixedOptions AL_FixedGrid2x2(float width, float height, int, const Settings&) {
    return pairs(width, height, true, 2);
}

AL_FixedOptions AL_FixedFourLine(float width, float height, int variation, const Settings&) {
    AL_FixedOptions line = band(width, height, isEven(variation) ? 1 : 4, 4);
    (isEven(variation) ? line.photoWidth : line.photoHeight) *= 2 / 3.0;
    return line;
}

AL_FixedOptions AL_FixedBleed(float width, float height, int, const Settings&) {
    constexpr double overlap = 5; // what the trimming of the paper may take
    return {width + overlap, height + overlap, {{width / 2.0, height / 2.0}}};
}

AL_FixedOptions AL_FixedContactSheet(float width, float height, int, const Settings& settings) {
    constexpr int mostCells = 1000; // a side
    const ContactSheetSettings sheet = settings.value_or(ContactSheetSettings{0, 0, false});
    if (sheet.rows < 1 || sheet.columns < 1 || sheet.rows > mostCells || sheet.columns > mostCells)
        throw AL_LayoutError("AL: the contact sheet has no such rows and columns.");

    AL_FixedOptions options;
    options.photoWidth = double(width) / sheet.columns;
    options.photoHeight = double(height) / sheet.rows;
    int stepX = 1, stepY = 1;
    if (sheet.withInformation && options.photoHeight < options.photoWidth) {
        options.photoWidth /= 2;
        stepX = 2;
    } else if (sheet.withInformation) {
        options.photoHeight /= 2;
        stepY = 2;
    }
    for (int row = 0; row < sheet.rows; ++row)
        for (int column = 0; column < sheet.columns; ++column)
            options.centres.push_back({(column * stepX + 0.5) * options.photoWidth,
                                       height - (row * stepY + 0.5) * options.photoHeight});
    constexpr double margin = 0.95;
    options.photoWidth *= margin;
    options.photoHeight *= margin;
    return options;
}

AL_FixedOptions AL_FixedFourBand(float width, float height, int variation, const Settings&) {
    return band(width, height, variation, 4);
}

AL_FixedOptions AL_FixedThreeBand(float width, float height, int variation, const Settings&) {
    return band(width, height, variation, 3);
}

AL_FixedOptions AL_FixedFourZigzag(float width, float height, int variation, const Settings&) {
    const int variant = variation % 4;
    return zigzag(width, height, variant < 2, variant == 0 || variant == 3, 4);
}

AL_FixedOptions AL_FixedThreeZigzag(float width, float height, int variation, const Settings&) {
    const int variant = variation % 4;
    return zigzag(width, height, variant < 2, variant == 0 || variant == 2, 3);
}

AL_FixedOptions AL_FixedSix(float width, float height, int variation, const Settings&) {
    return pairs(width, height, isEven(variation), 3);
}

AL_FixedOptions AL_FixedEight(float width, float height, int variation, const Settings&) {
    return pairs(width, height, isEven(variation), 4);
}
