// What is installed, and the standard actions that put it there and take it away.
//
// The registry says where a product lies. A list in that folder says which files are the package's,
// and which folders were made for it; everything else there is the person's own. Nothing is
// installed where a person's file would have to give way.
#pragma once

#include "platform/installer/changes.h"
#include "platform/installer/session.h"

namespace platform::installer {

class Product {
public:
    explicit Product(Session& session) : session_(session) {}

    void Find(); // Sets "Installed", and the folder unless another one is asked for.

    void InstallFiles(); // Refuses before anything is changed.
    void WriteRegistryValues();
    void CreateShortcuts();
    void Register(); // The last step: from here on nothing is taken back.

    void Remove();

    // Of all that was not finished. Answers where those old files lie that could not be put back.
    std::vector<std::string> TakeBack() { return changes_.TakeBack(); }

private:
    struct Contents {
        std::vector<std::string> files;     // From the installation's folder on.
        std::vector<std::string> shortcuts; // Whole paths, as the next.
        std::vector<std::string> folders;
    };

    struct PackedFile {
        std::string key; // Its name in the cabinet.
        std::string name;
        uint64_t size;
        bool is_program;
    };

    std::string root() const { return session_.Get("INSTALLDIR"); }
    std::string key() const;
    std::map<std::string, std::string> ChosenComponents() const; // With their folders.
    std::vector<PackedFile> ListPackedFiles() const;
    std::string ShortcutPath(const std::string& name, const std::string& folder) const;

    // Also when the registry no longer names it. Then one of its files must be among the `expected`
    // ones, or the list there could be a person's own.
    bool FindInstallationIn(const std::string& folder,
                            const std::vector<std::string>& expected = {});
    void RefuseToReplaceOthers() const;
    void Unpack(const std::vector<PackedFile>& files);
    void RemoveOldFiles();
    void DeleteOldLists(bool also_here) const;
    void RemoveOldFolders();
    std::string ListContents(bool with_old_files) const;

    Session& session_;
    Changes changes_;
    std::map<std::string, Contents> old_; // By the folder of the installation.
    Contents new_;
};

} // namespace platform::installer
