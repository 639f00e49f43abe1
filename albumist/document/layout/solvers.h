// The arrangements behind the layout types. Each solver changes the rectangles in place, and some
// change the area's variation. keepArrangement asks for the order that the photos have on the page.
//
// Sizes and positions must be ordinary numbers, sizes above 0.
#pragma once

#include "albumist/document/layout/layout.h"

#include <span>

// A variation that any integer stands for: variants repeat after 36.
constexpr int variants = 36;
constexpr int ordinaryVariation(int variation) {
    return (variation % variants + variants) % variants;
}

using Rectangles = std::span<AL_Rect>;
using AL_Solver = void (*)(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
using AL_FixedOptionsFunction = AL_FixedOptions (*)(float width, float height, int variation,
                                                    const std::optional<ContactSheetSettings>&);

struct AL_LayoutType {
    AL_Solver solver; // null leaves everything in place
    AL_FixedOptionsFunction fixedOptions;
    int maximumPhotos;
    bool autoclip;
};

void AL_LayoutFromSettings(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutColumns(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutRows(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutCasual(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutTilted(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutRadial(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutRing(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutCurve(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutFixedScaled(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);
void AL_LayoutFixedExact(AL_PageArea&, CameraTurn, Rectangles, bool keepArrangement);

AL_FixedOptions AL_FixedFullPage(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedTwo(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedGrid2x2(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedFourLine(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedBleed(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedContactSheet(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedFourBand(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedThreeBand(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedFourZigzag(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedThreeZigzag(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedSix(float, float, int, const std::optional<ContactSheetSettings>&);
AL_FixedOptions AL_FixedEight(float, float, int, const std::optional<ContactSheetSettings>&);
