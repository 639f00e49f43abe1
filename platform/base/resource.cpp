#include "platform/base/resource.h"

#include <cstring>
#include <sys/mman.h>

#include "platform/base/file.h"
#include "platform/base/number.h"
#include "platform/base/system_error.h"
#include "platform/base/text.h"

namespace platform {
namespace {

constexpr std::string_view signature = "ALBRES1\n";
constexpr size_t entry_size = 12;

void AppendWord(std::string& text, size_t value, int bytes) {
    for (int i = 0; i < bytes; ++i)
        text += static_cast<char>(value >> (8 * i) & 0xFF);
}

// Takes numbers and texts off the front of the directory, and remembers when it ended too early.
struct DirectoryReader {
    ResourceData rest;
    bool sound = true;

    size_t Word(size_t bytes) {
        size_t value = 0;
        for (size_t i = 0; i < bytes && sound; ++i) {
            sound = i < rest.size();
            value |= sound ? static_cast<size_t>(rest[i]) << (8 * i) : 0;
        }
        rest = sound ? rest.subspan(bytes) : rest;
        return value;
    }

    std::string Text(size_t length) {
        sound = sound && length <= rest.size();
        if (!sound)
            return {};
        std::string text(reinterpret_cast<const char*>(rest.data()), length);
        rest = rest.subspan(length);
        return text;
    }
};

} // namespace

ResourceName::ResourceName(std::string_view name) : text_(UpperCase(name)) {}

std::optional<unsigned> ResourceName::number() const {
    std::string_view digits = text_;
    size_t used = 0;
    if (!digits.starts_with('#'))
        return std::nullopt;
    digits.remove_prefix(1);
    std::optional<long long> value = ReadInteger(digits, 10, &used);
    bool whole = value && used == digits.size() && *value >= 0 && *value <= UINT32_MAX;
    return whole ? std::optional(static_cast<unsigned>(*value)) : std::nullopt;
}

std::unique_ptr<Resources> Resources::Load(std::string_view path, std::error_code& error) {
    File file(path, Open::reading, error);
    std::optional<FileInfo> info = file ? file.Info() : std::nullopt;
    if (!info)
        return nullptr;
    std::unique_ptr<Resources> resources(new Resources);
    if (info->size > 0) {
        void* pages = mmap(nullptr, info->size, PROT_READ, MAP_PRIVATE, file.handle(), 0);
        if (!SetError(error, pages != MAP_FAILED))
            return nullptr;
        resources->mapped_ = {static_cast<const uint8_t*>(pages), info->size};
        resources->all_ = resources->mapped_;
    }
    if (!resources->ReadDirectory()) {
        error = std::make_error_code(std::errc::illegal_byte_sequence);
        return nullptr;
    }
    return resources;
}

std::unique_ptr<Resources> Resources::FromMemory(std::string contents, std::error_code& error) {
    std::unique_ptr<Resources> resources(new Resources);
    resources->contents_ = std::move(contents);
    resources->all_ = {reinterpret_cast<const uint8_t*>(resources->contents_.data()),
                       resources->contents_.size()};
    bool sound = resources->ReadDirectory();
    error = sound ? std::error_code() : std::make_error_code(std::errc::illegal_byte_sequence);
    return sound ? std::move(resources) : nullptr;
}

Resources::~Resources() {
    if (!mapped_.empty())
        munmap(const_cast<uint8_t*>(mapped_.data()), mapped_.size());
}

bool Resources::ReadDirectory() {
    DirectoryReader reader{all_};
    if (reader.Text(signature.size()) != signature)
        return false;
    size_t count = reader.Word(4);
    for (size_t i = 0; i < count && reader.sound; ++i) {
        size_t offset = reader.Word(4);
        size_t size = reader.Word(4);
        size_t type_length = reader.Word(2);
        size_t id_length = reader.Word(2);
        std::string type = reader.Text(type_length);
        std::string id = reader.Text(id_length);
        if (offset > all_.size() || size > all_.size() - offset)
            return false;
        entries_[{std::move(type), std::move(id)}] = all_.subspan(offset, size);
    }
    return reader.sound;
}

std::optional<ResourceData> Resources::Find(const ResourceName& type,
                                            const ResourceName& id) const {
    auto entry = entries_.find({type.text(), id.text()});
    return entry == entries_.end() ? std::nullopt : std::optional(entry->second);
}

std::optional<std::string_view> Resources::FindString(unsigned id) const {
    std::optional<ResourceData> data = Find(resource_type::string, id);
    if (!data)
        return std::nullopt;
    return std::string_view(reinterpret_cast<const char*>(data->data()), data->size());
}

std::vector<ResourceName> Resources::Ids(const ResourceName& type) const {
    std::vector<ResourceName> ids;
    for (auto entry = entries_.lower_bound({type.text(), ""});
         entry != entries_.end() && entry->first.first == type.text(); ++entry)
        ids.emplace_back(entry->first.second);
    return ids;
}

bool ResourceWriter::Add(const ResourceName& type, const ResourceName& id, std::string data) {
    return entries_.try_emplace({type.text(), id.text()}, std::move(data)).second;
}

std::string ResourceWriter::Contents() const {
    auto aligned = [](size_t offset) { return (offset + 15) / 16 * 16; };
    size_t offset = signature.size() + 4;
    for (const auto& [name, data] : entries_)
        offset += entry_size + name.first.size() + name.second.size();
    std::string result(signature);
    AppendWord(result, entries_.size(), 4);
    for (const auto& [name, data] : entries_) {
        offset = aligned(offset);
        AppendWord(result, offset, 4);
        AppendWord(result, data.size(), 4);
        AppendWord(result, name.first.size(), 2);
        AppendWord(result, name.second.size(), 2);
        result += name.first + name.second;
        offset += data.size();
    }
    for (const auto& [name, data] : entries_) {
        result.resize(aligned(result.size()));
        result += data;
    }
    return result;
}

} // namespace platform
