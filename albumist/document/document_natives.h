// What album scripts ask of their document: the functions AD_..., most of which take the album's
// key `ad_` first.
#pragma once

#include <system_error>

void RegisterDocumentNatives();

// Why a file of the scripts (AD_replace_file, AD_write_file) was not written; asking forgets it.
std::error_code TakeScriptWriteError();
