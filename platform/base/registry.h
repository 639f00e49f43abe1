// The registry: a tree of keys with named values, kept in a text file that a person can read. A key
// is written in full, `HKEY_CURRENT_USER\Software\ORVANE\Albumist`; names have no case, and the
// empty name is a key's default value.
//
// All changes go into the user's file, `registry` in the settings folder. What is not there is
// looked up in the machine's, `C:\etc\albumist\registry`, which an installation for all users
// writes.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <variant>
#include <vector>

#include "platform/base/shared_text.h"
#include "platform/base/text.h"

namespace platform {

using RegistryBytes = std::vector<uint8_t>;
using RegistryValue = std::variant<std::string, uint32_t, RegistryBytes>;

class RegistryFile {
public:
    using Values = std::map<std::string, RegistryValue, LessNoCase>; // Of one key, by their names.

    explicit RegistryFile(std::string path) : text_(std::move(path)) {}

    std::optional<RegistryValue> Read(std::string_view key, std::string_view name);
    std::vector<std::string> ValueNames(std::string_view key);
    std::vector<std::string> SubKeys(std::string_view key); // The names directly below a key.

    bool Write(std::string_view key, std::string_view name, const RegistryValue& value,
               std::error_code& error);
    // Hands over a key's newest values and writes what `change` makes of them. Meanwhile no other
    // program can change the registry, and `change` must not ask it for anything.
    bool ChangeValues(std::string_view key, const std::function<void(Values&)>& change,
                      std::error_code& error);
    // Removing what is not there is the error `no_such_file_or_directory`.
    bool RemoveValue(std::string_view key, std::string_view name, std::error_code& error);
    bool RemoveTree(std::string_view key, std::error_code& error); // A key with all below it.

private:
    using Keys = std::map<std::string, Values, LessNoCase>;

    static bool Parse(std::string_view text, Keys& keys);
    static std::string Write(const Keys& keys);
    void Refresh();
    template <typename Change>
    bool Update(Change change, std::error_code& error);

    std::mutex mutex_;
    SharedText text_;
    Keys keys_;
};

RegistryFile& UserRegistry();

// Values of the user's registry, or of the machine's.
std::optional<RegistryValue> ReadRegistry(std::string_view key, std::string_view name);
std::optional<std::string> ReadRegistryText(std::string_view key, std::string_view name);

} // namespace platform
