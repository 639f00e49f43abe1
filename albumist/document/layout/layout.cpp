#include "albumist/document/layout/layout.h"

#include "albumist/document/layout/photos.h"
#include "albumist/document/layout/solvers.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

constexpr int layoutFromSettings = 1, layoutColumns = 2, contactSheetLayout = 14;

constexpr AL_LayoutType AL_LayoutTypeTable[] = {
    {nullptr, nullptr, 0, false},
    {AL_LayoutFromSettings, nullptr, 0, false},
    {AL_LayoutColumns, nullptr, 0, false},
    {AL_LayoutRows, nullptr, 0, false},
    {AL_LayoutCasual, nullptr, 0, false},
    {AL_LayoutTilted, nullptr, 0, false},
    {AL_LayoutRadial, nullptr, 0, false},
    {AL_LayoutRing, nullptr, 0, false},
    {AL_LayoutCurve, nullptr, 0, false},
    {AL_LayoutFixedScaled, AL_FixedFullPage, 1, false},
    {AL_LayoutFixedScaled, AL_FixedTwo, 2, false},
    {AL_LayoutFixedScaled, AL_FixedGrid2x2, 4, false},
    {AL_LayoutFixedExact, AL_FixedFourLine, 4, false},
    {AL_LayoutFixedExact, AL_FixedBleed, 1, true},
    {AL_LayoutFixedExact, AL_FixedContactSheet, 0, false},
    {AL_LayoutFixedScaled, AL_FixedFourBand, 4, false},
    {AL_LayoutFixedScaled, AL_FixedThreeBand, 3, false},
    {AL_LayoutFixedScaled, AL_FixedFourZigzag, 4, false},
    {AL_LayoutFixedScaled, AL_FixedThreeZigzag, 3, false},
    {AL_LayoutFixedScaled, AL_FixedSix, 6, false},
    {AL_LayoutFixedScaled, AL_FixedEight, 8, false},
};

// Null for a number that is no layout type. Numbers come from album files.
const AL_LayoutType* findLayoutType(int number) {
    return number >= 0 && number < std::ssize(AL_LayoutTypeTable) ? &AL_LayoutTypeTable[number]
                                                                  : nullptr;
}

const AL_LayoutType& layoutTypeOf(int number) {
    const AL_LayoutType* type = findLayoutType(number);
    if (!type)
        throw AL_LayoutError("AL: there is no such layout type.");
    return *type;
}

// Photos whose size isn't known yet, or makes no sense, are laid out as squares. Solvers divide by
// sizes and multiply them with each other, so they get numbers that can take it.
void makeOrdinary(AL_Rect& photo, const AL_PageArea& area) {
    constexpr double smallest = 1e-3, largest = 1e6, square = 100;
    auto isSize = [](double side) { return side >= smallest && side <= largest; };
    if (!isSize(photo.width) || !isSize(photo.height))
        photo.width = photo.height = square;
    if (!(std::abs(photo.x) <= largest && std::abs(photo.y) <= largest)) {
        photo.x = area.width / 2;
        photo.y = area.height / 2;
    }
    if (!std::isfinite(photo.rotation))
        photo.rotation = 0;
}

void makeOrdinary(AL_PageArea& area) {
    constexpr double smallest = 1, largest = 1e6;
    for (double* side : {&area.width, &area.height})
        if (!(*side >= smallest && *side <= largest))
            *side = *side > largest ? largest : smallest;
    if (!std::isfinite(area.sizeFactor))
        area.sizeFactor = 0;
    if (std::ranges::any_of(area.distribution, [](int photos) { return photos < 1; }))
        area.distribution.clear();
}

// A place on the page that a new photo can take, and how far it is from the photos there.
struct Slot {
    AL_Rect place;
    double distance = 1e50;
};

