// One top-level window on the desktop. It shows a copy of the layer's pixels and reports what
// happens to it.
#pragma once

#include <QBackingStore>
#include <QElapsedTimer>
#include <QTimer>
#include <QWindow>
#include <optional>

#include "platform/windows/host.h"

namespace platform {

// Whether windows cannot be placed by programs, as on Wayland.
bool DesktopPlacesWindows();

class DesktopWindow : public QWindow {
public:
    DesktopWindow(WindowHandle handle, const HostWindow& description, DesktopWindow* owner);
    ~DesktopWindow() override;

    WindowHandle handle_of_layer() const { return handle_; }
    HostWindow::Kind kind() const { return description_.kind; }
    bool is_dragged_by_desktop() const { return mover_ == Mover::desktop; }

    void PlaceAt(const Rect& place, bool maximized);
    void PlaceTaken(const Rect& place) { corner_in_program_ = place.corner(); }
    void Minimize();
    void SetLimits(Size smallest, Size largest);
    void SetShape(std::optional<Region> shape);
    // None: no text is wanted.
    void SetCaret(const std::optional<Rect>& caret, bool visible);
    // `with_owner`: people use it together with its owner.
    void Show(bool show, bool activate, bool with_owner);
    void Activate();
    // While it is shown, presses anywhere on the screen come to this window.
    void Grab(bool grab);
    // Shows this part of the pixels at the next refresh of the screen.
    void Refresh(const QRegion& changed);
    bool StartMoveSize(uint32_t edge);
    QAccessibleInterface* accessibleRoot() const override;

protected:
    bool event(QEvent* event) override;
    void exposeEvent(QExposeEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

private:
    Point OnScreen(const QPointF& inside) const;
    Point OnScreen(const QMouseEvent& event) const;
    QRect OnDesktop(const Rect& place) const;
    void FindSurface(bool with_owner);
    DesktopWindow* Around() const;
    DesktopWindow& Outermost();
    std::vector<DesktopWindow*> Inner() const;
    const DesktopWindow& TypedIn() const;
    Point LikelyCorner() const;
    static QRect Within(const QRect& area, QRect rect);
    void SettleInside();
    void Lead();
    void EndLead();
    bool HasShape() const;
    void ApplyShape();
    void Paint();
    void PaintSurface(QPainter& painter, const QRegion& region);
    void PaintCaret(QPainter& painter);
    void ApplyLimits();
    void Requested();
    void CheckPlaceSoon();
    void CheckPlace();
    void EndMoveSize();
    bool AnswerInputMethod(QEvent* event);
    bool HandleDrag(QEvent* event);

    const WindowHandle handle_;
    HostWindow description_; // With the present place.
    // Where the program believes it, which hears of new places late. It reckons other windows'
    // places from there.
    Point corner_in_program_;
    QBackingStore backing_;
    double painted_ratio_ = 0; // Pixels of the screen to one of the program, at the last painting.
    QRegion changed_;
    std::optional<Region> shape_;
    bool maximized_ = false;
    bool minimized_ = false;
    bool restoring_ = false; // From being maximised, until the desktop has answered.
    std::optional<QRect> before_maximizing_;        // Until it shows whether the desktop does that.
    std::optional<std::pair<QSize, QSize>> limits_; // None: the size is fixed.

    // Only for windows that the desktop places, see desktop_window_inner.cpp.
    std::optional<Point> put_at_; // Probably.
    bool led_ = false;
    std::unique_ptr<DesktopWindow> stand_in_;
    enum class Mover {
        nobody,
        desktop,
        layer
    } mover_ = Mover::nobody; // Of a dragged caption or edge.

    // The desktop tells of every change of place, late and also of those that the layer asked for.
    // So it is only believed when no request is on its way.
    QElapsedTimer since_request_;
    QTimer place_check_;

    bool wants_text_ = false;
    QRect caret_;
    bool caret_visible_ = false;
    bool caret_phase_ = true;
    int blinks_left_ = 0;
    QTimer caret_timer_;

    bool grab_ = false;
    int turned_ = 0; // Parts of a wheel's notch.
    std::shared_ptr<const DataObject> dragged_;
};

} // namespace platform
