// Hands a job's text to the composition library and its pixels to the document.
#include <cstring>

#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/LustraEffects/Lfx/render_job.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr double largest_picture_side = 16384;

// The library's callback has no argument of its own.
thread_local const LFX_Progress* render_progress = nullptr;

class JobRender {
public:
    JobRender(const LFX_RenderJob& job, const LFX_Progress& progress)
        : parameters_(job.parameters), progress_(progress), pieces_(LFX_JobText(job)) {
        render_progress = &progress;
        RX_clear_error();
        RX_set_callback(
            [](int percent, const char*) { return int((*render_progress)(percent, {})); });
    }
    JobRender(const JobRender&) = delete;
    ~JobRender() {
        RX_set_callback(nullptr);
        RX_clear_error();
    }

    bool has_text() const { return !pieces_.empty(); }

    LFX_State Run(void* device_record, const LFX_Bounds& area) {
        RX_set_render_color_space("device");
        const bool parsed = RX_device(parameters_.device.c_str(), device_record, area.min.x,
                                      area.min.y, area.max.x, area.max.y) &&
                            RX_parse(
                                Read, [](char*, int, void*) { return 0; }, this, 0);
        const bool closed = RX_close_device();
        if (!progress_(LFX_progress_end, {}))
            return LFX_State::cancelled;
        if (parsed && closed)
            return LFX_State::done;
        LFX_Errors().TakeRendrixError();
        return LFX_State::failed;
    }

private:
    static int Read(void* buffer, int item_size, int item_count, void* user) {
        auto& self = *static_cast<JobRender*>(user);
        const size_t room = size_t(item_size) * item_count;
        size_t filled = 0;
        while (filled < room && self.piece_ < self.pieces_.size()) {
            const std::string& text = self.pieces_[self.piece_]->text;
            const size_t copied =
                text.copy(static_cast<char*>(buffer) + filled, room - filled, self.place_);
            filled += copied;
            self.place_ += copied;
            if (self.place_ == text.size()) {
                self.piece_++;
                self.place_ = 0;
            }
        }
        return item_size > 0 ? int(filled / item_size) : 0;
    }

    const LFX_RenderParameters& parameters_;
    const LFX_Progress& progress_;
    const std::vector<RC_Ptr<LFX_TextBuffer>> pieces_;
    size_t piece_ = 0;
    size_t place_ = 0;
};

LFX_State RefuseRender(std::string_view why) {
    LFX_Errors().Set(LFX_error_rendering, why);
    return LFX_State::failed;
}

void ExchangeRedAndBlue(const RX_MemoryImage& image) {
    if (image.channels != 3 || image.bits != 8)
        return;
    const int pixel_bytes = image.alpha == RX_ALPHA_NONE ? 3 : 4;
    for (int y = 0; y < image.height; y++) {
        uint8_t* pixel = static_cast<uint8_t*>(image.rows) + ptrdiff_t(y) * image.bytes_per_row;
        for (int x = 0; x < image.width; x++, pixel += pixel_bytes)
            std::swap(pixel[0], pixel[2]);
    }
}

LFX_Bounds AtOrigin(const LFX_Bounds& area) {
    return {{0, 0}, {area.width(), area.height()}};
}

LFX_State RenderScript(const LFX_RenderParameters& parameters, JobRender& render) {
    const LFX_State state = render.Run(parameters.device_record, parameters.area);
    if (state == LFX_State::done && parameters.device == "memory_image")
        ExchangeRedAndBlue(*static_cast<const RX_MemoryImage*>(parameters.device_record));
    return state;
}

LFX_State RenderFile(const LFX_RenderParameters& parameters, JobRender& render) {
    RX_set_dev_param("antialias", nullptr, 0);
    RX_set_dev_param("output_alpha", "associated", 0);
    RX_set_dev_param("resolution_x", nullptr, parameters.x_resolution);
    RX_set_dev_param("resolution_y", nullptr, parameters.y_resolution);
    RX_set_dev_param("render_filename", parameters.file_name.c_str(), 0);
    return render.Run(nullptr, AtOrigin(parameters.area));
}

LFX_State RenderPicture(const LFX_RenderJob& job, JobRender& render) {
    const LFX_RenderParameters& parameters = job.parameters;
    const double width = parameters.area.width() * parameters.x_resolution + 0.5;
    const double height = parameters.area.height() * parameters.y_resolution + 0.5;
    if (!(width >= 1 && width <= largest_picture_side && height >= 1 &&
          height <= largest_picture_side))
        return RefuseRender("of this size");
    LFX_Pixels pixels(static_cast<int>(width), static_cast<int>(height));
    pixels.x_resolution = parameters.x_resolution;
    pixels.y_resolution = parameters.y_resolution;
    RX_MemoryImage image = {.width = pixels.width,
                            .height = pixels.height,
                            .x_resolution = pixels.x_resolution,
                            .y_resolution = pixels.y_resolution,
                            .channels = 3,
                            .bits = 8,
                            .bytes_per_row = pixels.row_bytes(),
                            .alpha = RX_ALPHA_NONE,
                            .colour_space = "RGB",
                            .rows = pixels.bytes.data()};
    RX_set_dev_param("antialias", nullptr, 0);
    const LFX_State state = render.Run(&image, AtOrigin(parameters.area));
    if (state != LFX_State::done)
        return state;
    ExchangeRedAndBlue(image);
    if (job.kind == LFX_JobKind::thumbnail)
        job.document->SetThumbnailPixels(std::move(pixels));
    else
        job.document->SetLayerPicture(job.layer, LFX_RenderedImage(std::move(pixels)));
    return state;
}

} // namespace

LFX_State LFX_Render(LFX_RenderJob& job, const LFX_Progress& progress) {
    JobRender render(job, progress);
    if (!render.has_text())
        return RefuseRender("without a layer or an outline");
    switch (job.kind) {
    case LFX_JobKind::script:
        return RenderScript(job.parameters, render);
    case LFX_JobKind::file:
        return RenderFile(job.parameters, render);
    case LFX_JobKind::picture:
    case LFX_JobKind::thumbnail:
        return RenderPicture(job, render);
    default:
        return RefuseRender("of an unknown kind");
    }
}
