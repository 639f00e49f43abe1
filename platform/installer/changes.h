// Everything that an installation changes goes through here, and is taken back unless it is kept:
// after a failure, what was there before is as it was.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/registry.h"
#include "platform/base/set_aside.h"

namespace platform::installer {

class Changes {
public:
    Changes() = default;
    Changes(const Changes&) = delete;
    ~Changes() { TakeBack(); }

    // Each throws a Failure when it cannot be done.
    void MakeFolder(const std::string& path);
    // It goes in any case. One that a killed setup has left goes first.
    std::string MakeScratchFolder(const std::string& within);
    void MoveIn(const std::string& from, const std::string& to);
    void Write(const std::string& path, std::string_view contents);
    void Remove(const std::string& path);
    // For a text that must hold at any time, so that the old one does not stand aside meanwhile.
    void Rewrite(const std::string& path, std::string_view contents);
    void SetValue(const std::string& key, const std::string& name, const RegistryValue& value);

    const std::vector<std::string>& made_folders() const { return made_folders_; }
    // What a kill leaves of it is settled by `SettleLeftovers` for this folder.
    void Keep(const std::string& folder);
    // Answers where those old files lie that could not be put back.
    std::vector<std::string> TakeBack();

private:
    std::vector<std::function<void()>> taking_back_;
    std::vector<std::string> made_folders_;
    const OwnEnding ending_; // Of the scratch folder.
    std::string scratch_folder_;
    SetAside old_files_;
};

} // namespace platform::installer
