#include "albumist/artwork/effects/effect_file.h"

#include <zlib.h>

#include <sstream>

#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/foundation/script_call.h"
#include "platform/base/file.h"
#include "platform/base/lock.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"

namespace {

constexpr size_t largest_effect_file = 16 << 20;

std::vector<std::string> LinesOfEffect(std::string_view text) {
    std::vector<std::string> lines;
    std::istringstream stream{std::string(text)};
    for (std::string line; std::getline(stream, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        if (!line.empty())
            lines.push_back(std::move(line));
    }
    return lines;
}

// The lowest number that no other process holds, from 1 on, for as long as this one runs.
int OwnFolderNumber() {
    static std::optional<platform::NamedMutex> held;
    static const int number = [] {
        int candidate = 0;
        do
            held.emplace("particles-" + std::to_string(++candidate));
        while (held->existed());
        return candidate;
    }();
    return number;
}

} // namespace

std::string L4A_GetEffectsRoot() {
    std::string folder(ICI_2string(ICI_Fetch(Scripting().default_scope(), "ART_dir"_key)));
    if (folder.empty())
        ThrowAppError("The art folder is not known.");
    return platform::PathAppend(folder, "lustra");
}

std::string L4A_GetParticleTempPath() {
    const std::string folder = platform::GetTempPath();
    if (folder.empty())
        ThrowAppError("GetTempPath failure");
    const int number = OwnFolderNumber();
    return folder + "particle_temp" + (number > 1 ? std::to_string(number) : "");
}

std::optional<std::string> L4A_UnpackEffect(std::string bytes) {
    if (!bytes.starts_with(L4A_stored_effect_head))
        return bytes;
    const size_t head = L4A_stored_effect_head.size();
    for (size_t room = 64 << 10; room <= largest_effect_file; room *= 4) {
        std::string text(room, '\0');
        uLongf length = room;
        const int result =
            uncompress(reinterpret_cast<Bytef*>(text.data()), &length,
                       reinterpret_cast<const Bytef*>(bytes.data() + head), bytes.size() - head);
        if (result == Z_OK)
            return text.substr(0, length);
        if (result != Z_BUF_ERROR)
            break;
    }
    return std::nullopt;
}

bool L4A_ReadEffectFile(const std::string& name, LFX_EffectDocument& document) {
    const std::string root = L4A_GetEffectsRoot();
    std::string path = root + (name.starts_with('\\') ? "" : "\\") + name;
    if (!platform::PathFileExists(path))
        path = name;
    const auto file = platform::GetFileInfo(path);
    if (!file || file->size == 0 || file->size > largest_effect_file)
        return false;

    std::error_code error;
    const auto text = L4A_UnpackEffect(platform::ReadFile(path, error).value_or(""));
    document.EnsureLayerSet();
    return text && document.ReadStream(LinesOfEffect(*text), root);
}

std::string L4A_PathFromEffectsRoot(const std::string& path) {
    const std::string root = platform::GetFullPathName(L4A_GetEffectsRoot()) + "\\";
    const std::string full = path.empty() ? path : platform::GetFullPathName(path);
    return full.starts_with(root) ? full.substr(root.size()) : path;
}
