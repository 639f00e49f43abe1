#include "albumist/shell/version.h"

#include <cstdio>

#include "platform/base/module.h"

namespace {

constexpr char version_module[] = "AlbumistInfo.dll";
constexpr unsigned product_version_text = 1;

} // namespace

bool HasVersionModule() {
    return !platform::FindModule(version_module).empty();
}

static ProgramVersion ReadProgramVersion() {
    std::error_code error;
    const auto module = platform::Resources::Load(platform::FindModule(version_module), error);
    const std::string text(module ? module->FindString(product_version_text).value_or("") : "");
    int major = 0, minor = 0, build = 0, revision = 0;
    if (std::sscanf(text.c_str(), "%5d.%5d.%5d.%5d", &major, &minor, &build, &revision) != 4)
        return {};
    return {major, minor, build, revision};
}

// Scripts ask for it again and again.
ProgramVersion GetProgramVersion() {
    static const ProgramVersion version = ReadProgramVersion();
    return version;
}
