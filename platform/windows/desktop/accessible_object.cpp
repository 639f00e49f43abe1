#include "platform/windows/desktop/accessible_object.h"

#include <QGuiApplication>
#include <QWindow>
#include <algorithm>
#include <utility>

namespace platform {
namespace {

QAccessible::Role RoleOf(AccessibleRole role) {
    switch (role) {
    case AccessibleRole::window:
        return QAccessible::Window;
    case AccessibleRole::dialog:
        return QAccessible::Dialog;
    case AccessibleRole::pane:
        return QAccessible::Pane;
    case AccessibleRole::group:
        return QAccessible::Grouping;
    case AccessibleRole::label:
        return QAccessible::StaticText;
    case AccessibleRole::picture:
        return QAccessible::Graphic;
    case AccessibleRole::button:
        return QAccessible::Button;
    case AccessibleRole::check_box:
        return QAccessible::CheckBox;
    case AccessibleRole::radio_button:
        return QAccessible::RadioButton;
    case AccessibleRole::field:
        return QAccessible::EditableText;
    case AccessibleRole::choice:
        return QAccessible::ComboBox;
    case AccessibleRole::list:
        return QAccessible::List;
    case AccessibleRole::tree:
        return QAccessible::Tree;
    case AccessibleRole::item:
        return QAccessible::ListItem;
    case AccessibleRole::slider:
        return QAccessible::Slider;
    case AccessibleRole::progress:
        return QAccessible::ProgressBar;
    case AccessibleRole::spin_button:
        return QAccessible::SpinBox;
    case AccessibleRole::scroll_bar:
        return QAccessible::ScrollBar;
    case AccessibleRole::status_line:
        return QAccessible::StatusBar;
    case AccessibleRole::notice:
        return QAccessible::Notification;
    case AccessibleRole::tool_tip:
        return QAccessible::ToolTip;
    case AccessibleRole::menu_bar:
        return QAccessible::MenuBar;
    case AccessibleRole::menu:
        return QAccessible::PopupMenu;
    case AccessibleRole::menu_item:
        return QAccessible::MenuItem;
    case AccessibleRole::separator:
        return QAccessible::Separator;
    }
    return QAccessible::Pane;
}

bool CanBeChecked(AccessibleRole role) {
    return role == AccessibleRole::check_box || role == AccessibleRole::radio_button;
}

bool CanBePressed(AccessibleRole role) {
    return CanBeChecked(role) || role == AccessibleRole::button || role == AccessibleRole::choice ||
           role == AccessibleRole::item || role == AccessibleRole::menu_item;
}

// What was typed or deleted, so that it can be read out alone.
void TellTextChange(QAccessibleInterface* field, const QString& before, const QString& now) {
    qsizetype start = 0;
    const qsizetype shorter = std::min(before.size(), now.size());
    while (start < shorter && before[start] == now[start])
        start++;
    qsizetype same_end = 0;
    while (same_end < shorter - start &&
           before[before.size() - 1 - same_end] == now[now.size() - 1 - same_end])
        same_end++;
    QAccessibleTextUpdateEvent event(field, static_cast<int>(start),
                                     before.mid(start, before.size() - start - same_end),
                                     now.mid(start, now.size() - start - same_end));
    QAccessible::updateAccessibility(&event);
}

void Tell(QAccessibleInterface* object, QAccessible::Event what) {
    QAccessibleEvent event(object, what);
    QAccessible::updateAccessibility(&event);
}

void End(QAccessibleInterface* part) {
    QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(part));
}

} // namespace

AccessibleObject::~AccessibleObject() {
    std::ranges::for_each(parts_, End);
}

// ---- Following the program

void AccessibleObject::Update(Accessible now) {
    std::vector<Accessible> parts = std::exchange(now.parts, {});
    const QString name_before = text(QAccessible::Name);
    const Accessible before = std::exchange(about_, std::move(now));
    UpdateParts(std::move(parts));
    TellDifference(before, name_before);
}

