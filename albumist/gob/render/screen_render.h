// One render into the memory of the screen, on a worker: what all requests of this folder share.
#pragma once

#include <string>
#include <string_view>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/text.h"
#include "albumist/screen/bridge/pixels.h"

class AS_Handler;

// An area of a page, and the pixels that it becomes.
struct BGD_Frame {
    UT_Rect area;
    int width = 0;
    int height = 0;
};

struct BGD_Outcome {
    enum class Status { done, cancelled, failed };

    static BGD_Outcome OfLibraryError();

    Status status = Status::done;
    VWDX_Pixels picture;    // Has pixels only when it is done.
    std::string error_text; // Only when it failed.
};

BGD_Outcome BGD_RenderFile(AS_Handler& worker, const BGD_Frame& frame, const std::string& path);
// Scripts are the body of a page. The angle turns anticlockwise about the middle of the area.
BGD_Outcome BGD_RenderScript(AS_Handler& worker, const BGD_Frame& frame,
                             const UT_TextPieces& script);
BGD_Outcome BGD_RenderTurnedScript(AS_Handler& worker, const BGD_Frame& frame,
                                   const UT_TextPieces& script, double angle);
