// What an export has the background renderer do. Progress and ends are posted back, so the exporter
// itself is only ever touched on the program's thread.
#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "albumist/export/writing.h"
#include "albumist/foundation/message.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/render/error_advice.h"

class EW_Exporter;

// Renders one job.
class EW_ExporterRenderRequest : public AS_Message {
public:
    using Flag = std::shared_ptr<std::atomic<bool>>;
    EW_ExporterRenderRequest(std::string job, const EW_Exporter& exporter, Flag cancelled);

    void Process(AS_Handler&) override;

private:
    std::optional<BGD_Failure> Render(); // What went wrong. To be cancelled is no error.
    static int EW_RenderProgressCallback(int percent, const char* text);

    UT_ParseableString job_;
    const bool is_empty_;
    const Flag cancelled_;
    int percent_ = -1; // Only news travels.
};

// Writes the last files and waits until the medium has the whole folder.
class EW_ExporterWriteRequest : public AS_Message {
public:
    EW_ExporterWriteRequest(std::vector<EW_SmallFile> files, std::string folder,
                            const EW_Exporter& exporter, EW_ExporterRenderRequest::Flag cancelled);

    void Process(AS_Handler&) override;

private:
    std::string Write() const; // The path of what could not be written.

    const std::vector<EW_SmallFile> files_;
    const std::string folder_;
    const EW_ExporterRenderRequest::Flag cancelled_;
};
