#include "albumist/artwork/effects/particle_files.h"

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/render/image_info.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/number.h"
#include "platform/base/path.h"

namespace {

constexpr double least_crop = 0.00001;

// The picture that each name stands for in this run.
std::map<std::string, std::string> pictures_by_name;

// Equal for particles that look alike. Albums give a crop back in whole millimetres.
std::string DescribePicture(const PAR_ParticleInfo& particle) {
    std::string text =
        particle.artwork_file + '\n' + particle.image_file + '\n' + std::to_string(particle.colour);
    const UT_Rect& crop = particle.crop;
    for (const double side : {crop.xmin, crop.xmax, crop.ymin, crop.ymax})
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
    PAR_RenameParticleFile(particle);
}

ici::Root PhotoParticleScript(AB_AlbumDoc& album, const PAR_ParticleInfo& particle) {
    std::string error;
    const auto info = IID_ReadImageInfo(particle.image_file, error);
    if (!info)
        return ICI_Hold({});
    const ici::Root photo = album.NewPhotoStruct(particle.image_file, info->width, info->height,
                                                 info->width_mm, info->height_mm);
    const UT_Rect& crop = particle.crop;
    if (crop.Width() >= least_crop || crop.Height() >= least_crop)
        script::call("ALB_photo_set_crop_bounds", photo, crop.xmin, crop.ymin, crop.xmax,
                     crop.ymax);
    if (!particle.artwork_file.empty())
        script::call("alb_photo_set_phrame_with_Lab", photo, particle.artwork_file, false, 0.0, 0.0,
                     0.0, nullptr, true);
    return script::call<ici::Root>("PAR_photo_make_script", photo, particle.GetFullPath(),
                                   PAR_resolution);
}

} // namespace

RC_Ptr<AO_Artwork> PAR_FindArtwork(const PAR_ParticleInfo& particle) {
    AO_ArtOrchestrator* art = AO_ArtOrchestrator::Current();
    if (!art || particle.artwork_file.empty())
        return nullptr;
    const bool is_clipart = particle.type == PAR_ParticleInfo::clipart;
    return art->FindArtworkByPath(is_clipart ? ArtKind::clipart : ArtKind::photo_frame,
                                  particle.artwork_file);
}

void PAR_RenameParticleFile(PAR_ParticleInfo& particle) {
    const platform::CalendarTime now = platform::ToLocalTime(platform::GetSystemTime());
    std::string stamp;
    for (const int part : {now.month, now.day, now.hour, now.minute, now.second})
        stamp += std::to_string(part);
    for (int number = 1;; number++) {
        const std::string name =
            "\\par_page_" + std::to_string(number) + "_" + stamp + "_export.fpx";
        if (!platform::PathFileExists(L4A_GetParticleTempPath() + name) &&
            pictures_by_name.try_emplace(name, DescribePicture(particle)).second) {
            particle.particle_file_path = name;
            return;
        }
    }
}

std::optional<AB_ImageFileJob> PAR_MakeParticleJob(const PAR_ParticleInfo& particle) {
    AB_AlbumDoc* album = GetActiveAlbumDoc();
    const RC_Ptr<AO_Artwork> artwork = PAR_FindArtwork(particle);
    const bool is_clipart = particle.type == PAR_ParticleInfo::clipart;
    if (!album || (!artwork && (is_clipart || !particle.artwork_file.empty())))
        return std::nullopt;

    const std::string file = particle.GetFullPath();
    const ici::Root page =
        is_clipart ? album->ClipartToImageScript(
                         {artwork->kit_path, artwork->IsRecolourable(), particle.colour}, file,
                         PAR_resolution)
                   : PhotoParticleScript(*album, particle);
    if (!page->is(ici::Kind::Array) || page->size() != 5)
        return std::nullopt;
    const UT_Rect bounds = UT_Rect::Around({ICI_2float(page->at(0)), ICI_2float(page->at(1))},
                                           {ICI_2float(page->at(2)), ICI_2float(page->at(3))});
    return AB_ImageFileJob{file, std::string(ICI_2string(page->at(4))), bounds, PAR_resolution};
}

void PAR_GenerateParticles(L4A_EffectInfoArray& infos) {
    std::optional<AB_Script2ImageFileExporter> exporter;
    std::vector<std::future<bool>> renders;
    for (L4A_EffectInfo& info : infos)
        for (PAR_ParticleInfo& particle : info.particles) {
            if (particle.type == PAR_ParticleInfo::image)
                continue;
            ClaimName(particle);
            if (platform::PathFileExists(particle.GetFullPath()))
                continue;
            if (auto job = PAR_MakeParticleJob(particle)) {
                if (!exporter)
                    exporter.emplace();
                renders.push_back(exporter->RenderScriptToFile(std::move(*job)));
            }
        }
    for (const std::future<bool>& render : renders)
        render.wait();
}
