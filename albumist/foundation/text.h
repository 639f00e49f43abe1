// Texts that grow, texts that the composition library reads, and texts with inserts.
#pragma once

#include <deque>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/foundation/reference.h"
#include "platform/base/message.h"

// A text as it lies in memory, one piece behind the other.
using UT_TextPieces = std::vector<std::string_view>;

class UT_StringBuffer : public RC_Base {
public:
    explicit UT_StringBuffer(int capacity = 0) { text_.reserve(static_cast<size_t>(capacity)); }

    void Append(const char* text) { text_ += text; }
    void Append(const std::string& text) { text_ += text; }
    void AppendBytes(const char* bytes, size_t count);
    void AppendInt(int number);
    void AppendFloat(double number); // As "%g".
    // For a long text that many have: it is not copied.
    void AppendShared(std::shared_ptr<const std::string> text);
    void Clear();
    std::string GetText() const;
    UT_TextPieces GetPieces() const; // They hold until the text changes.
    size_t size() const;
    // As it stands between quotes in a script: control characters as a backslash and three octal
    // digits, a backslash before quotes and backslashes.
    std::string EscapeControlChars() const;

private:
    std::vector<std::shared_ptr<const std::string>> done_; // What comes before `text_`.
    std::string text_;
};

// A job for the composition library, made of pieces that are never joined:
// `RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &text, 0)`.
class UT_ParseableString {
public:
    UT_ParseableString() = default;
    UT_ParseableString(const UT_ParseableString&) = delete;

    void Append(std::string text);
    void Append(const char* text, size_t length) { Append(std::string(text, length)); }
    void AppendLasting(std::string_view text); // It stays where it is until it has been read.

    static int Read(void* buffer, int item_size, int item_count, void* user);
    static int Error(char* text, int size, void* user);

private:
    std::deque<std::string> own_;
    UT_TextPieces pieces_;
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
