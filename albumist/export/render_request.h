// One job of an export on its way to the background renderer. Its progress and its end are posted
// back, so the exporter itself is only ever touched on the program's thread.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "albumist/foundation/message.h"
#include "albumist/foundation/text.h"

class EW_Exporter;

class EW_ExporterRenderRequest : public AS_Message {
public:
    using Flag = std::shared_ptr<std::atomic<bool>>;
    EW_ExporterRenderRequest(std::string job, const EW_Exporter& exporter, Flag cancelled);

    void Process(AS_Handler&) override;

private:
    std::optional<std::string> Render(); // What went wrong. To be cancelled is no error.
    static int EW_RenderProgressCallback(int percent, const char* text);

    UT_ParseableString job_;
    const bool is_empty_;
    const Flag cancelled_;
    int percent_ = -1; // Only news travels.
};
