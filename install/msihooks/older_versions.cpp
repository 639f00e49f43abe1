#include "install/msihooks/helpers.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/installer/tree.h"

using namespace platform;

namespace {

const std::string uninstall_key =
    local_machine + "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Albumist";
constexpr const char* log_path = "Uninstall Log Path";

void DeleteRegistryTree(const std::string& key) {
    std::error_code ignored;
    UserRegistry().RemoveTree(key, ignored);
}

void UninstallPrintComponent(MSIHANDLE installation) {
    const std::string log_folder =
        ReadRegistryText(local_machine + "Software\\Halvex\\Rendrix Print Component\\Installation",
                         log_path)
            .value_or("");
    if (log_folder.empty())
        return;
    if (const std::string system = GetInstallerProperty(installation, "WindowsFolder");
        !system.empty())
        RunAndWait(PathAppend(system, "IsUninst.exe"),
                   "-y -a -f\"" + log_folder + "\\Uninst.isu\"");
    RemoveFolderTree(log_folder + "\\..\\", "RxPrintCom");
}

} // namespace

unsigned CA_UnInstall_1_0(MSIHANDLE installation) {
    const std::string folder = ProgramPath(GetInstallerProperty(installation, "PREVINSTALLDIR10"));
    if (folder.empty() || PathIsRelative(folder))
        return ERROR_SUCCESS;
    RemoveFolderTree(folder, "Program");
    installer::DeleteFileWithin(folder, "Readme.txt");
    DeleteRegistryTree(local_machine + "Software\\Halvex\\Albumist");
    UninstallPrintComponent(installation);
    RemoveFolderTree(GetInstallerProperty(installation, "ProgramMenuFolder"), "Halvex Albumist");
    DeleteRegistryTree(uninstall_key);
    return ERROR_SUCCESS;
}

unsigned CA_CheckPreviousLogFilePath(MSIHANDLE) {
    for (const char* company : {"Orvane", "Halvex"}) {
        const std::string key = local_machine + "Software\\" + company + "\\Albumist\\Installation";
        if (UserRegistry().ValueNames(key).empty())
            continue;
        std::error_code ignored;
        if (const auto path = ReadRegistryText(key, log_path); path && !path->starts_with('"'))
            UserRegistry().Write(key, log_path, GetFullPathName(*path), ignored);
        break;
    }
    return ERROR_SUCCESS;
}

unsigned CA_SetUnInstExePath(MSIHANDLE installation) {
    constexpr std::string_view ending = ".exe ";
    const std::string command = ReadRegistryText(uninstall_key, "UninstallString").value_or("");
    const size_t at = command.find(ending);
    const std::string program =
        at == command.npos ? "ISUnInst.exe" : command.substr(0, at + ending.size() - 1);
    MsiSetPropertyA(installation, "AB_UnInst", program.c_str());
    return ERROR_SUCCESS;
}