// Parts are the same as before when they stand for the same window, in the same order.
void AccessibleObject::UpdateParts(std::vector<Accessible> now) {
    std::vector<AccessibleObject*> before = std::exchange(parts_, {});
    for (Accessible& one : now) {
        const auto known = std::ranges::find_if(before, [&](const AccessibleObject* old) {
            return old->about_.window == one.window && old->about_.role == one.role;
        });
        const bool is_new = known == before.end();
        if (is_new) {
            parts_.push_back(new AccessibleObject(this, nullptr));
            QAccessible::registerAccessibleInterface(parts_.back());
        } else {
            parts_.push_back(*known);
            before.erase(known);
        }
        parts_.back()->Update(std::move(one));
        if (is_new)
            Tell(parts_.back(), QAccessible::ObjectCreated);
    }
    std::ranges::for_each(before, End);
}

void AccessibleObject::TellDifference(const Accessible& before, const QString& name_before) {
    if (text(QAccessible::Name) != name_before)
        Tell(this, about_.role == AccessibleRole::notice ? QAccessible::ObjectShow
                                                         : QAccessible::NameChanged);
    if (about_.role == AccessibleRole::field && about_.value != before.value)
        TellTextChange(this, QString::fromStdString(before.value), Value());
    if (about_.range && about_.range != before.range) {
        QAccessibleValueChangeEvent event(this, currentValue());
        QAccessible::updateAccessibility(&event);
    }
    QAccessible::State changed;
    changed.checked = about_.checked != before.checked;
    changed.selected = about_.selected != before.selected;
    changed.expanded = about_.expanded != before.expanded;
    changed.disabled = about_.enabled != before.enabled;
    if (changed != QAccessible::State()) {
        QAccessibleStateChangeEvent event(this, changed);
        QAccessible::updateAccessibility(&event);
    }
    if (about_.has_focus && !before.has_focus)
        Tell(this, QAccessible::Focus);
    // Last of all: a screen reader takes a field whose caret it has heard of for known, and does
    // not say its name any more when the focus comes there.
    if (about_.role == AccessibleRole::field && about_.selection_end != before.selection_end) {
        QAccessibleTextCursorEvent event(this, cursorPosition());
        QAccessible::updateAccessibility(&event);
    }
}

// ---- The tree

QObject* AccessibleObject::object() const {
    return shown_;
}

// Its parts, and the windows that lie in it.
std::vector<QAccessibleInterface*> AccessibleObject::Children() const {
    std::vector<QAccessibleInterface*> all(parts_.begin(), parts_.end());
    if (shown_)
        for (QWindow* inner : shown_->findChildren<QWindow*>(Qt::FindDirectChildrenOnly))
            if (QAccessibleInterface* window = inner->accessibleRoot())
                all.push_back(window);
    return all;
}

QAccessibleInterface* AccessibleObject::parent() const {
    QObject* around = shown_ ? shown_->parent() : nullptr;
    return parent_ ? parent_ : QAccessible::queryAccessibleInterface(around ? around : qApp);
}

QAccessibleInterface* AccessibleObject::child(int index) const {
    const std::vector<QAccessibleInterface*> all = Children();
    return index >= 0 && index < static_cast<int>(all.size()) ? all[static_cast<size_t>(index)]
                                                              : nullptr;
}

