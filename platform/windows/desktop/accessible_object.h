// One window or item as the accessibility bus knows it. Each keeps a copy of its description, so
// that it answers without asking the program.
#pragma once

#include <QAccessible>
#include <vector>

#include "platform/windows/accessible.h"

class QWindow;

namespace platform {

class AccessibleObject : public QAccessibleInterface,
                         public QAccessibleActionInterface,
                         public QAccessibleTextInterface,
                         public QAccessibleValueInterface {
public:
    AccessibleObject(AccessibleObject* parent, QWindow* window) : parent_(parent), shown_(window) {}
    ~AccessibleObject() override; // Also ends the parts.

    // Tells the bus of every difference.
    void Update(Accessible now);

    // ---- QAccessibleInterface
    bool isValid() const override { return true; }
    QObject* object() const override;
    QAccessibleInterface* parent() const override;
    QAccessibleInterface* child(int index) const override;
    int childCount() const override { return static_cast<int>(Children().size()); }
    int indexOfChild(const QAccessibleInterface* child) const override;
    QAccessibleInterface* childAt(int x, int y) const override;
    QAccessibleInterface* focusChild() const override;
    QString text(QAccessible::Text which) const override;
    void setText(QAccessible::Text, const QString&) override {}
    QRect rect() const override;
    QAccessible::Role role() const override;
    QAccessible::State state() const override;
    void* interface_cast(QAccessible::InterfaceType type) override;

    // ---- What a person can do with it
    QStringList actionNames() const override;
    void doAction(const QString& name) override;
    QStringList keyBindingsForAction(const QString& name) const override;

    // ---- The text of a field. It is changed with the keys, like everything below.
    void selection(int index, int* start, int* end) const override;
    int selectionCount() const override;
    void addSelection(int, int) override {}
    void removeSelection(int) override {}
    void setSelection(int, int, int) override {}
    int cursorPosition() const override;
    void setCursorPosition(int) override {}
    QString text(int start, int end) const override;
    int characterCount() const override;
    QRect characterRect(int) const override { return rect(); }
    int offsetAtPoint(const QPoint&) const override { return cursorPosition(); }
    void scrollToSubstring(int, int) override {}
    QString attributes(int offset, int* start, int* end) const override;

    // ---- The position of a slider or a progress bar
    QVariant currentValue() const override { return about_.range->position; }
    void setCurrentValue(const QVariant&) override {}
    QVariant minimumValue() const override { return about_.range->minimum; }
    QVariant maximumValue() const override { return about_.range->maximum; }
    QVariant minimumStepSize() const override { return 1; }

private:
    QString Value() const { return QString::fromStdString(about_.value); }
    int OffsetOf(size_t byte) const; // In the letters of a QString.
    std::vector<QAccessibleInterface*> Children() const;
    void UpdateParts(std::vector<Accessible> now);
    void TellDifference(const Accessible& before, const QString& name_before);

    AccessibleObject* const parent_;       // Null of a top-level window.
    QWindow* const shown_;                 // Null of all others.
    Accessible about_;                     // Without its parts,
    std::vector<AccessibleObject*> parts_; // which Qt owns.
};

} // namespace platform
