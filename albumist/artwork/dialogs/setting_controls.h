// The groups of controls in the dialog that edits artwork, for the files of that dialog.
#pragma once

#include "albumist/artwork/dialogs/colour_choice.h"
#include "albumist/language/artwork.h"

namespace setting_controls {

constexpr PAR_ColourControls artwork_colours = {
    IDC_ARTWORK_COLOUR_HEADING,
    {IDC_ARTWORK_COLOUR_1, IDC_ARTWORK_COLOUR_2, IDC_ARTWORK_COLOUR_3, IDC_ARTWORK_COLOUR_4},
    IDC_ARTWORK_COLOUR,
    IDC_MORE_ARTWORK_COLOURS};

constexpr PAR_ColourControls particle_colours = {
    IDC_PARTICLE_COLOUR_HEADING,
    {IDC_PARTICLE_COLOUR_1, IDC_PARTICLE_COLOUR_2, IDC_PARTICLE_COLOUR_3, IDC_PARTICLE_COLOUR_4},
    IDC_PARTICLE_COLOUR,
    IDC_MORE_PARTICLE_COLOURS};

struct PlacementRow {
    unsigned label;
    unsigned control;
    unsigned field;
};
constexpr PlacementRow size_row = {IDC_PARTICLE_SIZE_LABEL, IDC_PARTICLE_SIZE_SLIDER,
                                   IDC_PARTICLE_SIZE};
constexpr PlacementRow bias_row = {IDC_PARTICLE_BIAS_LABEL, IDC_PARTICLE_BIAS, IDC_PARTICLE_ANGLE};
constexpr PlacementRow strength_row = {IDC_PARTICLE_STRENGTH_LABEL, IDC_PARTICLE_STRENGTH_SLIDER,
                                       IDC_PARTICLE_STRENGTH};
constexpr PlacementRow placement_rows[] = {size_row, bias_row, strength_row};
constexpr PlacementRow slider_rows[] = {size_row, strength_row};

constexpr int full_percent = 100;

} // namespace setting_controls
