// Files and folders by name, and further script files.
#include "ici/library.h"

#include <algorithm>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace ici {

namespace {

std::string path(Call& call, size_t index) {
    return system_path(call, std::string(call[index].text()));
}

// One name of a folder as scripts see it in paths.
std::string script_name(const Call& call, const std::string& name) {
    const auto& convert = call.ici.options().script_path;
    if (!convert)
        return name;
    const std::string path = convert("/" + name);
    return path.substr(path.find_last_of("\\/") + 1);
}

// dir([folder [, pattern [, kinds]]]): the names in a folder, sorted; kinds is "f" for files, "d"
// for folders or both.
Value list(Call& call) {
    constexpr const char* letters[] = {"", "s", "so", "sos"};
    if (call.count() > 3)
        call.bad_count(3);
    call.take(letters[call.count()]);
    std::string_view kinds = call.count() > 2 ? call[2].text() : "f";
    const RegexpObject* pattern = nullptr;
    if (call.count() > 1 && call[1].is(Kind::Regexp))
        pattern = as<RegexpObject>(call[1]);
    else if (call.count() > 1 && call[1].is(Kind::String))
        pattern = as<RegexpObject>(call.ici.make_regexp(call[1].text()));
    else if (call.count() > 1 && !call[1].is_null())
        call.bad_argument(1);
    std::error_code error;
    std::filesystem::directory_iterator entries(call.count() ? path(call, 0) : ".", error);
    if (error)
        throw Error("could not list \"" + std::string(call.count() ? call[0].text() : ".") + "\"");
    std::vector<std::string> names;
    for (auto end = std::filesystem::directory_iterator(); entries != end;
         entries.increment(error)) {
        std::string name = script_name(call, entries->path().filename().string());
        std::error_code unknown;
        char kind = entries->is_directory(unknown) ? 'd' : 'f';
        Match found;
        if (kinds.find(kind) != kinds.npos && (!pattern || match(pattern, name, 0, found)))
            names.push_back(std::move(name));
        if (error)
            break;
    }
    std::sort(names.begin(), names.end());
    ArrayObject* result = call.ici.core().heap.array(names.size());
    for (const std::string& name : names)
        call.ici.core().heap.append(result, value_of(call.ici.core().heap.string(name)));
    return value_of(result);
}

Value current_folder(Call& call) {
    call.take("");
    std::error_code error;
    std::string folder = std::filesystem::current_path(error).string();
    const auto& convert = call.ici.options().script_path;
    return call.ici.make_string(convert ? convert(folder) : folder);
}

Value status(Call& call) {
    call.take("s");
    struct stat found;
    if (::stat(path(call, 0).c_str(), &found) != 0)
        return {};
    Value result = call.ici.make_struct();
    call.ici.define(result, "mtime", int32_t(found.st_mtime));
    call.ici.define(result, "size", int32_t(std::min<off_t>(found.st_size, INT32_MAX)));
    if (S_ISDIR(found.st_mode))
        call.ici.define(result, "is_dir", 1);
    return result;
}

// access(path [, mode]): 4 to read (the default), 2 to write, 1 to run, 0 to be there.
Value accessible(Call& call) {
    int32_t mode = 4;
    std::string_view name;
    if (call.count() < 2)
        call.take("s", name);
    else
        call.take("si", name, mode);
    return ::access(path(call, 0).c_str(), mode & 7) == 0 ? 1 : 0;
}

Value remove_file(Call& call) {
    call.take("s");
    if (::unlink(path(call, 0).c_str()) != 0)
        throw Error("could not remove \"" + std::string(call[0].text()) + "\"");
    return {};
}

// Runs a script file in a scope of its own below the one that modules share, and gives that scope.
Value load(Call& call) {
    call.take("s");
    Value file = call.ici.call("fopen", {call[0]});
    Value scope = call.ici.new_scope(call.ici.super(call.ici.default_scope()));
    call.ici.run(file, scope);
    file.file().close();
    return scope;
}

constexpr Native table[] = {
    {"dir", list},          {"getcwd", current_folder}, {"stat", status},
    {"access", accessible}, {"remove", remove_file},    {"load", load},
};

} // namespace

constinit const std::span<const Native> folder_functions = table;

} // namespace ici
