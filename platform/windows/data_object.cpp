// Data objects, and the clipboard that holds one.

#include "platform/windows/data_object.h"

#include <map>
#include <mutex>

#include "platform/base/text.h"
#include "platform/windows/host.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

struct FormatNames {
    std::mutex mutex;
    std::map<std::string, ClipboardFormat, LessNoCase> numbers;
};
FormatNames& Names() {
    static FormatNames& names = *new FormatNames;
    return names;
}

constexpr ClipboardFormat first_registered = 0xC000;

} // namespace

ClipboardFormat RegisterClipboardFormat(std::string_view name) {
    FormatNames& names = Names();
    const std::lock_guard lock(names.mutex);
    const auto next = first_registered + static_cast<ClipboardFormat>(names.numbers.size());
    return names.numbers.try_emplace(std::string(name), next).first->second;
}

std::string GetClipboardFormatName(ClipboardFormat format) {
    FormatNames& names = Names();
    const std::lock_guard lock(names.mutex);
    for (const auto& [name, number] : names.numbers)
        if (number == format)
            return name;
    return {};
}

const std::string* DataObject::Find(ClipboardFormat format) const {
    for (const DataBlock& block : blocks)
        if (block.format == format)
            return &block.bytes;
    return nullptr;
}

DataBlock MakeFileDrop(const std::vector<std::string>& paths) {
    DataBlock block = {CF_HDROP, {}};
    for (const std::string& path : paths)
        block.bytes.append(path).push_back('\0');
    return block;
}

std::vector<std::string> GetDroppedFiles(const DataObject& data) {
    std::vector<std::string> paths;
    const std::string* bytes = data.Find(CF_HDROP);
    for (size_t at = 0; bytes && at < bytes->size();) {
        const size_t end = std::min(bytes->find('\0', at), bytes->size());
        if (end > at)
            paths.push_back(bytes->substr(at, end - at));
        at = end + 1;
    }
    return paths;
}

// ---- The clipboard

bool SetClipboard(DataObject data) {
    GetHost().SetClipboard(std::make_shared<const DataObject>(std::move(data)));
    return true;
}

std::vector<ClipboardFormat> GetClipboardFormats() {
    return GetHost().ClipboardFormats();
}

std::optional<std::string> GetClipboardData(ClipboardFormat format) {
    struct Answer {
        std::mutex mutex;
        bool there = false;
        std::optional<std::string> bytes;
    };
    // The answer may come late, so it must not be on this stack.
    const auto answer = std::make_shared<Answer>();
    const auto queue = ThreadQueue::Current().shared_from_this();
    GetHost().GetClipboard(format, [answer, queue](std::optional<std::string> bytes) {
        {
            const std::lock_guard lock(answer->mutex);
            answer->bytes = std::move(bytes);
            answer->there = true;
        }
        queue->Wake();
    });
    queue->WaitUntil([&] {
        const std::lock_guard lock(answer->mutex);
        return answer->there;
    });
    return std::move(answer->bytes);
}

} // namespace platform
