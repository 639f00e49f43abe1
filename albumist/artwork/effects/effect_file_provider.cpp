#include "albumist/artwork/effects/effect_file_provider.h"

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/foundation/files.h"

void L4A_EffectFileProvider::Refresh() {
    files_.clear();
    Scan(L4A_GetEffectsRoot() + "\\text");
}

void L4A_EffectFileProvider::Scan(const std::string& top) {
    const UT_FileTraverser folder(top, true, std::vector<std::string>{"eff", "xml"});
    for (const std::string& path : folder.files())
        if (const std::string_view name = UT_FileTraverser::GetBaseName(path); !name.empty())
            files_[std::string(name)] = L4A_PathFromEffectsRoot(path); // Hidden files have none.
}

std::string L4A_EffectFileProvider::FindEffectFile(std::string_view name) const {
    const auto entry = files_.find(name);
    return entry == files_.end() ? std::string() : entry->second;
}

std::optional<LFX_EffectInfo> L4A_EffectFileProvider::LoadInformation(std::string_view name) const {
    const std::string path = FindEffectFile(name);
    LFX_EffectDocument document;
    if (path.empty() || !L4A_ReadEffectFile(path, document))
        return std::nullopt;
    return document.info;
}
