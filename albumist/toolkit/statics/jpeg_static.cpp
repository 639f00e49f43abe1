#include "albumist/toolkit/statics/jpeg_static.h"

#include "albumist/screen/bridge/matrices.h"
#include "albumist/toolkit/look/jpeg_pictures.h"
#include "albumist/toolkit/look/picture_slot.h"

using namespace platform;

void VQK_JpegStatic::LoadFile(const std::string& path, bool fit) {
    ShowJpeg(VQK_ReadJpegFile(path), fit);
}

void VQK_JpegStatic::LoadMemory(std::span<const uint8_t> bytes, bool fit) {
    ShowJpeg(VQK_DecodeJpeg(bytes), fit);
}

void VQK_JpegStatic::LoadResource(const ResourceName& id, bool fit) {
    ShowJpeg(VQK_LoadJpegResource(id), fit);
}

void VQK_JpegStatic::ShowJpeg(RC_Ptr<VWDC_Image> picture, bool fit) {
    const VQK_RedrawLock lock(*this);
    picture_ = std::move(picture);
    fit_ = fit;
    VWDX_Node leaf;
    if (picture_) {
        leaf = {GetDisplay(), picture_->MakeNode(GetDisplay(), nullptr, false)};
        VQK_SmoothImage(leaf);
    }
    SetContent(std::move(leaf), {});
    LayOutPicture();
}

void VQK_JpegStatic::Relayout() {
    VQK_NodeStatic::Relayout();
    LayOutPicture();
}

void VQK_JpegStatic::LayOutPicture() {
    if (!picture_ || !IsJoined())
        return;
    const Rect room = Inflate(RectInParent(), -picture_inset, -picture_inset);
    const double width = picture_->width();
    const double height = picture_->height();
    const double scale = fit_ ? std::min(room.width() / width, room.height() / height) : 1;
    GetContentNode().Show(scale > 0);
    if (scale <= 0)
        return;
    const double per_pixel = scale / picture_->density();
    const vwd_matrix placement = VWDX_MakeScale(per_pixel, per_pixel);
    VWDX_Check(GetDisplay(), vwd_set_image_placement(GetDisplay(), GetContentNode(), &placement));
    SetContentBounds({0, 0, static_cast<int>(width * scale), static_cast<int>(height * scale)});
}
