#include "platform/base/registry.h"

#include <algorithm>
#include <charconv>

#include "platform/base/per_name.h"
#include "platform/base/temporary.h"

namespace platform {
namespace {

// The text form: `[key]` lines, below them `"name"="text"`, `"name"=number:2a` or
// `"name"=bytes:00ff`. In quotes a backslash stands before a quote, a backslash and the letters n
// and r for line breaks.

std::string Quote(std::string_view text) {
    std::string result = "\"";
    for (char c : text) {
        if (c == '"' || c == '\\')
            result += '\\';
        result += c == '\n' ? "\\n" : c == '\r' ? "\\r" : std::string(1, c);
    }
    return result + '"';
}

// Takes a quoted text off the front of a line.
std::optional<std::string> Unquote(std::string_view& line) {
    if (!line.starts_with('"'))
        return std::nullopt;
    std::string result;
    for (size_t i = 1; i < line.size(); ++i) {
        if (line[i] == '"') {
            line.remove_prefix(i + 1);
            return result;
        }
        if (line[i] == '\\' && ++i < line.size())
            result += line[i] == 'n' ? '\n' : line[i] == 'r' ? '\r' : line[i];
        else if (i < line.size())
            result += line[i];
    }
    return std::nullopt;
}

template <typename Number>
bool ReadHex(std::string_view digits, Number& number) {
    auto read = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    return read.ec == std::errc() && read.ptr == digits.data() + digits.size();
}

std::string Hex(uint32_t number, int digits) {
    std::string result(static_cast<size_t>(digits), '0');
    for (int i = digits - 1; i >= 0; --i, number >>= 4)
        result[static_cast<size_t>(i)] = "0123456789abcdef"[number & 15];
    return result;
}

std::string ValueText(const RegistryValue& value) {
    if (const std::string* text = std::get_if<std::string>(&value))
        return Quote(*text);
    if (const uint32_t* number = std::get_if<uint32_t>(&value))
        return "number:" + Hex(*number, 8);
    std::string result = "bytes:";
    for (uint8_t byte : std::get<RegistryBytes>(value))
        result += Hex(byte, 2);
    return result;
}

std::optional<RegistryValue> ParseValue(std::string_view text) {
    if (text.starts_with("number:")) {
        uint32_t number = 0;
        return ReadHex(text.substr(7), number) ? std::optional<RegistryValue>(number)
                                               : std::nullopt;
    }
    if (text.starts_with("bytes:")) {
        text.remove_prefix(6);
        RegistryBytes bytes(text.size() / 2);
        for (size_t i = 0; i < bytes.size(); ++i)
            if (!ReadHex(text.substr(2 * i, 2), bytes[i]))
                return std::nullopt;
        return text.size() % 2 == 0 ? std::optional<RegistryValue>(std::move(bytes)) : std::nullopt;
    }
    std::optional<std::string> result = Unquote(text);
    return result && text.empty() ? std::optional<RegistryValue>(std::move(*result)) : std::nullopt;
}

std::string_view WithoutEndingBackslash(std::string_view key) {
    while (key.ends_with('\\'))
        key.remove_suffix(1);
    return key;
}

bool IsBelow(std::string_view key, std::string_view parent) {
    return key.size() > parent.size() && key[parent.size()] == '\\' &&
           EqualNoCase(key.substr(0, parent.size()), parent);
}

} // namespace

// Reads what can be read. False when some of the text was damaged.
bool RegistryFile::Parse(std::string_view text, Keys& keys) {
    bool sound = true;
    Values* values = nullptr;
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.empty() || line.starts_with('#'))
            continue;
        if (line.starts_with('[') && line.ends_with(']')) {
            values = &keys[std::string(line.substr(1, line.size() - 2))];
            continue;
        }
        std::optional<std::string> name = Unquote(line);
        std::optional<RegistryValue> value =
            name && line.starts_with('=') ? ParseValue(line.substr(1)) : std::nullopt;
        if (value && values)
            (*values)[*name] = std::move(*value);
        else
            sound = false;
    }
    return sound;
}

std::string RegistryFile::Write(const Keys& keys) {
    std::string text;
    for (const auto& [key, values] : keys) {
        text += (text.empty() ? "[" : "\n[") + key + "]\n";
        for (const auto& [name, value] : values)
            text += Quote(name) + "=" + ValueText(value) + "\n";
    }
    return text;
}

