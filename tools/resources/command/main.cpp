// compile_resources OUTPUT [--depfile FILE] SOURCE...
// compile_resources --headers FOLDER SOURCE...    writes the names of each NAME.txt into NAME.h
#include <cstdio>
#include <string>
#include <vector>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "tools/resources/compiler.h"

using namespace platform;

namespace {

void Check(const std::error_code& error, const std::string& path) {
    if (error)
        throw resources::SourceError(DisplayPath(path) + ": " + error.message());
}

// What a build tool reads to know when the container is out of date.
std::string Dependencies(const std::string& output, const std::vector<std::string>& files) {
    std::string text = DisplayPath(output) + ":";
    for (const std::string& file : files) {
        text += " \\\n ";
        for (char c : DisplayPath(file))
            text += c == ' ' || c == '#' ? std::string("\\") + c : std::string(1, c);
    }
    return text + "\n";
}

// A header that would stay the same is left alone, so that nothing is compiled again.
void WriteHeaders(const std::string& folder, const std::vector<std::string>& paths) {
    resources::Compiler compiler;
    std::error_code error;
    CreateDirectories(folder, error);
    Check(error, folder);
    for (const std::string& path : paths) {
        const std::string contents = ReadFile(path, error).value_or("");
        Check(error, path);
        const std::string names = compiler.ReadNames({DisplayPath(path), contents});
        std::string_view name = PathStripPath(path);
        name.remove_suffix(PathFindExtension(name).size());
        const std::string header = PathCombine(folder, std::string(name) + ".h");
        if (ReadFile(header, error) != names) {
            WriteFile(header, names, error);
            Check(error, header);
        }
    }
}

void Run(const std::string& output, const std::string& depfile,
         const std::vector<std::string>& paths) {
    resources::Compiler compiler;
    std::vector<resources::Source> sources;
    std::error_code error;
    for (const std::string& path : paths) {
        std::string contents = ReadFile(path, error).value_or("");
        Check(error, path);
        sources.emplace_back(DisplayPath(path), contents);
        compiler.ReadNames(sources.back());
    }
    for (size_t i = 0; i < paths.size(); ++i)
        compiler.Compile(sources[i], PathRemoveFileSpec(paths[i]));
    WriteFile(output, compiler.Contents(), error);
    Check(error, output);
    if (!depfile.empty()) {
        // Ninja would build a container without any dependency again each time.
        auto files = compiler.files();
        files.insert(files.end(), paths.begin(), paths.end());
        WriteFile(depfile, Dependencies(output, files), error);
        Check(error, depfile);
    }
}

} // namespace

int main(int count, char** arguments) {
    std::string depfile;
    bool headers = false;
    std::vector<std::string> paths;
    for (int i = 1; i < count; ++i) {
        std::string argument = arguments[i];
        if (argument == "--depfile" && i + 1 < count)
            depfile = ProgramPath(arguments[++i]);
        else if (argument == "--headers")
            headers = true;
        else
            paths.push_back(ProgramPath(argument));
    }
    if (paths.size() < 2) {
        std::fputs("Usage: compile_resources OUTPUT [--depfile FILE] SOURCE...\n", stderr);
        return 2;
    }
    std::string output = paths.front();
    paths.erase(paths.begin());
    try {
        headers ? WriteHeaders(output, paths) : Run(output, depfile, paths);
    } catch (const resources::SourceError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
