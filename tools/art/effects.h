// The effect files: layers that decorate the outline of a text or of a shape in a kit.
#pragma once

#include <string>
#include <vector>

namespace art {

struct EffectFile {
    std::string path; // Below the folder of effects.
    std::string bytes;
};
std::vector<EffectFile> EffectFiles();

} // namespace art
