// A file that gets its name only when it is complete, and never takes the place of another. Until
// then nobody sees it, and nothing stays of it when the program is stopped or killed. Where a disk
// has no files without a name, the file has a hidden one, and a killed program leaves it behind.
#pragma once

#include <string>
#include <string_view>
#include <system_error>

#include "platform/base/file.h"

namespace platform {

class NewFile {
public:
    NewFile(std::string_view folder, std::error_code& error);
    NewFile(const NewFile&) = delete;
    ~NewFile();

    File& file() { return file_; }

    // Names it `NAME.pdf`, else `NAME (2).pdf` and so on. Answers its path.
    std::string Keep(std::string_view name, std::string_view ending, std::error_code& error);

private:
    bool TakeName(const std::string& path);

    std::string folder_; // In the system's form, like the next.
    std::string hidden_; // Its name meanwhile, where a file cannot be without one.
    File file_;
};

} // namespace platform
