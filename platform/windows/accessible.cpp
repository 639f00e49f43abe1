#include "platform/windows/accessible.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

bool IsNamedByLabel(AccessibleRole role) {
    switch (role) {
    case AccessibleRole::field:
    case AccessibleRole::choice:
    case AccessibleRole::list:
    case AccessibleRole::tree:
    case AccessibleRole::slider:
    case AccessibleRole::progress:
    case AccessibleRole::spin_button:
        return true;
    default:
        return false;
    }
}

std::string WithoutBlanks(std::string text) {
    std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '\r' || c == '\t'; });
    return text;
}

bool Tells(const Accessible& object, const std::string& text) {
    const std::string wanted = WithoutBlanks(text);
    return std::ranges::any_of(
        std::initializer_list<std::string_view>{object.name, object.value, object.key},
        [&](std::string_view told) {
            return WithoutBlanks(std::string(told)).find(wanted) != std::string::npos;
        });
}

Accessible& InnermostAt(Accessible& object, Point point) {
    const auto part = std::ranges::find_if(
        object.parts, [&](const Accessible& one) { return one.place.Contains(point); });
    return part == object.parts.end() ? object : InnermostAt(*part, point);
}

// What can be read in a window can also be heard, whether the window tells it or only draws it.
void TellWritten(Accessible& object) {
    std::vector<WrittenText> texts = std::exchange(object.written, {});
    const Point corner = ClientToScreen(object.window, Point());
    for (WrittenText& drawn : GetWrittenTexts(object.window))
        texts.push_back({std::move(drawn.text), Move(drawn.place, corner)});
    std::vector<Accessible> labels;
    for (const auto& [text, place] : texts) {
        Accessible& around =
            InnermostAt(object, {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
        // The middle of a row that is cut off lies outside it.
        const auto tells_it = [&words = text, &area = place](const Accessible& part) {
            return Tells(part, words) && !Intersect(part.place, area).empty();
        };
        if (Tells(object, text) || Tells(around, text) ||
            std::ranges::any_of(object.parts, tells_it))
            continue;
        if (around.name.empty() && around.role == AccessibleRole::picture)
            around.role = AccessibleRole::label;
        if (around.name.empty() &&
            (around.role == AccessibleRole::label || around.role == AccessibleRole::item)) {
            around.name = text;
            continue;
        }
        Accessible label;
        label.role = AccessibleRole::label;
        label.name = text;
        label.window = object.window;
        label.place = place;
        label.enabled = object.enabled;
        (&around == &object ? labels : around.parts).push_back(std::move(label));
    }
    // People read a question before they see to the buttons.
    std::ranges::move(labels, std::inserter(object.parts, object.parts.begin()));
}

bool IsOneOfSeveral(AccessibleRole role) {
    return role == AccessibleRole::radio_button || role == AccessibleRole::check_box;
}

// Buttons that are chosen among say what for by the label before the first of them, which stands
// above or to the left. Their group has its name, which is read out when a person comes there.
void AddPart(std::vector<Accessible>& parts, Accessible part, bool& in_group) {
    if (!IsOneOfSeveral(part.role)) {
        in_group = false;
        parts.push_back(std::move(part));
        return;
    }
    if (!in_group && !parts.empty() && parts.back().role == AccessibleRole::label &&
        parts.back().place.left <= part.place.left) {
        Accessible group;
        group.role = AccessibleRole::group;
        group.name = parts.back().name;
        group.window = parts.back().window;
        group.place = parts.back().place;
        group.enabled = parts.back().enabled;
        group.parts.push_back(std::exchange(parts.back(), {}));
        parts.back() = std::move(group);
        in_group = true;
    }
    if (in_group)
        parts.back().place = Unite(parts.back().place, part.place);
    (in_group ? parts.back().parts : parts).push_back(std::move(part));
}

Accessible Describe(WindowHandle window) {
    Accessible object;
    object.window = window;
    object.place = GetWindowRect(window);
    object.enabled = IsWindowEnabled(window);
    const WindowHandle focus = GetFocusedControl();
    object.has_focus = window == (IsWindowVisible(focus) ? focus : GetFocus());
    object.takes_focus = GetWindowStyle(window) & WS_TABSTOP || object.has_focus;
    SendMessage(window, WM_GETOBJECT, 0, AsLParam(&object));
    TellWritten(object);
    // As in every dialog, the label before a control names it, or the button that was chosen there.
    // A slider shares its label with the field that has its number.
    std::string label;
    bool in_group = false;
    for (const WindowHandle child : GetChildren(window)) {
        if (!(GetWindowStyle(child) & WS_VISIBLE))
            continue;
        Accessible part = Describe(child);
        if (part.name.empty() && IsNamedByLabel(part.role))
            part.name = label;
        if (part.name.empty() && part.role == AccessibleRole::spin_button && !object.parts.empty())
            part.name = object.parts.back().name; // Of the field that it stands in.
        if (part.role == AccessibleRole::label ||
            (part.role == AccessibleRole::radio_button && part.checked))
            label = part.name;
        else if (part.role != AccessibleRole::radio_button && part.role != AccessibleRole::slider)
            label.clear();
        AddPart(object.parts, std::move(part), in_group);
    }
    return object;
}

} // namespace

void SetLabel(Accessible& object, std::string_view label) {
    const size_t tab = std::min(label.find('\t'), label.size());
    object.key = label.substr(std::min(tab + 1, label.size()));
    object.name.clear();
    for (size_t i = 0; i < tab; i++)
        if (label[i] != '&' || (i + 1 < tab && label[i + 1] == '&' && ++i))
            object.name += label[i];
    // Some have blanks around them, for the looks.
    object.name.erase(0, object.name.find_first_not_of(' '));
    object.name.erase(object.name.find_last_not_of(' ') + 1);
}

std::vector<Accessible> DescribeWindows() {
    std::vector<Accessible> windows;
    for (const WindowHandle window : EnumThreadWindows(std::this_thread::get_id()))
        if (IsWindowVisible(window))
            windows.push_back(Describe(window));
    return windows;
}

void ClickFor(WindowHandle window, Point on_screen) {
    const WindowHandle top = GetAncestor(window, Ancestor::root);
    host_event::PointerMoved(top, on_screen);
    for (const bool pressed : {true, false})
        host_event::ButtonChanged(top, on_screen, host_event::Button::left, pressed);
}

void FocusFor(WindowHandle window) {
    RunOnThread(GetWindowThread(window), [window] { SetFocus(window); });
}

} // namespace platform
