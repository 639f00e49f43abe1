#include "platform/windows/desktop/desktop_window.h"

#include <QAccessible>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include "platform/windows/desktop/desktop_data.h"
#include "platform/windows/desktop/desktop_input.h"
#include "platform/windows/desktop/desktop_keys.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

constexpr int blinks_before_rest = 20; // An idle machine should not wake up for a caret.

QRect ToQt(const Rect& rect) {
    return {rect.left, rect.top, rect.width(), rect.height()};
}

QRegion ToQt(const Region& region) {
    QRegion all;
    for (const Rect& rect : region.Rects())
        all += ToQt(rect);
    return all;
}

Qt::WindowFlags FlagsOf(const HostWindow& description) {
    // All windows draw their own frames.
    const Qt::WindowFlags type = description.kind == HostWindow::popup  ? Qt::ToolTip
                                 : description.kind == HostWindow::tool ? Qt::Tool
                                 : description.owner                    ? Qt::Dialog
                                                                        : Qt::Window;
    return type | Qt::FramelessWindowHint;
}

} // namespace

bool DesktopPlacesWindows() {
    static const bool answer = QGuiApplication::platformName().startsWith("wayland");
    return answer;
}

DesktopWindow::DesktopWindow(WindowHandle handle, const HostWindow& description,
                             DesktopWindow* owner)
    : handle_(handle), description_(description), corner_in_program_(description.place.corner()),
      backing_(this) {
    setSurfaceType(QSurface::RasterSurface);
    setFlags(FlagsOf(description));
    if (DesktopPlacesWindows()) {
        // Such a desktop cuts nothing off by a mask, so corners have to be transparent.
        QSurfaceFormat format;
        format.setAlphaBufferSize(8);
        setFormat(format);
    }
    if (owner)
        setTransientParent(owner);
    setTitle(QString::fromStdString(description.title));
    ApplyLimits();
    setGeometry(OnDesktop(description.place));

    // As sharp as the new screen allows, also while nothing changes.
    QObject::connect(this, &QWindow::screenChanged, this, [this] { Refresh(QRect({}, size())); });
    place_check_.setSingleShot(true);
    QObject::connect(&place_check_, &QTimer::timeout, this, [this] { CheckPlace(); });
    QObject::connect(&caret_timer_, &QTimer::timeout, this, [this] {
        caret_phase_ = !caret_phase_;
        if (caret_phase_ && --blinks_left_ <= 0)
            caret_timer_.stop();
        Refresh(caret_);
    });
}

void DesktopWindow::SetShape(std::optional<Region> shape) {
    shape_ = std::move(shape);
    ApplyShape();
    Refresh(QRect({}, size()));
}

// A shape of another size belongs to the window as it was, and would leave a hole in it until the
// program has made the next.
bool DesktopWindow::HasShape() const {
    return shape_ && shape_->bounds().size() == Size{width(), height()};
}

void DesktopWindow::ApplyShape() {
    if (!DesktopPlacesWindows())
        setMask(HasShape() ? ToQt(*shape_) : QRegion());
}

void DesktopWindow::Show(bool show, bool activate, bool with_owner) {
    // Known to the platform part of Qt, which has no other name for it.
    setProperty("_q_showWithoutActivating", !activate);
    if (show && std::exchange(minimized_, false)) {
        setWindowStates(maximized_ ? Qt::WindowMaximized : Qt::WindowNoState);
        requestActivate();
    }
    if (show && !isVisible()) {
        if (DesktopPlacesWindows())
            FindSurface(with_owner);
        else if (kind() == HostWindow::popup)
            setGeometry(OnDesktop(description_.place)); // Its owner may have moved since.
    }
    setVisible(show);
    Requested();
    if (show && grab_)
        Grab(true);
}

// Wayland takes a popup's grab away, and the popup with it, as soon as another opens beside it. So
// none is asked for there: a press on another program takes the focus, and that closes the popup.
void DesktopWindow::Grab(bool grab) {
    grab_ = grab;
    if (!DesktopPlacesWindows() && isVisible())
        setMouseGrabEnabled(grab);
}

QAccessibleInterface* DesktopWindow::accessibleRoot() const {
    return isVisible() ? QAccessible::queryAccessibleInterface(const_cast<DesktopWindow*>(this))
                       : nullptr;
}

