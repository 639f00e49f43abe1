#include "rxapi11/ira/picture_file.h"

#include "rxapi11/general/buffered_stream.h"

#include <cstdio>
#include <map>

namespace {

struct OpenFile {
    std::unique_ptr<stream> file;
    int64_t place = 0; // where the last reader left it
};

struct OpenFiles {
    std::map<std::string, std::weak_ptr<OpenFile>> by_key;
};

class reader_stream final : public buffered_stream {
public:
    reader_stream(Core& core, std::string name, std::shared_ptr<OpenFile> shared)
        : core(core), name(std::move(name)), shared(std::move(shared)) {}

    bool check_error(Core&) override { return failed; }

private:
    size_t read_block(void* buffer, size_t size) override {
        if (shared->place != place && !shared->file->seek(place, SEEK_SET))
            return 0;
        const size_t count = shared->file->read(buffer, size);
        shared->place = place += int64_t(count);
        end = count < size;
        if (end)
            note_failure();
        return count;
    }
    // Raised here, for all formats: to them the file just ends too early, which they forgive.
    void note_failure() {
        {
            const ErrorsAside plain_reason(core);
            failed = shared->file->check_error(core);
        }
        if (failed)
            error_issue(core, 604020, name);
    }
    size_t write_block(const void*, size_t) override { return 0; }

    bool seek_block(int64_t offset, int whence) override {
        if (whence == SEEK_CUR && __builtin_add_overflow(place, offset, &offset))
            return false;
        if (!shared->file->seek(offset, whence == SEEK_CUR ? SEEK_SET : whence))
            return false;
        shared->place = place = shared->file->tell();
        end = false;
        return true;
    }
    int64_t tell_block() override { return place; }
    bool block_at_end() const override { return end; }

    Core& core;
    const std::string name;
    const std::shared_ptr<OpenFile> shared;
    int64_t place = 0;
    bool end = false;
    bool failed = false;
};

} // namespace

std::unique_ptr<stream> img_file::open(Core& core) const {
    if (open_same)
        return open_same();
    auto& files = core.state<OpenFiles>().by_key;
    std::erase_if(files, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<OpenFile>& known = files[key()];
    std::shared_ptr<OpenFile> shared = known.lock();
    if (!shared) {
        auto file = stream_open(core, name, "rb");
        if (!file)
            return nullptr;
        known = shared = std::make_shared<OpenFile>(OpenFile{std::move(file)});
    }
    return std::make_unique<reader_stream>(core, name, std::move(shared));
}
