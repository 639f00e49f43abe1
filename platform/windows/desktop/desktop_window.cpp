#include "platform/windows/desktop/desktop_window.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include "platform/windows/desktop/desktop_data.h"
#include "platform/windows/desktop/desktop_keys.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

constexpr int settling_time =
    250; // How long a desktop may take to place a window, in milliseconds.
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

Qt::Edges EdgesOf(uint32_t edge) {
    switch (edge) {
    case WMSZ_LEFT:
        return Qt::LeftEdge;
    case WMSZ_RIGHT:
        return Qt::RightEdge;
    case WMSZ_TOP:
        return Qt::TopEdge;
    case WMSZ_TOPLEFT:
        return Qt::TopEdge | Qt::LeftEdge;
    case WMSZ_TOPRIGHT:
        return Qt::TopEdge | Qt::RightEdge;
    case WMSZ_BOTTOM:
        return Qt::BottomEdge;
    case WMSZ_BOTTOMLEFT:
        return Qt::BottomEdge | Qt::LeftEdge;
    default:
        return Qt::BottomEdge | Qt::RightEdge;
    }
}

} // namespace

bool DesktopPlacesWindows() {
    static const bool answer = QGuiApplication::platformName().startsWith("wayland");
    return answer;
}

DesktopWindow::DesktopWindow(WindowHandle handle, const HostWindow& description,
                             DesktopWindow* owner)
    : handle_(handle), description_(description), owner_(owner), backing_(this) {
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
    setGeometry(OnDesktop(description.place));

    place_check_.setSingleShot(true);
    QObject::connect(&place_check_, &QTimer::timeout, this, [this] { CheckPlace(); });
    QObject::connect(&caret_timer_, &QTimer::timeout, this, [this] {
        caret_phase_ = !caret_phase_;
        if (caret_phase_ && --blinks_left_ <= 0)
            caret_timer_.stop();
        Refresh(caret_);
    });
}

// ---- Place

// Where the desktop has to put a window. Windows beside an owner are placed from where that really
// is.
QRect DesktopWindow::OnDesktop(const Rect& place) const {
    QRect rect = ToQt(place);
    rect.setSize(rect.size().expandedTo({1, 1}));
    if (owner_ && description_.kind == HostWindow::popup)
        rect.translate(owner_->position() -
                       QPoint(owner_->description_.place.left, owner_->description_.place.top));
    return rect;
}

Point DesktopWindow::OnScreen(const QPointF& inside) const {
    return description_.place.corner() + Point{static_cast<int>(std::floor(inside.x())),
                                               static_cast<int>(std::floor(inside.y()))};
}

void DesktopWindow::PlaceAt(const Rect& place, bool maximized) {
    description_.place = place;
    since_request_.start();
    if (std::exchange(maximized_, maximized) != maximized && DesktopPlacesWindows()) {
        // The desktop chooses the size then, and refuses any other until it has changed the state.
        setWindowStates(maximized ? Qt::WindowMaximized : Qt::WindowNoState);
        place_check_.start(settling_time);
        return;
    }
    const QRect wanted = OnDesktop(place);
    const bool only_size = DesktopPlacesWindows() && kind() != HostWindow::popup;
    if (only_size ? size() == wanted.size() : geometry() == wanted)
        return;
    setGeometry(wanted);
}

void DesktopWindow::CheckPlace() {
    if (since_request_.isValid() && since_request_.elapsed() < settling_time) {
        place_check_.start(settling_time);
        return;
    }
    const QRect wanted = OnDesktop(description_.place);
    QRect now = geometry();
    if (DesktopPlacesWindows())
        now.moveTopLeft(wanted.topLeft()); // It does not tell where windows are.
    if (now == wanted || !isVisible() || windowStates() & Qt::WindowMinimized)
        return;
    const Point moved = {now.x() - wanted.x(), now.y() - wanted.y()};
    description_.place = MakeRect(description_.place.corner() + moved, {now.width(), now.height()});
    host_event::Placed(handle_, description_.place);
}

void DesktopWindow::moveEvent(QMoveEvent*) {
    CheckPlace();
}

void DesktopWindow::resizeEvent(QResizeEvent*) {
    Refresh(QRect({}, size()));
    CheckPlace();
}

bool DesktopWindow::StartMoveSize(uint32_t edge) {
    return edge ? startSystemResize(EdgesOf(edge)) : startSystemMove();
}

void DesktopWindow::SetShape(std::optional<Region> shape) {
    shape_ = std::move(shape);
    if (!DesktopPlacesWindows())
        setMask(shape_ ? ToQt(*shape_) : QRegion());
    Refresh(QRect({}, size()));
}

void DesktopWindow::Show(bool show, bool activate) {
    // Known to the platform part of Qt, which has no other name for it.
    setProperty("_q_showWithoutActivating", !activate);
    if (show && windowStates() & Qt::WindowMinimized)
        setWindowStates(windowStates() & ~Qt::WindowMinimized);
    setVisible(show);
    if (show && grab_)
        Grab(true);
}

