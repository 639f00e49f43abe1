#include "platform/shell/file_type.h"

#include <map>
#include <mutex>
#include <vector>

#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/special_folder.h"

namespace platform {
namespace {

const std::string unknown_type = "application/octet-stream";

// The user's own types go before those of the machine.
std::vector<std::string> TypeFolders() {
    return {PathAppend(GetDataFolder(), "mime"), "C:\\usr\\local\\share\\mime",
            "C:\\usr\\share\\mime"};
}

using Extensions = std::map<std::string, std::string, LessNoCase>;

// Lines are `WEIGHT:TYPE:PATTERN`, the strongest first. Only patterns of the kind `*.ext` count.
void ReadPatterns(std::string_view text, Extensions& types) {
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const size_t type = line.find(':'), pattern = line.find(':', type + 1);
        if (line.starts_with('#') || pattern == std::string_view::npos)
            continue;
        const std::string_view glob = line.substr(pattern + 1, line.find(':', pattern + 1));
        if (glob.starts_with("*.") && glob.find_first_of("*?[", 1) == std::string_view::npos)
            types.try_emplace(std::string(glob.substr(1)),
                              line.substr(type + 1, pattern - type - 1));
    }
}

const Extensions& KnownExtensions() {
    static const Extensions& types = *[] {
        auto* read = new Extensions;
        for (const std::string& folder : TypeFolders()) {
            std::error_code error;
            ReadPatterns(ReadFile(PathAppend(folder, "globs2"), error).value_or(""), *read);
        }
        return read;
    }();
    return types;
}

// The text of a `<comment>` in a language; the one without a language when that is empty.
std::string FindComment(std::string_view xml, std::string_view language) {
    const std::string tag =
        language.empty() ? "<comment>" : "<comment xml:lang=\"" + std::string(language) + "\">";
    const size_t start = xml.find(tag);
    if (start == std::string_view::npos)
        return {};
    const std::string_view text = xml.substr(start + tag.size());
    return std::string(text.substr(0, text.find('<')));
}

std::string ReadTypeName(std::string_view type) {
    std::string language(LanguageName(GetUserDefaultUILanguage())); // `de-CH`
    if (const size_t dash = language.find('-'); dash != std::string::npos)
        language[dash] = '_';
    for (const std::string& folder : TypeFolders()) {
        std::error_code error;
        const auto xml = ReadFile(PathAppend(folder, std::string(type) + ".xml"), error);
        if (!xml)
            continue;
        for (const std::string& wanted : {language, language.substr(0, language.find('_')), {}})
            if (const std::string name = FindComment(*xml, wanted); !name.empty())
                return name;
    }
    return {};
}

} // namespace

std::string FileTypeOf(std::string_view name) {
    const Extensions& types = KnownExtensions();
    // The longest extension counts: `.tar.gz` before `.gz`.
    for (size_t dot = name.find('.', 1); dot != std::string_view::npos;
         dot = name.find('.', dot + 1))
        if (const auto found = types.find(name.substr(dot)); found != types.end())
            return found->second;
    return unknown_type;
}

std::string TypeNameOf(std::string_view type, std::string_view extension) {
    static std::mutex mutex;
    static auto& names = *new std::map<std::string, std::string, std::less<>>;
    if (type != unknown_type) {
        const std::lock_guard lock(mutex);
        auto known = names.find(type);
        if (known == names.end())
            known = names.emplace(type, ReadTypeName(type)).first;
        if (!known->second.empty())
            return known->second;
    }
    if (type == "inode/directory")
        return "Folder";
    return extension.size() > 1 ? UpperCase(extension.substr(1)) + " file" : "File";
}

} // namespace platform
