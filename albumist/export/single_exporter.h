// The exports that render the album once: as pictures, and as web pages around these pictures.
#pragma once

#include "albumist/export/exporter.h"

class EW_SingleExporter : public EW_Exporter {
public:
    bool Start() override;

protected:
    using EW_Exporter::EW_Exporter;

    virtual std::string GetPageFile(int page) const = 0; // Of its picture.
    virtual std::string GetResultPath() const = 0;       // To open.
    virtual std::vector<EW_SmallFile> MakeWebPages() const { return {}; }

private:
    double GetResolution() const; // Pixels to the millimetre.
    bool NextStep() override;
    void OnRenderProgress(int percent, int done) override;
    void OnRenderDone() override;
};

// A JPEG picture of each page.
class EW_ImageExporter : public EW_SingleExporter {
public:
    EW_ImageExporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client)
        : EW_SingleExporter(document, client, {{"", EW_page_image_pattern}}) {}

private:
    std::string GetPageFile(int page) const override { return EW_PageImage(page, stamp_); }
    std::string GetResultPath() const override { return folder_; }
};
