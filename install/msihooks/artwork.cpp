#include <sstream>

#include "install/msihooks/helpers.h"
#include "install/msihooks/texts.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/installer/tree.h"

using namespace platform;

namespace {

std::optional<std::string> LoadOwnText(unsigned id) {
    const std::string library = GetModuleFileName(reinterpret_cast<const void*>(&LoadOwnText));
    std::error_code error;
    const auto texts = Resources::Load(library.substr(0, library.rfind('.')) + ".res", error);
    const auto text = texts ? texts->FindString(id) : std::nullopt;
    return text ? std::optional<std::string>(*text) : std::nullopt;
}

void AppendUninstallLog(std::string_view text) {
    std::error_code error;
    if (File log("C:\\uninstdllmsg.txt", Open::writing | Open::create | Open::appending, error);
        log)
        log.Write(text.data(), text.size(), error);
}

bool UnregisterAlbumProgram(const std::string& folder) {
    const std::optional<std::string> program = LoadOwnText(IDS_APP_EXE_NAME);
    if (!program) {
        AppendUninstallLog("couldn't load IDS_APP_EXE_NAME\n");
        return false;
    }
    RunAndWait(folder + "\\" + *program, LoadOwnText(IDS_APP_UNREGISTER).value_or(""));
    return true;
}

} // namespace

unsigned CA_DeleteArtwork(MSIHANDLE installation) {
    const std::string program_folder =
        CutAtLastBackslash(GetInstallerProperty(installation, "ProgramDir"));
    if (program_folder.empty())
        return ERROR_SUCCESS;
    UnregisterAlbumProgram(program_folder);
    const std::string root = CutAtLastBackslash(program_folder);
    installer::DeleteFileWithin(root, "license.rtf");
    const std::optional<std::string> art = LoadOwnText(IDS_APP_ART_DIR);
    if (!art) {
        AppendUninstallLog("couldn't load IDS_APP_ART_DIR\n");
        return ERROR_INSTALL_FAILURE;
    }
    // What the person has put there himself is in no list.
    std::istringstream installed(GetInstallerProperty(installation, "InstalledFiles"));
    for (std::string name; std::getline(installed, name);)
        if (StartsWithNoCase(name, *art + "\\"))
            installer::DeleteFileWithin(root, name);
    installer::RemoveEmptyFolders(root + "\\" + *art);
    std::error_code ignored;
    if (RemoveDirectory(root, ignored))
        RemoveDirectory(CutAtLastBackslash(root), ignored);
    return ERROR_SUCCESS;
}

unsigned CA_DeleteListedFiles(MSIHANDLE installation) {
    constexpr size_t longest_word = 1023;
    const std::string medium = GetInstallerProperty(installation, "SourceDir");
    const std::string root = GetInstallerProperty(installation, "DIR_ALBUMIST");
    if (medium.empty() || root.empty())
        return ERROR_SUCCESS;
    std::istringstream list(ReadTextFile(medium + "art_upgraded.txt"));
    for (std::string name; list >> name;)
        if (name.size() <= longest_word)
            installer::DeleteFileWithin(root + "Art", name);
    return ERROR_SUCCESS;
}

unsigned CA_CopyArtworkFromOtherInstall(MSIHANDLE installation) {
    const std::string other = GetInstallerProperty(installation, "PREVINSTALLDIR_OTHERINSTALL");
    const std::string root = GetInstallerProperty(installation, "DIR_ALBUMIST");
    if (!other.empty() && !root.empty())
        installer::CopyTree(PathAppend(ProgramPath(other), "art"), root + "Art");
    return ERROR_SUCCESS;
}
