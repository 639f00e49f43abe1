// What travels between two processes that share objects. Each side may send every kind at any time.
//
// On the socket a message is its length in four bytes and then that many bytes: one for the kind,
// then the fields of that kind in the order of `WireMessage`. Numbers have their low byte first, a
// text or list starts with its length in four bytes, and a value with its place in `WireValue`.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/objects/object.h"

namespace platform {

// A reference to an object of either side. Number 0 is no object.
struct WireReference {
    enum Owner : uint8_t { sender, receiver };
    Owner owner = sender;
    uint64_t object = 0;
    std::vector<Guid> interfaces = {}; // Only of the sender's objects.
    bool operator==(const WireReference&) const = default;
};

using WireValue = std::variant<std::monostate, int16_t, int32_t, bool, float, double, Date,
                               std::string, Bytes, Texts, WireReference>;

struct WireMessage {
    enum Kind : uint8_t {
        hello,   // The first one: `count` is the version that the sender speaks.
        create,  // Asks for a new object of the class `guid`.
        call,    // Calls `object` by `number` in its interface `guid`.
        reply,   // Answers the request with the same `request`.
        release, // The sender gives back `count` references to `object`.
        kinds
    };
    Kind kind = hello;
    uint64_t request = 0;               // create, call, reply
    uint64_t object = 0;                // call, release
    uint32_t count = 0;                 // hello, release
    Guid guid = {};                     // create, call
    int32_t number = 0;                 // call; the status of a reply
    CallKind member = CallKind::method; // call
    std::string error = {};             // reply
    std::vector<WireValue> values = {}; // The arguments of a call, the answers of a reply.
};

constexpr uint32_t wire_version = 1;
constexpr size_t longest_message = 64 << 20;
constexpr uint32_t most_values = 1000; // A byte on the wire can become many in memory.

// With the length in front. Empty when the message is too long to be sent.
std::string EncodeMessage(const WireMessage& message);
// Without the length. None when the bytes are no message.
std::optional<WireMessage> DecodeMessage(std::string_view bytes);

} // namespace platform
