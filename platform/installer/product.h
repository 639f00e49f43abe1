// What is installed, and the standard actions that put it there and take it away.
//
// The registry says where a product lies. A list in that folder says which files are the package's,
// and which folders were made for it; everything else there is the person's own.
#pragma once

#include "platform/installer/changes.h"
#include "platform/installer/session.h"

namespace platform::installer {

class Product {
public:
    explicit Product(Session& session) : session_(session) {}

    void Find(); // Sets "Installed", and the folder unless another one is asked for.

    void InstallFiles();
    void WriteRegistryValues();
    void CreateShortcuts();
    void Register(); // The last step: from here on nothing is taken back.

    void Remove();

private:
    struct Contents {
        std::vector<std::string> files;     // From the installation's folder on.
        std::vector<std::string> shortcuts; // Whole paths, as the next.
        std::vector<std::string> folders;
    };

    std::string root() const { return session_.Get("INSTALLDIR"); }
    std::string key() const;
    std::map<std::string, std::string> ChosenComponents() const; // With their folders.
    void RemoveOldFiles();

    Session& session_;
    Changes changes_;
    std::string old_root_;
    Contents old_, new_;
};

} // namespace platform::installer
