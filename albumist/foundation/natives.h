// The functions that the foundation itself gives to album scripts, in two tables. Those for files,
// deep copies and so on are part of the language.
#pragma once

#include <memory>

#include "platform/base/resource.h"

// decompose_tm, usqmx_width_and_height, factorise, rw_string_reset, rw_string_add, rw_string_get,
// DisplayPath, SoundText, user_data_folder (with a backslash at its end; it may not exist yet),
// make_user_data_folder (the same, after making it), is_drive_silent
void RegisterUtilityNatives();
// LoadString, substitute_params, GetACP, get_default_text_font, is_font_installed
void RegisterMiscNatives();
// Where LoadString finds its texts: the language module.
void SetMiscNativesInstance(std::shared_ptr<const platform::Resources> module);
