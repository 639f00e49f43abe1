// Photos for tests, made and labelled by other people's programs. Paths are in the system's form.
#pragma once

#include <gtest/gtest.h>

#include "platform/base/process.h"

using Words = std::vector<std::string>;

inline void RunOnFile(Words command, const Words& arguments, const std::string& path) {
    command.insert(command.end(), arguments.begin(), arguments.end());
    command.push_back(path);
    std::error_code error;
    const platform::Process process = platform::Process::Start(command, error);
    ASSERT_TRUE(process) << command[0] << " is not installed.";
    ASSERT_EQ(process.WaitWithin(std::chrono::minutes(2)), 0) << command[0];
}

inline void DrawPhoto(const std::string& path, const Words& drawing) {
    RunOnFile({"convert"}, drawing, path);
}

// Tags have the form "-ExposureMode=1".
inline void WriteExif(const std::string& path, const Words& tags) {
    RunOnFile({"exiftool", "-q", "-n", "-overwrite_original"}, tags, path);
}

// Too dark, so there is something to correct.
inline const Words dim_photo = {"-size",     "600x400",  "-seed", "1", "plasma:grey40-grey80",
                                "-evaluate", "multiply", "0.45"};
