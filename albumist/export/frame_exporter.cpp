#include "albumist/export/frame_exporter.h"

#include <algorithm>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/export/qualities.h"
#include "albumist/export/texts.h"
#include "albumist/foundation/script_value.h"
#include "albumist/language/export.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"

namespace {

constexpr int pages_step = 1;
constexpr int thumbnails_step = 2;

// A page takes the room that the browser has, and so does a photo alone. So their pictures are
// denser than the sizes of their quality.
constexpr double picture_density = 3;

std::vector<EW_FilePattern> FilesOfWebAlbum() {
    std::vector<EW_FilePattern> files = EW_FrameMaker::BuildFileLists();
    files.push_back({EW_pages_folder, EW_page_image_pattern});
    files.push_back({EW_pages_folder, EW_thumbnail_pattern});
    files.push_back({EW_photos_folder, EW_photo_image_pattern});
    return files;
}

} // namespace

EW_FrameExporter::EW_FrameExporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client)
    : EW_Exporter(document, client, FilesOfWebAlbum()), maker_(document) {}

void EW_FrameExporter::Setup(const std::string& folder, int level,
                             std::shared_ptr<EW_Traces> traces) {
    EW_Exporter::Setup(folder, level, std::move(traces));
    const EW_Quality& quality = EW_qualities[level_];
    const UT_Rect bounds = document_.GetAlbumRenderBounds();
    const double width = bounds.xmax - bounds.xmin;
    const double height = bounds.ymax - bounds.ymin;
    page_scale_ =
        picture_density * std::min(quality.page_width / width, quality.page_height / height);
    thumbnail_scale_ = quality.thumbnail / std::max(width, height);
    maker_.Setup(folder_, stamp_, level_, page_scale_, bounds);
}

bool EW_FrameExporter::Start() {
    if (!EW_Exporter::Start())
        return false;
    StartIteration();
    return NextStep();
}

void EW_FrameExporter::TellNoSubfolders() const {
    EW_Warn(EW_Text(IDS_EXPORT_NO_SUBFOLDERS, platform::DisplayPath(folder_)));
}

void EW_FrameExporter::StartIteration() {
    photos_.clear();
    const ici::Root pages = document_.pages().GetPages();
    for (size_t page = 0; page < pages->size(); page++) {
        const ici::Root photos = document_.pages().PagePhotos(pages->at(page));
        for (size_t index = 0; index < photos->size(); index++)
            photos_.push_back(ICI_Hold(photos->at(index)));
    }
}

int EW_FrameExporter::GetStepCount() const {
    return thumbnails_step + static_cast<int>(photos_.size());
}

EW_FrameExporter::Place EW_FrameExporter::PlaceOf(int render) const {
    const int pictures_of_pages = thumbnails_step * page_count_;
    if (render < pictures_of_pages)
        return {render / page_count_ + 1, render % page_count_ + 1};
    const int photo = render - pictures_of_pages + 1;
    return {thumbnails_step + photo, photo};
}

bool EW_FrameExporter::NextStep() {
    const auto [step, number] = PlaceOf(submitted());
    if (step > GetStepCount())
        return false;
    if (step == pages_step)
        SubmitPage(number, page_scale_, EW_pages_folder + EW_PageImage(number, stamp_));
    else if (step == thumbnails_step)
        SubmitPage(number, thumbnail_scale_, EW_pages_folder + EW_Thumbnail(number, stamp_));
    else
        RenderPhoto(number);
    return true;
}

void EW_FrameExporter::RenderPhoto(int number) {
    const ici::Value& photo = photos_[static_cast<size_t>(number - 1)].get();
    const std::string file =
        EW_photos_folder +
        EW_PhotoImage(number, document_.photos().PhotoGetImagePath(photo), stamp_);
    const double area = EW_qualities[level_].photo_area * picture_density * picture_density;
    SubmitRender(file, [&](const std::string& path) {
        return document_.GetPhotoScriptForRender(area, path, photo);
    });
}

void EW_FrameExporter::OnRenderProgress(int percent, int done) {
    const auto [step, number] = PlaceOf(done);
    int of_step = percent;
    unsigned status = IDS_EXPORT_PHOTO_STATUS;
    if (step <= thumbnails_step) {
        of_step = (number - 1) * 100 / page_count_ + percent / page_count_;
        status = step == pages_step ? IDS_EXPORT_PAGE_STATUS : IDS_EXPORT_THUMBNAIL_STATUS;
    }
    client_.OnStatus(((step - 1) * 100 + of_step) / GetStepCount(),
                     EW_Text(status, number).c_str());
}

void EW_FrameExporter::OnRenderDone() {
    if (maker_.GenerateNext())
        return TakeAnotherTurn();
    result_path_ = maker_.GetMainPagePath();
    Finish(maker_.TakeFiles());
}

std::string EW_FrameExporter::ExplainUnwritten(const std::string& path) const {
    return path.starts_with(folder_ + EW_artwork_folder)
               ? EW_Exporter::ExplainUnwritten(path)
               : platform::LoadText(IDS_EXPORT_NO_WEB_PAGES);
}
