#include "platform/testing/private_folders.h"

#include <cstdlib>
#include <filesystem>
#include <system_error>

#include "platform/base/path.h"

namespace platform {

// The path is short, since a socket's may have little more than 100 characters.
PrivateFolders::PrivateFolders() : top_("/tmp/albumist-test-XXXXXX") {
    if (!mkdtemp(top_.data()))
        throw std::system_error(errno, std::generic_category(), top_);
    for (const char* folder : {"/home", "/tmp", "/run"})
        std::filesystem::create_directory(top_ + folder);
    Set("HOME", system_home());
    Set("XDG_CONFIG_HOME", system_home() + "/.config");
    Set("XDG_DATA_HOME", system_home() + "/.local/share");
    Set("XDG_CACHE_HOME", system_home() + "/.cache");
    Set("TMPDIR", top_ + "/tmp");
    Set("ALBUMIST_RUNTIME_DIR", top_ + "/run");
}

PrivateFolders::~PrivateFolders() {
    for (const auto& [variable, value] : before_)
        value ? setenv(variable, value->c_str(), 1) : unsetenv(variable);
    std::error_code ignored;
    std::filesystem::remove_all(top_, ignored);
}

std::string PrivateFolders::home() const {
    return ProgramPath(system_home()) + "\\";
}

std::string PrivateFolders::system_home() const {
    return top_ + "/home";
}

void PrivateFolders::Set(const char* variable, const std::string& folder) {
    const char* value = getenv(variable);
    before_.emplace_back(variable, value ? std::optional<std::string>(value) : std::nullopt);
    setenv(variable, folder.c_str(), 1);
}

} // namespace platform
