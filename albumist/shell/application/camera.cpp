#include "albumist/shell/application/camera.h"

#include "albumist/document/album_records.h"
#include "albumist/foundation/reporting.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/application/photo_supply.h"
#include "platform/base/path.h"

using namespace platform;

namespace {

class DetectedPhotosListener : public Implements<ISE_DetectedPhotos> {
    HRESULT PhotosDetected(int32_t count, const Texts& paths) override {
        if (!GetApp().GetAlbumDoc())
            throw ObjectError(E_FAIL, "Could not create album");
        std::vector<AB_PhotoToAdd> photos;
        for (size_t i = 0; i < paths.size() && std::cmp_less(i, count); i++)
            photos.push_back({ProgramPath(paths[i])});
        if (ReportFailureOf([&] { GetApp().TakePhotos(photos); }))
            return S_OK;
        GetApp().Recover();
        return E_FAIL;
    }

    HRESULT BringToFront() override {
        BringMainWindowToFront();
        return S_OK;
    }
};

} // namespace

std::unique_ptr<SE_DetectedPhotosSink> SE_DetectedPhotosSink::Connect() {
    ObjectRef service;
    if (!Succeeded(CreateObject(device_detection_class, service)))
        return nullptr;
    try {
        return std::make_unique<SE_DetectedPhotosSink>(service);
    } catch (const ObjectError&) {
        return nullptr;
    }
}

SE_DetectedPhotosSink::SE_DetectedPhotosSink(const ObjectRef& service)
    : service_(QueryInterface<ISE_DeviceDetection>(service)),
      events_(QueryInterface<EventSource>(service)) {
    if (!service_ || !events_)
        throw ObjectError(E_NOINTERFACE);
    cookie_ = events_->Advise(std::make_shared<DetectedPhotosListener>());
}

SE_DetectedPhotosSink::~SE_DetectedPhotosSink() {
    try {
        events_->Unadvise(cookie_);
    } catch (const ObjectError&) {
        // The service has ended before the program.
    }
}

bool SE_DetectedPhotosSink::ShowCameraWindow() {
    const CallTimeLimit for_person(CallTimeLimit::none);
    return Succeeded(service_->ShowCameraWindow());
}
