#include "albumist/export/render_request.h"

#include <new>
#include <utility>

#include "albumist/export/exporter.h"
#include "albumist/foundation/exception.h"
#include "platform/base/temporary.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int export_priority = 3;
constexpr int stopped_by_callback = 100001; // An error of the composition library.

thread_local EW_ExporterRenderRequest* rendering_request = nullptr;

} // namespace

EW_ExporterReply::EW_ExporterReply(EW_Flag cancelled, std::function<void(EW_Exporter&)> tell)
    : AS_Message(export_priority), cancelled_(std::move(cancelled)), tell_(std::move(tell)) {}

void EW_ExporterReply::Process(AS_Handler& exporter) {
    if (!*cancelled_)
        tell_(static_cast<EW_Exporter&>(exporter));
}

EW_PictureInMemory::EW_PictureInMemory() {
    std::error_code error;
    file_ = platform::CreateFileInMemory(path_, error);
    if (!file_)
        ThrowWin32Error("CreateFileInMemory", error);
}

EW_ExporterRenderRequest::EW_ExporterRenderRequest(std::string job,
                                                   std::unique_ptr<EW_PictureInMemory> picture,
                                                   std::string path, int render,
                                                   const EW_Exporter& exporter, EW_Flag cancelled)
    : AS_Message(export_priority, exporter.address()),
      picture_(std::move(picture)), file_{std::move(path), {}}, render_(render),
      cancelled_(std::move(cancelled)) {
    job_.Append(std::move(job));
}

void EW_ExporterRenderRequest::Process(AS_Handler&) {
    if (*cancelled_)
        return;
    std::optional<BGD_Failure> failure = Render();
    if (!failure)
        failure = ReadPicture();
    Reply([render = render_, failure, file = std::make_shared<EW_SmallFile>(std::move(file_))](
              EW_Exporter& exporter) { exporter.OnRendered(render, failure, std::move(*file)); });
}

std::optional<BGD_Failure> EW_ExporterRenderRequest::ReadPicture() {
    std::error_code error;
    try {
        if (std::optional<std::string> contents = platform::ReadFile(picture_->path(), error)) {
            file_.contents = std::move(*contents);
            return std::nullopt;
        }
    } catch (const std::bad_alloc&) {
        return BGD_OutOfMemory();
    }
    return BGD_Failure{platform::DescribeWriteReason(error)};
}

void EW_ExporterRenderRequest::Reply(std::function<void(EW_Exporter&)> tell) const {
    requester().Post(std::make_unique<EW_ExporterReply>(cancelled_, std::move(tell)));
}

std::optional<BGD_Failure> EW_ExporterRenderRequest::Render() {
    rendering_request = this;
    RX_clear_error();
    RX_set_render_color_space("Lab");
    RX_set_callback(EW_RenderProgressCallback);
    std::optional<BGD_Failure> error;
    if (!RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job_, 0) &&
        RX_error_num() != stopped_by_callback)
        error = BGD_GetFailureInMemory();
    RX_set_callback(nullptr);
    RX_clear_error();
    rendering_request = nullptr;
    return error;
}

int EW_ExporterRenderRequest::EW_RenderProgressCallback(int percent, const char*) {
    EW_ExporterRenderRequest& self = *rendering_request;
    if (std::exchange(self.percent_, percent) != percent && self.news_->exchange(percent) == 0)
        self.Reply([render = self.render_, news = self.news_](EW_Exporter& exporter) {
            exporter.OnJobProgress(render, news->exchange(0));
        });
    return !*self.cancelled_;
}
