#include "platform/installer/changes.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"
#include "platform/installer/database.h"
#include "platform/installer/tree.h"

namespace platform::installer {
namespace {

void CheckWritten(const std::string& path, const std::error_code& error) {
    if (error)
        throw Failure("Could not write " + DisplayPath(path) + ". " + DescribeWriteReason(error));
}

constexpr const char* scratch_name = ".setup";

} // namespace

std::vector<std::string> Changes::TakeBack() {
    RemoveTree(scratch_folder_);
    for (auto step = taking_back_.rbegin(); step != taking_back_.rend(); ++step)
        (*step)();
    taking_back_.clear();
    return old_files_.BringBack();
}

void Changes::Keep(const std::string& folder) {
    RemoveTree(scratch_folder_);
    std::error_code error;
    FlushDisk(folder, error);
    CheckWritten(folder, error);
    old_files_.Drop(folder);
    taking_back_.clear();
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
    std::error_code ignored;
    for (const FolderEntry& entry : ListFolder(within, std::string(scratch_name) + "*", ignored))
        if (LeftoverName(entry.name) == scratch_name)
            RemoveTree(PathAppend(within, entry.name));
    scratch_folder_ = PathAppend(within, scratch_name + ending_.text());
    MakeFolder(scratch_folder_);
    std::erase(made_folders_, scratch_folder_);
    return scratch_folder_;
}

void Changes::Remove(const std::string& path) {
    if (!PathFileExists(path) || PathIsDirectory(path))
        return;
    std::error_code error;
    old_files_.Take(path, error);
    CheckWritten(path, error);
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

void Changes::Rewrite(const std::string& path, std::string_view contents) {
    std::error_code error;
    const std::optional<std::string> before = ReadFile(path, error);
    WriteFile(path, contents, error);
    CheckWritten(path, error);
    taking_back_.push_back(
        [=]() mutable { before ? WriteFile(path, *before, error) : DeleteFile(path, error); });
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
