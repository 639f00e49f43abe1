// The automatic layouts (layout/layout.h) as album scripts call them.
#pragma once

class APP_Prefs;

// AL_layout_page, AL_get_fixed_options, AL_get_fixed_number. The preferences say which way photos
// turn and must outlive the scripts.
void RegisterLayoutNatives(const APP_Prefs& preferences);
