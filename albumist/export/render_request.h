// What an export has the background renderer do. Progress and ends are posted back, so the exporter
// itself is only ever touched on the program's thread.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "albumist/export/writing.h"
#include "albumist/foundation/message.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/render/error_advice.h"
#include "platform/base/file.h"

class EW_Exporter;

// A cancelled export hears of nothing any more.
class EW_ExporterReply : public AS_Message {
public:
    EW_ExporterReply(EW_Flag cancelled, std::function<void(EW_Exporter&)> tell);
    void Process(AS_Handler& exporter) override;

private:
    const EW_Flag cancelled_;
    const std::function<void(EW_Exporter&)> tell_;
};

// The renderer must not wait for the disk of an export, so it writes into memory first.
class EW_PictureInMemory {
public:
    EW_PictureInMemory(); // Throws when that fails.
    const std::string& path() const { return path_; }

private:
    std::string path_;
    platform::File file_;
};

// Renders one job, which makes `picture`, and replies with the contents for `path`.
class EW_ExporterRenderRequest : public AS_Message {
public:
    EW_ExporterRenderRequest(std::string job, std::unique_ptr<EW_PictureInMemory> picture,
                             std::string path, int render, const EW_Exporter& exporter,
                             EW_Flag cancelled);

    void Process(AS_Handler&) override;
    bool RunsSideBySide() const override { return true; }

private:
    std::optional<BGD_Failure> Render();      // What went wrong. To be cancelled is no error.
    std::optional<BGD_Failure> ReadPicture(); // What it has made.
    void Reply(std::function<void(EW_Exporter&)> tell) const;
    static int EW_RenderProgressCallback(int percent, const char* text);

    UT_ParseableString job_;
    const std::unique_ptr<EW_PictureInMemory> picture_;
    EW_SmallFile file_;
    const int render_; // Its number.
    const EW_Flag cancelled_;
    int percent_ = 0;
    // What the exporter has still to hear. It hears the latest when it comes to it, so that a
    // render never floods the window with news.
    const std::shared_ptr<std::atomic<int>> news_ = std::make_shared<std::atomic<int>>();
};
