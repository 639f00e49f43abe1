#include "albumist/artwork/effects/particle_files.h"

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/lustrifier.h"
#include "albumist/artwork/effects/page_text.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/gob/render/image_info.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/number.h"
#include "platform/base/path.h"

namespace {

// The picture that each name stands for in this run.
std::map<std::string, std::string> pictures_by_name;

// Equal for particles that look alike. Albums give a crop back in whole millimetres.
std::string DescribePicture(const PAR_ParticleInfo& particle) {
    if (const auto* clipart = particle.As<PAR_ClipartParInfo>())
        return clipart->artwork_file + '\n' + std::to_string(clipart->colour);
    const auto& photo = std::get<PAR_MaskedImageParInfo>(particle.picture);
    std::string text = photo.artwork_file + '\n' + photo.image_file + '\n';
    for (const double side : {photo.crop.xmin, photo.crop.xmax, photo.crop.ymin, photo.crop.ymax})
        text += ' ' + platform::NumberF(std::trunc(side) + 0.0, 0);
    return text;
}

// Leaves the particle with a name in the particle folder that stands for its own picture.
void ClaimName(PAR_ParticleInfo& particle) {
    const std::string picture = DescribePicture(particle);
    const std::string_view path = particle.particle_file_path;
    const std::string name = "\\" + std::string(path.substr(path.find_last_of("\\/:") + 1));
    const bool is_usable = name.ends_with(".fpx");
    if (is_usable && pictures_by_name.try_emplace(name, picture).first->second == picture) {
        particle.particle_file_path = name;
        return;
    }
    for (const auto& [known_name, known_picture] : pictures_by_name)
        if (known_picture == picture) {
            particle.particle_file_path = known_name;
            return;
        }
    RenameParticleFile(particle);
}

std::string MakeParticleFileName(int number, const platform::CalendarTime& time) {
    std::string name = "\\par_page_" + std::to_string(number) + "_";
    for (const int part : {time.month, time.day, time.hour, time.minute, time.second})
        name += std::to_string(part);
    return name + "_export.fpx";
}

} // namespace

// Both answer [xmin, ymin, xmax, ymax, text], or something else when there is nothing to draw.

namespace PAR_ClipartParTask {

static ici::Root BuildScript(AB_AlbumDoc& album, const PAR_ClipartParInfo& clipart,
                             const std::string& file) {
    const RC_Ptr<AO_Artwork> artwork = clipart.GetArtwork();
    return artwork ? album.items().ClipartToImageScript(artwork->GetChoice(), file, PAR_resolution)
                   : ICI_Hold({});
}

} // namespace PAR_ClipartParTask

namespace PAR_MaskImageParTask {

static ici::Root BuildScript(AB_AlbumDoc& album, const PAR_MaskedImageParInfo& part,
                             const std::string& file) {
    std::string error;
    const auto info = IID_ReadImageInfo(part.image_file, error);
    const RC_Ptr<AO_Artwork> mask = part.GetMask();
    if (!info || (!mask && !part.artwork_file.empty()))
        return ICI_Hold({});
    const ici::Root photo = album.photos().NewPhotoStruct(
        part.image_file, info->width, info->height, info->width_mm, info->height_mm);
    if (part.IsCropped())
        script::call("ALB_photo_set_crop_bounds", photo, part.crop.xmin, part.crop.ymin,
                     part.crop.xmax, part.crop.ymax);
    if (mask) {
        constexpr bool recoloured = false;
        constexpr bool off_page = true;
        script::call("alb_photo_set_phrame_with_Lab", photo, mask->kit_path, recoloured, 0.0, 0.0,
                     0.0, nullptr, off_page);
    }
    return script::call<ici::Root>("PAR_photo_make_script", photo, file, PAR_resolution);
}

} // namespace PAR_MaskImageParTask

void RenameParticleFile(PAR_ParticleInfo& particle) {
    const platform::CalendarTime now = platform::ToLocalTime(platform::GetSystemTime());
    for (int number = 1;; number++) {
        const std::string name = MakeParticleFileName(number, now);
        if (!platform::PathFileExists(L4A_GetParticleTempPath() + name) &&
            pictures_by_name.try_emplace(name, DescribePicture(particle)).second) {
            particle.particle_file_path = name;
            return;
        }
    }
}

std::optional<AB_ImageFileJob> PAR_MakeParticleJob(const PAR_ParticleInfo& particle) {
    AB_AlbumDoc* album = GetActiveAlbumDoc();
    if (!album || !particle.IsRendered())
        return std::nullopt;
    const std::string file = particle.GetFullPath();
    const auto* clipart = particle.As<PAR_ClipartParInfo>();
    const auto* part = particle.As<PAR_MaskedImageParInfo>();
    const ici::Root page = clipart ? PAR_ClipartParTask::BuildScript(*album, *clipart, file)
                                   : PAR_MaskImageParTask::BuildScript(*album, *part, file);
    const std::optional<L4A_PageText> text = L4A_PageText::FromScript(page);
    if (!text)
        return std::nullopt;
    return AB_ImageFileJob{file, text->script, text->bounds, PAR_resolution};
}

bool PAR_ParticleFileExists(const PAR_ParticleInfo& particle) {
    return platform::PathFileExists(particle.GetFullPath());
}

std::shared_future<bool> PAR_FileRenderer::Render(const PAR_ParticleInfo& particle) {
    const std::string file = particle.GetFullPath();
    if (const auto running = renders_.find(file); running != renders_.end())
        return running->second;
    std::optional<AB_ImageFileJob> job = PAR_MakeParticleJob(particle);
    if (!job)
        return {};
    return renders_[file] = RenderScriptToFile(std::move(*job));
}

// After a failure nothing looks different, and to draw the effect again would start it anew.
void PAR_FileRenderer::OnImageFileReady(const std::string& file, const std::string& error) {
    renders_.erase(file);
    if (!error.empty() || !O_LustraEffect::FileHasCome(file))
        return;
    if (AB_AlbumDoc* album = GetActiveAlbumDoc())
        album->UpdateAllViews(nullptr);
}

void PAR_GenOrchestrator::AddParticle(PAR_ParticleInfo& particle) {
    if (!particle.IsRendered())
        return;
    ClaimName(particle);
    if (PAR_ParticleFileExists(particle))
        return;
    if (const auto render = L4A_Lustrifier::Current().particle_files().Render(particle);
        render.valid())
        renders_[particle.GetFullPath()] = render;
}

std::vector<std::string> PAR_GenOrchestrator::GetPendingFiles() const {
    std::vector<std::string> files;
    for (const auto& [file, render] : renders_)
        files.push_back(file);
    return files;
}

void PAR_GenOrchestrator::WaitAll() {
    for (const auto& [file, render] : std::exchange(renders_, {}))
        render.wait();
}
