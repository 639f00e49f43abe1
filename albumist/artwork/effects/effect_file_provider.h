// The effects that a text can have: the effect files in and below the folder "text" of the effects
// root, by their names.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "albumist/LustraEffects/Lfx/document.h"

class L4A_EffectFileProvider {
public:
    using Files = std::map<std::string, std::string, std::less<>>;

    void Refresh(); // Of two files with one name the later one counts.
    const Files& files() const { return files_; }
    // The path as albums store it; empty for a name that is not known.
    std::string FindEffectFile(std::string_view name) const;
    // What the file says about itself; none when that cannot be read. It is listed all the same.
    std::optional<LFX_EffectInfo> LoadInformation(std::string_view name) const;

private:
    void Scan(const std::string& top);

    Files files_;
};
