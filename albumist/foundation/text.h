// Texts that grow, texts that the composition library reads, and texts with inserts.
#pragma once

#include <deque>
#include <span>
#include <string>
#include <string_view>

#include "albumist/foundation/reference.h"
#include "platform/base/message.h"

class UT_StringBuffer : public RC_Base {
public:
    explicit UT_StringBuffer(int capacity = 0) { text_.reserve(static_cast<size_t>(capacity)); }

    void Append(const char* text) { text_ += text; }
    void Append(const std::string& text) { text_ += text; }
    void AppendBytes(const char* bytes, size_t count);
    void AppendInt(int number);
    void AppendFloat(double number); // As "%g".
    void Clear() { text_.clear(); }
    const std::string& GetText() const { return text_; }
    // As it stands between quotes in a script: control characters as a backslash and three octal
    // digits, a backslash before quotes and backslashes.
    std::string EscapeControlChars() const;

private:
    std::string text_;
};

// A job for the composition library, made of pieces that are never joined:
// `RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &text, 0)`.
class UT_ParseableString {
public:
    void Append(std::string text);
    void Append(const char* text, size_t length) { Append(std::string(text, length)); }

    static int Read(void* buffer, int item_size, int item_count, void* user);
    static int Error(char* text, int size, void* user);

private:
    std::deque<std::string> pieces_;
    size_t piece_ = 0; // The next character to read.
    size_t offset_ = 0;
};

// Replaces %1, %2 and so on by the arguments.
std::string UT_FormatMessage(std::string_view format,
                             std::span<const platform::MessageValue> values);
template <class... Texts>
std::string UT_SubstituteParams(std::string_view format, const Texts&... texts) {
    const platform::MessageValue values[] = {std::string_view(texts)..., {}};
    return UT_FormatMessage(format, {values, sizeof...(Texts)});
}

// Whether a byte begins a character of several bytes.
constexpr bool UT_IsDBCSLeadByte(unsigned char byte) {
    return byte >= 0xC2 && byte <= 0xF4;
}
