#include "albumist/toolkit/look/services.h"

namespace {

VQK_Services* installed_services = nullptr;

} // namespace

void VQK_Services::RequestPicture(uint64_t, const VQK_PictureOrder&, VQK_PictureReply reply) {
    reply({}, "There is no image worker.");
}

VQK_Services& VQK_GetServices() {
    static VQK_Services none;
    return installed_services ? *installed_services : none;
}

void VQK_SetServices(VQK_Services* services) {
    installed_services = services;
}
