#include "albumist/gob/render/screen_render.h"

#include <cmath>
#include <optional>

#include "albumist/foundation/thread_handler.h"
#include "albumist/gob/render/error_advice.h"
#include "albumist/gob/render/rx_callback.h"
#include "albumist/screen/device/screen_device.h"
#include "platform/base/number.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr double smallest_side = 0.0001;
constexpr double screen_flatness = 0.25; // Pixels by which a curve may be off.
// Several are rendered at once, and views keep several, so no picture may take all there is.
constexpr int64_t most_pixels = int64_t{128} << 20;
constexpr int error_no_memory = 902025;

bool OpenScreenDevice(const BGD_Frame& frame, std::optional<double> flatness,
                      VWDX_Pixels& picture) {
    const UT_Rect& area = frame.area;
    if (!(area.Width() >= smallest_side && area.Height() >= smallest_side) || frame.width < 1 ||
        frame.height < 1) {
        RX_error_set("Render request error: gob width or height too small");
        return false;
    }
    if (int64_t{frame.width} * frame.height > most_pixels) {
        RX_error_issue(error_no_memory);
        return false;
    }
    RX_set_dev_param("resolution_x", nullptr, frame.width / area.Width());
    RX_set_dev_param("resolution_y", nullptr, frame.height / area.Height());
    RX_set_dev_param("antialias", nullptr, 1);
    RX_set_render_color_space("device");
    if (flatness)
        RX_set_dev_param("flatness_tolerance", nullptr, *flatness);
    return RX_device(VWDX_screen_device, &picture, area.xmin, area.ymin, area.xmax, area.ymax);
}

// `draw` must not throw: the device has the address of the picture until it is closed.
template <class Draw>
BGD_Outcome RenderFrame(AS_Handler& worker, const BGD_Frame& frame, std::optional<double> flatness,
                        Draw draw) {
    const BGD_RXCallback callback(worker, false);
    RX_clear_error();
    BGD_Outcome outcome;
    const bool complete = OpenScreenDevice(frame, flatness, outcome.picture) && draw();
    RX_close_device();
    if (complete)
        return outcome;
    // Whatever went wrong in a render that nobody wants any more is of no interest.
    const bool cancelled = static_cast<AS_ThreadHandler&>(worker).IsCurrentCancelled();
    return cancelled ? BGD_Outcome{BGD_Outcome::Status::cancelled, {}, {}}
                     : BGD_Outcome::OfLibraryError();
}

std::string ConcatMatrixLine(const UT_Matrix& m) {
    using platform::NumberG;
    return "concat_matrix([struct a=" + NumberG(m.a) + ", b=" + NumberG(m.b) +
           ", c=" + NumberG(m.c) + ", d=" + NumberG(m.d) + ", tx=" + NumberG(m.tx) +
           ", ty=" + NumberG(m.ty) + "]);\n";
}

BGD_Outcome RenderPage(AS_Handler& worker, const BGD_Frame& frame, std::optional<double> flatness,
                       std::string before, const UT_TextPieces& script, std::string after) {
    using platform::NumberG;
    const UT_Rect& area = frame.area;
    UT_ParseableString job;
    job.Append("#[document " + NumberG(area.xmin) + " " + NumberG(area.ymin) + " " +
               NumberG(area.xmax) + " " + NumberG(area.ymax) + "\n#[page\n" + before);
    for (const std::string_view piece : script)
        job.AppendLasting(piece);
    // The end of a section counts only at the start of a line.
    const bool ends_line = !script.empty() && script.back().ends_with('\n');
    job.Append((ends_line ? "" : "\n") + after + "#]page\n#]document\n");
    return RenderFrame(worker, frame, flatness, [&] {
        return RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job, 0) == 1;
    });
}

} // namespace

BGD_Outcome BGD_Outcome::OfLibraryError() {
    return {Status::failed, {}, BGD_GetErrorText()};
}

BGD_Outcome BGD_RenderFile(AS_Handler& worker, const BGD_Frame& frame, const std::string& path) {
    return RenderFrame(worker, frame, screen_flatness,
                       [&] { return RX_render(RX_image(path.c_str())) == 1; });
}

BGD_Outcome BGD_RenderScript(AS_Handler& worker, const BGD_Frame& frame,
                             const UT_TextPieces& script) {
    return RenderPage(worker, frame, std::nullopt, "", script, "");
}

BGD_Outcome BGD_RenderTurnedScript(AS_Handler& worker, const BGD_Frame& frame,
                                   const UT_TextPieces& script, double angle) {
    const UT_Point centre = frame.area.Centre();
    const double cosine = std::cos(angle), sine = std::sin(angle);
    const std::string turn = "save_matrix();\n" +
                             ConcatMatrixLine(UT_Matrix::Translation(centre.x, centre.y)) +
                             ConcatMatrixLine({cosine, sine, -sine, cosine, 0, 0}) +
                             ConcatMatrixLine(UT_Matrix::Translation(-centre.x, -centre.y));
    return RenderPage(worker, frame, screen_flatness, turn, script, "restore_matrix();\n");
}
