// Lists of photos on their way between programs, by the clipboard or by dragging.
//
// Three formats are for everybody. "Albumist.SupplyPhotos" has each photo's caption, time and
// rotation beside its path; a file drop has only paths, and "FileName" has one. A fourth one,
// "Albumist.AlbumPhotos", has photos as an album stores them, and only albums understand it.
//
// "Albumist.SupplyPhotos" is a header and then the entries, with 32-bit numbers, the low byte
// first:
//
//     header: size, offset of the source's name, number of entries; 256 bytes for that name
//     entry:  size, offset of the path, offset of the caption, 0; time and rotation as doubles;
//             256 bytes each for path and caption, or more for a text that needs it
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/document/album_records.h"
#include "platform/windows/data_object.h"

platform::ClipboardFormat PhotoListFormat();
platform::ClipboardFormat FileNameFormat();
platform::ClipboardFormat AlbumPhotosFormat();

std::string WritePhotoList(std::span<const AB_PhotoToAdd> photos);
// Takes the entries up to the first that does not lie wholly in the block.
std::vector<AB_PhotoToAdd> ReadPhotoList(std::string_view block);

// The best of the three among these formats; 0 when there is none.
platform::ClipboardFormat BestPhotoFormat(std::span<const platform::ClipboardFormat> offered);
std::vector<platform::ClipboardFormat> FormatsInData(const platform::DataObject& data);
platform::DataObject WritePhotos(std::span<const AB_PhotoToAdd> photos); // In all three.
std::vector<AB_PhotoToAdd> ReadPhotos(const platform::DataObject& data);

std::vector<AB_PhotoToAdd> PhotosAtPaths(std::span<const std::string> paths);
// As the person's language orders words, without regard to case.
void SortPhotosByPath(std::vector<AB_PhotoToAdd>& photos);

// By the extension that the language module gives albums; throws when it gives none.
bool IsAlbumFileName(std::string_view path);
