// The three ways to start `setup`:
//
//     setup
//     setup --quiet FOLDER [--folder MENU_FOLDER]
//     setup Software\Halvex\KEY [FOLDER]            as one step of a parent setup
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/locale.h"

struct SetupOptions {
    bool by_program = false; // Either of the last two.
    std::string folder, menu_folder, parent_key;
};
SetupOptions ReadSetupOptions(const std::vector<std::string>& arguments);

// The argument after an option; empty when that is no value, nothing when the option is not there.
std::optional<std::string> FindOptionValue(const std::vector<std::string>& arguments,
                                           std::string_view option);

// One of the package's seven languages.
platform::LanguageId
GetSetupLanguage(platform::LanguageId of_user = platform::GetUserDefaultUILanguage());

std::string MakePropertyText(const SetupOptions& options, platform::LanguageId language);

// Installs the package that lies in the folder. Answers the installer's result.
unsigned RunSetup(const std::string& folder, const SetupOptions& options, bool with_dialogs);
