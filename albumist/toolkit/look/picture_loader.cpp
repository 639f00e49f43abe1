#include "albumist/toolkit/look/picture_loader.h"

#include "platform/draw/density.h"

void VQK_PictureLoader::Load(VQK_PictureOrder order, Receiver receiver) {
    static std::atomic<uint64_t> last_number = 0;
    Cancel();
    const uint64_t number = *awaited_ = ++last_number;
    const int density = platform::GetDensity();
    order.box = platform::Scale(order.box, density);
    VQK_GetServices().RequestPicture(
        number, order,
        [awaited = awaited_, number, density,
         receiver = std::move(receiver)](VWDX_Pixels pixels, const std::string& error) {
            if (*awaited != number)
                return;
            *awaited = 0;
            const bool made = !pixels.empty() && error.empty();
            receiver(made ? RC_Make<VWDC_Image>(std::move(pixels), density) : nullptr);
        });
}

void VQK_PictureLoader::Cancel() {
    if (IsPending())
        VQK_GetServices().CancelPicture(std::exchange(*awaited_, 0));
}
