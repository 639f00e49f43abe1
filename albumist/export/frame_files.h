// The files that every web album has.
#pragma once

namespace frame_files {

constexpr char main_page[] = "main.html";
constexpr char spacer[] = "spacer.html";
constexpr char arrows[] = "arrows.html";
constexpr char thumbnails[] = "thumbnails.html";
constexpr char topbar[] = "topbar.html";

struct Artwork {
    const char* resource;
    const char* file;  // In the folder of the artwork.
    const char* token; // Stands for the link to it.
};

// clang-format off
constexpr Artwork artwork[] = {
    {"EWFM_TOP_LEFT_INDICATOR",           "indicator_top_left.gif",      "ewfm_tn_top_left_indicator_source"},
    {"EWFM_TOP_RIGHT_INDICATOR",          "indicator_top_right.gif",     "ewfm_tn_top_right_indicator_source"},
    {"EWFM_BOTTOM_LEFT_INDICATOR",        "indicator_bottom_left.gif",   "ewfm_tn_bottom_left_indicator_source"},
    {"EWFM_BOTTOM_RIGHT_INDICATOR",       "indicator_bottom_right.gif",  "ewfm_tn_bottom_right_indicator_source"},
    {"EWFM_BLANK_INDICATOR",              "indicator_blank.gif",         "ewfm_blank_indicator_source"},
    {"EWFM_FIRST_ARROW",                  "first_arrow.gif",             "ewfm_ar_first_arrow_source"},
    {"EWFM_PREV_ARROW",                   "prev_arrow.gif",              "ewfm_ar_prev_arrow_source"},
    {"EWFM_NEXT_ARROW",                   "next_arrow.gif",              "ewfm_ar_next_arrow_source"},
    {"EWFM_LAST_ARROW",                   "last_arrow.gif",              "ewfm_ar_last_arrow_source"},
    {"EWFM_TOPBAR_TOP_ARTWORK",           "topbar_top_artwork.gif",      "ewfm_tb_top_artwork_source"},
    {"EWFM_TOPBAR_LEFT_ARTWORK",          "topbar_left_artwork.gif",     "ewfm_tb_left_artwork_source"},
    {"EWFM_TOPBAR_BOTTOM_ARTWORK",        "topbar_bottom_artwork.gif",   "ewfm_tb_bottom_artwork_image"},
    {"EWFM_TOPBAR_SLIDESHOW_BUTTON_UP",   "slideshow_button_up.gif",     "ewfm_tb_slideshow_button_up_source"},
    {"EWFM_TOPBAR_SLIDESHOW_BUTTON_OVER", "slideshow_button_over.gif",   "ewfm_tb_slideshow_button_over_source"},
    {"EWFM_TOPBAR_SLIDESHOW_BUTTON_DOWN", "slideshow_button_down.gif",   "ewfm_tb_slideshow_button_down_source"},
    {"EWFM_TOPBAR_WEBLINK_BUTTON",        "weblink_button.gif",          "ewfm_tb_webpage_link_source"},
    {"EWFM_TOPBAR_TOP_LEFT_ARTWORK",      "topbar_top_left_artwork.gif", "ewfm_tb_top_left_artwork_source"},
};
// clang-format on

} // namespace frame_files
