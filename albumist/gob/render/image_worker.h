// The image worker makes pictures of files and of page scripts for thumbnails, picture buttons and
// previews, while the program goes on.
//
//     class Preview : public AS_MessageRequester, public BGD_ImageReplyListener {
//         void Show(const std::string& path) {
//             WithdrawImageRequests();
//             BGD_PixreadHandler::Current()->Post(
//                 std::make_unique<BGD_ImageFile2ImageRequest>(*this, path, target));
//         }
//         void OnImage(VWDX_Pixels picture, const std::string& error_text) override;
//     };
//
// Targets count real pixels: on a dense screen, ask for density times the size that is shown.
// Several pictures are made side by side; each listener gets its own in the order it asked.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/thread_handler.h"
#include "albumist/gob/render/reply_order.h"
#include "albumist/screen/bridge/pixels.h"

class AS_MessageRequester;
struct BGD_Outcome;

class BGD_PixreadHandler : public AS_ThreadHandler {
public:
    BGD_PixreadHandler();
    ~BGD_PixreadHandler() override;
    static BGD_PixreadHandler* Current(); // The program's; null while it has none.

    static bool Init(); // Makes the reading of image information ready.
};

// Whoever asks for pictures is this and an AS_MessageRequester in one object.
class BGD_ImageReplyListener {
public:
    // The picture is the listener's to keep. When it is empty, the text may say why.
    virtual void OnImage(VWDX_Pixels picture, const std::string& error_text) = 0;

    // Cancels all that this listener has asked for so far. None of it reaches OnImage any more, not
    // even a picture that is on its way already.
    void WithdrawImageRequests();

protected:
    BGD_ImageReplyListener() = default;
    BGD_ImageReplyListener(const BGD_ImageReplyListener&) = delete;
    virtual ~BGD_ImageReplyListener() { WithdrawImageRequests(); }

private:
    friend class BGD_ImageRequest;
    friend class BGD_ImageReply;
    // Stands for the requests since the last withdrawal; none when there were none.
    std::shared_ptr<BGD_ReplyOrder> wanted_;
};

// A request that is cancelled gets no reply; every other one gets exactly one.
class BGD_ImageRequest : public AS_Message {
public:
    void Process(AS_Handler& handler) override;
    bool RunsSideBySide() const override { return true; }

protected:
    BGD_ImageRequest(AS_MessageRequester& listener, const UT_Rect& target);

    // The largest rectangle of these proportions in the middle of the target, half a pixel larger
    // so that cutting off the fraction rounds its size.
    UT_Rect FitRect(double width, double height) const;
    virtual BGD_Outcome Render(AS_Handler& worker) = 0;

private:
    friend class BGD_ImageReplyListener;
    void SendReply(BGD_Outcome outcome);

    const UT_Rect target_;
    const std::shared_ptr<BGD_ReplyOrder> order_;
    BGD_ReplyOrder::Turn turn_;
};

class BGD_ImageFile2ImageRequest : public BGD_ImageRequest {
public:
    BGD_ImageFile2ImageRequest(AS_MessageRequester& listener, std::string path,
                               const UT_Rect& target)
        : BGD_ImageRequest(listener, target), path_(std::move(path)) {}

private:
    BGD_Outcome Render(AS_Handler& worker) override;

    const std::string path_;
};

// The script is the body of a page, and `source` the area that it draws on. The drawing is turned
// clockwise by the angle, about the middle of that area.
class BGD_Script2ImageRequest : public BGD_ImageRequest {
public:
    BGD_Script2ImageRequest(AS_MessageRequester& listener, std::string_view script, double angle,
                            const UT_Rect& source, const UT_Rect& target)
        : BGD_ImageRequest(listener, target), script_(script), angle_(angle), source_(source) {}

private:
    BGD_Outcome Render(AS_Handler& worker) override;

    const std::string script_;
    const double angle_;
    const UT_Rect source_;
};