std::vector<Slot> findSlots(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos) {
    std::vector<AL_Rect> places(photos.begin(), photos.end());
    for (AL_Rect& place : places)
        place.locked = false;
    const AL_LayoutType& type = layoutTypeOf(area.layoutType);
    const bool isTooSmall =
        type.maximumPhotos != 0 && static_cast<size_t>(type.maximumPhotos) < photos.size();
    const AL_Solver solver = isTooSmall ? AL_LayoutTypeTable[layoutColumns].solver : type.solver;
    if (solver)
        solver(area, cameraTurn, places, false);

    std::vector<Slot> slots;
    for (const AL_Rect& place : places) {
        Slot slot{place};
        for (const AL_Rect& photo : photos)
            if (photo.newness != AL_Rect::attachedByProgram)
                slot.distance =
                    std::min(slot.distance, std::hypot(photo.x - place.x, photo.y - place.y));
        slots.push_back(slot);
    }
    return slots;
}

// The page is laid out as if nothing were locked; the new photos then take those of its places that
// are farthest from the photos that stay.
void placeNewPhotos(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos) {
    std::vector<Slot> slots = findSlots(area, cameraTurn, photos);
    std::ranges::stable_sort(slots, std::ranges::greater(), &Slot::distance);
    auto slot = slots.begin();
    for (AL_Rect& photo : photos) {
        if (photo.newness != AL_Rect::attachedByProgram)
            continue;
        AL_Rect placed = (slot++)->place;
        const double size = (placed.width + placed.height) / (photo.width + photo.height);
        placed.width = photo.width * size;
        placed.height = photo.height * size;
        photo = placed;
    }
}

} // namespace

void AL_check_page_area(const AL_PageArea& area) {
    if (!findLayoutType(area.layoutType))
        throw AL_LayoutError("AL: pa_Seed element of page_areas structure is invalid.");
    if (area.layoutType == layoutFromSettings && !area.fixed)
        throw AL_LayoutError("AL: fixed layout without settings structure");
}

int AL_layout_page(const AL_PageArea& pageArea, CameraTurn cameraTurn,
                   std::vector<AL_Rect>& rectangles) {
    AL_check_page_area(pageArea);
    if (rectangles.empty())
        throw AL_LayoutError("no elements in rectangles array in AL_layout_pages.");

    const bool someLocked = std::ranges::any_of(rectangles, &AL_Rect::locked);
    const bool staysAsItIs = someLocked && !pageArea.useAssisted &&
                             pageArea.layoutType != layoutFromSettings &&
                             pageArea.layoutType != contactSheetLayout;
    const bool someNew = std::ranges::any_of(rectangles, [](const AL_Rect& photo) {
        return photo.newness == AL_Rect::attachedByProgram;
    });
    const AL_Solver solver = layoutTypeOf(pageArea.layoutType).solver;
    if (staysAsItIs ? !someNew : !solver)
        return pageArea.variation;

    AL_PageArea area = pageArea;
    makeOrdinary(area);
    for (AL_Rect& photo : rectangles)
        makeOrdinary(photo, area);
    if (staysAsItIs)
        placeNewPhotos(area, cameraTurn, rectangles);
    else
        solver(area, cameraTurn, rectangles, someLocked);
    return area.variation;
}

AL_FixedOptionsResult
AL_get_fixed_options(int layoutType, float width, float height, int variation,
                     const std::optional<ContactSheetSettings>& contactSheet) {
    const AL_LayoutType& type = layoutTypeOf(layoutType);
    if (!type.fixedOptions)
        throw AL_LayoutError("AL: the layout type has no fixed boxes.");
    return {type.fixedOptions(width, height, ordinaryVariation(variation), contactSheet),
            type.autoclip};
}

int AL_get_suitable_variation(int layoutType, float width, float height, int variation) {
    constexpr int mostVariations = 6;
    const auto spread = [](const AL_FixedOptions& boxes, double AL_Point::*along, double side) {
        const auto [low, high] = std::ranges::minmax(boxes.centres, {}, along);
        return (high.*along - low.*along) / side;
    };
    for (int next = variation; next < variation + mostVariations; ++next) {
        const AL_FixedOptions boxes = AL_get_fixed_options(layoutType, width, height, next);
        const double across = spread(boxes, &AL_Point::x, width);
        const double down = spread(boxes, &AL_Point::y, height);
        if (width > height ? across >= down : down >= across)
            return next;
    }
    return variation;
}

int AL_get_fixed_number(int layoutType) {
    return layoutTypeOf(layoutType).maximumPhotos;
}
