#include "albumist/artwork/effects/image_file_exporter.h"

#include "albumist/foundation/text.h"
#include "albumist/gob/render/error_advice.h"
#include "albumist/gob/render/manager.h"
#include "albumist/gob/render/rx_callback.h"
#include "albumist/language/artwork.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int image_file_priority = 3;

std::string BrokeOffText() {
    return platform::LoadString(IDS_RENDER_BROKE_OFF).value_or("?");
}

// What went wrong; empty on success.
std::string RenderImageFile(const AB_ImageFileJob& job, const std::string& file) {
    UT_ParseableString text;
    text.Append(job.script);
    RX_clear_error();
    RX_set_render_color_space("Lab");
    RX_set_dev_param("output_alpha", "associated", 0);
    RX_set_dev_param("resolution_x", nullptr, job.resolution);
    RX_set_dev_param("resolution_y", nullptr, job.resolution);
    RX_set_dev_param("render_filename", file.c_str(), 0);
    RX_set_dev_param("antialias", nullptr, 1);
    const UT_Rect& area = job.bounds;
    const bool is_drawn =
        RX_device(".fpx-format", nullptr, area.xmin, area.ymin, area.xmax, area.ymax) == 1 &&
        RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &text, 0) == 1;
    const bool is_closed = RX_close_device() == 1;
    std::string error;
    if (!is_drawn || !is_closed)
        error = RX_errored() ? BGD_GetFailure().text : BrokeOffText();
    RX_clear_error();
    return error;
}

} // namespace

class AB_ExportReply : public AS_Message {
public:
    AB_ExportReply(uint64_t number, std::string file, std::string error)
        : AS_Message(0), number_(number), file_(std::move(file)), error_(std::move(error)) {}

    void Process(AS_Handler& handler) override {
        AB_ExportReplyListener& listener = static_cast<AB_Script2ImageFileExporter&>(handler);
        listener.OnExportReply(number_, file_, error_);
    }

private:
    uint64_t number_;
    std::string file_;
    std::string error_;
};

class AB_Script2ImageFileRequest : public AS_Message {
public:
    AB_Script2ImageFileRequest(AS_Address exporter, uint64_t number, AB_ImageFileJob job)
        : AS_Message(image_file_priority, std::move(exporter)), number_(number),
          job_(std::move(job)) {}
    // Also one that never had its turn is answered. The exporter knows which it has withdrawn.
    ~AB_Script2ImageFileRequest() override {
        if (!is_answered_)
            SendReply(BrokeOffText());
    }

    uint64_t number() const { return number_; }
    const std::string& GetFileName() const { return job_.file; }
    bool CanInterrupt() const override { return false; }
    // Or all pictures of the screen would wait in the queue behind the second of two.
    bool RunsSideBySide() const override { return true; }

    void Process(AS_Handler& worker) override {
        const BGD_RXCallback callback(worker, false);
        const std::string unfinished = job_.file + "." + std::to_string(number_) + ".part";
        std::error_code failure;
        platform::CreateDirectory(platform::PathRemoveFileSpec(job_.file), failure);
        std::string error = RenderImageFile(job_, unfinished);
        if (error.empty()) {
            platform::DeleteFile(job_.file, failure);
            if (!platform::MoveFile(unfinished, job_.file, failure))
                error = platform::DescribeWriteReason(failure);
        }
        if (!error.empty())
            platform::DeleteFile(unfinished, failure);
        SendReply(error);
    }

private:
    void SendReply(const std::string& error) {
        is_answered_ = true;
        requester().Post(std::make_unique<AB_ExportReply>(number_, job_.file, error));
    }

    uint64_t number_;
    AB_ImageFileJob job_;
    bool is_answered_ = false;
};

namespace {

// The number tells it from requests of other exporters.
bool IsRequestForFile(const AS_Message& message, const std::string& file, uint64_t number) {
    const auto* request = dynamic_cast<const AB_Script2ImageFileRequest*>(&message);
    return request && request->number() == number && request->GetFileName() == file;
}

} // namespace

AB_Script2ImageFileExporter::~AB_Script2ImageFileExporter() {
    while (!pending_.empty())
        CancelFile(std::string(pending_.begin()->first));
}

uint64_t AB_Script2ImageFileExporter::TrackPending(const std::string& file) {
    static uint64_t last_number = 0;
    CancelFile(file);
    return pending_[file] = ++last_number;
}

std::future<bool> AB_Script2ImageFileExporter::RenderScriptToFile(AB_ImageFileJob job) {
    const uint64_t number = TrackPending(job.file);
    auto request = std::make_unique<AB_Script2ImageFileRequest>(address(), number, std::move(job));
    std::future<bool> completion = request->Completion();
    if (GOD_Manager* manager = GOD_Manager::Current())
        manager->worker().Post(std::move(request));
    return completion;
}

void AB_Script2ImageFileExporter::CancelFile(const std::string& file) {
    const auto entry = pending_.extract(file);
    GOD_Manager* manager = GOD_Manager::Current();
    if (!entry || !manager)
        return;
    manager->worker().CancelIf(
        [&](const AS_Message& message) { return IsRequestForFile(message, file, entry.mapped()); });
}

void AB_Script2ImageFileExporter::OnExportReply(uint64_t number, const std::string& file,
                                                const std::string& error) {
    const auto entry = pending_.find(file);
    if (entry == pending_.end() || entry->second != number)
        return;
    pending_.erase(entry);
    OnImageFileReady(file, error);
}
