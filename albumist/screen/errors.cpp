#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

#include "albumist/screen/vwd_int.h"

namespace {

struct Message {
    int number;
    const char* text;
};

// %0 to %3 stand for the arguments.
constexpr Message messages[] = {
    {50, "Test Message- %% %% %% Arg0 = %0, Arg1 = %1, Arg2 = %2, Arg3 = %3"},
    {2000, "Memory allocation failure."},
    {7100, "GDI error, function %1: %0"},
    {7200, "DirectDraw error, function %1: %0"},
    {7300, "GGI error, function %1: %0"},
    {6101, "Invalid DirectDraw pixel format."},
    {7400, "Direct3D error, function %1: %0 %2"},
    {3001, "The matrix is not invertible."},
    {6201, "TEXT Error, function %0: %1 %2 %3."},
    {6202, "Error in TTF file, %1, function %0: %2 %3."},
    {1000, "Invalid input coordinate: %0"},
};

// Writes into a slot's text. What does not fit is left out.
class Writer {
public:
    explicit Writer(char* text) : text_(text) { *text_ = 0; }

    size_t room() const { return vwd_error_text_size - 1 - length_; }
    void Add(char c) { Add(std::string_view(&c, 1)); }
    void Add(std::string_view part) {
        if (part.size() > room())
            return;
        std::memcpy(text_ + length_, part.data(), part.size());
        length_ += part.size();
        text_[length_] = 0;
    }

private:
    char* text_;
    size_t length_ = 0;
};

void Format(Writer out, const char* text, std::span<const char* const> arguments) {
    for (; *text; ++text) {
        if (*text != '%') {
            out.Add(*text);
            continue;
        }
        ++text;
        if (*text < '0' || *text > '3')
            out.Add(*text);
        else if (const char* argument = arguments[static_cast<size_t>(*text - '0')])
            out.Add(argument);
    }
}

void FormatUnknown(Writer out, std::span<const char* const> arguments) {
    out.Add("Unknown error number - arguments: ");
    bool first = true;
    for (const char* argument : arguments) {
        if (!argument || std::strlen(argument) + 1 > out.room())
            continue;
        if (!std::exchange(first, false))
            out.Add(' ');
        out.Add(argument);
    }
}

vwd_error_slot* SlotOfThread(vwd_context& context) {
    const auto found =
        std::find_if(context.errors.begin(), context.errors.end(), [](const vwd_error_slot& slot) {
            return slot.nesting > 0 && slot.thread == std::this_thread::get_id();
        });
    return found == context.errors.end() ? nullptr : &*found;
}

} // namespace

void vwd_report_error(vwd_context& context, int number, const char* argument0,
                      const char* argument1, const char* argument2, const char* argument3) {
    const std::lock_guard guard(context.lock);
    if (vwd_error_slot* slot = SlotOfThread(context)) {
        ++slot->nesting;
        return;
    }
    const auto slot = std::find_if(context.errors.begin(), context.errors.end(),
                                   [](const vwd_error_slot& each) { return each.nesting == 0; });
    if (slot == context.errors.end())
        return;
    slot->nesting = 1;
    slot->thread = std::this_thread::get_id();
    slot->number = number;
    const char* const arguments[] = {argument0, argument1, argument2, argument3};
    const auto* message = std::find_if(std::begin(messages), std::end(messages),
                                       [number](const Message& m) { return m.number == number; });
    if (message == std::end(messages))
        FormatUnknown(Writer(slot->text), arguments);
    else
        Format(Writer(slot->text), message->text, arguments);
}

void vwd_report_out_of_memory(vwd_context& context) {
    vwd_report_error(context, VWD_ERROR_MEMORY);
}

void vwd_report_win32_error(vwd_context& context, const char* function, const char* reason) {
    vwd_report_error(context, VWD_ERROR_GDI, reason, function);
}

void vwd_end_error_scope(vwd_context& context) {
    const std::lock_guard guard(context.lock);
    if (vwd_error_slot* slot = SlotOfThread(context); slot && --slot->nesting == 0)
        slot->text[0] = 0;
}

int vwd_get_error(vwd_context* context, const char** text) {
    const std::lock_guard guard(context->lock);
    const vwd_error_slot* slot = SlotOfThread(*context);
    if (text)
        *text = slot ? slot->text : nullptr;
    return slot ? slot->number : 0;
}

void vwd_clear_error(vwd_context* context) {
    const std::lock_guard guard(context->lock);
    if (vwd_error_slot* slot = SlotOfThread(*context)) {
        slot->nesting = 0;
        slot->text[0] = 0;
    }
}
