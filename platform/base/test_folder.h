// A folder for one test, empty at its start and gone at its end.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/base/path.h"
#include "platform/base/temporary.h"

namespace platform {

class TestFolder {
public:
    TestFolder() : system_(SystemPath(GetTempPath()) + "testXXXXXX") {
        if (!mkdtemp(system_.data()))
            std::abort();
    }
    ~TestFolder() { std::filesystem::remove_all(system_); }

    const std::string& system() const { return system_; }            // "/tmp/.../test1"
    std::string path() const { return ProgramPath(system_) + "\\"; } // "C:\tmp\...\test1\"

private:
    std::string system_;
};

} // namespace platform