void DesktopWindow::Grab(bool grab) {
    grab_ = grab;
    // Some desktops know it by the window's type, which only counts before it is shown.
    if (DesktopPlacesWindows() && !isVisible())
        setFlags((flags() & ~Qt::WindowType_Mask) | (grab ? Qt::Popup : Qt::ToolTip));
    else if (!DesktopPlacesWindows() && isVisible())
        setMouseGrabEnabled(grab);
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
    if (devicePixelRatio() != 1 && !region.isEmpty())
        region = region.boundingRect().adjusted(-2, -2, 2, 2) & whole;
    changed_ = {};
    if (!isExposed() || region.isEmpty())
        return;
    if (backing_.size() != size())
        backing_.resize(size());
    backing_.beginPaint(region);
    {
        QPainter painter(backing_.paintDevice());
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setRenderHint(QPainter::SmoothPixmapTransform, devicePixelRatio() != 1);
        painter.setClipRegion(region);
        const Surface& surface = *description_.surface;
        const std::lock_guard lock(surface.mutex());
        const QRect there(0, 0, surface.width(), surface.height());
        const Colour face = GetSysColor(COLOR_BTNFACE);
        for (const QRect& rect : region - there) // A window that grew and was not painted yet.
            painter.fillRect(rect, QColor(Red(face), Green(face), Blue(face)));
        if (!there.isEmpty()) {
            const QImage picture(reinterpret_cast<const uchar*>(surface.row(0)), surface.width(),
                                 surface.height(), surface.stride() * 4, QImage::Format_RGB32);
            for (const QRect& rect : region& there)
                painter.drawImage(rect, picture, rect);
        }
        if (DesktopPlacesWindows() && shape_)
            for (const QRect& rect : region - ToQt(*shape_))
                painter.fillRect(rect, Qt::transparent);
        PaintCaret(painter);
    }
    backing_.endPaint();
    backing_.flush(region);
}

void DesktopWindow::SetCaret(const Rect& caret, bool visible) {
    Refresh(caret_);
    caret_ = ToQt(caret);
    caret_visible_ = visible;
    caret_phase_ = true;
    blinks_left_ = blinks_before_rest;
    if (visible)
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

// A desktop that moved a window or dragged something keeps the releases of buttons and keys to
// itself; the next event tells.
void DesktopWindow::ReportButtons(const QMouseEvent& event) {
    struct ButtonName {
        Qt::MouseButton button;
        host_event::Button name;
    };
    static constexpr ButtonName names[] = {{Qt::LeftButton, host_event::Button::left},
                                           {Qt::RightButton, host_event::Button::right},
                                           {Qt::MiddleButton, host_event::Button::middle}};
    if (const auto now = event.modifiers(); now != std::exchange(modifiers_, now))
        host_event::KeyboardState(now & Qt::ShiftModifier, now & Qt::ControlModifier,
                                  now & Qt::AltModifier);
    const Qt::MouseButtons changes = buttons_ ^ event.buttons();
    buttons_ = event.buttons();
    for (const ButtonName& one : names)
        if (changes & one.button)
            host_event::ButtonChanged(handle_, OnScreen(event.position()), one.name,
                                      buttons_ & one.button);
}

void DesktopWindow::mouseMoveEvent(QMouseEvent* event) {
    ReportButtons(*event);
    host_event::PointerMoved(handle_, OnScreen(event->position()));
}

void DesktopWindow::mousePressEvent(QMouseEvent* event) {
    ReportButtons(*event);
}

void DesktopWindow::mouseReleaseEvent(QMouseEvent* event) {
    ReportButtons(*event);
}

void DesktopWindow::wheelEvent(QWheelEvent* event) {
    // Smooth wheels send many small turns; a window hears of whole notches.
    constexpr int notch = 120;
    turned_ += event->angleDelta().y();
    const int whole = turned_ / notch * notch;
    turned_ -= whole;
    if (whole != 0)
        host_event::Wheel(handle_, OnScreen(event->position()), whole);
}

void DesktopWindow::keyPressEvent(QKeyEvent* event) {
    host_event::Key(KeyOf(*event), true, event->isAutoRepeat(), TextOf(*event));
}

void DesktopWindow::keyReleaseEvent(QKeyEvent* event) {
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
    if (query->queries() & Qt::ImEnabled)
        query->setValue(Qt::ImEnabled, !caret_.isEmpty());
    if (query->queries() & Qt::ImCursorRectangle)
        query->setValue(Qt::ImCursorRectangle, caret_);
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
        host_event::PointerMoved(handle_, OnScreen(static_cast<QEnterEvent*>(event)->position()));
        break;
    case QEvent::Leave:
        host_event::PointerLeft(OnScreen(mapFromGlobal(QCursor::pos())));
        break;
    case QEvent::WindowStateChange:
        host_event::Minimized(handle_, windowStates() & Qt::WindowMinimized);
        break;
    default:
        break;
    }
    return QWindow::event(event);
}

} // namespace platform
