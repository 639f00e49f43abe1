// The place, size and state of a window, of which both the layer and the desktop have an idea. The
// layer asks; the desktop decides, and what it did is reported when it has come to rest.

#include <QGuiApplication>
#include <QMouseEvent>

#include "platform/windows/desktop/desktop_input.h"
#include "platform/windows/desktop/desktop_window.h"

namespace platform {
namespace {

// In milliseconds: how long a desktop may take to place a window,
constexpr int settling_time = 250;
// and how far apart it may tell of a new place and of the state that goes with it.
constexpr int gathering_time = 40;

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

// Where the desktop has to put a window. Popups are placed from where their parent really is.
QRect DesktopWindow::OnDesktop(const Rect& place) const {
    const QRect rect(place.left, place.top, std::max(place.width(), 1),
                     std::max(place.height(), 1));
    const auto from = [&](const DesktopWindow& other, QPoint its_corner) {
        const Point believed = other.corner_in_program_;
        return rect.translated(its_corner - QPoint(believed.x, believed.y));
    };
    if (const DesktopWindow* around = Around())
        return Within(QRect({}, around->size()), from(*around, {}));
    auto* owner = dynamic_cast<DesktopWindow*>(transientParent());
    if (!owner || kind() != HostWindow::popup)
        return rect;
    const DesktopWindow& outermost = owner->Outermost();
    return from(outermost, outermost.position());
}

Point DesktopWindow::OnScreen(const QPointF& inside) const {
    const DesktopWindow* around = Around();
    const Point corner = around ? around->description_.place.corner() + Point{x(), y()}
                                : description_.place.corner();
    return corner + Point{qFloor(inside.x()), qFloor(inside.y())};
}

// While the layer moves the window after the pointer, points inside it are from an earlier place.
Point DesktopWindow::OnScreen(const QMouseEvent& event) const {
    if (mover_ != Mover::layer || DesktopPlacesWindows())
        return OnScreen(event.position());
    return {qFloor(event.globalPosition().x()), qFloor(event.globalPosition().y())};
}

// ---- What the layer asks for

void DesktopWindow::Requested() {
    since_request_.start();
    place_check_.start(settling_time);
}

void DesktopWindow::PlaceAt(const Rect& place, bool maximized) {
    const Rect before = std::exchange(description_.place, place);
    corner_in_program_ = place.corner();
    const bool state_changes = std::exchange(maximized_, maximized) != maximized;
    Requested();
    ApplyLimits();
    if (state_changes) {
        put_at_ = place.corner();
        restoring_ = !maximized && isVisible();
        before_maximizing_ = maximized ? std::optional(geometry()) : std::nullopt;
        setWindowStates(maximized ? Qt::WindowMaximized : Qt::WindowNoState);
        // Pulled loose by its caption. The desktop would take the pointer for where it was over the
        // large window, so the layer leads this one.
        if (restoring_ && IsLeftButtonDown() && !DesktopPlacesWindows())
            mover_ = Mover::layer;
    }
    if (maximized)
        return; // The desktop chooses the place then.
    if (!DesktopPlacesWindows()) {
        setGeometry(OnDesktop(place));
    } else if (Around()) {
        mover_ == Mover::layer ? Lead() : setGeometry(OnDesktop(place));
    } else if (kind() != HostWindow::popup) {
        // Wayland ends a program whose window changes its size while it counts as maximised.
        if (!restoring_)
            resize(OnDesktop(place).size());
    } else {
        // A popup stays where it was first shown there.
        const bool anew = isVisible() && before.corner() != place.corner();
        if (anew)
            hide();
        setGeometry(OnDesktop(place));
        if (anew)
            setVisible(true);
    }
}

void DesktopWindow::Minimize() {
    minimized_ = true;
    Requested();
    setWindowStates(windowStates() | Qt::WindowMinimized);
}

void DesktopWindow::SetLimits(Size smallest, Size largest) {
    limits_ = {{smallest.width, smallest.height}, {largest.width, largest.height}};
    ApplyLimits();
}

void DesktopWindow::ApplyLimits() {
    if (kind() == HostWindow::popup || (!limits_ && description_.sizable))
        return;
    const QSize fixed = OnDesktop(description_.place).size();
    const auto [smallest, largest] = limits_.value_or(std::pair(fixed, fixed));
    // At no moment may the smallest size be above the largest.
    setMinimumSize(smallest.boundedTo(minimumSize()));
    setMaximumSize(largest.expandedTo(smallest));
    setMinimumSize(smallest);
}

bool DesktopWindow::StartMoveSize(uint32_t edge) {
    if (!IsLeftButtonDown())
        return false; // The window would stick to the pointer.
    if (mover_ == Mover::layer)
        return false;
    if (!(edge ? startSystemResize(EdgesOf(edge)) : startSystemMove())) {
        mover_ = Mover::layer;
        return false;
    }
    mover_ = Mover::desktop;
    since_request_.invalidate();
    return true;
}

// No desktop says when it is done; the pointer or the keyboard coming back shows it.
void DesktopWindow::EndMoveSize() {
    if (mover_ == Mover::desktop) {
        CheckPlace();
        host_event::MoveSizeEnded(handle_);
        ReleaseAllButtons();
    }
    EndLead();
    mover_ = Mover::nobody;
}

// ---- What the desktop did

void DesktopWindow::moveEvent(QMoveEvent*) {
    CheckPlaceSoon();
}

void DesktopWindow::resizeEvent(QResizeEvent*) {
    before_maximizing_.reset();
    restoring_ = false;
    ApplyShape();
    Refresh(QRect({}, size()));
    CheckPlaceSoon();
}

void DesktopWindow::CheckPlaceSoon() {
    if (!place_check_.isActive() || place_check_.remainingTime() > gathering_time)
        place_check_.start(gathering_time);
}

void DesktopWindow::CheckPlace() {
    if (!isVisible() || kind() == HostWindow::popup || led_)
        return;
    if (since_request_.isValid() && since_request_.elapsed() < settling_time) {
        place_check_.start(settling_time - static_cast<int>(since_request_.elapsed()));
        return;
    }
    if (Around())
        return SettleInside();
    restoring_ = false;
    const bool minimized = windowStates() & Qt::WindowMinimized;
    if (std::exchange(minimized_, minimized) != minimized) {
        host_event::Minimized(handle_, minimized);
        if (!minimized && isActive())
            host_event::Activated(handle_);
    }
    if (minimized)
        return;
    if (std::exchange(before_maximizing_, {}) == geometry() && !DesktopPlacesWindows()) {
        setGeometry(OnDesktop(description_.place)); // There is no window manager to do it.
        return Requested();
    }
    const Point corner = DesktopPlacesWindows() ? LikelyCorner() : Point{x(), y()};
    description_.place = MakeRect(corner, {width(), height()});
    maximized_ = windowStates() & Qt::WindowMaximized;
    host_event::Placed(handle_, description_.place, maximized_);
    for (DesktopWindow* inner : Inner())
        inner->CheckPlaceSoon(); // When the program has answered.
}

} // namespace platform
