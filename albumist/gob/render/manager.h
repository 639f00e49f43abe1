// The background renderer, which makes the pictures of records (record.h), and its manager on the
// program's thread, through which the pictures arrive.
//
// Other work for the composition library is posted to the same worker. Its messages run one after
// the other, unless they say otherwise (RunsSideBySide), as those for page items' pictures do.
#pragma once

#include <atomic>
#include <string_view>

#include "albumist/foundation/message_requester.h"
#include "albumist/foundation/thread_handler.h"
#include "albumist/gob/render/record.h"
#include "albumist/gob/services.h"

// Shows that pictures are being made: the main window.
class GOD_BusyIndicator {
public:
    virtual void SetBackgroundBusy(bool busy) = 0; // On the program's thread, once for each change.

protected:
    ~GOD_BusyIndicator() = default;
};

class GOD_BackgroundRenderer : public AS_ThreadHandler {
public:
    ~GOD_BackgroundRenderer() override { Stop(); }

    // Null before the indicator dies.
    void SetBusyIndicator(GOD_BusyIndicator* indicator) { indicator_ = indicator; }

protected:
    void BeforeProcess() override { SetBusy(true); }
    void OnIdle() override { SetBusy(false); }

private:
    class GOD_RendererState;
    void SetBusy(bool busy);

    std::atomic<bool> busy_ = false;
    GOD_BusyIndicator* indicator_ = nullptr;
    AS_MessageRequester state_requester_;
};

// The worker is stopped before its manager is deleted. Records may outlive both; they then get no
// more pictures. While the manager lives, the record in an object's tag is a GOD_RendrixGob.
class GOD_Manager : public AS_MessageRequester, private O_RecordMaker {
public:
    explicit GOD_Manager(GOD_BackgroundRenderer& worker);
    ~GOD_Manager() override;
    static GOD_Manager* Current(); // The program's; null while it has none.

    // The script is the body of a page.
    static RC_Ptr<GOD_RendrixGob> AddGob(RC_Ptr<UT_StringBuffer> script, const UT_Rect& bounds);
    static RC_Ptr<GOD_RendrixGob> AddScript(std::string_view text, const UT_Rect& bounds);

    GOD_BackgroundRenderer& worker() const { return worker_; }

private:
    RC_Ptr<O_RenderRecord> MakeRecord(RC_Ptr<UT_StringBuffer> page_text,
                                      const UT_Rect& bounds) override {
        return AddGob(std::move(page_text), bounds);
    }

    GOD_BackgroundRenderer& worker_;
};
