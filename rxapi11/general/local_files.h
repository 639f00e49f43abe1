// Files that a job makes for itself. They live in memory, or on disk when their names begin with
// "[tmp]". They belong to the section of the job that made them (its level) and vanish with it.
#pragma once

#include "rxapi11/general/core.h"

#include <string_view>

// Makes an empty file, which may then be written once and read as often as needed. A file of the
// same name and level is deleted first.
bool lf_create(Core& core, std::string_view name, int level);
// A file that is open is deleted when its last stream closes.
bool lf_delete(Core& core, std::string_view name, int level);
// Deletes the files of this level and those above.
void lf_drop_level(Core& core, int level);
