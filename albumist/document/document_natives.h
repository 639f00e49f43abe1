// What album scripts ask of their document: the functions AD_..., most of which take the album's
// key `ad_` first.
#pragma once

#include <functional>
#include <string_view>
#include <system_error>

void RegisterDocumentNatives();

// Why a file of the scripts (AD_replace_file, AD_write_file) was not written; asking forgets it.
std::error_code TakeScriptWriteError();

// Whether the person has not waited until the photos were found (AD_get_file_times); asking forgets
// it.
bool TakePhotosGivenUp();

// Works on a file under a dialog with these texts, if that takes long (AlbumShell::RunOnDisk).
// False when the person did not want to wait.
bool WorkOnFile(std::string_view path, unsigned title, unsigned text,
                const std::function<void()>& work);

// What the album's file holds is known without reading it again: a hash of what scripts last read
// (AD_read_file) or put in place of a file (AD_replace_file).
size_t HashOfReadFile();
size_t HashOfReplacedFile();
