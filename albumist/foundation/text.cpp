#include "albumist/foundation/text.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/base/number.h"
#include "platform/base/text.h"

// A long text leaves some room behind it, or the next word would have all of it copied.
void UT_StringBuffer::AppendBytes(const char* bytes, size_t count) {
    const size_t needed = text_.size() + count;
    if (needed > text_.capacity())
        text_.reserve(std::max(2 * text_.capacity(), needed + needed / 4));
    text_.append(bytes, count);
}

void UT_StringBuffer::AppendShared(std::shared_ptr<const std::string> text) {
    done_.push_back(std::make_shared<const std::string>(std::exchange(text_, {})));
    done_.push_back(std::move(text));
}

void UT_StringBuffer::Clear() {
    done_.clear();
    text_.clear();
}

UT_TextPieces UT_StringBuffer::GetPieces() const {
    UT_TextPieces pieces;
    for (const auto& piece : done_)
        pieces.push_back(*piece);
    pieces.push_back(text_);
    return pieces;
}

std::string UT_StringBuffer::GetText() const {
    std::string text;
    text.reserve(size());
    for (const std::string_view piece : GetPieces())
        text += piece;
    return text;
}

size_t UT_StringBuffer::size() const {
    size_t sum = text_.size();
    for (const auto& piece : done_)
        sum += piece->size();
    return sum;
}

void UT_StringBuffer::AppendInt(int number) {
    text_ += std::to_string(number);
}

void UT_StringBuffer::AppendFloat(double number) {
    text_ += platform::NumberG(number);
}

std::string UT_StringBuffer::EscapeControlChars() const {
    const std::string text = GetText();
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        const unsigned code = static_cast<unsigned char>(c);
        if (code < ' ') {
            escaped +=
                {'\\', '0', static_cast<char>('0' + code / 8), static_cast<char>('0' + code % 8)};
            continue;
        }
        if (c == '\\' || c == '"')
            escaped += '\\';
        escaped += c;
    }
    return escaped;
}

void UT_ParseableString::Append(std::string text) {
    AppendLasting(own_.emplace_back(std::move(text)));
}

void UT_ParseableString::AppendLasting(std::string_view text) {
    if (!text.empty())
        pieces_.push_back(text);
}

int UT_ParseableString::Read(void* buffer, int item_size, int item_count, void* user) {
    UT_ParseableString& text = *static_cast<UT_ParseableString*>(user);
    if (item_size <= 0 || item_count <= 0)
        return 0;
    const size_t size = static_cast<size_t>(item_size);
    const size_t wanted = size * static_cast<size_t>(item_count);
    size_t done = 0;
    while (done < wanted && text.piece_ < text.pieces_.size()) {
        const std::string_view piece = text.pieces_[text.piece_];
        const size_t part = std::min(wanted - done, piece.size() - text.offset_);
        std::memcpy(static_cast<char*>(buffer) + done, piece.data() + text.offset_, part);
        done += part;
        text.offset_ += part;
        if (text.offset_ == piece.size()) {
            text.piece_++;
            text.offset_ = 0;
        }
    }
    return static_cast<int>(done / size);
}

int UT_ParseableString::Error(char* text, int size, void* user) {
    const UT_ParseableString& read = *static_cast<UT_ParseableString*>(user);
    if (read.piece_ == read.pieces_.size())
        return 0;
    platform::CopyText(text, static_cast<size_t>(size), "UT_ParseableString parse error");
    return 1;
}

std::string UT_FormatMessage(std::string_view format,
                             std::span<const platform::MessageValue> values) {
    return platform::FormatMessage(format, values);
}
