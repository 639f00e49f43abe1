// Fetches one picture at a time from the image worker. Only the newest request is ever answered,
// and none after the loader has ended.
#pragma once

#include <memory>

#include "albumist/screen/bridge/picture.h"
#include "albumist/toolkit/look/services.h"

class VQK_PictureLoader {
public:
    // Gets null for a picture that could not be made.
    using Receiver = std::function<void(RC_Ptr<VWDC_Image>)>;

    VQK_PictureLoader() = default;
    ~VQK_PictureLoader() { Cancel(); }
    VQK_PictureLoader(const VQK_PictureLoader&) = delete;
    VQK_PictureLoader& operator=(const VQK_PictureLoader&) = delete;

    // The order's box is in plain pixels here, and the picture is as dense as the screen.
    void Load(VQK_PictureOrder order, Receiver receiver);
    void Cancel();
    bool IsPending() const { return *awaited_ != 0; }

private:
    const std::shared_ptr<uint64_t> awaited_ = std::make_shared<uint64_t>(0);
};
