#include "albumist/shell/application/toolkit_services.h"

#include "albumist/foundation/message_requester.h"
#include "albumist/gob/render/image_worker.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/version.h"

// Its end withdraws the request.
class AB_ToolkitServices::AwaitedPicture : public AS_MessageRequester,
                                           public BGD_ImageReplyListener {
public:
    AwaitedPicture(AB_ToolkitServices& services, uint64_t number, VQK_PictureReply reply)
        : services_(services), number_(number), reply_(std::move(reply)) {}

private:
    void OnImage(VWDX_Pixels picture, const std::string& error_text) override {
        const VQK_PictureReply reply = std::move(reply_);
        services_.answered_ = std::move(services_.awaited_.extract(number_).mapped());
        reply(std::move(picture), error_text);
    }

    AB_ToolkitServices& services_;
    const uint64_t number_;
    VQK_PictureReply reply_;
};

AB_ToolkitServices::AB_ToolkitServices(AB_App& app) : app_(app) {}

AB_ToolkitServices::~AB_ToolkitServices() = default;

void AB_ToolkitServices::RequestPicture(uint64_t number, const VQK_PictureOrder& order,
                                        VQK_PictureReply reply) {
    auto& awaited = awaited_[number];
    awaited = std::make_unique<AwaitedPicture>(*this, number, std::move(reply));
    const UT_Rect box = {.xmax = static_cast<double>(order.box.width),
                         .ymax = static_cast<double>(order.box.height)};
    BGD_PixreadHandler& worker = *BGD_PixreadHandler::Current();
    if (order.path.empty())
        worker.Post(std::make_unique<BGD_Script2ImageRequest>(*awaited, order.script, 0.0,
                                                              order.script_area, box));
    else
        worker.Post(std::make_unique<BGD_ImageFile2ImageRequest>(*awaited, order.path, box));
}

void AB_ToolkitServices::CancelPicture(uint64_t number) {
    awaited_.erase(number);
}

APP_Prefs* AB_ToolkitServices::GetPreferences() {
    return &app_.GetPreferences();
}

void AB_ToolkitServices::ShowHelp(uint32_t topic, uint32_t command) {
    app_.ShowHelp(topic, command);
}

std::array<int, 4> AB_ToolkitServices::GetProgramVersion() {
    return ::GetProgramVersion();
}
