// What album scripts ask of their document: the functions AD_..., most of which take the album's
// key `ad_` first.
#pragma once

#include <system_error>

void RegisterDocumentNatives();

// Why the file that a script wrote last (AD_replace_file) was not written; asking forgets it.
std::error_code TakeScriptWriteError();