// ---- Pixels

void DesktopWindow::Refresh(const QRegion& changed) {
    if (changed_.isEmpty())
        requestUpdate();
    changed_ += changed;
}

void DesktopWindow::exposeEvent(QExposeEvent*) {
    if (!isExposed())
        return;
    changed_ = QRect({}, size());
    Paint();
}

void DesktopWindow::Paint() {
    const QRect whole({}, size());
    QRegion region = changed_ & whole;
    // Where a pixel of the program is no whole number of the screen's, edges need their neighbours.
    if (devicePixelRatio() != description_.surface->density() && !region.isEmpty())
        region = region.boundingRect().adjusted(-2, -2, 2, 2) & whole;
    changed_ = {};
    if (!isExposed() || region.isEmpty())
        return;
    // On a screen of another density the window gets new pixels, of which none is painted.
    if (std::exchange(painted_ratio_, devicePixelRatio()) != devicePixelRatio())
        region = whole;
    if (backing_.size() != size())
        backing_.resize(size());
    backing_.beginPaint(region);
    {
        QPainter painter(backing_.paintDevice());
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setClipRegion(region);
        PaintSurface(painter, region);
        if (DesktopPlacesWindows() && (led_ || HasShape()))
            for (const QRect& rect : led_ ? region : region - ToQt(*shape_))
                painter.fillRect(rect, Qt::transparent);
        PaintCaret(painter);
    }
    backing_.endPaint();
    backing_.flush(region);
    if (!led_)
        stand_in_.reset();
}

void DesktopWindow::PaintSurface(QPainter& painter, const QRegion& region) {
    const Surface& surface = *description_.surface;
    const int density = surface.density();
    const std::lock_guard lock(surface.mutex());
    const QRect there(0, 0, surface.width() / density, surface.height() / density);
    const Colour face = GetSysColor(COLOR_BTNFACE);
    for (const QRect& rect : region - there) // A window that grew and was not painted yet.
        painter.fillRect(rect, QColor(Red(face), Green(face), Blue(face)));
    if (there.isEmpty())
        return;
    const QImage picture(reinterpret_cast<const uchar*>(surface.row(0)), there.width() * density,
                         there.height() * density, surface.stride() * 4, QImage::Format_RGB32);
    // Always all of it, clipped: parts that were scaled one by one would not fit together.
    painter.setRenderHint(QPainter::SmoothPixmapTransform, devicePixelRatio() != density);
    painter.drawImage(there, picture);
}

void DesktopWindow::SetCaret(const std::optional<Rect>& caret, bool visible) {
    Refresh(caret_);
    wants_text_ = caret.has_value();
    caret_ = ToQt(caret.value_or(Rect()));
    caret_visible_ = visible && wants_text_;
    caret_phase_ = true;
    blinks_left_ = blinks_before_rest;
    if (caret_visible_)
        caret_timer_.start(system_metrics.caret_blink);
    else
        caret_timer_.stop();
    Refresh(caret_);
    if (QInputMethod* method = QGuiApplication::inputMethod())
        method->update(Qt::ImCursorRectangle | Qt::ImEnabled);
}

void DesktopWindow::PaintCaret(QPainter& painter) {
    if (!caret_visible_ || !caret_phase_ || caret_.isEmpty())
        return;
    painter.setCompositionMode(QPainter::CompositionMode_Difference);
    painter.fillRect(caret_, Qt::white);
}

// ---- Mouse and keyboard

void DesktopWindow::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton))
        EndMoveSize();
    if (mover_ == Mover::desktop)
        return; // From before the desktop took the pointer.
    ReportButtons(handle_, OnScreen(*event), *event);
    host_event::PointerMoved(handle_, OnScreen(*event));
}

void DesktopWindow::mousePressEvent(QMouseEvent* event) {
    EndMoveSize();
    ReportButtons(handle_, OnScreen(*event), *event);
}

void DesktopWindow::mouseReleaseEvent(QMouseEvent* event) {
    ReportButtons(handle_, OnScreen(*event), *event);
    EndMoveSize();
}

