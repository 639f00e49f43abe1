#include "platform/objects/wire.h"

#include <bit>
#include <cstring>

namespace platform {
namespace {

template <typename T>
constexpr bool is_vector = false;
template <typename T>
constexpr bool is_vector<std::vector<T>> = true;

// Writer and reader have the same functions, so each kind of message is described once, below.
class Writer {
public:
    std::string bytes = std::string(4, '\0');

    template <typename T>
    void operator()(const T& item) {
        if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Bytes>) {
            Number(static_cast<uint32_t>(item.size()));
            bytes.append(item.begin(), item.end());
        } else if constexpr (is_vector<T>) {
            Number(static_cast<uint32_t>(item.size()));
            for (const auto& each : item)
                (*this)(each);
        } else if constexpr (std::is_same_v<T, Guid>) {
            bytes.append(item.bytes.begin(), item.bytes.end());
        } else if constexpr (std::is_same_v<T, WireValue>) {
            Number(static_cast<uint8_t>(item.index()));
            std::visit(*this, item);
        } else if constexpr (std::is_same_v<T, WireReference>) {
            (*this)(item.owner);
            (*this)(item.object);
            (*this)(item.interfaces);
        } else if constexpr (std::is_same_v<T, Date>) {
            (*this)(item.days);
        } else if constexpr (std::is_same_v<T, float>) {
            Number(std::bit_cast<uint32_t>(item));
        } else if constexpr (std::is_same_v<T, double>) {
            Number(std::bit_cast<uint64_t>(item));
        } else if constexpr (!std::is_same_v<T, std::monostate>) {
            Number(item);
        }
    }

private:
    template <typename T>
    void Number(T number) {
        for (size_t i = 0; i < sizeof(T); i++)
            bytes += static_cast<char>(static_cast<uint64_t>(number) >> (8 * i));
    }
};

class Reader {
public:
    explicit Reader(std::string_view bytes) : rest_(bytes) {}
    bool failed() const { return failed_; }
    bool finished() const { return !failed_ && rest_.empty(); }

    template <typename T>
    void operator()(T& item) {
        if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Bytes>) {
            const std::string_view taken = Take(Number<uint32_t>());
            item.assign(taken.begin(), taken.end());
        } else if constexpr (is_vector<T>) {
            // The list grows with what is really there, whatever its length claims.
            uint32_t left = Number<uint32_t>();
            failed_ |= std::is_same_v<T, std::vector<WireValue>> && left > most_values;
            for (; left > 0 && !failed_; left--)
                (*this)(item.emplace_back());
        } else if constexpr (std::is_same_v<T, Guid>) {
            const std::string_view taken = Take(item.bytes.size());
            std::copy(taken.begin(), taken.end(), item.bytes.begin());
        } else if constexpr (std::is_same_v<T, WireValue>) {
            ReadValue(item, Number<uint8_t>());
        } else if constexpr (std::is_same_v<T, WireReference>) {
            Choice(item.owner, 2);
            (*this)(item.object);
            (*this)(item.interfaces);
        } else if constexpr (std::is_same_v<T, Date>) {
            (*this)(item.days);
        } else if constexpr (std::is_same_v<T, float>) {
            item = std::bit_cast<float>(Number<uint32_t>());
        } else if constexpr (std::is_same_v<T, double>) {
            item = std::bit_cast<double>(Number<uint64_t>());
        } else if constexpr (std::is_same_v<T, bool>) {
            Choice(item, 2);
        } else if constexpr (std::is_same_v<T, CallKind>) {
            Choice(item, 3);
        } else if constexpr (!std::is_same_v<T, std::monostate>) {
            item = Number<T>();
        }
    }

    template <typename T>
    void Choice(T& item, unsigned choices) {
        const uint8_t choice = Number<uint8_t>();
        failed_ = failed_ || choice >= choices;
        if (!failed_)
            item = static_cast<T>(choice);
    }

private:
    std::string_view Take(size_t length) {
        if (length > rest_.size()) {
            failed_ = true;
            rest_ = {};
        }
        const std::string_view taken = rest_.substr(0, failed_ ? 0 : length);
        rest_.remove_prefix(taken.size());
        return taken;
    }

    template <typename T>
    T Number() {
        uint64_t number = 0;
        const std::string_view taken = Take(sizeof(T));
        for (size_t i = 0; i < taken.size(); i++)
            number |= static_cast<uint64_t>(static_cast<uint8_t>(taken[i])) << (8 * i);
        return static_cast<T>(number);
    }

    // Fills the variant with its alternative of the given place.
    template <size_t place = 0>
    void ReadValue(WireValue& value, size_t index) {
        if constexpr (place == std::variant_size_v<WireValue>)
            failed_ = true;
        else if (place == index)
            (*this)(value.emplace<place>());
        else
            ReadValue<place + 1>(value, index);
    }

    std::string_view rest_;
    bool failed_ = false;
};

template <typename Message, typename Each>
void VisitFields(Message& message, Each& each) {
    switch (message.kind) {
    case WireMessage::hello:
        each(message.count);
        break;
    case WireMessage::create:
        each(message.request);
        each(message.guid);
        break;
    case WireMessage::call:
        each(message.request);
        each(message.object);
        each(message.guid);
        each(message.number);
        each(message.member);
        each(message.values);
        break;
    case WireMessage::reply:
        each(message.request);
        each(message.number);
        each(message.error);
        each(message.values);
        break;
    case WireMessage::release:
        each(message.object);
        each(message.count);
        break;
    case WireMessage::kinds:
        break;
    }
}

} // namespace

std::string EncodeMessage(const WireMessage& message) {
    Writer writer;
    writer(message.kind);
    VisitFields(message, writer);
    const size_t length = writer.bytes.size() - 4;
    if (length > longest_message)
        return {};
    for (size_t i = 0; i < 4; i++)
        writer.bytes[i] = static_cast<char>(length >> (8 * i));
    return std::move(writer.bytes);
}

std::optional<WireMessage> DecodeMessage(std::string_view bytes) {
    Reader reader(bytes);
    WireMessage message;
    reader.Choice(message.kind, WireMessage::kinds);
    if (!reader.failed())
        VisitFields(message, reader);
    return reader.finished() ? std::optional(std::move(message)) : std::nullopt;
}

} // namespace platform
