#include "albumist/toolkit/statics/preview_static.h"

using namespace platform;

void VQK_PreviewStatic::RequestPreview(std::string script, const UT_Rect& area) {
    loader_.Load({.script = std::move(script), .script_area = area, .box = GetContentRect().size()},
                 [this](const RC_Ptr<VWDC_Image>& picture) { OnImageReply(picture); });
}

Rect VQK_PreviewStatic::GetContentRect() const {
    const Rect rect = Inflate(GetClientRect(window()), -picture_inset, -picture_inset);
    return MakeRect(rect.corner(), {std::max(rect.width(), 0), std::max(rect.height(), 0)});
}

void VQK_PreviewStatic::OnImageReply(const RC_Ptr<VWDC_Image>& picture) {
    if (!picture)
        return SetContent({}, {});
    SetContent({GetDisplay(), picture->MakeNode(GetDisplay(), nullptr, true)},
               MakeRect({}, picture->size()));
}
