#include "albumist/LustraEffects/Lfx/error_state.h"

#include <algorithm>

#include "platform/base/number.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr std::string_view no_error_texts[] = {"No error."};

constexpr std::string_view engine_texts[] = {
    "Error in Lustra Effects Library",
    "Out of memory",
    "Could not open file %s",
    "Could not close file %s",
    "Could not write to file %s",
    "Could not read from file %s",
    "Error loading %s",
    "Parsing error : %s",
    "Error generating effect %s",
    "Error rendering image %s",
};
static_assert(std::size(engine_texts) == LFX_error_rendering - LFX_error_general + 1);

constexpr std::string_view generation_texts[] = {
    "Rendrix Generation error",
    "Rendrix Generation argument type error",
    "Rendrix Generation string overflow error",
    "Rendrix Generation bad value error",
};
static_assert(std::size(generation_texts) == LFX_error_generation_value - LFX_error_generation + 1);

std::string ExpandError(std::string_view form, int integer, std::string_view text, double real) {
    std::string message;
    for (size_t at = 0; at < form.size(); at++) {
        if (form[at] != '%') {
            message += form[at];
            continue;
        }
        const char letter = ++at < form.size() ? form[at] : '\0';
        if (letter == '%')
            message += '%';
        else if (letter == 'd')
            message += std::to_string(integer);
        else if (letter == 'f')
            message += platform::NumberF(real, 2);
        else if (letter == 's')
            message += text;
        else
            message += " FORMAT ERROR ";
    }
    return message;
}

} // namespace

LFX_ErrorState::LFX_ErrorState() {
    AddErrorRange({0, no_error_texts});
    AddErrorRange({LFX_error_general, engine_texts});
    AddErrorRange({LFX_error_generation, generation_texts});
}

void LFX_ErrorState::Format(int code, int integer, std::string_view text, double real) {
    const std::lock_guard lock(mutex_);
    if (pending_)
        return;
    const auto range =
        std::ranges::find_if(ranges_, [&](const LFX_ErrorRange& r) { return r.Covers(code); });
    message_ = range == ranges_.end() ? ExpandError("Error %d encountered.", code, {}, 0)
                                      : ExpandError(range->GetText(code), integer, text, real);
    code_ = code;
    pending_ = true;
}

void LFX_ErrorState::SetAround(int code, std::string text) {
    const std::lock_guard lock(mutex_);
    if (pending_)
        text += "\n\n" + message_;
    Clear();
    Set(code, text);
}

void LFX_ErrorState::TakeRendrixError() {
    const std::lock_guard lock(mutex_);
    const char* text = RX_error();
    message_ = text ? text : "";
    code_ = RX_error_num();
    pending_ = true;
}

void LFX_ErrorState::Clear() {
    const std::lock_guard lock(mutex_);
    pending_ = false;
    code_ = 0;
    message_.clear();
}

bool LFX_ErrorState::IsSet() const {
    const std::lock_guard lock(mutex_);
    return pending_;
}

int LFX_ErrorState::GetCode() const {
    const std::lock_guard lock(mutex_);
    return code_;
}

std::string LFX_ErrorState::GetMessage() const {
    const std::lock_guard lock(mutex_);
    return message_;
}

void LFX_ErrorState::AddErrorRange(const LFX_ErrorRange& range) {
    const std::lock_guard lock(mutex_);
    ranges_.insert(ranges_.begin(), range);
}

LFX_ErrorState& LFX_Errors() {
    static LFX_ErrorState errors;
    return errors;
}
