// A package's tables and streams. Changes last as long as the object and never reach the file.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace platform::installer {

// Ends an installation. Its text is for a person.
struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Unref {
    void operator()(void* object) const;
};
template <class T>
using Owned = std::unique_ptr<T, Unref>; // An object of libmsi, libgcab or their base library.

using Row = std::vector<std::string>; // Numbers as their digits, no value as an empty text.

class Database {
public:
    explicit Database(const std::string& path);

    // `values` fill each "?".
    std::vector<Row> Query(const std::string& sql, const Row& values = {}) const;
    std::string Stream(const std::string& name) const;

private:
    Owned<void> database_;
};

int Number(const std::string& field);

// Writes the files of a cabinet into a folder. Those whose names are not plain words are left out.
void ExtractCabinet(const std::string& cabinet, const std::string& folder);
bool IsPlainWord(std::string_view name);

} // namespace platform::installer
