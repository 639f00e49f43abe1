// A plain web page for each page of the album, with arrows to the first, previous, next and last.
#pragma once

#include "albumist/export/single_exporter.h"

class EW_WebExporter : public EW_SingleExporter {
public:
    EW_WebExporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client);

private:
    std::string GetPageFile(int page) const override;
    std::string GetResultPath() const override;
    std::vector<EW_SmallFile> MakeWebPages() const override;
    std::string GetPageText(int page, int width) const;
};
