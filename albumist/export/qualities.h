// The qualities of an export, from the lowest to the highest. The row of one has all that depends
// on it, so a new one is a new row.
#pragma once

#include "albumist/language/export.h"

struct EW_Quality {
    unsigned choice;  // Its text in the wizard.
    const char* name; // Within a sentence.

    // ---- Pictures, and plain web pages
    double page_scale; // Pixels to the millimetre.

    // ---- The web album. Sizes are in pixels.
    double page_width; // The box that a page fits into.
    double page_height;
    double thumbnail; // The side of its square.
    double photo_area;
    const char* script_name; // The album scripts know it by this.
    const char* frame_columns;
    const char* bar_width;
    const char* bar_caption_size; // Of type, as in HTML.
    const char* page_number_size;
    const char* arrow_distance;
};

inline constexpr EW_Quality EW_qualities[] = {
    {.choice = IDS_EXPORT_LOW,
     .name = "low",
     .page_scale = 1.4173, // 36 dots to the inch.
     .page_width = 312,
     .page_height = 270,
     .thumbnail = 78,
     .photo_area = 100'000,
     .script_name = "ewfm_low_res_export",
     .frame_columns = "12,90,*,170,12",
     .bar_width = "578",
     .bar_caption_size = "-1",
     .page_number_size = "-2",
     .arrow_distance = "<BR>\n<BR>"},
    {.choice = IDS_EXPORT_MEDIUM,
     .name = "medium",
     .page_scale = 2.8346, // 72.
     .page_width = 430,
     .page_height = 295,
     .thumbnail = 113,
     .photo_area = 200'000,
     .script_name = "ewfm_med_res_export",
     .frame_columns = "12,90,*,200,12",
     .bar_width = "752",
     .bar_caption_size = "+1",
     .page_number_size = "-1",
     .arrow_distance = "<BR>\n<BR>\n<BR>\n<BR>\n<BR>\n<BR>"},
    {.choice = IDS_EXPORT_HIGH,
     .name = "high",
     .page_scale = 7.0866, // 180.
     .page_width = 650,
     .page_height = 445,
     .thumbnail = 140,
     .photo_area = 400'000,
     .script_name = "ewfm_high_res_export",
     .frame_columns = "12,90,*,240,12",
     .bar_width = "958",
     .bar_caption_size = "+1",
     .page_number_size = "-1",
     .arrow_distance =
         "<BR>\n<BR>\n<BR>\n<BR>\n<BR>\n<BR>\n<BR><BR>\n<BR>\n<BR>\n<BR>\n<BR>\n<BR>"},
};
