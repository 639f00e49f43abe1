#include "platform/base/module.h"

#include <dlfcn.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace platform {
namespace {

std::string ProgramFile() {
    std::string path(4096, '\0');
    ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
    path.resize(length > 0 ? static_cast<size_t>(length) : 0);
    return ProgramPath(path);
}

std::string WithoutExtension(std::string_view path) {
    return std::string(path.substr(0, path.size() - PathFindExtension(path).size()));
}

// The resources of a module that holds code lie beside it.
std::unique_ptr<Resources> ResourcesBeside(const std::string& code_path) {
    std::error_code error;
    return Resources::Load(WithoutExtension(code_path) + ".res", error);
}

} // namespace

std::string GetModuleFileName(const void* address) {
    static const std::string program = ProgramFile();
    Dl_info info;
    if (!address || dladdr(address, &info) == 0 || !info.dli_fname)
        return program;
    // The program itself is known to the loader only by the words it was started with.
    std::string path = GetFullPathName(ProgramPath(info.dli_fname));
    return EqualNoCase(PathStripPath(path), PathStripPath(program)) ? program : path;
}

std::string GetProgramFolder() {
    static const std::string folder = [] {
        // The composition library's texts lie in every program folder.
        const char* sign = "rendrix.msg";
        const std::string own = std::string(PathRemoveFileSpec(GetModuleFileName())) + "\\";
        const std::string beside = GetFullPathName(own + "..\\bin") + "\\";
        return !PathFileExists(own + sign) && PathFileExists(beside + sign) ? beside : own;
    }();
    return folder;
}

std::string FindModule(std::string_view path) {
    std::string folder =
        PathIsFileSpec(path) ? GetProgramFolder() : std::string(PathRemoveFileSpec(path)) + "\\";
    std::string name(PathStripPath(path));
    std::string_view extension = PathFindExtension(name);
    if (!EqualNoCase(extension, ".dll") && !EqualNoCase(extension, ".so") &&
        !EqualNoCase(extension, ".res"))
        return {};
    name = WithoutExtension(name);
    const std::string places[] = {folder + name + ".so", folder + "lib" + name + ".so",
                                  folder + name + ".res"};
    for (const std::string& place : places)
        if (PathFileExists(place))
            return GetFullPathName(place);
    return {};
}

std::unique_ptr<Module> Module::Load(std::string_view path, std::error_code& error) {
    std::unique_ptr<Module> module(new Module);
    module->path_ = FindModule(path);
    if (module->path_.empty()) {
        error = std::make_error_code(std::errc::no_such_file_or_directory);
        return nullptr;
    }
    if (EqualNoCase(PathFindExtension(module->path_), ".res")) {
        module->resources_ = Resources::Load(module->path_, error);
        return module->resources_ ? std::move(module) : nullptr;
    }
    error.clear();
    module->code_ = dlopen(SystemPath(module->path_).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!module->code_) {
        error = std::make_error_code(std::errc::executable_format_error);
        return nullptr;
    }
    module->resources_ = ResourcesBeside(module->path_);
    return module;
}

Module& Module::Program() {
    static const std::unique_ptr<Module> program = [] {
        std::unique_ptr<Module> module(new Module);
        module->path_ = GetModuleFileName();
        module->code_ = dlopen(nullptr, RTLD_NOW);
        module->resources_ = ResourcesBeside(module->path_);
        return module;
    }();
    return *program;
}

Module::~Module() {
    if (code_)
        dlclose(code_);
}

void* Module::Symbol(const char* name) const {
    return code_ ? dlsym(code_, name) : nullptr;
}

} // namespace platform
