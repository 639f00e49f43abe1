#include "albumist/artwork/dialogs/crop_previewer.h"

#include <cmath>

#include "albumist/skins/colours.h"

using namespace platform;

namespace {

constexpr std::string_view previewer_class = "PAR_CropPreViewer";

// One axis of a frame. What has collapsed on an edge of the photo opens again towards its middle.
void ClampSides(double& low, double& high, double least, double most) {
    constexpr double nothing = 0.00001;
    constexpr double reopened = 2.5;
    low = std::clamp(low, least, most);
    high = std::clamp(high, least, most);
    if (high - low >= nothing)
        return;
    high = std::min(low + reopened, most);
    low = std::max(high - reopened, least);
}

} // namespace

const MessageMap& PAR_CropPreViewer::GetMessageMap() const {
    using Self = PAR_CropPreViewer;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
        OnMessage<WM_MOUSEMOVE, &Self::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &Self::OnLButtonUp>(),
        OnMessage<WM_MOUSELEAVE, &Self::OnMouseLeave>(),
        OnMessage<WM_CAPTURECHANGED, &Self::OnCaptureChanged>(),
        OnMessage<WM_SETCURSOR, &Self::OnSetCursor>(),
        OnMessage<WM_RBUTTONDOWN, &Self::OnRightButton>(),
        OnMessage<WM_RBUTTONUP, &Self::OnRightButton>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

bool PAR_CropPreViewer::Create(VQK_Root& root, Size fitting_area, WindowHandle parent,
                               uintptr_t id) {
    Attach(root, false);
    cropper_.emplace(GetDisplay());
    empty_box_ = VWDX_Node::Rectangle(GetDisplay(), skins::mist);
    empty_box_.Cover(MakeRect({}, fitting_area));
    scene_ = VWDX_Node::Group(GetDisplay(), VWD_GROUP_OVER, {cropper_->root(), empty_box_});
    GetContent().AppendChild(scene_);
    fitting_area_ = preview_size_ = fitting_area;

    if (!IsClassRegistered(previewer_class))
        RegisterClass({.name = std::string(previewer_class), .procedure = platform::DefWindowProc});
    if (!CWnd::Create({.class_name = previewer_class,
                       .style = WS_CHILD | WS_VISIBLE,
                       .width = fitting_area.width,
                       .height = fitting_area.height,
                       .parent = parent,
                       .id = id}))
        return false;
    Join(window());
    ShowPhoto(false);
    return true;
}

void PAR_CropPreViewer::Relayout() {
    SetRect(RectInParent());
    scene_.MoveTo(RectInParent().corner());
}

void PAR_CropPreViewer::Notify(uint32_t code) const {
    NotifyHeader header = {window(), GetDlgCtrlID(window()), code};
    platform::SendMessage(GetParent(window()), WM_NOTIFY, header.id, AsLParam(&header));
}

// ---- The photo

void PAR_CropPreViewer::SetPhoto(const std::string& path, double width_mm, double height_mm) {
    if (!(width_mm > 0 && height_mm > 0))
        return ClearPhoto();
    const VQK_RedrawLock lock(*this);
    const double fit = std::min(fitting_area_.width / width_mm, fitting_area_.height / height_mm);
    const auto pixels = [&](double mm) { return std::max(1, int(std::lround(mm * fit))); };
    limits_ = UT_Rect::Around({-width_mm / 2, -height_mm / 2}, {width_mm / 2, height_mm / 2});
    ClampCrop();
    Resize({pixels(width_mm), pixels(height_mm)});
    FitToArea();
    loader_.Load({.path = path, .box = preview_size_},
                 std::bind_front(&PAR_CropPreViewer::OnPicture, this));
}

void PAR_CropPreViewer::FitToArea() {
    const double scale =
        std::min(preview_size_.width / limits_.Width(), preview_size_.height / limits_.Height());
    cropper_->SetShadeNode(MakeRect({}, preview_size_));
    cropper_->ApplyViewMatrix(
        {.a = scale, .d = -scale, .tx = -limits_.xmin * scale, .ty = limits_.ymax * scale});
}

void PAR_CropPreViewer::ClearPhoto() {
    loader_.Cancel();
    Resize(fitting_area_);
}

void PAR_CropPreViewer::Resize(Size size) {
    ShowPhoto(false);
    preview_size_ = size;
    Notify(PAR_PREVIEW_RESIZED);
}

void PAR_CropPreViewer::ShowPhoto(bool shown) {
    photo_shown_ = shown;
    if (GetCapture() == window())
        ReleaseCapture();
    cropper_->root().Show(shown);
    Redraw();
}

void PAR_CropPreViewer::OnPicture(const RC_Ptr<VWDC_Image>& picture) {
    if (!picture || !window())
        return;
    const VWDX_Pixels& pixels = picture->pixels();
    cropper_->SetPhoto(pixels);
    cropper_->PlacePhoto({.a = double(preview_size_.width) / pixels.width(),
                          .d = double(preview_size_.height) / pixels.height()});
    cropper_->SetCrop({.limits = limits_}, crop_);
    ShowPhoto(true);
    OnCropChanged();
}

// ---- The frame

void PAR_CropPreViewer::ClampCrop() {
    if (!crop_)
        return;
    ClampSides(crop_->xmin, crop_->xmax, limits_.xmin, limits_.xmax);
    ClampSides(crop_->ymin, crop_->ymax, limits_.ymin, limits_.ymax);
}

void PAR_CropPreViewer::SetCropRect(const std::optional<UT_Rect>& crop) {
    crop_ = crop;
    OnCropChanged();
}

void PAR_CropPreViewer::OnCropChanged() {
    ClampCrop();
    cropper_->SetCrop({.limits = limits_}, crop_);
    Redraw();
    if (crop_ && std::exchange(reported_crop_, *crop_) != *crop_)
        Notify(PAR_CROP_CHANGED);
}

void PAR_CropPreViewer::OnLButtonDown(uint32_t, Point point) {
    if (!photo_shown_)
        return;
    if (const std::optional<UT_Rect> turned = cropper_->SwapOrientation(point))
        return SetCropRect(turned);
    if (!cropper_->BeginHandleDrag(point))
        cropper_->BeginNewFrame(point);
    SetCapture(window());
    Redraw();
}

void PAR_CropPreViewer::OnMouseMove(uint32_t, Point point) {
    if (!photo_shown_)
        return;
    if (cropper_->IsDragging()) {
        cropper_->DragTo(point);
        OnSetCursor(); // Nobody asks while the mouse is captured.
    } else {
        cropper_->UpdateHoverAlpha(point);
        TrackMouseEvent(window(), TME_LEAVE);
    }
    Redraw();
}

void PAR_CropPreViewer::OnLButtonUp(uint32_t, Point point) {
    if (!cropper_->IsDragging())
        return;
    const std::optional<UT_Rect> crop = cropper_->EndDrag(point);
    ReleaseCapture();
    if (!crop)
        return Redraw();
    SetCropRect(crop);
}

void PAR_CropPreViewer::OnMouseLeave() {
    if (cropper_->IsDragging())
        return;
    cropper_->UpdateHoverAlpha({INT16_MIN, INT16_MIN});
    Redraw();
}

void PAR_CropPreViewer::OnCaptureChanged() {
    if (!cropper_->IsDragging())
        return;
    cropper_->CancelDrag();
    Redraw();
}

bool PAR_CropPreViewer::OnSetCursor() {
    const Point point = ScreenToClient(window(), GetCursorPos());
    SetCursor(CursorOfHandle(photo_shown_ ? cropper_->HandleUnder(point) : std::nullopt));
    return true;
}
