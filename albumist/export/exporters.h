// The three kinds of export.
#pragma once

#include "albumist/export/exporter.h"

// A JPEG picture of each page.
std::unique_ptr<EW_Exporter> EW_MakeImageExporter(AB_AlbumDoc&, EW_ExporterProgressClient&);
// A web page for each page, with links to its neighbours.
std::unique_ptr<EW_Exporter> EW_MakeWebExporter(AB_AlbumDoc&, EW_ExporterProgressClient&);
// A web site of frames, with thumbnails, a slide show and every photo on its own.
std::unique_ptr<EW_Exporter> EW_MakeFrameExporter(AB_AlbumDoc&, EW_ExporterProgressClient&);
