#include "platform/print/new_file.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/system_error.h"

namespace platform {

NewFile::NewFile(std::string_view folder, std::error_code& error)
    : folder_(SystemPath(folder)),
      file_(open(folder_.c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, 0666), true) {
    if (!file_ && errno == EOPNOTSUPP) {
        std::string name = folder_ + "/.printing-XXXXXX";
        file_ = File(mkostemp(name.data(), O_CLOEXEC), true);
        if (file_)
            hidden_ = std::move(name);
    }
    SetError(error, static_cast<bool>(file_));
}

NewFile::~NewFile() {
    if (!hidden_.empty())
        unlink(hidden_.c_str());
}

bool NewFile::TakeName(const std::string& path) {
    if (hidden_.empty()) {
        const std::string self = "/proc/self/fd/" + std::to_string(file_.handle());
        return linkat(AT_FDCWD, self.c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0;
    }
    if (renameat2(AT_FDCWD, hidden_.c_str(), AT_FDCWD, path.c_str(), RENAME_NOREPLACE) == 0) {
        hidden_.clear();
        return true;
    }
    // File systems on other computers know no careful renaming, but second names.
    return errno == EINVAL && link(hidden_.c_str(), path.c_str()) == 0;
}

std::string NewFile::Keep(std::string_view name, std::string_view ending, std::error_code& error) {
    if (!file_.Flush(error))
        return {};
    for (int number = 1;; number++) {
        std::string path = folder_ + "/" + std::string(name);
        if (number > 1)
            path += " (" + std::to_string(number) + ")";
        path += ending;
        if (SetError(error, TakeName(path)))
            return ProgramPath(path);
        if (error != std::errc::file_exists)
            return {};
    }
}

} // namespace platform
