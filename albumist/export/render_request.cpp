#include "albumist/export/render_request.h"

#include <utility>

#include "albumist/export/exporter.h"
#include "platform/base/file.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int export_priority = 3;
constexpr int stopped_by_callback = 100001; // An error of the composition library.

thread_local EW_ExporterRenderRequest* rendering_request = nullptr;

class EW_ExporterReply : public AS_Message {
public:
    explicit EW_ExporterReply(std::function<void(EW_Exporter&)> tell)
        : AS_Message(export_priority), tell_(std::move(tell)) {}
    void Process(AS_Handler& exporter) override { tell_(static_cast<EW_Exporter&>(exporter)); }

private:
    std::function<void(EW_Exporter&)> tell_;
};

} // namespace

EW_ExporterRenderRequest::EW_ExporterRenderRequest(std::string job, const EW_Exporter& exporter,
                                                   Flag cancelled)
    : AS_Message(export_priority, exporter.address()), is_empty_(job.empty()),
      cancelled_(std::move(cancelled)) {
    job_.Append(std::move(job));
}

void EW_ExporterRenderRequest::Process(AS_Handler&) {
    const std::optional<BGD_Failure> error = is_empty_ || *cancelled_ ? std::nullopt : Render();
    requester().Post(std::make_unique<EW_ExporterReply>(
        [error](EW_Exporter& exporter) { exporter.OnJobDone(error); }));
}

std::optional<BGD_Failure> EW_ExporterRenderRequest::Render() {
    rendering_request = this;
    RX_clear_error();
    RX_set_render_color_space("Lab");
    RX_set_callback(EW_RenderProgressCallback);
    std::optional<BGD_Failure> error;
    if (!RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job_, 0) &&
        RX_error_num() != stopped_by_callback)
        error = BGD_GetFailure();
    RX_set_callback(nullptr);
    RX_clear_error();
    rendering_request = nullptr;
    return error;
}

int EW_ExporterRenderRequest::EW_RenderProgressCallback(int percent, const char*) {
    EW_ExporterRenderRequest& self = *rendering_request;
    if (std::exchange(self.percent_, percent) != percent) {
        self.requester().Post(std::make_unique<EW_ExporterReply>(
            [percent](EW_Exporter& exporter) { exporter.OnJobProgress(percent); }));
    }
    return !*self.cancelled_;
}

EW_ExporterWriteRequest::EW_ExporterWriteRequest(std::vector<EW_SmallFile> files,
                                                 std::string folder, const EW_Exporter& exporter,
                                                 EW_ExporterRenderRequest::Flag cancelled)
    : AS_Message(export_priority, exporter.address()), files_(std::move(files)),
      folder_(std::move(folder)), cancelled_(std::move(cancelled)) {}

void EW_ExporterWriteRequest::Process(AS_Handler&) {
    requester().Post(std::make_unique<EW_ExporterReply>(
        [unwritten = Write()](EW_Exporter& exporter) { exporter.OnWritten(unwritten); }));
}

std::string EW_ExporterWriteRequest::Write() const {
    for (const EW_SmallFile& file : files_) {
        if (*cancelled_)
            return {};
        if (!EW_WriteFile(file))
            return file.path;
    }
    std::error_code error;
    return platform::FlushDisk(folder_, error) ? std::string() : folder_;
}
