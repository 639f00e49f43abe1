// Modules are the parts of the program in files of their own. A text that names `NAME.dll` means
// `NAME.so` when the module holds code and `NAME.res` when it holds resources; `FindModule` knows
// that, and nothing else does.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <system_error>

#include "platform/base/resource.h"

namespace platform {

// The path of the running program, or of the module that holds the code or data at an address.
std::string GetModuleFileName(const void* address = nullptr);

// The folder of the programs with their modules and data files, with a backslash at its end. Tests,
// benchmarks and generators lie in folders beside it, and get it too.
std::string GetProgramFolder();

// The file of a module such as `C:\program\lumafix.dll`; a bare name is looked for in the program's
// folder. Empty when there is none.
std::string FindModule(std::string_view path);

// A module in use. Its code stays loaded and its resources stay valid as long as it lives.
class Module {
public:
    static std::unique_ptr<Module> Load(std::string_view path, std::error_code& error);
    // The program itself with the resources that lie beside it as `PROGRAM.res`.
    static Module& Program();
    ~Module();

    const std::string& path() const { return path_; }
    // None when the module carries no resources.
    const Resources* resources() const { return resources_.get(); }
    // The address of an exported function; null when there is none of this name.
    void* Symbol(const char* name) const;

private:
    Module() = default;
    std::string path_;
    void* code_ = nullptr;
    std::unique_ptr<Resources> resources_;
};

} // namespace platform
