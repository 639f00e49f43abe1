#include "rxapi11/general/local_files.h"

#include "platform/base/file.h"
#include "rxapi11/general/buffered_stream.h"
#include "rxapi11/general/file_system.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

constexpr std::string_view temporary_prefix = "[tmp]";

std::string in_temporary_directory(std::string_view name) {
    return temporary_directory() + "\\" + std::string(name.substr(temporary_prefix.size()));
}

struct local_file {
    enum class State { fresh, writing, readable };

    local_file(std::string_view name, int level, uint64_t serial)
        : name(name), level(level), serial(serial) {}
    ~local_file() {
        std::error_code ignored; // usually nothing of that name was left behind
        if (name.starts_with(temporary_prefix))
            platform::DeleteFile(in_temporary_directory(name), ignored);
    }

    // Pages that were never written read as zeros, so a far seek costs nothing.
    static constexpr int64_t page_size = 2000;
    std::map<int64_t, pool_vector<uint8_t>> pages;
    int64_t length = 0;

    std::string name;
    int level;
    uint64_t serial;
    State state = State::fresh;
    int readers = 0;
};

// Streams share their file, so one that was deleted lives on until the last of them closes.
struct LocalFiles {
    std::vector<std::shared_ptr<local_file>> files;
    uint64_t files_made = 0;
};

class local_stream final : public buffered_stream {
public:
    local_stream(std::shared_ptr<local_file> file, bool writer)
        : file(std::move(file)), writer(writer) {
        if (writer)
            this->file->state = local_file::State::writing;
        else
            this->file->readers++;
    }
    ~local_stream() override { close(); }

    bool check_error(Core& core) override {
        if (error == 0)
            return false;
        if (error_names_file)
            error_issue(core, error, file->name);
        else
            error_issue(core, error);
        return true;
    }
    std::string identity() const override { return "local " + std::to_string(file->serial); }
    Opener opener() const override {
        return [same = file] { return std::make_unique<local_stream>(same, false); };
    }

private:
    size_t fail(int32_t number, bool names_file = false) {
        if (!error) {
            error = number;
            error_names_file = names_file;
        }
        return 0;
    }

    size_t read_block(void* buffer, size_t size) override {
        if (writer)
            return fail(610008, true);
        if (position < 0)
            return fail(610004);
        size_t left = size_t(std::max<int64_t>(file->length - position, 0));
        end = size > 0 && left == 0;
        size = std::min(size, left);
        auto* target = static_cast<uint8_t*>(buffer);
        for (size_t done = 0; done < size;) {
            auto [page, offset, count] = place(size - done);
            auto found = file->pages.find(page);
            if (found == file->pages.end())
                std::memset(target + done, 0, count);
            else
                std::memcpy(target + done, found->second.data() + offset, count);
            done += count;
            position += int64_t(count);
        }
        return size;
    }

    size_t write_block(const void* buffer, size_t size) override {
        if (!writer)
            return fail(610009, true);
        if (position < 0)
            return fail(610004);
        end = false;
        auto* source = static_cast<const uint8_t*>(buffer);
        for (size_t done = 0; done < size;) {
            auto [page, offset, count] = place(size - done);
            try {
                auto& bytes = file->pages[page];
                bytes.resize(local_file::page_size);
                std::memcpy(bytes.data() + offset, source + done, count);
            } catch (const std::bad_alloc&) {
                return fail(902000);
            }
            done += count;
            position += int64_t(count);
        }
        if (size)
            file->length = std::max(file->length, position);
        return size;
    }

    struct Place {
        int64_t page;
        size_t offset;
        size_t count;
    };
    // The page at the current place, and how many of the wanted bytes it holds.
    Place place(size_t wanted) const {
        size_t offset = size_t(position % local_file::page_size);
        return {position / local_file::page_size, offset,
                std::min(wanted, size_t(local_file::page_size) - offset)};
    }

    bool seek_block(int64_t offset, int whence) override {
        if (whence < 0 || whence > 2)
            return fail(1301009);
        int64_t origins[] = {0, position, file->length};
        if (__builtin_add_overflow(origins[whence], offset, &position))
            position = -1;
        end = false;
        return true;
    }
    int64_t tell_block() override { return position; }

    bool close_block() override {
        if (closed)
            return true;
        closed = true;
        if (writer)
            file->state = local_file::State::readable;
        else
            file->readers--;
        return !writer || error == 0;
    }
    bool block_at_end() const override { return end; }

    std::shared_ptr<local_file> file;
    bool writer;
    int64_t position = 0;
    int32_t error = 0;
    bool error_names_file = false;
    bool end = false;
    bool closed = false;
};

// The file of the innermost section that has one of this name.
std::shared_ptr<local_file> find(Core& core, std::string_view name) {
    std::shared_ptr<local_file> best;
    for (const auto& file : core.state<LocalFiles>().files)
        if (file->name == name && (!best || file->level > best->level))
            best = file;
    return best;
}

std::unique_ptr<stream> open_local(Core& core, file_chain next, std::string_view name,
                                   std::string_view mode) {
    if (name.starts_with(temporary_prefix))
        return open_next(core, next, in_temporary_directory(name), mode);
    auto file = find(core, name);
    if (!file)
        return open_next(core, next, name, mode);

    using State = local_file::State;
    bool reads = mode == "r" || mode == "rb";
    if (!reads && mode != "w" && mode != "wb")
        error_issue(core, 1301073, mode);
    else if (reads && file->state == State::writing)
        error_issue(core, 610006, name);
    else if (!reads && (file->state != State::fresh || file->readers))
        error_issue(core, 610007, name);
    else
        return std::make_unique<local_stream>(std::move(file), !reads);
    return nullptr;
}

bool erase(Core& core, std::string_view name, int level) {
    return std::erase_if(core.state<LocalFiles>().files, [&](const auto& file) {
               return file->level == level && file->name == name;
           }) > 0;
}

} // namespace

constinit const file_system local_files = {open_local};

bool lf_create(Core& core, std::string_view name, int level) {
    // Such a file is on disk and deleted at the end, so its name must not lead anywhere else.
    if (name.starts_with(temporary_prefix) && name.find_first_of("/\\:") != name.npos)
        return error_issue(core, 601016, name);
    erase(core, name, level);
    auto& all = core.state<LocalFiles>();
    all.files.push_back(std::make_shared<local_file>(name, level, ++all.files_made));
    return true;
}

bool lf_delete(Core& core, std::string_view name, int level) {
    return erase(core, name, level) || error_issue(core, 601000, name);
}

void lf_drop_level(Core& core, int level) {
    std::erase_if(core.state<LocalFiles>().files,
                  [&](const auto& file) { return file->level >= level; });
}
