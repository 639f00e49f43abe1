// Has the image worker make the small picture of a photo that its analysis looks at.
//
// A request answers exactly once, also when it is cancelled or dropped from the queue, so that
// nobody waits for ever: first through its future, then with the reply that it was given.
#pragma once

#include "albumist/foundation/message.h"
#include "albumist/photoedit/correction/analyser.h"
#include "platform/draw/geometry.h"

// 230 pixels wide, unless the photo is so tall that the library could not count the rows.
platform::Size PZ_PictureSize(platform::Size photo);

class PZ_RenderRequest : public AS_Message {
public:
    PZ_RenderRequest(AS_Address service, std::string path, uint64_t number, bool urgent,
                     std::unique_ptr<AS_Message> reply);
    ~PZ_RenderRequest() override;

    uint64_t number() const { return number_; }
    std::future<PZ_Picture> Picture() { return promise_.get_future(); }

    void Process(AS_Handler& worker) override;
    bool CanInterrupt() const override { return priority() > 1; }
    bool RunsSideBySide() const override { return true; }

private:
    bool Render();

    const std::string path_;
    const uint64_t number_;
    PZ_Picture picture_;
    std::promise<PZ_Picture> promise_;
    std::unique_ptr<AS_Message> reply_; // None when another request has taken the work over.
};
