// Resources are the texts, dialogs, menus, scripts and pictures that a program carries, built by
// `tools/resources` into one container file. Each has a type and an id, and both are a number or a
// name without case: the text 176, the script "ICI/ALBUM.ICI" of type "ICI", the picture 20000 of
// type 10.
//
// The file: the eight letters "ALBRES1\n", the number of resources, and for each {offset of its
// data, size, length of its type, length of its id, type, id}; then the data. Numbers are 32 bits,
// the two lengths 16 bits, the low byte first. A number as type or id is written "#176".
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

namespace platform {

class ResourceName {
public:
    ResourceName(unsigned number) : text_("#" + std::to_string(number)) {}
    ResourceName(int number) : ResourceName(static_cast<unsigned>(number)) {}
    ResourceName(std::string_view name);
    ResourceName(const char* name) : ResourceName(std::string_view(name)) {}
    ResourceName(const std::string& name) : ResourceName(std::string_view(name)) {}

    const std::string& text() const { return text_; } // "#176" or "ICI/ALBUM.ICI".
    std::optional<unsigned> number() const;
    auto operator<=>(const ResourceName&) const = default;

private:
    std::string text_;
};

// The types with a meaning of their own. Everything else is plain data.
namespace resource_type {
constexpr unsigned menu = 4;
constexpr unsigned dialog = 5;
constexpr unsigned string = 6;
constexpr unsigned accelerators = 9;
constexpr unsigned data = 10;
constexpr unsigned cursor = 12; // The name of a shape, such as "hand".
constexpr unsigned icon = 14;   // An icon file.
} // namespace resource_type

using ResourceData = std::span<const uint8_t>;

// An open container. What it hands out stays valid as long as it lives.
class Resources {
public:
    // None, with an error, when the file is missing or damaged.
    static std::unique_ptr<Resources> Load(std::string_view path, std::error_code& error);
    // Reads a container that is in memory already.
    static std::unique_ptr<Resources> FromMemory(std::string contents, std::error_code& error);
    ~Resources();

    std::optional<ResourceData> Find(const ResourceName& type, const ResourceName& id) const;
    std::optional<std::string_view> FindString(unsigned id) const;
    std::vector<ResourceName> Ids(const ResourceName& type) const;

private:
    Resources() = default;
    bool ReadDirectory();

    std::string contents_; // Of a container from memory.
    ResourceData mapped_;  // Of a container from a file.
    ResourceData all_;     // Whichever of the two it is.
    std::map<std::pair<std::string, std::string>, ResourceData> entries_;
};

// Collects resources and writes a container.
class ResourceWriter {
public:
    // False when the type has this id already.
    bool Add(const ResourceName& type, const ResourceName& id, std::string data);
    std::string Contents() const;

private:
    std::map<std::pair<std::string, std::string>, std::string> entries_;
};

} // namespace platform
