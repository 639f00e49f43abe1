#include "platform/base/profile.h"

#include <algorithm>

#include "platform/base/per_name.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"

namespace platform {
namespace {

using Lines = std::vector<std::string>;

std::string_view Trim(std::string_view text) {
    size_t first = text.find_first_not_of(" \t\r");
    size_t last = text.find_last_not_of(" \t\r");
    return first == std::string_view::npos ? std::string_view()
                                           : text.substr(first, last - first + 1);
}

Lines SplitLines(std::string_view text) {
    Lines lines;
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        lines.emplace_back(line.substr(0, line.size() - line.ends_with('\r')));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

std::string JoinLines(const Lines& lines) {
    std::string text;
    for (const std::string& line : lines)
        text += line + "\n";
    return text;
}

// The name of a section's first line, or nothing.
std::optional<std::string_view> SectionName(std::string_view line) {
    line = Trim(line);
    size_t end = line.find(']');
    if (!line.starts_with('[') || end == std::string_view::npos)
        return std::nullopt;
    return Trim(line.substr(1, end - 1));
}

// The key of a line, or an empty text for comments and other lines.
std::string_view KeyName(std::string_view line) {
    line = Trim(line);
    size_t equals = line.find('=');
    bool comment = line.starts_with(';') || line.starts_with('[');
    return comment || equals == std::string_view::npos ? "" : Trim(line.substr(0, equals));
}

// A value in quotes keeps the blanks at its ends.
std::string_view Value(std::string_view line) {
    std::string_view value = Trim(line.substr(line.find('=') + 1));
    bool quoted = value.size() >= 2 && value.front() == value.back() &&
                  (value.front() == '"' || value.front() == '\'');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

struct Range {
    size_t begin; // The first line below the section's name.
    size_t end;
};

std::optional<Range> FindSection(const Lines& lines, std::string_view section) {
    for (size_t i = 0; i < lines.size(); ++i) {
        std::optional<std::string_view> name = SectionName(lines[i]);
        if (name && EqualNoCase(*name, section)) {
            size_t end = i + 1;
            while (end < lines.size() && !SectionName(lines[end]))
                ++end;
            return Range{i + 1, end};
        }
    }
    return std::nullopt;
}

std::optional<size_t> FindKey(const Lines& lines, Range range, std::string_view key) {
    for (size_t i = range.begin; i < range.end; ++i) {
        std::string_view name = KeyName(lines[i]);
        if (!name.empty() && EqualNoCase(name, key))
            return i;
    }
    return std::nullopt;
}

// A line break inside a value would start a line of its own, and with it another key or section.
std::string MakeLine(std::string_view key, std::string_view value) {
    std::string line = std::string(key) + "=";
    bool quote = value != Trim(value) || Value("=" + std::string(value)) != value;
    line += quote ? "\"" + std::string(value) + "\"" : std::string(value);
    std::replace_if(
        line.begin(), line.end(), [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return line;
}

void SetKey(Lines& lines, std::string_view section, std::string_view key, std::string_view value) {
    std::optional<Range> range = FindSection(lines, section);
    if (!range) {
        lines.push_back("[" + std::string(section) + "]");
        lines.push_back(MakeLine(key, value));
        return;
    }
    if (std::optional<size_t> line = FindKey(lines, *range, key)) {
        lines[*line] = MakeLine(key, value);
        return;
    }
    size_t at = range->end;
    while (at > range->begin && Trim(lines[at - 1]).empty())
        --at; // New keys stand above the blank lines that part two sections.
    lines.insert(lines.begin() + static_cast<ptrdiff_t>(at), MakeLine(key, value));
}

void RemoveKey(Lines& lines, std::string_view section, std::string_view key) {
    std::optional<Range> range = FindSection(lines, section);
    std::optional<size_t> line = range ? FindKey(lines, *range, key) : std::nullopt;
    if (line)
        lines.erase(lines.begin() + static_cast<ptrdiff_t>(*line));
}

ProfileFile& UserProfile() {
    static PerName<ProfileFile> profiles;
    const std::string path = GetSettingsPath() + "win.ini";
    return profiles.Get(path, [&] { return path; });
}

} // namespace

void ProfileFile::Refresh() {
    if (std::optional<std::string> text = text_.Changed())
        lines_ = SplitLines(SoundText(std::move(*text)));
}

std::optional<std::string> ProfileFile::Read(std::string_view section, std::string_view key) {
    std::lock_guard guard(mutex_);
    Refresh();
    std::optional<Range> range = FindSection(lines_, section);
    std::optional<size_t> line = range ? FindKey(lines_, *range, key) : std::nullopt;
    return line ? std::optional<std::string>(Value(lines_[*line])) : std::nullopt;
}

std::vector<std::string> ProfileFile::Sections() {
    std::lock_guard guard(mutex_);
    Refresh();
    std::vector<std::string> names;
    for (const std::string& line : lines_)
        if (std::optional<std::string_view> name = SectionName(line))
            names.emplace_back(*name);
    return names;
}

std::vector<std::string> ProfileFile::Keys(std::string_view section) {
    std::lock_guard guard(mutex_);
    Refresh();
    std::vector<std::string> names;
    Range range = FindSection(lines_, section).value_or(Range{0, 0});
    for (size_t i = range.begin; i < range.end; ++i)
        if (std::string_view name = KeyName(lines_[i]); !name.empty())
            names.emplace_back(name);
    return names;
}

bool ProfileFile::Write(std::string_view section, std::string_view key,
                        std::optional<std::string_view> value, std::error_code& error) {
    std::lock_guard guard(mutex_);
    return text_.Update(
        [&](std::string& text) {
            Lines lines = SplitLines(SoundText(std::move(text)));
            if (value)
                SetKey(lines, section, key, *value);
            else
                RemoveKey(lines, section, key);
            text = JoinLines(lines);
        },
        error);
}

std::string GetProfileString(std::string_view section, std::string_view key,
                             std::string_view otherwise) {
    return UserProfile().Read(section, key).value_or(std::string(otherwise));
}

bool WriteProfileString(std::string_view section, std::string_view key,
                        std::optional<std::string_view> value, std::error_code& error) {
    return UserProfile().Write(section, key, value, error);
}

} // namespace platform
