// Turns resource sources into one container. What a source may say is told in README.md.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resource.h"
#include "platform/base/resource_records.h"
#include "tools/resources/source.h"

namespace resources {

class Compiler {
public:
    // Reads the names of a source. All sources are read before the first one is compiled, so that
    // one may use the names of another.
    // A name is given as `NAME=NUMBER`. Answers the C++ header with the source's names.
    std::string ReadNames(Source source);
    // Compiles a source; files that it names are looked for in `folder`. Throws a SourceError.
    void Compile(Source source, std::string_view folder);

    std::string Contents() const { return writer_.Contents(); }
    // The files that went into the container beside the sources.
    const std::vector<std::string>& files() const { return files_; }

private:
    using Ids = std::set<uint32_t>;

    uint32_t Number(Source& source, const char* what);
    platform::ResourceName Name(Source& source, const char* what);
    void Add(Source& source, unsigned type, const platform::ResourceName& id, std::string data);
    void AddFile(Source& source, std::string_view folder);
    platform::MenuItem ReadMenuItem(Source& source, const std::string& word);
    std::vector<platform::MenuItem> ReadMenu(Source& source);
    std::vector<platform::Accelerator> ReadAccelerators(Source& source);
    platform::DialogTemplate ReadDialog(Source& source);
    platform::DialogControl ReadControl(Source& source, const std::string& word, Ids& used);
    platform::DialogRect ReadPlace(Source& source);
    void ReadStyles(Source& source, std::string_view window_class, uint32_t& style);

    std::map<std::string, uint32_t> names_;
    platform::ResourceWriter writer_;
    std::vector<std::string> files_;
};

} // namespace resources
