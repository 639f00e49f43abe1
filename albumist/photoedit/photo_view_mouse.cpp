// The mouse in the photo editor's view: the click of a tool, and the drags of the crop frame.
#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/language/cursors.h"
#include "albumist/photoedit/photo_view.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

constexpr uintptr_t auto_scroll_timer = 2;
constexpr uint32_t auto_scroll_period = 100;

// The scroll code that follows the mouse along one axis.
uint32_t StepTowards(int at, int first, int last) {
    if (at < first)
        return SB_LINEUP;
    return at >= last ? SB_LINEDOWN : VQK_bar_stays;
}

} // namespace

void AB_PhotoView::SetCropBounds(const UT_Rect& crop) {
    document().photos().PhotoSetCropBounds(photo_, crop.xmin, crop.ymin, crop.xmax, crop.ymax);
}

void AB_PhotoView::OnLButtonDown(uint32_t, Point point) {
    const Tool tool = tool_;
    SetTool(Tool::none);
    Tell({});
    if (tool == Tool::zoom_in)
        return ZoomTo(viewport_.zoom * PV_Viewport::step, viewport_.InPhoto(point));
    if (tool == Tool::crop)
        cropper_->BeginNewFrame(point);
    else if (const std::optional<UT_Rect> turned = cropper_->SwapOrientation(point))
        return SetCropBounds(*turned);
    else if (!cropper_->BeginHandleDrag(point))
        return;
    SetCapture(window());
    SetTimer(window(), auto_scroll_timer, auto_scroll_period);
    Redraw();
}

void AB_PhotoView::OnMouseMove(uint32_t keys, Point point) {
    if (cropper_->IsDragging()) {
        cropper_->DragTo(point);
        SetCursor(CursorOfHandle(cropper_->HandleUnder(point)));
    } else if (tool_ == Tool::none) {
        cropper_->UpdateHoverAlpha(point);
        TrackMouseEvent(window(), TME_LEAVE);
    }
    Redraw();
    VQK_View::OnMouseMove(keys, point);
}

void AB_PhotoView::OnMouseLeave() {
    if (cropper_->IsDragging())
        return;
    cropper_->UpdateHoverAlpha({INT16_MIN, INT16_MIN});
    Redraw();
}

void AB_PhotoView::OnLButtonUp(uint32_t keys, Point point) {
    if (!cropper_->IsDragging())
        return VQK_View::OnLButtonUp(keys, point);
    const std::optional<UT_Rect> crop = cropper_->EndDrag(point);
    KillTimer(window(), auto_scroll_timer);
    ReleaseCapture();
    if (crop)
        return SetCropBounds(*crop);
    if (!cropper_->IsCropShown())
        SetTool(Tool::crop); // It still waits for a drag.
    Redraw();
}

void AB_PhotoView::OnCaptureChanged() {
    VQK_View::OnCaptureChanged();
    if (!cropper_)
        return;
    RequestDisplayImage(); // A scroll bar may have been let go.
    if (cropper_->IsDragging()) {
        KillTimer(window(), auto_scroll_timer);
        cropper_->CancelDrag();
        Redraw();
    }
}

// A drag beyond the edge of the view scrolls.
void AB_PhotoView::OnTimer(uintptr_t id) {
    if (!cropper_->IsDragging())
        return VQK_View::OnTimer(id);
    const Point point = ScreenToClient(window(), GetCursorPos());
    const Rect area = viewport_.area;
    if (area.Contains(point))
        return;
    const VQK_RedrawLock lock(*this);
    const uint32_t across = StepTowards(point.x, area.left, area.right);
    const uint32_t down = StepTowards(point.y, area.top, area.bottom);
    OnScroll(down << 8 | across, 0, false);
    cropper_->DragTo(point);
}

bool AB_PhotoView::ShowToolCursor() const {
    if (tool_ == Tool::none)
        return false;
    SetCursor(LoadCursor(tool_ == Tool::crop ? IDC_CROP_CURSOR : IDC_ZOOM_IN_CURSOR));
    return true;
}

bool AB_PhotoView::OnSetCursor(WindowHandle, int hit_code, uint32_t) {
    if (hit_code != HTCLIENT || !cropper_)
        return Default();
    if (ShowToolCursor())
        return true;
    const Point point = ScreenToClient(window(), GetCursorPos());
    const std::optional<CropHandle> handle = cropper_->HandleUnder(point);
    if (!handle)
        return Default();
    SetCursor(CursorOfHandle(handle));
    return true;
}
