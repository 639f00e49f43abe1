#include "rxapi11/general/file_system.h"

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "rxapi11/general/client.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <dlfcn.h>
#include <filesystem>

static const std::array main_chain = {memory_files,    local_files,       install_dir_files,
                                      font_name_files, access_hook_files, windows_files,
                                      runtime_files};
static const std::array library_data_chain = {install_dir_files, font_name_files, temp_dir_files,
                                              windows_files, runtime_files};

static bool read_only(std::string_view mode) {
    return mode == "r" || mode == "rb";
}

static std::unique_ptr<stream> open_installed(Core& core, file_chain next, std::string_view name,
                                              std::string_view mode) {
    constexpr std::string_view prefix = "[rxn]";
    if (!name.starts_with(prefix))
        return open_next(core, next, name, mode);
    if (!read_only(mode) || w32_module_directory().empty())
        return nullptr;
    name.remove_prefix(prefix.size());
    return open_next(core, next, w32_module_directory() + "\\" + std::string(name), mode);
}

static std::atomic<FontFileFinder> font_file_finder = nullptr;

void set_font_file_finder(FontFileFinder finder) {
    font_file_finder = finder;
}

static std::unique_ptr<stream> open_font(Core& core, file_chain next, std::string_view name,
                                         std::string_view mode) {
    FontFileFinder finder = font_file_finder;
    if (!finder || !(name.starts_with("[font]") || name.starts_with("[eudc]")))
        return open_next(core, next, name, mode);
    std::string file = finder(name);
    if (file.empty()) {
        error_issue(core, 601019, name);
        return nullptr;
    }
    return open_next(core, next, file, mode);
}

static std::unique_ptr<stream> open_in_temporary(Core& core, file_chain next, std::string_view name,
                                                 std::string_view mode) {
    constexpr std::string_view prefix = "[tmp]";
    if (!name.starts_with(prefix))
        return open_next(core, next, name, mode);
    std::string folder = temporary_directory();
    if (folder.empty())
        return nullptr;
    return open_next(core, next, folder + "\\" + std::string(name.substr(prefix.size())), mode);
}

static std::unique_ptr<stream> open_through_hook(Core& core, file_chain next, std::string_view name,
                                                 std::string_view mode) {
    FileAccessHook hook = core.state<ClientSettings>().file_access;
    if (!hook)
        return open_next(core, next, name, mode);
    char buffer[260] = {};
    const std::string asked(name); // which may also be the answer
    const char* renamed = hook(asked.c_str(), std::string(mode).c_str(), buffer);
    return renamed ? open_next(core, next, renamed, mode) : nullptr;
}

constinit const file_system install_dir_files = {open_installed};
constinit const file_system font_name_files = {open_font};
constinit const file_system temp_dir_files = {open_in_temporary};
constinit const file_system access_hook_files = {open_through_hook};

std::unique_ptr<stream> stream_open(Core& core, std::string_view name, std::string_view mode) {
    return open_next(core, main_chain, name, mode);
}

std::unique_ptr<stream> stream_open_data(Core& core, std::string_view name, std::string_view mode) {
    return open_next(core, library_data_chain, name, mode);
}

// The data stands beside librxapi11.so. In a program that has the library built in, as the tests
// have, it stands in the program folder.
const std::string& w32_module_directory() {
    static const std::string folder = [] {
        Dl_info module;
        std::error_code error;
        if (!dladdr(reinterpret_cast<void*>(&w32_module_directory), &module) || !module.dli_fname)
            return std::string();
        std::filesystem::path file = module.dli_fname;
        if (!file.filename().string().starts_with("librxapi11"))
            file = platform::SystemPath(platform::GetProgramFolder() + "librxapi11.so");
        file = std::filesystem::absolute(file, error).lexically_normal();
        return platform::ProgramPath(file.parent_path().string());
    }();
    return folder;
}

std::string temporary_directory() {
    std::string folder = platform::GetTempPath();
    if (folder.ends_with('\\'))
        folder.pop_back();
    return folder;
}

std::string w32_native_path(std::string_view path) {
    std::string native;
    if (path.starts_with("//"))
        path.remove_prefix(2);
    else if (path.starts_with('/'))
        native = "\\";
    native += path;
    std::ranges::replace(native, '/', '\\');
    return native;
}
