#include "platform/base/file_reader.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "rxapi11/general/buffered_stream.h"
#include "rxapi11/general/file_system.h"

#include <sys/stat.h>
#include <unistd.h>

using platform::File;
using platform::Open;

namespace {

// A file that is only read, or what every other file has in common with one.
template <class Source>
class read_stream : public buffered_stream {
public:
    explicit read_stream(Source file) : file(std::move(file)) {}

    bool check_error(Core& core) override {
        if (failed)
            error_issue(core, 604000, "");
        return failed;
    }

    std::string identity() const override {
        auto info = file.Info();
        if (!info)
            return {};
        return "disk " + std::to_string(info->identity.device) + " " +
               std::to_string(info->identity.number);
    }

protected:
    size_t read_block(void* buffer, size_t size) override {
        if (size == 0 || end)
            return 0;
        std::error_code error;
        size_t count = file.Read(buffer, size, error);
        end = count == 0 && !error;
        failed = bool(error);
        return count;
    }

    size_t write_block(const void*, size_t) override {
        failed = lost = true;
        return 0;
    }

    bool seek_block(int64_t offset, int whence) override {
        constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
        std::error_code error;
        if (whence < 0 || whence > 2 || file.Seek(offset, origins[whence], error) < 0)
            return false;
        end = failed = false;
        return true;
    }

    int64_t tell_block() override { return file.Tell(); }
    bool close_block() override { return !lost; }
    bool block_at_end() const override { return end; }

    Source file;
    bool end = false;
    bool failed = false;
    bool lost = false; // something that was written did not arrive
};

class disk_stream final : public read_stream<File> {
public:
    disk_stream(File file, std::string path, bool standard = false)
        : read_stream(std::move(file)), path(std::move(path)), standard(standard) {
        line_buffered = standard;
    }
    ~disk_stream() override { close(); }

    // Devices and pipes have names too, and those stay.
    void discard() override {
        close();
        struct stat status;
        if (lstat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode))
            unlink(path.c_str());
    }

private:
    size_t write_block(const void* buffer, size_t size) override {
        std::error_code error;
        failed = !file.Write(buffer, size, error);
        lost |= failed;
        end = false;
        return failed ? 0 : size;
    }

    bool flush_block() override {
        std::error_code error;
        return standard || file.Flush(error);
    }

    bool close_block() override {
        std::error_code error;
        return (!file || standard || file.Close(error)) && !lost;
    }

    const std::string path; // the system's, of a file that was opened to be written anew
    bool standard;
};

} // namespace

static std::unique_ptr<stream> opened(File file, std::string_view name = {},
                                      std::string_view mode = {}) {
    return std::make_unique<disk_stream>(std::move(file),
                                         mode.starts_with('w') ? platform::SystemPath(name) : "");
}

// Photos lie anywhere, also on drives that fall silent.
static std::unique_ptr<stream> open_to_read(std::string_view name, std::error_code& error) {
    platform::FileReader file(name, error);
    return file ? std::make_unique<read_stream<platform::FileReader>>(std::move(file)) : nullptr;
}

static int open_error(std::error_code error) {
    if (error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory)
        return 601019;
    if (error == std::errc::too_many_files_open ||
        error == std::errc::too_many_files_open_in_system)
        return 601020;
    if (error == std::errc::permission_denied)
        return 601021;
    return 601000;
}

static std::unique_ptr<stream> open_binary(Core& core, file_chain next, std::string_view name,
                                           std::string_view mode) {
    char access = mode.empty() ? '\0' : mode[0];
    if (access != 'r' && access != 'w' && access != 'a') {
        error_issue(core, 1301073, mode);
        return nullptr;
    }
    if (mode.size() < 2 || mode[1] != 'b')
        return open_next(core, next, name, mode);
    std::string_view rest = mode.substr(2);
    if (!rest.empty() && rest != "+") {
        error_issue(core, 1301073, rest);
        return nullptr;
    }

    std::error_code error;
    if (access == 'r' && rest.empty()) {
        auto file = open_to_read(name, error);
        if (!file)
            error_issue(core, open_error(error), platform::DisplayPath(name));
        return file;
    }
    Open how = rest.empty() ? Open::writing : Open::reading | Open::writing;
    if (access == 'w')
        how = how | Open::create | Open::truncate;
    File file(name, how, error);
    if (!file) {
        error_issue(core, open_error(error), platform::DisplayPath(name));
        return nullptr;
    }
    if (access == 'a')
        file.Seek(0, SEEK_END, error);
    return opened(std::move(file), name, mode);
}

// The modes of the C library, where 'a' makes a missing file and always writes at the end.
static std::unique_ptr<stream> open_runtime(Core& core, file_chain, std::string_view name,
                                            std::string_view mode) {
    std::error_code error;
    if (mode.starts_with('r') && mode.find('+') == mode.npos) {
        auto file = open_to_read(name, error);
        if (!file)
            error_issue(core, 601000, platform::DisplayPath(name));
        return file;
    }
    Open how = mode.starts_with('r') ? Open::reading : Open::writing | Open::create;
    if (mode.starts_with('w'))
        how = how | Open::truncate;
    if (mode.starts_with('a'))
        how = how | Open::appending;
    if (mode.find('+') != mode.npos)
        how = how | Open::reading | Open::writing;
    File file(name, how, error);
    if (!file) {
        error_issue(core, 601000, platform::DisplayPath(name));
        return nullptr;
    }
    return opened(std::move(file), name, mode);
}

constinit const file_system windows_files = {open_binary};
constinit const file_system runtime_files = {open_runtime};

std::unique_ptr<stream> stream_open_temporary(Core& core) {
    std::error_code error;
    File file = platform::CreateTemporaryFile(error);
    if (file)
        return opened(std::move(file));
    if (error == std::errc::too_many_files_open)
        error_issue(core, 601022, temporary_directory());
    else if (error == std::errc::permission_denied)
        error_issue(core, 601023, temporary_directory());
    else
        error_issue(core, 601018, temporary_directory(), "");
    return nullptr;
}

std::unique_ptr<stream> stream_standard(int number) {
    return std::make_unique<disk_stream>(File(number, false), "", true);
}
