// Automatic layout: where the photos of a page go.
//
// Lengths are in millimetres, the origin is the lower left corner of the layout area, and y grows
// upwards. Angles are in radians, counter-clockwise. Nothing here keeps state between calls.
#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

struct AL_Point {
    double x;
    double y;
};

// Boxes of one size for photos.
struct AL_FixedOptions {
    double photoWidth = 0;
    double photoHeight = 0;
    std::vector<AL_Point> centres;
};

// The boxes that a page or the album asks for, and where they come from: "rows_and_columns" keeps
// photos upright.
struct AL_FixedSettings : AL_FixedOptions {
    std::string specialType;
};

struct AL_PageArea {
    double width = 0;
    double height = 0;
    double sizeFactor = 0;    // 0 to 1: how large the user wants the photos
    bool useAssisted = false; // keep the arrangement that the photos have now
    int layoutType = 0;
    int variation = 0;
    bool variationChanged = false; // the user asked for the next variant
    std::vector<int> distribution; // photos a column; empty for none
    std::optional<AL_FixedSettings> fixed;
};

struct AL_Rect {
    // Who put the photo on the page since its last layout.
    enum Newness { present = 0, attachedByProgram = 1, placedByUser = 2 };

    double width = 0; // before rotation
    double height = 0;
    double x = 0; // of the centre
    double y = 0;
    double rotation = 0;
    bool locked = false; // the user chose this place
    int newness = present;
};

// How the camera is turned for an upright picture, and so which way a photo turns to fit a box.
enum class CameraTurn { clockwise, counterClockwise };

// Carries the text that a script gets to see.
struct AL_LayoutError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct ContactSheetSettings {
    int rows;
    int columns;
    bool withInformation; // each cell holds a text beside or below its photo
};

// Throws unless the area names a layout type from 0 to 20 and has the settings the type needs.
// AL_layout_page does this too; it is here for callers who want to know before they read photos.
void AL_check_page_area(const AL_PageArea& area);

// Places the rectangles and returns the variation that was used.
int AL_layout_page(const AL_PageArea& area, CameraTurn cameraTurn,
                   std::vector<AL_Rect>& rectangles);

struct AL_FixedOptionsResult : AL_FixedOptions {
    bool autoclip; // the photos are cut off at the page's edge
};

// The boxes of the layout types 9 to 20. Only contact sheets look at the settings.
AL_FixedOptionsResult
AL_get_fixed_options(int layoutType, float width, float height, int variation,
                     const std::optional<ContactSheetSettings>& contactSheet = std::nullopt);

// A variation of a type from 9 to 20 whose boxes follow each other along the area's longer side:
// the given one, or the next. So two photos on a lying page stand side by side.
int AL_get_suitable_variation(int layoutType, float width, float height, int variation);

// How many photos a layout type takes; 0 when there is no limit.
int AL_get_fixed_number(int layoutType);
