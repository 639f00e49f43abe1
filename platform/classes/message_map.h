// What a class does with messages and commands, as a table of its member functions:
//
//     const MessageMap& NoteView::GetMessageMap() const {
//         static constexpr MessageEntry entries[] = {
//             OnMessage<WM_SIZE, &NoteView::OnSize>(),
//             OnCommand<&NoteView::OnCut>(ID_EDIT_CUT),
//             OnUpdateCommand<&NoteView::OnUpdateCut>(ID_EDIT_CUT),
//             OnControl<&NoteView::OnNameChanged>(EN_CHANGE, 1002),
//         };
//         static const MessageMap map = {entries, &CView::GetMessageMap()};
//         return map;
//     }
//
// What the table does not have is looked up in the table of the base class. A message handler takes
// what message_arguments.h makes of the message, or its two parameters as they are, or nothing.
#pragma once

#include <span>

#include "platform/classes/message_arguments.h"

namespace platform {

class CCmdTarget;
class CCmdUI;

// What a handler may ask for; the rest is empty.
struct MessageArguments {
    WParam wparam = 0;
    LParam lparam = 0;
    uint32_t id = 0;                // Of a command or a control.
    CCmdUI* state = nullptr;        // Of an update.
    NotifyHeader* notice = nullptr; // Of WM_NOTIFY.
};

// False: not wanted after all, somebody else may have it.
using MessageHandler = bool (*)(CCmdTarget& target, const MessageArguments& arguments,
                                LResult& result);

enum class MessageKind : uint8_t {
    message,
    registered, // A message of RegisterWindowMessage.
    command,    // From a menu or a key, or the click of a button.
    update,     // Whether a command can be given now.
    control,    // Another notice of WM_COMMAND.
    notice,     // Of WM_NOTIFY.
    // What a control hears of its own notices, before its parent does.
    reflected_control,
    reflected_notice
};

struct MessageEntry {
    MessageKind kind = MessageKind::message;
    uint32_t number = 0;                  // The message or the notice.
    const uint32_t* registered = nullptr; // Where the number of a registered message stands.
    uint32_t first_id = 0;
    uint32_t last_id = 0;
    MessageHandler call = nullptr;

    bool Fits(MessageKind wanted, uint32_t wanted_number, uint32_t id) const {
        return kind == wanted && number == wanted_number && id >= first_id && id <= last_id;
    }
};

struct MessageMap {
    std::span<const MessageEntry> entries;
    const MessageMap* base = nullptr;
};

namespace message_map {

template <typename Member>
struct ClassOf;
template <typename Class, typename Function>
struct ClassOf<Function Class::*> {
    using Type = Class;
};

// A handler may stand in a class beside the window classes, which only the object itself knows.
template <auto member>
auto& Receiver(CCmdTarget& target) {
    using Class = typename ClassOf<decltype(member)>::Type;
    if constexpr (std::is_base_of_v<CCmdTarget, Class>)
        return static_cast<Class&>(target);
    else
        return dynamic_cast<Class&>(target);
}

// Calls with the first list of arguments that fits. A handler without an answer has done its work.
template <auto member>
bool CallNotice(CCmdTarget& target, const MessageArguments& arguments, LResult& result) {
    auto& object = Receiver<member>(target);
    using Object = decltype(object);
    const auto call = [&](auto&... values) {
        using Answer = std::invoke_result_t<decltype(member), Object, decltype(values)...>;
        if constexpr (std::is_same_v<Answer, bool>)
            return (object.*member)(values...);
        else if constexpr (std::is_void_v<Answer>)
            return (object.*member)(values...), true;
        else
            return result = static_cast<LResult>((object.*member)(values...)), true;
    };
    using Member = decltype(member);
    if constexpr (std::is_invocable_v<Member, Object>)
        return call();
    else if constexpr (std::is_invocable_v<Member, Object, CCmdUI&>)
        return call(*arguments.state);
    else if constexpr (std::is_invocable_v<Member, Object, NotifyHeader&>)
        return call(*arguments.notice);
    else
        return call(arguments.id);
}

template <uint32_t message, auto member>
bool CallMessage(CCmdTarget& target, const MessageArguments& arguments, LResult& result) {
    auto& object = Receiver<member>(target);
    result = CallWithArguments<message, member>(object, arguments.wparam, arguments.lparam);
    return true;
}

} // namespace message_map

template <uint32_t message, auto member>
constexpr MessageEntry OnMessage() {
    return {.number = message, .call = message_map::CallMessage<message, member>};
}
// `number` is a variable that holds the answer of RegisterWindowMessage.
template <auto member>
constexpr MessageEntry OnRegisteredMessage(const uint32_t& number) {
    return {.kind = MessageKind::registered,
            .registered = &number,
            .call = message_map::CallMessage<0, member>};
}
// Of a range, the handler takes the id.
template <auto member>
constexpr MessageEntry OnCommand(uint32_t id, uint32_t last_id = 0) {
    return {.kind = MessageKind::command,
            .first_id = id,
            .last_id = last_id ? last_id : id,
            .call = message_map::CallNotice<member>};
}
// The handler takes a CCmdUI&.
template <auto member>
constexpr MessageEntry OnUpdateCommand(uint32_t id, uint32_t last_id = 0) {
    return {.kind = MessageKind::update,
            .first_id = id,
            .last_id = last_id ? last_id : id,
            .call = message_map::CallNotice<member>};
}
template <auto member>
constexpr MessageEntry OnControl(int notice, uint32_t id, uint32_t last_id = 0) {
    return {.kind = notice ? MessageKind::control : MessageKind::command, // A click is a command.
            .number = static_cast<uint32_t>(notice),
            .first_id = id,
            .last_id = last_id ? last_id : id,
            .call = message_map::CallNotice<member>};
}
// The handler takes a NotifyHeader& and may answer a result.
template <auto member>
constexpr MessageEntry OnNotify(uint32_t notice, uint32_t id, uint32_t last_id = 0) {
    return {.kind = MessageKind::notice,
            .number = notice,
            .first_id = id,
            .last_id = last_id ? last_id : id,
            .call = message_map::CallNotice<member>};
}
// A handler that answers false lets the parent have the notice, too.
template <auto member>
constexpr MessageEntry OnReflectedControl(int notice) {
    return {.kind = MessageKind::reflected_control,
            .number = static_cast<uint32_t>(notice),
            .last_id = 0xFFFFFFFF,
            .call = message_map::CallNotice<member>};
}
template <auto member>
constexpr MessageEntry OnReflectedNotify(uint32_t notice) {
    return {.kind = MessageKind::reflected_notice,
            .number = notice,
            .last_id = 0xFFFFFFFF,
            .call = message_map::CallNotice<member>};
}

} // namespace platform
