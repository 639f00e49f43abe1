// The web album: a small web site of frames, with thumbnails, a slide show and every photo on its
// own. Its steps are the pages, the thumbnails, and one for each photo; then the frame maker makes
// the web pages around them.
#pragma once

#include "albumist/export/exporter.h"
#include "albumist/export/frame_maker.h"

class EW_FrameExporter : public EW_Exporter {
public:
    EW_FrameExporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client);

    void Setup(const std::string& folder, int level, std::shared_ptr<EW_Traces> traces) override;
    bool Start() override;
    void TellNoSubfolders() const override;

private:
    struct Place {
        int step;   // From 1.
        int number; // Of the page or photo, from 1.
    };
    Place PlaceOf(int render) const;
    int GetStepCount() const;
    void StartIteration();
    void RenderPhoto(int number);

    bool NextStep() override;
    void OnRenderProgress(int percent, int done) override;
    void OnRenderDone() override;
    std::string ExplainUnwritten(const std::string& path) const override;

    EW_FrameMaker maker_;
    double page_scale_ = 1; // Pixels to the millimetre.
    double thumbnail_scale_ = 1;
    std::vector<ici::Root> photos_; // Of the whole album, page by page.
};
