#include "rxapi11/general/memory_files.h"

#include "rxapi11/general/buffered_stream.h"
#include "rxapi11/general/file_system.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <mutex>

namespace {

constexpr std::string_view prefix = "[internal]";

struct memory_file {
    std::string name;
    std::vector<std::span<const std::byte>> pieces;
    int64_t size = 0;
    std::atomic<bool> removed = false;
};

struct Registry {
    std::mutex guard;
    std::vector<std::shared_ptr<memory_file>> files;
    uint32_t registrations = 0;
};

Registry& registry() {
    static Registry files;
    return files;
}

class memory_stream final : public buffered_stream {
public:
    explicit memory_stream(std::shared_ptr<memory_file> file) : file(std::move(file)) {}

    bool check_error(Core& core) override {
        if (error)
            error_issue(core, error, file->name);
        return error != 0;
    }
    std::string identity() const override { return "memory " + file->name.substr(prefix.size()); }

private:
    void fail(int32_t number) {
        if (!error)
            error = number;
    }

    size_t read_block(void* buffer, size_t size) override {
        if (file->removed || position < 0) {
            fail(file->removed ? 610001 : 610004);
            return 0;
        }
        if (size == 0 || end)
            return 0;
        size_t left = size_t(std::max<int64_t>(file->size - position, 0));
        end = size > left;
        size = std::min(size, left);
        copy_out(static_cast<std::byte*>(buffer), size);
        position += int64_t(size);
        return size;
    }

    void copy_out(std::byte* target, size_t size) const {
        size_t offset = size_t(position);
        for (auto piece : file->pieces) {
            if (offset >= piece.size()) {
                offset -= piece.size();
                continue;
            }
            size_t count = std::min(size, piece.size() - offset);
            if (count == 0)
                break;
            std::memcpy(target, piece.data() + offset, count);
            target += count;
            size -= count;
            offset = 0;
        }
    }

    size_t write_block(const void*, size_t) override {
        fail(file->removed ? 610001 : 610005);
        return 0;
    }

    bool seek_block(int64_t offset, int whence) override {
        if (file->removed) {
            fail(610001);
            return true;
        }
        int64_t origins[] = {0, position, file->size};
        if (whence >= 0 && whence <= 2 &&
            __builtin_add_overflow(origins[whence], offset, &position))
            position = -1;
        end = false;
        return true;
    }

    int64_t tell_block() override {
        if (file->removed) {
            fail(610001);
            return 0;
        }
        return position;
    }

    bool block_at_end() const override { return end; }

    std::shared_ptr<memory_file> file;
    int64_t position = 0;
    int32_t error = 0;
    bool end = false;
};

std::shared_ptr<memory_file> find(std::string_view name) {
    std::lock_guard lock(registry().guard);
    for (const auto& file : registry().files)
        if (file->name == name)
            return file;
    return nullptr;
}

std::unique_ptr<stream> open_memory(Core& core, file_chain next, std::string_view name,
                                    std::string_view mode) {
    auto file = name.starts_with(prefix) ? find(name) : nullptr;
    if (!file)
        return open_next(core, next, name, mode);
    if (mode != "r" && mode != "rb") {
        error_issue(core, 610003, name, mode);
        return nullptr;
    }
    return std::make_unique<memory_stream>(std::move(file));
}

} // namespace

constinit const file_system memory_files = {open_memory};

std::string register_memory_file(Core& core, std::span<const std::span<const std::byte>> pieces) {
    auto file = std::make_shared<memory_file>();
    for (size_t i = 0; i < pieces.size(); i++) {
        if (pieces[i].empty())
            continue;
        if (!pieces[i].data()) {
            error_issue(core, 604010, "", i);
            return {};
        }
        file->pieces.push_back(pieces[i]);
        file->size += int64_t(pieces[i].size());
    }
    std::lock_guard lock(registry().guard);
    char name[40];
    std::snprintf(name, sizeof name, "%s%08X:%u", prefix.data(),
                  uint32_t(reinterpret_cast<uintptr_t>(file.get()) >> 4),
                  ++registry().registrations);
    file->name = name;
    registry().files.push_back(file);
    return name;
}

bool remove_memory_file(Core& core, std::string_view name) {
    std::lock_guard lock(registry().guard);
    auto& files = registry().files;
    auto found = std::ranges::find(files, name, [](const auto& file) { return file->name; });
    if (found == files.end())
        return error_issue(core, 610002, name);
    (*found)->removed = true;
    files.erase(found);
    return true;
}
