#include "platform/base/message.h"

#include <algorithm>
#include <charconv>

#include "platform/base/text.h"

namespace platform {
namespace {

struct Form {
    bool left = false;
    bool zeros = false;
    size_t width = 0;
    size_t precision = std::string_view::npos;
    char letter = 's';
};

constexpr size_t widest = 1000; // Texts come from files; a wider field is a mistake in one.

size_t TakeNumber(std::string_view& text) {
    size_t number = 0;
    while (!text.empty() && text[0] >= '0' && text[0] <= '9') {
        number = std::min(number * 10 + static_cast<size_t>(text[0] - '0'), widest);
        text.remove_prefix(1);
    }
    return number;
}

Form ParseForm(std::string_view text) {
    Form form;
    for (; !text.empty() && (text[0] == '-' || text[0] == '0'); text.remove_prefix(1))
        (text[0] == '-' ? form.left : form.zeros) = true;
    form.width = TakeNumber(text);
    if (text.starts_with('.')) {
        text.remove_prefix(1);
        form.precision = TakeNumber(text);
    }
    if (!text.empty())
        form.letter = text.back(); // A size such as "l" may stand before it.
    return form;
}

std::string WriteNumber(int64_t number, const Form& form) {
    if (form.letter == 'c') {
        std::string text;
        AppendCharacter(text, static_cast<char32_t>(number));
        return text;
    }
    char buffer[32];
    char* end = buffer + sizeof buffer;
    // Negative values given to an unsigned form are meant as 32-bit words.
    uint64_t word = number < 0 ? static_cast<uint32_t>(number) : static_cast<uint64_t>(number);
    bool hex = form.letter == 'x' || form.letter == 'X';
    if (hex)
        end = std::to_chars(buffer, end, word, 16).ptr;
    else if (form.letter == 'u')
        end = std::to_chars(buffer, end, word).ptr;
    else
        end = std::to_chars(buffer, end, number).ptr;
    std::string text(buffer, end);
    return form.letter == 'X' ? UpperCase(text) : text;
}

std::string WriteValue(const MessageValue& value, const Form& form) {
    const int64_t* number = std::get_if<int64_t>(&value);
    std::string text =
        number ? WriteNumber(*number, form)
               : std::string(FirstCharacters(std::get<std::string_view>(value), form.precision));
    size_t length = CharacterCount(text);
    if (length >= form.width)
        return text;
    size_t missing = form.width - length;
    if (form.left)
        return text + std::string(missing, ' ');
    bool zeros = form.zeros && number;
    size_t at = zeros && text.starts_with('-') ? 1 : 0;
    return text.insert(at, missing, zeros ? '0' : ' ');
}

} // namespace

std::string FormatMessage(std::string_view text, std::span<const MessageValue> values) {
    std::string result;
    while (!text.empty()) {
        size_t percent = std::min(text.find('%'), text.size());
        result += text.substr(0, percent);
        text.remove_prefix(percent);
        if (text.size() < 2) {
            result += text;
            break;
        }
        char letter = text[1];
        if (letter == '0')
            break;
        if (letter < '1' || letter > '9') {
            result += letter == 'n' ? '\n' : letter;
            text.remove_prefix(2);
            continue;
        }
        bool two_digits = text.size() > 2 && text[2] >= '0' && text[2] <= '9';
        size_t index = static_cast<size_t>(letter - '0');
        index = two_digits ? index * 10 + static_cast<size_t>(text[2] - '0') : index;
        size_t length = two_digits ? 3 : 2;
        Form form;
        size_t close = length < text.size() && text[length] == '!' ? text.find('!', length + 1)
                                                                   : std::string_view::npos;
        if (close != std::string_view::npos) {
            form = ParseForm(text.substr(length + 1, close - length - 1));
            length = close + 1;
        }
        result += index <= values.size() ? WriteValue(values[index - 1], form)
                                         : std::string(text.substr(0, length));
        text.remove_prefix(length);
    }
    return result;
}

} // namespace platform
