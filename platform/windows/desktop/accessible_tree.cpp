#include "platform/windows/desktop/accessible_tree.h"

#include <QGuiApplication>
#include <utility>

#include "platform/windows/desktop/accessible_object.h"
#include "platform/windows/desktop/desktop_window.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

QAccessibleInterface* MakeObject(const QString& /*class_name*/, QObject* object) {
    auto* window = dynamic_cast<DesktopWindow*>(object);
    return window ? new AccessibleObject(nullptr, window) : nullptr;
}

void Take(const std::vector<Accessible>& windows) {
    for (QWindow* shown : QGuiApplication::allWindows())
        if (const auto* window = dynamic_cast<DesktopWindow*>(shown))
            for (const Accessible& one : windows)
                if (one.window == window->handle_of_layer())
                    static_cast<AccessibleObject*>(QAccessible::queryAccessibleInterface(shown))
                        ->Update(one);
}

} // namespace

AccessibleTree::AccessibleTree() {
    QAccessible::installFactory(MakeObject);
    QAccessible::installActivationObserver(this);
    wanted_ = QAccessible::isActive();
}

AccessibleTree::~AccessibleTree() {
    QAccessible::removeActivationObserver(this);
    QAccessible::removeFactory(MakeObject);
}

void AccessibleTree::accessibilityActiveChanged(bool active) {
    wanted_ = active;
    for (const WindowHandle window : EnumWindows())
        PostMessage(window, WM_NULL); // Its thread may be waiting.
}

void AccessibleTree::Describe() {
    thread_local std::vector<Accessible> newest;
    thread_local bool describing = false;
    if (std::exchange(describing, true))
        return; // A window waits for something while it is asked.
    std::vector<Accessible> now = DescribeWindows();
    describing = false;
    if (now == newest)
        return;
    newest = now;
    QMetaObject::invokeMethod(
        qApp, [now = std::move(now)] { Take(now); }, Qt::QueuedConnection);
}

} // namespace platform
