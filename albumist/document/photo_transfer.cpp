#include "albumist/document/photo_transfer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <optional>

#include "albumist/foundation/exception.h"
#include "albumist/language/application.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

namespace {

static_assert(std::endian::native == std::endian::little);

struct PhotoListHeader {
    uint32_t size;
    uint32_t source_offset;
    uint32_t count;
};

struct PhotoListEntry {
    uint32_t size;
    uint32_t path_offset;
    uint32_t caption_offset;
    uint32_t zero;
    double time_stamp;
    double rotation;
};

constexpr std::string_view photo_list_source = "as standalone for Albumist";

// With the zero byte at its end. A long text keeps the next entry's doubles on their boundary.
uint32_t RoomForText(std::string_view text) {
    constexpr size_t usual = 256;
    return static_cast<uint32_t>(std::max(usual, (text.size() / 8 + 1) * 8));
}

void AppendTextInRoom(std::string& block, std::string_view text) {
    block.append(text).append(RoomForText(text) - text.size(), '\0');
}

template <class Record>
void AppendRecord(std::string& block, const Record& record) {
    block.append(reinterpret_cast<const char*>(&record), sizeof record);
}

// None unless the size that the record states is there.
template <class Record>
std::optional<Record> RecordAtStart(std::string_view bytes) {
    Record record;
    if (bytes.size() < sizeof record)
        return {};
    std::memcpy(&record, bytes.data(), sizeof record);
    if (record.size < sizeof record || record.size > bytes.size())
        return {};
    return record;
}

std::optional<std::string_view> TextInEntry(std::string_view entry, size_t offset) {
    const size_t end = entry.find('\0', offset);
    if (offset < sizeof(PhotoListEntry) || end == entry.npos)
        return {};
    return entry.substr(offset, end - offset);
}

double FiniteOrZero(double number) {
    return std::isfinite(number) ? number : 0;
}

} // namespace

platform::ClipboardFormat PhotoListFormat() {
    return platform::RegisterClipboardFormat("Albumist.SupplyPhotos");
}

platform::ClipboardFormat FileNameFormat() {
    return platform::RegisterClipboardFormat("FileName");
}

platform::ClipboardFormat AlbumPhotosFormat() {
    return platform::RegisterClipboardFormat("Albumist.AlbumPhotos");
}

std::string WritePhotoList(std::span<const AB_PhotoToAdd> photos) {
    constexpr uint32_t header_size = sizeof(PhotoListHeader);
    constexpr uint32_t path_offset = sizeof(PhotoListEntry);
    std::string block;
    AppendRecord(block, PhotoListHeader{header_size + RoomForText(photo_list_source), header_size,
                                        static_cast<uint32_t>(photos.size())});
    AppendTextInRoom(block, photo_list_source);
    for (const AB_PhotoToAdd& photo : photos) {
        const uint32_t caption_offset = path_offset + RoomForText(photo.path);
        AppendRecord(block, PhotoListEntry{caption_offset + RoomForText(photo.caption), path_offset,
                                           caption_offset, 0, photo.time_stamp, photo.rotation});
        AppendTextInRoom(block, photo.path);
        AppendTextInRoom(block, photo.caption);
    }
    return block;
}

std::vector<AB_PhotoToAdd> ReadPhotoList(std::string_view block) {
    std::vector<AB_PhotoToAdd> photos;
    const auto header = RecordAtStart<PhotoListHeader>(block);
    if (!header)
        return photos;
    block.remove_prefix(header->size);
    while (photos.size() < header->count) {
        const auto entry = RecordAtStart<PhotoListEntry>(block);
        if (!entry)
            break;
        const auto path = TextInEntry(block.substr(0, entry->size), entry->path_offset);
        const auto caption = TextInEntry(block.substr(0, entry->size), entry->caption_offset);
        if (!path || !caption)
            break;
        photos.push_back({.path = platform::ProgramPath(*path),
                          .caption = std::string(*caption),
                          .has_details = true,
                          .time_stamp = FiniteOrZero(entry->time_stamp),
                          .rotation = FiniteOrZero(entry->rotation)});
        block.remove_prefix(entry->size);
    }
    return photos;
}

platform::ClipboardFormat BestPhotoFormat(std::span<const platform::ClipboardFormat> offered) {
    for (const auto format : {PhotoListFormat(), platform::CF_HDROP, FileNameFormat()})
        if (std::ranges::count(offered, format) > 0)
            return format;
    return 0;
}

std::vector<platform::ClipboardFormat> FormatsInData(const platform::DataObject& data) {
    std::vector<platform::ClipboardFormat> formats;
    for (const platform::DataBlock& block : data.blocks)
        formats.push_back(block.format);
    return formats;
}

platform::DataObject WritePhotos(std::span<const AB_PhotoToAdd> photos) {
    platform::DataObject data;
    std::vector<std::string> paths;
    for (const AB_PhotoToAdd& photo : photos)
        paths.push_back(photo.path);
    if (!paths.empty()) {
        data.blocks.push_back({FileNameFormat(), paths.front() + '\0'});
        data.blocks.push_back(platform::MakeFileDrop(paths));
    }
    data.blocks.push_back({PhotoListFormat(), WritePhotoList(photos)});
    return data;
}

std::vector<AB_PhotoToAdd> ReadPhotos(const platform::DataObject& data) {
    const platform::ClipboardFormat format = BestPhotoFormat(FormatsInData(data));
    if (format == 0)
        return {};
    if (format == platform::CF_HDROP)
        return PhotosAtPaths(platform::GetDroppedFiles(data));
    const std::string& block = *data.Find(format);
    if (format == PhotoListFormat())
        return ReadPhotoList(block);
    return {{platform::ProgramPath(block.c_str())}};
}

std::vector<AB_PhotoToAdd> PhotosAtPaths(std::span<const std::string> paths) {
    std::vector<AB_PhotoToAdd> photos;
    for (const std::string& path : paths)
        photos.push_back({path});
    return photos;
}

void SortPhotosByPath(std::vector<AB_PhotoToAdd>& photos) {
    std::ranges::stable_sort(
        photos, {}, [](const AB_PhotoToAdd& photo) { return platform::NameOrderKey(photo.path); });
}

bool IsAlbumFileName(std::string_view path) {
    const std::string texts = platform::LoadText(IDS_DOCUMENT_TYPE);
    const size_t line = texts.find("\n.");
    const size_t end = line == texts.npos ? line : texts.find('\n', line + 1);
    if (end == texts.npos)
        ThrowAppError("Invalid filter string in resources, can't find default file extension.");
    const std::string extension = texts.substr(line + 1, end - line - 1);
    return path.size() > extension.size() && platform::EndsWithNoCase(path, extension);
}
