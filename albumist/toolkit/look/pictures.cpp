#include "albumist/toolkit/look/pictures.h"

#include <unordered_map>

#include "albumist/skins/container.h"
#include "albumist/skins/skins.h"
#include "platform/draw/density.h"
#include "platform/windows/caption.h"

RC_Ptr<VWDC_Image> VQK_LoadPicture(int id) {
    if (id == 0)
        return nullptr;
    // Leaves count their hold on pixels without a lock, so threads cannot share a picture.
    thread_local std::unordered_map<int, RC_Ptr<VWDC_Image>> loaded;
    RC_Ptr<VWDC_Image>& picture = loaded[id];
    if (!picture || picture->density() != platform::GetDensity())
        picture = VWDC_Image::FromResource(nullptr, id);
    return picture;
}

void VQK_InstallProgramIcon() {
    if (const auto file = VWDC_SkinResources().Find(skins::icon_type, IDB_PROGRAM_ICON))
        platform::SetProgramIcon(platform::ReadIconFile(*file));
}
