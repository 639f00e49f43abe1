#include "platform/print/testing/test_printers.h"

#include <cstdlib>
#include <filesystem>

#include "platform/base/file.h"
#include "platform/print/printer_watch.h"
#include "platform/testing/source_path.h"

namespace platform {

TestPrinters::TestPrinters() {
    PrinterWatch::Forget();
    std::filesystem::create_directory(folder_.system() + "/printed");
    for (const auto& entry :
         std::filesystem::directory_iterator(SourcePath("platform/print/testing")))
        if (entry.path().extension() == ".printer")
            std::filesystem::copy(entry.path(), folder_.system());
    SetVariable("ALBUMIST_PRINTERS", folder_.system());
    SetVariable("CUPS_SERVER", folder_.system() + "/no-service");
}

TestPrinters::~TestPrinters() {
    PrinterWatch::Forget();
    for (const auto& [name, value] : earlier_variables_)
        value ? setenv(name, value->c_str(), 1) : unsetenv(name);
}

void TestPrinters::SetVariable(const char* name, const std::string& value) {
    const char* earlier = getenv(name);
    earlier_variables_.emplace_back(name,
                                    earlier ? std::optional<std::string>(earlier) : std::nullopt);
    setenv(name, value.c_str(), 1);
}

std::string TestPrinters::PathOf(std::string_view name) const {
    return folder_.path() + std::string(name) + ".printer";
}

void TestPrinters::Describe(std::string_view name, std::string_view description) {
    std::error_code error;
    if (!WriteFile(PathOf(name), "folder = printed\n" + std::string(description) + "\n", error))
        throw std::system_error(error);
}

std::string TestPrinters::Text(std::string_view name) const {
    std::error_code error;
    return ReadFile(PathOf(name), error).value();
}

void TestPrinters::Amend(std::string_view name, std::string_view lines) {
    Describe(name, Text(name) + std::string(lines));
}

void TestPrinters::Remove(std::string_view name) {
    std::filesystem::remove(SystemPath(PathOf(name)));
}

std::vector<std::string> TestPrinters::Printed() const {
    const std::string folder = folder_.path() + "printed";
    std::vector<std::string> files;
    std::error_code error;
    for (const FolderEntry& entry : ListFolder(folder, "*.*", error))
        files.push_back(PathAppend(folder, entry.name));
    return files;
}

} // namespace platform
