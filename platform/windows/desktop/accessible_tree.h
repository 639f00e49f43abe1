// What screen readers see of the program, over the accessibility bus of the desktop.
#pragma once

#include <QAccessible>
#include <atomic>

namespace platform {

class AccessibleTree : private QAccessible::ActivationObserver {
public:
    AccessibleTree();
    ~AccessibleTree();

    bool IsWanted() const { return wanted_; } // Somebody listens.
    // Called by a program's thread that has nothing else to do. The display's thread takes over
    // what has changed.
    static void Describe();

private:
    void accessibilityActiveChanged(bool active) override;

    std::atomic<bool> wanted_ = false;
};

} // namespace platform
