#include "platform/installer/changes.h"

#include <ranges>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/installer/database.h"
#include "platform/installer/tree.h"

namespace platform::installer {
namespace {

void CheckWritten(const std::string& path, const std::error_code& error) {
    if (error)
        throw Failure("Could not write " + DisplayPath(path) + ". " + error.message() + ".");
}

std::string OwnEnding() {
    return ".setup-" + std::to_string(getpid());
}

} // namespace

Changes::~Changes() {
    Finish(taking_back_);
}

void Changes::Keep() {
    Finish(tidying_up_);
}

void Changes::Finish(std::vector<std::function<void()>>& steps) {
    for (const auto& step : std::views::reverse(steps))
        step();
    taking_back_.clear();
    tidying_up_.clear();
}

void Changes::MakeFolder(const std::string& path) {
    const std::string folder = GetFullPathName(path);
    if (PathIsDirectory(folder))
        return;
    if (!PathIsRoot(folder))
        MakeFolder(std::string(PathRemoveFileSpec(folder)));
    std::error_code error;
    CreateDirectory(folder, error);
    CheckWritten(folder, error);
    made_folders_.push_back(folder);
    taking_back_.push_back([folder] {
        std::error_code ignored;
        RemoveDirectory(folder, ignored);
    });
}

std::string Changes::MakeScratchFolder(const std::string& within) {
    const std::string folder = PathAppend(within, OwnEnding());
    MakeFolder(folder);
    std::erase(made_folders_, folder);
    for (auto* steps : {&taking_back_, &tidying_up_})
        steps->push_back([folder] { RemoveTree(folder); });
    return folder;
}

// The old file stands aside until the end.
void Changes::Remove(const std::string& path) {
    if (!PathFileExists(path) || PathIsDirectory(path))
        return;
    const std::string aside = path + OwnEnding();
    std::error_code error;
    MoveFile(path, aside, error);
    CheckWritten(path, error);
    taking_back_.push_back([=]() mutable { MoveFile(aside, path, error); });
    tidying_up_.push_back([=]() mutable { DeleteFile(aside, error); });
}

void Changes::MoveIn(const std::string& from, const std::string& to) {
    MakeFolder(std::string(PathRemoveFileSpec(to)));
    Remove(to);
    std::error_code error;
    MoveFile(from, to, error);
    CheckWritten(to, error);
    taking_back_.push_back([=]() mutable { DeleteFile(to, error); });
}

void Changes::Write(const std::string& path, std::string_view contents) {
    MakeFolder(std::string(PathRemoveFileSpec(path)));
    Remove(path);
    std::error_code error;
    WriteFile(path, contents, error);
    CheckWritten(path, error);
    taking_back_.push_back([=]() mutable { DeleteFile(path, error); });
}

void Changes::SetValue(const std::string& key, const std::string& name,
                       const RegistryValue& value) {
    const std::optional<RegistryValue> before = UserRegistry().Read(key, name);
    std::error_code error;
    UserRegistry().Write(key, name, value, error);
    CheckWritten("the settings", error);
    taking_back_.push_back([=]() mutable {
        before ? UserRegistry().Write(key, name, *before, error)
               : UserRegistry().RemoveValue(key, name, error);
    });
}

} // namespace platform::installer