void DesktopWindow::wheelEvent(QWheelEvent* event) {
    // Smooth wheels send many small turns; a window hears of whole notches.
    constexpr int notch = 120;
    ReportModifiers(event->modifiers());
    turned_ += event->angleDelta().y();
    const int whole = turned_ / notch * notch;
    turned_ -= whole;
    if (whole != 0)
        host_event::Wheel(handle_, OnScreen(event->position()), whole);
}

void DesktopWindow::keyPressEvent(QKeyEvent* event) {
    EndMoveSize();
    CountPress();
    ReportModifiers(event->modifiers());
    host_event::Key(KeyOf(*event), true, event->isAutoRepeat(), TextOf(*event));
}

void DesktopWindow::keyReleaseEvent(QKeyEvent* event) {
    ReportModifiers(event->modifiers());
    if (!event->isAutoRepeat())
        host_event::Key(KeyOf(*event), false, false, {});
}

// Answered from what the layer said last: nobody waits for a window here.
bool DesktopWindow::AnswerInputMethod(QEvent* event) {
    if (event->type() == QEvent::InputMethod) {
        auto* input = static_cast<QInputMethodEvent*>(event);
        if (!input->commitString().isEmpty())
            host_event::Text(input->commitString().toStdString());
        const QString text = input->preeditString();
        int cursor = static_cast<int>(text.size());
        for (const QInputMethodEvent::Attribute& attribute : input->attributes())
            if (attribute.type == QInputMethodEvent::Cursor)
                cursor = attribute.start;
        host_event::Composing(text.toStdString(), text.left(cursor).toUtf8().size());
        return true;
    }
    if (event->type() != QEvent::InputMethodQuery)
        return false;
    auto* query = static_cast<QInputMethodQueryEvent*>(event);
    const DesktopWindow& typed_in = TypedIn();
    const Point inside = typed_in.description_.place.corner() - description_.place.corner();
    if (query->queries() & Qt::ImEnabled)
        query->setValue(Qt::ImEnabled, typed_in.wants_text_);
    if (query->queries() & Qt::ImCursorRectangle)
        query->setValue(Qt::ImCursorRectangle, typed_in.caret_.translated(inside.x, inside.y));
    if (query->queries() & Qt::ImHints)
        query->setValue(Qt::ImHints, static_cast<int>(Qt::ImhNone));
    query->accept();
    return true;
}

// ---- Drag and drop

bool DesktopWindow::HandleDrag(QEvent* event) {
    if (event->type() == QEvent::DragLeave) {
        dragged_ = nullptr;
        host_event::DragLeft(handle_);
        return true;
    }
    if (event->type() != QEvent::DragEnter && event->type() != QEvent::DragMove &&
        event->type() != QEvent::Drop)
        return false;
    auto* drop = static_cast<QDropEvent*>(event);
    if (!dragged_)
        dragged_ = ReadMimeData(drop->mimeData());
    const Point point = OnScreen(drop->position());
    const uint32_t keys = KeysOf(drop->buttons(), drop->modifiers());
    const uint32_t allowed = EffectsOf(drop->possibleActions());
    const uint32_t answer =
        event->type() == QEvent::Drop
            ? host_event::Dropped(handle_, point, keys, allowed, std::exchange(dragged_, nullptr))
            : host_event::DragMoved(handle_, point, keys, allowed, dragged_);
    drop->setDropAction(ActionOf(answer));
    // The first answer of a window comes late; until then the drag has to stay alive.
    drop->setAccepted(answer != DROPEFFECT_NONE || event->type() == QEvent::DragEnter);
    return true;
}

bool DesktopWindow::event(QEvent* event) {
    if (AnswerInputMethod(event) || HandleDrag(event))
        return true;
    switch (event->type()) {
    case QEvent::UpdateRequest:
        Paint();
        return true;
    case QEvent::Close:
        event->ignore();
        host_event::CloseRequested(handle_);
        return true;
    case QEvent::Enter:
        EndMoveSize();
        host_event::PointerMoved(handle_, OnScreen(static_cast<QEnterEvent*>(event)->position()));
        break;
    case QEvent::Leave:
        if (mover_ != Mover::desktop)
            host_event::PointerLeft(OnScreen(mapFromGlobal(QCursor::pos())));
        break;
    case QEvent::WindowStateChange:
        CheckPlaceSoon();
        break;
    default:
        break;
    }
    return QWindow::event(event);
}

} // namespace platform
