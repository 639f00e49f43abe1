#include "rxapi11/printer/kvx/files.h"

#include <algorithm>

namespace {

constexpr const char* settings_file = "kvx.nv";
constexpr size_t output_at = 5;
constexpr size_t model_at = output_at + kvx_files::longest_output_name + 1;
constexpr size_t longest_model = 256;
constexpr size_t settings_size = model_at + longest_model + 1;

std::string text_in(kvx_bytes field) {
    return {field.begin(), std::ranges::find(field, 0)};
}

} // namespace

std::unique_ptr<stream> kvx_files::find(const std::string& name, const char* mode) const {
    const ErrorsAside aside(core);
    std::unique_ptr<stream> file = stream_open(core, root + name, mode);
    for (auto folder = folders.begin(); !file && folder != folders.end(); ++folder)
        file = stream_open(core, root + *folder + (folder->ends_with('/') ? "" : "/") + name, mode);
    return file;
}

std::vector<uint8_t> kvx_files::load(const std::string& name) const {
    const std::unique_ptr<stream> file = name.empty() ? nullptr : find(name, "rb");
    if (!file)
        throw kvx_failure(kvx_code::cannot_open, name);
    const ErrorsAside aside(core);
    std::optional<std::vector<uint8_t>> bytes = stream_load(core, *file);
    if (!bytes)
        throw kvx_failure(kvx_code::cannot_read);
    return std::move(*bytes);
}

kvx_settings kvx_files::load_settings() const {
    std::array<uint8_t, settings_size> bytes;
    const std::unique_ptr<stream> file = find(settings_file, "rb");
    if (!file || file->read(bytes.data(), bytes.size()) != bytes.size())
        return {};
    return {
        {int8_t(bytes[0]), int8_t(bytes[1]), int8_t(bytes[2]), int8_t(bytes[3]), int8_t(bytes[4])},
        text_in({&bytes[output_at], longest_output_name}),
        text_in({&bytes[model_at], longest_model})};
}

void kvx_files::save_settings(const kvx_settings& settings) const {
    const kvx_selection& chosen = settings.selection;
    std::string bytes = {char(chosen.medium), char(chosen.paper), char(chosen.quality),
                         char(chosen.mode_list), char(chosen.mode_set)};
    bytes += settings.output;
    bytes.resize(model_at);
    bytes += settings.model.substr(0, longest_model);
    bytes.resize(settings_size);
    const std::unique_ptr<stream> file = find(settings_file, "wb");
    if (file && (file->write(bytes.data(), bytes.size()) != bytes.size() || !file->close()))
        throw kvx_failure(kvx_code::cannot_write);
}
