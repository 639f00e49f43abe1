// The driver's data files, which it looks for in a list of folders, and the settings that it keeps
// from one job to the next.
#pragma once

#include "rxapi11/general/stream.h"
#include "rxapi11/printer/kvx/definition.h"

struct kvx_settings {
    kvx_selection selection;
    std::string output;
    std::string model;
};

class kvx_files {
public:
    static constexpr size_t longest_output_name = 1024;

    // `root` stands in front of every name that is tried.
    kvx_files(Core& core, std::string root, std::vector<std::string> folders)
        : core(core), root(std::move(root)), folders(std::move(folders)) {}

    std::vector<uint8_t> load(const std::string& name) const;

    // Printing does not depend on them: without a file, or a place for one, there are none.
    kvx_settings load_settings() const;
    void save_settings(const kvx_settings& settings) const;

    Core& core;

private:
    std::unique_ptr<stream> find(const std::string& name, const char* mode) const;

    std::string root;
    std::vector<std::string> folders;
};
