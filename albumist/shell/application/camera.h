// A service outside the program that notices cameras. Where there is one, it has a window for the
// camera, and the photos that it reports go into the album.
#pragma once

#include "platform/objects/events.h"

constexpr platform::Guid device_detection_class{"{CBC23D0F-0304-11D5-884C-00105A5B9D8F}"};

// Its object is a platform::EventSource too, whose sinks are ISE_DetectedPhotos.
struct ISE_DeviceDetection : virtual platform::Object {
    static constexpr platform::Guid id{"{CBC23D0E-0304-11D5-884C-00105A5B9D8F}"};

    virtual platform::HRESULT ShowCameraWindow() {
        return Call<&ISE_DeviceDetection::ShowCameraWindow>();
    }
    using Members = platform::Methods<&ISE_DeviceDetection::ShowCameraWindow>;
};

struct ISE_DetectedPhotos : virtual platform::Object {
    static constexpr platform::Guid id{"{116F5010-2708-11D5-885E-00105A5B9D8F}"};

    virtual platform::HRESULT PhotosDetected(int32_t count, const platform::Texts& paths) {
        return Call<&ISE_DetectedPhotos::PhotosDetected>(count, paths);
    }
    virtual platform::HRESULT BringToFront() { return Call<&ISE_DetectedPhotos::BringToFront>(); }
    using Members =
        platform::Methods<&ISE_DetectedPhotos::PhotosDetected, &ISE_DetectedPhotos::BringToFront>;
};

// Listens to the service for as long as it lives.
class SE_DetectedPhotosSink {
public:
    static std::unique_ptr<SE_DetectedPhotosSink> Connect(); // Null without such a service.

    explicit SE_DetectedPhotosSink(const platform::ObjectRef& service); // Throws an ObjectError.
    ~SE_DetectedPhotosSink();
    SE_DetectedPhotosSink(const SE_DetectedPhotosSink&) = delete;

    bool ShowCameraWindow();

private:
    const std::shared_ptr<ISE_DeviceDetection> service_;
    const std::shared_ptr<platform::EventSource> events_;
    int32_t cookie_ = 0;
};
