#include "albumist/artwork/effects/image_file_exporter.h"

#include "albumist/foundation/text.h"
#include "albumist/gob/render/manager.h"
#include "albumist/gob/render/rx_callback.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int image_file_priority = 3;

// The library's error text; empty on success.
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
        error = RX_error() ? RX_error() : "The picture could not be written.";
    RX_clear_error();
    return error;
}

} // namespace

class AB_Script2ImageFileExporter::Reply : public AS_Message {
public:
    Reply(uint64_t number, std::string file, std::string error)
        : AS_Message(0), number_(number), file_(std::move(file)), error_(std::move(error)) {}

    void Process(AS_Handler& handler) override {
        auto& exporter = static_cast<AB_Script2ImageFileExporter&>(handler);
        const auto entry = exporter.pending_.find(file_);
        if (entry == exporter.pending_.end() || entry->second != number_)
            return;
        exporter.pending_.erase(entry);
        exporter.OnImageFileReady(file_, error_);
    }

private:
    uint64_t number_;
    std::string file_;
    std::string error_;
};

class AB_Script2ImageFileExporter::Request : public AS_Message {
public:
    Request(AS_Address exporter, uint64_t number, AB_ImageFileJob job)
        : AS_Message(image_file_priority, std::move(exporter)), number_(number),
          job_(std::move(job)) {}

    uint64_t number() const { return number_; }
    bool CanInterrupt() const override { return false; }

    void Process(AS_Handler& worker) override {
        const BGD_RXCallback callback(worker, false);
        const std::string unfinished = job_.file + ".part";
        std::error_code failure;
        platform::CreateDirectory(platform::PathRemoveFileSpec(job_.file), failure);
        std::string error = RenderImageFile(job_, unfinished);
        if (error.empty()) {
            platform::DeleteFile(job_.file, failure);
            if (!platform::MoveFile(unfinished, job_.file, failure))
                error = failure.message();
        }
        if (!error.empty())
            platform::DeleteFile(unfinished, failure);
        if (!callback.cancelled())
            requester().Post(std::make_unique<Reply>(number_, job_.file, error));
    }

private:
    uint64_t number_;
    AB_ImageFileJob job_;
};

AB_Script2ImageFileExporter::~AB_Script2ImageFileExporter() {
    while (!pending_.empty())
        CancelFile(std::string(pending_.begin()->first));
}

std::future<bool> AB_Script2ImageFileExporter::RenderScriptToFile(AB_ImageFileJob job) {
    static uint64_t last_number = 0;
    CancelFile(job.file);
    const std::string file = job.file;
    auto request = std::make_unique<Request>(address(), ++last_number, std::move(job));
    std::future<bool> completion = request->Completion();
    pending_[file] = last_number;
    if (GOD_Manager* manager = GOD_Manager::Current())
        manager->worker().Post(std::move(request));
    else
        Post(std::make_unique<Reply>(last_number, file, "The renderer does not run."));
    return completion;
}

void AB_Script2ImageFileExporter::CancelFile(const std::string& file) {
    const auto entry = pending_.extract(file);
    GOD_Manager* manager = GOD_Manager::Current();
    if (!entry || !manager)
        return;
    manager->worker().CancelIf([number = entry.mapped()](const AS_Message& message) {
        const auto* request = dynamic_cast<const Request*>(&message);
        return request && request->number() == number;
    });
}
