#include "albumist/foundation/exception.h"

#include <array>
#include <cctype>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <mutex>

#include "platform/base/message.h"
#include "platform/dialogs/resource_module.h"

namespace {

// The texts 105 to 112 of the language module. %1 is what went wrong, %2 where.
enum Format {
    application_error,
    gob_error,
    script_error,
    script_error_in_function,
    system_error,
    system_error_in_operation,
    unknown_system_error, // The system has no text for its number, %1.
    unknown_system_error_in_operation,
    format_count
};
constexpr unsigned first_format_text = 105;

using Formats = std::array<std::string, format_count>;

const Formats english_formats = {
    "%1", "%1", "%1", "%1", "%1", "%2: %1", "System error %1", "%2: system error %1"};

std::mutex format_mutex;
Formats formats = english_formats;

std::string Fill(Format format, std::string_view what = {}, std::string_view where = {}) {
    const platform::MessageValue values[] = {what, where};
    const std::lock_guard lock(format_mutex);
    return platform::FormatMessage(formats[format], values);
}

// A script's error begins with its position, as in "album.ici, 12: The disk is full".
std::string_view WithoutPosition(std::string_view text) {
    const size_t colon = text.find(": ");
    const bool has_position = colon != text.npos && colon > 0 &&
                              std::isdigit(static_cast<unsigned char>(text[colon - 1]));
    return has_position ? text.substr(colon + 2) : text;
}

std::string Print(const char* format, va_list values) {
    va_list again;
    va_copy(again, values);
    const int length = std::vsnprintf(nullptr, 0, format, values);
    std::string text(length > 0 ? static_cast<size_t>(length) : 0, '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}

} // namespace

std::string AB_Exception::GetErrorMessage() const {
    return Fill(application_error, what());
}
std::string O_GobException::GetErrorMessage() const {
    return Fill(gob_error, what());
}

ICI_Exception::ICI_Exception(const ici::Error& error, std::string_view function)
    : CInternalException(error.text), error_(error), function_(function) {}

void ICI_Exception::Log() const {
    std::fprintf(stderr, "A script failed: %s (%s)%s\n", error_.text.c_str(), function_.c_str(),
                 error_.calls.c_str());
}

std::string ICI_Exception::GetErrorMessage() const {
    return Fill(function_.empty() ? script_error : script_error_in_function,
                WithoutPosition(error_.text), function_);
}

W32_Exception::W32_Exception(std::string_view operation, std::error_code code)
    : CInternalException(std::string(operation) + (operation.empty() ? "" : ": ") + code.message()),
      operation_(operation), code_(code) {}

std::string W32_Exception::GetErrorMessage() const {
    const bool known = !code_.message().empty() && !code_.message().starts_with("Unknown error");
    const std::string text =
        known ? platform::DescribeReason(code_) : std::to_string(code_.value());
    if (operation_.empty())
        return Fill(known ? system_error : unknown_system_error, text);
    return Fill(known ? system_error_in_operation : unknown_system_error_in_operation, text,
                operation_);
}

void ThrowAppError(const char* format, ...) {
    va_list values;
    va_start(values, format);
    std::string text = Print(format, values);
    va_end(values);
    throw AB_Exception(std::move(text));
}

void ThrowGobError(const char* format, ...) {
    va_list values;
    va_start(values, format);
    std::string text = Print(format, values);
    va_end(values);
    throw O_GobException(std::move(text));
}

void ThrowScriptError(const ici::Error& error, std::string_view function) {
    throw ICI_Exception(error, function);
}

void ThrowWin32Error(const char* operation, int code) {
    ThrowWin32Error(operation, std::error_code(code ? code : errno, std::system_category()));
}

void ThrowWin32Error(const char* operation, std::error_code code) {
    if (code == std::errc::not_enough_memory)
        throw platform::CMemoryException();
    throw W32_Exception(operation ? operation : "", code);
}

void LoadExceptionFormats() {
    Formats loaded = english_formats;
    for (unsigned i = 0; i < format_count; i++)
        if (std::optional<std::string> text = platform::LoadString(first_format_text + i))
            loaded[i] = std::move(*text);
    const std::lock_guard lock(format_mutex);
    formats = std::move(loaded);
}
