// A static that shows a page description, which the image worker renders meanwhile. Only the newest
// one is ever shown; one that cannot be rendered leaves the static empty.
#pragma once

#include "albumist/toolkit/look/picture_loader.h"
#include "albumist/toolkit/statics/node_static.h"

class VQK_PreviewStatic : public VQK_NodeStatic {
public:
    // `area` is the part of the page that is fitted into the content rectangle.
    void RequestPreview(std::string script, const UT_Rect& area);
    platform::Rect GetContentRect() const;

protected:
    void PostNcDestroy() override { loader_.Cancel(); }

private:
    void OnImageReply(const RC_Ptr<VWDC_Image>& picture);

    VQK_PictureLoader loader_;
};
