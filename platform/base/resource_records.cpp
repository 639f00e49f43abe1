#include "platform/base/resource_records.h"

#include <type_traits>

namespace platform {
namespace {

constexpr int deepest_menu = 16;

// Each record lists its fields once, in `Fields`, for writing and for reading alike.
class Writer {
public:
    std::string data;

    void Field(const uint32_t& value) {
        for (int i = 0; i < 4; ++i)
            data += static_cast<char>(value >> (8 * i));
    }
    void Field(const int32_t& value) { Field(static_cast<uint32_t>(value)); }
    void Field(const std::string& text) {
        Field(static_cast<uint32_t>(text.size()));
        data += text;
    }
    template <typename Record>
    void Field(const std::vector<Record>& records) {
        Field(static_cast<uint32_t>(records.size()));
        for (const Record& record : records)
            Fields(*this, record);
    }
};

class Reader {
public:
    explicit Reader(ResourceData data) : rest_(data) {}
    bool complete() const { return sound_ && rest_.empty(); }

    void Field(uint32_t& value) {
        sound_ = sound_ && rest_.size() >= 4;
        if (sound_) {
            value =
                rest_[0] | rest_[1] << 8 | rest_[2] << 16 | static_cast<uint32_t>(rest_[3]) << 24;
            rest_ = rest_.subspan(4);
        }
    }
    void Field(int32_t& value) {
        uint32_t word = 0;
        Field(word);
        value = static_cast<int32_t>(word);
    }
    void Field(std::string& text) {
        uint32_t length = 0;
        Field(length);
        sound_ = sound_ && length <= rest_.size();
        if (sound_) {
            text.assign(reinterpret_cast<const char*>(rest_.data()), length);
            rest_ = rest_.subspan(length);
        }
    }
    template <typename Record>
    void Field(std::vector<Record>& records) {
        uint32_t count = 0;
        Field(count);
        ++depth_;
        sound_ = sound_ && depth_ <= deepest_menu;
        for (uint32_t i = 0; i < count && sound_; ++i)
            Fields(*this, records.emplace_back());
        --depth_;
    }

private:
    ResourceData rest_;
    bool sound_ = true;
    int depth_ = 0;
};

template <typename Record, typename Plain>
constexpr bool is = std::is_same_v<std::remove_const_t<Record>, Plain>;

template <typename Archive, typename Record>
void Fields(Archive& archive, Record& record) {
    auto all = [&archive](auto&... fields) { (archive.Field(fields), ...); };
    if constexpr (is<Record, DialogControl>) {
        all(record.window_class, record.id, record.style, record.extended_style, record.text);
        Fields(archive, record.place);
    } else if constexpr (is<Record, DialogTemplate>) {
        all(record.caption, record.style, record.extended_style, record.font_face,
            record.font_size);
        Fields(archive, record.place);
        all(record.controls);
    } else if constexpr (is<Record, DialogRect>) {
        all(record.x, record.y, record.width, record.height);
    } else if constexpr (is<Record, MenuItem>) {
        all(record.text, record.id, record.state, record.items);
    } else {
        all(record.modifiers, record.key, record.command);
    }
}

template <typename Record>
std::optional<Record> Load(const Resources& resources, unsigned type, const ResourceName& id) {
    std::optional<ResourceData> data = resources.Find(type, id);
    if (!data)
        return std::nullopt;
    Reader reader(*data);
    Record record;
    if constexpr (is<Record, DialogTemplate>)
        Fields(reader, record);
    else
        reader.Field(record);
    return reader.complete() ? std::optional(std::move(record)) : std::nullopt;
}

} // namespace

std::string WriteDialog(const DialogTemplate& dialog) {
    Writer writer;
    Fields(writer, dialog);
    return std::move(writer.data);
}

std::string WriteMenu(const std::vector<MenuItem>& menu) {
    Writer writer;
    writer.Field(menu);
    return std::move(writer.data);
}

std::string WriteAccelerators(const std::vector<Accelerator>& table) {
    Writer writer;
    writer.Field(table);
    return std::move(writer.data);
}

std::optional<DialogTemplate> LoadDialog(const Resources& resources, const ResourceName& id) {
    return Load<DialogTemplate>(resources, resource_type::dialog, id);
}

std::optional<std::vector<MenuItem>> LoadMenu(const Resources& resources, const ResourceName& id) {
    return Load<std::vector<MenuItem>>(resources, resource_type::menu, id);
}

std::optional<std::vector<Accelerator>> LoadAccelerators(const Resources& resources,
                                                         const ResourceName& id) {
    return Load<std::vector<Accelerator>>(resources, resource_type::accelerators, id);
}

} // namespace platform
