// Files and folders by path, in the program's form of a path (platform/base/path.h).
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <vector>

// A new empty file for passing data on. Throws "GetTempPath failure" or "GetTempFileName failure".
std::string UT_GetTempFileName(std::string_view prefix);

std::string_view UT_PathFileName(std::string_view path); // What stands behind the last backslash.
std::string UT_GetPersonalFolder();                      // "C:\" when the user has none.

// These answer whether the question could be asked at all; `result` is 0 when the answer is yes.
bool UT_PathAccess(std::string_view path, int mode, int& result); // 0 there, 2 write, 4 read
bool UT_PathExists(std::string_view path, struct stat& status, int& result);
// The same for questions that album scripts answer.
bool UT_IsUNCPath(std::string_view path, bool& answer);
bool UT_IsDriveLetterPath(std::string_view path, bool& answer);

// The files of a folder whose names match a regular expression.
void UT_FindFiles(std::string_view folder, std::string_view pattern,
                  std::vector<std::string>& files, bool recursive);
void UT_DeleteFiles(std::string_view folder, std::string_view pattern, bool recursive);

// Lists the files in a folder, and in the ordinary folders below it when `recursive`. Links to
// folders are not followed.
class UT_FileTraverser {
public:
    // The extensions are compared to the letter; without a list every file counts.
    UT_FileTraverser(std::string_view folder, bool recursive,
                     std::optional<std::vector<std::string>> extensions = std::nullopt);
    virtual ~UT_FileTraverser() = default;

    const std::vector<std::string>& files() const { return files_; } // Full paths.

    // `photo` of `C:\a\photo.old.jpg`.
    static std::string_view GetBaseName(std::string_view path);

protected:
    std::vector<std::string> files_;
    std::vector<std::string> folders_; // Below the first one, parents before children.

private:
    void Walk(const std::string& folder, bool recursive);
    std::optional<std::vector<std::string>> extensions_;
};

// Empties a folder: its files, and when `recursive` the folders below it with all they hold.
class UT_FileRemover : public UT_FileTraverser {
public:
    UT_FileRemover(std::string_view folder, bool recursive) : UT_FileTraverser(folder, recursive) {}
    bool Remove(); // False when something is left.
};
