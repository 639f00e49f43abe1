// Windows on a desktop that places them itself and does not tell where, as Wayland's do.
//
// One that people use together with its owner, such as a box of tools, belongs at a place beside or
// over it. So it lies in its owner: the desktop takes both for one window, and keeps them together.
// It lies there wholly, as some desktops tell of no clicks outside the owner.
// All others go where the desktop wants. The layer then believes the likeliest place, for menus and
// tools to open where there is room.

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

#include "platform/windows/desktop/desktop_window.h"
#include "platform/windows/foreground.h"

namespace platform {

// Moved into the area. Where that is too small, its upper left corner counts.
QRect DesktopWindow::Within(const QRect& area, QRect rect) {
    rect.moveRight(std::min(rect.right(), area.right()));
    rect.moveBottom(std::min(rect.bottom(), area.bottom()));
    rect.moveLeft(std::max(rect.left(), area.left()));
    rect.moveTop(std::max(rect.top(), area.top()));
    return rect;
}

DesktopWindow::~DesktopWindow() {
    for (DesktopWindow* inner : Inner()) { // Qt would delete them.
        inner->setVisible(false);
        inner->setParent(nullptr);
    }
}

void DesktopWindow::FindSurface(bool with_owner) {
    auto* owner = dynamic_cast<DesktopWindow*>(transientParent());
    const bool is_popup = kind() == HostWindow::popup;
    const bool has_owner = owner && owner->isVisible();
    if (is_popup && !has_owner)
        setTransientParent(QGuiApplication::focusWindow()); // Or it would be a window of its own.
    const bool inside = with_owner && has_owner && !is_popup;
    setParent(inside ? owner : nullptr);
    setGeometry(OnDesktop(description_.place));
    if (inside || is_popup)
        return;
    Rect& place = description_.place;
    if (has_owner && !maximized_) {
        const Rect& around = owner->description_.place;
        put_at_ = Point{(around.left + around.right - place.width()) / 2,
                        (around.top + around.bottom - place.height()) / 2};
    }
    place = MakeRect(LikelyCorner(), place.size());
    host_event::Placed(handle_, place, maximized_);
}

// Desktops put a dialog in the middle of its owner, and keep windows on the screen.
Point DesktopWindow::LikelyCorner() const {
    const Point corner = put_at_.value_or(description_.place.corner());
    const QRect place = Within(screen()->availableGeometry(), {{corner.x, corner.y}, size()});
    return {place.x(), place.y()};
}

// ---- Windows in others

DesktopWindow* DesktopWindow::Around() const {
    return dynamic_cast<DesktopWindow*>(parent());
}

DesktopWindow& DesktopWindow::Outermost() {
    DesktopWindow* around = Around();
    return around ? around->Outermost() : *this;
}

std::vector<DesktopWindow*> DesktopWindow::Inner() const {
    std::vector<DesktopWindow*> windows;
    for (QObject* child : children())
        if (auto* window = dynamic_cast<DesktopWindow*>(child))
            windows.push_back(window);
    return windows;
}

// The program may have asked for a place that is partly outside, or the owner has become smaller.
void DesktopWindow::SettleInside() {
    setGeometry(OnDesktop(description_.place));
    const Point corner = Around()->corner_in_program_ + Point{x(), y()};
    description_.place = MakeRect(corner, description_.place.size());
    host_event::Placed(handle_, description_.place, maximized_);
}

// The outermost window gets the keys for all.
const DesktopWindow& DesktopWindow::TypedIn() const {
    for (const DesktopWindow* inner : Inner())
        if (const DesktopWindow& window = inner->TypedIn(); window.wants_text_)
            return window;
    return *this;
}

void DesktopWindow::Activate() {
    DesktopWindow& outermost = Outermost();
    // An owner also counts as active while a dialog of its has the focus. When that closes, an X11
    // window manager might think of another program.
    if (DesktopPlacesWindows() ? outermost.isActive()
                               : QGuiApplication::focusWindow() == &outermost)
        return;
    const std::string permission = TakeForegroundPermission();
    if (DesktopPlacesWindows() && !permission.empty()) // Qt takes it from here, and removes it.
        qputenv("XDG_ACTIVATION_TOKEN", QByteArray::fromStdString(permission));
    outermost.requestActivate();
}

// While its surface moves below the pointer, each desktop has another idea of where in it that is.
// So a window that the layer moves stays until the button is released, unseen, and one with the
// same pixels goes along in its stead.
void DesktopWindow::Lead() {
    if (!std::exchange(led_, true)) {
        stand_in_ = std::make_unique<DesktopWindow>(handle_, description_, nullptr);
        stand_in_->shape_ = shape_;
        stand_in_->setParent(Around());
        stand_in_->setVisible(true);
        Refresh(QRect({}, size()));
    }
    stand_in_->PlaceAt(description_.place, false);
}

void DesktopWindow::EndLead() {
    if (!std::exchange(led_, false))
        return;
    setGeometry(OnDesktop(description_.place));
    CheckPlaceSoon();
    Refresh(QRect({}, size())); // With which the other one goes.
}

} // namespace platform
