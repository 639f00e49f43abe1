// One run of the installer: a package and the properties that steer it.
//
// Folders are properties too; their values end with a backslash. The engine itself sets
// "SourceDir", "LocalProgramsFolder", "ProgramMenuFolder", and for a product that is there already
// "Installed" and "InstalledFiles", which has a line for each file, from the installation's folder
// on.
#pragma once

#include <atomic>
#include <map>

#include "platform/installer/database.h"
#include "platform/installer/msi.h"

namespace platform::installer {

using Properties = std::map<std::string, std::string, std::less<>>;

// Throws when the text is not of the form that MsiInstallProductA describes.
Properties ReadPropertyText(std::string_view text);

struct Session {
    // Applies the transform that the property TRANSFORMS names.
    Session(const std::string& package, const Properties& given, bool with_dialogs);

    std::string Get(std::string_view name) const;
    void Set(const std::string& name, const std::string& value);
    // A text with each "[NAME]" replaced. For people, folders have the system's form.
    std::string Format(std::string_view text, bool for_people = false) const;
    // Terms joined by AND and OR: `NAME`, `NOT NAME`, `NAME="text"`. An empty condition holds.
    bool Holds(std::string_view condition) const;
    // Gives each folder of the Directory table that has no value yet its place below its parent.
    void ResolveFolders();

    Database database;
    Properties properties;
    const bool has_dialogs;
    std::atomic<bool> cancelled = false;
};

// Runs the package's two sequences, and tells the person what went wrong.
MsiResult RunInstallation(Session& session);
void ReportFailure(const std::string& text, bool with_dialogs, const char* caption = "Setup");

// Lends the session to a custom action for as long as it lives.
class SessionHandle {
public:
    explicit SessionHandle(Session& session);
    SessionHandle(const SessionHandle&) = delete;
    ~SessionHandle() { MsiCloseHandle(handle_); }
    operator MSIHANDLE() const { return handle_; }

private:
    MSIHANDLE handle_;
};

} // namespace platform::installer
