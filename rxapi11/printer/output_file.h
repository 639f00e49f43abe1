// The file that a device writes a page into. Whatever fails leaves an error pending that names it.
#pragma once

#include "rxapi11/general/stream.h"

#include <span>

class output_file {
public:
    explicit output_file(Core& core) : core(&core) {}

    bool open(const std::string& file_name, std::string_view mode = "wb") {
        name = file_name;
        file = stream_open(*core, name, mode);
        return file || error_cannot_open(*core, name);
    }
    bool is_open() const { return bool(file); }
    bool write(std::string_view bytes) {
        return file->write(bytes.data(), bytes.size()) == bytes.size() || fail();
    }
    bool write(std::span<const uint8_t> bytes) {
        return write(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    }
    bool close() {
        const bool arrived = !file || file->close() || fail();
        file = nullptr;
        return arrived;
    }
    void abandon() { file = nullptr; }

private:
    bool fail() { return error_issue(*core, 604000, name); }

    Core* core;
    std::string name;
    std::unique_ptr<stream> file;
};