void RegistryFile::Refresh() {
    if (std::optional<std::string> text = text_.Changed()) {
        keys_.clear();
        Parse(*text, keys_);
    }
}

template <typename Change>
bool RegistryFile::Update(Change change, std::error_code& error) {
    std::lock_guard guard(mutex_);
    bool found = true;
    bool written = text_.Update(
        [&](std::string& text) {
            Keys keys;
            if (!Parse(text, keys)) {
                // What could not be read stays beside the new file, for a person to look at.
                std::error_code ignored;
                WriteFile(text_.path() + ".damaged", text, ignored);
            }
            found = change(keys);
            text = Write(keys);
        },
        error);
    if (written && !found)
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    return written && found;
}

std::optional<RegistryValue> RegistryFile::Read(std::string_view key, std::string_view name) {
    std::lock_guard guard(mutex_);
    Refresh();
    auto values = keys_.find(WithoutEndingBackslash(key));
    if (values == keys_.end())
        return std::nullopt;
    auto value = values->second.find(name);
    return value == values->second.end() ? std::nullopt : std::optional(value->second);
}

std::vector<std::string> RegistryFile::ValueNames(std::string_view key) {
    std::lock_guard guard(mutex_);
    Refresh();
    std::vector<std::string> names;
    if (auto values = keys_.find(WithoutEndingBackslash(key)); values != keys_.end())
        for (const auto& [name, value] : values->second)
            names.push_back(name);
    return names;
}

std::vector<std::string> RegistryFile::SubKeys(std::string_view key) {
    std::lock_guard guard(mutex_);
    Refresh();
    key = WithoutEndingBackslash(key);
    std::vector<std::string> names;
    for (const auto& [path, values] : keys_) {
        if (IsBelow(path, key)) {
            std::string_view rest = std::string_view(path).substr(key.size() + 1);
            std::string_view name = rest.substr(0, rest.find('\\'));
            if (std::none_of(names.begin(), names.end(),
                             [name](const std::string& known) { return EqualNoCase(known, name); }))
                names.emplace_back(name);
        }
    }
    return names;
}

bool RegistryFile::Write(std::string_view key, std::string_view name, const RegistryValue& value,
                         std::error_code& error) {
    return ChangeValues(
        key, [&](Values& values) { values[std::string(name)] = value; }, error);
}

bool RegistryFile::ChangeValues(std::string_view key, const std::function<void(Values&)>& change,
                                std::error_code& error) {
    if (key.find_first_of("\n\r") != std::string_view::npos) {
        error = std::make_error_code(std::errc::invalid_argument);
        return false;
    }
    return Update(
        [&](Keys& keys) {
            change(keys[std::string(WithoutEndingBackslash(key))]);
            return true;
        },
        error);
}

bool RegistryFile::RemoveValue(std::string_view key, std::string_view name,
                               std::error_code& error) {
    return Update(
        [&](Keys& keys) {
            auto values = keys.find(WithoutEndingBackslash(key));
            return values != keys.end() && values->second.erase(std::string(name)) > 0;
        },
        error);
}

bool RegistryFile::RemoveTree(std::string_view key, std::error_code& error) {
    key = WithoutEndingBackslash(key);
    return Update(
        [&](Keys& keys) {
            return std::erase_if(keys, [key](const auto& entry) {
                       return EqualNoCase(entry.first, key) || IsBelow(entry.first, key);
                   }) > 0;
        },
        error);
}

RegistryFile& UserRegistry() {
    static PerName<RegistryFile> registries;
    const std::string path = GetSettingsPath() + "registry";
    return registries.Get(path, [&] { return path; });
}

std::optional<RegistryValue> ReadRegistry(std::string_view key, std::string_view name) {
    static RegistryFile machine("C:\\etc\\albumist\\registry");
    std::optional<RegistryValue> value = UserRegistry().Read(key, name);
    return value ? value : machine.Read(key, name);
}

std::optional<std::string> ReadRegistryText(std::string_view key, std::string_view name) {
    std::optional<RegistryValue> value = ReadRegistry(key, name);
    const std::string* text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text ? std::optional(*text) : std::nullopt;
}

} // namespace platform
