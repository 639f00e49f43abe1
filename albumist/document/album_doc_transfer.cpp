// Photos that come and go by the clipboard and by dragging.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_shell.h"
#include "albumist/document/photo_transfer.h"
#include "albumist/document/script_arguments.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "platform/base/file.h"
#include "platform/classes/application.h"

namespace {

// For finding out why another program's photos are refused. A log that cannot be written is no
// reason to refuse them.
void LogOfferedFormats(std::span<const platform::ClipboardFormat> formats) {
    const std::string path = GetAlbumShell().GetPreferences().GetDragAndDropLogPath();
    if (path.empty())
        return;
    std::string text = "Is acceptable?:\n";
    for (const platform::ClipboardFormat format : formats) {
        const std::string name = platform::GetClipboardFormatName(format);
        text += name.empty() ? " failed: " + std::to_string(format) + "\n" : " " + name + "\n";
    }
    text += "\n";
    using platform::Open;
    std::error_code ignored;
    if (platform::File log(path, Open::writing | Open::create | Open::appending, ignored); log)
        log.Write(text.data(), text.size(), ignored);
}

platform::ClipboardFormat ChoosePhotoFormat(std::span<const platform::ClipboardFormat> offered) {
    LogOfferedFormats(offered);
    return BestPhotoFormat(offered);
}

bool IsAlbumRecord(const AB_PhotoToAdd& record) {
    return IsAlbumFileName(record.path);
}

} // namespace

bool AB_AlbumDoc::LogDragAndDrop(const platform::DataObject& data) {
    return ChoosePhotoFormat(FormatsInData(data)) != 0;
}

bool AB_AlbumDoc::IsDropAcceptable() {
    return ChoosePhotoFormat(platform::GetClipboardFormats()) != 0;
}

void AB_AlbumDoc::DropPhotos(const platform::DataObject& data, Item page, double x, double y) {
    if (!LogDragAndDrop(data))
        return;
    ici::Root target = ICI_Hold(page);
    std::vector<AB_PhotoToAdd> photos = ReadPhotos(data);
    if (const auto album = std::ranges::find_if(photos, IsAlbumRecord); album != photos.end()) {
        // It arrives in this document, whose pages go. The photos are for that album and no other.
        if (platform::CWinApp* application = platform::CWinApp::Get();
            application && !application->OpenDocumentFile(album->path))
            return;
        target = ICI_Hold({});
        x = y = no_position;
        std::erase_if(photos, IsAlbumRecord);
    }
    SortPhotosByPath(photos);
    ShowWhenPlaced(AddPhoto(photos, target, x, y));
    GetAlbumShell().RefreshLayoutsPopup();
}

void AB_AlbumDoc::OnDropData(Item page) {
    const ici::Root target = ICI_Hold(page); // Messages are handled while another program answers.
    const std::vector<platform::ClipboardFormat> offered = platform::GetClipboardFormats();
    if (std::ranges::count(offered, AlbumPhotosFormat()) > 0) {
        const auto photos = platform::GetClipboardData(AlbumPhotosFormat());
        const auto pasted =
            photos ? script::call<ici::Root>("ALB_paste_photos", album_, *photos, target)
                   : ici::Root();
        if (!pasted->is_null()) {
            Checkpoint();
            ShowWhenPlaced({ICI_Hold(pasted->at(0))});
            return GetAlbumShell().RefreshLayoutsPopup();
        }
    }
    const platform::ClipboardFormat format = BestPhotoFormat(offered);
    if (const auto bytes = format ? platform::GetClipboardData(format) : std::nullopt)
        DropPhotos({{{format, *bytes}}}, target);
}

platform::DataObject AB_AlbumDoc::BeginPhotoDrag(Items photos) {
    std::vector<AB_PhotoToAdd> records;
    for (const ici::Root& photo : photos) {
        const auto info = script::call<ici::Root>("ALB_photo_get_drag_info", photo);
        records.push_back({.path = std::string(ICI_2string(ICI_Fetch(info, "photo_path"_key))),
                           .caption = std::string(ICI_2string(ICI_Fetch(info, "caption"_key))),
                           .has_details = true,
                           .time_stamp = ICI_FetchFloat(info, "date_time"_key),
                           .rotation = ICI_FetchFloat(info, "rotation"_key)});
    }
    platform::DataObject data = WritePhotos(records);
    data.blocks.push_back(
        {AlbumPhotosFormat(),
         script::call<std::string>("ALB_photos_for_clipboard", ScriptArrayOf(photos))});
    return data;
}
