#include "rxapi11/general/messages.h"

#include "platform/base/text.h"
#include "rxapi11/general/stream.h"

#include <algorithm>
#include <array>

namespace {

struct Line {
    int32_t number = 0;
    std::string_view language;
    std::string_view country;
    std::string_view text;
};

bool is_blank(char c) {
    return c == ' ' || c == '\t';
}

std::string_view skip_blanks(std::string_view text) {
    while (!text.empty() && is_blank(text[0]))
        text.remove_prefix(1);
    return text;
}

std::string_view take_word(std::string_view& text, auto ends) {
    auto end = size_t(std::ranges::find_if(text, ends) - text.begin());
    std::string_view word = text.substr(0, end);
    text.remove_prefix(end);
    return word.substr(0, 29);
}

// The number at the start of a line. A character that cannot belong to one starts the line anew
// behind it. False for comments and for lines without a number's end.
bool take_number(std::string_view& text, int32_t& number) {
    int digits = 0;
    while (!text.empty() && !is_blank(text[0])) {
        char c = text[0];
        if (digits == 0 && c == '#')
            return false;
        text.remove_prefix(1);
        bool digit = c >= '0' && c <= '9' && digits < 7;
        number = digit ? number * 10 + (c - '0') : 0;
        digits = digit ? digits + 1 : 0;
    }
    return !text.empty();
}

bool read_line(std::string_view text, Line& line) {
    if (!take_number(text, line.number))
        return false;
    text = skip_blanks(text);
    line.language = take_word(text, [](char c) { return c == '-'; });
    if (text.empty())
        return false;
    text.remove_prefix(1);
    line.country = take_word(text, is_blank);
    line.text = skip_blanks(text);
    return true;
}

constexpr int no_score = -4;
constexpr int best_score = 13;

int score_of(const Line& line, int32_t error, const ClientSettings& client) {
    int score;
    if (line.number / 100000 != error / 100000)
        return no_score;
    if (line.number % 100000 == 0)
        score = 3;
    else if (line.number % 1000 == 0 && line.number / 1000 == error / 1000)
        score = 6;
    else if (line.number == error)
        score = 9;
    else
        return no_score;

    if (line.language == client.language)
        return score + (line.country == client.country ? 4 : 2);
    if (line.language == "en")
        return score - (line.country == "US" ? 6 : 3);
    return score;
}

std::string load_messages(Core& core) {
    constexpr std::array places = {"[rxn]rendrix.msg", "c:/windows/system/rendrix.msg",
                                   "c:/win95/system/rendrix.msg"};
    ErrorsAside aside(core);
    for (const char* place : places) {
        if (auto file = stream_open_data(core, place, "rb")) {
            auto bytes = stream_load(core, *file);
            return bytes ? std::string(bytes->begin(), bytes->end()) : std::string();
        }
    }
    return {};
}

bool is_conversion(std::string_view text) {
    return text.size() >= 2 && text[0] == '%' &&
           std::string_view("cdefgiopsux").find(text[1]) != std::string_view::npos;
}

std::string fill_in(std::string_view pattern, std::span<const std::string> arguments) {
    std::string text;
    while (!pattern.empty()) {
        if (!arguments.empty() && is_conversion(pattern)) {
            text += arguments.front();
            arguments = arguments.subspan(1);
            pattern.remove_prefix(2);
        } else {
            text += pattern.front();
            pattern.remove_prefix(1);
        }
    }
    return text;
}

std::string without_message(const ErrorState& error) {
    std::string text =
        "Error " + std::to_string(error.number) + ": (Error message file missing/corrupt)";
    const char* separator = ", Args: ";
    for (const std::string& argument : error.arguments) {
        text += separator + argument;
        separator = ", ";
    }
    return text;
}

} // namespace

std::string_view best_message(std::string_view messages, int32_t number,
                              const ClientSettings& client) {
    std::string_view best;
    int score = no_score;
    while (!messages.empty() && score < best_score) {
        size_t end = std::min(messages.find('\n'), messages.size());
        Line line;
        if (read_line(messages.substr(0, end), line)) {
            int new_score = score_of(line, number, client);
            if (new_score > score) {
                score = new_score;
                best = line.text;
            }
        }
        messages.remove_prefix(std::min(end + 1, messages.size()));
    }
    if (best.ends_with('\r'))
        best.remove_suffix(1);
    return platform::CutText(best, 255);
}

std::string format_message(std::string_view message, const ErrorState& error) {
    std::string text = message.empty() ? without_message(error) : fill_in(message, error.arguments);
    return std::string(platform::CutText(text, 511));
}

std::string error_lookup_text(Core& core, int32_t number) {
    return std::string(best_message(load_messages(core), number, core.state<ClientSettings>()));
}

const char* error_text(Core& core) {
    if (!error_pending(core))
        return nullptr;
    core.errors.formatted =
        format_message(error_lookup_text(core, core.errors.number), core.errors);
    return core.errors.formatted.c_str();
}
