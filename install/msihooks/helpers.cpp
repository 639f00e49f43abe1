#include "install/msihooks/helpers.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/text.h"
#include "platform/installer/tree.h"

using namespace platform;

std::string GetInstallerProperty(MSIHANDLE installation, const char* name) {
    uint32_t count = 0;
    if (MsiGetPropertyA(installation, name, nullptr, &count) != ERROR_MORE_DATA)
        return {};
    std::string value(count++, '\0');
    return MsiGetPropertyA(installation, name, value.data(), &count) == ERROR_SUCCESS ? value : "";
}

std::string CutAtLastBackslash(const std::string& text) {
    return text.substr(0, text.rfind('\\'));
}

bool FileExists(const std::string& path) {
    std::error_code error;
    return !PathIsDirectory(path) && File(path, Open::reading, error);
}

std::string ReadTextFile(const std::string& path) {
    std::error_code error;
    std::string text;
    for (const char c : ReadFile(path, error).value_or("")) {
        if (c == '\n' && text.ends_with('\r'))
            text.pop_back();
        text += c;
    }
    return text;
}

void RunAndWait(const std::string& program, const std::string& argument) {
    const size_t ending = EndsWithNoCase(program, ".exe") ? 4 : 0;
    std::error_code error;
    const Process process =
        Process::Start({SystemPath(program.substr(0, program.size() - ending)), argument}, error);
    while (process && !process.WaitWithin(std::chrono::seconds(1))) {
    }
}

void RemoveFolderTree(const std::string& working_folder, const std::string& target) {
    if (!working_folder.empty() && !PathIsRelative(working_folder))
        installer::RemoveTree(PathAppend(working_folder, target));
}
