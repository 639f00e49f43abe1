#include "albumist/photoedit/correction/render_request.h"

#include "albumist/gob/render/rx_callback.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int background_priority = 0;
constexpr int urgent_priority = 3;

} // namespace

platform::Size PZ_PictureSize(platform::Size photo) {
    constexpr int64_t usual_width = 230;
    constexpr int64_t most_rows = INT16_MAX;
    const int64_t height = usual_width * photo.height / photo.width;
    const int64_t width = height > most_rows ? most_rows * photo.width / photo.height : usual_width;
    return {static_cast<int>(std::max<int64_t>(width, 1)),
            static_cast<int>(std::clamp<int64_t>(height, 1, most_rows))};
}

PZ_RenderRequest::PZ_RenderRequest(AS_Address service, std::string path, uint64_t number,
                                   bool urgent, std::unique_ptr<AS_Message> reply)
    : AS_Message(urgent ? urgent_priority : background_priority, std::move(service)),
      path_(std::move(path)), number_(number), reply_(std::move(reply)) {}

PZ_RenderRequest::~PZ_RenderRequest() {
    if (!reply_)
        return;
    promise_.set_value(std::move(picture_));
    requester().Post(std::move(reply_));
}

void PZ_RenderRequest::Process(AS_Handler& worker) {
    const BGD_RXCallback callback(worker, priority() == background_priority);
    if (Render())
        return;
    picture_ = {};
    if (callback.interrupted()) {
        auto again = std::make_unique<PZ_RenderRequest>(requester(), path_, number_, false,
                                                        std::move(reply_));
        again->promise_ = std::move(promise_);
        worker.Post(std::move(again));
    }
}

// The library decodes a large photo only as finely as this picture needs.
bool PZ_RenderRequest::Render() {
    RX_clear_error();
    RX_ImageInfo info;
    if (!RX_image_file_info(path_.c_str(), &info) || info.width < 1 || info.height < 1)
        return false;
    const platform::Size size = PZ_PictureSize({info.width, info.height});
    picture_ = {.rgb = std::vector<uint8_t>(size_t{3} * size.width * size.height),
                .width = uint32_t(size.width),
                .height = uint32_t(size.height),
                .exif = PZ_Analyser::ReadExifInfo(path_)};
    RX_MemoryImage memory = {.width = size.width,
                             .height = size.height,
                             .x_resolution = size.width / info.width_mm,
                             .y_resolution = size.height / info.height_mm,
                             .channels = 3,
                             .bits = 8,
                             .bytes_per_row = 3 * size.width,
                             .alpha = RX_ALPHA_NONE,
                             .colour_space = "RGB",
                             .rows = picture_.rgb.data()};
    RX_set_dev_param("antialias", nullptr, 0);
    RX_set_render_color_space("device");
    const bool complete = RX_device("memory_image", &memory, 0, 0, info.width_mm, info.height_mm) &&
                          RX_render(RX_image(path_.c_str())) == 1;
    RX_close_device();
    return complete;
}