int AccessibleObject::indexOfChild(const QAccessibleInterface* child) const {
    const std::vector<QAccessibleInterface*> all = Children();
    const auto found = std::ranges::find(all, child);
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

QAccessibleInterface* AccessibleObject::childAt(int x, int y) const {
    for (AccessibleObject* part : parts_)
        if (part->rect().contains(x, y))
            return part;
    return nullptr;
}

QAccessibleInterface* AccessibleObject::focusChild() const {
    for (AccessibleObject* part : parts_)
        if (QAccessibleInterface* found = part->about_.has_focus ? part : part->focusChild())
            return found;
    return nullptr;
}

// ---- What it is

// The bus knows no value in words, so that of a combo box stands behind its name.
QString AccessibleObject::text(QAccessible::Text which) const {
    const QString name = QString::fromStdString(about_.name);
    switch (which) {
    case QAccessible::Name:
        if (shown_ && name.isEmpty())
            return shown_->title();
        if (about_.role != AccessibleRole::choice || about_.value.empty())
            return name;
        return name.isEmpty() ? Value() : name + QStringLiteral(": ") + Value();
    case QAccessible::Value:
        return Value();
    case QAccessible::Accelerator:
        return QString::fromStdString(about_.key);
    default:
        return {};
    }
}

QRect AccessibleObject::rect() const {
    const Rect& place = about_.place;
    return {place.left, place.top, place.width(), place.height()};
}

QAccessible::Role AccessibleObject::role() const {
    return RoleOf(about_.role);
}

QAccessible::State AccessibleObject::state() const {
    QAccessible::State state;
    state.disabled = !about_.enabled;
    state.focusable = about_.takes_focus;
    state.focused = about_.has_focus;
    // Of a dialog and its owner, which Qt both calls active, only one is. An open menu is, beside
    // its owner: screen readers pass over what stands in other windows.
    state.active =
        shown_ && (shown_ == QGuiApplication::focusWindow() || about_.role == AccessibleRole::menu);
    state.checkable = CanBeChecked(about_.role) || about_.checked;
    state.checked = about_.checked;
    state.selectable = about_.role == AccessibleRole::item;
    state.selected = about_.selected;
    state.hasPopup = about_.opens;
    state.expandable = about_.expanded.has_value();
    state.expanded = about_.expanded == true;
    state.collapsed = about_.expanded == false;
    state.readOnly = about_.read_only;
    state.editable = about_.role == AccessibleRole::field && !about_.read_only;
    return state;
}

void* AccessibleObject::interface_cast(QAccessible::InterfaceType type) {
    if (type == QAccessible::ActionInterface)
        return static_cast<QAccessibleActionInterface*>(this);
    if (type == QAccessible::TextInterface && about_.role == AccessibleRole::field)
        return static_cast<QAccessibleTextInterface*>(this);
    if (type == QAccessible::ValueInterface && about_.range)
        return static_cast<QAccessibleValueInterface*>(this);
    return nullptr;
}

// ---- What can be done with it

QStringList AccessibleObject::actionNames() const {
    QStringList names;
    if (!about_.enabled)
        return names;
    if (CanBePressed(about_.role))
        names << (about_.opens                ? showMenuAction()
                  : CanBeChecked(about_.role) ? toggleAction()
                                              : pressAction());
    if (about_.takes_focus)
        names << setFocusAction();
    return names;
}

void AccessibleObject::doAction(const QString& name) {
    if (name == setFocusAction())
        FocusFor(about_.window);
    else if (actionNames().contains(name))
        ClickFor(about_.window, {about_.place.left + about_.place.width() / 2,
                                 about_.place.top + about_.place.height() / 2});
}

QStringList AccessibleObject::keyBindingsForAction(const QString& name) const {
    return about_.key.empty() || name == setFocusAction()
               ? QStringList()
               : QStringList(QString::fromStdString(about_.key));
}

// ---- Text

int AccessibleObject::OffsetOf(size_t byte) const {
    return static_cast<int>(QString::fromStdString(about_.value.substr(0, byte)).size());
}

void AccessibleObject::selection(int index, int* start, int* end) const {
    *start = index == 0 ? OffsetOf(about_.selection_start) : 0;
    *end = index == 0 ? OffsetOf(about_.selection_end) : 0;
}

int AccessibleObject::selectionCount() const {
    return about_.selection_start != about_.selection_end;
}

int AccessibleObject::cursorPosition() const {
    return OffsetOf(about_.selection_end);
}

QString AccessibleObject::text(int start, int end) const {
    return Value().mid(start, end < 0 ? -1 : end - start);
}

int AccessibleObject::characterCount() const {
    return static_cast<int>(Value().size());
}

QString AccessibleObject::attributes(int, int* start, int* end) const {
    *start = 0;
    *end = characterCount();
    return {};
}

} // namespace platform
